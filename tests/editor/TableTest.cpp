/*
 * Tests what the editor shows and how its commands behave, mostly by turning it into text and
 * comparing that with a kept one. LayOut builds a board that has a bit of everything, partly
 * through the brush and partly by writing to the design. See, SeeHeights and the small lambdas of
 * the tests describe marks, pieces or the state of the brush in words. Input goes two ways: Press
 * and Paint hand a stroke straight to the painter, while Tap, Drag and Input go through the
 * pointer and so also meet windows and buttons.
 */
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/editor/EditorFixture.h"
#include "tests/seen/Look.h"

#include <algorithm>
#include <set>

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// A level with something of everything lies on the table.
class TableTest : public EditorTest {
protected:
    void LayOut() {
        EnterEditor();
        Tap("New");
        Tap("Yes");
        Engine::RunFor(0.5);
        LevelDesign& design = Design();
        // A design without content, to which the settings of the new level are handed on. It is
        // assigned through the reference, so the editor's own design changes and the reference
        // stays good for the lines below.
        LevelDesign small;
        small.Settings = design.Settings;
        design = small;
        // Lays the board itself, 7 columns by 6 rows, before anything is put on it.
        Paint("None", {0, 0}, {6, 5});
        Paint("Red", {0, 0});
        Paint("Color", {1, 0});
        Paint("Ice", {1, 0});
        Paint("Key_Color", {2, 0}, {2, 0}, 7); // of any colour
        Paint("Box", {3, 0}, {3, 0}, 2);
        // Goes into the box of the line before; the bunny goes into the tall grass in the same
        // way. The order of these lines is the order of the layers.
        Paint("Color", {3, 0});
        Paint("Lock", {4, 0}, {5, 0});
        Paint("TallGrass", {6, 0});
        Paint("Bunny", {6, 0});
        Paint("Lawn_Mower_Color", {0, 1});
        Paint("Lawn_Mower_Color", {1, 1});
        Paint("FireFlyJar", {2, 1});
        Paint("Non_Start_Booster", {3, 1});
        Paint("Tunnel_Water", {4, 1});
        Paint("Water", {0, 2}, {6, 2});
        int column = 0;
        for (const char* entry :
             {"Falling_Entry", "Special_Entry", "Special_Only_Entry", "Chestnut_Entry", "Butterfly_Entry"})
            Paint(entry, {column++, 5});
        // The brook runs along the water of row 2 from right to left, one press for each cell. It
        // has to be finished before the next Paint, which empties the brush.
        Editor::Instance->Brush.StartStream();
        for (int x = 6; x >= 0; --x)
            Press({x, 2});
        Editor::Instance->FinishPath();
        Paint("WormHole", {5, 0});
        // The wormhole brush is still in the hand, so this second press sets the other end.
        Press({6, 5});
        design.TableCloths = {{{{4, 3}, {4, 4}, {5, 3}, {5, 4}}, BlockColor::Red, 7}};
        Paint("Color", {4, 3});
        // Two layouts of gnomes: one gnome in the first, two in the second. The counting mark goes
        // by both of them, while the drawing shows the one being edited.
        design.Layouts = {{{{{0, 3}, {1, 3}}}}, {{{{0, 3}, {1, 3}}, {{2, 3}, {2, 4}}}}};
        Editor::Instance->Brush = {};
        Editor::Instance->Redraw();
        Engine::RunFor(0.5);
        // The strokes above don't go through the pointer, so a window that asks for an amount
        // doesn't hold them up. It is answered here, when the board is done.
        EXPECT_EQ(TextField::Focused()->Text(), "1");
        Input::Type("3"); // fireflies in the jar
        Tap("OK");
        Engine::RunFor(0.5);
    }
    static void Press(Point at, PaintButton button = PaintButton::Left) {
        Editor::Instance->Paint([&](Painter& painter) { painter.Press(at, button); });
    }
    static void Paint(const char* brush, Point at) { Paint(brush, at, at); }
    // What the number of times means depends on the name. A brush that ends with "_Color" is
    // selected so often, which moves it on to another colour, and pressed once: "Key_Color" with 7
    // is selected seven times. Any other is selected once and pressed so often on each cell: "Box"
    // with 2 gets two presses. The brush stays in the hand afterwards.
    static void Paint(const char* brush, Point from, Point to, int times = 1) {
        Editor::Instance->Brush = {};
        for (int i = 0; i < (std::string(brush).ends_with("_Color") ? times : 1); ++i)
            Editor::Instance->Brush.Select(brush, false);
        for (Point at : Painter::Rectangle(from, to))
            for (int i = 0; i < (std::string(brush).ends_with("_Color") ? 1 : times); ++i)
                Press(at);
    }
    static std::string Short(float number) { return ToText(std::round(number * 100) / 100); }
    static std::string Place(Vec3 at) { return Short(at.X) + "," + Short(at.Y); }

