/*
 * Registers the recipes from which collectable pieces are built, by name, in the list of assets.
 * AddCollectableBlocks only stores functions; each builds its piece on the root object it is given
 * when it is called. Pieces that come in colours go through AddColored, which makes one recipe for
 * each colour and lets a Finish function add animations or further pictures after BuildBlock. The
 * mower's track and the firework's rocket are no blocks and go into a list of their own.
 */
#include "base/Text.h"
#include "kit/Layers.h"
#include "match3/scene/pieces/blocks/BlockTemplates.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "match3/scene/pieces/collectables/Bunny.h"
#include "match3/scene/pieces/collectables/Butterfly.h"
#include "match3/scene/pieces/collectables/FallingObject.h"
#include "match3/scene/pieces/collectables/FireFlyJar.h"
#include "match3/scene/pieces/collectables/Firework.h"
#include "match3/scene/pieces/collectables/GardenHose.h"
#include "match3/scene/pieces/collectables/HoneyJar.h"
#include "match3/scene/pieces/collectables/Key.h"
#include "match3/scene/pieces/collectables/LawnMower.h"
#include "match3/scene/pieces/collectables/MoveBonus.h"
#include "match3/scene/pieces/collectables/MysteryBag.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Label.h"

namespace ORVO::Match3 {

namespace {

// One for each colour.
template<class Kind> void AddColored(Match3AssetsList& assets, const char* id, const char* picture,
                                     void (*more)(Kind&, BlockColor) = nullptr) {
    // Relies on the colours having the values 0 to 5 without a gap.
    for (int i = 0; i < 6; ++i) {
        BlockColor color = BlockColor(i);
        std::string name(NameOf(color));
        // Everything is captured by value because the recipe runs after this loop is over. The
        // pointers id and picture stay good as long as callers pass string literals.
        assets.Add(assets.Blocks, id + name, [=](SceneObject& root) {
            // Kept in a variable so that the characters handed to BuildBlock live through the
            // call. Without a picture BuildBlock gets null, and the Finish function has to show
            // one.
            std::string colored = picture ? InColor(picture, color) : "";
            Kind& block = BuildBlock<Kind>(root, picture ? colored.c_str() : nullptr, ColorOf(color));
            if (more)
                more(block, color);
        });
    }
}

// One full turn in 0.3 seconds, swelling to 1.4 on the way. The trigger may start it from any
// state.
void FinishKey(Key& key, BlockColor) {
    key.Get<ORVO::Animator>()->Use(BlockAnimations("key")
                                       .Trigger("Custom")
                                       .State("Fly", Clip("key/fly", 0.3f)
                                                         .Turn("Picture", {{0, 0}, {0.3f, 360}})
                                                         .Scale("Picture", {{0, 1}, {0.1f, 1.4f}, {0.3f, 1}}))
                                       .OnAny("Custom", "Fly"));
}

// The picture is squeezed to 0.4 of its width twice, as two beats of the wings. The clip has the
// length of HopTime, and AtEnd then leads back to Idle.
void FinishButterfly(Butterfly& butterfly, BlockColor) {
    butterfly.Get<Animator>()->Use(
        BlockAnimations("butterfly")
            .Trigger("CustomIdle")
            .State("Hop", Clip("butterfly/hop", Butterfly::HopTime)
                              .ScaleX("Picture", {{0, 1}, {0.1f, 0.4f}, {0.2f, 1}, {0.3f, 0.4f}, {0.4f, 1}}))
            .OnAny("CustomIdle", "Hop")
            .AtEnd("Hop", "Idle"));
}

void FinishLawnMower(LawnMower& mower, BlockColor color) {
    // The order here fixes the index of each direction in ImageSprites: 0 is up, 1 right, 2 down
    // and 3 left. A new mower shows the first, so it faces up.
    for (const char* direction : {"up", "right", "down", "left"})
        mower.ImageSprites.push_back(
            Sprites::Get(Format("{0}-{1}", InColor("block/mower", color), direction)));
    ShowPicture(*mower.BlockSpriteRenderer, mower.ImageSprites.front());
    // The gauge has order 1 and the cap order 2, so the cap lies over it. The cap is hidden until
    // the mower's own code shows it.
    mower.TopMask = AddPicture(*mower.VisualsChild, "Gauge", "block/mower-gauge", 1).Object();
    mower.TopCap = AddPicture(*mower.VisualsChild, "Cap", "block/mower-full", 2).Object();
    mower.TopCap->SetActive(false);
    // Driving is a looping shake of a tenth of a second, entered from Idle while the flag is set.
    mower.Get<Animator>()->Use(
        BlockAnimations("mower")
            .Bool("Driving")
            .State("Driving",
                   Clip("mower/driving", 0.1f, true).MoveY("Visuals", {{0, 0}, {0.05f, 0.03f}, {0.1f, 0}}))
            .When("Idle", {"Driving"}, "Driving"));
}

}

void AddCollectableBlocks(Match3AssetsList& assets) {
    assets.Add(assets.Blocks, "Falling", [](SceneObject& root) {
        auto& falling = BuildBlock<FallingObject>(root, "block/falling", Color::Hex(0xF2C14E));
        falling.LandSound = "board/land-china";
        falling.DestroySound = falling.CollectSound = "board/fall";
    });
    assets.Add(assets.Blocks, "HoneyJar", [](SceneObject& root) {
        BuildBlock<HoneyJar>(root, "block/honey-jar", Color::Hex(0xF6B83C)).DestroySound = "elements/jam";
    });
    assets.Add(assets.Blocks, "FireFlyJar", [](SceneObject& root) {
        auto& jar = BuildBlock<FireFlyJar>(root, "block/firefly-jar", Color::Hex(0xFFF3A0));
        jar.DestroySound = "elements/jar";
        constexpr Vec3 places[] = {
            {-0.12f, -0.12f}, {0.13f, -0.08f}, {0, 0.06f}, {-0.14f, 0.14f}, {0.14f, 0.16f}};
        // The order matters: FireFlyJar takes bees from the end of the list, so the one at the
        // upper right leaves first. Bees are never added later, so five is the most that a jar can
        // show.
        for (Vec3 place : places) {
            SceneObject& bee = AddPicture(*jar.VisualsChild, "Bee", "block/firefly-small", 1).Object();
            bee.SetLocalPosition(place);
            jar.Bees.push_back(bee);
        }
    });
    // Gives Move_Bonus_1 to Move_Bonus_5, with the labels +1 to +5. The number is captured by
    // value, so each recipe keeps its own.
    for (int moves = 1; moves <= 5; ++moves)
        assets.Add(assets.Blocks, Format("Move_Bonus_{0}", moves), [moves](SceneObject& root) {
            auto& bonus = BuildBlock<MoveBonus>(root, "block/move-bonus", Color::Hex(0x7CC94A));
            auto& text = bonus.VisualsChild->AddChild<Label>("Text");
            text.SetText(Format("+{0}", moves));
            text.SetLook("white-brown");
            text.Size = 45;
            text.Layer = Layers::Match3;
            text.Order = 1;
            bonus.MoveTextRenderer = text;
        });
    // The prefix and the name of the colour make up the asset's name, so these prefixes must match
    // what is looked up elsewhere.
    AddColored<Key>(assets, "Key_", "block/key", FinishKey);
    AddColored<MysteryBag>(assets, "MysteryBag_", "block/bag");
    AddColored<Butterfly>(assets, "Butterfly_", "block/butterfly", FinishButterfly);
    AddColored<Firework>(assets, "Firework_", "block/firework");
    // Has no picture here, as FinishLawnMower loads four for each colour.
    AddColored<LawnMower>(assets, "Lawn_Mower_", nullptr, FinishLawnMower);
    assets.Add(assets.Blocks, "Bunny", [](SceneObject& root) {
        BuildBlock<Bunny>(root, "block/bunny", Color::Hex(0xFFFFFF)).BlockSpriteRenderer->Order = 110;
    });
    assets.Add(assets.Blocks, "GardenHose", [](SceneObject& root) {
        BuildBlock<GardenHose>(root, "block/hose-tap-0", Color::Hex(0x5FB0E8));
    });
    // Order -1 puts the track beneath the pieces of the same layer.
    assets.Add(assets.Others, "LawnMowerTrack", [](SceneObject& root) {
        auto& track = root.Add<LineRenderer>();
        track.Layer = Layers::Match3;
        track.Order = -1;
        track.Width = 0.7f;
        track.Tint = track.EndTint = Color::Hex(0xC6EE8A, 0.6f);
    });
    // Firework::PlayDestroyAnimation looks this up by name. The picture starts empty because the
    // rocket's colour is known only when it is launched.
    assets.Add(assets.Others, "FireworkRocket", [](SceneObject& root) {
        root.Add<FireworkRocket>();
        AddPicture(root, "Picture", nullptr, 0).Layer = Layers::Match3Effects;
        auto& trail = root.AddChild<TrailRenderer>("Trail");
        trail.Layer = Layers::Match3Effects;
        trail.Tint = Color::Hex(0xFFE9A0);
    });
}

}
