#include "base/Json.h"
#include "base/ReadFile.h"
#include "base/Text.h"
#include "match3/model/BotGame.h"
#include "match3/model/GridCopy.h"
#include "match3/model/Hits.h"
#include "match3/model/LevelWriter.h"
#include "match3/model/MoveRanking.h"
#include "match3/model/Shuffling.h"
#include "tests/KeptText.h"
#include "tests/match3/model/AnyLevel.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <map>
#include <set>

using namespace ORVO;
using namespace ORVO::Match3;

// Games without a picture, kept as text in games/: whatever a rule does otherwise shows in a line.
//
//     == Chains  RGBWP PG_?.  Red 0/20, 16 moves       a board
//     34-35 14.5 GoalScore 10, all 12: 98; hits Red 3  a move from column 3, row 4: its worth where it is
//                                                      tried out, and that of all 12; what it hits there
//       RGBWP PG_?.  Red 3/20, 15 moves  Chain_1 -34   what came of it, and what went and came where
namespace {

const std::atomic<bool> goOn = false;

std::string At(Point point) { return ToText(point.X) + ToText(point.Y); }

std::string NameOf(const ScoreHit& hit) {
    for (const BlockKind& kind : BlockKinds)
        if (hit.HitType == kind.Type)
            return std::string(hit.HitType == BlockType::ColorBlock ? NameOf(hit.Color) : kind.Word);
    for (const BlockerKind& kind : BlockerKinds)
        if (hit.HitType == kind.Type)
            return std::string(kind.Word);
    const char* const elements[] = {"BoomBox", "Bubble", "Rope", "Ivy", "Stone", "Grass", "Grower", "Hidden"};
    for (int element = 0; element < int(std::size(elements)); ++element)
        if (hit.HitType == HitElement(element))
            return elements[element];
    return "?";
}

std::string Show(double value) {
    long tenths = std::lround(value * 10);
    return Format(tenths % 10 ? "{0}.{1}" : "{0}", tenths / 10, std::abs(tenths % 10));
}

std::string Result(BotGame& game) {
    return Format("{0}, {1} points, {2} gifts", BoardNews(game.Level()).Tell(game.Level()),
                  game.Level().ColorBoosterPointsCollected, game.Level().Attempt->AutoMatches.load());
}

// All of the level that can be put back. Boxes begin anew with all their colours.
std::vector<std::string> Written(const LevelInternal& level) {
    LevelView view = WriteLevel(level);
    view.GameState = 0;
    for (TileLayout& cell : view.Layout)
        for (std::string& word : cell.Layouts)
            if (word.starts_with("Boom_Box"))
                word.resize(std::string("Boom_Box_0").size());
    return Split(ToJson(view).Dump(), '{');
}

class Game {
public:
    Game(const LevelView& view, int seed) : random(seed), game(view, random), news(game.Level()) {
        TellNews("");
    }

    // The best move, one that isn't, a sweet if there is one, the shears and a shuffle.
    void Play() {
        for (int turn = 0; turn < 3 && !game.IsWon(); ++turn) {
            std::shared_ptr<LevelInternal> copy = GetGridCopy(game.Level());
            EXPECT_EQ(Written(*copy), Written(game.Level()));
            std::vector<ScoreMove> moves = GetPossibleMovesAndCalculateScore(*copy, goOn);
            if (moves.empty())
                break;
            std::size_t chosen = turn == 0 ? 0 : moves.size() / 2;
            for (std::size_t i = 0; turn == 2 && i < moves.size(); ++i)
                if (moves[i].Matches.front().MatchType != MatchType::Swap)
                    chosen = i;
            Tell(moves[chosen], moves, *copy);
            game.MakeMove(moves[chosen].TileFrom->Location, moves[chosen].TileTo->Location);
            TellNews("");
        }
        TileInternal* target = nullptr;
        for (TileInternal& tile : game.Level().Grid)
            if (!target || tile.HasBlockers() || (tile.GetBlock() && !tile.GetBlock()->IsColorBlock()))
                target = &tile;
        TakeHit(*target, game.Level());
        TellNews("shears " + At(target->Location) + ": ");
        GetShuffledGrid(game.Level(), GetShuffleableTiles(game.Level()));
        TellNews("shuffled: ");
        game.PlayToTheEnd(goOn, 70);
        text += "  at the end: " + Result(game) + "\n";
    }

    std::string text;

private:
    void Tell(const ScoreMove& chosen, const std::vector<ScoreMove>& moves, const LevelInternal& copy) {
        double all = 0;
        for (const ScoreMove& move : moves)
            all += move.Score;
        text += Format("{0}-{1} {2}", At(chosen.TileFrom->Location), At(chosen.TileTo->Location),
                       ::Show(chosen.Score));
        for (const auto& [part, score] : chosen.ScoreLocations)
            if (score != 0)
                text += Format(" {0} {1}", part, ::Show(score));
        text += Format(", all {0}: {1}; hits", int(moves.size()), ::Show(all));
        std::map<std::string, int> hits;
        for (const ScoreHit& hit : chosen.HitObjects)
            ++hits[NameOf(hit)];
        for (const auto& [name, count] : hits)
            text += Format(" {0} {1}", name, count);
        if (!copy.HiddenObjects.empty())
            text += Format("; gnomes may be in {0}, are in {1}", int(copy.PossibleHiddenObjectTiles.size()),
                           int(copy.DefinitiveHiddenObjectLocations.size()));
        text += "\n";
    }

    void TellNews(const std::string& after) { text += "  " + after + news.Tell(game.Level()) + "\n"; }

    SharedRandom random;
    BotGame game;
    BoardNews news;
};

}

TEST(Games, EachPieceInPlay) {
    std::set<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator("assets/levels/elements"))
        files.insert(entry.path());
    std::string text;
    for (const auto& file : files) {
        Game game(FromJson<LevelView>(Json::ParseOrThrow(ReadFile(file))), 1);
        game.Play();
        text += "== " + file.stem().string() + "  " + game.text;
    }
    CompareWithKept("games", text);
}

// Whoever overlooks things now and then plays levels that chance has made. One slip, and they end otherwise.
TEST(Games, ToTheEnd) {
    std::string text;
    for (int seed = 0; seed < 80; ++seed) {
        SharedRandom random(seed);
        LevelView level = AnyLevel(seed);
        level.AutoMatchChance = seed % 3 * 15;
        level.ChestnutProbabilities = {{1, 20}, {3, 10}};
        BotGame game(level, random);
        double worth = 0;
        for (int turn = 0; turn < 40 && !game.IsWon() && game.MovesLeft() > 0; ++turn) {
            std::vector<ScoreMove> moves =
                GetPossibleMovesAndCalculateScore(*GetGridCopy(game.Level()), goOn);
            if (moves.empty())
                break;
            for (const ScoreMove& move : moves)
                worth += move.Score;
            const ScoreMove& move =
                moves[random.Draw(0, 3) ? 0 : std::size_t(random.Draw(0, int(moves.size())))];
            game.MakeMove(move.TileFrom->Location, move.TileTo->Location);
        }
        text += Format("{0}  {1}, all moves {2}\n", seed, Result(game), Show(worth));
        EXPECT_EQ(Written(TestBoard(WriteLevel(game.Level()))), Written(game.Level())) << seed;
    }
    CompareWithKept("games", text);
}
