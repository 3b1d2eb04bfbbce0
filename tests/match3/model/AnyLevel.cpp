/*
 * Makes test levels by chance, and gives tests the words, seeds and game levels to run on.
 * AnyLevel hands the seed to a Maker, which lays out a plain board, lets each chosen element of
 * the Elements table change it, and then sees to the goals and to lines of blue pieces. The
 * elements work on the same view and mostly claim cells that still hold just "Color", so their
 * order matters. Draws come from one seeded sequence: one more or one fewer changes everything
 * drawn after it.
 */
#include "tests/match3/model/AnyLevel.h"

#include "base/Error.h"
#include "base/Json.h"
#include "base/ReadFile.h"
#include "base/Text.h"
#include "match3/model/LevelText.h"
#include "match3/model/LevelWriter.h"
#include "tests/Dice.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <random>

namespace ORVO::Match3 {

namespace {

constexpr int Width = 9, Height = 8;

class Maker : Dice {
public:
    // Odd seeds get refills, even ones don't.
    explicit Maker(int seed) : Dice(unsigned(seed)), seed(seed), refills(seed % 2) {}

    // The order counts: elements need the finished grid, the spare goal depends on theirs, and
    // lines can only be broken up once all pieces lie. The view is moved out at the end, so a
    // Maker is good for one level.
    LevelView Make(std::vector<std::string> elements) {
        view.Id = "any";
        view.LevelDimensions = {Width, Height};
        view.AmountOfMoves = 12 + Below(12);
        view.ColorBoosterNeeded = 20;
        view.ChestnutLayers = 1;
        view.MaxConcurrentFallingItems = view.MaxConcurrentButterflies = 2;
        view.MaxConcurrentFireworks = view.MaxConcurrentMysteryBags = view.MaxConcurrentKeys = 2;
        int colors = 4 + Below(2);
        for (int color = 0; color < colors; ++color)
            view.Probabilities.push_back({BlockColor(color), 20});
        // Column by column, from y = 0 up. Words computes its index from this order, so the two
        // must change together.
        for (int x = 0; x < Width; ++x)
            for (int y = 0; y < Height; ++y)
                view.Layout.push_back({{x, y}, {"Color"}});
        for (int x = 0; refills && x < Width; ++x)
            Add({x, Height - 1}, "Entry");
        // One board in three gets 1 to 6 holes, or fewer where the same cell is drawn twice. The
        // top row is left out, so the entries there stay open.
        if (Below(3) == 0) // not all boards are rectangles
            for (int i = Below(6); i >= 0; --i)
                Replace({Below(Width), Below(Height - 1)}, "None");

        // With 37 elements in the table and a chance of one in twelve for each, about three take
        // part.
        if (elements.empty())
            std::ranges::copy_if(LevelElements(), std::back_inserter(elements),
                                 [&](const std::string& element) { return TakesPart(element); });
        for (const std::string& element : elements)
            Put(element);
        // A level needs at least one goal. If the elements brought some, this one joins them half
        // of the time.
        if (view.Goals.empty() || Below(2))
            view.Goals.push_back({GoalType::Purple, 25 + Below(60)});
        BreakUpLines();
        return std::move(view);
    }

private:
    // Whatever others there are: a new element changes only the levels that it is in.
    bool TakesPart(const std::string& element) const {
        // The element's letters and the seed feed a generator of their own. The answer therefore
        // depends on nothing else in the table, and takes no draw from the Maker's dice.
        std::vector<int> own(element.begin(), element.end());
        own.push_back(seed);
        std::seed_seq mixed(own.begin(), own.end());
        return std::mt19937(mixed)() % 12 == 0;
    }

    // The cell {2, 3} is number 2 * 8 + 3 = 19. There is no check of the range, so the point must
    // lie on the board.
    std::vector<std::string>& Words(Point at) { return view.Layout[at.X * Height + at.Y].Layouts; }
    // One more word, even an "Entry" or a cover, makes a cell no longer plain. This is how
    // elements keep off each other's cells.
    bool IsPlain(Point at) { return Words(at) == std::vector<std::string>{"Color"}; }
    void Add(Point at, const std::string& word) { Words(at).push_back(word); }
    // Only "Color" goes; other words of the cell, such as an "Entry", stay.
    void Replace(Point at, const std::string& word) {
        std::vector<std::string>& words = Words(at);
        std::erase(words, "Color");
        words.push_back(word);
    }
    // At least 1, as the board may have been too full to place anything.
    void Goal(GoalType type, int needed) { view.Goals.push_back({type, std::max(1, needed)}); }

