/*
 * Ties the bunny's view to its model and tile, and moves it between tiles. Tile, bunny and model
 * point at each other, so Setup, HopTo and OnDestroy have to keep these links in step.
 */
#include "match3/scene/pieces/collectables/Bunny.h"

#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/tiles/Tile.h"

namespace ORVO::Match3 {

void Bunny::Setup(Tile& tile, BunnyInternal& bunny) {
    bunnyInternal = &bunny;
    bunny.Bunny = this;
    CurrentTile = tile;
    tile.Bunny = this;
    Object().SetPosition(tile.Object().Position());
    // Visible from the start only without grass or with one layer left; otherwise Appear shows it.
    const BlockerInternal* grass = tile.TileInternal->GetBlocker(BlockerType::TallGrass);
    VisualsChild->SetActive(!grass || grass->Layers <= 1);
}

void Bunny::OnDestroy() {
    if (bunnyInternal && bunnyInternal->Bunny == this)
        bunnyInternal->Bunny = nullptr;
    Block::OnDestroy();
}

void Bunny::Appear() { VisualsChild->SetActive(true); }

void Bunny::HopTo(VisualTile& visualFrom, VisualTile& visualTo) {
    Tile &from = static_cast<Tile&>(visualFrom), &to = static_cast<Tile&>(visualTo);
    // Cleared only if it is still this one, as another bunny may have hopped in already.
    if (from.Bunny == this)
        from.Bunny = nullptr;
    to.Bunny = this;
    CurrentTile = to;
    Sequence(*this)
        .Pause(HopPause)
        .Call([] { AudioManager::Play("elements/bunny"); })
        .Append(ScaleTo(Object(), 0, 0.25).With(Ease::InBack))
        .Append(MoveTo(Object(), to.Object().Position(), 0.5))
        .Append(ScaleTo(Object(), 1, 0.25).With(Ease::OutBack));
}

}
