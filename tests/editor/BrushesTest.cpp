/*
 * Presses the editor's brushes on prepared level designs and records what each press changes. A
 * table is painted through Take, Press, Drag and FinishPath, then listed as sorted words, and two
 * such lists are subtracted to give the change. The broad tests gather their findings in one text,
 * with brushes that behave alike or results that agree put together, and hand it to
 * CompareWithKept. The wormhole and README tests state their expectations directly. Lists must be
 * sorted before they are compared, and a brush is reset before the next one is taken so that
 * nothing half drawn carries over.
 */
#include "base/ReadFile.h"
#include "base/Text.h"
#include "editor/grid/DesignMapping.h"
#include "editor/grid/LayerFilter.h"
#include "editor/scene/BrushPicture.h"
#include "editor/scene/BrushWords.h"
#include "tests/KeptText.h"
#include "tests/editor/PaintedTable.h"

#include <algorithm>
#include <functional>
#include <map>

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// The cell that grounds are built around. Words about it carry no coordinates, and other cells are
// told by their distance from it.
constexpr Point Middle = {4, 4};

struct ListedTable : PaintedTable {
    // All that a level would say of it: cell by cell, then what covers several.
    std::vector<std::string> All() const {
        Match3::LevelView level = WriteUnfinished(Design);
        std::vector<std::string> all;
        // Layout 0 gives all its words. From the further layouts only words that start with
        // "Hidden" are taken, marked with an apostrophe so that they differ from the same word in
        // layout 0.
        for (std::size_t layout = 0; layout < level.Layouts.size(); ++layout)
            for (const Match3::TileLayout& cell : level.Layouts[layout].Grid)
                for (const std::string& word : cell.Layouts)
                    if (layout == 0)
                        all.push_back(Place(cell.Location) + word);
                    else if (word.starts_with("Hidden"))
                        all.push_back(Place(cell.Location) + word + "'");
        // A path is told by its length alone, so three cells of hose give "hose3". A path that
        // moves without changing length therefore does not count as a change.
        auto add = [&](const char* what, const std::vector<Match3::Stream>& ways) {
            for (const Match3::Stream& way : ways)
                all.push_back(what + ToText(int(way.Locations.size())));
        };
        add("brook", level.Streams);
        add("hose", level.GardenHoses);
        // Both ends are told by Place, which is empty for Middle: a wormhole from Middle to {8, 8}
        // reads "wormhole4,4:".
        for (const Match3::WormHole& hole : level.WormHoles)
            all.push_back("wormhole" + Place(hole.Entry) + Place(hole.Exit));
        // Changes relies on this order, because set_difference needs sorted ranges.
        std::ranges::sort(all);
        return all;
    }

private:
    static std::string Place(Point at) {
        return at == Middle ? "" : Format("{0},{1}:", at.X - Middle.X, at.Y - Middle.Y);
    }
};

// Tells what came and what went, as in " +Red -Grass". Both lists must be sorted. Equal words are
// counted, so a word that was there twice and is now there once shows up as one removal.
std::string Changes(const std::vector<std::string>& before, const std::vector<std::string>& after) {
    std::string changes;
    auto add = [&](const char* sign, const std::vector<std::string>& from,
                   const std::vector<std::string>& in) {
        std::vector<std::string> only;
        std::ranges::set_difference(from, in, std::back_inserter(only));
        for (const std::string& each : only)
            changes += sign + each;
    };
    // Additions come first and removals last. The tests below cut the text at the first " -" and
    // compare its end, so this order must stay.
    add(" +", after, before);
    add(" -", before, after);
    return changes;
}

// Each button of the panel once.
std::vector<std::string> AllButtons() {
    std::vector<std::string> buttons;
    for (const LevelEditorObjectType& type : AllBrushes())
        if (std::string button = ButtonOf(type); std::ranges::find(buttons, button) == buttons.end())
            buttons.push_back(button);
    return buttons;
}

// A named state of the table. Make gets a fresh table and may leave any brush in hand, since the
// test resets it afterwards.
struct Ground {
    const char* Name;
    std::function<void(ListedTable&)> Make;
};

// Presses each of the space-separated brushes once on Middle, from left to right, so later ones
// land on what earlier ones made.
void Paint(ListedTable& table, const char* brushes) {
    for (const std::string& brush : Split(brushes, ' '))
        table.Take(brush).Press(Middle);
}

