/*
 * Registers the templates of the boosters and their effects by name in the assets list. Each entry
 * is a function that builds the object on an empty root: picture, values, animations and child
 * objects. The names of the clip events and of the children have to agree with the code that uses
 * them, such as the handlers that Booster and ColorBooster list, since they are joined by text
 * alone.
 */
#include "base/Text.h"
#include "kit/Layers.h"
#include "match3/scene/pieces/blocks/BlockTemplates.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/boosters/BoomBox.h"
#include "match3/scene/pieces/boosters/Booster.h"
#include "match3/scene/pieces/boosters/ColorBooster.h"
#include "match3/scene/pieces/boosters/DoubleColorBoosterEffect.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

namespace {

// Comes up out of the line that made it, and then stands still for a moment.
AnimatorController BoosterAnimations() {
    // Shoots up to 1.3, dips to 0.93 and settles at 1, while the flash fades in the first quarter
    // of a second. The event at the end opens the booster's tile; without it the tile would stay
    // locked until the booster is set off or recycled.
    return BlockAnimations("booster",
                           Clip("booster/appear", 0.45f)
                               .Scale("Picture", {{0, 0.2f}, {0.2f, 1.3f}, {0.32f, 0.93f}, {0.45f, 1}})
                               .Material("Picture", "_FlashAmount", {{0, 1}, {0.25f, 0}})
                               .At(0.45f, "OnBoosterSpawnAnimationEnd"));
}

// It burns behind the sweet as long as that waits to be set off.
void AddFuse(Booster& booster, Vec3 place) {
    // One controller for all fuses, made at the first call. Its size and its turn end where they
    // begin, so the loop has no jump.
    static const auto burning = std::make_shared<const AnimatorController>(AnimatorController("fuse").State(
        "Burning",
        Clip("booster/fuse", 0.6f, true)
            .Scale("Spark", {{0, 0.3f}, {0.13f, 0.36f}, {0.26f, 0.28f}, {0.42f, 0.34f}, {0.6f, 0.3f}})
            .Turn("Spark", {{0, 0}, {0.15f, 9}, {0.4f, -9}, {0.6f, 0}})));
    // Hangs on the picture's object and so moves and grows with it. It has an animator of its own,
    // which burns on whatever the booster's is doing.
    SceneObject& fuse = booster.BlockSpriteRenderer->Object().AddChild("Fuse");
    fuse.SetLocalPosition(place);
    AddPicture(fuse, "Spark", "effect/fuse", -1);
    fuse.Add<Animator>().Use(burning);
}

}

void AddBoosters(Match3AssetsList& assets) {
    // Both tables are static, so the builders can still read them after this function has
    // returned. The entry for a radius is one lower: the doughnut is entry 2 for radius 3.
    static const char* const pictures[] = {"booster/lollipop", "booster/ice-cream", "booster/doughnut",
                                           "booster/cupcake"};
    static constexpr Vec3 fuses[] = {{0.13f, 0.42f}, {0.1f, 0.46f}, {0.2f, 0.42f}, {0.08f, 0.46f}};
    for (int radius = 1; radius <= 4; ++radius)
        assets.Add(assets.Blocks, Format("Booster_{0}", radius), [radius](SceneObject& root) {
            auto& booster = BuildBlock<Booster>(root, pictures[radius - 1], Color::Hex(0xFFD9EA));
            booster.Radius = radius;
            // From radius 1 to 4 the wave's speed goes from 10 to 13, the ripple's radius from
            // 0.37 to 0.73 and its strength from 0.4 to 0.85.
            booster.BlastSpeed = 9 + float(radius);
            booster.ShockWaveRadius = 0.25f + 0.12f * float(radius);
            booster.ShockWaveStrength = 0.25f + 0.15f * float(radius);
            root.Get<Animator>()->Use(BoosterAnimations());
            AddFuse(booster, fuses[radius - 1]);
        });
    assets.Add(assets.Blocks, "Color_Booster", [](SceneObject& root) {
        auto& firefly = BuildBlock<ColorBooster>(root, "booster/firefly", Color::Hex(0xFFF3A0));
        SpriteRenderer& glow = AddPicture(*firefly.VisualsChild, "Glow", "ground/glow", -1);
        glow.UseLook(Material::Look::Additive);
        // Dark until ColorBooster::SetLook switches it on and tints it.
        glow.Object().SetActive(false);
        firefly.BodyGlow = glow.Object();
        // The event at the end of "Trigger" lets the sparks start. "Hover" begins at the size 1.2
        // and the height 0.12 where "Trigger" ends, so the change is not seen, and it goes on
        // while the sparks fly. "Flying" lasts as long as its switch is on, from SpawnFromUI to
        // Land.
        root.Get<Animator>()->Use(
            BlockAnimations("firefly")
                .Trigger("Trigger")
                .Bool("Flying")
                .State("Trigger", Clip("firefly/trigger", 0.3f)
                                      .Scale("Picture", {{0, 1}, {0.08f, 0.85f}, {0.2f, 1.35f}, {0.3f, 1.2f}})
                                      .MoveY("Picture", {{0, 0}, {0.3f, 0.12f}})
                                      .At(0.3f, "OnTriggerAnimationEnd"))
                .State("Hover", Clip("firefly/hover", 0.4f, true)
                                    .Scale("Picture", {{0, 1.2f}, {0.2f, 1.26f}, {0.4f, 1.2f}})
                                    .MoveY("Picture", {{0, 0.12f}, {0.2f, 0.16f}, {0.4f, 0.12f}}))
                .State("Flying", Clip("firefly/flying", 0.12f, true)
                                     .ScaleX("Picture", {{0, 1}, {0.06f, 0.9f}, {0.12f, 1}}))
                .OnAny("Trigger", "Trigger")
                .AtEnd("Trigger", "Hover")
                .When("Idle", {"Flying"}, "Flying")
                .When("Flying", {"Flying", AnimatorController::Test::IsNot}, "Land"));
    });
    // SpawnTrail tints one sprite and the trail that it finds among the children, so both kinds
    // have to be there.
    assets.Add(assets.Others, "FireFlyTrail", [](SceneObject& root) {
        AddPicture(root, "Glow", "particle/light", 1).Layer = Layers::Match3Effects;
        AddPicture(root, "Core", "particle/star", 2).Layer = Layers::Match3Effects;
        auto& trail = root.AddChild<TrailRenderer>("Trail");
        trail.Layer = Layers::Match3Effects;
        trail.Width = 0.22f;
    });
    // TriggerDouble copies it by this component, which therefore has to sit on the root.
    assets.Add(assets.Others, "DoubleColorBooster",
               [](SceneObject& root) { root.Add<DoubleColorBoosterEffect>(); });
    assets.Add(assets.Others, "MoveToBoosterFloater", [](SceneObject& root) {
        AddPicture(root, "Picture", "particle/star", 1).Layer = Layers::UIEffects;
        auto& trail = root.AddChild<TrailRenderer>("Trail");
        trail.Layer = Layers::UIEffects;
        trail.Tint = Color::Hex(0xFFE27A);
        trail.Width = 0.35f;
    });
    assets.Add(assets.Others, "BoomBox", [](SceneObject& root) {
        BoomBox& box = root.Add<BoomBox>();
        AddPicture(root, "Plate", "block/boombox", 125);
        // The slices lie between the plate and the candle and have no picture yet, as SetImages
        // gives them one. A level with more than six colours would need more slots here.
        for (int slot = 0; slot < 6; ++slot)
            box.Slices.push_back(AddPicture(root, "Slice", nullptr, 126));
        AddPicture(root, "Candle", "block/boombox-candle", 127);
    });
}

}
