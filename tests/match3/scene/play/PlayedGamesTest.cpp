/*
 * Plays boards with fixed random seeds and writes down what becomes of them as text, which is
 * compared with a kept copy at the end of a test. Begin starts a level, MakeMove or a test's own
 * taps and swipes act on it, and Settle waits for rest and checks the board. After a move, Settle
 * has to come before the board is written down, or the text would catch pieces in mid-fall. The
 * wormhole test keeps no text and relies on the checks in Settle alone.
 */
#include "tests/KeptText.h"
#include "tests/match3/model/AnyLevel.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "base/Contains.h"
#include "base/Json.h"
#include "base/ReadFile.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/MoveFinding.h"
#include "match3/scene/pieces/blocks/Dirt.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/BoardCheck.h"
#include "match3/scene/play/Tools.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/ShuffleService.h"
#include "platform/Drawing.h"
#include "platform/EngineRandom.h"
#include "player/calls/LevelCalls.h"
#include "session/Match3GameData.h"

#include <filesystem>
#include <set>

using namespace ORVO;
using namespace ORVO::Match3;

// What three moves make of the board of each piece, with all that it shows in between: a sweet or a firefly
// is set off as soon as there is one. The rules alone play the same boards in tests/match3/model/games/.
class PlayedGamesTest : public BoardTest {
protected:
    // Asks for all three at once, as Settle must not look while anything is still under way: the
    // turn is the player's, the game has no work left, and no item in the grid is locked.
    static bool IsAtRest() {
        return Game().Turn->IsPlayers() && !Game().IsAtWork() && AllItemsNotLocked(Game().Board().Grid);
    }

    // The level comes by value, so the seed goes into a copy and the caller's level stays as it
    // was. Both seeds must be set before Play, so that whatever is drawn from the start on comes
    // out alike in each run.
    void Begin(LevelView level) {
        level.RandomSeed = 1; // whatever has been played before
        EngineRandom::Seed(1);
        Play(level);
    }

    // Gives the board a limit of 40 to come to rest, then expects an empty list of differences;
    // joining the list puts each of them into the failure message. These are EXPECTs, so a test
    // goes on after a failure and still gathers its text.
    static void Settle() {
        EXPECT_TRUE(Engine::RunUntil(IsAtRest, 40)) << Show(Game().Board());
        EXPECT_EQ(Join(FindBoardDifferences(Game()), "; "), "") << Show(Game().Board());
        ExpectJoined();
    }
    // Earth has run together with what lies beside it now.
    static void ExpectJoined() {
        // All pictures are noted before the first piece of earth is asked to choose again, so that
        // no picture is read after the renewal has begun.
        std::vector<std::pair<Dirt*, const Sprite*>> shown;
        for (TileInternal& tile : Game().Board().Grid)
            if (auto* dirt = dynamic_cast<Dirt*>(ViewOf(tile).Block.Get()))
                shown.emplace_back(dirt, dirt->DirtSpriteRenderer->Picture);
        // Putting a block on the tile where it already lies makes it choose its picture anew. If
        // the picture was up to date, nothing changes.
        for (const auto& [dirt, picture] : shown)
            dirt->OnBlockOnTile(*dirt->CurrentTile);
        for (const auto& [dirt, picture] : shown)
            EXPECT_EQ(dirt->DirtSpriteRenderer->Picture, picture) << Show(Game().Board());
    }

