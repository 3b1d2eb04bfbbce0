#include "tests/KeptText.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "match3/model/BoardQueries.h"
#include "match3/scene/pieces/blocks/Mushroom.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/board/PieceColors.h"
#include "match3/scene/pieces/collectables/LawnMower.h"
#include "match3/scene/pieces/overlays/Blocker.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/overlays/Ivy.h"
#include "match3/scene/pieces/tiles/GrowingTile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"

#include <cmath>

using namespace ORVO;
using namespace ORVO::Match3;

// Things on the board in slow motion, kept as text in `films/TEST.txt`:
//
//     a piece falls   0.05 x0.98/1.02  0.1 x0.96/1.04
//
// After that time it was as wide and as high; "y" is how far above its place, "r" its turn, "a" how much one
// sees of it, "f" the flash on it.
class MotionTest : public BoardTest {
protected:
    ~MotionTest() override { CompareWithKept("films", text); }

    // To a hundredth. What lies between two of them must not depend on the last bit.
    static std::string Short(double value) { return ToText(std::round(value * 100 + 0.02) / 100 + 0.0); }
    // All pictures of it, as they differ from the way in which they were drawn.
    static std::string Pose(const SceneObject& thing) {
        std::string pose;
        for (const SpriteRenderer* picture : thing.GetAllInChildren<SpriteRenderer>()) {
            const SceneObject& object = picture->Object();
            if (!object.IsActiveInScene() || !picture->Picture || picture->Tint.A < 0.01f)
                continue;
            const Vec3 size = object.WorldScale(), right = object.Right();
            const std::string& name = picture->Picture->Name;
            const std::string wide = Short(size.X), high = Short(size.Y),
                              above = Short(object.Position().Y - thing.Position().Y),
                              turn = ToText(int(std::lround(std::atan2(right.Y, right.X) * 180 / Pi))),
                              seen = Short(picture->Tint.A),
                              flash = Short(picture->MaterialValue("_FlashAmount"));
            pose += (pose.empty() ? "" : " +") + std::string(name, name.find('/') + 1);
            pose += wide == "1" && high == "1" ? "" : " x" + wide + (wide == high ? "" : "/" + high);
            pose += above == "0" ? "" : " y" + above;
            pose += turn == "0" ? "" : " r" + turn;
            pose += seen == "1" ? "" : " a" + seen;
            pose += flash == "0" ? "" : " f" + flash;
        }
        return pose;
    }
    static std::string HexOf(Color color) {
        char hex[8];
        auto part = [](float value) { return unsigned(std::lround(value * 255)); };
        std::snprintf(hex, sizeof hex, "#%02x%02x%02x", part(color.R), part(color.G), part(color.B));
        return hex;
    }
    void Watch(const char* name, const SceneObject& thing, double seconds, double step = 0.05) {
        text += name;
        std::string last, picture;
        const Ref<const SceneObject> there = thing;
        const double begun = Time::Game();
        for (int i = 1; i <= int(std::lround(seconds / step)); ++i) {
            while (Time::Game() < begun + i * step - 0.001)
                Engine::Frame();
            std::string pose = there && there->IsActiveInScene() ? Pose(*there) : "";
            if (pose == last)
                continue;
            last = pose;
            std::string now = pose.substr(0, pose.find(' '));
            text += "  " + Short(i * step) + " " +
                    (pose.empty()     ? "gone"
                     : now == picture ? Trim(pose.substr(now.size()))
                                      : pose);
            picture = now;
        }
        text += "\n";
    }
    std::string text;
};

