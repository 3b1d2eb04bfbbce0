/*
 * Plays out mishaps in the level editor and writes down what the designer then sees: lost
 * requests, narrow windows, dialogs left in odd ways and a killed program. The tests drive the
 * editor through taps and keys, gather lines in a string and at the end hand them to
 * CompareWithKept. For the lost requests the fixture puts a listener in front of the test service:
 * it words what is asked, notes it in asks and refuses what begins like cut. Many steps lean on
 * the ones before, so taps, waits and restarts have to keep their order.
 */
#include "editor/dialogs/LevelDialogs.h"
#include "editor/dialogs/PieceDialogs.h"
#include "editor/organizer/AbTestDialogs.h"
#include "editor/organizer/AbTests.h"
#include "editor/organizer/LevelOrganizer.h"
#include "editor/organizer/OrderView.h"
#include "editor/organizer/SelectChangeDialog.h"
#include "editor/scene/Saving.h"
#include "editor/service/LevelMappingNetworkService.h"
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/backend/AccountBook.h"
#include "tests/editor/EditorFixture.h"
#include "tests/seen/Look.h"

#include <mutex>

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// A day on which something goes wrong.
class TroubleTest : public EditorTest {
protected:
    // One line for whatever is being asked or told just now, and empty when neither has a word.
    // Line breaks would tear the lines of the kept text apart.
    static std::string Said() { return Replace(Question() + Message(), "\n", " "); }

    // --- The line to the service ---

    // "PUT development/leveldefinition/Level_2 Level_2 with 22 moves, winRatio: 25"
    static std::string Word(const HttpRequest& request) {
        std::string address = request.Address.substr(request.Address.find('/', 8) + 1);
        address = Replace(Replace(address, "liveops-qv/", ""),
                          "?apiKey=" + LevelMappingNetworkService::Instance.ApiKey, "");
        // A level's definition is too long to keep, so it shrinks to its name and moves and is
        // taken out before Tell words the rest. A body that isn't JSON becomes three dots. Without
        // a body a space is left at the end, which Trim takes off.
        std::string body;
        if (std::optional<Json> sent = Json::Parse(request.Body)) {
            if (const Json* level = sent->Find("definition")) {
                body = Format("{0} with {1} moves, ", level->At("Id").AsText(),
                              level->At("AmountOfMoves").AsInt());
                sent->Remove("definition");
            }
            body += AccountBook::Tell(*sent);
        } else if (!request.Body.empty())
            body = "…";
        return Trim(request.Method + " " + address + " " + body);
    }
    // From now on. What begins like `cut` doesn't get through.
    void Listen() {
        // serve is the plain service and not whatever handler was set before, so calling Listen
        // again doesn't put one listener behind another. The lock is held until the answer is
        // there, so requests are noted in the order in which they are served.
        Http::Serve(LevelServiceHost, [this, serve = service->Requests()](const HttpRequest& request) {
            const std::string asked = Word(request);
            std::lock_guard lock(mutex);
            // Every text starts with an empty one, so without the first check an empty cut would
            // refuse everything. What is refused isn't noted in asks. Only a PUT gets a reason
            // that could be shown; the others fail with an empty body.
            if (!cut.empty() && asked.starts_with(cut))
                return HttpResponse{
                    503, {}, asked.starts_with("PUT") ? R"({"message": "The disk is full"})" : ""};
            asks.push_back(asked);
            return serve(request);
        });
    }
    std::mutex mutex;
    std::vector<std::string> asks;
    // Method and address, such as "PUT development/leveldefinition/Level_2". It is compared as a
    // beginning, so it hits the request whatever its body says.
    std::string cut;
};

}

