#include "tests/match3/scene/display/LevelGameTest.h"

using namespace ORVO;

using SelectionTest = Match3::LevelGameTest;

// A player may think for long about where the piece shall go.
TEST_F(SelectionTest, TheRingRoundAPieceKeepsMoving) {
    Begin(EasyLevel());
    StartLevel();
    Level().SelectTile(*Level().Board().Grid.At(2, 2));
    const SceneObject& ring = *Level().SelectionIndicator->FindChild("Picture");
    ASSERT_TRUE(ring.IsActiveInScene());
    Engine::RunFor(2);
    const Vec3 size = ring.LocalScale();
    EXPECT_TRUE(Engine::RunUntil([&] { return ring.LocalScale() != size; }, 1));
}
