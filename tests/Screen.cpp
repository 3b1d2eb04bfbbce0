/*
 * Writes down which things stand where on the screen, in a grid of 32 by 18 cells, and compares
 * that with a text kept for the running test. `ShowScreen` leads through it: `ExpectRoom` checks
 * labels and buttons, then `Kept` builds a `Look`, which sorts the visible things into `Part`s.
 * `Kept` lives through all tests, is reset as each begins, and remembers what was last shown. Each
 * moment tells only what has changed since, so the order of the calls belongs to the kept text,
 * and `TellOf` has to come before the moment it is meant for.
 */
#include "tests/Screen.h"

#include "base/ReadFile.h"
#include "base/Text.h"
#include "kit/currency/Floaters.h"
#include "kit/dialogs/Dialog.h"
#include "kit/widgets/SafeArea.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Label.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"
#include "tests/Kept.h"
#include "tests/seen/Ears.h"
#include "tests/seen/Look.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>
#include <set>

using namespace ORVO;

namespace {

constexpr int ScreenColumns = 32, ScreenRows = 18;
constexpr float Nothing = 0.002f; // nobody sees what is smaller, in parts of the screen

using RowsOfThings = std::map<int, std::vector<std::pair<int, std::string>>>; // each with its column

// A dialog, a bar, or the scene behind them.
struct Part {
    // Row and column still have their fractions here, rows counted from the top; `Arrange` turns
    // them into cells.
    struct Placed {
        std::string What;
        float Row, Column;
    };
    std::vector<Placed> Things; // as they are drawn
    RowsOfThings Rows;
    std::set<std::string> Pictures; // of the scene
    bool StandsAround = false;

