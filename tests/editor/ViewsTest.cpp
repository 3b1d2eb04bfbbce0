/*
 * Builds a game of twelve small levels and checks what the organizer's views, menus and name lists
 * show of it, and that what was saved is there after a load. The constructor writes levels and
 * order to the folder before the editor starts and then opens the organizer, so a test begins with
 * that in front. The tests change the order or the shared catalog, press what a designer would
 * press, and judge the outcome by expectations, by Show or by kept texts. Changes wait in the
 * catalog until they are saved, and LoadLevels fetches what the service has.
 */
#include "base/Contains.h"
#include "editor/dialogs/LevelDialogs.h"
#include "editor/grid/DesignMapping.h"
#include "editor/grid/LevelSettings.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/AbTests.h"
#include "editor/organizer/LevelOrganizer.h"
#include "editor/organizer/OrderView.h"
#include "editor/organizer/SelectChangeDialog.h"
#include "editor/scene/Saving.h"
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/editor/EditorFixture.h"

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// A game of twelve small levels, which stay as they are whatever designers make of the real one.
class ViewsTest : public EditorTest {
protected:
    ViewsTest() {
        using Goal = Match3::GoalType;
        using Kind = Match3::LevelType;
        // What was in the folder goes first, so the twelve are the whole game.
        RecordFolder levels(folder / "levels");
        for (const std::string& id : levels.Ids())
            levels.Remove(id);
        struct Small {
            const char* Words;
            std::vector<Match3::Goal> Goals;
            int Moves;
            Kind Type = Kind::Casual;
        };
        std::vector<std::string> order;
        // Tests pick these by their number: the eighth has a lock, the ninth three goals, the
        // eleventh much of everything. One put in between would shift the later ones and change
        // what those tests look at.
        for (const Small& small : {
                 Small{"Red", {{Goal::Red, 12}}, 36, Kind::OnBoarding},
                 {"Box_1 Stone_1", {{Goal::Red, 12}}, 36},
                 {"Box_2 Red", {{Goal::ColorBox, 1}}, 35},
                 {"Box_1 Box_Red_2", {{Goal::ColorBox, 1}, {Goal::Blue, 9}}, 40, Kind::Grind},
                 {"Box_6 Gem_1", {{Goal::Gem, 1}}, 20},
                 {"Box_1 Chain_2", {{Goal::Red, 5}}, 20, Kind::Puzzle},
                 {"Box_1 Chain_1", {{Goal::Red, 5}}, 18},
                 {"Lock_3_0 Key_Red", {{Goal::Red, 5}}, 17},
                 {"Wall_Top Booster_2 Grass_2 Rope_Left_1 Key_Red Stone_1 Water MysteryBag_Red",
                  {{Goal::Red, 5}, {Goal::Blue, 20}, {Goal::Gem, 1}},
                  38},
                 {"Wall_Top Growing_0", {{Goal::Red, 5}}, 30},
                 {"Wall_Top Gem_1 Box_1 Chain_1 Rock_1 Honey_1 FlyTrap_1 TallGrass_1 Ice_1 Lock_1_0 "
                  "Rope_Top_1 Dirt_1",
                  {{Goal::Gem, 1}},
                  30},
                 {"Lock_1_0 Key_Red Ivy_1", {{Goal::Ivy, 1}}, 30},
             }) {
            LevelDesign design;
            design.Settings = NewSettings();
            for (Point at : Painter::Rectangle({0, 0}, {3, 3}))
                design.At(at).Kind = TileKind::Block;
            Match3::LevelView level = WriteDesign(design, false);
            level.Id = "Small_" + ToText(int(order.size()) + 1);
            // The cell is the code of the first letter modulo 16, so it is the same in each run
            // and stays below 16. B is 66, so Box_1 goes to cell 2; S is 83, so Stone_1 goes to
            // cell 3. Words can share a cell: R is 82, so in the third level Red joins Box_2 in
            // cell 2.
            for (const std::string& word : Split(small.Words, ' '))
                level.Layouts[0].Grid[std::size_t(word[0]) % 16].Layouts.push_back(word);
            level.Goals = small.Goals;
            level.AmountOfMoves = small.Moves;
            level.LevelType = small.Type;
            levels.Write(level.Id, ToJson(level).Dump());
            order.push_back(level.Id);
        }
        // Written before the editor starts, so that its first load finds the levels and their
        // order together.
        LevelFolder(folder / "levels").SetOrder(order);
        StartEditor();
        EnterEditor();
        Tap("Organizer");
        organizer = Scenes::First<LevelOrganizer>();
    }
    // "g" is fine, "r" isn't: the letters of the colours that say something, beside what has them.
    std::string Colours() {
        Frames(2);
        std::string text;
        for (int place = 0; place < organizer->Order.Count(); ++place)
            if (const OrderCard* card = organizer->Shown().CardOf(place)) {
                text += ToText(place + 1) + ":";
                AddColours(card->Object(), text);
                text += "\n";
            }
        return text;
    }
    Ref<LevelOrganizer> organizer;

private:
    // Goes down the tree and stops at what is switched off, with everything below it, as none of
    // that is seen.
    static void AddColours(const SceneObject& object, std::string& text) {
        if (!object.IsActive())
            return;
        if (auto* image = object.Get<Image>())
            for (auto [letter, colour] : {std::pair{'r', Color{1, 0, 0}},
                                          {'y', Color{1, 235 / 255.0f, 4 / 255.0f}},
                                          {'g', Color{0, 1, 0}},
                                          {'b', Color{0, 0, 1}},
                                          {'m', Color{1, 0, 1}},
                                          {'k', Color{0, 0, 0}}}) {
                // The pure colour goes through Calm first, because the images are tinted with the
                // calm one. The differences of red, green and blue are added up, and a sum below
                // 0.02 counts as the same: enough for rounding, not for another shade. Alpha plays
                // no part.
                const Color calm = Calm(colour);
                if (std::abs(calm.R - image->Tint.R) + std::abs(calm.G - image->Tint.G) +
                        std::abs(calm.B - image->Tint.B) <
                    0.02f)
                    text += " " + Replace(object.Name, "Patch", "") + "=" + letter;
            }
        for (const SceneObject* child : object.Children())
            AddColours(*child, text);
    }
};

}

