#include "base/Text.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsBalloon.h"
#include "platform/Label.h"
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/platform/interface/InterfaceTest.h"

using namespace ORVO;

class TooltipTest : public InterfaceTest {
protected:
    TooltipTest() : Balloon(TooltipBalloon::Build(Root, UI::Plain("Hello"), {400, 100})) {
        Balloon.BoundsTransform = Root.Rect();
    }
    float BodyX() const { return Balloon.BalloonTransform->Object().LocalPosition().X; }
    bool IsOpen() const { return Balloon.Object().IsActive(); }
    static void Press(float x, float y) {
        Input::Tap(Screen(x, y));
        Engine::RunFor(0.5);
    }
    TooltipBalloon& Balloon;
};

// The window is 1920 units wide, the balloon 400.
TEST_F(TooltipTest, OnlyTheBodyKeepsInside) {
    for (auto [x, shift] : {std::pair(0, 0), {860, -100}, {-900, 140}}) {
        UiRect& target = AddRect(Root, "Target", {float(x), 0}, {60, 40});
        Balloon.Open(target);
        EXPECT_NEAR(BodyX(), shift, 0.1) << x;
        EXPECT_AT(Root.WorldToLocal(Balloon.Object().Position()), x, 20);
        Engine::RunFor(0.5);
        EXPECT_NEAR(BodyX(), shift, 0.1) << x;
    }
}

TEST_F(TooltipTest, WhatPointsSidewaysKeepsInsideToo) {
    Balloon.TipTransform->Object().SetLocalPosition({0, 0});
    Balloon.BalloonTransform->Object().SetLocalPosition({220, 0});
    for (auto [y, shift] : {std::pair(0, 0), {530, -40}, {-520, 30}}) {
        Balloon.Open(Root.ToWorld().Point({0, float(y), 0}));
        EXPECT_AT(Balloon.BalloonTransform->Object().LocalPosition(), 220, float(shift)) << y;
    }
}

// Its tip lies on the edge of what it explains, on whatever side it has one.
TEST_F(TooltipTest, TheTipPointsAtItsTarget) {
    UiRect& target = AddRect(Root, "Target", {100, 50}, {60, 40});
    struct Case {
        const char* Name;
        Vec2 Body, At;
    };
    for (const Case& c :
         {Case{"above", {0, 90}, {100, 70}}, Case{"below", {0, -90}, {100, 30}},
          Case{"to the right", {250, 0}, {130, 50}}, Case{"to the left", {-250, 0}, {70, 50}}}) {
        Balloon.BalloonTransform->Object().SetLocalPosition(c.Body);
        Balloon.TipTransform->Object().SetLocalPosition(c.Body * 0.1f);
        Balloon.Open(target);
        EXPECT_AT(Root.WorldToLocal(Balloon.Object().Position()), c.At.X, c.At.Y) << c.Name;
    }
}

TEST_F(TooltipTest, APressElsewhereClosesIt) {
    Balloon.Close(); // is closed
    Balloon.Open(Root.Position());
    Engine::RunFor(0.1);
    Input::Tap(Screen(0, -400)); // while it still opens
    Engine::RunFor(0.5);
    ASSERT_TRUE(IsOpen());
    Press(100, 100); // on it
    EXPECT_TRUE(IsOpen());
    Press(0, -400);
    EXPECT_FALSE(IsOpen());
}

TEST_F(TooltipTest, ItOpensAgainWhileItCloses) {
    Balloon.Open(Root.Position());
    Engine::RunFor(0.1);
    Balloon.Close();
    for (float size = 2; IsOpen(); Engine::Frame()) {
        EXPECT_LE(Balloon.Object().LocalScale().X, size) << "it shrinks from where it was";
        size = Balloon.Object().LocalScale().X;
    }
    Balloon.Open(Root.Position());
    Engine::RunFor(0.5);
    Balloon.Close();
    Engine::RunFor(0.05);
    Balloon.Open(Root.Position());
    Engine::RunFor(0.6);
    EXPECT_TRUE(IsOpen());
    EXPECT_NEAR(Balloon.Object().LocalScale().X, 1, 0.01f);
}

TEST_F(TooltipTest, RewardsStandSideBySideAndAreOpenedOnce) {
    auto& rewards = RewardsBalloon::Build(Root);
    UiRect &one = AddRect(Root, "One", {0, 0}, {60, 40}), &other = AddRect(Root, "Other", {300, 0}, {60, 40});
    Resources prizes(3, {ResourceType::Currency, "CN", 50});
    rewards.Open(one, prizes);
    EXPECT_EQ(rewards.BalloonTransform->Size().X, 336);
    Engine::RunFor(0.5);
    rewards.Open(other, {}); // it stays where it is
    EXPECT_EQ(rewards.Object().GetAllInChildren<ResourceItemUI>().size(), 3u);
    Press(-400, -300);
    ASSERT_FALSE(rewards.IsOpen());
    rewards.Open(one, prizes);
    EXPECT_TRUE(rewards.IsOpen());
    Engine::RunFor(0.5);
    EXPECT_EQ(rewards.Object().GetAllInChildren<ResourceItemUI>().size(), 3u) << "none from before";
    Input::Tap(Screen(0, 0)); // on what it points at, which would open it
    Engine::Frame();
    rewards.Open(one, prizes);
    EXPECT_FALSE(rewards.IsOpen());
    Engine::RunFor(1);
    rewards.SetBalloonTipPosition(RewardsBalloon::TipPosition::Top);
    rewards.Open(one, prizes);
    EXPECT_TRUE(rewards.IsOpen());
    EXPECT_LT(rewards.BalloonTransform->Object().Position().Y, one.Object().Position().Y);
    Root.SetActive(false); // its dialog closes, and opens again
    Root.SetActive(true);
    Engine::RunFor(1);
    rewards.Open(one, prizes);
    EXPECT_TRUE(rewards.Object().IsActive()) << "at the first tap";
    Engine::RunFor(0.5);
    Press(-400, -300);
    rewards.Open(AddRect(Root, "Last", {900, 0}, {60, 40}), prizes);
    Engine::RunFor(0.5);
    const Vec3 middle = Root.WorldToLocal(rewards.BalloonTransform->Object().Position());
    EXPECT_NEAR(middle.X, 960 - 336 / 2, 1) << "none lies beyond the edge";
}

TEST_F(TooltipTest, EachIsDrawnAroundWhatItSays) {
    std::string drawn;
    Balloon.Open(Root.Position());
    Engine::RunFor(0.5);
    drawn += DrawnBelow("words", Balloon.Object());
    auto& full =
        TooltipBalloon::Build(Root, UI::Plain("It opens when you have won as many levels"), {400, 100});
    full.Open(Root.Position());
    Engine::RunFor(0.5);
    EXPECT_LT(full.Object().GetInChildren<Label>()->TextSize().X, 350) << "clear of its rim";
    full.Object().Destroy();
    auto& rewards = RewardsBalloon::Build(Root);
    UiRect& target = AddRect(Root, "Target", {0, 200}, {60, 40});
    for (int count : {1, 4}) {
        rewards.Open(target, Resources(std::size_t(count), {ResourceType::Currency, "CN", 50}));
        Engine::RunFor(0.5);
        drawn += DrawnBelow(Format("{0} rewards", count), rewards.Object());
        Press(-700, -400);
        Engine::RunFor(1);
        rewards.SetBalloonTipPosition(RewardsBalloon::TipPosition::Top);
    }
    CompareWithKept("drawn", drawn);
}