const std::vector<Ground>& Grounds() {
    static const std::vector<Ground> grounds = {
        {"cell", [](ListedTable&) {}},
        {"piece", [](ListedTable& table) { Paint(table, "Red Ice"); }},
        {"any", [](ListedTable& table) { Paint(table, "Color Bubble"); }},
        {"chained", [](ListedTable& table) { Paint(table, "Key_Purple Chain"); }},
        {"lock", [](ListedTable& table) { Paint(table, "Lock"); }},
        {"honey", [](ListedTable& table) { Paint(table, "Honey"); }},
        {"rabbit", [](ListedTable& table) { Paint(table, "TallGrass Bunny"); }},
        {"gnomes",
         [](ListedTable& table) {
             table.Design.Layouts.resize(2);
             // Layout 1 is painted first so that layout 0 is the active one when the loop ends,
             // and the grass below goes there.
             for (int layout : {1, 0}) {
                 table.Design.ActiveLayout = layout;
                 table.Take("Biscuit").Drag(Middle, {5, 4});
                 table.Take("Red");
             }
             table.Take("Grass").Press(Middle);
         }},
        {"chestnuts over gnomes",
         [](ListedTable& table) {
             // The piece lies two rows below Middle, since y grows upwards, so the entry painted
             // on Middle is in the same column above it.
             table.Take("Biscuit").Drag({4, 2}, {5, 2});
             Paint(table, "Chestnut_Entry");
         }},
        {"ivy", [](ListedTable& table) { Paint(table, "Ivy"); }},
        {"brook",
         [](ListedTable& table) {
             table.Take("None").Erase({5, 4});
             Paint(table, "Water Stream");
             table.FinishPath();
         }},
        {"crossing",
         [](ListedTable& table) {
             table.Take("None");
             for (Point hole : {Point{3, 4}, {5, 4}, {4, 3}, {4, 5}}) // a brook ends at an edge
                 table.Erase(hole);
             Paint(table, "Water Stream");
             table.FinishPath();
             // The finished brook is copied, so two entries in Streams run through the same cell.
             // This needs the path to be finished first, or there would be no Streams[0].
             table.Design.Streams.push_back(table.Design.Streams[0]);
         }},
        {"pad", [](ListedTable& table) { Paint(table, "Water LilyPad Red Bubble"); }},
        {"any on a pad", [](ListedTable& table) { Paint(table, "Water LilyPad Color Ice Chain"); }},
        {"pot", [](ListedTable& table) { Paint(table, "Grower"); }},
        {"bridge", [](ListedTable& table) { Paint(table, "Tunnel"); }},
        {"water-bridge", [](ListedTable& table) { Paint(table, "Tunnel_Water"); }},
        {"hole", [](ListedTable& table) { table.Take("None").Erase(Middle); }},
        {"hose",
         [](ListedTable& table) {
             table.Take("GardenHose").Press({3, 4}).Press(Middle).Press({5, 4}).FinishPath();
         }},
        {"cake",
         [](ListedTable& table) {
             // Pressed on the left neighbour, so Middle is tried as a cell beside the pressed one.
             table.Take("Boom_Box").Press({3, 4});
         }},
        {"cloth",
         [](ListedTable& table) {
             table.Take("TableCloth_Color").Drag(Middle, {5, 5});
         }},
        {"edge", [](ListedTable& table) { Paint(table, "Wall_Top Rope_Left Falling_Entry"); }},
        {"bottom",
         [](ListedTable& table) {
             table.Take("None").Erase({4, 3});
         }},
        {"wormhole",
         [](ListedTable& table) {
             // The cell below Middle is removed because a wormhole begins above a gap or at the
             // bottom row. Its other end, {8, 8}, is in the top row.
             table.Take("None").Erase({4, 3});
             table.Take("WormHole").Press(Middle).Press({8, 8});
         }},
    };
    return grounds;
}

}