// Goes through five views of the same order after a few changes: the fourth place is emptied and
// planned for Honey, the fifth gets a share of 60. For each view it notes the telling colours,
// some chosen cards, and then the surroundings with the cards switched off. The Refresh at the end
// of a round fills the view anew after that.
TEST_F(ViewsTest, EachTellsOfTheLevelsInItsWay) {
    std::string colours, drawn;
    organizer->Order.Remove(3);
    organizer->Order.ToggleMechanic(3, "Honey");
    organizer->Order.SetWinRatio(4, 60);
    for (const char* view : {"List", "Detailed", "Difficulty", "Build-up", "A/B tests"}) {
        Tap((std::string("View ") + view).c_str());
        Engine::RunFor(0.5);
        Show(view);
        colours += std::string("== ") + view + "\n" + Colours();
        // An empty one, one with a lock, one with three goals, and one with much of everything.
        for (int place : {3, 7, 8, 10})
            drawn += DrawnBelow(Format("{0}, place {1}", view, place + 1),
                                organizer->Shown().CardOf(place)->Object());
        for (int place = 0; place < organizer->Order.Count(); ++place) // and all that stands round them
            if (OrderCard* card = organizer->Shown().CardOf(place))
                card->Object().SetActive(false);
        drawn += DrawnBelow(view, organizer->Object());
        organizer->Shown().Refresh();
    }
    CompareWithKept("drawn", drawn);
    CompareWithKept("kept", colours);
}