    // What lies over the pieces of the game, as far as it has changed.
    void See(const std::string& moment) {
        // Gives the marks time to follow what has just been done.
        Frames(2);
        std::map<std::string, std::vector<std::string>> marks;
        for (const Thing& mark : LookAt(*Scenes::FindActive("Marks"))) {
            std::string what = mark.Name + TintOf(mark.Draws->Tint) + FaintnessOf(mark.Alpha);
            if (auto* sprite = dynamic_cast<const SpriteRenderer*>(mark.Draws)) {
                what += " " + Short(sprite->Size.X) + "x" + Short(sprite->Size.Y);
                // Rounded to whole degrees first, so a turn of 0.3 degrees isn't mentioned.
                if (float turn = std::round(mark.Object->LocalRotation().Euler().Z); turn != 0)
                    what += " turned by " + Short(turn);
            }
            if (auto* number = dynamic_cast<const Label*>(mark.Draws))
                what += Format(", {0} high", int(number->Size));
            // Marks that look alike share one line with their places behind it. Drawn things
            // without a name are left out.
            if (!mark.Name.empty())
                marks[what].push_back(" " + Place(mark.Object->LocalPosition()));
        }
        std::vector<std::string> now;
        for (auto& [what, places] : marks) {
            // Sorted, so that the order in which the marks were made can't change the text. Up to
            // 20 places are written out; from 21 on there is just their number.
            std::ranges::sort(places);
            now.push_back(what + ":" +
                          (places.size() > 20 ? " " + ToText(int(places.size())) : Join(places, "")));
        }
        text += "== " + moment + "\n";
        // Adds the lines of one list that the other lacks. A line holds all places of a look, so
        // if one of five marks moves, the old line comes with a minus and the new one with a plus.
        // At the first call nothing has been seen before, and everything is new.
        auto add = [this](const char* sign, const auto& from, const auto& in) {
            for (const std::string& line : from)
                if (std::ranges::find(in, line) == in.end())
                    text += sign + line + "\n";
        };
        add("- ", seen, now);
        add("+ ", now, seen);
        seen = now;
    }
    // What lies over what where several marks share a cell, from back to front.
    void SeeHeights() {
        const SceneObject& board = *Scenes::FindActive("Table")->FindChild("Board");
        std::vector<Thing> things = LookAt(*Scenes::FindActive("Table"));
        // From back to front. The sort is stable, so things of which neither lies over the other
        // keep the order in which they were found.
        std::ranges::stable_sort(things, [](const Thing& a, const Thing& b) { return b.LiesOver(a); });
        std::map<std::pair<int, int>, std::vector<std::string>> cells;
        for (const Thing& thing : things) {
            const Vec3 at = thing.Object->Position();
            // Rounded down and not just cut off: -0.5 belongs to cell -1 and not to cell 0. A
            // thing at 2.4, 1.9 counts for cell 2, 1.
            std::vector<std::string>& cell = cells[{int(std::floor(at.X)), int(std::floor(at.Y))}];
            // The pieces of the game are taken together as the board, and the same name twice in a
            // row counts once, so what remains is how the marks lie among each other and over the
            // game.
            if (const std::string name = thing.Object->IsBelow(board) ? "the board" : thing.Name;
                !name.empty() && (cell.empty() || cell.back() != name))
                cell.push_back(name);
        }
        // A pile that occurs in several cells is told once. Cells with a single name say nothing
        // about heights and are skipped.
        std::set<std::string> ways;
        for (const auto& [place, names] : cells)
            if (names.size() > 1)
                ways.insert(Join(names, " < "));
        for (const std::string& way : ways)
            text += way + "\n";
    }
    std::string text;
    std::vector<std::string> seen;
};

}

