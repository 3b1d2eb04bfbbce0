/*
 * Runs the organizer's screen: a bar and five views that share one LevelOrder, and the talks with
 * the service. A save sends the order first and then all that depends on it at once; a Saving
 * counts the answers, and the last one ends the run. Marks in the catalog go when their answer
 * comes, so what failed is sent by the next save. When others have changed the order, the levels
 * are loaded again, and the session's Loaded event leads on to the tests. Meanwhile a shield keeps
 * the user from changing anything.
 */
#include "editor/organizer/LevelOrganizer.h"

#include "base/Text.h"
#include "editor/dialogs/MessageSheets.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/Arrivals.h"
#include "editor/organizer/OrderViews.h"
#include "editor/scene/Editor.h"
#include "editor/service/LevelMappingNetworkService.h"

namespace ORVO::LevelEditor {

using Outcome = LevelMappingNetworkService::Outcome;

static constexpr float BarHeight = 84, ViewsTop = BarHeight + 8;
static constexpr float TabStep = 152, TabHeight = 42;

LevelOrganizer& LevelOrganizer::Build(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "LevelOrganizer");
    object.Add<Image>().Tint = Color::Hex(0xE9E2D2);
    auto& organizer = object.Add<LevelOrganizer>();
    organizer.content = UI::Fill(object, "Views");
    organizer.content->Rect()->Stretch(16, 16, 16, ViewsTop);
    using BuildView = OrderView& (*)(SceneObject&, LevelOrder&);
    for (auto [name, build] : {std::pair<const char*, BuildView>{"List", BuildListView},
                               {"Detailed", BuildDetailedView},
                               {"Difficulty", BuildDifficultyView},
                               {"Build-up", BuildBuildUpView},
                               {"A/B tests", BuildAbTestView}}) {
        // Taken before both lists grow, so that a view and its tab have the same index, on which
        // ShowView relies.
        int index = int(organizer.views.size());
        organizer.views.push_back(build(*organizer.content, organizer.Order));
        SceneObject& tab = UI::Area(object, std::string("View ") + name,
                                    UI::TopLeft(16 + TabStep * float(index), 8), {146, TabHeight});
        organizer.tabs.push_back(tab.Add<Image>());
        UI::Text(tab, UI::Plain(name), {0, 0}, {136, TabHeight}, Letters);
        Button& button = tab.Add<Button>();
        button.Squeezes = false;
        button.Clicked.Add(organizer, [&organizer, index] { organizer.ShowView(index); });
    }

    Vec2 size = {170, BarHeight - 20};
    Command(object, "Editor", UI::TopRight(16, 12), size, [&organizer] { organizer.GoToLevelEditor(); });
    Command(
        object, "Save", UI::TopRight(196, 12), size, [&organizer] { organizer.Save(); }, true);
    Command(object, "Add", UI::TopRight(376, 12), size, [&organizer] {
        organizer.Order.Append();
        // The view has to take in the new place before it can look at it.
        organizer.Shown().Refresh();
        organizer.Shown().LookAt(organizer.Order.Count() - 1);
    });
    organizer.status = Caption(object, "", UI::TopRight(566, 12), {220, BarHeight - 20});
    organizer.status->Align.X = 1;
    // In the bar, so that no row moves away from under the pointer when it comes.
    organizer.warning =
        Caption(object, "", UI::TopLeft(16, TabHeight + 12), {TabStep * float(organizer.tabs.size()), 32});
    organizer.warning->Size = 26;
    organizer.warning->Tint = Color::Hex(0xC0392B);
    // The warning is about the whole order, so a change in one view counts for all of them.
    for (const Ref<OrderView>& view : organizer.views)
        view->Changed.Add(organizer,
                          [&organizer] { organizer.warning->SetText(FirstProblemOf(organizer.Order)); });
    organizer.shield = UI::Fill(object, "Shield");
    // Not to be seen, but there to catch the pointer while SetBusy has it active.
    organizer.shield->Add<Image>().Tint.A = 0;
    organizer.shield->SetActive(false);
    EditorSession::Instance.LoggedOut.Add(organizer, [&organizer] {
        // Answers still under way compare their run with this one and no longer count towards it.
        organizer.saving = nullptr; // what has no answer yet keeps its mark
        organizer.keptTests.reset();
        organizer.SetBusy(nullptr);
    });
    EditorSession::Instance.Loaded.Add(organizer, [&organizer] {
        // Taken out, so that a later load doesn't bring them in once more. It has to happen before
        // LoadTests, which throws away tests that aren't marked as changed; KeepTests marks them.
        if (auto kept = std::exchange(organizer.keptTests, {})) {
            organizer.Order.KeepTests(std::move(kept->first), kept->second);
            Tell("Level order", "Somebody else has changed the order of the levels. Your A/B tests have gone "
                                "along with it: save them now.");
        }
        if (organizer.Object().IsActive())
            organizer.LoadTests(); // the others came with the levels that are gone
    });
    object.SetActive(false);
    return organizer;
}