// Whatever was done to the order, the next one who logs in finds it so.
TEST_F(ViewsTest, EverythingThatWasSavedIsThereTheNextTime) {
    LevelOrder& order = organizer->Order;
    LevelCatalog& catalog = EditorSession::Instance.Catalog;
    // Looked up at the moment of use: LoadLevels runs after each step, and a pointer from before
    // might be one that the catalog no longer holds.
    auto level = [&](const char* id) { return catalog.Find(Environment::Development, id); };
    struct Step {
        const char* Name;
        std::function<void()> Do;
    };
    std::string text;
    std::vector<std::string> before;
    // Compares line by line with the last call; at first there is nothing to compare with, so
    // everything is told. Lines count from 1 here and places from 0 in the order, so Put(1, ...)
    // turns up as 2. A line that begins with "out" goes without a number, as its format takes just
    // the second value.
    auto tell = [&](const char* name) { // each place that isn't as it was
        text += std::string("== ") + name + "\n";
        const std::vector<std::string> now = Split(Known(), '\n');
        for (std::size_t i = 0; i < now.size(); ++i)
            if (!now[i].empty() && (i >= before.size() || now[i] != before[i]))
                text += Format(now[i].starts_with("out") ? "{1}\n" : "{0}: {1}\n", int(i) + 1, now[i]);
        before = now;
    };
    tell("at first");
    // The steps add up: each starts from the order that the last one left, so their numbers hold
    // only in this sequence.
    for (const Step& step : {
             Step{"levels are replaced",
                  [&] {
                      order.Put(1, level("Small_9"));
                      order.Put(2, level("Small_2"));
                  }},
             {"taken out",
              [&] {
                  // The share is set before the place is emptied, so the step also shows what
                  // becomes of it.
                  order.SetWinRatio(4, 61);
                  order.Remove(4);
                  order.Remove(7);
              }},
             {"planned",
              [&] {
                  order.ToggleMechanic(4, "Honey");
                  order.ToggleMechanic(4, "Box");
                  order.SetWinRatio(7, 33);
              }},
             {"moved by a new place",
              [&] {
                  order.Insert(3);
                  order.ToggleMechanic(3, "Ivy");
              }},
             {"and back", [&] { order.Remove(3); }},
             {"swapped",
              [&] {
                  order.Swap(0, 4);
                  order.Swap(4, 7);
              }},
             {"at the end",
              [&] {
                  order.Append();
                  order.ToggleMechanic(order.Count() - 1, "Gem");
              }},
             {"filled again", [&] { order.Put(0, level("Small_5")); }},
             {"and taken out: what was planned before is over", [&] { order.Remove(0); }},
         }) {
        step.Do();
        organizer->Shown().Refresh();
        Tap("Save");
        Tap("Yes");
        Engine::RunFor(0.5);
        EXPECT_EQ(Question() + Message(), "") << step.Name;
        EXPECT_FALSE(catalog.HasUnsaved()) << step.Name;
        // Taken before the load. Afterwards the same text has to come from what the service
        // stored; a difference means that something lived in the editor alone.
        const std::string known = Known();
        tell(step.Name);
        Editor::Instance->LoadLevels();
        Engine::RunFor(0.5);
        EXPECT_EQ(Known(), known) << step.Name;
    }
    // From the table: each takes the place with the share that is planned there.
    for (auto [name, place] : {std::pair{"Mine", 7}, {"Mine, too", 4}}) {
        Editor::Instance->OpenLevel(level("Small_9"));
        SaveTable(name, Environment::Development, place);
        Engine::RunFor(1);
        EXPECT_EQ(Question() + Message(), "") << name;
        tell(name);
        const std::string known = Known();
        Editor::Instance->LoadLevels();
        Engine::RunFor(0.5);
        EXPECT_EQ(Known(), known) << name;
    }
    CompareWithKept("kept", text);
}