TEST_F(TableTest, MarksTellWhatTheGameDoesntShow) {
    LayOut();
    Paint("Tunnel", {5, 1}); // looks as in the game; the one over water beside it has a mark
    Editor::Instance->Brush = {};
    See("everything");
    SeeHeights();
    Tap("Tab GrassAndHidden");
    See("gnomes of all layouts are counted");
    Tap("Edit");
    See("those of the first are drawn");
    Input::Press(OnScreen({2, 3}));
    Engine::Frame();
    // Four cells from {2, 3} to {5, 3}, while the button is still held: what is seen is the gnome
    // on its way.
    Input::MoveTo(OnScreen({5, 3}));
    See("no gnome is so long");
    Input::Release();
    Frames(2);
    Input::Press(OnScreen({2, 3}));
    Engine::Frame();
    // The second layout has a gnome on these very cells, but the first is being edited, and there
    // they are free.
    Input::MoveTo(OnScreen({2, 4}));
    See("room for another");
    Input::Release();
    Frames(2);
    See("there it is");
    Tap("Tab Grid");
    Tap("WormHole");
    // One press alone, so the brush keeps the entry and waits for the other end.
    Press({0, 0});
    See("a wormhole waits for its end");
    Tap("Water");
    Input::MoveTo(OnScreen({1, 4}));
    See("the brush in the hand");
    Tap("Wall_Left");
    // The board ends at column 6, so this cell lies outside it.
    Input::MoveTo(OnScreen({9, 4}));
    See("where it can't paint");
    Tap("Tab MultiTiled");
    Tap("TableCloth_Color");
    Input::Press(OnScreen({9, 0}));
    Engine::Frame();
    Input::MoveTo(OnScreen({10, 1}));
    See("a cloth on its way");
    Input::Release();
    Frames(2);
    Tap("Tab Grid");
    Tap("Stream");
    Drag({0, 2}, {3, 2});
    // Without OnScreen this is a point of the screen and not the cell {5, 5}.
    Input::MoveTo({5, 5});
    See("half a brook");
    Tap("Tab Tutorial");
    Tap("Add step");
    // A drag that ends where it began is a plain click on the cell.
    for (Point cell : {Point{2, 4}, {2, 5}, {3, 5}})
        Drag(cell, cell);
    See("a step of the lesson");
    // The same button begins the move and ends it. In between, the first cell that is clicked is
    // where the move starts and the second where it leads, so the move from {3, 5} to {2, 5}
    // further down points to the left.
    Tap("Create Match");
    Drag({2, 4}, {2, 4});
    See("its move begins");
    Drag({2, 5}, {2, 5});
    Tap("Create Match");
    See("its move");
    Tap("Create Match");
    Drag({3, 5}, {3, 5});
    Drag({2, 5}, {2, 5});
    Tap("Create Match");
    See("a move to the left");
    CompareWithKept("kept", text);
}

