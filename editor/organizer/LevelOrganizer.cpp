#include "editor/organizer/LevelOrganizer.h"

#include "base/Text.h"
#include "editor/dialogs/MessageSheets.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/OrderViews.h"
#include "editor/service/LevelMappingNetworkService.h"

namespace ORVO::LevelEditor {

using Outcome = LevelMappingNetworkService::Outcome;

static LevelMappingNetworkService& Service() { return LevelMappingNetworkService::Instance; }

static constexpr float BarHeight = 84;

LevelOrganizer& LevelOrganizer::Build(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "LevelOrganizer");
    object.Add<Image>().Tint = Color::Hex(0xE9E2D2);
    auto& organizer = object.Add<LevelOrganizer>();
    organizer.content = UI::Fill(object, "Views");
    organizer.content->Rect()->Stretch(16, 16, 16, BarHeight + 8); // or more, see `FitViews`
    using BuildView = OrderView& (*)(SceneObject&, LevelOrder&);
    for (auto [name, build] : {std::pair<const char*, BuildView>{"List", BuildListView},
                               {"Detailed", BuildDetailedView},
                               {"Difficulty", BuildDifficultyView},
                               {"Build-up", BuildBuildUpView}}) {
        int index = int(organizer.views.size());
        organizer.views.push_back(build(*organizer.content, organizer.Order));
        SceneObject& tab = UI::Area(object, std::string("View ") + name,
                                    UI::TopLeft(16 + 190 * float(index), 16), {184, BarHeight - 24});
        organizer.tabs.push_back(tab.Add<Image>());
        UI::Text(tab, UI::Plain(name), {0, 0}, {170, 50}, Letters);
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
        organizer.Shown().Refresh();
        organizer.Shown().LookAt(organizer.Order.Count() - 1);
    });
    organizer.status = Caption(object, "", UI::TopRight(566, 12), {220, BarHeight - 20});
    organizer.status->Align.X = 1;
    organizer.shield = UI::Fill(object, "Shield");
    organizer.shield->Add<Image>().Tint.A = 0;
    organizer.shield->SetActive(false);
    EditorSession::Instance.LoggedOut.Add(organizer, [&organizer] {
        organizer.saving = nullptr; // what has no answer yet keeps its mark
        organizer.SetBusy(nullptr);
    });
    EditorSession::Instance.Loaded.Add(organizer, [&organizer] {
        organizer.Order.LevelsToSave.clear();
        organizer.Order.EmptyLevelSlotsToSave.clear();
        organizer.Order.Changed = false;
    });
    object.SetActive(false);
    return organizer;
}

void LevelOrganizer::StartOrganizer() {
    Object().SetActive(true);
    Covers(true);
    ShowView(0);
}

void LevelOrganizer::ShowView(int index) {
    int place = Shown().FirstInView();
    shown = index;
    for (std::size_t i = 0; i < views.size(); ++i) {
        views[i]->Object().SetActive(int(i) == index);
        tabs[i]->Tint = Color::Hex(int(i) == index ? 0xFFF8E8 : 0xCDC2AB);
    }
    Shown().Refresh();
    Shown().LookAt(place);
}

void LevelOrganizer::GoToLevelEditor() {
    if (Order.Changed)
        Ask("Some changes are not saved yet. Go back to the editor all the same?", [this] { Close(); });
    else
        Close();
}

void LevelOrganizer::Close() {
    Object().SetActive(false);
    Covers(false);
}

// Its widest rows are as wide as a wide window.
void LevelOrganizer::FitViews() {
    constexpr float edge = 16, top = BarHeight + 8, widest = 1888;
    Vec2 free = Object().Rect()->Size() - Vec2{2 * edge, edge + top};
    float scale = std::min(1.0f, free.X / widest);
    if (scale == content->LocalScale().X)
        return;
    content->SetLocalScale(scale);
    Vec2 more = free * ((1 / scale - 1) / 2); // on each side
    content->Rect()->Stretch(edge - more.X, edge - more.Y, edge - more.X, top - more.Y);
    Shown().Refresh();
}

void LevelOrganizer::OnUpdate() {
    FitViews();
    std::string now = shield->IsActive() ? said : Order.Changed ? "not saved yet" : "";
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
        Service().SaveLevelMappingToServer(
            *this, EditorSession::Instance.Catalog.LevelMapping, [this](const Outcome& outcome) {
                if (outcome.Done)
                    return SendRecords();
                SetBusy(nullptr);
                if (outcome.Outdated)
                    Ask(outcome.Reason + "\nLoad it now? What you have changed here is lost then.",
                        [this] { LoadAgain(); });
                else
                    Tell("Level order", "Nothing was saved: " + outcome.Reason);
            });
    });
}

void LevelOrganizer::SendRecords() {
    const std::set<std::string> levels = Order.LevelsToSave, slots = Order.EmptyLevelSlotsToSave;
    saving = std::make_shared<Saving>();
    saving->Awaited = int(levels.size() + slots.size()) + 1;
    for (const std::string& id : levels)
        SendLevel(id);
    for (const std::string& id : slots)
        Service().SaveEmptyLevelSlotToServer(*this, *EditorSession::Instance.Catalog.EmptyLevelSlots[id],
                                             [this, id, run = saving](const Outcome& outcome) {
                                                 if (outcome.Done)
                                                     Order.EmptyLevelSlotsToSave.erase(id);
                                                 if (run == saving)
                                                     HasAnswer(id, outcome.Reason);
                                             });
    HasAnswer("", ""); // that of the order
}

// Somebody else may have worked on the level itself: only what is planned for it is changed.
void LevelOrganizer::SendLevel(const std::string& id) {
    auto answer = [this, id, run = saving](const Outcome& outcome) {
        if (outcome.Done)
            Order.LevelsToSave.erase(id);
        if (run == saving)
            HasAnswer(id, outcome.Reason);
    };
    Service().LoadLevelEditorLevelFromServer(
        *this, id, true, [this, id, answer](const Outcome& outcome, const LevelPtr& present) {
            LevelPtr level = EditorSession::Instance.Catalog.Find(Environment::Development, id);
            if (!outcome.Done || !level)
                return answer(outcome);
            level->definition = present->definition;
            Service().SaveLevelToServer(*this, level, true, true, answer);
        });
}

void LevelOrganizer::HasAnswer(const std::string& name, const std::string& failure) {
    if (!failure.empty())
        saving->Failures.push_back(name + ": " + failure);
    if (--saving->Awaited > 0)
        return;
    std::vector<std::string> failures = std::move(saving->Failures);
    saving = nullptr;
    SetBusy(nullptr);
    Order.Changed = !failures.empty();
    if (failures.empty())
        return;
    std::size_t count = failures.size();
    failures.resize(std::min(count, std::size_t(3)));
    Tell("Level order", "The order is saved, but not all that belongs to it. Save again to go on.\n" +
                            Join(failures, "\n") + (count > 3 ? "\n..." : ""));
}

void LevelOrganizer::LoadAgain() {
    SetBusy("loading ...");
    Service().LoadLevelsForLevelEditor(*this, [this](const Outcome& outcome) {
        SetBusy(nullptr);
        if (!outcome.Done)
            return Tell("Level order", "The levels could not be loaded: " + outcome.Reason);
        Shown().Refresh();
    });
}

}
