#include "tests/world/WorldTest.h"
#include "world/WorldTasks.h"

using namespace ORVO;

namespace {

class RepairTest : public WorldTest {
protected:
    static std::vector<int> Done(const std::string& name) {
        return Player::Instance.WorldState.FixGroupStates.Get(name);
    }
};

}

TEST_F(RepairTest, ChangesTheHouseForGood) {
    EnterAndWait();
    EXPECT_TRUE(IsShown("letter-box-old"));
    EXPECT_FALSE(IsShown("letter-box"));
    Sequence repair = Repair("Letter Box").FixStep(0, false, true);
    EXPECT_TRUE(repair.Running());
    Engine::RunFor(2);
    EXPECT_FALSE(repair.Running());
    EXPECT_FALSE(IsShown("letter-box-old"));
    EXPECT_TRUE(IsShown("letter-box"));
    EXPECT_EQ(Done("Letter Box"), std::vector{0});

    // Again: it plays, and nothing is reported twice.
    Repair("Letter Box").FixStep(0, false, true);
    Engine::RunFor(2);
    EXPECT_EQ(Done("Letter Box"), std::vector{0});
    ExpectInStep();

    KillAndRestart();
    LogIn();
    Enter();
    EXPECT_FALSE(IsShown("letter-box-old"));
    EXPECT_TRUE(IsShown("letter-box"));
}

TEST_F(RepairTest, StepsThatAreNotThereAreLeftOut) {
    Player::Instance.WorldState.FixGroupStates["Path"] = {7};
    ExpectedErrors = 2;
    EnterAndWait();
    EXPECT_FALSE(Repair("Path").FixStep(-1, false, true).Running());
    EXPECT_EQ(Done("Path"), std::vector{7});
    EXPECT_EQ(Repair("Path").GetFocusPointForFix(12), Repair("Path").Object().Position());
}

TEST_F(RepairTest, GroupsCanBeAskedBeforeTheyWakeUp) {
    EnterAndWait();
    FixGroup& asleep = Scenes::AddRoot("Asleep").AddChild<FixGroup>("Shed");
    asleep.Object().Parent()->SetActive(false);
    asleep.FixSteps.emplace_back();
    asleep.FixStep(0, false, false);
    EXPECT_EQ(Done("Shed"), std::vector{0});
}

// Whoever repeats or breaks off a movement gets the object back as it stood.
TEST_F(RepairTest, ThingsEndWhereTheyBelong) {
    EnterAndWait();
    SceneObject& object = *World::Instance->WorldTransform->FindBelow("barrel");
    object.SetLocalScale(0.8f);
    Vec3 scale = object.LocalScale(), place = object.Position();
    auto same = [&](const std::string& after) {
        EXPECT_LT(Distance(object.LocalScale(), scale), 0.001f) << after;
        EXPECT_LT(Distance(object.Position(), place), 0.001f) << after;
    };
    for (int way = 0; way <= int(FixAppearAnimation::FallSolid); ++way) {
        FixGroup::PlayAppearAnimation(object, FixAppearAnimation(way));
        Engine::RunFor(0.2);
        FixGroup::PlayAppearAnimation(object, FixAppearAnimation(way));
        Engine::RunFor(1);
        same("coming, " + ToText(way));
    }
    for (int way = 0; way <= int(FixRemoveAnimation::UpShrink); ++way) {
        FixGroup::PlayRemoveAnimation(object, FixRemoveAnimation(way));
        Engine::RunFor(1);
        EXPECT_FALSE(object.IsActive()) << way;
        object.SetActive(true);
        same("going, " + ToText(way));
    }
}

// The scene goes on only when the new decoration has its look.
TEST_F(RepairTest, ANewDecorationHoldsTheScene) {
    EnterAndWait();
    FixTask task;
    task.FixGroupName = "Sign";
    task.StartTask();
    auto update = [&](double seconds) {
        for (int frame = 0; frame < int(seconds * 30); ++frame) {
            task.UpdateTask(frame + 1);
            Frames();
        }
    };
    update(4);
    ASSERT_TRUE(Display().IsChooserOpen());
    EXPECT_FALSE(task.IsFinished());
    Display().UpgradeDialog->OnAcceptClick();
    update(1);
    EXPECT_TRUE(task.IsFinished());
    EXPECT_EQ(Player::Instance.WorldState.UpgradeChoice("Sign"), 0);
    EXPECT_TRUE(Eye().IsUserControlled());
}
