#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "platform/Input.h"
#include "session/Player.h"
#include "tests/platform/interface/InterfaceTest.h"

using namespace ORVO;

namespace {

class Presents : public InterfaceTest {
protected:
    Presents() : Dialog(UnpackPresentDialog::Build(Root)) {
        Player::Instance = Player();
        present = RewardsPresent::Small().Copy<RewardsPresent>(&Root);
        present->Rewards = {{ResourceType::Currency, "CN", 100}, {ResourceType::Currency, "DM", 2}};
        Player::Instance.AddRewardItems(present->Rewards, false);
        present->Open("", [this] { ++completed; });
    }
    ~Presents() override { Player::Instance = Player(); }

    static int Coins() { return Player::Instance.Coins.GetRealValue(); }

    UnpackPresentDialog& Dialog;
    Ref<RewardsPresent> present;
    int completed = 0;
};

}

TEST_F(Presents, ATapCollectsWhatHasComeOut) {
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), 0);
    Engine::RunFor(0.5);
    Input::Tap(Vec2{640, 360}); // too early
    Engine::RunFor(4);
    EXPECT_EQ(completed, 0);
    std::vector<ResourceItemUI*> items = Dialog.Object().GetAllInChildren<ResourceItemUI>(true);
    ASSERT_EQ(items.size(), 2u);
    EXPECT_NEAR(items[0]->Object().Rect()->AnchoredPosition().X, -90, 0.1);
    Input::Tap(Vec2{640, 360});
    Engine::RunFor(2);
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(Dialog.Object().IsActive());
    EXPECT_EQ(Coins(), 100);
}

TEST_F(Presents, LeavingEarlyKeepsTheRewards) {
    Engine::RunFor(0.4);
    Dialog.GoBack();
    Engine::RunFor(5);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), 100);
    EXPECT_EQ(Player::Instance.Diamonds.GetDisplayValue(), 2);
}