// First brings levels into different lists: Small_5 loses its place in the order and counts as
// unbalanceable, Small_3 is deleted and counts as old, and four toys go to the playground. Then it
// opens some of them by typed names, presses names in the list, saves under new ones, and at last
// deletes Small_5 and saves it again.
TEST_F(ViewsTest, EachListHasItsOwnLevels) {
    RecordFolder toys(folder / "levels/playground");
    for (const std::string& id : toys.Ids())
        toys.Remove(id);
    // Names that differ in little more than their case. The id inside the record is replaced as
    // well, so that it agrees with the name it is stored under. The editor learns of them by the
    // LoadLevels further down.
    for (const char* toy : {"toy b", "Toy C", "toy a", "Toy a"})
        toys.Write(toy, Replace(*RecordFolder(folder / "levels").Read("Small_9"), "Small_9", toy));
    // Places 12 and 5 are emptied, then Small_12 is put at place 5, which leaves Small_5 without
    // one.
    organizer->Order.Remove(11);
    organizer->Order.Remove(4);
    organizer->Order.Put(4, Level("Small_12"));
    Tap("Save");
    Tap("Yes");
    Engine::RunFor(0.6);
    Tap("Editor");
    Editor::Instance->LoadLevels();
    Engine::RunFor(0.6);
    Editor::Instance->OpenLevel(Level("Small_3"));
    Tap("Delete");
    Tap("Yes");
    Engine::RunFor(0.6);
    auto choose = [](const char* area) {
        Tap("Load");
        for (Toggle* toggle : Scenes::FindActive("SelectEnvironmentDialog")->GetAllInChildren<Toggle>())
            if (toggle->Object().GetInChildren<Label>()->Text() == area) {
                EXPECT_TRUE(Input::Tap(toggle->Object()));
            }
        Frames(3);
        Tap("Continue");
        Engine::RunFor(0.6);
    };
    struct Case {
        const char *Area, *Typed, *Opened;
    };
    // "1" fits Small_10, Small_11 and Small_12 too, yet Small_1 has to be opened, and "small_1"
    // shows that case doesn't matter. With nothing typed, the old ones give Small_3, which was
    // deleted above.
    for (const Case& c : {Case{"Development", "1", "Small_1"},
                          {"Development", "small_1", "Small_1"},
                          {"Playground", "C", "Toy C"},
                          {"Unbalanceable", "5", "Small_5"},
                          {"Old", "", "Small_3"}}) {
        choose(c.Area);
        Show(c.Area);
        Input::Type(c.Typed);
        Engine::RunFor(0.2);
        Show(std::string("\"") + c.Typed + "\"");
        Tap("Continue");
        Engine::RunFor(0.6);
        EXPECT_EQ(Editor::Table.LevelName, c.Opened);
    }
    choose("Old");
    Input::Type("nothing");
    Show("none");
    Input::PressKey(Key::Enter);
    Frames(2);
    EXPECT_TRUE(TextField::Focused()) << "another name can be typed at once";
    EXPECT_TRUE(Input::Tap(*Scenes::FindActive("LevelNameSelectDialog")->FindBelow("Close")));
    Engine::RunFor(0.6);
    Scenes::First<SaveLevelDevelopmentDialog>()->OpenDialog("Small_12");
    Engine::RunFor(0.6);
    Show("save as");
    EXPECT_TRUE(Input::Tap(*Scenes::FindActive("SaveLevelDevelopmentDialog")->FindBelow("Close")));
    Engine::RunFor(0.6);

    // A press on a name chooses it, and takes it over only where one is asked for.
    auto& names = *Scenes::First<LevelNameSelectDialog>();
    for (bool saves : {false, true}) {
        saves ? names.OpenToSave("Playground", "toy", [](const std::string&) {})
              : names.OpenToLoad("Playground", [](const LevelPtr&) {}, {"toy b"});
        Engine::RunFor(0.6);
        Show(saves ? "a name for the playground" : "all but one");
        for (Label* label : names.Object().GetAllInChildren<Label>())
            if (label->Text() == "Toy C") {
                EXPECT_TRUE(Input::Tap(label->Object()));
                break;
            }
        Show("Toy C is pressed");
        names.Close();
        Engine::RunFor(0.6);
    }
    std::string saved;
    // saved tells whether the callback came. For the empty name it mustn't, so the window stays
    // open; with "a new one" it comes and the window goes.
    names.OpenToSave("Playground", "", [&saved](const std::string& name) { saved = name; });
    Engine::RunFor(0.6);
    for (const char* name : {"", "a new one"}) {
        names.Object().GetInChildren<TextField>()->SetAndNotify(name);
        Show(Format("'{0}' as a name", name));
        EXPECT_TRUE(Input::Tap(*names.Object().FindBelow("Save")));
        Engine::RunFor(0.6);
        EXPECT_EQ(names.Object().IsActive(), saved.empty()) << "it needs one";
        EXPECT_EQ(saved, name);
    }

    // What is deleted leaves its lists, and comes back by a save.
    const LevelCatalog& catalog = EditorSession::Instance.Catalog;
    Editor::Instance->OpenLevel(Level("Small_5"));
    Tap("Delete");
    Tap("Yes");
    Engine::RunFor(0.6);
    // Small_5 had no place in the order, so it was among the unbalanceable ones until now. The
    // save further down takes it out of the old ones again.
    EXPECT_TRUE(catalog.Find(Environment::Old, "Small_5"));
    EXPECT_FALSE(catalog.Find(Environment::Unbalanceable, "Small_5"));
    Tap("Fill \"?\"");
    SaveTable("Small_5", Environment::Development);
    Engine::RunFor(0.6);
    EXPECT_EQ(Question() + Message(), "");
    EXPECT_FALSE(catalog.Find(Environment::Old, "Small_5"));
    EXPECT_TRUE(Level("Small_5"));
}