void LevelOrganizer::StartOrganizer() {
    NavigationManager::AddToStack(*this);
    Object().SetActive(true);
    Covers(true);
    ShowView(0);
    LoadTests();
}

void LevelOrganizer::ShowView(int index) {
    // Asked of the old view before `shown` changes, so that the new one opens at the same place.
    int place = Shown().FirstInView();
    shown = index;
    for (std::size_t i = 0; i < views.size(); ++i) {
        views[i]->Object().SetActive(int(i) == index);
        tabs[i]->Tint = Color::Hex(int(i) == index ? 0xFFF8E8 : 0xCDC2AB);
    }
    // A view has missed what was changed while another one was shown.
    Shown().Refresh();
    Shown().LookAt(place);
}

void LevelOrganizer::GoToLevelEditor() {
    // Closing drops nothing: the changes stay in the catalog with their marks.
    if (Order.Catalog().HasUnsaved())
        Ask("Some changes are not saved yet. Go back to the editor all the same?", [this] { Close(); });
    else
        Close();
}

// The first step back only ends typing, the next one leaves. While something is sent or loaded it
// does nothing.
void LevelOrganizer::GoBack() {
    if (TextField* field = TextField::Focused())
        field->Unfocus();
    else if (!shield->IsActive())
        GoToLevelEditor();
}

void LevelOrganizer::Close() {
    NavigationManager::Remove(*this);
    Object().SetActive(false);
    Covers(false);
    Editor::Instance->Redraw(); // with what is planned now
}

// Its widest rows are as wide as a wide window.
void LevelOrganizer::FitViews() {
    constexpr float edge = 16, widest = 1888;
    Vec2 free = Object().Rect()->Size() - Vec2{2 * edge, edge + ViewsTop};
    float scale = std::min(1.0f, free.X / widest);
    // This runs with each update, so the layout is touched only when the width asks for another
    // scale.
    if (scale == content->LocalScale().X)
        return;
    content->SetLocalScale(scale);
    // Scaled down, the views would fill only a part of the space, so they are first made larger by
    // the same factor. With 944 free the scale is 0.5, and 472 more on each side give 1888, which
    // appear as 944 again.
    Vec2 more = free * ((1 / scale - 1) / 2); // on each side
    content->Rect()->Stretch(edge - more.X, edge - more.Y, edge - more.X, ViewsTop - more.Y);
    Shown().Refresh();
}

void LevelOrganizer::OnUpdate() {
    FitViews();
    // "saved" or "rolled out" holds only until the next change.
    if (Order.Catalog().HasUnsaved())
        done.clear();
    std::string now = shield->IsActive() ? said : Order.Catalog().HasUnsaved() ? "not saved yet" : done;
    if (now != status->Text())
        status->SetText(now);
}

void LevelOrganizer::SetBusy(const char* with) {
    shield->SetActive(with != nullptr);
    said = with ? with : "";
}

// --- Saving ---

