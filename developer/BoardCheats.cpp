/*
 * Carries out the developers' cheats on the running match. The functions get the match through one
 * helper, and most do nothing if it returns null. Earlier boards are kept in a short list:
 * KeepBoards hooks itself onto the events of each new match, which add a board when a move is
 * tried and remove it when the move is refused, and GoToPreviousGridState hands one of them back
 * to the match. ShowTileColours paints the state of the model over the tiles for a look at what
 * the rules think.
 */
#include "developer/BoardCheats.h"

#include "kit/SceneChange.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/GridCopy.h"
#include "match3/model/LevelWriter.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/MoveRanking.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Tools.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/ShuffleService.h"
#include "platform/Engine.h"
#include "player/LevelRecords.h"
#include "session/Match3GameData.h"
#include "session/Player.h"

#include <cmath>
#include <deque>

namespace ORVO::BoardCheats {

using namespace Match3;

namespace {

// The latest board is at the front, and there are at most KeptBoards of them.
std::deque<std::shared_ptr<PreviousGridState>> earlier;
// Set when a board is handed back and read when BoardPutBack reports it. With 1, the two front
// entries go, and what was "3 Back" becomes "1 Back".
int putBack = 0; // which of them
// The match whose events are hooked already, so that calling KeepBoards on each frame doesn't hook
// them twice.
Ref<Match3Game> followed;

// A match without its Level isn't running yet and counts as none, so callers may use the level
// without asking.
Match3Game* Running() {
    Match3Game* game = Match3Game::Instance.Get();
    return game && game->Level ? game : nullptr;
}

TileInternal* TileUnderPointer(Match3Game& game) {
    Vec3 place = game.MainCamera->ScreenToWorld(Input::PointerPosition(), 0);
    // Floor and not a plain cast, which rounds towards zero: a pointer at -0.3 would then hit
    // column 0 instead of -1, beside the board.
    return game.Board().Grid.At(Point{int(std::floor(place.X)), int(std::floor(place.Y))});
}

Color ColourOf(const BlockInternal* block) {
    if (!block)
        return {1, 1, 1, 1};
    if (block->IsChestnut())
        return {0, 0, 0, 1};
    if (!block->IsColorBlock() || !block->Color)
        return {1, 1, 1, 1};
    switch (*block->Color) {
    case BlockColor::Purple: return {1, 0, 1, 1};
    case BlockColor::Blue: return {0, 0, 1, 1};
    // Grey, because white already means that there is no block or one without a colour.
    case BlockColor::White: return {0.5f, 0.5f, 0.5f, 1};
    case BlockColor::Red: return {1, 0, 0, 1};
    case BlockColor::Orange: return {1, 0.92f, 0.016f, 1};
    case BlockColor::Green: return {0, 1, 0, 1};
    default: return {1, 1, 1, 1};
    }
}

}

void AutoPlay() {
    MoveAdvice::AutoPlay = !MoveAdvice::AutoPlay;
    Match3Game* game = Running();
    if (!game || !MoveAdvice::AutoPlay || !game->Turn->IsPlayers())
        return;
    game->Advice->DeactivateActiveHint();
    game->Advice->CalculateAutoMove(); // by itself that begins when the board comes to rest
}

void AddMoves() {
    if (Match3Game* game = Running())
        game->Level->AmountOfMoves.AddRealAndDisplay(5);
}

void OneMove() {
    if (Match3Game* game = Running()) {
        game->Level->AmountOfMoves = DisplayInt(1);
        Log::Write("Set moves to 1!");
    }
}

void WinLevel() {
    Match3Game* game = Running();
    if (!game)
        return;
    // The goals and the flag are set first, so that the visit finds a level that is complete when
    // it is told of the win.
    for (Goal& goal : game->Board().Goals)
        goal.Collected = goal.Needed;
    game->Board().Attempt->AllGoalsCompleted = true;
    if (GameTutorials::Instance) // what the lesson waits for can't be done any more
        GameTutorials::Instance->CancelTutorial();
    game->Visit->WinLevel();
}

void Shuffle() {
    Match3Game* game = Running();
    if (game && game->Tools->CanShuffle())
        ShuffleService::ShuffleForPlayer(*game);
}

void MakeBestMoveHint() {
    Match3Game* game = Running();
    if (!game || !game->Turn->IsPlayers()) // what moves belongs to no match yet
        return;
    std::shared_ptr<LevelInternal> copy = GetGridCopy(game->Board());
    std::vector<ScoreMove> ranked = GetPossibleMovesAndCalculateScore(*copy, false);
    if (ranked.empty())
        return;
    // The ranking was made on a copy, so its tiles aren't those of the board. Only the locations
    // carry over, and the same move is looked up among the real matches. Either direction will do:
    // (3, 4) to (4, 4) is the same swap as (4, 4) to (3, 4).
    Point from = ranked.front().TileFrom->Location, to = ranked.front().TileTo->Location;
    for (const ScoreMove& move : GetAllPossibleMatchesInGrid(game->Board())) {
        Point a = move.TileFrom->Location, b = move.TileTo->Location;
        if ((a == from && b == to) || (a == to && b == from))
            return game->Advice->SetActiveHint(move);
    }
    Log::Error("HintMatch not found");
}

void PlayAgain() {
    // Asks for the match alone and not for its level, unlike the others.
    if (Match3Game::Instance)
        SceneChange::Instance->LoadScene("Match3", true);
}

void PlayAgainWithSeed(int change) {
    Match3Game* game = Running();
    if (!game)
        return;
    // A reference, so what is made here is stored with the player, where it outlasts the change of
    // scene. The board is written down only if no editor level is set. One that is there keeps its
    // definition and only its seed moves on, so two calls with 1 add up to 2.
    std::shared_ptr<LevelViewEditor>& level = Player::Instance.EditorLevel;
    if (!level)
        level = std::make_shared<LevelViewEditor>(LevelViewEditor{.id = game->Board().Settings->Id,
                                                                  .definition = WriteLevel(game->Board()),
                                                                  .place = Player::Instance.CurrentLevel});
    level->definition.RandomSeed += change;
    PlayAgain();
}

void PlaceUnderPointer(const BlockInternal& made) {
    Match3Game* game = Running();
    TileInternal* tile = game ? TileUnderPointer(*game) : nullptr;
    // Only where a block lies and no other is on its way to the tile, so that nothing falls onto
    // the new one.
    if (tile && !tile->HasBlock(true) && tile->HasBlock())
        game->BlockManager->Place(*tile, made);
}

// --- Earlier boards ---

void KeepBoards() {
    Match3Game* game = Running();
    if (!game || followed == game)
        return;
    followed = game;
    // Boards of the match before must not be put back into this one.
    earlier.clear();
    game->MoveTried.Add(*game, [game] {
        if (!game->Turn->IsPlayers())
            return; // there is no board to go back to while it moves
        // The statistics are copied, as the match goes on changing its own. Without the copy a
        // kept board would come back with the numbers of today.
        earlier.push_front(std::make_shared<PreviousGridState>(PreviousGridState{
            std::make_shared<Match3GameStats>(*Match3GameData::Stats), WriteLevel(game->Board())}));
        if (earlier.size() > KeptBoards)
            earlier.pop_back();
    });
    // A refused swap has changed nothing, so the board that was kept when it was tried goes again.
    // Otherwise "1 Back" would lead to the board as it is.
    game->MoveRefused.Add(*game, [game](Tile&, Tile&) {
        if (game->Turn->IsPlayers() && !earlier.empty())
            earlier.pop_front();
    });
    // The one that was put back has gone, and so have those after it.
    game->Tools->BoardPutBack.Add(*game,
                                  [] { earlier.erase(earlier.begin(), earlier.begin() + 1 + putBack); });
}

void GoToPreviousGridState(int index) {
    Match3Game* game = Running();
    // The index is remembered only once the checks have passed, since the handler of BoardPutBack
    // relies on it to know which entries to drop. Negative ones aren't asked about: callers count
    // from 0.
    if (game && index < int(earlier.size()) && !game->OnlyMove) // a lesson waits for a move on this board
        game->Tools->UndoMovePowerUp(earlier[std::size_t(putBack = index)]);
}

// --- Colours ---

void ShowTileColours(int mode) {
    static int shown = 0;
    Match3Game* game = Running();
    // After another mode, 0 runs through once to paint everything plain. From then on it returns
    // here and costs nothing, even if called on each frame.
    if (!game || (mode == 0 && shown == 0))
        return;
    shown = mode;
    constexpr Color plain{1, 1, 1, 1}, red{1, 0, 0, 1}, green{0, 1, 0, 1};
    for (const TileInternal& tile : game->Board().Grid) {
        Color colour = plain;
        if (mode == 1 || mode == 2)
            colour = ColourOf(tile.GetBlock(mode == 2));
        else if (mode == 3)
            colour = tile.HasBlock(true) ? red : green;
        else if (mode == 4)
            colour = tile.IsLocked() ? red : green;
        game->TileGrid->TileTilemap->SetColor(tile.Location.X, tile.Location.Y, colour);
        if (Block* block = ViewOf(tile).Block.Get();
            block && block->BlockSpriteRenderer && block->BlockInternal) {
            BlockState state = block->BlockInternal->BlockState;
            bool falls = state == BlockState::Falling || state == BlockState::AlmostThere;
            // Painted plain in the other modes too, or a block that was red while it fell would
            // stay so after a switch.
            block->BlockSpriteRenderer->Tint = mode == 3 && falls ? red : plain;
        }
    }
}

}
