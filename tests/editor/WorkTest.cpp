/*
 * Drives the level editor the way a user would and checks what each action changes. Snapshots of
 * the level, the open page or the disk are maps from a name to a text; an action is run between
 * two of them, and the difference is written down. Four of the six tests gather such lines in the
 * fixture's text and hand it to CompareWithKept at the end, so wording and order there are part of
 * what is expected. The tests work on the shared Editor::Table, Editor::Instance and the open
 * scene, so later steps build on earlier ones. Frames and Engine::RunFor stand between an input
 * and the look at its result, because the editor answers while the engine runs.
 */
#include "editor/grid/DesignMapping.h"
#include "editor/grid/LevelSettings.h"
#include "editor/kit/EditorKit.h"
#include "editor/organizer/LevelOrganizer.h"
#include "editor/organizer/OrderView.h"
#include "editor/organizer/SelectChangeDialog.h"
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/editor/EditorFixture.h"
#include "tests/seen/Look.h"

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// Whoever changes something anywhere sees what else changes with it: on the table, on the pages, on the disk.
class WorkTest : public EditorTest {
protected:
    using Values = std::map<std::string, std::string>;

    // Each number and word of a record under the way to it. What each difficulty has alike stands there once.
    static void Flatten(const Json& json, const std::string& way, Values& values) {
        // Walks down until it meets a plain value, adding ".Name" for a member and "[i]" for an
        // item: {A: {B: [5, 6]}} gives A.B[0] = 5 and A.B[1] = 6. Items of Difficulties get no
        // index, so their values meet under one key. There a value is added only if it differs
        // from the last word already noted: 5, 5, 7 becomes "5 7", while 5, 7, 5 becomes "5 7 5".
        if (json.IsObject())
            for (const Json::Member& member : json.Members())
                Flatten(member.Value, way.empty() ? member.Name : way + "." + member.Name, values);
        else if (json.IsList())
            for (std::size_t i = 0; i < json.Items().size(); ++i)
                Flatten(json.Items()[i], way == "Difficulties" ? way : Format("{0}[{1}]", way, int(i)),
                        values);
        else if (std::string& value = values[way]; value.empty())
            value = json.AnyText();
        else if (value.substr(value.rfind(' ') + 1) != json.AnyText())
            value += " " + json.AnyText();
    }
    // Tells the level as it would be written, plus three values under names of their own that are
    // taken from the table and the design.
    static Values LevelValues() {
        Values values;
        Flatten(ToJson(WriteDesign(Design(), false)), "", values);
        // Whatever lies under Layout is left out, so painting on the board doesn't show up in the
        // differences through these entries.
        std::erase_if(values, [](const auto& value) { return value.first.starts_with("Layout"); });
        values["won, %"] = ToText(Editor::Table.WinRatio);
        values["mowers"] = ToText(Design().LawnMowerNeeded());
        values["test play"] = NameOf(Editor::Table.Difficulty);
        return values;
    }
    // Reads the page through the same names that Fields gives out. The kind is part of each name,
    // so a slider and a list of the same row don't overwrite one another in the map.
    static Values Page() {
        Values values;
        // The quotes make an empty field visible, and " fixed" marks one that can't be typed into.
        for (const auto& [name, field] : Fields<TextField>())
            values[name] = "'" + field->Text() + "'" + (field->Interactable ? "" : " fixed");
        for (const auto& [name, choice] : Fields<DropDown>())
            values[name] = choice->Choice();
        for (const auto& [name, toggle] : Fields<PictureSwitch>())
            values[name] = toggle->IsOn() ? "on" : "off";
        for (const auto& [name, slider] : Fields<Slider>())
            values[name] = ToText(int(slider->Value()));
        return values;
    }
    // Of the open page, from above to below, by their row.
    template<class Field> static std::vector<std::pair<std::string, Field*>> Fields() {
        // The names are made anew at each call from what is active then: the second text field in
        // the row "Goal 1" is "Goal 1, field 2". The pointers belong to the scene, so they are
        // good only as long as the page keeps these objects.
        std::vector<std::pair<std::string, Field*>> fields;
        std::map<std::string, int> inRow;
        for (Field* field : Scenes::FindActive("EditorPanel")->GetAllInChildren<Field>()) {
            const SceneObject* row = &field->Object();
            if (!row->IsActiveInScene())
                continue;
            // Climbs from the field to the nearest ancestor that Named knows. EditorPanel is on
            // that list and lies above everything searched here, so a field outside the other rows
            // gets its name, and the tests can leave it out by that.
            while (row->Parent()->Parent() && !Named(*row))
                row = row->Parent();
            // What is none of the first three is called a switch, so a further type of field needs
            // its own case here.
            const char* kind = std::is_same_v<Field, TextField>  ? "field"
                               : std::is_same_v<Field, DropDown> ? "list"
                               : std::is_same_v<Field, Slider>   ? "slider"
                                                                 : "switch";
            // A row not met before starts at 0 in the map and is raised first, so counting begins
            // at 1. Each kind is counted by itself, as each call of Fields has its own map.
            fields.emplace_back(Format("{0}, {1} {2}", row->Name, kind, ++inRow[row->Name]), field);
        }
        return fields;
    }
    // A row missing from this list isn't an error: its fields are counted under the next ancestor
    // that is on it, which changes their names in the kept texts.
    static bool Named(const SceneObject& row) {
        for (const char* name : {"Goal 1", "Goal 2", "Attempt", "Kind", "Rest", "Limit fields", "Chestnuts",
                                 "Weights", "Firefly", "Chosen", "Chance", "Step", "EditorPanel"})
            if (row.Name == name)
                return true;
        return false;
    }
    // Gives new and altered entries with their present value, then those that are gone, each group
    // in the order of the map. From {a 1, b 2} to {b 3, c 4} comes "b 3; c 4; a gone". An empty
    // result means that nothing changed, and callers rely on that. The entry called "but" is
    // passed over in both loops.
    static std::string Changes(const Values& before, const Values& now, const std::string& but = "") {
        std::vector<std::string> changes;
        for (const auto& [name, value] : now)
            if (auto old = before.find(name); name != but && (old == before.end() || old->second != value))
                changes.push_back(name + " " + value);
        for (const auto& [name, value] : before)
            if (name != but && !now.contains(name))
                changes.push_back(name + " gone");
        return Join(changes, "; ");
    }
    // What was done, what the level says of it, and what else the page shows now.
    template<class Action> void Do(const std::string& name, const std::string& what, Action action) {
        // Both snapshots must be taken before the action runs. The name has to be the one from
        // Fields, as it also keeps the field's own change out of the "so" line, which is for the
        // others on the page.
        const Values level = LevelValues(), page = Page();
        action();
        Frames(2);
        text += Format("{0} = {1}: {2}\n", name, what, Changes(level, LevelValues()));
        if (std::string others = Changes(page, Page(), name); !others.empty())
            text += "    so " + others + "\n";
    }
    // Goes the whole way of a user: tap for the focus, type, then leave the field. The typed text
    // itself may already have ended the input, so the focus is asked for again before it is taken
    // away.
    static void Type(TextField& field, const std::string& typed) {
        EXPECT_TRUE(Input::Tap(field.Object())) << typed;
        Frames(2);
        Input::Type(typed);
        Frames(2);
        if (TextField::Focused())
            TextField::Focused()->Unfocus();
        Frames(1);
    }
    // Counts on an ordinary field having full green in the tint of its first picture; less than
    // that is taken as the mark for a wrong entry.
    static bool IsRed(const TextField& field) { return field.Object().GetInChildren<Image>()->Tint.G < 1; }
    // Wherever it lies.
    static std::string LookOf(const SceneObject& object) {
        // Drops the first line of the drawing, so the same card gives the same text at another
        // spot. The drawing must contain a line break, or substr would throw.
        const std::string drawn = DrawnBelow("", object);
        return drawn.substr(drawn.find('\n'));
    }
    // Starts empty in each test, as GoogleTest makes a new fixture object for every one.
    std::string text;
};

}

