/*
 * Plays out a won level: it waits until the board rests, sets off the boosters that are there,
 * turns the moves that are left into more of them and sets those off too. All this is one routine
 * that waits between its steps, and a skip stops it and pays the rest in one sum. The queue of
 * radii joins the moves that have taken off with the boosters that land. The end flag keeps
 * boosters that burst late from paying again. Levels before the first finale only wait a moment
 * and end.
 */
#include "match3/scene/play/EndGameSequenceService.h"

#include "base/Contains.h"
#include "kit/Lists.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Hits.h"
#include "match3/model/Spawning.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/boosters/ColorBooster.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/MatchService.h"
#include "platform/EngineRandom.h"
#include "session/GameValues.h"
#include "session/Match3GameData.h"

#include <algorithm>
#include <numeric>

namespace ORVO::Match3 {

namespace {

// One follows the other, faster and faster.
class Beat {
public:
    // Hands out the present pause and stores the next: 0.3, 0.24, 0.192 and so on, until it stays
    // at 0.06 from the ninth on.
    double Next() { return std::exchange(pause, std::max(0.06, pause * 0.8)); }

private:
    double pause = 0.3;
};

bool IsSettled(const Match3Game& game) { return game.Turn->IsOver() && AllItemsNotLocked(game.Board().Grid); }

// Nothing lies over it.
bool IsFree(const TileInternal& tile, BlockType type) {
    return tile.HasBlock() && tile.GetBlock()->Is(type) && !tile.HasBlockers() && tile.GetBlock()->Ice == 0;
}

// Each colour is listed once, so one with many blocks gets no more weight in the pick than one
// with few.
std::vector<BlockColor> ColorsOnBoard(const Match3Game& game) {
    std::vector<BlockColor> colors;
    for (const TileInternal& tile : game.Board().Grid)
        if (tile.HasBlock() && tile.GetBlock()->IsColorBlock() && tile.GetBlock()->Color &&
            !Contains(colors, *tile.GetBlock()->Color))
            colors.push_back(*tile.GetBlock()->Color);
    return colors;
}

// Two in a row never take the same colour. Says whether it was set off.
bool TriggerColorBooster(Match3Game& game, ColorBooster& booster, BlockColor& lastColor) {
    std::vector<BlockColor> colors = ColorsOnBoard(game);
    // When the last colour is the only one on the board, nothing is left to pick and the booster
    // isn't set off.
    std::erase(colors, lastColor);
    if (booster.Triggering() || !booster.CurrentTile || colors.empty())
        return false;
    lastColor = EngineRandom::Pick(colors);
    TileInternal* tile = booster.CurrentTile->TileInternal;
    std::vector<ScoreMatch> matches = {{MatchType::ColorBooster, {tile}, lastColor}};
    game.Turn->BeginWork();
    MatchService::MakeMatches(
        game, std::make_shared<ScoreMove>(tile, nullptr, std::move(matches), game.Level->LevelInternal), {});
    return true;
}

// The first that isn't busy.
void TriggerBooster(Match3Game& game) {
    // Sets off one booster at most, in the order of the grid. When none is ready it does nothing,
    // and the caller tries again a beat later.
    for (TileInternal& tile : game.Board().Grid)
        if (IsFree(tile, BlockType::Booster) && !tile.IsLocked()) {
            game.Turn->BeginWork();
            return TakeHit(tile, game.Board());
        }
}

// A tile that is still locked or a colour booster that is still at work holds the next one back,
// so they go off one after another.
bool CanFly(const Match3Game& game, const ColorBooster& booster) {
    const TileInternal* tile = booster.CurrentTile ? booster.CurrentTile->TileInternal : nullptr;
    return tile && !tile->IsLocked() && !tile->HasBlock(true) && !game.TriggeringColorBooster.Busy();
}

// The boosters are gathered before the first goes off, as each changes the grid while this routine
// waits.
Routine TriggerColorBoosters(Match3Game& game) {
    std::vector<Ref<ColorBooster>> boosters;
    for (const TileInternal& tile : game.Board().Grid)
        if (IsFree(tile, BlockType::ColorBooster))
            if (auto* booster = dynamic_cast<ColorBooster*>(ViewOf(tile).Block.Get()))
                boosters.push_back(booster);
    // Brown stands in for the last colour at first, so the first booster never takes it.
    BlockColor lastColor = BlockColor::Brown;
    for (const Ref<ColorBooster>& booster : boosters) {
        // What the last one has hit may still come down.
        co_await Until([&game, booster] { return !booster || CanFly(game, *booster); });
        // One that was destroyed in the meantime ends its wait at once and is passed over.
        if (booster)
            TriggerColorBooster(game, *booster, lastColor);
    }
}

// Unlike TriggerBooster this also counts locked tiles, so the loop below goes on until their
// boosters can be set off.
bool HasBooster(const Match3Game& game) {
    for (const TileInternal& tile : game.Board().Grid)
        if (IsFree(tile, BlockType::Booster))
            return true;
    return false;
}

Routine TriggerBoosters(Match3Game& game) {
    // An unsettled board keeps the loop alive too, as a cascade may still bring or free a booster.
    // A round that finds none ready just waits out its beat.
    for (Beat beat; !IsSettled(game) || HasBooster(game);) {
        TriggerBooster(game);
        co_await Seconds(beat.Next());
    }
}

}

// Coins count only between the completed goals and the end, so boosters that burst in the last
// cascades before that pay nothing here.
EndGameSequenceService::EndGameSequenceService(Match3Game& game) : game(game) {
    game.BoosterSpent.Add(game, [this](Vec3, int coins) {
        if (this->game.CollectingCoins && !hasEnded) // else they have been paid already
            Match3GameData::Stats->Coins.AddReal(coins);
    });
}

bool EndGameSequenceService::HasFinale() const {
    return game.Visit->CurrentLevel >= GameValues::Instance().FirstFinaleLevel;
}

// The handle is kept so that a skip can stop the routine.
void EndGameSequenceService::StartEndGameSequence() { routine = game.Start(Run()); }

Routine EndGameSequenceService::Run() {
    MatchService::RewindComboSound();
    // The last cascades, colour boosters that are still flying in, and what is on its way to its goal.
    co_await Until([this] {
        return game.Turn->IsOver() && game.SpawningFireFlyTiles.empty() && !game.Collecting.Busy();
    });
    GoalsCompleted();
    // This has to be set before the first booster goes off, or its coins wouldn't be counted.
    game.CollectingCoins = true;
    if (HasFinale())
        CanBeSkipped();
    co_await Seconds(2); // for the words
    if (!HasFinale())
        co_return EndSequence(0);
    co_await TriggerColorBoosters(game);
    co_await TriggerBoosters(game);
    // The boosters before it have gone and the board has settled, as TriggerBoosters returns only
    // then. So the tiles are chosen on a board at rest, and the second round takes what the moves
    // have become.
    co_await TurnMovesIntoBoosters();
    co_await TriggerBoosters(game);
    EndSequence(1);
}

// --- Moves ---

Routine EndGameSequenceService::TurnMovesIntoBoosters() {
    MatchService::RewindComboSound();
    TileList tiles = GetBoosterPossibleTiles(game.Board().Grid);
    Shuffle(tiles);
    DisplayInt& moves = game.Level->AmountOfMoves;
    // Each tile takes one booster at most. With 30 moves and 25 tiles, 5 moves turn into 5 coins
    // at once and 25 into boosters.
    if (int surplus = moves.GetRealValue() - int(tiles.size()); surplus > 0) {
        moves.ReduceValues(surplus);
        Match3GameData::Stats->Coins.AddRealAndDisplay(surplus);
    }
    Beat beat;
    for (TileInternal* tile : tiles) {
        if (moves.GetRealValue() <= 0)
            break;
        CreateBoosterForMove(*tile);
        MoveTurnedIntoBooster();
        co_await Seconds(beat.Next());
    }
    // Without this wait the next round could find a settled board without boosters, and end while
    // some are still in the air.
    co_await Until([this] { return boostersToSpawn.empty(); });
}

void EndGameSequenceService::CreateBoosterForMove(TileInternal& tile) {
    DisplayInt& moves = game.Level->AmountOfMoves;
    // The radius comes from the count before this move is taken off: with 7 left it is 1, with 6
    // it is 2, with 5 it is 1 again.
    boostersToSpawn.push_back(moves.GetRealValue() % 3 == 0 ? 2 : 1);
    moves.ReduceValues(1);
    const Template* asset = Match3AssetsList::Instance().GetAsset("MoveToBoosterFloater");
    SceneObject& floater = asset->Copy(game.BlockObjectParent.Get());
    Vec3 from = game.MovesCounter->Position(), to = ViewOf(tile).Object().Position();
    floater.SetPosition(Vec3(from.XY()));
    AudioManager::Play("boosters/from-move");
    // The time grows with the way: 10 units take half a second.
    double seconds = Distance(from.XY(), to.XY()) * 0.05;
    Sequence(game)
        .Append(JumpTo(floater, to, EngineRandom::Real(-2, 2), 1, seconds).With(Ease::InCubic))
        .Call([this, target = Ref<Tile>(ViewOf(tile))] { Land(*target); });
    // The floater outlives its jump a little, so that it is still there when it lands.
    floater.Destroy(seconds + 0.05);
}

// Radii are taken in the order of the starts, while a short flight may land before a longer one
// that began earlier. The radii as a whole stay the same.
void EndGameSequenceService::Land(Tile& tile) {
    if (boostersToSpawn.empty())
        return; // the player has skipped it, and has been paid
    int radius = boostersToSpawn.front();
    boostersToSpawn.erase(boostersToSpawn.begin());
    game.BlockManager->PlaceBooster(*tile.TileInternal, radius);
    game.Effects->Play(BoardEffects::Sparkle, tile.Object().Position());
}

// --- The end ---

int EndGameSequenceService::CoinsLeft() const {
    int coins = 0;
    for (const TileInternal& tile : game.Board().Grid) {
        // A booster under a blocker, ice or ivy that GetIvy reports is worth nothing here.
        if (!tile.HasBlock() || tile.HasBlockers() || tile.GetBlock()->Ice > 0 || tile.GetIvy())
            continue;
        if (tile.GetBlock()->IsColorBooster())
            coins += 3;
        else if (tile.GetBlock()->IsBooster())
            coins += tile.GetBlock()->Layers;
    }
    int moves = game.MovesLeft();
    // That is one coin a move and three tenths more, rounded up: 10 moves give 13, and a single
    // one gives 2.
    coins += moves + (3 * moves + 9) / 10; // every third one would have become a larger booster
    // Boosters in the air pay their radius. Their moves have already left the counter, so they
    // aren't counted twice.
    return std::accumulate(boostersToSpawn.begin(), boostersToSpawn.end(), coins);
}

void EndGameSequenceService::SkipEndSequence() {
    if (!routine.Running() || hasEnded)
        return;
    routine.Stop();
    // The sum has to be taken before the queue is cleared, as it includes what is still flying.
    // The empty queue then makes late landings do nothing.
    Match3GameData::Stats->Coins.AddReal(CoinsLeft());
    boostersToSpawn.clear();
    EndSequence(0.5);
}

void EndGameSequenceService::EndSequence(double lastPictures) {
    // The flag goes up before anyone hears of the end, so nothing that bursts from now on pays.
    hasEnded = true;
    for (const TileInternal& tile : game.Board().Grid)
        if (ViewOf(tile).TeleportState != Tile::TileTeleportState::None)
            ViewOf(tile).Object().SetActive(false);
    Ended();
    // The back key stays locked until the last pictures have had their time.
    After(game, lastPictures, [this] { game.Visit->BackKeyLock.Release(); });
}

}
