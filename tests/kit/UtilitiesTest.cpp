#include "kit/Lists.h"
#include "kit/MathHelpers.h"
#include "kit/ServiceLocator.h"
#include "kit/StringUtils.h"

#include "tests/platform/EngineTest.h"

using namespace ORVO;

class StringUtilsTest : public EngineTest {
protected:
    StringUtilsTest() { StringUtils::InitializeTerms(); }
};

TEST_F(StringUtilsTest, TellsDurations) {
    constexpr std::int64_t second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour;
    struct Case {
        std::int64_t time;
        int units;
        const char* text;
    };
    for (const Case& c : {
             Case{day + hour + minute + second, 2, "1d 1h"},
             Case{hour + minute + second, 2, "1h 1m"},
             Case{day + 5 * second, 3, "1d 5s"},
             Case{2 * day, 2, "2d 0s"},
             Case{2 * day, 1, "2d"},
             Case{minute - 1, 2, "59s"},
             Case{999, 2, "0s"},
             Case{-5 * minute, 2, "0s"},
         })
        EXPECT_EQ(StringUtils::MilisecondsToTimeString(c.time, c.units), c.text);
}

TEST_F(StringUtilsTest, GroupsNumbers) {
    EXPECT_EQ(StringUtils::GetNumberString(1234567), "1,234,567");
    EXPECT_EQ(StringUtils::GetNumberString(999), "999");
    EXPECT_EQ(StringUtils::GetNumberString(-123456), "-123,456");
    EXPECT_EQ(StringUtils::GetNumberString(1234.56f), "1,234.6");
}

TEST(Lists, BatchAndShuffle) {
    EXPECT_EQ(Batch(std::vector<int>{1, 2, 3, 4, 5}, 2),
              (std::vector<std::vector<int>>{{1, 2}, {3, 4}, {5}}));
    EXPECT_EQ(Batch(std::vector<int>{}, 2), std::vector<std::vector<int>>(1));
    std::vector<int> list = {0, 1, 2, 3, 4, 5, 6, 7};
    for (int round = 0; round < 20; ++round) {
        std::vector<int> before = list;
        Shuffle(list);
        for (std::size_t i = 0; i < list.size(); ++i)
            EXPECT_NE(list[i], before[i]);
    }
}

TEST(MathHelpers, ASwipeMeansOneStep) {
    EXPECT_EQ(MathHelpers::GetClampedDirection({0.6f, -0.5f}), (Point{1, 0}));
    EXPECT_EQ(MathHelpers::GetClampedDirection({-0.6f, 0.5f}), (Point{-1, 0}));
    EXPECT_EQ(MathHelpers::GetClampedDirection({0.5f, -0.5f}), (Point{0, -1}));
    EXPECT_EQ(MathHelpers::GetClampedDirection({0.1f, 0.5f}), (Point{0, 1}));
}

TEST(EaseTypes, GoFromNothingToAll) {
    struct Case {
        EaseTypes type;
        float half;
    };
    for (const Case& c :
         {Case{EaseTypes::EaseInOut, 0.5f}, Case{EaseTypes::EaseIn, 0.25f}, Case{EaseTypes::EaseOut, 0.75f},
          Case{EaseTypes::BounceBack, -0.125f}, Case{EaseTypes::Overshoot, 1.125f},
          Case{EaseTypes::BounceBackOvershoot, 0.5f}, Case{EaseTypes::Linear, 0.5f}}) {
        Curve curve = EaseTypeToCurve(c.type);
        EXPECT_NEAR(curve.At(0.5f), c.half, 1e-5) << int(c.type);
        EXPECT_EQ(curve.At(0), 0);
        EXPECT_EQ(curve.At(1), 1);
    }
}

TEST(ServiceLocator, KnowsWhoIsThere) {
    struct Events : Tracked {};
    auto first = std::make_unique<Events>();
    ServiceLocator::Register(*first);
    EXPECT_EQ(ServiceLocator::GetService<Events>(), first.get());
    Events second;
    ServiceLocator::Register(second);
    first.reset();
    EXPECT_EQ(ServiceLocator::GetService<Events>(), &second);
    ServiceLocator::Unregister<Events>();
    EXPECT_FALSE(ServiceLocator::HasService<Events>());
}