// Two of them, with variants that aren't alike.
TEST_F(ViewsTest, EachTestShowsItsOwnVariants) {
    LevelCatalog& catalog = EditorSession::Instance.Catalog;
    // Spring has one variant with two mappings, and none of the twelve levels is called "lost".
    // Summer has three variants, with one mapping, with two and with none, so a mix-up between
    // them would show.
    catalog.AbTests = {{"Spring", 7, {{{{1, "Small_9"}, {3, "lost"}}}}},
                       {"Summer", 8, {{{{2, "Small_5"}}}, {{{1, "Small_7"}, {2, "Small_4"}}}, {}}}};
    catalog.AbTestsChanged = true;
    std::string text;
    std::vector<std::string> before;
    // Tells the lines that weren't there last time, wherever they stand, with the tests added as
    // JSON. The first call has nothing to compare with and leaves just its heading.
    auto tell = [&](const char* moment) { // what has changed
        std::vector<std::string> now = Split(Known(), '\n');
        for (const LevelMappingAbTest& test : *catalog.AbTests)
            now.push_back(ToJson(test).Dump());
        text += std::string("== ") + moment + "\n";
        for (const std::string& line : now)
            if (!before.empty() && !Contains(before, line))
                text += line + "\n";
        before = now;
    };
    tell("two tests");
    Tap("View A/B tests");
    Show("the first");
    SceneObject& header = *Scenes::FindActive("Tests");
    header.GetAllInChildren<DropDown>()[0]->SetAndNotify(1);
    Show("the second");
    const UiRect& card = *organizer->Shown().CardOf(2)->Object().Rect();
    Input::Press(Camera::Main()->WorldToScreen((card.WorldCorners()[0] + card.WorldCorners()[2]) * 0.5f), 0,
                 MouseButton::Right);
    Frames(2);
    Input::Release(0, MouseButton::Right);
    Engine::RunFor(0.5);
    Show("its levels at place 3");
    EXPECT_TRUE(Input::Tap(*Scenes::FindActive("Variant 3")->FindBelow("Copy this one")));
    Engine::RunFor(0.5);
    Show("a copy for the third variant");
    const std::string drawn = DrawnBelow("place 3", organizer->Shown().CardOf(2)->Object());
    tell("a copy for the third variant");
    // Down to one variant and up to three again, to show what becomes of the two that were given
    // up in between.
    for (const char* count : {"1", "3"}) {
        Write(*header.GetAllInChildren<TextField>()[2], count);
        TextField::Focused()->Unfocus();
        Show(Format("there are {0}", count));
    }
    Write(*header.GetAllInChildren<TextField>()[1], "9");
    TextField::Focused()->Unfocus();
    Engine::RunFor(0.2);
    tell("another number");
    Tap("View Difficulty");
    Tap("A/B test");
    std::vector<DropDown*> choices = Scenes::FindActive("SelectAbTestDialog")->GetAllInChildren<DropDown>();
    choices[0]->SetAndNotify(1);
    choices[1]->SetAndNotify(1);
    Show("which one?");
    Tap("Continue");
    Engine::RunFor(0.5);
    Show("how hard the second variant is");
    Tap("A/B test");
    // It is the same dialog that opens again, so choices still points at its lists. The 9 is the
    // number that was typed above.
    EXPECT_EQ(choices[0]->Choice(), "Summer Experiment : 9") << "as before";
    Input::PressKey(Key::Escape);
    Engine::RunFor(0.6);
    // Each of the three cards gets a number of its own, 31 for place 0 up to 33 for place 2, so
    // one that lands in the wrong place can be told.
    for (int place : {0, 1, 2}) {
        TextField& lost = *organizer->Shown().CardOf(place)->Object().GetInChildren<TextField>();
        lost.Set("");
        Write(lost, ToText(31 + place));
        lost.Unfocus();
        Frames(2);
    }
    tell("31, 32 and 33 percent are lost there");
    Tap("Add");
    Show("after a change of the order its own levels are back");
    CompareWithKept("kept", text);
    CompareWithKept("drawn", drawn);
}