void LevelOrganizer::Save() {
    Ask("Are you sure you want to save?", [this] {
        SetBusy("saving ...");
        // Sent even when the order is unchanged, since the answer also tells whether others have
        // changed it. The callback holds what Saves.Take gave until then.
        Service().SaveLevelMappingToServer(
            *this, Order.Catalog().LevelMapping,
            [this, busy = EditorSession::Saves.Take("level order")](const Outcome& outcome) {
                if (outcome.Done)
                    return SendRecords();
                // Win ratios and copies belong to levels and can still be saved. What belongs to
                // places has to wait for the new order.
                if (outcome.Outdated && !Order.Catalog().OrderChanged) // by others alone
                    return SendRecords(outcome.Reason);
                SetBusy(nullptr);
                // Changed on both sides: nothing is sent, and the designer chooses between loading
                // and keeping the changes here.
                if (outcome.Outdated)
                    Ask(outcome.Reason + "\nLoad it now? What you have changed here is lost then.",
                        [this] { LoadAgain(); });
                else
                    Tell("Level order", "Nothing was saved: " + outcome.Reason);
            });
    });
}

void LevelOrganizer::SendRecords(const std::string& outdated) {
    LevelCatalog& catalog = Order.Catalog();
    catalog.OrderChanged = false;
    saving = std::make_shared<Saving>();
    saving->Outdated = outdated;
    saving->Busy = EditorSession::Saves.Take("level order");
    // One share is held by this method itself, so that answers that come at once can't end the run
    // before everything is sent. The last HasAnswer gives it back.
    saving->Awaited = 1;
    // What has no answer keeps its mark.
    auto expect = [this](auto& marks, const std::string& id) {
        ++saving->Awaited;
        // The mark goes even if the run is over by now, as the answer holds all the same. Only the
        // count and the failures belong to the run.
        return [this, &marks, id, run = saving](const Outcome& outcome) {
            if (outcome.Done || outcome.Missing) // somebody has deleted it
                marks.erase(id);
            if (run == saving)
                HasAnswer(id, outcome.Reason);
        };
    };
    // Goes over a copy, because an answer takes its id out of the marks, perhaps during this loop.
    for (const std::string& id : std::set(catalog.LevelsToSave))
        Service().SavePlan(*this, id, expect(catalog.LevelsToSave, id));
    for (const auto& [id, known] : LevelsById(catalog.CopiesToSave))
        Service().SaveCopy(*this, id, expect(catalog.CopiesToSave, id));
    // The rest goes by place, and the places here are no longer those of the service.
    if (!outdated.empty())
        return HasAnswer("", "");
    // Put fills places whose plan may still be marked, and Remove leaves the record of the last
    // place behind.
    std::erase_if(catalog.EmptyLevelSlotsToSave, [this](const std::string& id) {
        int place = 0; // one that has a level by now, or is gone, needs no plan
        return TryParseInt(id.substr(id.rfind('_') + 1), place) &&
               (place >= Order.Count() || !Order.IsEmpty(place));
    });
    // A marked id must have a record by now; it is followed without a check.
    for (const std::string& id : std::set(catalog.EmptyLevelSlotsToSave))
        Service().SaveEmptyLevelSlotToServer(*this, *catalog.EmptyLevelSlots[id],
                                             expect(catalog.EmptyLevelSlotsToSave, id));
    if (catalog.AbTestsChanged)
        SendTests();
    else if (!catalog.Moves.empty()) { // they have to follow the order, also those that are new
        // Reading counts as an answer of its own. SendTests adds its share before HasAnswer gives
        // this one back, so the run can't end in between.
        ++saving->Awaited;
        ReadTests([this, run = saving](const std::string& failure) {
            if (run != saving)
                return;
            if (Order.Catalog().AbTests)
                SendTests();
            HasAnswer("A/B tests", failure);
        });
    }
    HasAnswer("", ""); // that of the order
}

