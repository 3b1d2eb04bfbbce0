/*
 * Runs the editor against a real LevelService in the same process, over a copy of the levels in
 * the test's own folder. The constructor prepares the files, starts the service and opens the
 * editor at its login. A test then calls EnterEditor or EnterWith before it uses the catalog or
 * the design. The other helpers send input, let the engine run until it has taken effect, and read
 * back what the editor shows or holds. The editor's state is static, so StartEditor resets it,
 * while the service and its files stay.
 */
#pragma once

#include "backend/levels/LevelService.h"
#include "editor/dialogs/MessageSheets.h"
#include "editor/grid/DesignMapping.h"
#include "editor/grid/LevelSettings.h"
#include "editor/organizer/LevelOrder.h"
#include "editor/scene/Editor.h"
#include "editor/service/LevelMappingNetworkService.h"
#include "game/EditorScene.h"
#include "game/Match3Scene.h"
#include "platform/Label.h"
#include "tests/session/GameTest.h"

namespace ORVO::LevelEditor {

// A designer at work, with the mouse. To look on, name a folder for pictures, and perhaps their size:
//     EDITOR_PICTURES=build/editor EDITOR_SIZE=960x720 build/check/test_editor --gtest_filter=EditorTest.*
class EditorTest : public GameTest {
protected:
    EditorTest() {
        OpenForPictures("EDITOR_PICTURES", "EDITOR_SIZE");
        // Copying throws on a file that already exists, so what an earlier test left has to go
        // first.
        std::filesystem::remove_all(folder / "levels");
        std::filesystem::copy("assets/levels", folder / "levels");
        // An order of their own, so that these tests hold whatever designers make of the game's.
        std::filesystem::remove_all(folder / "levels/plan");
        std::vector<std::string> order;
        for (int number = 1; number <= 45; ++number)
            order.push_back("Level_" + ToText(number));
        // Written before the service starts, and the service before the editor, which needs it to
        // log in.
        LevelFolder(folder / "levels").SetOrder(order);
        StartService();
        password = service->AddFirstDesigner("designer");
        StartEditor();
    }
    // Takes the service off the host while it still exists: members are destroyed only after this
    // body has run.
    ~EditorTest() override { Http::Serve(LevelServiceHost, nullptr); }

    // Acts like a newly opened editor: session, table and cookies are gone, so one has to log in
    // again. The service isn't touched, and what was saved there can be found afterwards.
    void StartEditor() {
        EditorSession::Instance = {};
        LevelMappingNetworkService::Instance = {};
        Editor::Table = {};
        Http::ClearCookies();
        // The comma puts the call into the initialization of a static, which runs once per
        // process, however many tests or fresh starts follow.
        [[maybe_unused]] static const bool once = (RegisterMatch3Scene(), true); // it outlives each test
        RegisterEditorScene();
        Scenes::Load("Editor");
        Engine::RunFor(0.5);
    }
    void StartService() {
        // The log function holds this, so the service must not outlive the fixture; being its
        // member, it doesn't.
        service = std::make_unique<LevelService>(
            LevelService::Settings{folder / "service", folder / "levels", "",
                                   [this](const std::string& line) { backendLog += line; }});
        Http::Serve(LevelServiceHost, service->Requests());
    }