// Nothing is set back between the fields, so each line of the kept text also depends on the order
// in which they are tried: lists, switches, sliders, then text fields.
TEST_F(WorkTest, EachFieldSetsItsOwn) {
    EnterWith(1);
    Tap("New");
    Tap("Yes");
    Engine::RunFor(0.5);
    Editor::Instance->Brush.Select("Lawn_Mower_Color", false);
    Editor::Instance->Paint([](Painter& painter) { painter.Press({2, 2}, PaintButton::Left); });
    // The brush is emptied again before the pages are tried, so it isn't still chosen while fields
    // are tapped.
    Editor::Instance->Brush = {};
    // Raised before each use, so the first text field gets 11, the next 12. With no number used
    // twice, one that lands in the wrong place can be recognised.
    int number = 10;
    for (const char* page : {"Level", "Difficulty"}) {
        Tap((std::string("Tab ") + page).c_str());
        text += std::string("== ") + page + "\n";
        // Takes the last choice and then the third: with five choices these are index 4 and 2. A
        // list needs at least three entries for this.
        for (const auto& [name, choice] : Fields<DropDown>())
            for (int index : {int(choice->Choices().size()) - 1, 2})
                Do(name, choice->Choices()[std::size_t(index)], [&] { choice->SetAndNotify(index); });
        // The second press shows whether the switch takes back everything the first one did.
        for (const auto& [name, toggle] : Fields<PictureSwitch>())
            for (const char* press : {"pressed", "pressed again"})
                Do(name, press, [&] { EXPECT_TRUE(Input::Tap(toggle->Object())) << name; });
        for (const auto& [name, slider] : Fields<Slider>())
            Do(name, "35", [&] { slider->SetAndNotify(35); });
        for (const auto& [name, field] : Fields<TextField>())
            if (!name.starts_with("EditorPanel")) {
                std::vector<std::string> taken;
                // Tries from high to low and keeps what didn't turn red, so the front is the
                // highest number taken and the back the lowest. A field for 1 to 99 keeps 99 and
                // 1, told as "of '1' to '99'". Limits between the tried numbers aren't found
                // exactly: one of 500 would show as 100. At least one number must be taken, as
                // front and back need an entry.
                for (int limit : {2147483647, 10000, 9999, 1000, 999, 100, 99, 1, 0, -1, -2}) {
                    Type(*field, ToText(limit));
                    if (!IsRed(*field))
                        taken.push_back(field->Text());
                }
                const std::string limits = Format(" of '{0}' to '{1}'", taken.back(), taken.front());
                Do(name, ToText(++number) + limits, [&] { Type(*field, ToText(number)); });
                // Also demands that each field takes numbers from 11 upwards, since that is what
                // the counter gives.
                EXPECT_EQ(field->Text(), ToText(number)) << name;
            }
    }
    CompareWithKept("kept", text);
}