TEST_F(TableTest, EachPageShowsItsOwn) {
    std::string drawn;
    LayOut();
    Design().Settings.Goals = {{Match3::GoalType::Hidden, 3}, {Match3::GoalType::Red, 12}};
    Editor::Instance->Redraw();
    for (const char* page : {"Level", "Grid", "Tiles", "Blockers", "GrassAndHidden", "MultiTiled"}) {
        Tap((std::string("Tab ") + page).c_str());
        Show(page);
        // Looks for the page's name within one string of three names, which spares a list:
        // "Tiles", "Blockers" and "MultiTiled" don't occur in it.
        if (std::string("Level Grid GrassAndHidden").find(page) !=
            std::string::npos) // the others are like Grid
            drawn += DrawnBelow(page, *Scenes::FindActive((std::string("Page ") + page).c_str()));
    }
    // Switched off by hand so that it isn't written down with the panel. The tap on its tab
    // afterwards brings it back.
    Scenes::FindActive("Page MultiTiled")->SetActive(false); // the rest is the same on all pages
    drawn += DrawnBelow("panel", *Scenes::FindActive("EditorPanel"));
    Tap("Tab MultiTiled");
    Tap("GardenHose");
    Drag({3, 4}, {3, 5});
    Show("half a hose");
    Tap("Finish path");
    Show("a hose");
    Drag({4, 4}, {4, 4}, MouseButton::Middle);
    Tap("TableCloth_Color");
    Drag({4, 4}, {4, 4}, MouseButton::Middle);
    Show("how much a cloth needs");
    // Added while the window for the first cloth is open. Its answer must still reach that cloth
    // alone: 9 for the first, and 5 stays with the second.
    Design().TableCloths.push_back({{{0, 4}, {1, 4}}, BlockColor::Blue, 5});
    Input::Type("9");
    Tap("OK");
    EXPECT_EQ(Design().TableCloths[0].Needed, 9);
    EXPECT_EQ(Design().TableCloths[1].Needed, 5);
    Engine::RunFor(0.3); // or the press still belongs to the window
    Drag({0, 4}, {0, 4}, MouseButton::Middle);
    EXPECT_EQ(TextField::Focused()->Text(), "5") << "each has its own";
    Tap("OK");
    Tap("Colours of cakes");
    Show("cakes");
    // Looked up below its own dialog, so that the tap can't land on a "Close" elsewhere.
    EXPECT_TRUE(Input::Tap(*Scenes::FindActive("BoomBoxDialog")->FindBelow("Close")));
    Engine::RunFor(0.5);
    Tap("Tab Tiles");
    Tap("In the bags");
    Tap("Add");
    Show("bags");
    EXPECT_TRUE(Input::Tap(*Scenes::FindActive("MysteryBagSettingsDialog")->FindBelow("Close")));
    Engine::RunFor(0.5);
    Tap("Tab Tutorial");
    Tap("Add step");
    Write("Step", "First");
    Tap("Add step");
    Show("lesson");
    drawn += DrawnBelow("lesson", *Scenes::FindActive("Page Tutorial"));
    Tap("Show text");
    Show("without its text");
    // After "Down" the row is brought back by "Up", so the lesson is in its old order again before
    // "Load".
    for (const char* press : {"Edit", "Down", "Up"}) { // of the first row
        Tap(press);
        Show(press);
    }
    Tap("Load");
    Yes(); // none of this is saved
    Show("load");
    drawn += DrawnBelow("load", *Scenes::FindActive("SelectEnvironmentDialog"));
    CompareWithKept("drawn", drawn);
}

