#include "editor/grid/LayerFilter.h"

#include "base/Contains.h"

namespace ORVO::LevelEditor {

namespace {

// The layers of a blocker, for telling whether it is still the same.
int LayersOf(const LevelEditorTile& tile, BlockerType type) {
    const Match3::BlockerInternal* blocker = tile.Find(type);
    return blocker ? blocker->Layers : 0;
}

void Hide(LevelEditorTile& tile, const LevelEditorTile& before, std::initializer_list<BlockerType> types) {
    std::erase_if(tile.Blockers, [&](const Match3::BlockerInternal& blocker) {
        return Contains(types, blocker.BlockerType) &&
               blocker.Layers == LayersOf(before, blocker.BlockerType);
    });
}

}

void LayerFilter::Toggle(Layer layer, bool shown, const LevelDesign& design) {
    hidden.erase(layer);
    if (!shown)
        hidden.emplace(layer, design);
}

void LayerFilter::Apply(LevelDesign& shown) const {
    for (const auto& [layer, then] : hidden) {
        if (layer == TableCloth)
            std::erase_if(shown.TableCloths, [&then = then](const Match3::TableClothInternal& cloth) {
                return std::any_of(then.TableCloths.begin(), then.TableCloths.end(),
                                   [&](const auto& other) { return other.Tiles == cloth.Tiles; });
            });
        for (LevelEditorTile& tile : shown.Tiles()) {
            const LevelEditorTile& before = then.At(tile.Location);
            switch (layer) {
            case Grass:
                if (tile.Grass == before.Grass)
                    tile.Grass = 0;
                if (tile.Stone == before.Stone)
                    tile.Stone = 0;
                if (tile.Ivy == before.Ivy)
                    tile.Ivy.reset();
                break;
            case Ice:
                if (tile.Ice == before.Ice)
                    tile.Ice = 0;
                break;
            case Chain: Hide(tile, before, {BlockerType::Chain, BlockerType::Lock}); break;
            case Box:
                Hide(tile, before, {BlockerType::Box, BlockerType::ColorBox, BlockerType::TallGrass});
                break;
            case Honey: Hide(tile, before, {BlockerType::Honey}); break;
            case Dirt:
                Hide(tile, before, {BlockerType::Rock});
                if (tile.Block && tile.Block->IsDirtType() && before.Block &&
                    before.Block->BlockType == tile.Block->BlockType &&
                    before.Block->Layers == tile.Block->Layers)
                    tile.Block.reset();
                break;
            case TableCloth: break;
            }
        }
    }
}

}
