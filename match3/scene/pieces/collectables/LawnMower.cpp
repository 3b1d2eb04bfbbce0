/*
 * Fills a mower with collected pieces and then drives it across the board. FloaterTargetReached
 * counts each arrival, redraws the gauge through Show and starts Drive when the count is reached.
 * Drive clears the path tile by tile while OnUpdate stretches the track behind the mower. Spawning
 * and input stay locked until the last tile is cleared, and are free again while the mower leaves
 * the board.
 */
#include "match3/scene/pieces/collectables/LawnMower.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Hits.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

#include <algorithm>

namespace ORVO::Match3 {

void LawnMower::Show(const Match3::BlockInternal& block) {
    if (!ImageSprites.empty()) {
        int index = block.Direction == Direction::Right    ? 1
                    : block.Direction == Direction::Bottom ? 2
                    : block.Direction == Direction::Left   ? 3
                                                           : 0;
        ShowPicture(*BlockSpriteRenderer, ImageSprites.at(index));
    }
    // 3 of 12 gives a mask scaled to 0.25. A mower that needs nothing counts as full, which also
    // avoids a division by zero.
    float filled = block.Needed > 0 ? float(block.Collected) / float(block.Needed) : 1;
    TopMask->SetLocalScale({1, filled, 1});
}

void LawnMower::FloaterTargetReached() {
    if (!BlockInternal || BlockInternal->BlockState > BlockState::Settled)
        return; // it has been cleared away meanwhile, and others stand in its place
    --floating;
    ++BlockInternal->Collected;
    Show(*BlockInternal);
    AudioManager::Play("elements/mower-fill");
    // Tested for equality, so a piece that arrives beyond the needed number doesn't start a second
    // drive.
    if (BlockInternal->Collected == BlockInternal->Needed)
        Start(Drive());
}

void LawnMower::OnUpdate() {
    if (!track)
        return;
    if (mowing)
        track->To = Object().Position();
    // Copied every frame, so that a change of Tint shows at the far end of the line as well.
    track->EndTint = track->Tint;
}

Routine LawnMower::Drive() {
    constexpr float secondsPerTile = 0.17f;
    BoardHost& host = Host();
    LevelInternal& level = host.Board();
    spawning = host.LockedForSpawning.Take("lawn mower");
    input = host.AddInputLock("lawn mower");
    Point start = BlockInternal->CurrentTile->Location; // a bubble may have carried it there
    BlockInternal->BlockState = BlockState::Matching;   // if one still does, it goes on without it
    if (CurrentTile) {
        RemoveWithIce(*CurrentTile->TileInternal, level);
        ForgetTile();
    }
    TopCap->SetActive(true);
    track = Match3AssetsList::Instance()
                .GetAsset("LawnMowerTrack")
                ->Copy<LineRenderer>(host.BlockObjectParent.Get());
    track->From = track->To = Object().Position();
    mowing = true;
    Animator->SetBool("Driving", true);
    AudioManager::Play("elements/mower");
    Point direction = BlockInternal->Direction;
    TileList path = GetDirectionTiles(level.Grid, start, direction);
    for (TileInternal* tile : path) {
        Vec3 goal = ViewOf(*tile).Object().Position();
        // The time follows the distance, which keeps the speed even across gaps: a goal 3 units
        // away takes 0.51 seconds.
        float seconds = Distance(Object().Position(), goal) * secondsPerTile;
        MoveTo(Object(), goal, seconds).With(Ease::Linear);
        co_await Seconds(seconds);
        std::vector<ScoreHit> hits;
        TileList fireworks;
        LawnMowerDestroyCompletely(*tile, {level, hits, fireworks});
        host.Effects->Play(BoardEffects::Grass, goal);
    }
    FadeTo(*track, 0, 2);
    track->Object().Destroy(2);
    // From here on OnUpdate leaves the end of the track where it is. Otherwise the line would
    // follow the mower off the board.
    mowing = false;
    spawning.Release();
    input.Release();
    // The model lets go of the mower before the grid is updated, while the object lives on for 3.4
    // seconds to drive out of sight.
    std::erase(level.LawnMowers, BlockInternal);
    MoveTo(Object(), Object().Position() + Vec3(float(direction.X), float(direction.Y)) * 20, 3.4)
        .With(Ease::Linear);
    host.UpdateGrid();
    SafeDestroy(3.4f);
}

}
