/*
 * Checks how the ground is made from outlines and holes, how paths are found on it and how a
 * Walker follows them. The outlines are flat: the second number of a Vec2 is Z in the world.
 * Ground is shared by everything, so SetUp() lays the garden before it warps the walker onto it,
 * and TearDown() clears it. Some tests ask Ground directly, the others send the walker off and let
 * frames pass.
 */
#include "platform/Walking.h"

#include "platform/EngineRandom.h"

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
    // The start and the goal count as corners, with the two ends of the pond between them. The way
    // leads through the strip from 388 to 390 that the pond leaves open.
    ASSERT_EQ(path.Corners.size(), 4u);
    ExpectNear(path.Corners[1], {409, 0, 388});
    ExpectNear(path.Corners[2], {411, 0, 388});
    ExpectNear(path.Corners[3], {418, 0, 382});

    path = Ground::FindPath({402, 0, 382}, {432, 0, 382});
    // A goal that can't be reached still gives a path, to the nearest place that can. Only a start
    // off the ground makes it Invalid.
    EXPECT_EQ(path.Kind, Ground::PathKind::Partial);
    ExpectNear(path.Corners.back(), {420, 0, 382}, 0.5f);
    path = Ground::FindPath({402, 0, 382}, {405, 0, 500});
    EXPECT_EQ(path.Kind, Ground::PathKind::Partial);
    ExpectNear(path.Corners.back(), {405, 0, 390});
    EXPECT_EQ(Ground::FindPath({300, 0, 300}, {402, 0, 382}).Kind, Ground::PathKind::Invalid);

    Vec3 found;
    // The banks at 409 and 411 are 1 away, within 1.5 but not within 0.5. The height of 3 must not
    // count, or nothing would be found here.
    EXPECT_TRUE(Ground::Nearest({410, 3, 384}, 1.5f, found));
    EXPECT_NEAR(std::abs(found.X - 410), 1, 0.2f);
    EXPECT_FALSE(Ground::Nearest({410, 0, 384}, 0.5f, found));
}

TEST_F(WalkingTest, GroundMayHaveAnyShape) {
    Ground::Set({{{400, 380}, {420, 380}, {410, 390}}}, {});
    Vec3 found;
    for (float side : {-1.0f, 1.0f}) {
        // At 386 the triangle reaches from 406 to 414, so 407 and 413 are on it, while 405 and 415
        // are beside it though still within its width at the base.
        EXPECT_TRUE(Ground::Nearest({410 + side * 3, 0, 386}, 0.3f, found)) << side;
        EXPECT_FALSE(Ground::Nearest({410 + side * 5, 0, 386}, 0.3f, found)) << side;
    }
    Ground::Set({}, {});
    EXPECT_FALSE(Ground::Nearest({410, 0, 386}, 5, found)) << "nothing is left of the garden before";
}

TEST_F(WalkingTest, WalksThereAndStops) {
    walker->Object().SetRotation(Quat::Euler({0, 90, 0}));
    EXPECT_TRUE(walker->SetDestination({402, 0, 388}));
    EXPECT_TRUE(walker->HasPath());
    EXPECT_NEAR(walker->RemainingDistance(), 6, 0.2f);
    Frames(2);
    EXPECT_LT(walker->Velocity().Length(), 1) << "nobody starts at full speed";
    Engine::RunFor(0.2);
    EXPECT_NEAR(walker->Velocity().Length(), 2.5f, 0.01f);
    Engine::RunFor(1);
    ExpectNear(walker->Object().Forward(), {0, 0, 1}, 0.01f);
    // 6 at a speed of 2.5 take 2.4 seconds and a little for the start; over 1.2 are gone by now.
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
    // Switching on brings the walker back to the nearest ground, here a bank of the pond, and down
    // to height 0.
    walker->SetEnabled(true);
    EXPECT_NEAR(std::abs(walker->Object().Position().X - 410), 1, 0.2f);
    EXPECT_EQ(walker->Object().Position().Y, 0);

    walker->SetDestination({402, 0, 388});
    // Warp() drops the destination too, or the walker would have left this place after half a
    // second.
    walker->Warp({405, 0, 382});
    Engine::RunFor(0.5);
    ExpectNear(walker->Object().Position(), {405, 0, 382}, 0.01f);
    EXPECT_TRUE(walker->SetDestination({402, 0, 388}));
    walker->Object().SetPosition({300, 0, 300});
    EXPECT_FALSE(walker->SetDestination({402, 0, 388})) << "no way leads from there";
    EXPECT_FALSE(walker->HasPath()) << "nor does the one before";
}

