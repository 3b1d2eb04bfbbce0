/*
 * Plays the same randomly chosen moves on the visible board and in a BotGame that has no picture,
 * then compares the boards as text, with the goals collected and the moves left. Levels pass
 * through WithoutChance first, so that random arrivals do not tell the two apart. The BotGame is
 * built anew from the visible board before each move, so one difference does not run on into the
 * next move. Moves whose end hangs on time or chance are played too, but their results are not
 * compared.
 */
#include "tests/match3/model/AnyLevel.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "base/Text.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/BotGame.h"
#include "match3/model/Creatures.h"
#include "match3/model/GridCopy.h"
#include "match3/model/GridUpdate.h"
#include "match3/model/Growth.h"
#include "match3/model/LevelWriter.h"
#include "match3/model/MoveExecution.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/Streams.h"
#include "match3/scene/play/BoardCheck.h"
#include "match3/scene/play/Turn.h"

#include <random>

using namespace ORVO;
using namespace ORVO::Match3;

namespace {

// Nothing new comes to the board, nothing wanders, and nobody wins or loses.
LevelView WithoutChance(LevelView level) {
    for (TileLayout& cell : level.Layout)
        std::erase_if(cell.Layouts, [](const std::string& word) {
            return word.ends_with("Entry") || word == "Bunny" || word.starts_with("Growing") ||
                   word.starts_with("Firework") || word.starts_with("MysteryBag");
        });
    level.Tutorial.reset();
    level.GardenHoses.clear();
    std::erase_if(level.Goals, [](const Goal& goal) { return goal.GoalType == GoalType::GardenHose; });
    level.ColorBoosterNeeded = 0;
    // Neither wins nor runs out: a test here makes six moves at most, and the added goal of 1000
    // stays open even when the level's own goals are met.
    level.AmountOfMoves = 99;
    level.Goals.push_back({GoalType::Booster_4, 1000});
    return level;
}

// Puts all that is compared into one string, so that a failure prints both sides in full. With 98
// moves left and 2 collected for a goal of type 4 it gives "98 moves, goals 4:2, " and then the
// board.
std::string Tell(const LevelInternal& level, int moves) {
    std::string goals;
    for (const Goal& goal : level.Goals)
        goals += Format(" {0}:{1}", int(goal.GoalType), goal.Collected);
    return Format("{0} moves, goals{1}, {2}", moves, goals, Show(level));
}

int CountOf(const std::string& board, std::string_view word) {
    int count = 0;
    // Finds the word inside longer ones too, so "Booster_" counts boosters of whatever number.
    for (size_t at = board.find(word); at != std::string::npos; at = board.find(word, at + 1))
        ++count;
    return count;
}

// These leave the board, or come to it, in their own time; meanwhile others slide past.
bool TookTime(const std::string& before, const std::string& after) {
    for (const char* word :
         {"Mushroom", "Lawn_Mower", "HoneyJar", "Falling", "TableCloth", "Boom_Box", "Lock_"}) // a key flies
        if (CountOf(after, word) < CountOf(before, word))
            return true;
    // The words above tell when they become fewer, boosters when they become more.
    return CountOf(after, "Booster_") > CountOf(before, "Booster_");
}

// A blast spreads, or the pieces that come down make lines: who is first decides what follows. Or something
// grows.
bool IsDecidedByTimeOrChance(const LevelInternal& board, Point from, Point to) {
    // The move is tried on a copy, so the visible board stays as it is. The two points must make a
    // valid move, because the result is used below without asking whether there is one.
    std::shared_ptr<LevelInternal> copy = GetGridCopy(board);
    std::optional<ScoreMove> move = GetMatchesMadeByMove(copy->Grid.At(from), copy->Grid.At(to), *copy);
    for (ScoreMatch& match : move->Matches) {
        SetAffectedFields(*move, match);
        if (match.MatchType != MatchType::Swap)
            return true;
    }
    if (GrowHoneyIfNoneWasRemoved(*move, true) || !GrowIvyIfNoneWasRemoved(*move, true).empty())
        return true; // chance says where to
    ExecuteMove(*move, true);
    // The loop ends because each call of GetDroppingItems also moves the copy on, until nothing is
    // left to drop. Lines are looked for after every such step and once more at rest.
    auto makesLines = [&] {
        while (GetDroppingItems(*copy).Count() > 0)
            if (!GetAllMatchesInGrid(*copy).empty()) // perhaps only for a moment
                return true;
        return !GetAllMatchesInGrid(*copy).empty();
    };
    if (makesLines())
        return true;
    // Streams come after the first drop and butterflies after the streams. Each may bring equal
    // pieces together or open a gap, so the drop and the search for lines are repeated after each.
    if (!copy->Settings->Streams.empty())
        MoveStreams(*copy);
    if (makesLines())
        return true;
    MoveButterflies(*copy);
    return makesLines();
}

// The same moves on the visible board and on one without a picture.
void PlayOnBoth(const std::string& name, int seed, int mostMoves) {
    std::mt19937 chance{unsigned(seed)};
    Match3Game& game = *Match3Game::Instance;
    game.SettleAgain(); // some cells have just been emptied
    game.UpdateGrid();
    auto isAtRest = [&] { // a mower may set off a booster when the turn is over
        return game.Turn->IsPlayers() && !game.IsAtWork() && AllItemsNotLocked(game.Board().Grid);
    };
    EXPECT_TRUE(Engine::RunUntil(isAtRest, 40)) << name;
    for (int made = 0; made < mostMoves; ++made) {
        // Asked anew each time, since the last move has changed the board. A board without moves
        // ends the test early, and that is no failure.
        std::vector<ScoreMove> moves = GetAllPossibleMatchesInGrid(game.Board());
        if (moves.empty())
            return;
        const ScoreMove& move = moves[chance() % moves.size()];
        // Copied before anything moves, because the tiles' own locations may change with the move.
        Point from = move.TileFrom->Location, to = move.TileTo->Location;
        std::string before = Show(game.Board());
        SharedRandom random(seed);
        BotGame rules(WriteLevel(game.Board()), random);
        // Colours of boom boxes and what the cloths have collected are set by hand, so that both
        // games start alike. Boxes are paired by their cell and cloths by their index, so both
        // boards must hold them at the same places.
        for (TileInternal& tile : rules.Level().Grid)
            if (tile.BoomBox)
                tile.BoomBox->Colors = game.Board().Grid.At(tile.Location)->BoomBox->Colors;
        for (size_t i = 0; i < rules.Level().TableCloths.size(); ++i)
            rules.Level().TableCloths[i]->Collected = game.Board().TableCloths[i]->Collected;
        // Has to be asked before the move, while the visible board still shows the position in
        // question.
        bool isOpen = IsDecidedByTimeOrChance(game.Board(), from, to);
        ASSERT_TRUE(rules.MakeMove(from, to)) << name;
        Engine::RunFor(0.6);
        // A move from a cell to itself is made by selecting its tile twice. Any other is given as
        // a direction: from (2, 1) to (2, 2) it is (0, 1).
        if (from == to) {
            game.SelectTile(*game.Board().Grid.At(from));
            game.SelectTile(*game.Board().Grid.At(from));
        } else
            game.TryMoveTileInDirection(*game.Board().Grid.At(from), to - from);
        // A shuffle may begin and end during the wait, so it is looked for at every check and
        // remembered.
        bool shuffled = false;
        bool rests = Engine::RunUntil(
            [&] {
                shuffled |= game.Shuffling.Busy();
                return isAtRest();
            },
            40);
        std::string told =
            Format("{0}, move {1} {2} {3} {4} on\n{5}", name, from.X, from.Y, to.X, to.Y, before);
        // Further moves would start from a board still in motion, so the rest of them is given up.
        if (!rests) {
            ADD_FAILURE() << told << "\n" << Show(game.Board());
            return;
        }
        // Counts for every move that came to rest, even for those left out of the comparison
        // below.
        for (const std::string& difference : FindBoardDifferences(game))
            ADD_FAILURE() << difference << " " << told;
        std::string shown = Tell(game.Board(), game.MovesLeft()),
                    expected = Tell(rules.Level(), rules.MovesLeft());
        if (isOpen || shuffled || TookTime(before, expected) || TookTime(before, shown))
            continue;
        if (shown != expected)
            ADD_FAILURE() << told << "\nrules " << expected << "\nshown " << shown;
    }
}

}

using RulesTest = BoardTest;

TEST_F(RulesTest, AnyBoardEndsAsTheRulesSay) {
    std::vector<int> seeds = Seeds(10);
    seeds.push_back(420); // there a shuffle makes room for a drop
    for (int seed : seeds) {
        // One seed makes the level and also picks its moves, so a failure can be played again from
        // the seed in its message.
        Play(WithoutChance(AnyLevel(seed)));
        PlayOnBoth("seed " + ToText(seed), seed, 6);
    }
}

// There is only one move on each.
TEST_F(RulesTest, EverybodyWaitsForTheirTurn) {
    for (const auto& [name, board] : {
             std::pair{"a line comes before the bubble that could rise from it",
                       "_ R _ _ P / R Bubble+R P P W"},
             std::pair{"what a trap has held falls with the others",
                       "_ _ B / . O W / O R G / O FlyTrap_1+G P"},
         }) {
        Play(WithoutChance(View(board)));
        PlayOnBoth(name, 1, 1);
    }
}

TEST_F(RulesTest, LevelsEndAsTheRulesSay) {
    for (const auto& [name, level] : OwnLevels())
        for (int seed : Seeds(1)) {
            Play(WithoutChance(level));
            PlayOnBoth(name, seed, 3);
        }
}
