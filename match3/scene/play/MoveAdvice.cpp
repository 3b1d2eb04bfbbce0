#include "match3/scene/play/MoveAdvice.h"

#include "base/Contains.h"
#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/model/GridCopy.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/MoveRanking.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Tools.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/HintService.h"
#include "match3/scene/play/moves/MoveService.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Workers.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

bool MoveAdvice::AutoPlay = false;
int MoveAdvice::BestMoves = 100;

MoveAdvice::MoveAdvice(Match3Game& game) : game(game) {}
MoveAdvice::~MoveAdvice() = default;

void MoveAdvice::FindPossibleMatches() { PossibleMatches = GetAllPossibleMatchesInGrid(game.Board()); }

// A piece that was still being made, or on its way back, has barred moves that are free by now.
void MoveAdvice::LookAgain(float secondsAtRest) {
    if (int(secondsAtRest) == int(secondsAtRest - Time::Frame()) || activeHint)
        return;
    FindPossibleMatches();
    if (rankedMoves && rankedMoves->empty())
        CalculateAutoMove();
}

// --- Hints ---

void MoveAdvice::ShowHintIfDue(float secondsAtRest) {
    if (secondsAtRest <= 5.5f || activeHint || game.Lessons.Busy() || game.AllGoalsCompleted())
        return;
    if (PossibleMatches.size() == 1) {
        const ScoreMove& only = PossibleMatches.front();
        if (only.Matches.size() == 1 && only.Matches[0].MatchType == MatchType::Booster &&
            only.TileFrom == only.TileTo && only.TileTo->HasBlock())
            OnlyDoubleTapLeft(only);
    }
    if (!activeHint)
        ShowHint();
}

void MoveAdvice::ShowHint() {
    if (game.MovesLeft() == 0 || game.AllGoalsCompleted())
        return; // a tool was put back because the level is over
    if (const ScoreMove* best = HintService::GetHintMatch(PossibleMatches))
        SetActiveHint(*best);
}

void MoveAdvice::SetActiveHint(const ScoreMove& hint) {
    if (AutoPlay || game.Tools->SelectedPowerup != Tools::None)
        return;
    auto shown = std::make_unique<ScoreMove>(hint);
    DeactivateActiveHint();
    activeHint = std::move(shown);
    hintedBlocks = HintService::ActiveHintEffect(*activeHint);
}

void MoveAdvice::DeactivateActiveHint() {
    if (!activeHint)
        return;
    activeHint = nullptr;
    HintService::DeactivateHintEffect(std::exchange(hintedBlocks, {}));
}

void MoveAdvice::OnBlockGone(const Block& block) {
    if (!activeHint || !Contains(activeHint->GetHintBlocks(), &block))
        return;
    DeactivateActiveHint();
    FindPossibleMatches();
}

// --- Ranking ---

void MoveAdvice::Rank(std::function<RankingResult(const std::atomic<bool>& stop)> work) {
    if (Engine::Options().Headless) { // there is nobody to wait, and a seed gives the same game each time
        static const std::atomic<bool> never = false;
        if (RankingResult result = work(never))
            result();
        return;
    }
    std::erase_if(workers, [](const std::unique_ptr<Worker>& worker) { return !worker->Running(); });
    Ref<const Tracked> owner = game;
    workers.push_back(
        std::make_unique<Worker>([work = std::move(work), owner](const std::atomic<bool>& stop) {
            RankingResult result = work(stop);
            if (result && !stop)
                Post(owner, std::move(result));
        }));
}

void MoveAdvice::CalculateAutoMove() {
    if (!AutoPlay)
        return;
    std::shared_ptr<LevelInternal> copy = GetGridCopy(game.Board());
    Rank([this, copy](const std::atomic<bool>& stop) -> RankingResult {
        auto moves =
            std::make_shared<const std::vector<ScoreMove>>(GetPossibleMovesAndCalculateScore(*copy, stop));
        return [this, copy, moves] {
            if (game.Board().Attempt == copy->Attempt)
                rankedMoves = moves;
        };
    });
}

void MoveAdvice::PlayAutoMove(float secondsAtRest) {
    constexpr float look = 0.2f; // like a person; what is due comes to the board meanwhile
    if (!AutoPlay || !rankedMoves || rankedMoves->empty() || secondsAtRest < look ||
        game.TimeSinceLastMove < 0.5f || !game.CanHaveInput())
        return;
    // A person couldn't move now either. But the testers' menu may stay open and watch.
    bool isAsked = GameTutorials::Instance && GameTutorials::Instance->TutorialButton();
    if (game.Lessons.Busy() || isAsked || IsInputBlocked() || Dialogs::AnyOpen())
        return;
    const int others = int(rankedMoves->size()) - 1;
    bool isBest = BestMoves >= 100 || others == 0 || EngineRandom::Below(100) < BestMoves;
    const ScoreMove& move = (*rankedMoves)[isBest ? 0 : 1 + EngineRandom::Below(others)];
    TileInternal *from = game.Board().Grid.At(move.TileFrom->Location),
                 *to = game.Board().Grid.At(move.TileTo->Location);
    if (from && to)
        MoveService::AttemptToMakeMove(game, *from, *to);
    rankedMoves = nullptr;
    if (game.Turn->IsPlayers())
        CalculateAutoMove(); // the board was another one by then
}

void MoveAdvice::RankPlayerMove(const TileInternal& to, const TileInternal& from) {
    std::shared_ptr<LevelInternal> copy = GetGridCopy(game.Board());
    std::shared_ptr<const std::vector<ScoreMove>> ranked = std::exchange(rankedMoves, nullptr);
    Rank([copy, ranked, to = to.Location, from = from.Location,
          stats = Match3GameData::Stats](const std::atomic<bool>& stop) -> RankingResult {
        std::optional<PlayerMoveRank> rank = CalculateMoveScoreAndRank(*copy, to, from, ranked.get(), stop);
        if (!rank)
            return {};
        return [stats, rank = *rank] { stats->Ranks.Add(rank); };
    });
}

}