    // No level begins with three blue things in a row.
    void BreakUpLines() {
        // Points into the layout, so the caller can change the word in place. Only the upper edges
        // are checked, because the steps lead just right and up.
        auto blue = [&](Point at) -> std::string* {
            if (at.X < Width && at.Y < Height)
                for (std::string& word : Words(at))
                    if (word.ends_with("_Blue"))
                        return &word;
            return nullptr;
        };
        // Changing the middle one is enough: "Firework_Blue" becomes "Firework_Red". That never
        // makes new blue, so one pass leaves no line behind.
        for (int x = 0; x < Width; ++x)
            for (int y = 0; y < Height; ++y)
                for (Point step : {Point{1, 0}, Point{0, 1}})
                    if (Point at = {x, y}; blue(at) && blue(at + step) && blue(at + step + step))
                        blue(at + step)->replace(blue(at + step)->size() - 4, 4, "Red");
    }

    // On so many cells that hold nothing else.
    int Scatter(int count, const std::function<void(Point)>& put) {
        // Gives back how many were really placed, which may be fewer than asked for once 200 tries
        // are used up; goals are built on that number. The callback has to add or replace a word,
        // or the same cell could be drawn again.
        int done = 0;
        for (int tries = 0; tries < 200 && done < count; ++tries) {
            // Braces are evaluated from left to right, so x is drawn before y with every compiler
            // and a seed keeps its level. The top row is never drawn.
            Point at = {Below(Width), Below(Height - 1)};
            if (!IsPlain(at))
                continue;
            put(at);
            ++done;
        }
        return done;
    }
    // With layers, a number from 1 to that many is added: "Box" with 3 gives "Box_1" to "Box_3".
    // With 0 the word stays as it is.
    int ScatterBlocks(int count, const char* word, int layers = 0) {
        return Scatter(count, [&](Point at) {
            Replace(at, layers ? Format("{0}_{1}", word, 1 + Below(layers)) : word);
        });
    }
    int ScatterOver(int count, const char* word, int layers) { // the piece stays
        return Scatter(count, [&](Point at) { Add(at, Format("{0}_{1}", word, 1 + Below(layers))); });
    }
    // Free cells in a rectangle.
    bool FindArea(Point size, Point& corner) {
        for (int tries = 0; tries < 100; ++tries) {
            // Keeps the area on the board and below the top row: for 4 × 2 cells x is 0 to 5 and y
            // is 0 to 5, so the highest row touched is 6. When no try succeeds, the corner holds
            // the last one and must not be used.
            corner = {Below(Width - size.X + 1), Below(Height - size.Y)};
            bool free = true;
            for (int x = 0; x < size.X; ++x)
                for (int y = 0; y < size.Y; ++y)
                    free &= IsPlain(corner + Point{x, y});
            if (free)
                return true;
        }
        return false;
    }
    void OverArea(Point corner, Point size, const std::function<void(Point)>& put) {
        for (int x = 0; x < size.X; ++x)
            for (int y = 0; y < size.Y; ++y)
                put(corner + Point{x, y});
    }

