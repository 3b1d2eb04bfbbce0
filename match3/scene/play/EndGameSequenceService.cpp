#include "match3/scene/play/EndGameSequenceService.h"

#include "base/Contains.h"
#include "kit/Lists.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Hits.h"
#include "match3/model/Spawning.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/boosters/ColorBooster.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/moves/MatchService.h"
#include "platform/EngineRandom.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

std::vector<int> EndGameSequenceService::BoostersToSpawn;

namespace {

constexpr double Medium = 0.3, Long = 1;

Match3Game& Game() { return *Match3Game::Instance; }

bool IsSettled() {
    return Game().Match3GameState == Match3GameState::Ready && Game().GridState == GridState::Ready &&
           AllItemsNotLocked(Game().Board().Grid);
}

// Nothing lies over it.
bool IsFree(const TileInternal& tile, BlockType type) {
    return tile.HasBlock() && tile.GetBlock()->Is(type) && !tile.HasBlockers() && tile.GetBlock()->Ice == 0;
}

std::vector<BlockColor> ColorsOnBoard() {
    std::vector<BlockColor> colors;
    for (const TileInternal& tile : Game().Board().Grid)
        if (tile.HasBlock() && tile.GetBlock()->IsColorBlock() && tile.GetBlock()->Color &&
            !Contains(colors, *tile.GetBlock()->Color))
            colors.push_back(*tile.GetBlock()->Color);
    return colors;
}

// Two in a row never take the same colour. Says whether it was set off.
bool TriggerColorBooster(ColorBooster& booster, BlockColor& lastColor) {
    std::vector<BlockColor> colors = ColorsOnBoard();
    std::erase(colors, lastColor);
    if (booster.Triggering() || !booster.CurrentTile || colors.empty())
        return false;
    lastColor = EngineRandom::Pick(colors);
    TileInternal* tile = booster.CurrentTile->TileInternal;
    std::vector<ScoreMatch> matches = {{MatchType::ColorBooster, {tile}, lastColor}};
    Game().Match3GameState = Match3GameState::EndGameSequenceColorBooster;
    MatchService::MakeMatches(
        std::make_shared<ScoreMove>(tile, nullptr, std::move(matches), Game().Level->LevelInternal), {});
    return true;
}

// True as long as there is one, also when it is still busy.
bool TriggerBooster() {
    for (TileInternal& tile : Game().Board().Grid)
        if (IsFree(tile, BlockType::Booster)) {
            if (!tile.IsLocked()) {
                Game().Match3GameState = Match3GameState::EndGameSequenceBooster;
                Game().GridState = GridState::Matching; // the board settles, also when nothing falls
                TakeHit(tile, Game().Board());
            }
            return true;
        }
    return false;
}

Routine TriggerColorBoosters() {
    std::vector<Ref<ColorBooster>> boosters;
    for (const TileInternal& tile : Game().Board().Grid)
        if (IsFree(tile, BlockType::ColorBooster))
            if (auto* booster = dynamic_cast<ColorBooster*>(ViewOf(tile).Block.Get()))
                boosters.push_back(booster);
    BlockColor lastColor = BlockColor::Brown;
    for (const Ref<ColorBooster>& booster : boosters) {
        co_await Until([] { return IsSettled(); });
        if (booster && TriggerColorBooster(*booster, lastColor))
            co_await Seconds(Long + Medium);
    }
}

Routine TriggerBoosters() {
    while (true) {
        co_await Seconds(Medium);
        if (!TriggerBooster() && IsSettled())
            co_return;
    }
}

void Land(Ref<Tile> tile) {
    std::vector<int>& due = EndGameSequenceService::BoostersToSpawn;
    if (due.empty())
        return; // the player has skipped it, and has been paid
    int radius = due.front();
    due.erase(due.begin());
    Game().BlockManager->Place(*tile->TileInternal, {BlockType::Booster, false, 0, radius});
    Game().Effects->Play(BoardEffects::Sparkle, tile->Object().Position());
}

void CreateBoosterForMove(TileInternal& tile) {
    DisplayInt& moves = Game().Level->AmountOfMoves;
    EndGameSequenceService::BoostersToSpawn.push_back(moves.GetRealValue() % 3 == 0 ? 2 : 1);
    moves.ReduceValues(1);
    const Template* asset = Match3AssetsList::Instance().GetAsset("MoveToBoosterFloater");
    SceneObject& floater = asset->Copy(Game().BlockObjectParent.Get());
    Vec3 from = Game().Match3UI->MovesPosition(), to = ViewOf(tile).Object().Position();
    floater.SetPosition(Vec3(from.XY()));
    AudioManager::Play("boosters/from-move");
    double seconds = Distance(from.XY(), to.XY()) * 0.05;
    Ref<Tile> target = ViewOf(tile);
    Sequence(Game())
        .Append(JumpTo(floater, to, EngineRandom::Real(-2, 2), 1, seconds).With(Ease::InCubic))
        .Call([target] { Land(target); });
    floater.Destroy(seconds + 0.05);
}

Routine TurnMovesIntoBoosters() {
    MatchService::RewindComboSound();
    TileList tiles = GetBoosterPossibleTiles(Game().Board().Grid);
    Shuffle(tiles);
    DisplayInt& moves = Game().Level->AmountOfMoves;
    if (int surplus = moves.GetRealValue() - int(tiles.size()); surplus > 0) {
        moves.ReduceValues(surplus);
        Match3GameData::Stats->Coins.AddRealAndDisplay(surplus);
    }
    for (TileInternal* tile : tiles) {
        if (moves.GetRealValue() <= 0)
            break;
        CreateBoosterForMove(*tile);
        Game().Match3UI->PunchMoveAmount();
        co_await Seconds(Medium);
    }
    co_await Until([] { return EndGameSequenceService::BoostersToSpawn.empty(); });
}

}

Routine EndGameSequenceService::StartEndGameSequence() {
    MatchService::RewindComboSound();
    co_await Seconds(Long);
    // The last cascades, and colour boosters that are still flying in.
    co_await Until([] {
        return Game().Match3GameState == Match3GameState::Ready && Game().SpawningFireFlyTiles.empty();
    });
    Game().Match3UI->ShowAllGoalsComplete();
    Game().Match3UI->GoalsToCoins();
    Game().CollectingCoins = true;
    BoostersToSpawn.clear();
    co_await Seconds(2);
    if (Game().CurrentLevel == 1) { // the first win comes at once
        EndSequence();
        co_return;
    }
    Game().Match3UI->ShowSkipEndSequenceButton();
    co_await TriggerColorBoosters();
    co_await Until([] { return IsSettled(); });
    co_await TriggerBoosters();
    co_await TurnMovesIntoBoosters();
    co_await TriggerBoosters();
    EndSequence();
    co_await Seconds(Long);
    Game().BackKeyLock.Release();
}

void EndGameSequenceService::EndSequence() {
    for (const TileInternal& tile : Game().Board().Grid)
        if (ViewOf(tile).TeleportState != Tile::TileTeleportState::None)
            ViewOf(tile).Object().SetActive(false);
    Game().Match3UI->OnLevelEndSequenceEnd();
}

}