    // Plays one move picked by a fixed rule, not by chance, and returns the two tiles as text, or
    // "no move" if there is none. With waits set to false it returns while the board may still be
    // moving, and the caller has to call Settle later.
    std::string MakeMove(bool waits = true) {
        Engine::RunFor(0.6); // a player looks first
        std::vector<ScoreMove> moves = GetAllPossibleMatchesInGrid(Game().Board());
        if (moves.empty())
            return "no move";
        // Counts the hints of all possible moves, not just of the one that is played.
        for (const ScoreMove& move : moves)
            hinted += int(move.GetHintBlocks().size());
        // The middle move is the fallback; the last move whose first match is no plain swap takes
        // its place. Of five moves the one at index 2 is played, but if those at 1 and 4 are no
        // swaps, it is the one at 4, as the loop runs on to the end.
        const ScoreMove* chosen = &moves[moves.size() / 2];
        for (const ScoreMove& move : moves)
            if (move.Matches.front().MatchType != MatchType::Swap)
                chosen = &move;
        TileInternal &from = *chosen->TileFrom, &to = *chosen->TileTo;
        // A move from a tile to itself is a tap on a sweet, made by selecting the tile twice.
        // Otherwise the difference of the locations is the direction: from (2, 0) to (2, 1) gives
        // (0, 1).
        if (&from == &to) {
            Game().SelectTile(from);
            Game().SelectTile(from);
        } else
            Game().TryMoveTileInDirection(from, to.Location - from.Location);
        if (waits)
            Settle();
        return Show({&from, &to});
    }

    // All that the backend will hear of the game, how good the moves were, too.
    static std::string Report() {
        std::string told = "report:";
        // Goes by way of JSON so that each member of the report is taken along by name, without a
        // list to keep up here. Members that are empty, zero, false or null are left out, so a new
        // one changes the kept text only where it has something to tell.
        const Json report = ToJson(Match3GameData::Stats->Report(Game().Board()));
        for (const auto& [name, value] : report.Members())
            if (const std::string text = value.AnyText();
                text != "" && text != "0" && text != "false" && text != "null" && name != "moves_start")
                told += Format("  {0} {1}", name, text);
        return told + "\n";
    }

    // How many pieces would have wiggled as hints to all moves that were possible since last time.
    std::string Hints() { return Format(", {0} hinted", std::exchange(hinted, 0)); }

private:
    // Grows with each MakeMove until Hints() reads it and sets it back to 0. Tests that don't call
    // Hints() just let it grow.
    int hinted = 0;
};

TEST_F(PlayedGamesTest, EachPieceInPlay) {
    // A directory is listed in no particular order; the set sorts the paths, so the kept text has
    // the same order everywhere.
    std::set<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator("assets/levels/elements"))
        files.insert(entry.path());
    std::string text;
    for (const auto& file : files) {
        Begin(FromJson<LevelView>(Json::ParseOrThrow(ReadFile(file))));
        // One BoardNews goes through the whole game of a piece, told first of the untouched board
        // and then after each move.
        BoardNews news(Game().Board());
        text += "== " + file.stem().string() + "  " + news.Tell(Game().Board()) + "\n";
        for (int turn = 0; turn < 3 && !Game().AllGoalsCompleted(); ++turn) {
            // The move has a statement of its own because the operands of + may be evaluated in
            // either order, and the news must be told after the move.
            std::string move = MakeMove();
            text += move + ": " + news.Tell(Game().Board()) + "\n";
        }
        text += Report();
    }
    CompareWithKept("games", text);
}

TEST_F(PlayedGamesTest, SeveralPiecesTogether) {
    std::string text;
    for (int seed = 0; seed < 28; ++seed) {
        LevelView level = AnyLevel(seed);
        // Six moves out of 99 can't use up the level, so the game doesn't end for want of moves.
        level.AmountOfMoves = 99;
        level.Goals.push_back({GoalType::Booster_4, 99}); // nobody wins
        Begin(level);
        for (int turn = 0; turn < 6; ++turn)
            MakeMove();
        // A new BoardNews sees only the final board. Hints() starts the count afresh, so each line
        // has the hints of its own seed.
        text += ToText(seed) + "  " + BoardNews(Game().Board()).Tell(Game().Board()) + Hints() + "\n";
    }
    CompareWithKept("games", text);
}

// The next moves come while the pieces of the last one still fall.
TEST_F(PlayedGamesTest, InAHurry) {
    std::string text;
    for (int seed = 100; seed < 120; ++seed) {
        LevelView level = AnyLevel(seed);
        level.AmountOfMoves = 99;
        level.Goals.push_back({GoalType::Booster_4, 99});
        Begin(level);
        // Each call still lets 0.6 pass before it looks for a move, but nothing is checked in
        // between. If no move is possible at that moment, the turn is simply spent.
        for (int turn = 0; turn < 8; ++turn)
            MakeMove(false);
        Settle();
        text += ToText(seed) + "  " + BoardNews(Game().Board()).Tell(Game().Board()) + "\n";
    }
    CompareWithKept("games", text);
}

