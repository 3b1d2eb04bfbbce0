/*
 * Registers under each id a function that builds a tile, or something shown on or between tiles,
 * on a given root object. The tile kinds share BuildTile and then add what is their own. Clips
 * address child pictures by name, and the views address animator parameters and events by name, so
 * these strings have to agree with their users.
 */
#include "kit/Layers.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/tiles/GrowingTile.h"
#include "match3/scene/pieces/tiles/WaterTile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

namespace {

// Tile uses both overlays without a null check, so every kind of tile has to get them here.
template<class Kind> Kind& BuildTile(SceneObject& root) {
    Kind& tile = root.Add<Kind>();
    root.Add<Collider>();
    SpriteRenderer& glow = AddPicture(root, "Glow", "ground/glow", -5);
    // Starts with no alpha and inactive, which is also the state that a finished glow returns to.
    glow.Tint = Color::Hex(0xFFF7D0).WithAlpha(0);
    glow.Object().SetActive(false);
    tile.GlowOverlay = glow;
    // Order -6 puts it behind the glow, which has -5.
    SceneObject& highlight = AddPicture(root, "Highlight", "ground/highlight", -6).Object();
    highlight.SetActive(false);
    tile.HighlightOverlay = highlight;
    return tile;
}

AnimatorController GrowerAnimations() {
    using Test = AnimatorController::Test;
    AnimatorController grower("grower");
    grower.Int("GrowerStage").Trigger("ResetGrower");
    const char* pictures[] = {"block/grower-0", "block/grower-1", "block/grower-2", "block/grower-3"};
    for (int stage = 0; stage < 4; ++stage) {
        // The squash is over after 0.35 seconds, but the last stage runs to 0.8. So the full plant
        // stands still for 0.45 seconds before it reports that it is ready.
        Clip clip("grower/stage-" + std::to_string(stage), stage == 3 ? 0.8f : 0.35f);
        clip.Picture("Picture", {{0, pictures[stage]}})
            .ScaleX("Picture", {{0, 1.1f}, {0.1f, 0.92f}, {0.22f, 1.04f}, {0.35f, 1}})
            .ScaleY("Picture", {{0, 0.85f}, {0.1f, 1.12f}, {0.22f, 0.97f}, {0.35f, 1}});
        if (stage == 3)
            clip.At(0.8f, "ReadyToSpawn");
        grower.State("Stage" + std::to_string(stage), std::move(clip));
    }
    // Each stage can be reached from each other one, which makes 4 * 3 = 12 transitions. So a
    // plant that is set up at stage 2 needs no steps between, and one at stage 3 can go back to 0.
    for (int stage = 0; stage < 4; ++stage)
        for (int from = 0; from < 4; ++from)
            if (from != stage)
                grower.When("Stage" + std::to_string(from), {"GrowerStage", Test::Equals, float(stage)},
                            "Stage" + std::to_string(stage));
    return grower;
}

}

void AddTiles(Match3AssetsList& assets) {
    assets.Add(assets.Tiles, "tile", [](SceneObject& root) { BuildTile<Tile>(root); });
    assets.Add(assets.Tiles, "water", [](SceneObject& root) { BuildTile<WaterTile>(root); });
    assets.Add(assets.Tiles, "tunnel_water", [](SceneObject& root) {
        BuildTile<WaterTile>(root);
        AddPicture(root, "Bridge", "ground/bridge", 100); // pieces pass below it
    });
    assets.Add(assets.Tiles, "growing", [](SceneObject& root) {
        BuildTile<GrowingTile>(root);
        AddPicture(root, "Picture", "block/grower-0", 0);
        root.Add<Animator>().Use(GrowerAnimations());
    });
    // Only for the flight: GrowingTile destroys it on landing, and the block manager places the
    // real piece.
    assets.Add(assets.Others, "GrowerFruit", [](SceneObject& root) {
        AddPicture(root, "Picture", "piece/orange", 0).Layer = Layers::Match3Effects;
    });
    assets.Add(assets.Others, "Exit", [](SceneObject& root) {
        AddPicture(root, "Picture", "ground/exit", 115).Object().SetLocalPosition({0, -0.5f});
        // The clip begins and ends at -0.5, where the picture was put, and dips by 0.08 halfway.
        root.Add<Animator>().Use(AnimatorController("exit").State(
            "Point",
            Clip("exit/point", 1.2f, true).MoveY("Picture", {{0, -0.5f}, {0.6f, -0.58f}, {1.2f, -0.5f}})));
    });
    // The flag is captured by value, because the function may run long after the loop variable is
    // gone.
    for (bool exit : {false, true})
        assets.Add(assets.Others, exit ? "TeleportExit" : "TeleportEntrance", [exit](SceneObject& root) {
            SceneObject& mouth =
                AddPicture(root, "Mouth", exit ? "ground/wormhole-exit" : "ground/wormhole", 115).Object();
            // A tile reaches half a unit from its middle, so the two mouths sit on opposite edges.
            mouth.SetLocalPosition({0, exit ? 0.5f : -0.5f});
            // Going back to Idle at the end makes the mouth ready for the next piece.
            root.Add<Animator>().Use(
                AnimatorController("wormhole")
                    .Trigger("Warp")
                    .State("Idle")
                    .State("Warp", Clip("wormhole/warp", 0.3f)
                                       .ScaleX("Mouth", {{0, 1}, {0.1f, 1.15f}, {0.3f, 1}})
                                       .ScaleY("Mouth", {{0, 1}, {0.1f, 1.4f}, {0.3f, 1}}))
                    .OnAny("Warp", "Warp")
                    .AtEnd("Warp", "Idle"));
        });
}

}