    // What stands a little beside its place in the kept text counts as there: `drawn/` knows it exactly.
    void Arrange(RowsOfThings kept) {
        // In parts of a cell: a thing at row 5.1 still counts as in row 4 if the kept text has it
        // there, since 5.1 < 5 + 0.25; at 5.3 it doesn't.
        constexpr float little = 0.25f;
        using Cell = std::optional<std::pair<int, int>>;
        // Finds the kept entry for a thing and takes it out, so that two equal things need two
        // entries. `kept` is a copy for this reason.
        auto take = [&](const Placed& thing, float beside) -> Cell {
            auto isIn = [beside](float place, int cell) {
                return place >= float(cell) - beside && place < float(cell + 1) + beside;
            };
            for (auto& [row, things] : kept)
                for (auto it = things.begin(); it != things.end(); ++it)
                    if (it->second == thing.What && isIn(thing.Row, row) && isIn(thing.Column, it->first)) {
                        const Cell cell = std::pair(row, it->first);
                        things.erase(it);
                        return cell;
                    }
            return {};
        };
        // Exact places are given out first, for all things. In a single pass, a thing that stands
        // a little beside could take the entry of an equal one that stands right in it.
        std::vector<Cell> cells;
        for (const Placed& thing : Things)
            cells.push_back(take(thing, 0));
        for (std::size_t i = 0; i < Things.size(); ++i) {
            const Placed& thing = Things[i];
            const Cell cell = cells[i] ? cells[i] : take(thing, little);
            // What the kept text doesn't have goes into the cell it is really in.
            const auto [row, column] = cell.value_or(std::pair(int(thing.Row), int(thing.Column)));
            Rows[row].emplace_back(column, thing.What);
        }
        // Stable, so that things in the same column stay in the order they are drawn.
        for (auto& [row, things] : Rows)
            std::ranges::stable_sort(things, {}, &std::pair<int, std::string>::first);
    }
    bool IsEmpty() const { return Rows.empty() && Pictures.empty(); }
    // What isn't as it was.
    std::string Changes(const Part& before) const {
        std::string text;
        // One row more than the screen has: a centre right on the lower edge gives 18.01 and so
        // row 18.
        for (int row = 0; row <= ScreenRows; ++row) {
            auto now = Rows.find(row), then = before.Rows.find(row);
            if (now == Rows.end() ? then == before.Rows.end()
                                  : then != before.Rows.end() && now->second == then->second)
                continue;
            std::vector<std::string> things;
            if (now != Rows.end())
                for (const auto& [column, thing] : now->second)
                    things.push_back(Format("{0} {1}", column, thing));
            // `Read` relies on this form: the colon is the third character, hence the blank before
            // a single digit, and two blanks part the things. "-" says that the row has become
            // empty.
            text += Format(row < 10 ? " {0}: {1}\n" : "{0}: {1}\n", row,
                           things.empty() ? "-" : Join(things, "  "));
        }
        return text + Missing(" +:", Pictures, before.Pictures) + Missing(" -:", before.Pictures, Pictures);
    }

private:
    static std::string Missing(std::string line, const std::set<std::string>& from,
                               const std::set<std::string>& in) {
        // The length of the bare heading tells whether any name was added; if none was, there is
        // no line at all.
        const std::size_t empty = line.size();
        for (const std::string& picture : from)
            if (!in.contains(picture))
                line += " " + picture;
        return line.size() == empty ? "" : line + "\n";
    }
};

// What goes on by itself, as it happens: coins that fly, and what people say to each other. And of the house
// only the interface before it: whoever walks past it sees another part of it each time.
bool IsHouse() { return !Camera::Main()->Orthographic; }
bool IsByChance(const SceneObject& object) {
    const Canvas* canvas = object.Get<Canvas>();
    return object.Get<FloaterManager>() || object.Name == "Balloons" ||
           (canvas && canvas->InScene && IsHouse());
}

// Climbs to the canvas, the dialog, or the direct child of a canvas or a `SafeArea`, whichever
// comes first; without any of them, to the topmost object. An icon in a bar in a `SafeArea` thus
// belongs to the bar, and a dialog is a part of its own however deep it lies.
const SceneObject& PartOf(const SceneObject& object) {
    const SceneObject* part = &object;
    while (part->Parent() && !part->Get<Canvas>() && !part->Get<Dialog>() && !part->Parent()->Get<Canvas>() &&
           !part->Parent()->Get<SafeArea>())
        part = part->Parent();
    return *part;
}

// Bars, what lies behind a level, and the dialogs before and after each: there on each screen of its kind.
bool StandsAround(const SceneObject& part) {
    // By name, as these can't be told by where they stand. `Kept::IsKnown` uses this to leave out
    // what would otherwise be repeated in many texts.
    static const std::set<std::string> known = {"CurrencyUI", "Background",   "Picture",
                                                "Match3Game", "StartLevelUI", "LevelEndDialog"};
    return known.contains(part.Name) ||
           (part.Parent() && part.Parent()->Get<SafeArea>() && !part.Name.ends_with("Dialog"));
}

// An empty name means that the thing isn't told.
std::string NameOf(const Thing& thing) {
    // Somebody is drawn in many pieces, and the mouth alone speaks for them all:
    // "people/x/mouth-y" gives "people/x" and the size. The search starts at 7, behind "people/".
    if (thing.Name.starts_with("people/") && dynamic_cast<const SpriteRenderer*>(thing.Draws)) // by a limb
        return thing.Name.find("/mouth-") == thing.Name.npos
                   ? ""
                   : thing.Name.substr(0, thing.Name.find('/', 7)) + thing.Size();
    static const std::set<std::string> decoration = {"plain",   "ui/glow",        "ui/rays",
                                                     "ui/slot", "ui/bubble-tail", "line"};
    auto* image = dynamic_cast<const Image*>(thing.Draws);
    // Pictures that are stretched or repeated to fill a place are the ground for others and say
    // nothing themselves.
    const bool isGround = image && (image->Shape == Image::Mode::Sliced ||
                                    image->Shape == Image::Mode::Tiled || image->Shape == Image::Mode::Beams);
    return !thing.Draws || isGround || decoration.contains(thing.Name) ? "" : thing.Name + thing.Filled;
}

// Everything that is there, as the picture is drawn.
class Look {
public:
    Look() {
        const std::vector<Thing> things = LookAround(IsByChance);
        // `Tell` may take several things at once, a whole button for instance, and returns where
        // to go on.
        for (std::size_t i = 0; i < things.size();)
            i = Tell(things, i, nullptr, nullptr);
        // Comes last because it needs `told`, which `Tell` fills.
        TellDark(things);
    }
    std::map<std::string, Part> Parts; // by their names
    std::string Dark;