// Nobody's colour stays away for good because its field was emptied.
TEST_F(WorkTest, WhatIsNoNumberChangesNothing) {
    EnterWith(1);
    Tap("New");
    Tap("Yes");
    Engine::RunFor(0.5);
    // Set before the tabs are tapped, so the goals are there when the page is opened and their
    // fields can be tried, too.
    Design().Settings.Goals = {{Match3::GoalType::Red, 40}, {Match3::GoalType::Blue, 40}};
    Editor::Table.LevelName = "Mine";
    for (const char* page : {"Level", "Difficulty"}) {
        Tap((std::string("Tab ") + page).c_str());
        for (const auto& [name, field] : Fields<TextField>()) {
            if (name.starts_with("EditorPanel") || !field->Interactable)
                continue;
            // A valid 40 comes first, so the snapshot after it is what the level must still hold
            // after each odd entry.
            Type(*field, "40");
            const Values level = LevelValues();
            // Among them are a lone sign, a fraction, a number beyond 32 bits, a negative one, a
            // character made of several code points and a line break. Each must turn the field red
            // and leave the level at 40.
            for (const char* odd :
                 {"-", "1.5", "1e3", "99999999999", "-7", "many", "👩‍👧", "4\n5", " "}) {
                Type(*field, odd);
                EXPECT_TRUE(IsRed(*field)) << name << ": " << odd;
                EXPECT_EQ(Changes(level, LevelValues()), "") << name << ": " << odd;
            }
            // Blanks around a number and zeros before it are no mistake: they are taken off when
            // the field is left.
            Type(*field, " 007 ");
            EXPECT_EQ(field->Text(), "7") << name;
            // Besides showing that the red goes away, this puts back the 40 that the snapshot was
            // taken with; the comparison after emptying needs it.
            Type(*field, "40");
            EXPECT_FALSE(IsRed(*field)) << name;
            EXPECT_TRUE(Input::Tap(field->Object()));
            Frames(2);
            // End puts the cursor behind the 0, so two presses of Backspace turn 40 into 4 and
            // then into nothing.
            Input::PressKey(Key::End);
            for (int digit = 0; digit < 2; ++digit) { // with the 4 in between
                Input::PressKey(Key::Backspace);
                Frames(2);
            }
            // The field still has the focus here. Saving must notice the empty field without
            // waiting for the user to leave it.
            Tap("Save"); // at once
            // Read before Escape, which is there to close the message.
            const std::string said = Message();
            Input::PressKey(Key::Escape);
            Engine::RunFor(0.4);
            const char* names = name.starts_with("Goal") ? "Please enter how many" : "needs a whole number";
            EXPECT_NE(said.find(names), std::string::npos) << name << ": " << said;
            // Goals are left out of this comparison; for the other fields the 4 passed on the way
            // must not stay in the level either.
            if (!name.starts_with("Goal"))
                EXPECT_EQ(Changes(level, LevelValues()), "") << name << " was emptied";
            // Made valid again before the next field is tried, or the next message could be about
            // this one.
            Type(*field, "40");
        }
    }
    // The last field is left red on purpose. It is looked up again after New, as the page may have
    // other objects by then.
    Type(*Fields<TextField>().back().second, "many");
    Tap("New");
    Tap("Yes");
    EXPECT_FALSE(IsRed(*Fields<TextField>().back().second)) << "another level";
}