// What doesn't meet every day: what a small board looks like after a move.
TEST_F(PlayedGamesTest, RareMeetings) {
    // Rows are written from the top down, while points count y from the bottom up: in "G R /
    // Booster_1+Bubble G" the Booster_1 is at (0, 0), and in a board of three rows the first one
    // has y = 2.
    struct Meeting {
        const char *Name, *Board;
        std::vector<Point> Move = {}; // a swap, or a sweet that is tapped; else the one beside the board
        std::optional<GoalType> Goal = {};
    };
    std::string text;
    // Only the first entry names its type, and the type of the whole list is deduced from it; the
    // others can then be bare braces.
    for (const Meeting& meeting : {
             Meeting{"a butterfly flies off over the top", "Butterfly_Red G / G R"},
             {"a butterfly can't climb past ice", "G+Ice_1 R / Butterfly_Red G"},
             {"a butterfly climbs past a bubble", "G+Bubble R / Butterfly_Red G"},
             {"a butterfly comes, and a bubble bursts",
              "G R / Butterfly_Entry+R+Bubble G",
              {},
              GoalType::Bubble},
             {"a butterfly comes where there are only sweets", "G R / Butterfly_Entry+Booster_1 G"},
             {"a butterfly leaves the piece that a chain holds", "G R / Butterfly_Entry+R+Chain_1 G"},
             {"a firefly takes honey away", "Color_Booster B / Honey_1+G R / R G", {{0, 2}, {1, 2}}},
             {"honey beside what a firefly takes",
              "Color_Booster B R / G _ _ / Honey_1+G B R",
              {{0, 2}, {1, 2}}},
             {"ivy grows, but not onto what a firefly takes",
              "Color_Booster B R / G _ _ / Ivy_2+G B R",
              {{0, 2}, {1, 2}}},
             {"a firefly takes the colour of a sweet that is just made",
              "R R Color_Booster R R / G B R B G / R G B G R",
              {{2, 2}, {2, 1}}},
             {"two fireflies cut the grass below a teapot",
              "Color_Booster Falling+Grass_1 / Color_Booster G",
              {{0, 1}, {0, 0}}},
             {"a lollipop takes honey away", "G R / Booster_1 Honey_1+G / R G", {{0, 1}}},
             {"honey grows beside a lollipop that is far away",
              "Booster_1 R _ _ R / G R _ _ Honey_1+G",
              {{0, 1}}},
             {"a trap closes, and another one is hit",
              "Booster_1 G+FlyTrap_1 _ _ G+FlyTrap_1 / G R _ _ R",
              {{0, 1}}},
             {"a sweet is made in a bubble", "_ _ R _ / R R P+Bubble R", {{2, 0}, {2, 1}}},
             {"a sweet is made under ice", "_ _ R _ / R R+Ice_2 P R", {{2, 0}, {2, 1}}},
             {"a chestnut in a bubble", "_ R _ / R P R / G Brown_1+Bubble B", {{1, 1}, {1, 2}}},
             {"a jar in the way of a lollipop", "G R / Booster_1 FireFlyJar_1 / R HoneyJar", {{0, 1}}},
             {"a lollipop in a bubble goes off", "G R / Booster_1+Bubble G", {{0, 0}}, GoalType::Bubble},
             {"a lollipop leaves a firefly alone", "G R / Booster_1 Color_Booster / R G", {{0, 1}}},
             {"a mower and a goal want the same pieces",
              "_ _ R _ / R R P R / Lawn_Mower_Red_0_9_0_Right G B W",
              {{2, 2}, {2, 1}},
              GoalType::Red},
             {"a rocket looks for rabbits",
              "_ R _ _ _ _ / R P Firework_Red _ Bunny+TallGrass_2 TallGrass_2",
              {{1, 0}, {1, 1}},
              GoalType::Bunny},
             {"a rocket looks for what holds a teapot up",
              "_ R _ _ Falling G / R P Firework_Red _ G+Box_2 R",
              {{1, 0}, {1, 1}}},
         }) {
        SCOPED_TRACE(meeting.Name);
        LevelView level = View(BesideAMove(meeting.Board));
        level.MaxConcurrentButterflies = 1;
        // These two goals replace the level's own, and the meeting's goal comes third. The numbers
        // written at the end of each board are in this order.
        level.Goals = {{GoalType::Butterfly, 9}, {GoalType::Falling, 9}};
        if (meeting.Goal)
            level.Goals.push_back({*meeting.Goal, 1});
        Begin(level);
        Engine::RunFor(0.6);
        // The number of points decides: none plays the move that BesideAMove has added, two are a
        // swap from the first to the second, and one is a tap.
        if (meeting.Move.empty())
            MoveBeside();
        else if (meeting.Move.size() == 2)
            Game().TryMoveTileInDirection(*Game().Board().Grid.At(meeting.Move[0]),
                                          meeting.Move[1] - meeting.Move[0]);
        else
            for (int tap = 0; tap < 2; ++tap)
                Game().SelectTile(*Game().Board().Grid.At(meeting.Move[0]));
        Settle();
        // Runs of five blank cells are cut out to keep the text short: "G R _ _ _ _ _" becomes "G
        // R".
        text += std::string("== ") + meeting.Name + "\n" + Replace(Show(Game().Board()), " _ _ _ _ _", "");
        for (const Goal& goal : Game().Board().Goals)
            text += Format(", {0}", goal.Collected);
        text += "\n";
    }
    CompareWithKept("games", text);
}