    // A failed ASSERT leaves only this helper, and the test goes on after the call. The same holds
    // for the other helpers that assert.
    static void Tap(const char* name) {
        SceneObject* object = Scenes::FindActive(name);
        ASSERT_TRUE(object) << name;
        EXPECT_TRUE(Input::Tap(*object)) << name;
        Engine::RunFor(0.2);
    }
    static void Write(TextField& field, const std::string& text) {
        field.Focus();
        Input::Type(text);
        Engine::RunFor(0.1);
    }
    // Into the first field of a row of the panel, and out of it again.
    static void Write(const char* row, const std::string& text) {
        SceneObject* object = Scenes::FindActive(row);
        ASSERT_TRUE(object) << row;
        EXPECT_TRUE(Input::Tap(object->GetInChildren<TextField>()->Object())) << row;
        // The tap needs frames to focus the field before there is somewhere to type.
        Frames(2);
        Input::Type(text);
        Engine::RunFor(0.1);
        // Leaving the field ends the entry. Typing may already have ended it, so there may be no
        // focused field.
        if (TextField* field = TextField::Focused())
            field->Unfocus();
    }
    static void Choose(const char* row, const std::string& choice) {
        SceneObject* object = Scenes::FindActive(row);
        ASSERT_TRUE(object) << row;
        DropDown& list = *object->GetInChildren<DropDown>();
        EXPECT_TRUE(Input::Tap(list.Object()));
        Engine::RunFor(0.1);
        Shoot(std::string(row) + " choices");
        // The choice is found by its label, but the button sits on the label's parent. If no label
        // matches, nothing is clicked and the check at the end reports it.
        for (Label* label : list.List->GetAllInChildren<Label>())
            if (label->Text() == choice)
                label->Object().Parent()->Get<Button>()->Clicked();
        Engine::RunFor(0.1);
        EXPECT_EQ(list.Choice(), choice);
    }
    static LevelPtr Level(const std::string& id) {
        return EditorSession::Instance.Catalog.Find(Environment::Development, id);
    }
    // Sets the fields directly and doesn't wait for the catalog or expect success, so it also
    // serves for logins that are refused.
    static void LogIn(const std::string& name, const std::string& typed) {
        std::vector<TextField*> fields = Scenes::FindActive("LogInDialog")->GetAllInChildren<TextField>();
        fields[0]->Set(name);
        fields[1]->Set(typed);
        Tap("Log in");
        Engine::RunFor(0.5);
    }
    void EnterEditor() {
        std::vector<TextField*> fields = Scenes::FindActive("LogInDialog")->GetAllInChildren<TextField>();
        ASSERT_EQ(fields.size(), 2u);
        Write(*fields[0], "designer");
        Write(*fields[1], password);
        Shoot("login");
        Tap("Log in");
        // The catalog arrives through requests, so this waits for it, for 10 seconds at most.
        // Level, Known and the like need it loaded.
        ASSERT_TRUE(Engine::RunUntil([] { return EditorSession::Instance.Catalog.IsLoaded(); }, 10));
        Engine::RunFor(0.2);
    }
    // A game of so many small levels, which stay as they are whatever designers make of the real one.
    void EnterWith(int levels) {
        const RecordFolder kept(folder / "levels");
        for (const std::string& id : kept.Ids())
            kept.Remove(id);
        std::vector<std::string> order;
        // Levels differ by number in a fixed way. Level 1 has 3 reds to collect, 21 moves and a
        // Box with 2 layers; level 2 has 4 reds, 22 moves and a Chain with 1. Every fifth is spicy
        // and every third has a tutorial, so level 15 is both.
        for (int number = 1; number <= levels; ++number) {
            LevelDesign design;
            design.Settings = NewSettings();
            design.Settings.Goals = {{Match3::GoalType::Red, 2 + number}};
            design.Settings.AmountOfMoves = 20 + number;
            for (Point at : Painter::Rectangle({0, 0}, {5, 3 + number % 3})) {
                design.At(at).Kind = TileKind::Block;
                design.At(at).AnyColor = Match3::BlockType::ColorBlock;
            }
            Match3::BlockerInternal box;
            box.BlockerType = number % 2 ? BlockerType::Box : BlockerType::Chain;
            box.Layers = 1 + number % 2;
            design.At({1, 1}).Blockers = {box};
            if (number % 5 == 0)
                design.Settings.Spicy = true;
            if (number % 3 == 0) {
                // Creates the tutorial and its first step at once; the next line relies on both.
                design.Settings.Tutorial.emplace().Steps.emplace_back().Name = "Step";
                design.Settings.Tutorial->Steps[0].Tiles = {{2, 2}};
            }
            Match3::LevelView level = WriteDesign(design, false);
            // Names the level and its place in the order together. The id has to be set before the
            // record is written under it.
            order.push_back(level.Id = "Level_" + ToText(number));
            kept.Write(level.Id, ToJson(level).Dump());
        }
        std::filesystem::remove_all(folder / "levels/elements");
        // Files and order must be complete before EnterEditor, which loads the catalog from them
        // through the service.
        LevelFolder(folder / "levels").SetOrder(order);
        EnterEditor();
    }