// "-all": nothing is left of what made the ground there another one.
TEST(Brushes, EachDoesItsOwnOnEveryGround) {
    const std::vector<std::string> bare = ListedTable().All();
    // The key is the whole report of a button, so buttons with the same report share one entry.
    // The map sorts by that text, and order keeps the sequence in which reports first came up.
    std::map<std::string, std::vector<std::string>> alike; // brushes, by what they do
    std::vector<std::string> order;
    for (const std::string& button : AllButtons()) {
        std::map<std::string, std::string> grounds; // by what comes of the brush there
        std::vector<std::string> outcomes;
        auto add = [&](const std::string& outcome, const char* ground) {
            if (!grounds.contains(outcome))
                outcomes.push_back(outcome);
            grounds[outcome] += std::string(" ") + ground;
        };
        for (PaintButton hand : {PaintButton::Left, PaintButton::Right})
            for (const Ground& ground : Grounds()) {
                // Each combination of button, hand and ground starts from a new table, so no press
                // can influence another case.
                ListedTable table;
                ground.Make(table);
                table.Brush = {};
                table.Take(button);
                // Asked before the press, because the press changes the design that the answer
                // depends on.
                const std::string why = WhyNot(table.Design, table.Brush, Middle);
                const std::string name = NameOf(*table.Brush.Type);
                const std::vector<std::string> before = table.All();
                table.Press(Middle, hand);
                std::string said = table.AsksHowMany ? " how many?" : "";
                // The braces are evaluated from left to right and copy the strings, so what the
                // press said is kept before FinishPath runs. Finishing also has to come before the
                // table is listed again below, so that a completed path counts among the changes.
                for (const std::string& words : {table.Said, table.FinishPath().Said})
                    said += words.empty() ? "" : " \"" + words.substr(0, 40) + "\"";
                std::string changes = Changes(before, table.All());
                // A left press that WhyNot refuses must leave the level as it was. The right
                // button is exempt, since the reason is about painting.
                EXPECT_TRUE(why.empty() || changes.empty() || hand == PaintButton::Right)
                    << button << " paints on " << ground.Name << ", though: " << why;
                // A right press without any effect is left out, whereas a left press without
                // effect is reported as "nothing".
                if (hand == PaintButton::Right && changes.empty() && said.empty())
                    continue;
                // Finds the removals that would turn this ground back into the bare table. If they
                // are " -A -B" and the changes read " +Red -A -B", the result is " +Red -all". If
                // only A went, it stays spelled out. Without any removals find gives npos, and min
                // turns that into an empty text.
                std::string all = Changes(before, bare);
                all = all.substr(std::min(all.find(" -"), all.size()));
                if (!all.empty() && changes.ends_with(all))
                    changes.replace(changes.size() - all.size(), all.size(), " -all");
                // The brush's own name becomes IT, so that brushes which differ only in what they
                // are called give equal reports and are grouped.
                add((hand == PaintButton::Right ? "  right:" : " ") +
                        (changes.empty() ? " nothing" : Replace(changes, "+" + name, "+IT")) + said +
                        (why.empty() || hand == PaintButton::Right ? "" : " (" + why + ")"),
                    ground.Name);
                // Further presses go through the layers, until they begin anew.
                std::vector<std::string> layers = {""};
                // Runs only for allowed left presses on the ground named "cell", so renaming that
                // ground would silently drop this part. Name is a char pointer, and the
                // std::string makes this compare text instead of addresses.
                while (hand == PaintButton::Left && ground.Name == std::string("cell") && why.empty()) {
                    const std::vector<std::string> last = table.All();
                    table.Press(Middle);
                    std::string next = Changes(last, table.All());
                    // Keeps only what was added, without the brush's name: " +Box2 -Box1" from the
                    // brush Box would become " +2". A press that adds nothing gives an empty text,
                    // which is in the list from the start and ends the loop.
                    next = Replace(next.substr(0, next.find(" -")), "+" + name, "+");
                    if (std::ranges::find(layers, next) != layers.end())
                        break;
                    layers.push_back(next);
                }
                if (layers.size() > 1)
                    add("  again:" + Join(layers, ""), ground.Name);
            }
        std::string text;
        for (const std::string& outcome : outcomes)
            text += outcome + " |" + grounds[outcome] + "\n";
        // Has to be checked before the next line, where the index operator creates the entry.
        if (!alike.contains(text))
            order.push_back(text);
        alike[text].push_back(button);
    }
    std::string text;
    for (const std::string& each : order)
        text += Join(alike[each], " ") + "\n" + each;
    CompareWithKept("kept", text);
}

// Goes through the brush types themselves, not the buttons, and lists the words and picture for
// zero to four layers.
TEST(Brushes, EachHasItsWordsAndPicture) {
    std::string text;
    for (const LevelEditorObjectType& type : AllBrushes()) {
        if (type.Color && *type.Color != BlockColor::Red && *type.Color != BlockColor::Brown)
            continue; // one colour is like the others
        std::vector<std::string> looks;
        // A layer count is listed only when its picture is new, so the words beside a picture are
        // those of the lowest count that shows it.
        for (int layers = 0; layers <= 4; ++layers)
            if (std::string look = BrushPicture(type, layers);
                std::ranges::find(looks, look) == looks.end()) {
                looks.push_back("'" + BrushWords(type, layers) + "'");
                looks.push_back(look);
            }
        // A null badge and a turn of zero mean there is none, and neither is mentioned.
        if (const char* badge = BrushBadge(type))
            looks.push_back(std::string("with ") + badge);
        if (float turn = BrushTurn(type))
            looks.push_back(Format("turned by {0}", int(turn)));
        text += Format("{0}: {1}\n", NameOf(type), Join(looks, " "));
    }
    CompareWithKept("kept", text);
}