    // Two buttons of a dialog, one half over the other, are pressed by mistake.
    void ExpectApart() const {
        for (std::size_t i = 0; i < buttons.size(); ++i)
            for (std::size_t j = i + 1; j < buttons.size(); ++j) {
                const Pressed &one = buttons[i], &other = buttons[j];
                // Only within one part, for a dialog may well cover what is behind it; and a
                // button inside another lies over it by design.
                if (&PartOf(*one.Object) != &PartOf(*other.Object) || one.Object->IsBelow(*other.Object) ||
                    other.Object->IsBelow(*one.Object))
                    continue;
                // Negative if the two stand apart. Both sides are checked below, since two
                // negative ones would multiply to a positive area.
                float width = std::min(one.Place.X + one.Place.Width, other.Place.X + other.Place.Width) -
                              std::max(one.Place.X, other.Place.X);
                float height = std::min(one.Place.Y + one.Place.Height, other.Place.Y + other.Place.Height) -
                               std::max(one.Place.Y, other.Place.Y);
                float smaller =
                    std::min(one.Place.Width * one.Place.Height, other.Place.Width * other.Place.Height);
                // More than a quarter of the smaller one is too much: for 10x10 over a larger one,
                // 5x6 = 30 fails and 5x5 = 25 passes.
                EXPECT_FALSE(width > 0 && height > 0 && width * height > smaller / 4)
                    << other.Object->Name << " lies over " << one.Object->Name;
            }
    }

private:
    struct Pressed {
        const SceneObject* Object;
        Box Place;
    };
    // Only those in dialogs that can be pressed and are in sight.
    std::vector<Pressed> buttons;
    // Points into the list that the constructor holds, so it is of use only until that ends.
    std::vector<const Thing*> told;

    // What belongs to a button stands together: the outermost one that is still inside.
    static const SceneObject* ControlOf(const SceneObject& object, const SceneObject* inside) {
        // It goes on climbing after a find, and the last one wins. `inside` ends the climb, so
        // that a button within a button is found in its turn and gets brackets of its own.
        const SceneObject* control = nullptr;
        for (const SceneObject* above = &object; above && above != inside; above = above->Parent())
            if (above->Get<Button>() || above->Get<Toggle>())
                control = above;
        return control;
    }
    // From that one on; says which is next.
    std::size_t Tell(const std::vector<Thing>& things, std::size_t i, const SceneObject* inside,
                     std::vector<std::string>* words) {
        // `words` is null outside of any control; within one it gathers what will stand between
        // the brackets.
        const Thing& thing = things[i];
        const SceneObject* control = ControlOf(*thing.Object, inside);
        if (!control) {
            const std::string name = NameOf(thing);
            const bool isPicture = !thing.Canvas || dynamic_cast<const SpriteRenderer*>(thing.Draws);
            if (name.empty() || !IsInSight(*thing.Object) || (!thing.Canvas && IsHouse()))
                return i + 1;
            told.push_back(&thing);
            // Of pictures in the scene only the name is kept, neither place nor number, and they
            // never become the words of a button.
            if (isPicture)
                PartWith(*thing.Object).Pictures.insert(name);
            else
                Add(name, *thing.Object, words);
            return i + 1;
        }
        std::vector<std::string> its;
        // Takes things as long as they belong to the control. If something else is drawn in
        // between, the rest makes a second entry.
        while (i < things.size() && things[i].Object->IsBelow(*control))
            i = Tell(things, i, control, &its);
        // A control with nothing to tell, only decoration for instance, is left out and isn't
        // checked by `ExpectApart` either.
        if (its.empty())
            return i;
        const Button* button = control->Get<Button>();
        const bool works = button ? button->CanBeClicked() : control->Get<Toggle>()->Interactable;
        if (works && control->Rect() && control->GetInParents<Dialog>() && IsInSight(*control))
            buttons.push_back({control, OnScreen(*control)});
        // Square brackets can be pressed, round ones can't. The whole counts as one thing at the
        // middle of the control, or as one word of the control around it.
        Add((works ? "[" : "(") + Join(its, " ") + (works ? "]" : ")"), *control, words);
        return i;
    }
    void Add(const std::string& what, const SceneObject& object, std::vector<std::string>* words) {
        // `OnScreen` gives parts of the screen with Y upwards, so it is turned over for the rows:
        // a centre at 0.5, 0.75 comes to column 16.01 and row 0.25 * 18 + 0.01 = 4.51.
        const Box place = OnScreen(object);
        if (!IsInSight(object) || (object.Rect() && place.Width < Nothing && place.Height < Nothing))
            return;
        if (words)
            words->push_back(what);
        else // what stands on a border stays on its side
            PartWith(object).Things.push_back({what, (1 - place.Centre().Y) * ScreenRows + 0.01f,
                                               place.Centre().X * ScreenColumns + 0.01f});
    }
    // Parts go by name, so two roots with the same name share one.
    Part& PartWith(const SceneObject& object) {
        const SceneObject& root = PartOf(object);
        Part& part = Parts[root.Name];
        part.StandsAround = StandsAround(root);
        return part;
    }

