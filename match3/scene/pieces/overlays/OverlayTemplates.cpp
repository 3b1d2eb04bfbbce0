/*
 * Registers, by id, the functions that build overlays, ropes and walls out of child objects,
 * pictures and animations. Plain layered pieces go through BuildOverlay and share one animator;
 * FlyTrap, Bubble and Ivy have state machines of their own. Clips address children by name and
 * call back by event name, so the names given here must agree with those the components use.
 */
#include "base/Text.h"
#include "kit/Layers.h"
#include "kit/audio/AudioAsset.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/JoinedPictures.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/overlays/Fish.h"
#include "match3/scene/pieces/overlays/FlyTrap.h"
#include "match3/scene/pieces/overlays/HiddenObject.h"
#include "match3/scene/pieces/overlays/Honey.h"
#include "match3/scene/pieces/overlays/Ivy.h"
#include "match3/scene/pieces/overlays/LilyPad.h"
#include "match3/scene/pieces/overlays/Rope.h"
#include "match3/scene/pieces/overlays/TableCloth.h"
#include "match3/scene/pieces/overlays/TallGrass.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Label.h"

namespace ORVO::Match3 {

namespace {

// Orders within the board's layer: the ground lies below the blocks, which are at 0.
constexpr int HiddenOrder = -30, GrassOrder = -20, StoneOrder = -15, WaterOrder = -12, IceOrder = 5,
              EdgeOrder = 120, ClothOrder = 130;

// How an overlay looks and sounds.
struct Look {
    // Only a pointer: the text must live until BuildOverlay has put the sprite names together.
    const char* Picture; // with the number of layers behind it
    int Layers;
    BoardEffects::Kind Chips;
    const char* Sound; // the last layer has its own if there is one: "…-last"
};

void BuildOverlay(TileOverlay& overlay, const Look& look, int order) {
    // Built on the first call and shared by the overlays that come after. The trigger Destroy
    // plays Hit, which then goes back to Idle. SwitchLayerImageWithParticle comes at 0.05 seconds,
    // when the flash is brightest, so the change of picture is hidden in it.
    static const auto animations = std::make_shared<const AnimatorController>(
        AnimatorController("overlay")
            .Trigger("Destroy")
            .State("Idle")
            .State("Hit", Clip("overlay/hit", 0.24f)
                              .Scale("Picture", {{0, 1}, {0.06f, 1.12f}, {0.14f, 0.96f}, {0.24f, 1}})
                              .Material("Picture", "_FlashAmount", {{0, 0}, {0.05f, 0.5f}, {0.2f, 0}})
                              .At(0.05f, "SwitchLayerImageWithParticle"))
            .OnAny("Destroy", "Hit")
            .AtEnd("Hit", "Idle"));
    SceneObject& visuals = overlay.Object().AddChild("Visuals");
    overlay.VisualsChild = visuals;
    overlay.SpriteChild = AddPicture(visuals, "Picture", nullptr, order);
    // One layer is at index 0: blocker/ice gives blocker/ice-1 and blocker/ice-2. With 0 layers
    // the loop adds nothing.
    for (int layer = 1; layer <= look.Layers; ++layer)
        overlay.LayerSprites.push_back(Sprites::Get(Format("{0}-{1}", look.Picture, layer)));
    overlay.Chips = look.Chips;
    overlay.LayerSound = overlay.FinalSound = look.Sound;
    // For elements/box this looks for elements/box-last; without such an asset both sounds stay
    // the same.
    if (std::string last = overlay.LayerSound + "-last"; AudioAsset::Get(last))
        overlay.FinalSound = last;
    overlay.Object().Add<Animator>().Use(animations);
}

// The look is copied into the function, which may run long after this call; its texts are literals
// and outlast it. IceOrder puts these blockers above the blocks.
template<class Kind = Blocker> void AddBlocker(Match3AssetsList& assets, const char* id, Look look) {
    assets.Add(assets.Blockers, id,
               [look](SceneObject& root) { BuildOverlay(root.Add<Kind>(), look, IceOrder); });
}

AnimatorController BubbleAnimations() {
    // Rising, Resting and Idle follow without a jump: Rising ends on 0.94 by 1.07, Resting starts
    // there and ends on 1 by 1.03, where Idle starts. Rising has no end of its own and lasts until
    // RiseUp is off or Match comes.
    return AnimatorController("bubble")
        .Bool("RiseUp")
        .Bool("Shaking")
        .Trigger("Match")
        .State("Idle", Clip("bubble/idle", 1.8f, true)
                           .ScaleX("Picture", {{0, 1}, {0.9f, 1.03f}, {1.8f, 1}})
                           .ScaleY("Picture", {{0, 1.03f}, {0.9f, 1}, {1.8f, 1.03f}}))
        .State("Rising", Clip("bubble/rising", 0.12f)
                             .ScaleX("Picture", {{0, 1}, {0.12f, 0.94f}})
                             .ScaleY("Picture", {{0, 1.03f}, {0.12f, 1.07f}}))
        .State("Resting",
               Clip("bubble/resting", 0.28f)
                   .ScaleX("Picture", {{0, 0.94f}, {0.08f, 1.08f}, {0.17f, 0.98f}, {0.28f, 1}})
                   .ScaleY("Picture", {{0, 1.07f}, {0.08f, 0.94f}, {0.17f, 1.05f}, {0.28f, 1.03f}}))
        .State("Shaking", Clip("bubble/shaking", 0.16f, true)
                              .Turn("Picture", {{0, 0}, {0.04f, -8}, {0.12f, 8}, {0.16f, 0}}))
        .State("Match", Clip("bubble/burst", 0.16f)
                            .Scale("Picture", {{0, 1}, {0.16f, 1.4f}})
                            .Fade("Picture", {{0, 1}, {0.16f, 0}})
                            .At(0.16f, "OnDestroyAnimationEnd"))
        .OnAny("Match", "Match")
        .When("Idle", {"RiseUp"}, "Rising")
        .When("Resting", {"RiseUp"}, "Rising")
        .When("Rising", {"RiseUp", AnimatorController::Test::IsNot}, "Resting")
        .AtEnd("Resting", "Idle")
        .When("Idle", {"Shaking"}, "Shaking")
        .When("Shaking", {"Shaking", AnimatorController::Test::IsNot}, "Idle");
}

AnimatorController FlyTrapAnimations() {
    auto layers = [](int count) {
        return AnimatorController::Condition{"Layers", AnimatorController::Test::Equals, float(count)};
    };
    // A trap begins Closed with 2 layers. The first hit brings 1 and Open, the second 0 and, from
    // whatever state, Gone, whose event at 0.16 seconds takes the trap off the board. Full only
    // matters while it is closed: a trap without a block goes flat in Empty until it has one. With
    // no block and 1 layer it reaches Open either way, directly or through Empty.
    return AnimatorController("flytrap")
        .Int("Layers", 2)
        .Bool("Full")
        .State("Closed", Clip("flytrap/closed", 0.25f)
                             .Scale("Picture", {{0, 1.15f}, {0.1f, 0.94f}, {0.25f, 1}})
                             .Picture("Picture", {{0, "blocker/flytrap-2"}})
                             .At(0.05f, "PlayCloseAudio"))
        // There is nothing in it.
        .State("Empty", Clip("flytrap/empty", 0.2f)
                            .ScaleX("Picture", {{0, 1}, {0.2f, 0.94f}})
                            .ScaleY("Picture", {{0, 1}, {0.2f, 0.62f}}))
        .State("Open", Clip("flytrap/open", 0.25f)
                           .Scale("Picture", {{0, 0.94f}, {0.1f, 1.1f}, {0.25f, 1}})
                           .Picture("Picture", {{0, "blocker/flytrap-1"}})
                           .At(0.05f, "PlayOpenAudio"))
        // Over before anything falls: what it has held falls with the others.
        .State("Gone", Clip("flytrap/gone", 0.16f)
                           .Scale("Picture", {{0, 1}, {0.05f, 1.15f}, {0.16f, 0}})
                           .At(0.16f, "OnDestroyAnimationEnd"))
        .When("", layers(0), "Gone")
        .When("Closed", layers(1), "Open")
        .When("Closed", {"Full", AnimatorController::Test::IsNot}, "Empty")
        .When("Empty", layers(1), "Open")
        .When("Empty", {"Full"}, "Closed")
        .When("Open", layers(2), "Closed");
}

AnimatorController IvyAnimations() {
    using Test = AnimatorController::Test;
    // Destroyed can be reached from any state, and its clip ends with DestroyObject, on which Ivy
    // removes the object. Locked can cut Grow short. Grow scales Back up from 0, so it suits only
    // ivy that has just arrived.
    return AnimatorController("ivy")
        .Trigger("Grow")
        .Bool("Locked")
        .Bool("Destroyed")
        .State("Idle")
        .State("Grow", Clip("ivy/grow", 0.4f).Scale("Back", {{0, 0}, {0.28f, 1.1f}, {0.4f, 1}}))
        .State("Locked", Clip("ivy/lock", 0.3f)
                             .Active("Front", {{0, true}})
                             .Scale("Front", {{0, 0.6f}, {0.2f, 1.08f}, {0.3f, 1}}))
        .State("Destroyed",
               Clip("ivy/destroy", 0.25f).Scale("Back", {{0, 1}, {0.25f, 0}}).At(0.25f, "DestroyObject"))
        .OnAny("Grow", "Grow")
        .When("", {"Destroyed"}, "Destroyed")
        .When("Idle", {"Locked"}, "Locked")
        .When("Grow", {"Locked"}, "Locked")
        .AtEnd("Grow", "Idle")
        .When("Locked", {"Locked", Test::IsNot}, "Idle");
}

void AddBlockers(Match3AssetsList& assets) {
    AddBlocker(assets, "Box", {"blocker/box", 6, BoardEffects::Splinters, "elements/box"});
    AddBlocker(assets, "Chain", {"blocker/chain", 2, BoardEffects::Shards, "elements/chain"});
    AddBlocker(assets, "Ice", {"blocker/ice", 2, BoardEffects::Shards, "elements/ice"});
    AddBlocker<Rock>(assets, "Rock", {"blocker/rock", 2, BoardEffects::Pebbles, "elements/rock"});
    AddBlocker(assets, "Lock", {"blocker/lock", 3, BoardEffects::Splinters, "elements/lock"});
    AddBlocker<TallGrass>(assets, "TallGrass",
                          {"blocker/tall-grass", 3, BoardEffects::Grass, "elements/tall-grass"});
    auto colorBox = [&assets](const std::string& id, const std::string& picture) {
        // These names are put together at run time, so the function keeps a string of its own; a
        // pointer to the caller's text would dangle by the time a box is built.
        assets.Add(assets.Blockers, id, [picture](SceneObject& root) {
            BuildOverlay(root.Add<Blocker>(), {picture.c_str(), 3, BoardEffects::Splinters, "elements/box"},
                         IceOrder);
        });
    };
    for (int i = 0; i < 6; ++i) {
        // A colour named Red gives the id Box_Red and the pictures blocker/box-red-1 to
        // blocker/box-red-3.
        std::string color(NameOf(BlockColor(i)));
        colorBox("Box_" + color, "blocker/box-" + LowerCase(color));
    }
    colorBox("Box_Red_Spicy", "blocker/box-spicy"); // on hard levels red is a chilli
    assets.Add(assets.Blockers, "Honey", [](SceneObject& root) {
        Honey& honey = root.Add<Honey>();
        // No layers here: which picture honey shows depends on its neighbours, and Honey takes it
        // from the two sets of rules below.
        BuildOverlay(honey, {"", 0, BoardEffects::Honey, "elements/honey"}, IceOrder);
        honey.HoneyTileRules = &JoinedPictures("blocker/honey");
        honey.DoubleHoneyTileRules = &JoinedPictures("blocker/honey-double");
    });
    // Not through BuildOverlay, as the clips change the pictures themselves and the animator
    // follows Layers and Full.
    assets.Add(assets.Blockers, "FlyTrap", [](SceneObject& root) {
        FlyTrap& trap = root.Add<FlyTrap>();
        SceneObject& visuals = root.AddChild("Visuals");
        trap.VisualsChild = visuals;
        trap.SpriteChild = AddPicture(visuals, "Picture", "blocker/flytrap-2", IceOrder);
        // Beside Visuals, not in it: the block isn't hidden when OnDestroyAnimationEnd switches
        // Visuals off, and the clips that scale Picture leave it alone.
        trap.BlockParent = root.AddChild("Block");
        root.Add<Animator>().Use(FlyTrapAnimations());
    });
    assets.Add(assets.Blockers, "Bubble", [](SceneObject& root) {
        Bubble& bubble = root.Add<Bubble>();
        bubble.VisualsChild = root.AddChild("Visuals");
        AddPicture(*bubble.VisualsChild, "Picture", "blocker/bubble", IceOrder);
        bubble.BlockParent = root.AddChild("Block");
        root.Add<Animator>().Use(BubbleAnimations());
    });
}

}

void AddOverlays(Match3AssetsList& assets) {
    AddBlockers(assets);
    // Grass at -20 lies under stone at -15, and both cover the hidden object at -30.
    assets.Add(assets.Others, "Grass", [](SceneObject& root) {
        BuildOverlay(root.Add<TileOverlay>(), {"ground/grass", 3, BoardEffects::Grass, "elements/grass"},
                     GrassOrder);
    });
    assets.Add(assets.Others, "Stone", [](SceneObject& root) {
        BuildOverlay(root.Add<TileOverlay>(), {"ground/stone", 3, BoardEffects::Pebbles, "elements/stone"},
                     StoneOrder);
    });
    assets.Add(assets.Others, "Ivy", [](SceneObject& root) {
        root.Add<Ivy>();
        // Back at -15 lies under the blocks, Front at 6 over them and over the blockers at 5.
        // Front is off until the clip of Locked turns it on.
        AddPicture(root, "Back", "ground/ivy", StoneOrder);
        AddPicture(root, "Front", "ground/ivy-locked", IceOrder + 1).Object().SetActive(false);
        root.Add<Animator>().Use(IvyAnimations());
    });
    assets.Add(assets.Others, "LilyPad", [](SceneObject& root) {
        root.Add<LilyPad>();
        AddPicture(root, "Picture", "ground/lily-pad", WaterOrder);
    });
    assets.Add(assets.Others, "Fish", [](SceneObject& root) {
        root.Add<Fish>();
        // One below the lily pads, so that fish swim under them.
        AddPicture(root, "Picture", "ground/fish", WaterOrder - 1);
    });
    assets.Add(assets.Others, "HiddenObject", [](SceneObject& root) {
        HiddenObject& hidden = root.Add<HiddenObject>();
        hidden.Picture = AddPicture(root, "Picture", "ground/hidden", HiddenOrder);
    });
    assets.Add(assets.Others, "TableCloth", [](SceneObject& root) {
        TableCloth& cloth = root.Add<TableCloth>();
        // From the bottom up: cloth and checks 130, crumbs 131, roll 132, pie 133, filling 134,
        // piece 135, count 136. The roll thus passes over the crumbs.
        cloth.ClothSprite = AddPicture(root, "Cloth", "ground/cloth", ClothOrder);
        // A child of the cloth, so that it shrinks with it in RollUp.
        cloth.Checks = AddPicture(cloth.ClothSprite->Object(), "Checks", "ground/cloth-checks", ClothOrder);
        cloth.Checks->Shape = SpriteRenderer::Mode::Tiled;
        cloth.RollSprite = AddPicture(root, "Roll", "ground/cloth-roll", ClothOrder + 2);
        // On the root, not the cloth, so that rolling up doesn't squash it. Filling, piece and
        // count are its children and swing and shrink with it.
        SceneObject& pie = AddPicture(root, "Pie", "ground/pie", ClothOrder + 3).Object();
        cloth.FloaterTarget = pie;
        cloth.Filling = AddPicture(pie, "Filling", nullptr, ClothOrder + 4);
        cloth.BlockRenderer = AddPicture(pie, "Piece", nullptr, ClothOrder + 5);
        cloth.BlockRenderer->Object().SetLocalScale(0.42f);
        auto& count = pie.AddChild<Label>("Count");
        count.Object().SetLocalPosition({0.3f, -0.3f});
        count.SetLook("white-brown");
        count.Size = 40;
        count.Layer = Layers::Match3;
        count.Order = ClothOrder + 6;
        cloth.CounterText = count;
        cloth.CrumbOrder = ClothOrder + 1;
    });
}

void AddRopesAndWalls(Match3AssetsList& assets) {
    for (bool top : {true, false}) {
        // The pictures lie on their edge, drawn for the upper one.
        auto onEdge = [top](SceneObject& object) {
            // A quarter turn takes the left end of the picture to the bottom: Post1, at -0.5 along
            // the edge, ends up at (-0.5, 0.5) on an upper edge and at (-0.5, -0.5) on a left one.
            object.SetLocalPosition(top ? Vec3(0, 0.5f) : Vec3(-0.5f, 0));
            object.SetLocalRotation(Quat::AboutZ(top ? 0.0f : 90.0f));
        };
        // onEdge is captured as a copy, since the local one is gone after this pass of the loop.
        assets.Add(assets.Walls, top ? "Wall_Top" : "Wall_Left", [onEdge](SceneObject& root) {
            onEdge(AddPicture(root, "Picture", "ground/wall", EdgeOrder).Object());
        });
        assets.Add(assets.Ropes, top ? "Rope_Top" : "Rope_Left", [onEdge](SceneObject& root) {
            Rope& rope = root.Add<Rope>();
            SceneObject& edge = root.AddChild("Edge");
            onEdge(edge);
            rope.SpriteRope = AddPicture(edge, "Rope", nullptr, EdgeOrder);
            // One layer is at index 0; Rope::Setup shows the third picture for 3 layers or more.
            for (int layer = 1; layer <= 3; ++layer)
                rope.RopeLayers.push_back(Sprites::Get(Format("ground/rope-{0}", layer)));
            auto post = [&](const char* name, float x) {
                // One above the rope, to cover its ends.
                SpriteRenderer& picture = AddPicture(edge, name, "ground/rope-post", EdgeOrder + 1);
                picture.Object().SetLocalPosition({x, 0});
                return Ref<SpriteRenderer>(picture);
            };
            rope.SpritePot1 = post("Post1", -0.5f);
            rope.SpritePot2 = post("Post2", 0.5f);
        });
    }
}

}
