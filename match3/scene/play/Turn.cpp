#include "match3/scene/play/Turn.h"

#include "match3/model/BoardQueries.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/Shuffling.h"
#include "match3/scene/pieces/tiles/GrowingTile.h"
#include "match3/scene/play/BoardCheck.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/StartBoosters.h"
#include "match3/scene/play/moves/CreatureService.h"
#include "match3/scene/play/moves/MatchService.h"
#include "match3/scene/play/moves/ShuffleService.h"
#include "match3/scene/play/moves/StreamService.h"

namespace ORVO::Match3 {

bool Turn::IsPlayers() const {
    return IsOver() && game.LevelStarted && game.Visit->Leaving == LevelVisit::PlaysOn;
}

void Turn::BeginMove() {
    SettleAgain();
    waterHasMoved = butterfliesHaveMoved = bunniesHaveMoved = false;
    LevelInternal& board = game.Board();
    board.SpawnableObjectsInTurn = {{BlockType::FallingObject, 1},
                                    {BlockType::Key, 2},
                                    {BlockType::MysteryBag, 2},
                                    {BlockType::Firework, 2}};
    board.PotentialSpawnableObjectsInTurn = board.SpawnableObjectsInTurn;
}

void Turn::BeginWork() {
    isMove = false;
    step = Step::Lines;
}

void Turn::SettleAgain() {
    isMove = true;
    step = Step::Lines;
}

void Turn::GoOn(bool growersFindNoRoom) {
    auto rests = [&] { return !game.IsMoving() && (growersFindNoRoom || !game.TriggeredGrowers.Busy()); };
    // Often all of it happens in one frame.
    if (step == Step::Lines && rests())
        LookForLines();
    if (step == Step::Moves && rests() && AllItemsNotLocked(game.Board().Grid))
        LookForMoves();
    if (step == Step::Others && rests())
        LetOthersMove();
}

void Turn::LookForLines() {
    if (game.Shuffling.Busy())
        return; // its end looks again
    isMove |= IsOver();
    step = MatchService::PlayStandingMatches(game) ? Step::Lines : Step::Moves;
}

void Turn::LookForMoves() {
    // A piece that was just swapped there and back wasn't part of the line that the last one to land made.
    LookForLines();
    if (step == Step::Lines)
        return;
    // A mower that is still being filled will clear its row: asked again in the next frame.
    if (game.Collecting.Busy() && GetAllPossibleMatchesInGrid(game.Board()).empty())
        return;
    std::optional<ShuffledTiles> shuffled = ShuffleGridIfNeeded(game.Board());
    isStuck = !shuffled;
    step = Step::Others;
    if (!shuffled || shuffled->Empty())
        return;
    step = Step::Lines; // that it may have made
    game.Start(ShuffleService::ShowShuffle(game, std::move(*shuffled)));
}

void Turn::LetOthersMove() {
    game.UpdateGrid(); // one drop can make room for another
    if (game.DroppingItems.Count() > 0)
        return;
    if (!game.LevelStarted) { // nobody has made a move
        step = Step::Over;
        return;
    }
    if (!std::exchange(waterHasMoved, true) && !game.Board().Settings->Streams.empty()) {
        step = Step::Drift;
        return StreamService::MoveStreams(game);
    }
    if (!std::exchange(butterfliesHaveMoved, true)) {
        if (CreatureService::MoveButterflies(game))
            step = Step::Drift;
        return;
    }
    if (!std::exchange(bunniesHaveMoved, true))
        return CreatureService::MoveBunnies(game);
    GiveBack();
}

void Turn::GiveBack() {
    step = Step::Over;
    // Those that find no room for their blocks must not keep the player waiting.
    for (const Ref<GrowingTile>& grower : game.ActivatedGrowers)
        grower->ReleaseInput();
    // Somebody who plays along may just have swapped two that don't match.
    if (MoveAdvice::AutoPlay && game.TimeSinceLastMove > 0.5f)
        ReportBoardDifferences();

    if (game.Boosters->AreDue() && !game.Lessons.Busy())
        game.Boosters->SpawnBoostersAfterTutorial();
    if (!game.AllGoalsCompleted() && game.MovesLeft() > 0)
        game.Advice->CalculateAutoMove();
    game.TurnEnded();
}

}