// What comes out of a bag that is in a line, and how many coloured boxes the level wants then.
TEST_F(PlayedGamesTest, EachThingOutOfABag) {
    std::string text;
    // Runs up to Count, so a new type that is added before it is played here, too, and changes the
    // kept text.
    for (int type = 0; type < int(MysteryBagType::Count); ++type) {
        SCOPED_TRACE(type);
        LevelView level = View(BesideAMove("_ R _ / R P MysteryBag_Red / G B O / W O Box_Blue_1"));
        // With a single entry in the settings, the bag has nothing else to choose from.
        level.MysteryBagSettings = {{MysteryBagType(type), 1}};
        // The boxes must be the first goal, as the text below reads Goals[0].Needed.
        level.Goals = {{GoalType::ColorBox, 1}, {GoalType::Falling, 9}};
        Begin(level);
        Engine::RunFor(0.6);
        // The P at (1, 2) changes places with the R above it at (1, 3). That makes R R
        // MysteryBag_Red in the row y = 2, and the bag is in a line.
        Game().TryMoveTileInDirection(*Game().Board().Grid.At(1, 2), {0, 1});
        Settle();
        text += Format("{0}: {1}, {2}\n", NameOf(MysteryBagType(type)),
                       Replace(Show(Game().Board()), " _ _ _ _ _", ""), Game().Board().Goals[0].Needed);
    }
    CompareWithKept("games", text);
}

// What each tool leaves of each piece, and what is told of it. The rake goes along its row and its column.
TEST_F(PlayedGamesTest, EachToolOnEachPiece) {
    // The three lists are read with the same index, so the second and third must be at least as
    // long as the first.
    const std::vector<std::string> first = EachPiece(0), second = EachPiece(1), third = EachPiece(2);
    std::string text;
    for (std::size_t i = 0; i < first.size(); ++i) {
        SCOPED_TRACE(first[i]);
        // The pieces lie on a diagonal, each for one tool: the first at (0, 2) for the shears, the
        // second at (1, 1) for the rake, the third at (2, 0) for the glove, which swaps it with
        // Green at (3, 0). The rake's row y = 1 and column x = 1 hold neither of the other two.
        LevelView level =
            View(BesideAMove(Format("{0} _ _ _ / _ {1} _ _ / _ _ {2} Green", first[i], second[i], third[i])));
        level.MysteryBagSettings = {{MysteryBagType::Rock, 1}};
        level.BoomBoxColors = {BlockColor::Red};
        level.Goals = {{GoalType::Falling, 9}};
        Begin(level);
        auto use = [](int tool, const std::vector<Point>& cells) {
            Game().Tools->SelectPowerUp(tool);
            for (Point cell : cells)
                Game().SelectTile(*Game().Board().Grid.At(cell));
            Engine::RunFor(0.1);
            // A tool that has been used is no longer selected. This must be read before the next
            // line puts the tool back, or each one would seem used. Putting it back keeps a
            // refused tool from staying in hand for the next use.
            const bool isUsed = Game().Tools->SelectedPowerup == Tools::None;
            Game().Tools->SelectPowerUp(Tools::None);
            Settle();
            return isUsed ? ThingsAt(Game().Board(), cells.front()) : "-";
        };
        // Each tool has its own statement, which fixes the order in which they are used on the
        // same board.
        text += first[i] + ": shears " + use(Tools::Shears, {{0, 2}});
        text += ", rake " + use(Tools::Rake, {{1, 1}});
        text += ", glove " + use(Tools::Glove, {{2, 0}, {3, 0}});
        text += "; " + Report();
    }
    CompareWithKept("games", text);
}

