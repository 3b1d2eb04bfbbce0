/*
 * Turns a pair of tiles into a played move. AttemptToMakeMove filters what isn't allowed, then
 * asks the rules what the pair would match; with matches MakeMove carries it out, without them the
 * pieces only glide there and back. Both animations run as routines that own the TileLock of the
 * two tiles until the glide is over. TimeSinceLastMove links one attempt to the next, since both
 * outcomes set it to zero and IsAllowed reads it.
 */
#include "match3/scene/play/moves/MoveService.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/MoveFinding.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/board/MoveSwapEffect.h"
#include "match3/scene/pieces/boosters/Booster.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/Growth.h"
#include "match3/scene/play/moves/MatchService.h"
#include "session/Match3GameData.h"
#include "session/Player.h"

namespace ORVO::Match3 {

namespace {

// A tile without a block can pass, so a piece may be swapped into an empty place.
bool IsStill(const TileInternal& tile) {
    return !tile.HasBlock(true) && (!tile.HasBlock() || tile.IsMoveable());
}

bool IsAllowed(const Match3Game& game, const TileInternal& from, const TileInternal& to) {
    if (game.TimeSinceLastMove < 0.5f || !game.Allows(from, to))
        return false;
    // A double tap is decided here alone, so the tests for locks, neighbours, blockers and walls
    // apply to swaps only.
    if (&from == &to)
        return from.IsMoveable() && from.GetBlock()->IsBooster();
    return !from.IsLocked() && !to.IsLocked() && IsStill(from) && IsStill(to) &&
           AreNeighbouringTiles(from, to) && from.CanHoldBlock() && to.CanHoldBlock() &&
           !from.HasBlockers() && !to.HasBlockers() && !WallsBlockingMove(from, to);
}

// What the one tile holds goes to the place of the other.
void Glide(Tile& tile, const Tile& to, Ease ease) {
    // A tile that shows nothing has no content, and then nothing glides.
    if (SceneObject* content = tile.Content())
        tile.Glide(MoveTo(*content, to.Object().Position(), SwapTime).With(ease));
}

// Runs after SwapContents, so each tile already owns the piece that still stands on the other one.
// Gliding each tile's content to its own place therefore shows the exchange.
Routine PlayValidSwap(Match3Game& game, Ref<Tile> from, Ref<Tile> to, TileLock lock) {
    game.MoveSwapEffect->PlaySwapEffect(*from, *to);
    Glide(*from, *from, Ease::OutSine);
    Glide(*to, *to, Ease::OutSine);
    co_await Seconds(SwapTime);
    lock.Release();
}

// There, and back again.
Routine PlayInvalidSwap(Match3Game& game, Ref<Tile> from, Ref<Tile> to, TileLock lock) {
    // Here the contents were never exchanged: each piece glides to the other tile and then home,
    // 0.2 + 0.2 = 0.4 seconds in all, with the lock held throughout.
    game.MoveSwapEffect->PlaySwapEffect(*from, *to);
    Glide(*from, *to, Ease::InOutSine);
    Glide(*to, *from, Ease::InOutSine);
    co_await Seconds(SwapTime);
    AudioManager::Play("board/refuse");
    Glide(*from, *from, Ease::InOutSine);
    Glide(*to, *to, Ease::InOutSine);
    co_await Seconds(SwapTime);
    // Released first, so that UpdateGrid finds both tiles free of this lock.
    lock.Release();
    game.UpdateGrid();
}

// The affected fields are filled in first, because the locks, the growth and the matches are all
// handed the same move afterwards.
void MakeMove(Match3Game& game, std::shared_ptr<ScoreMove> move, TileInternal& from, TileInternal& to) {
    for (ScoreMatch& match : move->Matches)
        SetAffectedFields(*move, match);
    MatchService::RewindComboSound();
    game.Visit->StartLevel();
    game.Advice->RankPlayerMove(to, from);
    MatchLocks locks = MatchService::LockMatches(*move);

    game.Turn->BeginMove();
    if (&from == &to)
        Player::Instance.BoosterDoubleTapLastLevel = Player::Instance.CurrentLevel;
    else {
        SwapContents(ViewOf(from), ViewOf(to)); // as the rules have done
        game.Start(PlayValidSwap(game, ViewOf(from), ViewOf(to), TileLock(game.Board(), {&from, &to})));
    }
    // What grows decides by the move before any of its hits has landed.
    game.Start(GrowHoney(game, move));
    GrowIvy(*move);
    CloseFlyTraps(*move);
    // Gives the pointer away, so whatever reads the move has to stand above this line.
    MatchService::MakeMatches(game, std::move(move), std::move(locks));

    // Reached by swaps and double taps alike, so setting off a booster costs a move too.
    game.Level->AmountOfMoves.ReduceValues(1);
    --game.Board().AmountOfMoves;
    ++Match3GameData::Stats->MovesMade;
    game.MoveMade();
}

}

bool MoveService::AttemptToMakeMove(Match3Game& game, TileInternal& from, TileInternal& to) {
    if (game.MovesLeft() <= 0)
        return false;
    if (!IsAllowed(game, from, to)) {
        game.ResetSelectedTile();
        return false;
    }
    game.MoveTried();
    if (&from != &to)
        game.Advice->DeactivateActiveHint();
    if (std::optional<ScoreMove> move = GetMatchesMadeByMove(&from, &to, game.Board()))
        MakeMove(game, std::make_shared<ScoreMove>(std::move(*move)), from, to);
    else {
        game.Start(PlayInvalidSwap(game, ViewOf(from), ViewOf(to), TileLock(game.Board(), {&from, &to})));
        game.MoveRefused(ViewOf(from), ViewOf(to));
    }
    // Also after a swap that made nothing: the wait of 0.5 in IsAllowed is longer than the 0.4
    // seconds such a swap is shown.
    game.TimeSinceLastMove = 0;
    game.ResetSelectedTile();
    return true;
}

}
