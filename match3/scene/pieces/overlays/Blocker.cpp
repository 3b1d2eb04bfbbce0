/*
 * Ties the views of blockers to their model and to the tiles they lie on. Create copies a
 * template, Link sets the pointers in both directions, and OnDestroy takes the model's pointer
 * back. Hits only change layers here.
 */
#include "match3/scene/pieces/overlays/Blocker.h"

#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/Drift.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"

#include <algorithm>

namespace ORVO::Match3 {

Blocker* Blocker::Create(const std::string& id, int layers) {
    const Template* asset = Match3AssetsList::Instance().GetBlockerAsset(id);
    if (!asset)
        return nullptr;
    auto& blocker = asset->Copy<Blocker>(Host().BlockObjectParent.Get());
    blocker.SetLayersAndImage(layers);
    return &blocker;
}

void Blocker::Link(Match3::BlockerInternal& blocker) {
    BlockerInternal = &blocker;
    blocker.Blocker = this;
}

void Blocker::OnDestroy() {
    // Cleared only while it still points here, so a model that has been linked to another view
    // keeps that one.
    if (BlockerInternal && BlockerInternal->Blocker == this)
        BlockerInternal->Blocker = nullptr;
}

void Blocker::SetCurrentTile(Tile& tile) {
    if (CurrentTile == &tile)
        return;
    CurrentTile = tile;
    OnTileChange();
}

void Blocker::TakeHit() { LoseLayer(); }

void Blocker::RemoveAllLayers() {
    Layers = 0;
    Animator()->SetTrigger("Destroy");
    DelayedDestroy();
}

void Blocker::StreamTo(VisualTile& visualFrom, VisualTile& visualTo) {
    Tile &from = static_cast<Tile&>(visualFrom), &to = static_cast<Tile&>(visualTo);
    // The lists, the parent and CurrentTile change at once, before the drift starts, so the new
    // tile owns the blocker from the first frame.
    std::erase_if(from.Blockers, [this](const Ref<Blocker>& blocker) { return blocker == this; });
    to.Blockers.push_back(this);
    Object().SetParent(&to.Object());
    SetCurrentTile(to);
    Drift(Object(), from, to);
}

}