    void Put(const std::string& element) {
        auto found = std::find_if(Elements().begin(), Elements().end(),
                                  [&](const Element& each) { return each.Name == element; });
        // A misspelt name must not quietly give a level without the element.
        if (found == Elements().end())
            throw Error("There is no element " + element);
        found->Put(*this);
    }

public:
    struct Element {
        const char* Name;
        std::function<void(Maker&)> Put;
    };
    // Built once and shared by all Makers, which is why each function is handed the Maker it works
    // on. A new element needs only an entry here: LevelElements and the choice by chance both read
    // this table.
    static const std::vector<Element>& Elements() {
        static const std::vector<Element> elements = {
            {"ice", [](Maker& m) { m.Goal(GoalType::Ice, m.ScatterOver(10, "Ice", 2)); }},
            {"box", [](Maker& m) { m.ScatterBlocks(8, "Box", 3); }},
            {"colorbox", [](Maker& m) { m.Goal(GoalType::ColorBox, m.ScatterBlocks(4, "Box_Purple", 3)); }},
            {"chain", [](Maker& m) { m.ScatterOver(8, "Chain", 2); }},
            {"rock", [](Maker& m) { m.ScatterBlocks(5, "Rock", 2); }},
            {"honey", [](Maker& m) { m.Goal(GoalType::Honey, m.ScatterOver(6, "Honey", 2)); }},
            {"lock",
             [](Maker& m) {
                 // Counts the locks, so that each has its own number as the last part of its word.
                 int number = 0;
                 m.Scatter(
                     2, [&](Point at) { m.Replace(at, Format("Lock_{0}_{1}", 1 + m.Below(3), number++)); });
                 m.ScatterBlocks(2, "Key");
             }},
            {"flytrap", [](Maker& m) { m.Goal(GoalType::FlyTrap, m.ScatterOver(3, "FlyTrap", 2)); }},
            {"tallgrass", [](Maker& m) { m.Goal(GoalType::TallGrass, m.ScatterBlocks(8, "TallGrass", 2)); }},
            {"bunny",
             [](Maker& m) {
                 // The bunny's cell gets its grass in the same step; the grass scattered
                 // afterwards then can't land on it.
                 m.Goal(GoalType::Bunny, m.Scatter(1, [&](Point at) {
                     m.Replace(at, "Bunny");
                     m.Add(at, "TallGrass_1");
                 }));
                 m.ScatterBlocks(6, "TallGrass", 2);
             }},
            {"bubble",
             [](Maker& m) {
                 m.Goal(GoalType::Bubble, m.Scatter(4, [&](Point at) { m.Add(at, "Bubble"); }));
             }},
            {"grass",
             [](Maker& m) {
                 Point corner;
                 // No room means no element and no goal, as a goal for something that isn't there
                 // could not be reached.
                 if (!m.FindArea({4, 2}, corner))
                     return;
                 m.OverArea(corner, {4, 2}, [&](Point at) {
                     m.Add(at, Format("Grass_{0}", 1 + m.Below(2)));
                     // All eight cells name the same object 0, so it counts once in the goal.
                     m.Add(at, "Hidden_Object_0");
                 });
                 m.Goal(GoalType::Hidden, 1);
             }},
            {"stone", [](Maker& m) { m.ScatterOver(12, "Stone", 2); }},
            {"ivy", [](Maker& m) { m.Goal(GoalType::Ivy, m.ScatterOver(4, "Ivy", 2)); }},
            {"dirt",
             [](Maker& m) {
                 m.ScatterBlocks(8, "Dirt", 3);
                 m.Goal(GoalType::Gem, m.ScatterBlocks(4, "Gem", 3));
             }},
            {"statue", [](Maker& m) { m.Goal(GoalType::Statue, m.ScatterBlocks(4, "Statue", 3)); }},
            {"mushroom", [](Maker& m) { m.ScatterBlocks(3, "Mushroom", 1); }},
            {"chestnut",
             [](Maker& m) {
                 m.Goal(GoalType::Chestnut, m.ScatterBlocks(5, "Brown"));
                 m.Add({m.Below(Width), Height - 1}, "Chestnut_Entry");
             }},
            {"bonus", [](Maker& m) { m.ScatterBlocks(3, "Move_Bonus", 5); }},
            {"boosters", [](Maker& m) { m.ScatterBlocks(4, "Booster", 4); }},
            {"fireflies", [](Maker& m) { m.ScatterBlocks(2, "Color_Booster"); }},
            {"honeyjar", [](Maker& m) { m.Goal(GoalType::HoneyJar, m.ScatterBlocks(3, "HoneyJar")); }},
            {"fireflyjar",
             [](Maker& m) { m.Goal(GoalType::FireFlyJar, m.ScatterBlocks(2, "FireFlyJar", 5)); }},
            {"falling",
             [](Maker& m) {
                 // Exits go under every other column of the bottom row, except under holes. The
                 // cell may have no words at all after "hose", so that is asked before front().
                 for (int x = 0; x < Width; x += 2)
                     if (!m.Words({x, 0}).empty() && m.Words({x, 0}).front() != "None")
                         m.Add({x, 0}, "Exit");
                 // Two more are wanted than lie on the board, so the level has to bring in others.
                 m.Goal(GoalType::Falling, 2 + m.ScatterBlocks(2, "Falling"));
             }},
            {"butterfly",
             [](Maker& m) {
                 m.Scatter(2, [&](Point at) { m.Add(at, "Butterfly_Entry"); });
                 m.Goal(GoalType::Butterfly, 2 + m.ScatterBlocks(2, "Butterfly_Blue"));
             }},
            {"firework", [](Maker& m) { m.Goal(GoalType::Firework, m.ScatterBlocks(3, "Firework_Blue")); }},
            {"bag",
             [](Maker& m) {
                 for (int type = 0; type < int(MysteryBagType::Count); ++type)
                     m.view.MysteryBagSettings.push_back({MysteryBagType(type), 5});
                 m.Goal(GoalType::MysteryBag, 2 + m.ScatterBlocks(3, "MysteryBag_Blue"));
             }},
            {"walls",
             [](Maker& m) {
                 m.Scatter(6, [&](Point at) { m.Add(at, m.Below(2) ? "Wall_Top" : "Wall_Left"); });
             }},
            {"ropes",
             [](Maker& m) {
                 m.ScatterOver(4, "Rope_Top", 3);
                 m.ScatterOver(4, "Rope_Left", 3);
             }},
            {"wormhole",
             [](Maker& m) {
                 // From the lower end of a column to a cell further down in another one.
                 Point entry = {m.Below(4), 4}, exit = {5 + m.Below(4), 2};
                 if (!m.IsPlain(entry) || !m.IsPlain(exit))
                     return;
                 // The words of both cells stay as they were, so a later element may still cover
                 // them.
                 m.view.WormHoles.push_back({entry, exit});
             }},
            {"water",
             [](Maker& m) {
                 Point corner;
                 // One stream to a level, even when the element is asked for twice.
                 if (!m.view.Streams.empty() || !m.FindArea({5, 1}, corner))
                     return;
                 Stream& stream = m.view.Streams.emplace_back();
                 m.OverArea(corner, {5, 1}, [&](Point at) {
                     m.Add(at, "Water");
                     // Of five neighbouring columns exactly one divides by 5, so each stream has
                     // one open cell without pad or piece: from column 3 it covers 3 to 7 and is
                     // open at 5.
                     if (at.X % 5 == 0)
                         std::erase(m.Words(at), "Color");
                     else
                         m.Add(at, "Lily_Pad");
                     stream.Locations.push_back(at);
                 });
             }},
            {"tunnel", [](Maker& m) { m.ScatterBlocks(3, m.Below(2) ? "Tunnel" : "Tunnel_Water"); }},
            {"grower", [](Maker& m) { m.ScatterBlocks(2, "Growing", 3); }},
            {"boombox",
             [](Maker& m) {
                 Point corner;
                 if (!m.view.BoomBoxColors.empty() || !m.FindArea({2, 2}, corner))
                     return;
                 m.view.BoomBoxColors = {BlockColor::Purple, BlockColor::Blue, BlockColor::Red};
                 // Four cells with the same number make up one box.
                 m.OverArea(corner, {2, 2}, [&](Point at) { m.Replace(at, "Boom_Box_0"); });
             }},
            {"cloth",
             [](Maker& m) {
                 Point corner;
                 if (m.FindArea({3, 2}, corner))
                     m.OverArea(corner, {3, 2}, [&](Point at) { m.Add(at, "TableCloth_0_1_8"); });
             }},
            {"mower",
             [](Maker& m) {
                 const char* directions[] = {"Top", "Right", "Bottom", "Left"};
                 int number = 0;
                 m.Scatter(2, [&](Point at) {
                     m.Replace(at, Format("Lawn_Mower_Purple_{0}_6_0_{1}", number++, directions[m.Below(4)]));
                 });
             }},
            {"hose",
             [](Maker& m) {
                 Point corner;
                 if (!m.FindArea({2, 2}, corner))
                     return;
                 Stream& hose = m.view.GardenHoses.emplace_back();
                 // Goes round the square, so that each cell touches the one before. The order of
                 // OverArea would jump diagonally from {0, 1} to {1, 0}.
                 for (Point at : {Point{0, 0}, Point{0, 1}, Point{1, 1}, Point{1, 0}}) {
                     std::erase(m.Words(corner + at), "Color");
                     hose.Locations.push_back(corner + at);
                 }
                 m.Goal(GoalType::GardenHose, 1);
             }},
        };
        return elements;
    }

private:
    int seed;
    bool refills;
    LevelView view;
};

}

LevelView AnyLevel(int seed, std::vector<std::string> elements) {
    return Maker(seed).Make(std::move(elements));
}

std::vector<std::string> EachPiece(int number) {
    const std::string n = ToText(number + 1); // what stands around it may have the first
    // A plus sign parts the words of one cell, as in what ThingsAt returns, so the two can be
    // compared directly.
    return {"Red",
            "Booster_2",
            "Color_Booster",
            "Move_Bonus_2",
            "Falling",
            "Dirt_2",
            "Gem_2",
            "HoneyJar",
            "Statue_2",
            "Lawn_Mower_Green_" + n + "_9_0_Top",
            "Mushroom_2",
            "Butterfly_Red",
            "FireFlyJar_2",
            "Firework_Red",
            "MysteryBag_Red",
            "Key_Red",
            "Brown_2",
            "Red+Box_2",
            "Red+Box_Red_2",
            "Red+Chain_2",
            "Red+Ice_2",
            "Red+Chain_1+Box_2",
            "Rock_2",
            "Red+Honey_2",
            "Red+FlyTrap_2",
            "Red+TallGrass_2",
            "Red+Lock_2_" + n,
            "Red+Ivy_1",
            "Red+Ivy_2",
            "Red+Bubble",
            "Red+Grass_2",
            "Red+Stone_2",
            "Red+Rope_Top_2",
            "Grass_2",
            "Falling+Grass_2",
            "Falling+Ice_2",
            "Boom_Box_" + n,
            "Red+TableCloth_" + n + "_3_9"};
}

std::string ThingsAt(const LevelInternal& level, Point cell) {
    std::vector<std::string> words;
    // Writes out the whole level to read one cell, so it shows what would be saved; calling it for
    // many cells is slow.
    for (const TileLayout& each : WriteLevel(level).Layout)
        if (each.Location == cell)
            words = each.Layouts;
    // Hidden objects and entries belong to the cell and not to what stands on it. A cell with
    // nothing else is "gone" too.
    std::erase_if(
        words, [](const std::string& word) { return word.starts_with("Hidden") || word.ends_with("Entry"); });
    return words.empty() ? "gone" : Join(words, "+");
}

std::map<std::string, LevelView> OwnLevels() {
    const char* only = std::getenv("LEVEL");
    std::map<std::string, LevelView> levels;
    // The path is relative, so tests must run from the folder that holds assets. Levels are kept
    // by file name without folder; of two with the same name only one remains.
    for (const auto& file : std::filesystem::recursive_directory_iterator("assets/levels"))
        if (file.path().extension() == ".json" && (!only || file.path().stem() == only))
            levels[file.path().stem().string()] = ReadLevelText(ReadFile(file.path()));
    return levels;
}

std::vector<int> Seeds(int count) {
    const char *from = std::getenv("FROM"), *to = std::getenv("SEEDS");
    std::vector<int> seeds;
    // SEEDS is the end and not a number of seeds, and is itself left out: FROM=5000 SEEDS=9000
    // gives 5000 to 8999. Either replaces only its own bound.
    for (int seed = from ? ParseInt(from) : 0; seed < (to ? ParseInt(to) : count); ++seed)
        seeds.push_back(seed);
    return seeds;
}

const std::vector<std::string>& LevelElements() {
    // Gathered once, in the order of the table, so the reference stays valid for the whole run.
    static const std::vector<std::string> names = [] {
        std::vector<std::string> names;
        for (const Maker::Element& element : Maker::Elements())
            names.push_back(element.Name);
        return names;
    }();
    return names;
}

}