// Its page says what comes next, or why there is nothing.
TEST_F(ViewsTest, AnAbTestIsBegunStepByStep) {
    const auto& tests = EditorSession::Instance.Catalog.AbTests;
    auto expect = [](const char* hint) {
        Frames(2);
        EXPECT_NE(TextOf<LevelOrganizer>().find(hint), std::string::npos) << hint;
    };
    // First the service refuses everything, then it answers. Going to the editor and back makes
    // the organizer load once more, which is how the second round gets past the failure of the
    // first.
    for (bool works : {false, true}) {
        Http::Serve(LevelServiceHost, [this, works](const HttpRequest& request) {
            return works ? service->Requests()(request) : HttpResponse{503, {}, ""};
        });
        Tap("Editor");
        Tap("Organizer");
        Tap("View A/B tests");
        expect(works ? "\"New test\" begins one" : "could not be loaded. Open the organizer again");
        // Pressed twice on purpose: the first press begins a test, and the second mustn't add
        // another beside it. Where the tests could not be loaded there is nothing to add to, and
        // the count stays 0.
        for (int click = 0; click < 2; ++click)
            Tap("New test");
        EXPECT_EQ(tests ? tests->size() : 0u, works ? 1u : 0u);
    }
    const std::vector<TextField*> fields = Scenes::FindActive("Tests")->GetAllInChildren<TextField>();
    enum { Name, Experiment, Variants };
    struct Step {
        int Field;
        const char *Typed, *Hint;
    };
    // The steps add up. The 3 typed first settles nothing: once name and number are there, the
    // page still asks how many variants. The fourth hint ends with a bar, so with five variants
    // nothing may follow that sentence, while with six the remark about the first five has to. 101
    // is more than a test can have and leaves the 100 from before.
    for (const Step& step : {Step{Variants, "3", "Give the test its name"},
                             {Name, "Spring", "Give the test its name"},
                             {Experiment, "7", "How many variants"},
                             {Variants, "5", "to put another one there.|"},
                             {Variants, "6", "to put another one there. Only the first five"},
                             {Variants, "100", "Only the first five"},
                             {Variants, "101", "Only the first five"}}) {
        Write(*fields[std::size_t(step.Field)], step.Typed);
        TextField::Focused()->Unfocus();
        expect(step.Hint);
    }
    EXPECT_EQ(tests->at(0).Variants.size(), 100u) << "there can't be more";
    EXPECT_EQ(fields[Variants]->Text(), "100");

    // Only the right button, and only where there is a level to stand in for.
    organizer->Order.Remove(2);
    organizer->Shown().Refresh();
    Frames(2);
    // Index 2 was emptied just now, index 1 still has its level. The press that opens the window
    // comes last, as the window would lie over the cards.
    for (auto [place, button, opens] : {std::tuple{1, MouseButton::Left, false},
                                        {2, MouseButton::Right, false},
                                        {1, MouseButton::Right, true}}) {
        const UiRect& card = *organizer->Shown().CardOf(place)->Object().Rect();
        Input::Press(Camera::Main()->WorldToScreen((card.WorldCorners()[0] + card.WorldCorners()[2]) * 0.5f),
                     0, button);
        Frames(2);
        Input::Release(0, button);
        Frames(2);
        EXPECT_EQ(Scenes::FindActive("SelectAbTestVariantDialog") != nullptr, opens) << place;
    }
    EXPECT_TRUE(organizer->Shown().CardOf(1)->SelectedImage->Object().IsActive()) << "it is about this one";
}