    // What dims the screen, what stands before that, and what a lesson leaves bright.
    void TellDark(const std::vector<Thing>& things) {
        const Thing* dark = nullptr;
        // Takes the frontmost one. What is nearly opaque hides the screen rather than dims it, and
        // what is fainter than 0.3 isn't dark yet.
        for (const Thing& thing : things)
            if (thing.Dims() && thing.Alpha > 0.3f && thing.Alpha < 0.99f && (!dark || thing.LiesOver(*dark)))
                dark = &thing;
        if (!dark)
            return;
        std::set<std::string> bright;
        for (const Thing* thing : told)
            if (thing->LiesOver(*dark))
                bright.insert(PartOf(*thing->Object).Name);
        Dark = "all but";
        for (const std::string& part : bright)
            Dark += " " + part;
        // On the canvas of the dark, things that draw nothing are the bright holes. Size is in
        // columns by rows, then row and column: a quarter of the width and half the height in the
        // middle of the screen give "8x9 at 9: 16".
        for (const Thing& thing : things)
            if (!thing.Draws && thing.Canvas == dark->Canvas) {
                const Box hole = thing.OnScreen();
                Dark += Format(", {0}x{1} at {2}: {3}", int(std::lround(hole.Width * ScreenColumns)),
                               int(std::lround(hole.Height * ScreenRows)),
                               int((1 - hole.Centre().Y) * ScreenRows + 0.01f),
                               int(hole.Centre().X * ScreenColumns + 0.01f));
            }
    }
};

// The kept text of the test that runs.
class Kept : public testing::EmptyTestEventListener {
public:
    void OnTestStart(const testing::TestInfo&) override {
        // The file is opened by the first `Compare`, so a test that shows no screen neither reads
        // nor writes one.
        isOpen = false;
        asked.clear();
        dark.clear();
        ears.Listen();
        since = 0;
        ForgetSounds();
    }
    void Ask(const std::string& part) { asked.insert(part); }
    void Compare(const std::string& moment) {
        if (!isOpen)
            Open(*testing::UnitTest::GetInstance()->current_test_info());
        // Moments are matched by their order, not by their names. Beyond the last kept one the
        // text is empty, and all of it shows as added.
        const std::string before = next < moments.size() ? moments[next++] : "";
        // Has to come before `Describe`, which arranges the things by what `kept` says for this
        // very moment.
        Read(before);
        const std::string now = Describe(moment);
        if (isNew) {
            // Added to the end, as `Open` has removed the old file and each moment follows the
            // last.
            std::ofstream(file, std::ios::app) << now;
            return;
        }
        if (now != before)
            ADD_FAILURE() << "At \"" << moment << "\" the screen shows something else (+) than " << file
                          << " says (-):\n"
                          << testing::internal::edit_distance::CreateUnifiedDiff(Split(before, '\n'),
                                                                                 Split(now, '\n'), 1)
                          << "If it shall be so: SCREENS=new "
                          << std::filesystem::relative("/proc/self/exe").string()
                          << " --gtest_filter=" << name;
    }

private:
    void Open(const testing::TestInfo& test) {
        isOpen = true;
        name = Format("{0}.{1}", test.test_suite_name(), test.name());
        // The same object serves every test, so nothing of the one before may remain.
        shown.clear();
        moments.clear();
        kept.clear();
        next = 0;
        std::string source = test.file();
        std::filesystem::path folder =
            std::filesystem::path(source.substr(source.rfind("tests/"))).parent_path() / "screens";
        file = folder / (name + ".txt");
        if (isNew) {
            std::filesystem::create_directories(folder);
            std::filesystem::remove(file);
        }
        std::ifstream lines(file);
        // A line with "== " begins a new moment. So does the very first line, whatever it says, as
        // `back()` needs one to add to.
        for (std::string line; std::getline(lines, line); moments.back() += line + "\n")
            if (line.starts_with("== ") || moments.empty())
                moments.emplace_back();
    }