// What each deed tells the service, and what the designer hears when one of these words doesn't get through.
TEST_F(TroubleTest, EachWordToTheServiceCanBeLost) {
    EnterWith(6);
    const std::string levels = folder / "levels", untouched = folder / "untouched";
    std::filesystem::copy(levels, untouched, std::filesystem::copy_options::recursive);
    // Static, so that the deeds can call it without capturing it. It changes the order directly
    // and has the view redraw it, but saves by the button and the question, as a designer would.
    static const auto organize = [](const std::function<void(LevelOrder&)>& change) {
        if (!Said().empty())
            return; // the service has answered something else
        if (!Scenes::First<LevelOrganizer>()->Object().IsActive())
            Tap("Organizer");
        LevelOrganizer& organizer = *Scenes::First<LevelOrganizer>();
        change(organizer.Order);
        organizer.Shown().Refresh();
        Tap("Save");
        Yes();
    };
    struct Deed {
        const char* Name;
        std::function<void()> Do;
    };
    const Deed deeds[] = {
        {"a look at all levels", [] { Editor::Instance->LoadLevels(); }},
        {"a level is saved",
         [] {
             Editor::Instance->OpenLevel(Level("Level_2"));
             Design().Settings.AmountOfMoves = 44;
             SaveTable("Level_2", Environment::Development);
             Yes();
         }},
        {"in the place of another",
         [] {
             Editor::Instance->OpenLevel(Level("Level_2"));
             SaveTable("New", Environment::Development, 3);
         }},
        {"in the playground",
         [] {
             Editor::Instance->OpenLevel(Level("Level_2"));
             SaveTable("Toy", Environment::Playground);
         }},
        {"a level is deleted",
         [] {
             Editor::Instance->OpenLevel(Level("Level_4"));
             Tap("Delete");
             Yes();
         }},
        {"the order, with plans",
         [] {
             organize([](LevelOrder& order) {
                 // Counted from 0, so this empties the third place, and the mechanic on the next
                 // line is planned for that empty place.
                 order.Remove(2);
                 order.ToggleMechanic(2, "Honey");
                 order.SetWinRatio(4, 66);
             });
         }},
        {"an A/B test",
         [] {
             organize([](LevelOrder& order) {
                 LevelCatalog& catalog = order.Catalog();
                 catalog.AbTests = {{"Spring", 7, {{}}}};
                 AbTests::PutCopy(catalog, catalog.AbTests->front(), 1, 1, *Level("Level_5"));
                 catalog.AbTestsChanged = true;
             });
         }},
        {"its copy is made of another level",
         [] {
             for (const char* level : {"Level_5", "Level_6"})
                 organize([level](LevelOrder& order) {
                     LevelCatalog& catalog = order.Catalog();
                     // The second round finds the test that the first one saved and puts a copy of
                     // Level_6 where the copy of Level_5 was. A new test is made only where there
                     // is none.
                     if (!catalog.AbTests || catalog.AbTests->empty())
                         catalog.AbTests = {{"Spring", 7, {{}}}};
                     AbTests::PutCopy(catalog, catalog.AbTests->front(), 1, 1, *Level(level));
                     catalog.AbTestsChanged = true;
                 });
         }},
        {"a variant is rolled out",
         [] {
             organize([](LevelOrder& order) {
                 order.Catalog().AbTests = {{"Spring", 7, {{}}}};
                 AbTests::PutCopy(order.Catalog(), order.Catalog().AbTests->front(), 1, 1, *Level("Level_5"));
             });
             LevelOrganizer& organizer = *Scenes::First<LevelOrganizer>();
             if (Said().empty() && organizer.Order.Catalog().AbTests)
                 organizer.RollOut(organizer.Order.Catalog().AbTests->front().Variants[0]);
             Yes();
         }},
    };
    std::string text;
    for (const Deed& deed : deeds) {
        text += std::string("== ") + deed.Name + "\n";
        // The first word is empty: that run cuts nothing and shows which requests the deed makes.
        // Each new one joins the list, so the loop grows during its first round and then repeats
        // the deed once for every word, with that one lost.
        std::vector<std::string> words = {""};
        // Counted by index, because push_back may move the words while the loop runs, which would
        // break an iterator.
        for (std::size_t i = 0; i < words.size(); ++i) {
            // Deeds change the level folder, so every run gets the untouched files and a newly
            // started editor. The plain service answers while that one starts; Listen comes
            // afterwards, so loading is neither noted nor cut.
            std::filesystem::remove_all(levels);
            std::filesystem::copy(untouched, levels, std::filesystem::copy_options::recursive);
            Http::Serve(LevelServiceHost, service->Requests());
            StartEditor();
            EnterEditor();
            Listen();
            asks.clear();
            cut = words[i];
            deed.Do();
            Engine::RunFor(0.5);
            if (i == 0) {
                for (const std::string& asked : asks) {
                    text += "  " + asked + "\n";
                    // Up to the second space, which leaves the body out: "PUT a/b Level_2 with 44
                    // moves" gives "PUT a/b". Without a second space find gives npos, and the
                    // whole text is taken. A request that was sent twice is tried once.
                    const std::string word = asked.substr(0, asked.find(' ', asked.find(' ') + 1));
                    if (std::ranges::find(words, word) == words.end())
                        words.push_back(word);
                }
                text += "  so: " + Said() + "\n";
                continue;
            }
            if (Scenes::FindActive("Shield"))
                text += "still busy "; // nothing in the organizer can be pressed
            text += Format("without {0}: {1}{2}\n", cut, Said(),
                           EditorSession::Instance.Catalog.HasUnsaved() ? " (not saved yet)" : "");
        }
    }
    CompareWithKept("kept", text);
}