// Each step is done with the mouse, and then it is looked up what lies on the table and on the disk.
TEST_F(WorkTest, EachSaveGoesWhereTheTableSays) {
    // Makes one entry for each level file and one for each line of the others, so a difference
    // names the level or the very line that changed.
    auto disk = [this] {
        Values files;
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder / "levels")) {
            if (!file.is_regular_file())
                continue;
            const std::string name = std::filesystem::relative(file.path(), folder / "levels");
            const std::string content = ReadFile(file.path());
            std::optional<Json> json = Json::Parse(content);
            // What can't be parsed or has no AmountOfMoves isn't treated as a level. Its lines get
            // keys such as "name:3", counted from 1, so a line put in between also changes the
            // entries after it.
            if (!json || !json->Find("AmountOfMoves")) {
                const std::vector<std::string> lines = Split(content, '\n');
                for (std::size_t i = 0; i < lines.size(); ++i)
                    files[Format("{0}:{1}", name, int(i) + 1)] = lines[i];
                continue;
            }
            auto level = FromJson<Match3::LevelView>(*json);
            // Bound by reference, so the steps of a lesson added below go straight into the map.
            // Their order in the text is that of the file.
            std::string& told = files[name] = Format("'{0}' {1} moves", level.Id, level.AmountOfMoves);
            if (level.Tutorial)
                for (const auto& step : level.Tutorial->Steps)
                    told += Format(", {0} '{1}' at {2} {3} of {4}", step.Name, step.TextKey, step.Location.X,
                                   step.Location.Y, int(step.Tiles.size()));
        }
        return files;
    };
    auto press = [](const char* dialog, const char* button) {
        SceneObject* open = Scenes::FindActive(dialog);
        // ASSERT_TRUE leaves just this lambda, not the test. It keeps the missing dialog from
        // being used, and the steps after it still run.
        ASSERT_TRUE(open) << dialog << " " << button;
        EXPECT_TRUE(Input::Tap(*open->FindBelow(button))) << dialog << " " << button;
        Engine::RunFor(0.35);
    };
    // Finds the toggle by the label written on it. If none has that text nothing is tapped, and
    // the area chosen before stays.
    auto area = [](const char* name) {
        for (Toggle* toggle : Scenes::FindActive("SelectEnvironmentDialog")->GetAllInChildren<Toggle>())
            if (toggle->Object().GetInChildren<Label>()->Text() == name) {
                EXPECT_TRUE(Input::Tap(toggle->Object()));
            }
        Frames(3);
    };
    auto moves = [](int number) {
        Tap("Tab Level");
        Write("Attempt", ToText(number));
    };
    // A warning is noted and closed first. If no choice of an area is open after that, the saving
    // has ended there; otherwise the area already chosen is kept.
    auto save = [&] {
        press("Commands", "Save");
        if (std::string warning = Message(); !warning.empty()) {
            text += warning + "\n";
            press("ErrorDialog", "Close");
        }
        if (!Scenes::FindActive("SelectEnvironmentDialog"))
            return;
        press("SelectEnvironmentDialog", "Save");
    };
    // The name is typed without tapping a field, so the dialog must have given the focus to its
    // own field by then.
    auto load = [&](const char* from, const char* typed) {
        press("Commands", "Load");
        area(from);
        press("SelectEnvironmentDialog", "Continue");
        Input::Type(typed);
        Frames(3);
        press("LevelNameSelectDialog", "Continue");
    };
    auto saveAs = [&](const char* to, const char* name) {
        press("Commands", "Save");
        area(to);
        press("SelectEnvironmentDialog", "Save as");
        // The field may come with a name already in it; without emptying it, the typed one would
        // be joined to that.
        TextField::Focused()->Set("");
        Input::Type(name);
        Frames(3);
        press("LevelNameSelectDialog", "Save");
    };
    // Places are counted from 1 here and from 0 in the list, so place 4 is card 3.
    auto takePlace = [&](int place, const char* name) {
        press("Commands", "Save");
        area("Development");
        press("SelectEnvironmentDialog", "Save as");
        SceneObject& dialog = *Scenes::FindActive("SaveLevelDevelopmentDialog");
        OrderView& places = *dialog.GetInChildren<OrderView>();
        // Must come before CardOf, which gives null for a place without a card in the window.
        places.LookAt(place - 1);
        Frames(2);
        if (places.Chosen() != place - 1) {
            EXPECT_TRUE(Input::Tap(places.CardOf(place - 1)->Object()));
        }
        Frames(2);
        dialog.GetInChildren<TextField>()->Set(name);
        press("SaveLevelDevelopmentDialog", "Save");
    };
    EnterWith(8);
    struct Step {
        const char* Name;
        std::function<void()> Do;
    };
    // Taken before the first step, so what EnterWith put on the disk isn't told as a change.
    Values before = disk();
    // The order matters: each step goes on with the level, area and files the last one left. "And
    // saved again" shows where a plain save goes after the save before it, and the deleted Level 2
    // leaves the place that the last step takes.
    for (const Step& step : {
             Step{"Level 2 is opened", [&] { load("Development", "2"); }},
             {"31 moves are saved",
              [&] {
                  moves(31);
                  save();
              }},
             {"saved as Mine in the playground",
              [&] {
                  moves(32);
                  saveAs("Playground", "Mine");
              }},
             {"and saved again",
              [&] {
                  moves(33);
                  save();
              }},
             {"saved as a new one for place 4",
              [&] {
                  moves(34);
                  takePlace(4, "Fourth");
              }},
             {"and saved again",
              [&] {
                  moves(35);
                  save();
              }},
             {"the next one, under another name",
              [&] {
                  // The name is changed but not saved before going on, so this step shows what
                  // happens to such a change.
                  Write(*Scenes::FindActive("EditorPanel")->GetInChildren<TextField>(), "Level_7");
                  TextField::Focused()->Unfocus();
                  Tap("Next level");
              }},
             {"and back", [&] { Tap("Previous level"); }},
             {"two steps of a lesson",
              [&] {
                  Tap("Tab Tutorial");
                  for (const char* name : {"First", "Second"}) {
                      Tap("Add step");
                      std::vector<TextField*> fields =
                          Scenes::FindActive("Step")->GetAllInChildren<TextField>();
                      // The first field is the name of the step and the second its key, so this
                      // relies on their order in the dialog.
                      Type(*fields[0], name);
                      Type(*fields[1], std::string("key of ") + name);
                      std::vector<Slider*> sliders = Scenes::FindActive("Step")->GetAllInChildren<Slider>();
                      // The two steps get different numbers, 10 and -310 against 20 and -320, so
                      // they can be told apart in the file after they change places.
                      sliders[0]->SetAndNotify(name[0] == 'F' ? 10 : 20);
                      sliders[1]->SetAndNotify(name[0] == 'F' ? -310 : -320);
                      // Starts at 4 for "First" and at 5 for "Second", which makes three cells (4,
                      // 5, 6) and two (5, 6).
                      for (int x = name[0] == 'F' ? 4 : 5; x < 7; ++x)
                          Drag({x, 4}, {x, 4});
                  }
                  save();
              }},
             {"the other way round",
              [&] {
                  Tap("Down");
                  save();
              }},
             {"one is taken out",
              [&] {
                  Tap("x");
                  save();
              }},
             {"a new one has no name yet",
              [&] {
                  press("Commands", "New");
                  Tap("Yes");
                  save();
              }},
             {"Mine is loaded", [&] { load("Playground", "Mine"); }},
             {"and deleted from where it isn't", [&] { press("Commands", "Delete"); }},
             {"Level 2 is loaded again", [&] { load("Development", "2"); }},
             {"it is deleted", [&] { press("Commands", "Delete"); }},
             {"and another one takes its place", [&] { takePlace(2, "Second"); }},
         }) {
        text += std::string("== ") + step.Name + "\n";
        step.Do();
        // One answer can lead to a further question, so up to three are noted and answered. The
        // limit ends the loop if a dialog won't close. Where a question is open it is answered
        // with Yes before any message is closed.
        for (int i = 0; i < 3 && !(Question() + Message()).empty(); ++i) {
            text += "\"" + Replace(Question() + Message(), "\n", " ") + "\"\n";
            press(Question().empty() ? "ErrorDialog" : "ChoiceDialog", Question().empty() ? "Close" : "Yes");
        }
        // Whether the level counts as saved is found by comparing its present text with the one in
        // Safe, so a change that is taken back counts as saved again.
        const Editor::Work& table = Editor::Table;
        text += Format("'{0}' of {1}, {2} moves, won {3}%", table.LevelName, table.Area,
                       Design().Settings.AmountOfMoves, table.WinRatio) +
                (table.Safe == table.AsText() ? "" : ", not saved");
        // Looks at direct children only, so the labels inside the rows of the page stay out of the
        // line.
        for (const SceneObject* child : Scenes::FindActive("EditorPanel")->Children())
            if (const Label* label = child->Get<Label>();
                label && child->IsActive() && !label->Text().empty())
                text += Format(", '{0}'", label->Text()); // beside the name
        for (const Label* label : Scenes::FindActive("Hand")->GetAllInChildren<Label>())
            if (label->Text().starts_with("Saved"))
                text += "\n" + label->Text();
        text += "\n";
        const Values now = disk();
        if (std::string changes = Changes(before, now); !changes.empty())
            text += "    " + Replace(changes, "; ", "\n    ") + "\n";
        // The next step is measured from here, so no change is told twice.
        before = now;
    }
    // What Known tells must be the same after a new start, when the editor can't rely on what it
    // had in memory.
    const std::string known = Known();
    StartEditor();
    EnterEditor();
    EXPECT_EQ(Known(), known);
    CompareWithKept("kept", text);
}