TEST_F(MotionTest, EachThingMovesInItsOwnWay) {
    LevelView level = View("_ R G B Booster_1 Butterfly_Red Key_Red / Lawn_Mower_Red_0_1_0_Right Mushroom_2 "
                           "Growing_0 P+Bubble B+FlyTrap_2 W+Box_2 Color_Booster / Exit+O R G Ivy_0 B W P / "
                           "R _ _ _ _ _ R");
    level.WormHoles = {{{0, 0}, {6, 0}}};
    Play(level);
    Engine::RunFor(1);
    auto nobodyIsHinted = Game().Lessons.Take("slow motion");
    auto tile = [](int x, int y) -> Tile& { return ViewOf(*Game().Board().Grid.At(x, y)); };

    Block &piece = *tile(1, 3).Block, &other = *tile(2, 3).Block;
    auto set = [](Block& block, const char* name, bool on = true) { block.Animator->SetBool(name, on); };
    piece.Animator->SetTrigger("Spawn");
    Watch("a piece comes", piece.Object(), 0.3);
    set(piece, "Falling");
    Watch("it falls", piece.Object(), 0.2);
    set(piece, "Falling", false);
    Watch("it lands", piece.Object(), 0.3);
    set(piece, "Hint");
    Watch("it is in a hint", piece.Object(), 1.1, 0.1);
    set(piece, "Hint", false);
    Watch("the hint is over", piece.Object(), 0.2);
    piece.EnableShaking(true);
    Watch("it shakes", piece.Object(), 0.2);
    piece.EnableShaking(false);
    Watch("it shakes no more", piece.Object(), 0.1);
    piece.Animator->SetTrigger("Destroy");
    Watch("it bursts", piece.Object(), 0.2);
    other.Animator->SetTrigger("BoosterForming");
    Watch("it becomes part of a sweet", other.Object(), 0.3);

    Block& sweet = *tile(4, 3).Block;
    Watch("a fuse burns", sweet.Object(), 0.6, 0.1);
    sweet.Animator->SetTrigger("Spawn");
    Watch("a sweet comes", sweet.Object(), 0.5);
    Block& firefly = *tile(6, 2).Block;
    set(firefly, "Flying");
    Watch("a firefly flies", firefly.Object(), 0.15);
    set(firefly, "Flying", false);
    Watch("it lands", firefly.Object(), 0.3);
    Block& butterfly = *tile(5, 3).Block;
    butterfly.Animator->SetTrigger("CustomIdle");
    Watch("a butterfly hops", butterfly.Object(), 0.5);
    Block& key = *tile(6, 3).Block;
    key.Animator->SetTrigger("Custom");
    Watch("a key turns", key.Object(), 0.35);
    Block& mower = *tile(0, 2).Block;

    auto& mushroom = static_cast<Mushroom&>(*tile(1, 2).Block);
    Watch("a mushroom nods", mushroom.Object(), 2.4, 0.4);
    mushroom.TakeHit();
    Watch("it ducks", mushroom.Object(), 0.7, 0.1);
    mushroom.PlayDestroyAnimation();
    Watch("it goes", mushroom.Object(), 0.3);
    Tile& plant = tile(2, 2);
    for (const char* stage : {"a plant grows", "and grows", "and is full"}) {
        plant.IncreaseStage();
        Watch(stage, plant.Object(), 0.4);
    }

    Bubble& bubble = *tile(3, 2).Bubble;
    Watch("a bubble breathes", bubble.Object(), 1.8, 0.3);
    for (const char* time : {"", " again"}) {
        auto rise = [&](bool on) { bubble.Get<Animator>()->SetBool("RiseUp", on); };
        rise(true);
        Watch(Format("it rises{0}", time).c_str(), bubble.Object(), 0.15);
        rise(false);
        Watch(Format("it comes to rest{0}", time).c_str(), bubble.Object(), 0.15);
        rise(true);
        Watch(Format("it goes on at once{0}", time).c_str(), bubble.Object(), 0.15);
        rise(false);
        Watch(Format("it rests{0}", time).c_str(), bubble.Object(), 0.5);
        bubble.EnableShaking(true);
        Watch(Format("it shakes{0}", time).c_str(), bubble.Object(), 0.2);
        bubble.EnableShaking(false);
        Watch(Format("it shakes no more{0}", time).c_str(), bubble.Object(), 0.1);
    }
    bubble.PlayMatchAnimation();
    Watch("it bursts", bubble.Object(), 0.2);

    Blocker& trap = *tile(4, 2).Blockers[0];
    trap.TakeHit();
    Watch("a fly trap opens", trap.Object(), 0.3);
    trap.SetLayersAndImage(2);
    Watch("it closes", trap.Object(), 0.3);
    for (bool full : {false, true}) {
        trap.Get<Animator>()->SetBool("Full", full);
        Watch(full ? "it has something again" : "it is empty", trap.Object(), 0.3);
    }
    trap.Get<Animator>()->SetBool("Full", false);
    Engine::RunFor(0.3);
    trap.TakeHit();
    Watch("it opens all the same", trap.Object(), 0.3);
    trap.TakeHit();
    Watch("it goes", trap.Object(), 0.2);
    Blocker& crate = *tile(5, 2).Blockers[0];
    crate.TakeHit();
    Watch("a crate is hit", crate.Object(), 0.3);
    Ivy& ivy = *tile(3, 1).Ivy;
    ivy.Grow();
    Watch("ivy comes", ivy.Object(), 0.45);
    for (bool locked : {true, false}) {
        ivy.SetLocked(locked);
        Watch(locked ? "it hardens" : "it softens", ivy.Object(), 0.35);
    }
    ivy.Destroy();
    Watch("it is cut", ivy.Object(), 0.3);
    Watch("an exit points down", tile(0, 1).Object(), 1.2, 0.3);
    tile(0, 0).PlayTeleport();
    Watch("something goes into a wormhole", tile(0, 0).Object(), 0.35);
    Game().TryMoveTileInDirection(*tile(6, 1).TileInternal, {0, 1});
    Watch("a firefly is set off", firefly.Object(), 1.2, 0.1);
    static_cast<LawnMower&>(mower).FloaterTargetReached();
    Watch("a mower drives", mower.Object(), 0.5);
}