// Pieces come out beside the column that they have left, and slide back into it.
TEST_F(PlayedGamesTest, NobodyWaitsForEverAtAWormhole) {
    struct Case {
        const char* Name;
        // Holes are the cells that are taken out of the level, and Way leads from its first point
        // to its second. In the second case column 5 loses y = 5 to 7, and the way leads from its
        // lower end at (5, 0) to (4, 7).
        std::vector<Point> Holes;
        WormHole Way;
    };
    for (const Case& c :
         {Case{"to the top, beside a hole", {{5, 5}}, {{5, 3}, {4, 7}}},
          {"from the lower end of a short column", {{5, 5}, {5, 6}, {5, 7}}, {{5, 0}, {4, 7}}},
          {"up to a gap", {{4, 5}, {4, 6}, {4, 7}}, {{5, 0}, {4, 4}}}}) {
        SCOPED_TRACE(c.Name);
        LevelView level = AnyLevel(1, {"bonus"});
        for (TileLayout& cell : level.Layout)
            if (Contains(c.Holes, cell.Location))
                cell.Layouts = {"None"};
        level.WormHoles = {c.Way};
        level.AmountOfMoves = 99;
        level.Goals = {{GoalType::Booster_4, 99}};
        Begin(level);
        // The test lies in the Settle of each MakeMove: if pieces went round for ever, the board
        // would not come to rest within the limit. What the moves return is not needed.
        for (int turn = 0; turn < 8; ++turn)
            MakeMove();
    }
}

TEST_F(PlayedGamesTest, WaterAndShufflesTakeBubblesAlong) {
    LevelView level =
        View(BesideAMove("R G B / Water+Lily_Pad+R+Bubble Water+Lily_Pad+G+Chain_1 Water / G B R"));
    // The stream runs through the middle row, from (0, 1) to (2, 1), where the water lies.
    level.Streams = {{{{0, 1}, {1, 1}, {2, 1}}}};
    level.Goals = {{GoalType::Bubble, 1}};
    Begin(level);
    Engine::RunFor(0.6);
    std::string text;
    MoveBeside();
    Settle();
    text += Show(Game().Board()) + "\n";

    // Nothing of this board goes into the text; only the checks in Settle count.
    level = View(BesideAMove("R G B / Water+Lily_Pad+R+Bubble+FlyTrap_2 Water Water / G B R"));
    level.Streams = {{{{0, 1}, {1, 1}, {2, 1}}}};
    level.Goals = {{GoalType::Bubble, 1}};
    Begin(level);
    Engine::RunFor(0.6);
    MoveBeside();
    Settle(); // the trap lies over both

    // No spare move is added here, since the board is shuffled instead of played. The goal asks
    // for six bubbles, as many as lie on the board.
    level = View("R+Bubble G+Bubble B+Bubble R+Bubble / G B R G / R+Bubble R G+Bubble B / B G B G");
    level.Goals = {{GoalType::Bubble, 6}};
    Begin(level);
    Engine::RunFor(0.6);
    ShuffleService::ShuffleForPlayer(Game());
    Settle();
    text += Show(Game().Board()) + "\n";
    CompareWithKept("games", text);
}