// What belongs to the board goes with it, what was set stays: or it's a new level.
TEST_F(WorkTest, EachCommandTakesAwayWhatItSays) {
    EnterWith(8);
    // The first wait gives a question time to open, the second lets the command finish after the
    // answer. Commands that don't ask simply go on.
    auto press = [](const char* command) {
        EXPECT_TRUE(Input::Tap(*Scenes::FindActive("Commands")->FindBelow(command))) << command;
        Engine::RunFor(0.35);
        if (!Question().empty())
            Tap("Yes");
        Engine::RunFor(0.35);
    };
    auto table = [] {
        Values values = LevelValues();
        // Sums for the whole board stand in for the single cells: a command that moves everything
        // by one leaves them alike, while one that loses a piece at the edge shows it.
        int cells = 0, pieces = 0, covers = 0;
        for (const LevelEditorTile& tile : Design().Tiles()) {
            cells += tile.Kind != TileKind::None;
            pieces += tile.HasContent();
            covers += int(tile.Blockers.size()) + tile.Grass + tile.Stone;
        }
        values["cells"] = ToText(cells);
        values["pieces"] = ToText(pieces);
        values["on and below them"] = ToText(covers);
        values["name"] = Editor::Table.LevelName;
        values["area"] = Editor::Table.Area;
        values["opened"] = Editor::Table.Level ? Editor::Table.Level->id : "";
        values["saved"] = Editor::Table.Safe == Editor::Table.AsText() ? "yes" : "no";
        values["brush"] = Editor::Instance->Brush.Type ? NameOf(*Editor::Instance->Brush.Type) : "";
        values["boxes are shown"] = Editor::Instance->Layers.IsShown(LayerFilter::Box) ? "yes" : "no";
        // Probabilities and the details of a lesson are left out; of the lesson only entries
        // ending in "Name" remain.
        std::erase_if(values, [](const auto& value) {
            return value.first.find("Probabilit") != std::string::npos ||
                   (value.first.starts_with("Tutorial") && !value.first.ends_with("Name"));
        });
        return values;
    };
    for (const char* command : {"Fill \"?\"", "Move >", "< Move", "Clear", "Random", "New"}) {
        // Opened afresh for each command, so none of them sees what the one before has left.
        Editor::Instance->OpenLevel(Level("Level_6"));
        EXPECT_EQ(Editor::Table.Difficulty, Match3::DifficultyLevel::Medium) << "each begins there";
        Tap("Tab Level");
        // From here on, things are set away from how the level was opened: moves, rest, win ratio,
        // difficulty, one cell's colour, brush and layers. What a command sets back can be seen in
        // the difference only because of that.
        Write("Attempt", "33");
        Write("Rest", "7");
        Editor::Table.WinRatio = 44;
        Editor::Table.Difficulty = Match3::DifficultyLevel::Hard;
        // The cell lies three to the right of the lowest corner in use. The level must have cells
        // in use, as the result of Used is taken without asking.
        Design().At(Design().Used()->Min + Point{3, 0}).AnyColor.reset();
        Tap("Tab Blockers");
        Tap("Box");
        EXPECT_TRUE(Input::Tap(*Scenes::FindActive("Layers")->FindBelow("Box")));
        Frames(3);
        // Taken after all of the preparation, so the difference holds just what the command did.
        const Values before = table();
        press(command);
        text += std::string("== ") + command + "\n" + Replace(Changes(before, table()), "; ", "\n") + "\n";
    }
    CompareWithKept("kept", text);
}