void LevelOrganizer::SendTests() {
    // No index has changed, so the tests at the service fit the new order as they are, and the
    // moves are used up.
    if (!Order.Catalog().AbTestsChanged)
        return Order.Catalog().Moves.clear();
    ++saving->Awaited;
    Service().SaveLevelMappingAbTests(
        *this, *Order.Catalog().AbTests, [this, run = saving](const Outcome& outcome) {
            // Until the tests are saved the moves are kept, since tests read again would have to
            // follow them.
            if (outcome.Done) {
                Order.Catalog().AbTestsChanged = false;
                Order.Catalog().Moves.clear();
            }
            if (outcome.Outdated)
                Ask(outcome.Reason + "\nLoad them now? What you have changed in them is lost then.", [this] {
                    // LoadTests keeps tests that are marked as changed, so the mark has to go
                    // first.
                    Order.Catalog().AbTestsChanged = false;
                    LoadTests();
                });
            // The question above has already told the reason, so it isn't listed among the
            // failures too.
            if (run == saving)
                HasAnswer("A/B tests", outcome.Outdated ? "" : outcome.Reason);
        });
}

void LevelOrganizer::HasAnswer(const std::string& name, const std::string& failure) {
    if (!failure.empty())
        saving->Failures.push_back(name + ": " + failure);
    if (--saving->Awaited > 0)
        return;
    // Taken out before the run is given up. That in turn comes before any question or load, which
    // may start something new.
    std::vector<std::string> failures = std::move(saving->Failures);
    const std::string outdated = std::move(saving->Outdated);
    saving = nullptr;
    SetBusy(nullptr);
    if (failures.empty()) {
        Editor::KeepWork(); // the next start asks about nothing that has been saved
        done = "saved";
        return outdated.empty() ? void() : FollowOrder(outdated);
    }
    std::size_t count = failures.size();
    // At most three are named. The smaller number is taken because resize would otherwise add
    // empty lines: 5 become 3 and "...", 2 stay 2.
    failures.resize(std::min(count, std::size_t(3)));
    Tell("Level order", std::string(outdated.empty() ? "The order is saved, but not all that belongs to it."
                                                     : "Not everything could be saved.") +
                            " Save again to go on.\n" + Join(failures, "\n") + (count > 3 ? "\n..." : ""));
}

// Only somebody else has changed the order, and what was done here to levels is saved. A/B tests find theirs
// again; plans for empty places don't.
void LevelOrganizer::FollowOrder(const std::string& reason) {
    LevelCatalog& catalog = Order.Catalog();
    // Asked once: with the marks cleared, the second call passes this by and goes on to load.
    if (!catalog.EmptyLevelSlotsToSave.empty())
        return Ask(reason + "\nLoad it now? What you have planned for empty places is lost then.", [this] {
            Order.Catalog().EmptyLevelSlotsToSave.clear();
            FollowOrder("");
        });
    // Kept with the order that their indices refer to, before loading replaces it. The Loaded
    // handler moves them over to the new one.
    if (catalog.AbTestsChanged)
        keptTests = {*catalog.AbTests, catalog.LevelMapping};
    LoadAgain();
}

void LevelOrganizer::LoadAgain() {
    SetBusy("loading ...");
    Service().LoadLevelsForLevelEditor(*this, [this](const Outcome& outcome) {
        // The shield stays up here; LoadTests takes it away, called by the Loaded handler.
        if (outcome.Done)
            return; // the tests are on their way
        // The old levels are still here, and the tests with them. Kept any longer, they would be
        // brought into some later load.
        keptTests.reset();
        SetBusy(nullptr);
        Tell("Level order", "The levels could not be loaded: " + outcome.Reason);
    });
}

// --- A/B tests ---

// Those with changes that aren't saved stay. Nothing is done meanwhile: what moves in the order moves in
// them.
void LevelOrganizer::LoadTests() {
    LevelCatalog& catalog = Order.Catalog();
    // LoadAgain may have left the shield up, and with changed tests nothing further down would
    // take it away.
    SetBusy(nullptr);
    if (!catalog.AbTestsChanged) {
        // Until the answer comes the views show no tests rather than old ones. If reading fails,
        // it stays like that.
        catalog.AbTests.reset();
        SetBusy("loading ...");
        ReadTests([this](const std::string&) {
            SetBusy(nullptr);
            Shown().Refresh();
        });
    }
    Shown().Refresh();
}

