/*
 * Registers the blocks that take several hits: dirt, gem, statue, chestnut and mushroom. Each
 * builder starts from BuildBlock and then fills in the pictures per layer, the chips and the
 * sounds that LayeredBlock uses when it is hit. The mushroom has no pictures per layer; its
 * animator gets the number instead.
 */
#include "base/Text.h"
#include "match3/scene/pieces/blocks/BlockTemplates.h"
#include "match3/scene/pieces/blocks/Dirt.h"
#include "match3/scene/pieces/blocks/Mushroom.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/JoinedPictures.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

namespace {

// Names count from 1, so entry 0 is the picture for one layer: "block/statue" with 3 gives
// "block/statue-1" to "block/statue-3".
std::vector<const Sprite*> Layers(const char* name, int count) {
    std::vector<const Sprite*> pictures;
    for (int layer = 1; layer <= count; ++layer)
        pictures.push_back(Sprites::Get(Format("{0}-{1}", name, layer)));
    return pictures;
}

void BuildDirt(SceneObject& root, const char* layers, const char* lastSound) {
    // The ground lies below what is in it.
    Dirt& dirt = root.Add<Dirt>();
    // No picture is given here, since Show chooses it by the layers of the block.
    BuildBlock(dirt, nullptr, Color::Hex(0x9A6A43));
    // One above the ground, which is added at 0; at equal order the contents would not be sure to
    // cover it.
    dirt.BlockSpriteRenderer->Order = 1;
    dirt.DirtSpriteRenderer = AddPicture(*dirt.VisualsChild, "Ground", nullptr, 0);
    // The address can be kept, because JoinedPictures holds its entries in a static map and never
    // removes them.
    dirt.DirtTileRules = &JoinedPictures("block/dirt-ground");
    dirt.LayerSprites = Layers(layers, 3);
    dirt.LayerSound = "elements/dirt";
    dirt.DestroySound = lastSound;
}

}

void AddLayeredBlocks(Match3AssetsList& assets) {
    // Dirt and gem are the same class with the same ground; they differ in the pictures of their
    // layers and in the sound at the end.
    assets.Add(assets.Blocks, "Dirt",
               [](SceneObject& root) { BuildDirt(root, "block/dirt", "elements/dirt-last"); });
    assets.Add(assets.Blocks, "Gem", [](SceneObject& root) { BuildDirt(root, "block/gem", "elements/gem"); });
    assets.Add(assets.Blocks, "Statue", [](SceneObject& root) {
        auto& statue = BuildBlock<LayeredBlock>(root, nullptr, Color::Hex(0xCFC8BC));
        statue.LayerSprites = Layers("block/statue", 3);
        statue.DestroySound = "elements/rock-last";
    });
    assets.Add(assets.Blocks, "Brown", [](SceneObject& root) {
        auto& chestnut = BuildBlock<LayeredBlock>(root, nullptr, ColorOf(BlockColor::Brown));
        // Two pictures only, so a chestnut with more layers looks like one with two.
        chestnut.LayerSprites = Layers("block/chestnut", 2);
        chestnut.Chips = BoardEffects::Splinters;
        chestnut.LayerSound = "elements/chestnut";
        chestnut.DestroySound = "elements/chestnut-last";
    });
    assets.Add(assets.Blocks, "Mushroom", [](SceneObject& root) {
        auto& mushroom = BuildBlock<Mushroom>(root, "block/mushroom", Color::Hex(0xE8604C));
        mushroom.Chips = BoardEffects::Grass;
        // Replaces the shared controller that BuildBlock has just set. Here the number of layers
        // drives the states: it starts at 2, the first hit makes it 1 and plays Down, and 0 plays
        // Gone. Gone begins at the height of 0.62 and the offset of -0.17 where Down ends, so the
        // two join smoothly. Both clips end with an event that Mushroom acts on; without the one
        // in Gone, the mushroom would never be taken off the board.
        root.Get<Animator>()->Use(
            AnimatorController("mushroom")
                .Int("Layers", 2)
                .Bool("Falling")
                .Bool("Shaking")
                .Bool("Hint")
                .State("Up",
                       Clip("mushroom/up", 2.4f, true).Turn("Picture", {{0, -3}, {1.2f, 3}, {2.4f, -3}}))
                .State("Down", Clip("mushroom/down", 0.6f)
                                   .ScaleY("Picture", {{0, 1}, {0.12f, 1.1f}, {0.4f, 0.6f}, {0.6f, 0.62f}})
                                   .MoveY("Picture", {{0, 0}, {0.4f, -0.18f}, {0.6f, -0.17f}})
                                   .At(0.6f, "OnMoleDownEnd"))
                .State("Gone", Clip("mushroom/gone", 0.3f)
                                   .ScaleX("Picture", {{0, 1}, {0.08f, 1.15f}, {0.3f, 0}})
                                   .ScaleY("Picture", {{0, 0.62f}, {0.08f, 0.75f}, {0.3f, 0}})
                                   .MoveY("Picture", {{0, -0.17f}, {0.3f, -0.17f}})
                                   .At(0.3f, "OnDestroyAnimationEnd"))
                .When("Up", {"Layers", AnimatorController::Test::Equals, 1}, "Down")
                .When("", {"Layers", AnimatorController::Test::Equals, 0}, "Gone"));
    });
}

}