// A card on its way shows with which one it would change places; at the end of the window the list moves on.
TEST_F(WorkTest, ACardIsDraggedToWhereItShallBe) {
    EnterWith(45);
    Tap("Organizer");
    Engine::RunFor(0.5);
    LevelOrganizer& organizer = *Scenes::First<LevelOrganizer>();
    // Corners 0 and 2 lie across from each other, so half their sum is the centre: (0, 0) and (4,
    // 2) give (2, 1). The place must have a card in the window.
    auto middle = [&](int place) {
        const auto corners = organizer.Shown().CardOf(place)->Object().Rect()->WorldCorners();
        return Vec2(Camera::Main()->WorldToScreen((corners[0] + corners[2]) * 0.5f));
    };
    for (const char* view : {"List", "Detailed", "Difficulty", "Build-up", "A/B tests"}) {
        Tap((std::string("View ") + view).c_str());
        organizer.Shown().LookAt(0);
        Engine::RunFor(0.2);
        text += std::string("== ") + view + "\n";
        // A copy, while tell reads the live mapping by reference; otherwise both would always be
        // alike. It is taken anew for each view, as the order changed in one view goes on into the
        // next.
        std::vector<std::string> before = organizer.Order.Catalog().LevelMapping;
        // Tells which places are marked, which names have moved since the last call, where the
        // held card is and whether the list has moved on. Places are told from 1.
        auto tell = [&](const char* moment) {
            Frames(3);
            text += std::string(moment) + ":";
            const std::vector<std::string>& now = organizer.Order.Catalog().LevelMapping;
            for (int place = 0; place < int(now.size()); ++place) {
                if (const OrderCard* card = organizer.Shown().CardOf(place);
                    card && card->SelectedImage->Object().IsActive())
                    text += " marks " + ToText(place + 1);
                if (now[std::size_t(place)] != before[std::size_t(place)])
                    text += Format(" {0} is at {1}", now[std::size_t(place)], place + 1);
            }
            // A card in the hand is recognised by being drawn smaller than its full size. It must
            // be the last child of its parent, as later ones are drawn over earlier ones.
            for (const OrderCard* card : organizer.Shown().Object().GetAllInChildren<OrderCard>())
                if (card->Object().IsActive() && card->Object().LocalScale().X < 1) { // in the hand
                    EXPECT_EQ(&card->Object(), card->Object().Parent()->Children().back())
                        << "in front of the others";
                    EXPECT_FALSE(organizer.Shown().CardOf(card->Place)) << "nor still where it was";
                    const Vec2 at = ORVO::OnScreen(card->Object()).Centre();
                    // Hundredths without the rest, so 0.456 is told as 45 and tiny shifts don't
                    // alter the kept text.
                    text += Format(" held at {0},{1}", int(at.X * 100), int(at.Y * 100));
                }
            text += organizer.Shown().FirstInView() > 0 ? ", the list has moved\n" : "\n";
            before = now;
        };
        // Measured before anything is dragged: once a card is in the hand, CardOf no longer gives
        // it.
        const Vec2 first = middle(1), second = middle(2), third = middle(3);
        const UiRect& window = *organizer.Shown().Object().Rect();
        const auto corners = window.WorldCorners();
        const Vec2 low = Camera::Main()->WorldToScreen(corners[3]);
        // Two frames pass at each point, so the organizer sees every stop on the way and not just
        // the last one.
        auto drag = [](std::initializer_list<Vec2> way) {
            for (Vec2 to : way) {
                Input::MoveTo(to);
                Frames(2);
            }
        };
        Input::Press(first);
        Frames(2);
        // A short move comes first, so the press can turn into a drag before the pointer reaches
        // the next card.
        drag({first + Vec2{9, -9}, second});
        tell("over the next one");
        drag({third});
        tell("over the one behind it");
        drag({first});
        tell("where it was");
        // Near the corner of the screen, away from the cards. The button stays down, so the drag
        // goes on and can still come back.
        drag({{2, 2}});
        tell("outside");
        drag({second});
        Input::Release();
        tell("dropped on the next one");
        // The same spot on the screen as before, whichever card lies there after the drop.
        Input::Press(first);
        Frames(2);
        drag({second, {2, 2}});
        Input::Release();
        tell("dropped outside");
        Input::Press(first);
        Frames(2);
        // Stops 30 to the left of the window's corner and 20 above it, still inside, and stays for
        // a second so that the list has time to move on.
        drag({second, low + Vec2{-30, 20}});
        Engine::RunFor(1);
        tell("held at the end of the window");
        // Escape comes while the button is still down, so the release after it must not drop the
        // card any more.
        Input::PressKey(Key::Escape);
        Frames(2);
        Input::Release();
        Engine::RunFor(0.5);
        // Escape may also have asked a question. Cancel keeps the organizer open, which the next
        // view needs.
        if (!Question().empty())
            Tap("Cancel");
        Engine::RunFor(0.5);
    }
    CompareWithKept("kept", text);
}

