/*
 * Feeds the level reader and the game with damaged and senseless levels. For each seed a Mutator
 * builds a random level, turns it into JSON and sometimes spoils the text; the test then parses
 * it, lets a bot play it to the end, and loads the final state again. An Error with a message is
 * as good an outcome as a finished game, but another exception, a crash or a very long run is not.
 * The seed fixes both the level and the game, so a failure can be repeated by its number.
 */
#include "base/Json.h"
#include "match3/model/BotGame.h"
#include "match3/model/LevelWriter.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

// Every word of the levels, also in places where it makes no sense.
const char* const words[] = {
    "None",
    "Water",
    "Lily_Pad",
    "Tunnel",
    "Tunnel_Water",
    "Growing_2",
    "Wall_Top",
    "Wall_Left",
    "Rope_Top_2",
    "Rope_Left_1",
    "Entry",
    "Falling_Entry",
    "Special_Entry",
    "Special_Only_Entry",
    "Chestnut_Entry",
    "Butterfly_Entry",
    "Exit",
    "Grass_2",
    "Stone_1",
    "Ivy_1",
    "Ivy_2",
    "Hidden_Object_0",
    "Hidden_Object_1",
    "Bunny",
    "Bubble",
    "Non_Start_Booster",
    "Box_2",
    "Chain_1",
    "Box_Red_1",
    "Rock_2",
    "Honey_1",
    "Lock_1_0",
    "Lock_2_1",
    "FlyTrap_1",
    "TallGrass_1",
    "Gem_1",
    "Dirt_2",
    "Statue_1",
    "Mushroom_2",
    "Brown_2",
    "Move_Bonus_3",
    "Booster_1",
    "Booster_4",
    "Lawn_Mower_Red_0_2_0_Top",
    "Lawn_Mower_Blue_1_1_0_Left",
    "FireFlyJar_2",
    "Falling",
    "Color_Booster",
    "HoneyJar",
    "Butterfly_Red",
    "Firework_Blue",
    "MysteryBag_Red",
    "Key_Green",
    "Red",
    "Blue",
    "Color",
    "Color",
    "Color",
    "Ice_1",
    "Firework",
    "MysteryBag",
    "Key",
    "Butterfly",
    "Boom_Box_0",
    "TableCloth_0_3_2",
    "Box_-3",
    "Rock_0",
    "Booster_9999",
};

// Makes one text from one seed. All its choices come from the same random source, so adding or
// removing a draw gives every seed a different level.
class Mutator {
public:
    explicit Mutator(int seed) : random(seed) {}

    std::string Next() {
        LevelView view = MakeLevel();
        std::string text = ToJson(view).Dump();
        // The upper bound of Draw is left out, so this is 0 to 5: three of the six cases spoil the
        // text, and the other three leave it whole, with only the level itself strange.
        switch (random.Draw(0, 6)) {
        case 0: return text.substr(0, random.Draw(0, int(text.size())));
        case 1:
            for (int i = random.Draw(1, 6); i > 0; --i)
                text[random.Draw(0, int(text.size()))] = char(random.Draw(32, 127));
            return text;
        case 2: { // a number somewhere
            // Looks for a digit from a random place onwards and replaces just that one: "20" can
            // become "-10". With no digit left, the text stays as it is.
            std::size_t at = text.find_first_of("0123456789", random.Draw(0, int(text.size())));
            const char* const numbers[] = {"-1",    "99999999999", "2147483647", "-2147483648",
                                           "1e300", "0.5",         "null",       "[]"};
            return at == text.npos ? text : text.replace(at, 1, numbers[random.Draw(0, 8)]);
        }
        default: return text;
        }
    }

private:
    // Zero in at least one case of three; otherwise 0 to most - 1.
    int Some(int most) { return random.Draw(0, 3) ? random.Draw(0, most) : 0; }
    Point Cell(const LevelView& view) {
        // Once in about thirty times the range grows by one on both sides: on a board 5 wide, x is
        // then drawn from -1 to 5 and may miss the board.
        int wrong = random.Draw(0, 30) == 0;
        return {random.Draw(-wrong, view.LevelDimensions.X + wrong),
                random.Draw(-wrong, view.LevelDimensions.Y + wrong)};
    }