    // Aims at the middle of a cell, one world unit wide: cell 2, 3 becomes 2.5, 3.5.
    static Vec2 OnScreen(Point cell) {
        return Camera::Main()->WorldToScreen({float(cell.X) + 0.5f, float(cell.Y) + 0.5f});
    }
    // The press gets a frame of its own, so that it is seen at the first cell before the pointer
    // jumps to the last.
    static void Drag(Point from, Point to, MouseButton button = MouseButton::Left) {
        Input::Press(OnScreen(from), 0, button);
        Engine::Frame();
        Input::MoveTo(OnScreen(to));
        Frames(2);
        Input::Release(0, button);
        Frames(2);
    }
    // The order, with what is planned for each place, and the levels that are kept out of it.
    static std::string Known() {
        LevelCatalog& catalog = EditorSession::Instance.Catalog;
        LevelOrder order(catalog);
        std::string known;
        // Only an empty place lists mechanics; the line of a real level ends after its win ratio
        // and a blank.
        for (int place = 0; place < order.Count(); ++place)
            known += Format("{0} {1} {2}\n", order.NameAt(place), order.WinRatioAt(place),
                            order.IsEmpty(place) ? Join(order.SlotAt(place).mechanics, " ") : "");
        for (const auto& [id, level] : catalog.Levels[Environment::Development])
            if (!level->balanceable)
                known += Format("out: {0} {1}\n", id, level->winRatio);
        return known;
    }
    // What has been saved is what the next one finds.
    void ExpectSameAfterAFreshStart() {
        // Must be read first, since StartEditor throws the session away. What comes back has then
        // passed through the service.
        const std::string before = Known();
        StartEditor();
        EnterEditor();
        EXPECT_EQ(Known(), before);
    }
    static void Shoot(const std::string& name) {
        // Waits longer when pictures are taken, so a test must not count on the exact time that
        // passes here.
        Engine::RunFor(Engine::Options().Pictures ? 0.2 : 0.04);
        Engine::Shoot(name);
        Engine::Frame();
    }
    static void Show(const std::string& name) {
        Engine::RunFor(0.2);
        ShowScreen(name);
    }
    // What the dialog says at the moment; "" while it is closed.
    template<class Dialog> static std::string TextOf() {
        auto* dialog = Scenes::First<Dialog>();
        std::string said;
        // The dialog must be in the scene even while closed, as it is used without a check. Hidden
        // labels are left out, and each shown one ends in "|", as in "Sure?|Yes|". The word
        // template is needed because the dialog's type depends on the parameter.
        if (dialog->Object().IsActiveInScene())
            for (Label* label : dialog->Object().template GetAllInChildren<Label>())
                if (label->Object().IsActiveInScene())
                    said += label->Text() + "|";
        return said;
    }
    static std::string Message() { return TextOf<ErrorDialog>(); }
    static std::string Question() { return TextOf<ChoiceDialog>(); }
    // To whatever is asked, if anything is.
    static void Yes() {
        // Without a question there is no "Yes" to find, and Tap would fail. The time passes either
        // way.
        if (!Question().empty())
            Tap("Yes");
        Engine::RunFor(0.5);
    }
    // The editor's own design, not a copy: changes made through it are changes on the table.
    static LevelDesign& Design() { return Editor::Table.Design; }

    std::unique_ptr<LevelService> service;
    // Given out by the service for the first designer, and typed in by EnterEditor at each login.
    std::string password;
};

}