// There are only as many cards and rows as fit into the window: each has shown something else before.
TEST_F(WorkTest, WhatIsScrolledShowsAndDoesWhatBelongsToItsPlace) {
    const RecordFolder pictures(folder / "service/images", ".png");
    std::filesystem::create_directories(folder / "service/images");
    // The width tells in the drawn text whose picture a card shows. Levels 7, 14 and so on to 42
    // get none, so a reused card that kept its old picture would be found out. A picture has three
    // bytes for each pixel: level 10 has 30.
    for (int level = 1; level <= 45; ++level) // each as wide as its number
        if (level % 7 != 0)
            pictures.Write("Level_" + ToText(level),
                           WritePng({level, 1, std::vector<std::uint8_t>(std::size_t(level) * 3)}));
    EnterWith(45);
    Tap("Organizer");
    Engine::RunFor(0.5);
    LevelOrganizer& organizer = *Scenes::First<LevelOrganizer>();
    LevelOrder& order = organizer.Order;
    // These places are emptied, not closed up: the ones behind keep their numbers, and place 22
    // still holds Level_23 below.
    for (int place : {3, 17, 18, 30})
        order.Remove(place);
    order.ToggleMechanic(17, "Honey");
    // No two places share a win ratio: place 0 gets 99 and place 44 gets 55. A number left over
    // from another place would change the look of the card.
    for (int place = 0; place < order.Count(); ++place)
        order.SetWinRatio(place, 99 - place);
    for (const char* view : {"List", "Detailed", "Difficulty", "Build-up", "A/B tests"}) {
        organizer.Shown().LookAt(0); // where the next one begins, too: with cards that have shown nothing yet
        Tap((std::string("View ") + view).c_str());
        std::map<int, std::string> looks;
        // Goes down, back up and in jumps, and comes to 0, 9 and 44 twice, so cards are filled
        // again from different places before they are compared.
        for (int first : {0, 9, 18, 27, 33, 39, 44, 31, 30, 12, 1, 44, 25, 9, 0}) {
            organizer.Shown().LookAt(first);
            Engine::RunFor(0.1);
            for (int place = 0; place < order.Count(); ++place) {
                const OrderCard* card = organizer.Shown().CardOf(place);
                if (!card)
                    continue;
                const std::string look = LookOf(card->Object());
                // emplace keeps the first look of a place and gives it back on later visits, so
                // every later one is compared with the first.
                EXPECT_EQ(looks.emplace(place, look).first->second, look) << view << " " << place;
                EXPECT_NE(look.find(ToText(place + 1)), std::string::npos) << view << " " << place << look;
                // The name is cut after the six characters of "Level_": Level_23 gives 23, and 23
                // % 7 is 2, so it has a picture. Emptiness is asked first, as substr would throw
                // on a shorter name.
                const bool pictured =
                    !order.IsEmpty(place) && ParseInt(order.NameAt(place).substr(6)) % 7 != 0;
                if (view == std::string("Detailed") && pictured) {
                    EXPECT_NE(look.find(Format("made {0}x1", order.NameAt(place).substr(6))),
                              std::string::npos)
                        << look;
                }
            }
        }
        // Makes sure that the jumps above have shown every place at least once; a place never seen
        // would otherwise pass unnoticed.
        EXPECT_EQ(int(looks.size()), order.Count()) << view;
        if (view == std::string("A/B tests")) // there is none
            continue;
        // Scrolled to 21 so that place 22 has a card to click. Its dialog must speak of number 23,
        // the place counted from 1, and not of what the card showed earlier.
        organizer.Shown().LookAt(21);
        Engine::RunFor(0.1);
        const UiRect& card = *organizer.Shown().CardOf(22)->Object().Rect();
        Input::Press(Camera::Main()->WorldToScreen((card.WorldCorners()[0] + card.WorldCorners()[2]) * 0.5f),
                     0, MouseButton::Right);
        Frames(2);
        Input::Release(0, MouseButton::Right);
        Engine::RunFor(0.2);
        EXPECT_TRUE(TextOf<SelectChangeDialog>().starts_with("|23 - Level_23|")) << view;
        Input::PressKey(Key::Escape);
        Engine::RunFor(0.6);
    }
    Tap("Editor");
    Tap("Yes");
    Engine::RunFor(0.6);
    Tap("Load");
    Tap("Continue");
    Engine::RunFor(0.6);
    SceneObject& dialog = *Scenes::FindActive("LevelNameSelectDialog");
    TextList& list = *dialog.GetInChildren<TextList>();
    // Joins the texts of all marked rows in sight, so a second mark left on a reused row makes the
    // comparison fail just as a missing one does.
    auto marked = [&list] { // and in sight
        std::string all;
        for (const Label* label : list.Object().GetAllInChildren<Label>())
            if (const SceneObject& row = *label->Object().Parent();
                row.IsActiveInScene() && row.Get<Image>()->Tint.A > 0 && IsInSight(row))
                all += label->Text();
        return all;
    };
    std::string chosen;
    for (float turn : {-3.0f, -5.0f, 2.0f}) {
        Input::MoveTo(Camera::Main()->WorldToScreen(list.Object().Position()));
        Frames(2);
        Input::Wheel(turn);
        Engine::RunFor(0.6);
        // The lower edge of the lowest row must reach the lower edge of the window after each turn
        // of the wheel, also when the list has come to its end.
        float lowest = 1e6f; // of what is written: nothing is left open below
        for (Label* label : list.Object().GetAllInChildren<Label>())
            if (label->Object().IsActiveInScene())
                lowest = std::min(lowest, label->Object().Rect()->WorldCorners()[0].Y);
        EXPECT_LE(lowest, list.Object().GetInChildren<ScrollView>()->Object().Rect()->WorldCorners()[0].Y)
            << turn;
        int rows = 0;
        // The text is copied before the tap, as the row may show something else afterwards. Rows
        // that can't be tapped aren't counted.
        for (Label* label : list.Object().GetAllInChildren<Label>())
            if (const std::string row = label->Text();
                label->Object().IsActiveInScene() && Input::Tap(label->Object())) {
                Frames(3);
                ++rows;
                chosen = row;
                EXPECT_EQ(list.Texts().at(std::size_t(list.Chosen())), chosen);
                EXPECT_EQ(marked(), chosen);
            }
        EXPECT_GE(rows, 9) << turn;
    }
    // Whoever has found one by its name sees it among the others, too.
    TextField& filter = *dialog.GetInChildren<TextField>();
    // The first text narrows the list and the second widens it again, or leaves it as it is in the
    // last pair. The fourteen expected below fit that one: up to 45, the numbers with a 3 are 3,
    // 13, 23, 30 to 39 and 43.
    for (const auto& [part, all] : {std::pair{"37", ""}, {"12", ""}, {"45", ""}, {"3", "3"}}) {
        Write(filter, part);
        filter.SetAndNotify(all);
        Frames(3);
        EXPECT_GE(list.Texts().size(), 14u);
        chosen = Format("{0} - Level_{0}", part);
        EXPECT_EQ(marked(), chosen);
    }
    Tap("Continue");
    // The entry marked last, "3 - Level_3", must be the level that is really on the table after
    // Continue.
    EXPECT_TRUE(chosen.ends_with(" - " + Editor::Table.LevelName)) << chosen;
}