// Where things stand, in hundredths of the window: from left and below to right and above.
TEST_F(TroubleTest, TheEditorFitsEveryWindow) {
    EnterWith(12);
    std::string text;
    for (auto [width, height] : {std::pair{800, 600}, {1024, 768}, {1280, 720}, {1560, 720}, {2560, 1440}}) {
        // The size is given to the engine when it opens, so it is closed and opened anew with its
        // other options kept. Whatever was found in the scenes before has to be looked up again.
        EngineOptions options = Engine::Options();
        options.Width = width;
        options.Height = height;
        Engine::Close();
        Engine::Open(options);
        StartEditor();
        EnterEditor();
        text += Format("== {0}x{1}\n", width, height);
        auto tell = [&](const std::string& what, const SceneObject& object) {
            // Shares of the window, from 0 to 1. A thousandth beyond is let pass, so that rounding
            // doesn't report what ends exactly at the edge.
            const Box on = ORVO::OnScreen(object);
            if (on.X < -0.001f || on.Y < -0.001f || on.X + on.Width > 1.001f || on.Y + on.Height > 1.001f)
                text += "cut off: ";
            auto part = [](float value) { return int(std::lround(value * 100)); };
            text += Format("{0} {1},{2} to {3},{4}\n", what, part(on.X), part(on.Y), part(on.X + on.Width),
                           part(on.Y + on.Height));
        };
        tell("panel", *Scenes::FindActive("EditorPanel"));
        tell("commands", *Scenes::FindActive("Commands"));
        // These are pixels, unlike the shares above. The cast cuts off where part() rounds: 330 of
        // 1280 pixels are 25.78 hundredths and are told as 25.
        const Vec2 corner = OnScreen(Point{0, 0}), opposite = OnScreen(Point{11, 8});
        text += Format("table {0},{1} to {2},{3}\n", int(corner.X * 100 / float(width)),
                       int(corner.Y * 100 / float(height)), int(opposite.X * 100 / float(width)),
                       int(opposite.Y * 100 / float(height)));
        Scenes::First<SaveLevelDevelopmentDialog>()->OpenDialog("Level_2");
        Engine::RunFor(0.2);
        tell("the widest window", *Scenes::All<Sheet>(true).back()->Paper);
        Input::PressKey(Key::Escape);
        Engine::RunFor(0.6);
        Tap("Organizer");
        Engine::RunFor(0.5);
        LevelOrganizer& organizer = *Scenes::First<LevelOrganizer>();
        for (const char* view : {"List", "Detailed", "Difficulty", "Build-up", "A/B tests"}) {
            Tap((std::string("View ") + view).c_str());
            Engine::RunFor(0.1);
            for (int place : {0, 3})
                tell(Format("{0}, card {1}", view, place + 1), organizer.Shown().CardOf(place)->Object());
        }
    }
    CompareWithKept("kept", text);
}