// Whoever paints one thing over another: does the first one go, keep its place, or make room beside it?
TEST(Brushes, EachMeetsAllOthers) {
    ListedTable ground; // with an edge on each side, for what needs one
    for (Point hole : {Point{4, 3}, {4, 5}, {3, 4}})
        ground.Take("None").Erase(hole);
    // The table is taken by value, so each call paints on a copy and the same ground or first
    // brush can be used again for the next one.
    auto paint = [](ListedTable table, const std::string& brush) {
        table.Brush = {};
        table.Take(brush).Press(Middle).FinishPath();
        return table;
    };
    // Only the words at Middle count here, sorted because set_union and the comparisons below
    // depend on it.
    auto words = [](const ListedTable& table) {
        std::vector<std::string> all = Split(table.Words(Middle), ' ');
        std::ranges::sort(all);
        return all;
    };
    std::vector<std::string> brushes = AllButtons();
    std::erase_if(brushes, [](const std::string& brush) { // one colour is like the others
        return Match3::ColorNamed(brush) && brush != "Red" && brush != "Brown";
    });
    std::map<std::string, std::vector<std::string>> alone;
    for (const std::string& brush : brushes)
        alone[brush] = words(paint(ground, brush));
    std::string text;
    for (const std::string& first : brushes) {
        const ListedTable before = paint(ground, first);
        const std::vector<std::string> there = alone[first];
        // A brush that leaves no word of its own on Middle gives the others nothing to meet.
        if (there == words(ground))
            continue;
        std::map<std::string, std::string> met;
        for (const std::string& second : brushes) {
            const std::vector<std::string> now = words(paint(before, second));
            std::vector<std::string> both;
            // A word found in both lists is taken once, so something the two brushes share is not
            // expected twice.
            std::ranges::set_union(there, alone[second], std::back_inserter(both));
            std::erase(both, "");
            // The order decides ties: a brush painted over itself without effect counts as
            // staying, though the result also equals the second brush alone. With A there and B
            // painted, A means it stays, B that it goes, A and B that both fit, and anything else
            // is written out as "B=" and the words found.
            if (now == there)
                met["stays as it is under"] += " " + second;
            else if (now == alone[second])
                met["goes with"] += " " + second;
            else if (now == both)
                met["takes beside it"] += " " + second;
            else
                met["becomes"] += Format(" {0}={1}", second, Join(now, "+"));
        }
        text += first + "\n";
        for (const auto& [how, others] : met)
            text += "  " + how + others + "\n";
    }
    CompareWithKept("kept", text);
}

// Where it may begin and end is told before, and what waits for its end can be taken back.
TEST(Brushes, AWormholeIsDrawnFromBelowAColumnToAboveAnother) {
    ListedTable table;
    table.Take("None");
    for (Point hole : {Point{2, 3}, {4, 5}, {7, 3}})
        table.Erase(hole);
    table.Take("Grower").Press({7, 4});
    table.Take("WormHole");
    // Draws a column as one sign for each row: 'o' for allowed, a blank where the reason starts
    // with "It needs", 'b' where it speaks of beginning and 'e' for other reasons.
    auto column = [&](int x) { // from below: may it be there?
        std::string signs;
        for (int y = 0; y < LevelDesign::Rows; ++y) {
            const std::string why = WhyNot(table.Design, table.Brush, {x, y});
            signs += why.empty()                      ? 'o'
                     : why.starts_with("It needs")    ? ' '
                     : why.find("begins") != why.npos ? 'b'
                                                      : 'e';
        }
        return signs;
    };
    // The gap at row 3 leaves two starts, row 0 at the bottom and row 4 just above the gap.
    EXPECT_EQ(column(2), "obb obbbb");
    EXPECT_EQ(column(7), "obb  bbbb") << "a flower pot fills its cell";
    // Erasing the waiting entry cancels it, so the next column is judged for a beginning again and
    // not for an end.
    table.Press({2, 4}).Erase({2, 4});
    EXPECT_FALSE(table.Brush.WormHoleEntry) << "taken back";
    EXPECT_EQ(column(4), "obbbb obb");
    table.Press({2, 4});
    EXPECT_EQ(table.Brush.WormHoleEntry, (Point{2, 4}));
    // With an entry waiting, the allowed rows change sides: row 4 just below the gap at row 5, and
    // row 8 at the top.
    EXPECT_EQ(column(4), "eeeeo eeo");
    // A press on a cell that cannot be an end adds nothing and keeps the entry waiting, which is
    // why the press on {4, 4} can still complete it.
    table.Press({4, 2});
    EXPECT_TRUE(table.Design.WormHoles.empty());
    table.Press({4, 4});
    // Stops the test here if the count is wrong, because the lines below index the first wormhole.
    ASSERT_EQ(table.Design.WormHoles.size(), 1u);
    EXPECT_EQ(table.Design.WormHoles[0].Entry, (Point{2, 4}));
    EXPECT_EQ(table.Design.WormHoles[0].Exit, (Point{4, 4}));
    EXPECT_FALSE(table.Brush.WormHoleEntry) << "the next press begins another";
    for (Point end : {Point{2, 4}, {4, 4}}) {
        table.Press(end);
        EXPECT_FALSE(table.Brush.WormHoleEntry) << "but not where one is already";
    }
    table.Erase({4, 4});
    EXPECT_TRUE(table.Design.WormHoles.empty()) << "by either end";
}

