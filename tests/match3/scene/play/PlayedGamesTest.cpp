#include "tests/KeptText.h"
#include "tests/match3/model/AnyLevel.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "base/Json.h"
#include "base/ReadFile.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/MoveFinding.h"
#include "match3/scene/play/Turn.h"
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
    static bool IsAtRest() {
        return Game().Turn->IsPlayers() && !Game().IsAtWork() && AllItemsNotLocked(Game().Board().Grid);
    }

    void Begin(LevelView level) {
        level.RandomSeed = ++seed;
        EngineRandom::Seed(1); // whatever has been played before
        Play(level);
    }

    std::string MakeMove() {
        Engine::RunFor(0.6); // a player looks first
        std::vector<ScoreMove> moves = GetAllPossibleMatchesInGrid(Game().Board());
        if (moves.empty())
            return "no move";
        for (const ScoreMove& move : moves)
            hinted += int(move.GetHintBlocks().size());
        const ScoreMove* chosen = &moves[moves.size() / 2];
        for (const ScoreMove& move : moves)
            if (move.Matches.front().MatchType != MatchType::Swap)
                chosen = &move;
        TileInternal &from = *chosen->TileFrom, &to = *chosen->TileTo;
        if (&from == &to) {
            Game().SelectTile(from);
            Game().SelectTile(from);
        } else
            Game().TryMoveTileInDirection(from, to.Location - from.Location);
        EXPECT_TRUE(Engine::RunUntil(IsAtRest, 40)) << Show(Game().Board());
        return Show({&from, &to});
    }

    // All that the backend will hear of the game, how good the moves were, too.
    static std::string Report() {
        std::string told = "report:";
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
    int seed = 0, hinted = 0;
};

TEST_F(PlayedGamesTest, EachPieceInPlay) {
    std::set<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator("assets/levels/elements"))
        files.insert(entry.path());
    std::string text;
    for (const auto& file : files) {
        Begin(FromJson<LevelView>(Json::ParseOrThrow(ReadFile(file))));
        BoardNews news(Game().Board());
        text += "== " + file.stem().string() + "  " + news.Tell(Game().Board()) + "\n";
        for (int turn = 0; turn < 4 && !Game().AllGoalsCompleted(); ++turn) {
            std::string move = MakeMove();
            text += move + ": " + news.Tell(Game().Board()) + "\n";
        }
        text += Report();
    }
    CompareWithKept("games", text);
}

TEST_F(PlayedGamesTest, SeveralPiecesTogether) {
    std::string text;
    for (int seed = 0; seed < 32; ++seed) {
        LevelView level = AnyLevel(seed);
        level.AmountOfMoves = 99;
        level.Goals.push_back({GoalType::Booster_4, 99}); // nobody wins
        Begin(level);
        for (int turn = 0; turn < 6; ++turn)
            MakeMove();
        text += ToText(seed) + "  " + BoardNews(Game().Board()).Tell(Game().Board()) + Hints() + "\n";
    }
    CompareWithKept("games", text);
}