// By which keys and presses each of them can be left, and what comes of it.
TEST_F(TroubleTest, EachWindowHasItsWaysOut) {
    EnterWith(6);
    EditorSession::Instance.Catalog.AbTests = {{"Spring", 7, {{{{1, "Level_3"}}}}}};
    auto open = [] { // the windows, from below to above
        std::vector<std::string> names;
        for (const Sheet* sheet : Scenes::All<Sheet>(true))
            names.push_back(sheet->Object().Name);
        return Join(names, " + ");
    };
    // What the windows below could change, in one line. Comparing it before and after shows
    // whether a way out took something over.
    auto state = [] {
        const LevelDesign& design = Design();
        std::string said = Format("{0}, {1} moves", Editor::Table.LevelName, design.Settings.AmountOfMoves);
        for (const Match3::TableClothInternal& cloth : design.TableCloths)
            said += Format(", cloth {0}", cloth.Needed);
        said +=
            Format(", {0} bags, {1} cake colours, {2} levels", int(design.Settings.MysteryBagSettings.size()),
                   int(design.Settings.BoomBoxColors.size()),
                   int(EditorSession::Instance.Catalog.LevelMapping.size()));
        return said;
    };
    struct Window {
        const char* Name;
        std::function<void()> Open;
    };
    OrderView& list = Scenes::First<LevelOrganizer>()->Shown();
    const Window windows[] = {
        {"a question", [] { Tap("New"); }},
        {"a message", [] { Tell("Level", "Something", [] { Editor::Table.LevelName = "and on it goes"; }); }},
        {"Save", [] { Scenes::First<SelectEnvironmentDialog>()->OpenDialog(true); }},
        {"Load", [] { Scenes::First<SelectEnvironmentDialog>()->OpenDialog(false); }},
        {"names",
         [] {
             // The callback opens the chosen level, so the name on the table tells whether a way
             // out counted as a choice.
             Scenes::First<LevelNameSelectDialog>()->OpenToLoad(
                 Environment::Development, [](const LevelPtr& level) { Editor::Instance->OpenLevel(level); });
             Input::Type("5");
         }},
        {"a name to save",
         [] {
             Scenes::First<LevelNameSelectDialog>()->OpenToSave(
                 Environment::Playground, "Mine",
                 [](const std::string& name) { Editor::Table.LevelName = name; });
         }},
        {"a place to save", [] { Scenes::First<SaveLevelDevelopmentDialog>()->OpenDialog("Level_1"); }},
        {"files", [] { Scenes::First<OpenFileDialog>()->OpenDialog(); }},
        {"bags",
         [] {
             Scenes::First<MysteryBagSettingsDialog>()->OpenDialog();
             Frames(2);
             Tap("Add");
         }},
        {"cakes", [] { Scenes::First<BoomBoxDialog>()->OpenDialog(); }},
        {"an amount",
         [] {
             // The cloth that is laid before each window opens covers this cell, so its number in
             // state() shows whether the 9 was taken.
             Scenes::First<SelectAmountDialog>()->OpenDialog({1, 1});
             Input::Type("9");
         }},
        {"a place of the order", [&] { Scenes::First<SelectChangeDialog>()->OpenDialog(list, 2); }},
        {"a place of an A/B test",
         [&] { Scenes::First<SelectAbTestVariantDialog>()->OpenDialog(list, 0, 1); }},
        {"an A/B test",
         [] { Scenes::First<SelectAbTestDialog>()->OpenDialog([](const std::string&, const auto&) {}); }},
    };
    const std::pair<const char*, std::function<void(SceneObject&)>> ways[] = {
        {"Enter", [](SceneObject&) { Input::PressKey(Key::Enter); }},
        {"Escape", [](SceneObject&) { Input::PressKey(Key::Escape); }},
        {"Close or Cancel",
         [](SceneObject& paper) {
             for (const char* name : {"Close", "Cancel"})
                 if (const SceneObject* button = paper.FindBelow(name)) {
                     EXPECT_TRUE(Input::Tap(*button)) << name;
                 }
         }},
        {"a press beside its pieces",
         [](SceneObject& paper) {
             // A hundredth of the way along the diagonal: still on the paper, but so close to its
             // corner that no piece should lie there.
             const auto corners = paper.Rect()->WorldCorners();
             Input::Tap(Camera::Main()->WorldToScreen(corners[1] + (corners[3] - corners[1]) * 0.01f));
         }},
        {"a press beside it",
         [](SceneObject&) {
             Input::Tap(Vec2{3, 3});
         }},
        {"Enter, twice",
         [](SceneObject&) {
             Input::PressKey(Key::Enter);
             // The wait lets the first window go and a following one come, so the second Enter
             // meets whatever is open by then.
             Engine::RunFor(0.7);
             Input::PressKey(Key::Enter);
         }},
    };
    std::string text, drawn;
    for (const Window& window : windows) {
        text += std::string("== ") + window.Name + "\n";
        for (const auto& [way, leave] : ways) {
            Editor::Instance->OpenLevel(Level("Level_2"));
            Design().TableCloths = {{{{1, 1}, {1, 2}}, BlockColor::Red, 7}};
            Engine::RunFor(0.6);
            // Taken before the window opens, so that what its opening types or adds counts as a
            // change too.
            const std::string before = state();
            window.Open();
            Engine::RunFor(0.7);
            std::vector<Sheet*> sheets = Scenes::All<Sheet>(true);
            ASSERT_FALSE(sheets.empty()) << window.Name;
            const std::string was = open();
            // The window is the same before each of the six ways, so it is drawn for one of them.
            // way is a plain pointer; without the std::string the addresses would be compared and
            // not the words.
            if (way == std::string("Escape"))
                drawn += DrawnBelow(window.Name, *sheets.back()->Paper);
            leave(*sheets.back()->Paper);
            Engine::RunFor(0.3);
            const std::string now = open(), after = state();
            text += Format("{0}: {1}{2}\n", way,
                           now == was    ? "stays"
                           : now.empty() ? "gone"
                                         : now,
                           after == before ? "" : " -> " + after);
            // Closing one window may leave or bring another, so the list is asked for again each
            // time. Four rounds at most, so that one that doesn't close can't hold up the test for
            // ever.
            for (int i = 0; i < 4 && !Scenes::All<Sheet>(true).empty(); ++i)
                Scenes::All<Sheet>(true).back()->Close();
            Engine::RunFor(0.3);
        }
    }
    CompareWithKept("drawn", drawn);
    CompareWithKept("kept", text);
}