// A press on a layer's name takes it off the board, and the next one brings it back.
TEST_F(TableTest, EachLayerCanBeLookedBelow) {
    LayOut();
    // These layers are missing from LayOut; without them the buttons for them would have nothing
    // to hide.
    Paint("Honey", {0, 3});
    Paint("Dirt", {1, 3});
    Paint("Grass", {2, 4}, {3, 4}, 2);
    Editor::Instance->Brush = {};
    Editor::Instance->Redraw();
    auto board = [] { // how much of what is drawn, but for the marks
        Frames(3);
        std::map<std::string, int> pieces;
        // Faintness is part of the key, so a piece that is merely drawn paler counts as one that
        // has gone and another that has come.
        for (const Thing& thing : LookAt(*Scenes::FindActive("Table")->FindChild("Board")))
            if (!thing.Name.empty())
                ++pieces[thing.Name + FaintnessOf(thing.Alpha)];
        return pieces;
    };
    auto pose = [] {
        std::string all;
        for (const Thing& thing : LookAt(*Scenes::FindActive("Table")->FindChild("Board")))
            all += Format("{0} {1} {2}\n", thing.Name, Place(thing.Object->Position()),
                          Place(thing.Object->LocalScale()));
        return all;
    };
    std::string said;
    const std::map<std::string, int> whole = board();
    const std::string before = pose();
    // Long enough for an idle movement to show, if there were one. Place and size of each piece
    // have to be the same as before.
    Engine::RunFor(0.7);
    EXPECT_EQ(pose(), before) << "the pieces keep still, so that each can be pressed";
    for (SceneObject* layer : Scenes::FindActive("Layers")->Children()) {
        EXPECT_TRUE(Input::Tap(*layer));
        std::map<std::string, int> seen = board();
        said += layer->Name + FaintnessOf(layer->GetInChildren<Label>()->Tint.A) + ":";
        // Asking for a name that isn't there enters it with 0, so a layer of 4 pieces that has
        // vanished reads "4 > 0". The next loop skips the names of the whole board and so doesn't
        // report these zeros again.
        for (const auto& [name, count] : whole)
            if (seen[name] != count)
                said += Format(" {0} {1} > {2}", name, count, seen[name]);
        for (const auto& [name, count] : seen)
            if (!whole.contains(name))
                said += Format(" {0} +{1}", name, count);
        said += "\n";
        EXPECT_TRUE(Input::Tap(*layer));
        // Compared with the first count and not with the last, so nothing can get lost little by
        // little from one layer to the next.
        EXPECT_EQ(board(), whole) << layer->Name;
    }
    CompareWithKept("kept", said);
}

// What is lost is asked about first, and a "Cancel" changes nothing.
TEST_F(TableTest, EachCommandAsksBeforeItTakesSomethingAway) {
    LayOut();
    Editor::Table.LevelName = "Everything";
    Editor::Instance->Redraw();
    // The button is looked up among the commands, as its word may stand elsewhere on the screen
    // too. The wait lets windows open and movements end before anything is checked.
    auto press = [](const char* command) {
        EXPECT_TRUE(Input::Tap(*Scenes::FindActive("Commands")->FindBelow(command))) << command;
        Engine::RunFor(0.6);
    };
    // A short description of the table, by which a change is noticed: the name, the cells with the
    // leftmost column in use, the pieces and the moves. It needs at least one cell in use, as it
    // asks for the bounds of the board.
    auto lies = [] { // on the table
        int cells = 0, pieces = 0;
        for (const LevelEditorTile& tile : Design().Tiles()) {
            cells += tile.Kind != TileKind::None;
            pieces += tile.HasContent();
        }
        return Format("{0}: {1} cells from {2}, {3} pieces, {4} moves", Editor::Table.LevelName, cells,
                      Design().Used()->Min.X, pieces, Design().Settings.AmountOfMoves);
    };
    const SceneObject& save = *Scenes::FindActive("Commands")->FindBelow("Save");
    std::string text = lies() + "\n";
    // "Clear" and "New" come last because they are the ones confirmed below, and the others need
    // the board that they take away. The board starts at column 0, so a second step to the left
    // meets the edge.
    for (const char* command : {"Move >", "< Move", "< Move", "Fill \"?\"", "Save", "Load", "Open file",
                                "Delete", "Pictures", "Log out", "Exit", "Clear", "New"}) {
        const std::string before = lies();
        press(command);
        text += std::string(command) + ": " + Replace(Question() + Message(), "\n", " ");
        if (!Question().empty()) {
            // The scale tells whether the button moves: it differs from 1 while the question is
            // open and has to be back at 1 some time after "Cancel".
            EXPECT_NE(save.LocalScale().X, 1) << "it moves, so that nobody forgets it";
            Tap("Cancel");
            EXPECT_EQ(lies(), before) << command;
            Engine::RunFor(0.5);
            EXPECT_EQ(save.LocalScale().X, 1);
            // Cancelled once to see that nothing changes, then pressed again and confirmed, so
            // that the kept text also shows what they do.
            if (command == std::string("Clear") || command == std::string("New")) {
                Engine::RunFor(0.6);
                press(command);
                Tap("Yes");
            }
        }
        // An open window would lie over the commands that follow, so it is closed with the back
        // key.
        for (const char* dialog : {"SelectEnvironmentDialog", "ErrorDialog"})
            if (SceneObject* open = Scenes::FindActive(dialog)) {
                text += dialog;
                Input::PressKey(Key::Escape);
                Engine::RunFor(0.6);
                EXPECT_FALSE(open->IsActive()) << command;
                EXPECT_EQ(save.LocalScale().X, 1) << command;
            }
        // The new state is written behind an arrow just when it differs, so the kept text shows
        // which commands changed the table.
        text += lies() == before ? "\n" : " -> " + lies() + "\n";
    }
    // Whoever looks for a shape presses it again and again, until there is work on it.
    std::set<std::string> shapes;
    // The order is the point. A random shape follows another without a question, but once "?" has
    // been filled in there is work to lose, and the next "Random" asks again.
    for (auto [command, asks] : {std::pair{"Random", true},
                                 {"Random", false},
                                 {"Fill \"?\"", false},
                                 {"Random", true},
                                 {"New", true},
                                 {"Random", true}}) {
        press(command);
        EXPECT_EQ(!Question().empty(), asks) << command;
        if (asks)
            Tap("Yes");
        Engine::RunFor(0.6);
        // Of the pairs above, only the "Random" that doesn't ask gets here. It is pressed five
        // times more, and more than one shape has to come of it; a repetition among them is no
        // failure.
        for (int more = 0; more < 5 && !asks && command == std::string("Random"); ++more) {
            press(command);
            shapes.insert(Editor::Table.AsText());
        }
    }
    EXPECT_GT(shapes.size(), 1u) << "each time there is another";
    CompareWithKept("kept", text);
}

