/*
 * Draws honey so that neighbouring pieces look like one, by taking a picture from the rules
 * according to the four direct neighbours. A change of layers or tile redraws this piece and those
 * beside it.
 */
#include "match3/scene/pieces/overlays/Honey.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/BoardQueries.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/Match3TileGrid.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Drawing.h"
#include "platform/Tween.h"

namespace ORVO::Match3 {

void Honey::SwitchLayerImage() {
    if (Layers < 1)
        VisualsChild->SetActive(false);
    UpdateHoney(true);
}

// Neighbours are redrawn with false, so the update reaches one tile far and doesn't run back and
// forth for ever.
void Honey::UpdateHoney(bool updateNeighbours) {
    const Match3Tile* rules = Layers == 2 ? DoubleHoneyTileRules : HoneyTileRules;
    std::array<Match3TileType, 4> joined{};
    if (CurrentTile && Host().HasBoard()) {
        auto neighbours = GetDirectNeighbourTiles(Host().Board().Grid, *CurrentTile->TileInternal);
        for (int i = 0; i < 4; ++i) {
            if (!neighbours[i] || !neighbours[i]->Tile)
                continue;
            for (const Ref<Blocker>& blocker : ViewOf(*neighbours[i]).Blockers) {
                auto* other = dynamic_cast<Honey*>(blocker.Get());
                if (!other || other->Layers < 1)
                    continue;
                // One layer joins whatever honey is there, two join only two: between 1 and 2 the
                // single one flows on and the double one draws its edge.
                if (Layers < 2 || other->Layers == Layers)
                    joined[i] = Match3TileType::Tile;
                if (updateNeighbours)
                    other->UpdateHoney(false);
            }
        }
    }
    if (rules && Layers > 0)
        ShowPicture(*SpriteChild, rules->GetSpriteDirectNeighbours(joined));
    SpriteChild->Order = Layers == 2 ? 100 : 10;
}

void Honey::PlayAppearAnimation(Point from) {
    AudioManager::Play("elements/honey-grow");
    Host().Effects->Play(BoardEffects::Honey, Object().Position());
    Point here = CurrentTile->TileInternal->Location;
    Vec3 edge = Vec3(float(from.X - here.X), float(from.Y - here.Y)) * 0.5f;
    SceneObject& visuals = *VisualsChild;
    // It starts flat on the shared edge, at -0.5 when it comes from the left. Growing and moving
    // with the same time and ease keeps that edge in place.
    visuals.SetLocalPosition(edge);
    visuals.SetLocalScale(edge.X != 0 ? Vec3(0, 1, 1) : Vec3(1, 0, 1));
    ScaleTo(visuals, Vec3(1, 1, 1), GrowTime).With(Ease::OutBack);
    MoveLocalTo(visuals, {}, GrowTime).With(Ease::OutBack);
}

}