    // Where things stand by the kept text.
    void Read(const std::string& moment) {
        // Each moment holds only changes, so they are laid over what earlier ones left in `kept`.
        // A line without a colon names the part that the rows after it belong to; a name with a
        // colon in it wouldn't be found again.
        RowsOfThings* part = nullptr;
        for (const std::string& line : Split(moment, '\n')) {
            const std::size_t colon = line.find(':');
            if (line.starts_with("gone:"))
                for (const std::string& name : Split(line.substr(5), ' '))
                    kept.erase(name);
            else if (colon == line.npos)
                part = &kept[line];
            else if (int row = 0; part && colon == 2 && std::sscanf(line.c_str(), "%d:", &row) == 1) {
                auto& things = (*part)[row];
                // A row is always told as a whole, so the new one replaces the old; after "-" no
                // number can be read, and it stays empty.
                things.clear();
                // Behind " 4: " things start at the fourth character. From "3 lock  16 [a b]" the
                // first is column 3, `digits` 2 and "lock", and `end + 2` leads to "16". A single
                // blank may be part of a thing, two may not.
                for (std::size_t at = 4, end; at < line.size(); at = end + 2) {
                    end = std::min(line.find("  ", at), line.size());
                    int column = 0, digits = 0;
                    if (std::sscanf(line.c_str() + at, "%d %n", &column, &digits) == 1)
                        things.emplace_back(column, line.substr(at + digits, end - at - digits));
                }
            }
        }
    }