// Paths and pairs are drawn in several presses, and anything may come in between.
TEST_F(TableTest, WhatIsHalfDrawnMeetsWhateverComesNext) {
    EnterEditor();
    auto cells = [](const Cells& path) {
        std::string said;
        for (Point at : path)
            said += Format(" {0},{1}", at.X, at.Y);
        return said;
    };
    // Puts into words what the brush remembers between two strokes and which paths the design has.
    // Equal text before and after means that the step left all of this alone.
    auto state = [&] {
        const Brush& brush = Editor::Instance->Brush;
        std::string said = brush.Type ? NameOf(*brush.Type) : "empty hand";
        if (brush.StreamInProgress || brush.GardenHoseInProgress)
            said += ", draws" + cells(brush.StreamTemp) + cells(brush.GardenHoseTemp);
        if (brush.WormHoleEntry)
            said += ", waits at" + cells({*brush.WormHoleEntry});
        if (brush.Start || brush.Last)
            said += ", holds a corner";
        for (const Cells& stream : Design().Streams)
            said += "; brook" + cells(stream);
        for (const Cells& hose : Design().GardenHoses)
            said += "; hose" + cells(hose);
        for (const Match3::WormHole& hole : Design().WormHoles)
            said += "; wormhole" + cells({hole.Entry, hole.Exit});
        return said;
    };
    auto finish = [] { return Scenes::FindActive("Finish path") != nullptr; };
    // Returns the action instead of doing it, so that it can stand in the list and run later. The
    // name is captured by value, as the parameter is gone by then.
    auto command = [](const char* name) {
        return [name] { EXPECT_TRUE(Input::Tap(*Scenes::FindActive("Commands")->FindBelow(name))) << name; };
    };
    struct Step {
        const char* Name;
        std::function<void()> Do;
    };
    // The water lies in row 4 from column 0 to 10. The first brook reaches its last cell, while
    // the second stops at column 3 in the midst of it.
    const Step halves[] = {
        {"a brook from edge to edge",
         [] {
             Tap("Stream");
             Drag({0, 4}, {10, 4});
         }},
        {"a brook that ends on its way",
         [] {
             Tap("Stream");
             Drag({0, 4}, {3, 4});
         }},
        {"a hose",
         [] {
             Tap("Tab MultiTiled");
             Tap("GardenHose");
             Drag({2, 6}, {5, 6});
         }},
        {"the tap of a hose",
         [] {
             Tap("Tab MultiTiled");
             Tap("GardenHose");
             Drag({2, 6}, {2, 6});
         }},
        {"one end of a wormhole",
         [] {
             Tap("WormHole");
             Drag({6, 0}, {6, 0});
         }},
    };
    // The first two look which page is open: "Stream" is there after a brook or a wormhole and not
    // after a hose. The right button goes to {3, 4}, the end of the short brook, and then to three
    // cells of which one is where the thing at hand began.
    const Step nexts[] = {
        {"the same brush again", [] { Tap(Scenes::FindActive("Stream") ? "Stream" : "GardenHose"); }},
        {"another brush", [] { Tap(Scenes::FindActive("Stream") ? "Wall_Top" : "Boom_Box"); }},
        {"another page", [] { Tap("Tab Tiles"); }},
        {"Finish path", [&] { finish() ? Tap("Finish path") : void(); }},
        {"the right button on its end",
         [] {
             Drag({3, 4}, {3, 4}, MouseButton::Right);
         }},
        {"the right button on its beginning",
         [] {
             for (Point at : {Point{0, 4}, {2, 6}, {6, 0}})
                 Drag(at, at, MouseButton::Right);
         }},
        {"the back key", [] { Input::PressKey(Key::Escape); }},
        {"Move >", command("Move >")},
        {"< Move", command("< Move")},
        {"Fill \"?\"", command("Fill \"?\"")},
        {"Save", command("Save")},
        {"Clear", command("Clear")},
        {"New", command("New")},
    };
    std::string text;
    for (const Step& half : halves) {
        text += std::string("== ") + half.Name + "\n";
        std::string before;
        for (const Step& next : nexts) {
            // Nothing of the case before may reach into this one, so the level, the free column
            // and the water are made anew.
            Editor::Instance->NewLevel();
            Design().Settings.Goals = {{Match3::GoalType::Red, 3}};
            for (int y = 0; y < LevelDesign::Rows; ++y) // there is room on the right
                Design().At({11, y}) = {.Location = {11, y}};
            for (int x = 0; x < 11; ++x)
                Design().At({x, 4}).Kind = TileKind::Water;
            // The case before may have left another page open, and the buttons for brook and
            // wormhole are looked for on this one.
            Tap("Tab Grid");
            half.Do();
            // The last state outlives the inner loop, so the beginning is written once for each
            // thing begun, and again only if it came out differently.
            if (std::string now = state(); now != before)
                text += (before = now) + (finish() ? ", to be finished\n" : "\n");
            next.Do();
            Engine::RunFor(0.3);
            text += std::string("  ") + next.Name + ": ";
            // A question gets "Yes" and a message "Close", as one answer can lead to another
            // window. Three rounds are the limit, so a window that keeps coming back can't hold
            // the test for ever.
            for (int i = 0; i < 3 && !(Question() + Message()).empty(); ++i) {
                text += "\"" + Replace(Question() + Message(), "\n", " ") + "\" ";
                Tap(Question().empty() ? "Close" : "Yes");
                Engine::RunFor(0.4);
            }
            for (int i = 0; i < 2 && Scenes::FindActive("SelectEnvironmentDialog"); ++i) {
                text += "(where?) ";
                Input::PressKey(Key::Escape);
                Engine::RunFor(0.4);
            }
            // Compared with the state right after the thing was begun. Whether "Finish path" is
            // still offered is written down as well, since the path may be gone while the button
            // stays, or the other way round.
            const std::string now = state();
            text += (now == before ? "as it was" : now) + (finish() ? ", to be finished\n" : "\n");
        }
    }
    CompareWithKept("kept", text);
}
