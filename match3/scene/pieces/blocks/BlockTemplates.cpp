/*
 * Builds the common body of a block and registers the plain coloured pieces with the catalogue.
 * BuildBlock adds a "Visuals" child with a "Picture" inside it and an animator whose states come
 * from BlockAnimations. The clips find the picture by its name, so object tree and clips have to
 * agree on it. AddColorBlocks stores a builder for each colour, and each builder goes through
 * BuildBlock with its own picture and burst colour.
 */
#include "match3/scene/pieces/blocks/BlockTemplates.h"

#include "base/Text.h"
#include "match3/scene/pieces/blocks/ColorBlock.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

AnimatorController BlockAnimations(const char* name) {
    // The picture stays transparent for the first 0.07 of 0.22, so its smallest sizes aren't seen.
    // It overshoots to 1.04 at 0.16 and then settles at 1.
    return BlockAnimations(name, Clip("block/spawn", 0.22f)
                                     .Scale("Picture", {{0, 0.6f}, {0.16f, 1.04f}, {0.22f, 1}})
                                     .Fade("Picture", {{0, 0}, {0.07f, 0}, {0.19f, 1}}));
}

AnimatorController BlockAnimations(const char* name, Clip spawn) {
    using Test = AnimatorController::Test;
    // Destroy, BoosterForming and Spawn are triggers that cut in from any state; Falling, Shaking
    // and Hint are flags that hold a state until they change. Land begins at the 0.95 by 1.05
    // where Fall ends, so the picture doesn't jump. Spawn goes on to Fall or Land, depending on
    // Falling, and reaches Idle only by way of Land. In Destroy the particles come at 0.06, just
    // before the flash peaks at 0.07, and the end event at 0.15, when the picture has shrunk to
    // nothing.
    return AnimatorController(name)
        .Trigger("Spawn")
        .Trigger("Destroy")
        .Trigger("BoosterForming")
        .Bool("Falling")
        .Bool("Shaking")
        .Bool("Hint")
        .State("Idle")
        .State("Spawn", std::move(spawn))
        .State("Fall", Clip("block/fall", 0.12f)
                           .ScaleX("Picture", {{0, 1}, {0.12f, 0.95f}})
                           .ScaleY("Picture", {{0, 1}, {0.12f, 1.05f}}))
        .State("Land", Clip("block/land", 0.26f)
                           .ScaleX("Picture", {{0, 0.95f}, {0.06f, 1.1f}, {0.15f, 0.97f}, {0.26f, 1}})
                           .ScaleY("Picture", {{0, 1.05f}, {0.06f, 0.86f}, {0.15f, 1.05f}, {0.26f, 1}})
                           .MoveY("Picture", {{0, 0}, {0.06f, -0.07f}, {0.15f, 0.03f}, {0.26f, 0}}))
        .State(
            "Hint",
            Clip("block/hint", 0.75f, true).Scale("Picture", {{0, 1}, {0.2f, 1.1f}, {0.45f, 1}, {0.75f, 1}}))
        .State(
            "Shaking",
            Clip("block/shaking", 0.16f, true).Turn("Picture", {{0, 0}, {0.04f, -6}, {0.12f, 6}, {0.16f, 0}}))
        .State("BoosterForming", Clip("block/booster-forming", 0.25f)
                                     .Scale("Picture", {{0, 1}, {0.08f, 1.1f}, {0.25f, 0.45f}})
                                     .Material("Picture", "_FlashAmount", {{0, 0}, {0.25f, 0.7f}}))
        // Squeezed, and a flash as short as can be: what bursts is its own colour.
        .State("Destroy", Clip("block/destroy", 0.15f)
                              .Scale("Picture", {{0, 1}, {0.05f, 0.84f}, {0.08f, 1.2f}, {0.15f, 0}})
                              .Material("Picture", "_FlashAmount", {{0.05f, 0}, {0.07f, 0.8f}, {0.1f, 0}})
                              .At(0.06f, "PopParticle")
                              .At(0.15f, "OnDestroyAnimationEnd"))
        .OnAny("Destroy", "Destroy")
        .OnAny("BoosterForming", "BoosterForming")
        .OnAny("Spawn", "Spawn")
        .When("Idle", {"Falling"}, "Fall")
        .When("Land", {"Falling"}, "Fall")
        .When("Fall", {"Falling", Test::IsNot}, "Land")
        .Way({"Spawn", "Fall", {{"Falling"}}, 0, true})
        .Way({"Spawn", "Land", {{"Falling", Test::IsNot}}, 0, true})
        .AtEnd("Land", "Idle")
        .When("Idle", {"Shaking"}, "Shaking")
        .When("Shaking", {"Shaking", Test::IsNot}, "Idle")
        .When("Idle", {"Hint"}, "Hint")
        .When("Hint", {"Hint", Test::IsNot}, "Idle")
        .When("Hint", {"Falling"}, "Fall");
}

void BuildBlock(Block& block, const char* picture, Color popColor) {
    // Built once and shared by the blocks that come through here. A kind with other states has to
    // give its animator another controller afterwards, not change this one.
    static const auto animations = std::make_shared<const AnimatorController>(BlockAnimations("block"));
    SceneObject& visuals = block.Object().AddChild("Visuals");
    // Kept because BlockManager shows and hides a block through this child, apart from the root
    // object.
    block.VisualsChild = visuals;
    block.BlockSpriteRenderer = AddPicture(visuals, "Picture", picture, 0);
    block.PopColor = popColor;
    block.Object().Add<Animator>().Use(animations);
}

void AddColorBlocks(Match3AssetsList& assets) {
    for (int i = 0; i < 6; ++i) {
        BlockColor color = BlockColor(i);
        // The colour is captured by value, since the builder is kept by the template and outlives
        // this turn of the loop. The id keeps the spelling of the name and the picture takes it in
        // lower case: "Red" shows "piece/red".
        assets.Add(assets.Blocks, std::string(NameOf(color)), [color](SceneObject& root) {
            std::string picture = "piece/" + LowerCase(NameOf(color));
            BuildBlock<ColorBlock>(root, picture.c_str(), ColorOf(color));
        });
    }
    // On hard levels red is a chilli.
    assets.Add(assets.Blocks, "Red_Spicy", [](SceneObject& root) {
        // It bursts in the same colour as plain red; only the picture differs.
        BuildBlock<ColorBlock>(root, "piece/spicy", ColorOf(BlockColor::Red));
    });
}

}