TEST_F(MotionTest, AButterflyGrowsWhereItComesIn) {
    LevelView level = View(BesideAMove("G R / Butterfly_Entry+R G"));
    level.MaxConcurrentButterflies = 1;
    level.Goals = {{GoalType::Butterfly, 9}};
    Play(level);
    Engine::RunFor(0.6);
    MoveBeside();
    auto butterflies = [] { return GetTilesWith(Game().Board().Grid, BlockType::Butterfly); };
    ASSERT_TRUE(Engine::RunUntil([&] { return !butterflies().empty(); }, 10));
    Watch("a butterfly comes", ViewOf(*butterflies().front()).Block->Object(), 0.4);
}

// The first crumbs have the piece's colour, the others are deeper or paler.
TEST_F(MotionTest, WhatBurstsKeepsItsColour) {
    Play(View("R G B R / G R P B"));
    auto tell = [&](const std::string& name, BoardEffects::Kind kind, Color color) {
        Game().Effects->Play(kind, {}, color);
        std::vector<std::string> colors;
        for (const ParticleSystem* system : Game().Effects->Object().GetAllInChildren<ParticleSystem>())
            if (system->Object().Position().XY() == Vec2())
                for (Color each : system->Settings.Colors)
                    if (std::string hex = HexOf(each); !Contains(colors, hex))
                        colors.push_back(hex);
        text += name + ": " + Join(colors, " ") + "\n";
        Game().Effects->Play(kind, {1, 1});
    };
    for (BlockColor color : {BlockColor::Purple, BlockColor::Blue, BlockColor::White, BlockColor::Red,
                             BlockColor::Orange, BlockColor::Green, BlockColor::Brown})
        tell(std::string(NameOf(color)), BoardEffects::Pop, ColorOf(color));
    tell("a blast in orange", BoardEffects::Blast, ColorOf(BlockColor::Orange));
}