// Hidden is what was there at that moment. What is painted afterwards shows.
TEST(Brushes, EachLayerHidesItsOwn) {
    ListedTable table;
    const char* things[] = {"Grass", "Stone", "Ivy",       "Red Ice",   "Red Chain",
                            "Lock",  "Box",   "Box_Color", "TallGrass", "Honey",
                            "Dirt",  "Gem",   "Rock",      "FlyTrap",   "Bubble"};
    // Gives each entry its own cell, with the brushes of one entry stacked on it. Twelve fit in
    // row 1 and the rest go to row 3: entry 12, "FlyTrap", lands on {0, 3}. Calling it again
    // presses the same cells once more.
    auto paint = [&](int times) {
        int place = 0;
        for (const char* brushes : things) {
            for (const std::string& brush : Split(brushes, ' ')) {
                table.Brush = {};
                table.Take(brush);
                for (int i = 0; i < times; ++i)
                    table.Press({place % 12, 1 + place / 12 * 2});
            }
            ++place;
        }
    };
    paint(2);
    // Set directly in row 7, clear of the rows that paint uses.
    table.Design.TableCloths = {{{{0, 7}, {1, 7}}, BlockColor::Red, 7}};
    const std::pair<const char*, LayerFilter::Layer> layers[] = {
        {"Grass", LayerFilter::Grass},     {"Ice", LayerFilter::Ice},     {"Chain", LayerFilter::Chain},
        {"Box", LayerFilter::Box},         {"Honey", LayerFilter::Honey}, {"Dirt", LayerFilter::Dirt},
        {"Cloth", LayerFilter::TableCloth}};
    std::string text;
    for (const auto& [name, layer] : layers) {
        LayerFilter filter;
        // Toggle gets the design because it notes what is there when the layer is switched off.
        filter.Toggle(layer, false, table.Design);
        EXPECT_FALSE(filter.IsShown(layer));
        // Apply changes the design it is given, so it works on a copy and table stays complete for
        // the comparison.
        ListedTable shown = table;
        filter.Apply(shown.Design);
        text += std::string(name) + ":" + Changes(table.All(), shown.All()) + "\n";
        // Once the layer is shown again, applying the filter must change nothing.
        filter.Toggle(layer, true, table.Design);
        shown = table;
        filter.Apply(shown.Design);
        EXPECT_EQ(shown.All(), table.All()) << name;
    }
    LayerFilter all;
    for (const auto& [name, layer] : layers)
        all.Toggle(layer, false, table.Design);
    // The layers are switched off before the third round of presses, so the filter knows only the
    // state after two. The text then tells what the new presses changed and what the filter still
    // takes away.
    const std::vector<std::string> before = table.All();
    paint(1); // another number of layers
    const std::string painted = Changes(before, table.All());
    ListedTable shown = table;
    all.Apply(shown.Design);
    text += "painted since:" + painted + "\nand still hidden:" + Changes(table.All(), shown.All()) + "\n";
    CompareWithKept("kept", text);
}

// Builds the list from the code, as "0 words, 1 words" and so on up to Count, and looks for it in
// the README as one unbroken run. A new type, a changed wording or another order fails until the
// README is updated.
TEST(Brushes, TheReadmeOfLevelsTellsWhatComesOutOfABag) {
    std::vector<std::string> contents;
    for (int type = 0; type < int(Match3::MysteryBagType::Count); ++type)
        contents.push_back(Format("{0} {1}", type, BagWords(Match3::MysteryBagType(type))));
    EXPECT_NE(ReadFile("assets/levels/README.md").find(Join(contents, ", ")), std::string::npos)
        << "It should say: " << Join(contents, ", ");
}