// Wherever it came from: whoever closes the window, or loses the power, goes on with it.
TEST_F(TroubleTest, WhatLiesOnTheTableComesBack) {
    EnterWith(6);
    auto table = [] {
        const Editor::Work& work = Editor::Table;
        return Format("'{0}' of {1}, opened {2}, {3} moves, won {4}%, {5} cells", work.LevelName, work.Area,
                      work.Level ? work.Level->id : "none", Design().Settings.AmountOfMoves, work.WinRatio,
                      int(std::ranges::count_if(Design().Tiles(), [](const LevelEditorTile& tile) {
                          return tile.Kind != TileKind::None;
                      })));
    };
    struct Way {
        const char* Name;
        std::function<void()> Open;
    };
    SaveTable("unused", Environment::Playground); // refused: there is nothing yet
    Engine::RunFor(0.5);
    EXPECT_NE(Message(), "");
    Tap("Close");
    std::string text;
    for (const Way& way : {
             Way{"a level of the game", [] { Editor::Instance->OpenLevel(Level("Level_3")); }},
             {"the same, saved as a toy",
              [] {
                  Editor::Instance->OpenLevel(Level("Level_3"));
                  // The next way looks this toy up in the playground, so the two can't change
                  // places.
                  SaveTable("Level_3", Environment::Playground);
              }},
             {"a toy that is called like a level of the game",
              [] {
                  Editor::Instance->OpenLevel(
                      EditorSession::Instance.Catalog.Find(Environment::Playground, "Level_3"));
              }},
             {"a copy on this machine", [] { Editor::Instance->OpenCopy("Level_Level_3.json"); }},
             {"a new one", [] { Editor::Instance->NewLevel(); }},
             {"a new one with a name",
              [] {
                  Editor::Instance->NewLevel();
                  Editor::Table.LevelName = "Named";
              }},
         }) {
        way.Open();
        Engine::RunFor(0.7);
        text += Format("== {0}\n{1}\n", way.Name, table());
        // No save follows this change, so 77 moves after the restart mean that the table itself
        // came back, and not the level as it was stored.
        Design().Settings.AmountOfMoves = 77;
        KillAndRestart();
        StartEditor();
        EnterEditor();
        text += table() + "\n" + Said() + "\n";
        if (!Message().empty())
            Tap("Close");
        Engine::RunFor(0.4);
    }
    CompareWithKept("kept", text);
}