    LevelView MakeLevel() {
        LevelView view;
        view.LevelDimensions = {random.Draw(1, 10), random.Draw(1, 10)};
        // Sets how crowded the whole level is. With 0 no cell gets extra words; with 2 the draw
        // below runs from -3 to 2, so about a third of the cells get one or two.
        int extras = random.Draw(0, 3);
        for (int x = 0; x < view.LevelDimensions.X; ++x)
            for (int y = 0; y < view.LevelDimensions.Y; ++y) {
                TileLayout cell{{x, y}, {"Color"}};
                if (y + 1 == view.LevelDimensions.Y)
                    cell.Layouts.push_back("Entry");
                // Extra words go in front of "Color", so they are read first. "Color" stands in
                // the list three times and is drawn more often than the rest.
                for (int i = random.Draw(-3, extras + 1); i > 0; --i)
                    cell.Layouts.insert(cell.Layouts.begin(), words[random.Draw(0, int(std::size(words)))]);
                view.Layout.push_back(cell);
            }
        view.AmountOfMoves = random.Draw(1, 6);
        for (int i = random.Draw(0, 4); i > 0; --i)
            view.Goals.push_back({GoalType(random.Draw(0, 30)), random.Draw(0, 20)});
        view.MaxConcurrentFallingItems = Some(4);
        view.MaxConcurrentButterflies = Some(4);
        view.MaxConcurrentFireworks = Some(4);
        view.MaxConcurrentMysteryBags = Some(4);
        view.MaxConcurrentKeys = Some(4);
        // The two ends are drawn independently, so they may be the same cell, lie in any order, or
        // miss the board.
        for (int i = Some(8); i > 0; --i)
            view.WormHoles.push_back({Cell(view), Cell(view)});
        if (random.Draw(0, 4) == 0)
            view.GardenHoses = {{{Cell(view), Cell(view), Cell(view)}}};
        if (random.Draw(0, 4) == 0)
            view.Streams = {{{Cell(view), Cell(view)}}};
        for (int i = Some(10); i > 0; --i)
            view.MysteryBagSettings.push_back({MysteryBagType(random.Draw(0, 41)), random.Draw(0, 9)});
        view.BoomBoxColors = {BlockColor::Red, BlockColor::Blue};
        view.ChestnutLayers = random.Draw(0, 3);
        // Each color is left out one time in three, and one that is in may still have the weight
        // 0.
        for (int color = 0; color < 7; ++color)
            if (random.Draw(0, 3))
                view.Probabilities.push_back({BlockColor(color), random.Draw(0, 30)});
        view.ColorBoosterNeeded = random.Draw(0, 60);
        view.AutoMatchChance = random.Draw(0, 120);
        return view;
    }

    SharedRandom random;
};

}

// Whatever is in a level, it is either refused or can be played to its end. FUZZ_RUNS=100000 looks longer.
TEST(BadLevel, IsRefusedOrPlayed) {
    const char* wanted = std::getenv("FUZZ_RUNS");
    int runs = wanted ? std::atoi(wanted) : 60, played = 0;
    const char* first = std::getenv("FUZZ_FIRST");
    // To repeat a single failure, set FUZZ_FIRST to the seed it printed and FUZZ_RUNS to 1.
    int from = first ? std::atoi(first) : 1;
    for (int seed = from; seed < from + runs; ++seed) {
        std::string text = Mutator(seed).Next();
        std::clock_t start = std::clock(); // our own time: the machine may be busy with others
        try {
            // Both broken JSON and a level that makes no sense have to end as an Error, the only
            // thing caught below.
            LevelView view = FromJson<LevelView>(Json::ParseOrThrow(text));
            SharedRandom random(seed);
            BotGame game(view, random);
            game.PlayToTheEnd(false);
            // What the game has become must be readable as a level too; only then does the run
            // count as played.
            TestBoard again(WriteLevel(game.Level()));
            ++played;
        } catch (const Error& error) {
            // A refusal has to say something: nine characters or more.
            EXPECT_GT(std::string(error.what()).size(), 8u) << seed;
        }
        EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 30) << seed;
    }
    // Guards against a reader that refuses everything: of 60 runs at least 4 must be played.
    EXPECT_GT(played, runs / 20);
}