// Any ground: what its shapes cover and its holes leave, and people who stay on it wherever they are sent.
TEST_F(WalkingTest, NobodyLeavesTheGround) {
    using EngineRandom::Real;
    for (int round = 0; round < 8; ++round) {
        auto star = [&](Vec2 middle, float least, float most) {
            std::vector<Vec2> points;
            for (int i = 0; i < 7; ++i) {
                // Every other round goes round the other way, so outlines of both directions are
                // tried. The changing distance makes corners that point inwards.
                const float angle = float(round % 2 ? i : -i) * 2 * Pi / 7, far = Real(least, most);
                points.push_back(middle + Vec2{std::cos(angle), std::sin(angle)} * far);
            }
            return points;
        };
        const std::vector<std::vector<Vec2>> shapes = {star({410, 385}, 4, 9), star({420, 388}, 4, 9)},
                                             holes = {star({411, 386}, 1, 3)};
        Ground::Set(shapes, holes);
        // How far inside the ground it is; about, and less than 0 outside.
        auto inside = [&](Vec2 at) {
            auto depth = [&](const std::vector<Vec2>& shape) {
                bool isIn = false;
                float nearest = 1000;
                // last trails one behind i and begins at the end, so the edge that closes the
                // shape is included.
                for (std::size_t i = 0, last = shape.size() - 1; i < shape.size(); last = i++) {
                    const Vec2 a = shape[i], b = shape[last], way = b - a, from = at - a;
                    // Counts the edges to the right of the point; an odd number means inside. The
                    // first condition also rules out level edges, for which way.Y would be 0.
                    if ((a.Y > at.Y) != (b.Y > at.Y) && at.X < a.X + way.X * (at.Y - a.Y) / way.Y)
                        isIn = !isIn;
                    const float along =
                        Clamp01((from.X * way.X + from.Y * way.Y) / (way.X * way.X + way.Y * way.Y));
                    nearest = std::min(nearest, Distance(at, a + way * along));
                }
                return isIn ? nearest : -nearest;
            };
            // Inside either shape and outside the hole: depths of 2 and -3 with the hole 1 away
            // give min(max(2, -3), 1) = 1.
            return std::min(std::max(depth(shapes[0]), depth(shapes[1])), -depth(holes[0]));
        };
        std::vector<Vec3> places;
        for (float x = 400; x < 430; x += 0.7f)
            for (float y = 375; y < 398; y += 0.7f) {
                const float in = inside({x, y});
                Vec3 found;
                // Between -0.7 and 0.5 nothing is demanded, as the ground may differ a little from
                // its outlines near the edge. Only places well inside become starts and goals.
                if (in > 0.5f) {
                    EXPECT_TRUE(Ground::Nearest({x, 0, y}, 0.2f, found)) << round << ": " << x << ", " << y;
                    places.push_back({x, 0, y});
                } else if (in < -0.7f)
                    EXPECT_FALSE(Ground::Nearest({x, 0, y}, 0.2f, found)) << round << ": " << x << ", " << y;
            }
        for (int walk = 0; walk < 5; ++walk) {
            const Vec3 from = EngineRandom::Pick(places), to = EngineRandom::Pick(places);
            walker->Warp(from);
            ASSERT_TRUE(walker->SetDestination(to));
            const float far = walker->RemainingDistance();
            EXPECT_GE(far, Distance(from, to) - 0.5f);
            const double begun = Time::Game();
            // The 60 seconds keep a walker that never arrives from holding up the test; the checks
            // below then fail.
            while (walker->HasPath() && Time::Game() < begun + 60) {
                Frames();
                const Vec3 at = walker->Object().Position();
                EXPECT_GT(inside({at.X, at.Z}), -0.5f) << round << ": " << at.X << ", " << at.Z;
            }
            ExpectNear(walker->Object().Position(), to, 0.4f);
            // The distance told at the start must be the one really walked: 10 at a speed of 2.5
            // may take 3.5 to 4.5 seconds.
            EXPECT_NEAR(Time::Game() - begun, far / walker->Speed, 0.5);
        }
    }
}