// While something is under way nothing else can be pressed.
TEST_F(ViewsTest, TheBarSaysWhatIsBeingDone) {
    LevelCatalog& catalog = EditorSession::Instance.Catalog;
    catalog.AbTests = {{"Spring", 7, {{}}}};
    AbTests::PutCopy(catalog, catalog.AbTests->front(), 1, 1, *Level("Small_9"));
    Tap("View A/B tests");
    for (const char* command : {"Save", "Roll out"}) {
        Tap(command);
        Engine::RunFor(0.5);
        // The button is clicked directly and a single frame follows, so that the screen is caught
        // while the work is still going on.
        Scenes::FindActive("ChoiceDialog")->FindBelow("Yes")->Get<Button>()->Clicked();
        Engine::Frame();
        ShowScreen(std::string(command) + " is pressed");
        Engine::RunFor(0.5);
        ShowScreen("it is done");
    }
}

// Makes the service slow and presses Escape during a save: the organizer has to stay, ask nothing
// and let nothing below be pressed until the save is through.
TEST_F(ViewsTest, ASaveThatTakesItsTimeIsWaitedFor) {
    LevelCatalog& catalog = EditorSession::Instance.Catalog;
    Http::Serve(LevelServiceHost, [this](const HttpRequest& request) {
        // The service does its work at once, and just the answer is held back, for longer than the
        // 0.4 between two presses.
        HttpResponse answer = service->Requests()(request);
        answer.Delay = 1;
        return answer;
    });
    organizer->Order.SetWinRatio(4, 60);
    Tap("Save");
    Tap("Yes");
    for (int press = 0; press < 3; ++press) {
        Input::PressKey(Key::Escape);
        Engine::RunFor(0.4);
        EXPECT_TRUE(organizer->Object().IsActive()) << press;
        EXPECT_EQ(Question(), "") << press;
        EXPECT_FALSE(Input::Tap(*Scenes::FindActive("Add"))) << "nothing changes below it";
    }
    // Both have to be over: nothing unsaved in the catalog and no shield in front. If that takes
    // longer than 9 the test ends here, as the Escape below would mean nothing with a save still
    // running.
    ASSERT_TRUE(Engine::RunUntil([&] { return !catalog.HasUnsaved() && !Scenes::FindActive("Shield"); }, 9));
    // The same key closes the organizer now, so it was the save that held it open before.
    Input::PressKey(Key::Escape);
    Engine::RunFor(0.2);
    EXPECT_FALSE(organizer->Object().IsActive());
}

// The count 0 gives the only variant up, which is then saved and loaded; the count 1 adds one
// again without a save. That one has to be new and empty and mustn't bring back the old mapping to
// Small_9.
TEST_F(ViewsTest, AVariantThatWasGivenUpDoesntComeBackAfterALoad) {
    EditorSession::Instance.Catalog.AbTests = {{"Spring", 7, {{{{1, "Small_9"}}}}}};
    Tap("View A/B tests");
    TextField& count = *Scenes::FindActive("Tests")->GetAllInChildren<TextField>()[2];
    for (const char* typed : {"0", "1"}) {
        Write(count, typed);
        count.Unfocus();
        Engine::RunFor(0.1);
        if (*typed == '0') {
            Tap("Save");
            Tap("Yes");
            Editor::Instance->LoadLevels();
            Engine::RunFor(0.5);
        }
    }
    EXPECT_TRUE(EditorSession::Instance.Catalog.AbTests->at(0).Variants.at(0).Mappings.empty());
}

