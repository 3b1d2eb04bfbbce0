/*
 * Shows a box over several tiles, takes its slices away colour by colour and finally sends a blast
 * over the board. Its tiles and the box point at each other from SetOnTiles until SafeDestroy,
 * which undoes both the view's and the model's link. PlayDestroyAnimation only queues the box and
 * locks the input; Explode does the rest and gives the input back at its end.
 */
#include "match3/scene/pieces/boosters/BoomBox.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/AffectedFields.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "match3/scene/pieces/boosters/RippleEffect.h"
#include "match3/scene/pieces/boosters/ShockWave.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/pieces/tiles/TileLock.h"
#include "platform/Drawing.h"

#include <algorithm>

namespace ORVO::Match3 {

void BoomBox::SetOnTiles(const std::vector<Ref<Tile>>& covered, const std::vector<BlockColor>& levelColors,
                         const std::vector<BlockColor>& active) {
    tiles = covered;
    // There has to be at least one tile. The box goes to the middle between the outermost ones: X
    // 2 and X 3 give 2.5.
    Vec3 least = tiles.front()->Object().Position(), most = least;
    for (const Ref<Tile>& tile : tiles) {
        tile->BoomBox = this;
        Vec3 place = tile->Object().Position();
        least = {std::min(least.X, place.X), std::min(least.Y, place.Y)};
        most = {std::max(most.X, place.X), std::max(most.Y, place.Y)};
    }
    Object().SetPosition(Mix(least, most, 0.5f));
    colors = levelColors;
    left = active;
    SetImages();
}

// The slices share the round box evenly.
void BoomBox::SetImages() {
    int count = int(colors.size());
    // A slot belongs to its colour for good, so the other slices keep their places when one goes.
    // With three colours they are turned by 0, -120 and -240 degrees. Without colours no slot is
    // shown, and nothing is divided by zero.
    for (int slot = 0; slot < int(Slices.size()); ++slot) {
        SpriteRenderer& slice = *Slices[slot];
        bool shown = slot < count && Contains(left, colors[slot]);
        slice.Object().SetActive(shown);
        if (!shown)
            continue;
        ShowPicture(slice, Sprites::Get(Format("block/boombox-slice-{0}", std::max(count, 2))));
        slice.Tint = ColorOf(colors[slot]);
        slice.Object().SetLocalRotation(Quat::AboutZ(-360.0f * float(slot) / float(count)));
    }
}

void BoomBox::DestroyColor(BlockColor color) {
    // A colour that has gone already, or was not among the active ones, changes nothing and makes
    // no sound.
    if (std::erase(left, color) == 0)
        return;
    SetImages();
    Host().Effects->Play(BoardEffects::Pop, Object().Position(), ColorOf(color));
    AudioManager::Play("elements/slice");
}

void BoomBox::PlayDestroyAnimation() {
    BoardHost& host = Host();
    input = host.AddInputLock("boom box");
    host.BoomBoxesDestroy.push_back(this);
}

Routine BoomBox::Explode(Ref<BoomBox> box) {
    BoardHost& host = Host();
    LevelInternal& level = host.Board();
    TileList affected, groundOnly, open;
    GetDoubleColorBoosterAffectedTiles(level, nullptr, affected, groundOnly);
    // Locks all tiles of the level but those whose blocker keeps boosters out, whatever the blast
    // itself affects.
    for (TileInternal& tile : level.Grid)
        if (!tile.BlockerBlocksBeingAffectedByBooster())
            open.push_back(&tile);
    TileLock lock(level, open);
    Vec3 place = box->Object().Position();
    AudioManager::Play("elements/boombox");
    host.Effects->Play(BoardEffects::Blast, place);
    if (RippleEffect::Instance)
        RippleEffect::Instance->SpawnRipple(place, 1, 1);
    SendShockWaveOverBoard(place, affected, groundOnly);
    ScaleTo(box->Object(), 0, 0.25).With(Ease::InBack);
    co_await Seconds(BlastTime);
    // The tiles are free and the box is out of the queue before the grid is updated, so that the
    // update finds the board open.
    lock.Release();
    box->SafeDestroy();
    std::erase(host.BoomBoxesDestroy, box);
    host.BoomBoxDestroy = nullptr;
    host.UpdateGrid();
}

void BoomBox::SafeDestroy() {
    for (const Ref<Tile>& tile : tiles) {
        // Both links go before the object does, or the tiles would still point at a box that is
        // gone.
        tile->BoomBox = nullptr;
        tile->TileInternal->RemoveBoomBox();
    }
    input.Release();
    Object().Destroy();
}

}