    // Only what has changed since the last moment.
    std::string Describe(const std::string& moment) {
        // A clock that is behind the last moment has been started anew, so the time counts from
        // zero: 3 after 12 gives 3, not -9.
        const double time = Time::Game(), passed = time - (time < since ? 0 : since); // started anew
        std::string text = "== " + moment + Format(", {0} s\n", std::lround(passed)), gone;
        since = time;
        std::vector<std::string> heard;
        // Each sound is named once, in the order of its first time; doors only if the test asked
        // for them.
        for (const Ears::Sound& sound : ears.Listen())
            if (std::ranges::find(heard, sound.Name) == heard.end() &&
                (!sound.Name.starts_with("doors/") || IsAsked("doors")))
                heard.push_back(sound.Name);
        if (!heard.empty())
            text += "heard: " + Join(heard, " ") + "\n";
        Look look;
        // `exchange` stores the new text and hands back the old, so the line appears only when the
        // dark changes.
        if (std::exchange(dark, look.Dark) != look.Dark)
            text += "dark: " + (dark.empty() ? "no more" : dark) + "\n";
        std::map<std::string, Part> now = std::move(look.Parts);
        for (auto& [name, part] : now)
            part.Arrange(kept[name]);
        for (const auto& [name, part] : now) {
            // What is known elsewhere is taken as already shown when it first appears, so only its
            // later changes are told. For others `shown[name]` starts empty, and all they have is
            // new.
            if (IsKnown(name, part))
                shown.try_emplace(name, part);
            if (std::string changes = part.Changes(shown[name]); !changes.empty())
                text += name + "\n" + changes;
        }
        for (auto& [name, part] : shown)
            if (!part.IsEmpty() && !now.contains(name)) {
                // A known part that leaves is carried over as it last was, not told as gone, and
                // compared with that when it returns.
                if (IsKnown(name, part)) // it comes back
                    now.emplace(name, std::move(part));
                else
                    gone += " " + name;
            }
        // Only now, since everything above compares with the last moment.
        shown = std::move(now);
        return text + (gone.empty() ? "" : "gone:" + gone + "\n");
    }

    bool IsAsked(const std::string& part) const { return asked.contains(part) || asked.contains("all"); }
    bool IsKnown(const std::string& name, const Part& part) const {
        return part.StandsAround && !IsAsked(name);
    }

    const bool isNew = KeptFile::IsWrittenAnew();
    bool isOpen = false;
    std::set<std::string> asked; // for what is known elsewhere
    std::string name, file;
    Ears ears;
    std::string dark;
    double since = 0; // the last moment
    std::vector<std::string> moments;
    std::map<std::string, RowsOfThings> kept; // of each part
    std::size_t next = 0;
    std::map<std::string, Part> shown;
};

Kept& TheKept() {
    // Made once, at the first call; from `Append` on the listener belongs to gtest.
    static Kept& kept = []() -> Kept& {
        auto* created = new Kept; // gtest deletes it
        testing::UnitTest::GetInstance()->listeners().Append(created);
        return *created;
    }();
    return kept;
}
// Made before `main`, because a listener added in the middle of a test would miss its
// `OnTestStart`.
const bool Listens = &TheKept(); // from the first test on

}

void ORVO::ExpectRoom(const std::string& moment) {
    SCOPED_TRACE(moment);
    for (const Label* label : Scenes::All<Label>(true)) {
        Vec2 text = label->TextSize();
        const UiRect* room = label->Object().Rect();
        // What a player types may be longer than its field, so text fields are left out.
        if (!room || label->Text().empty() || label->Object().GetInParents<TextField>())
            continue;
        EXPECT_TRUE(text.X <= room->Size().X + 1 && text.Y <= room->Size().Y + 1) << label->Text();
    }
    Look().ExpectApart();
}

void ORVO::ExpectDialogsShown() {
    // The first line break lets a name be found even at the very beginning, as it is looked for as
    // a whole line: "ADialog" isn't found in "BigADialog", nor behind "gone:".
    std::string shown = "\n";
    for (const auto& kept : std::filesystem::recursive_directory_iterator("tests"))
        if (kept.path().parent_path().filename() == "screens")
            shown += ReadFile(kept.path());
    for (const Dialog* dialog : Scenes::All<Dialog>())
        EXPECT_NE(shown.find("\n" + dialog->Object().Name + "\n"), shown.npos)
            << "No test looks at " << dialog->Object().Name
            << ": let one open it and say `ShowScreen(\"…\")`";
}

// Holds for the rest of the running test; "all" asks for everything that is known elsewhere.
void ORVO::TellOf(const std::string& surroundings) { TheKept().Ask(surroundings); }

void ORVO::ShowScreen(const std::string& moment) {
    ExpectRoom(moment);
    if (!Engine::Options().Pictures) // whoever looks at these chooses size and language
        TheKept().Compare(moment);
    // Taken before the next frame, so that the picture belongs to the text just compared.
    Engine::Shoot(moment);
    Engine::Frame();
}