// Where a card is shown already, its new picture takes the place of the old one, or of none.
TEST_F(ViewsTest, APictureThatIsTakenAnewIsShown) {
    const RecordFolder pictures(folder / "service/images", ".png");
    std::filesystem::create_directories(folder / "service/images");
    // Writes a picture one pixel high and tells the editor of it. The width is its mark: 5, 7, 9
    // and 11 are used once each, so that pictures can be told apart. A pixel has three bytes, so a
    // width of 5 needs 15.
    auto take = [&](const char* id, int width) {
        pictures.Write(id, WritePng({width, 1, std::vector<std::uint8_t>(std::size_t(width) * 3)}));
        Editor::Instance->PictureTaken(id);
        Engine::RunFor(0.5);
    };
    take("Small_2", 5);
    LevelCatalog& catalog = EditorSession::Instance.Catalog;
    // A copy, so that Small_3 keeps its own id. No picture is taken for it, so the third place
    // shows how a card with a long name looks without one.
    auto longName = std::make_shared<LevelViewEditor>(*catalog.Find(Environment::Development, "Small_3"));
    longName->id = "The one with the boxes that nobody could ever win";
    catalog.Levels[Environment::Development][longName->id] = longName;
    organizer->Order.Put(2, longName);
    Tap("View Detailed");
    Engine::RunFor(0.5);
    std::string drawn;
    auto draw = [&](const char* moment) {
        for (int place : {0, 1, 2})
            drawn += DrawnBelow(Format("{0}: place {1}", moment, place + 1),
                                organizer->Shown().CardOf(place)->Object());
    };
    draw("one has a picture");
    take("Small_1", 7);
    take("Small_2", 9);
    draw("both were taken");
    // Put changed the order and nothing has saved it, so leaving brings a question, which Yes()
    // answers.
    Scenes::First<LevelOrganizer>()->GoToLevelEditor();
    Yes();
    // No card is shown at this moment, so the new picture has to be picked up when the organizer
    // opens again.
    take("Small_1", 11);
    Scenes::First<LevelOrganizer>()->StartOrganizer();
    Engine::RunFor(0.5);
    Tap("View Detailed");
    Engine::RunFor(0.5);
    draw("one was taken while the organizer was closed");
    CompareWithKept("drawn", drawn);
}

// However long a name is, it leaves alone what stands beside it.
TEST_F(ViewsTest, LongWordsStayInTheirPlaces) {
    LevelCatalog& catalog = EditorSession::Instance.Catalog;
    auto level = std::make_shared<LevelViewEditor>(*Level("Small_3"));
    // Both ids are changed, the outer one and the one in the definition, so the long name appears
    // whichever of them is shown.
    level->id = level->definition.Id = "The one with the boxes that nobody could ever win without the shears";
    catalog.Levels[Environment::Development][level->id] = level;
    organizer->Order.Put(2, level);
    // The text of each label that can be seen has to fit the label's own frame, with less than one
    // unit forgiven for rounding. Hidden and empty labels are passed over, as nothing of them
    // could reach into a neighbour.
    auto expectRoom = [](const std::string& where, const SceneObject& object) {
        Frames(2);
        for (Label* label : object.GetAllInChildren<Label>())
            if (label->Object().IsActiveInScene() && !label->Text().empty()) {
                const Vec2 room = label->Object().Rect()->Size(), text = label->TextSize();
                EXPECT_TRUE(text.X < room.X + 1 && text.Y < room.Y + 1)
                    << where << ": " << label->Text() << " needs " << text.X << " x " << text.Y;
            }
    };
    for (const char* view : {"List", "Detailed", "Difficulty", "Build-up", "A/B tests"}) {
        Tap((std::string("View ") + view).c_str());
        expectRoom(view, organizer->Object());
    }
    // This header is there because A/B tests was the last view in the loop above; with another one
    // in its place FindActive might find nothing.
    DropDown& tests = *Scenes::FindActive("Tests")->GetInChildren<DropDown>();
    tests.SetChoices({"Boxes that nobody opens without their keys or the shears"});
    EXPECT_TRUE(Input::Tap(tests.Object()));
    Frames(2);
    // Both the closed field and the open list are measured. Two lines would need about twice the
    // size of the letters, so a limit of 1.3 lets just one through: at size 20 that is 26.
    for (const Label* label : {tests.Shown.Get(), tests.List->GetInChildren<Label>()})
        EXPECT_LT(label->TextSize().Y, label->Size * 1.3f) << "a low list has room for one line";
    EXPECT_TRUE(Input::Tap(tests.Object()));
    std::string drawn;
    auto& menu = *Scenes::First<SelectChangeDialog>();
    for (int place : {0, 2}) { // the first one tells much of what is new there
        menu.OpenDialog(organizer->Shown(), place);
        expectRoom("menu", menu.Object());
        drawn += DrawnBelow(Format("place {0}", place + 1), menu.Object());
    }
    menu.Close();
    auto& names = *Scenes::First<LevelNameSelectDialog>();
    names.OpenToLoad(Environment::Development, [](const LevelPtr&) {});
    Engine::RunFor(0.2);
    drawn += DrawnBelow("names", *names.Object().GetInChildren<TextList>()->Object().FindBelow("Space"));
    CompareWithKept("drawn", drawn);
}
