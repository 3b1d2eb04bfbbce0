#include "platform/Walking.h"

#include "tests/platform/EngineTest.h"

using namespace ORVO;

namespace {

// A garden of 20 × 10 with a pond across most of it, and an island of its own.
class WalkingTest : public EngineTest {
protected:
    void SetUp() override {
        Ground::Set({{{400, 380}, {420, 380}, {420, 390}, {400, 390}},
                     {{430, 380}, {435, 380}, {435, 385}, {430, 385}}},
                    {{{409, 380}, {411, 380}, {411, 388}, {409, 388}}});
        walker = &Scenes::AddRoot<Walker>("walker");
        walker->Warp({402, 0, 382});
        walker->Speed = 2.5f;
    }
    void TearDown() override { Ground::Clear(); }

    Walker* walker = nullptr;
};

void ExpectNear(Vec3 a, Vec3 b, float distance = 0.2f) {
    EXPECT_LT(Distance(a, b), distance) << a.X << " " << a.Y << " " << a.Z;
}

}

TEST_F(WalkingTest, PathsGoRoundWhatCannotBeWalkedOn) {
    Ground::Path path = Ground::FindPath({402, 0, 382}, {418, 0, 382});
    EXPECT_EQ(path.Kind, Ground::PathKind::Valid);
    ASSERT_EQ(path.Corners.size(), 4u);
    ExpectNear(path.Corners[1], {409, 0, 388});
    ExpectNear(path.Corners[2], {411, 0, 388});
    ExpectNear(path.Corners[3], {418, 0, 382});

    path = Ground::FindPath({402, 0, 382}, {432, 0, 382});
    EXPECT_EQ(path.Kind, Ground::PathKind::Partial);
    ExpectNear(path.Corners.back(), {420, 0, 382}, 0.5f);
    path = Ground::FindPath({402, 0, 382}, {405, 0, 500});
    EXPECT_EQ(path.Kind, Ground::PathKind::Partial);
    ExpectNear(path.Corners.back(), {405, 0, 390});
    EXPECT_EQ(Ground::FindPath({300, 0, 300}, {402, 0, 382}).Kind, Ground::PathKind::Invalid);

    Vec3 found;
    EXPECT_TRUE(Ground::Nearest({410, 3, 384}, 1.5f, found));
    EXPECT_NEAR(std::abs(found.X - 410), 1, 0.2f);
    EXPECT_FALSE(Ground::Nearest({410, 0, 384}, 0.5f, found));
}

TEST_F(WalkingTest, GroundMayHaveAnyShape) {
    Ground::Set({{{400, 380}, {420, 380}, {410, 390}}}, {});
    Vec3 found;
    for (float side : {-1.0f, 1.0f}) {
        EXPECT_TRUE(Ground::Nearest({410 + side * 3, 0, 386}, 0.3f, found)) << side;
        EXPECT_FALSE(Ground::Nearest({410 + side * 5, 0, 386}, 0.3f, found)) << side;
    }
}

TEST_F(WalkingTest, WalksThereAndStops) {
    EXPECT_TRUE(walker->SetDestination({402, 0, 388}));
    EXPECT_TRUE(walker->HasPath());
    EXPECT_NEAR(walker->RemainingDistance(), 6, 0.2f);
    Engine::RunFor(0.2);
    EXPECT_NEAR(walker->Velocity().Length(), 2.5f, 0.01f);
    Engine::RunFor(1);
    ExpectNear(walker->Object().Forward(), {0, 0, 1}, 0.01f);
    EXPECT_TRUE(Engine::RunUntil([&] { return !walker->HasPath(); }, 1.5));
    ExpectNear(walker->Object().Position(), {402, 0, 388}, 0.1f);
    EXPECT_EQ(walker->Velocity(), Vec3());
    EXPECT_EQ(walker->RemainingDistance(), 0);

    Quat turned = Quat::Euler({0, 180, 0}); // is left alone now
    walker->Object().SetRotation(turned);
    Engine::RunFor(0.5);
    ExpectNear(walker->Object().Forward(), {0, 0, -1}, 0.01f);

    walker->StoppingDistance = 2;
    walker->SetDestination({402, 0, 382});
    Engine::RunFor(3);
    EXPECT_FALSE(walker->HasPath());
    ExpectNear(walker->Object().Position(), {402, 0, 384}, 0.1f);
}

TEST_F(WalkingTest, SwitchedOffItStandsWhereItIsPut) {
    walker->SetDestination({402, 0, 388});
    walker->SetEnabled(false);
    walker->Object().SetPosition({410, 2, 384});
    Engine::RunFor(0.5);
    EXPECT_EQ(walker->Object().Position(), Vec3(410, 2, 384));
    EXPECT_FALSE(walker->SetDestination({402, 0, 388}));
    walker->SetEnabled(true);
    EXPECT_NEAR(std::abs(walker->Object().Position().X - 410), 1, 0.2f);
    EXPECT_EQ(walker->Object().Position().Y, 0);
}