void LevelOrganizer::ReadTests(std::function<void(const std::string& failure)> complete) {
    Service().LoadLevelMappingAbTests(
        *this, [this, complete](const Outcome& outcome, std::vector<LevelMappingAbTest> tests) {
            // After a failure the tests stay as they are, but the caller hears of it in any case.
            // HasAnswer takes an empty reason for success.
            if (outcome.Done)
                Order.TakeTests(std::move(tests));
            complete(outcome.Reason);
        });
}

// The place must exist and hold a level, whose name is taken over. The variant's level must be in
// Development, which it no longer is once it has been rolled out.
static bool CanRollOut(const LevelOrder& order, const LevelMappingAbTestVariantIndex& entry) {
    return entry.Index >= 0 && entry.Index < order.Count() && !order.IsEmpty(entry.Index) &&
           order.Catalog().Find(Environment::Development, entry.LevelName);
}

void LevelOrganizer::RollOut(const LevelMappingAbTestVariant& variant) {
    // RollOutNext reads the levels from the service, which doesn't know what is changed only here.
    if (Order.Catalog().HasUnsaved())
        return Tell("A/B test", "Save first: only what is saved can be rolled out.");
    if (std::none_of(variant.Mappings.begin(), variant.Mappings.end(),
                     [this](const auto& entry) { return CanRollOut(Order, entry); }))
        return Tell("A/B test", "This variant has no levels of its own that could be rolled out.");
    // The levels are copied, as the variant may be gone when the question is answered.
    Ask("Are you sure you want to roll out this ab test?", [this, levels = variant.Mappings] {
        SetBusy("rolling out ...");
        RollOutNext(levels);
    });
}

// One after the other, so that it is known which ones are done. Each as the service has it: somebody else may
// have worked on it.
void LevelOrganizer::RollOutNext(std::vector<LevelMappingAbTestVariantIndex> levels) {
    while (!levels.empty()) {
        // A copy, since the entry is erased on the next line.
        const LevelMappingAbTestVariantIndex entry = levels.front();
        levels.erase(levels.begin());
        if (!CanRollOut(Order, entry))
            continue;
        auto [place, from] = entry;
        // The variant's level takes over this name, so the order needs no change: the same name
        // leads to another level afterwards.
        std::string live = Order.NameAt(place);
        auto busy = EditorSession::Saves.Take("A/B test");
        // Ends the chain: the levels still waiting are left alone, and those done before stay
        // rolled out.
        auto refuse = [this, from = from](const Outcome& outcome) {
            SetBusy(nullptr);
            std::string said = "\"" + from + "\" was not rolled out: " + outcome.Reason;
            if (outcome.Missing) // or it was, and nobody here knows
                Ask(said + "\nLoad the levels again?", [this] { LoadAgain(); });
            else
                Tell("A/B test", said);
        };
        // One level for each call. The loop only skips entries that can't be rolled out, and the
        // last answer calls this method again with the rest.
        return Service().LoadLevelEditorLevelFromServer(
            *this, from, true,
            [this, levels, from = from, live, busy, refuse](const Outcome& found, const LevelPtr& renamed) {
                if (!found.Done)
                    return refuse(found);
                // The id stands in the level and in its definition, and both have to carry the new
                // name.
                renamed->id = renamed->definition.Id = live;
                Service().RenameLevel(*this, renamed, from, live,
                                      [this, levels, from, live, renamed, busy, refuse](const Outcome& done) {
                                          if (!done.Done)
                                              return refuse(done);
                                          // Repeated here only once the service has done it, so
                                          // that after a failure the catalog still has both
                                          // levels.
                                          auto& present = Order.Catalog().Levels[Environment::Development];
                                          present.erase(from);
                                          present[live] = renamed;
                                          RollOutNext(levels);
                                      });
            });
    }
    // Reached when no entry is left, also if the last ones were skipped.
    SetBusy(nullptr);
    done = "rolled out";
    Shown().ShowAgain();
}

}
