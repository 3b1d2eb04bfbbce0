/*
 * Tests how a present shows rewards and how they reach the counters on the screen. The rewards are
 * booked for the player before the present opens, so the real value is ahead of the displayed one
 * until the items have landed or the dialog is left. The fixture opens a first present in its
 * constructor, and the tests go on from there by time, taps and the back key. They check that each
 * way out calls the completion callback once and that the displayed values catch up.
 */
#include "base/Text.h"
#include "game/Canvases.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "platform/Busy.h"
#include "platform/Input.h"
#include "session/Player.h"
#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/Screen.h"
#include "tests/platform/interface/InterfaceTest.h"

using namespace ORVO;

namespace {

// Each test starts with a small present already opening, with 100 coins and 2 diamonds in it.
// Times and completion counts in the tests include this one.
class Presents : public InterfaceTest {
protected:
    Presents() : Dialog(Build(Root)) {
        TellOf("Picture");
        // The player is shared by the whole process, so it is emptied before and after each test.
        // Coins left by one would spoil the exact sums of the next.
        Player::Instance = Player();
        AudioManager::Build();
        present = RewardsPresent::Small().Copy<RewardsPresent>(&Root);
        present->Rewards = {{ResourceType::Currency, "CN", 100}, {ResourceType::Currency, "DM", 2}};
        // Books the rewards without showing them yet: the real coins are 100 while the counter
        // still says 0. The present itself only brings the display up to date, so a test that
        // wants new coins must book again before it opens one.
        Player::Instance.AddRewardItems(present->Rewards, false);
        present->Open("", [this] { ++completed; });
    }
    ~Presents() override { Player::Instance = Player(); }

    // The helper object ends when this returns, so the dialog is complete before the constructor
    // goes on. It is static because it runs while the members are still being initialised.
    static UnpackPresentDialog& Build(SceneObject& root) {
        Building together;
        return UnpackPresentDialog::Build(root);
    }
    // What the player really owns, which can be more than the counter shows while coins are still
    // in the air.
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
    // Both items are still there after the early tap, so it collected nothing.
    std::vector<ResourceItemUI*> items = Dialog.Object().GetAllInChildren<ResourceItemUI>(true);
    ASSERT_EQ(items.size(), 2u);
    EXPECT_NEAR(items[0]->Object().Rect()->AnchoredPosition().X, -90, 0.1);
    Input::Tap(Vec2{640, 360});
    Engine::RunFor(2);
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(Dialog.Object().IsActive());
    EXPECT_EQ(Coins(), 100);
    // Books another 100, so the real value is 200 and the counter 100. Leaving at once must bring
    // the counter straight to 200, with no wait for coins to fly.
    Player::Instance.AddRewardItems(present->Rewards, false);
    present->Open("", [] {});
    Engine::RunFor(0.4);
    Dialog.GoBack();
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), 200) << "nothing will fly there";
}

// One thing after the other flies off, and an impatient player taps meanwhile.
TEST_F(Presents, HastyTapsCollectOnce) {
    RegisterPersistentCanvases();
    Template::Find("Prefabs/GameCanvas")->Copy(nullptr);
    // Leaves the present of the fixture, which completes it. That is the first of the two
    // completions counted at the end.
    Dialog.GoBack();
    Engine::RunFor(3);
    present->Rewards = {{ResourceType::Currency, "CN", 100}};
    Player::Instance.AddRewardItems(present->Rewards, false);
    // The boosters are put in after the booking, so only the coins were booked. They stand in
    // front, which makes the coins the last of five things to go and leaves time to tap in
    // between.
    present->Rewards.insert(present->Rewards.begin(), 4, {ResourceType::Item, "booster_1", 1});
    present->Open("", [this] { ++completed; });
    Engine::RunFor(4);
    EXPECT_FALSE(CurrencyUI::Instance->Get<CanvasGroup>()->Interactable) << "taps are meant for the present";
    // Five taps, 0.15 seconds apart, are over within a second. The dialog must be closed by then,
    // although the coins are still flying.
    for (int tap = 0; tap < 5; ++tap) {
        Input::Tap(Vec2{640, 360});
        Engine::RunFor(0.15);
    }
    EXPECT_FALSE(Dialog.Opened) << "nobody is kept longer";
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Coins() - 100) << "they count when they land";
    EXPECT_NE(Join(BusyCounter::AllHolders(), " ").find("landing"), std::string::npos)
        << "the counters stay for what flies there";
    const auto coins = CurrencyUI::Instance->Coins.Floaters->Object().GetAllInChildren<CurrencyFloater>(true);
    EXPECT_EQ(coins.size(), 1u) << "it stands for all of them";
    Engine::RunFor(3);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), Coins());
    // One for the fixture's present and one for this. More would mean that the extra taps had
    // completed it again.
    EXPECT_EQ(completed, 2);
}

TEST_F(Presents, LeavingEarlyKeepsTheRewards) {
    Engine::RunFor(0.4);
    // The present has not opened yet, but the rewards are already booked, so both counters must
    // still reach 100 and 2 and the callback must run.
    Dialog.GoBack();
    Engine::RunFor(5);
    ShowScreen("left before it opens");
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(Player::Instance.Coins.GetDisplayValue(), 100);
    EXPECT_EQ(Player::Instance.Diamonds.GetDisplayValue(), 2);
    EXPECT_EQ(Join(BusyCounter::AllHolders(), " ").find("present"), std::string::npos) << "the bar may go";
    // Opened again without a new booking, just to leave it at a later moment. Its callback is
    // empty, so the count above isn't touched.
    present->Open("", [] {});
    Engine::RunFor(4);
    Dialog.GoBack(); // when all has come out
    Engine::RunFor(1);
    auto& large = RewardsPresent::Large().Copy<RewardsPresent>(&Root);
    large.Rewards = {{ResourceType::Currency, "CN", 5}};
    large.Open("", [] {});
    Engine::RunFor(0.5);
    ShowScreen("a larger one comes");
    Engine::RunFor(3);
    ShowScreen("with less in it");
}

// However it comes, the player sees what is in it, and is led on.
TEST_F(Presents, EachShowsWhatIsInIt) {
    std::string drawn;
    std::vector<float> dark;
    // Shows and records the dialog at three moments, 0.7 seconds apart, and returns the text. It
    // doesn't tap, so it can also be used for the comparison at the end.
    auto look = [&](const char* name) {
        std::string seen;
        for (const char* moment : {" comes", " opens", " is empty"}) {
            Engine::RunFor(0.7);
            ShowScreen(std::string(name) + moment);
            seen += DrawnBelow(std::string(name) + moment, Dialog.Object());
        }
        return seen;
    };
    // Follows one present from its coming to its end. The dialog must be inactive when this
    // returns, because the next one opens in the same dialog.
    auto watch = [&](const char* name) {
        drawn += look(name);
        // Kept in the order of the calls, so the first entry belongs to the small present and the
        // second to the large one.
        dark.push_back(Dialog.Overlay->Get<Image>()->Tint.A);
        Engine::RunFor(2);
        Input::Tap(Vec2{640, 360});
        drawn += MovedBelow(std::string(name) + " is taken", Dialog.Object(), 0.6, "ui/rays");
        ShowScreen(std::string(name) + " was taken");
        Engine::RunFor(2);
        EXPECT_FALSE(Dialog.Object().IsActive()) << name;
    };
    // This is the present the fixture has opened, so nothing is opened here.
    watch("a present");
    present->Open(
        "DIALOGS/NAME/TITLE", [this] { ++completed; }, true);
    watch("a large one");
    EXPECT_LT(dark[1], dark[0]) << "at a party one sees the others";
    Image& picture = UI::Picture(Root, "item/present-medium", {-400, 200}, {256, 256});
    Dialog.OpenForPresentImage(picture, {{ResourceType::Item, "booster_1", 3}}, "", [this] { ++completed; });
    watch("a picture of one");
    auto& item = ResourceItemUI::Look().Copy<ResourceItemUI>(&Root);
    item.SetResource({ResourceType::Currency, "DM", 7}, true);
    Dialog.OpenForResource(item, "", [this] { ++completed; });
    watch("a reward");
    // The fixture's present and the three opened since. The one opened next has an empty callback
    // and doesn't count.
    EXPECT_EQ(completed, 4);
    present->Open("", [] {});
    auto atRest = [](const std::string& text) { // but for the rays, which always turn
        std::vector<std::string> lines = Split(text, '\n');
        std::erase_if(lines, [](const std::string& line) { return line.starts_with("ui/rays"); });
        return Join(lines, "\n");
    };
    // The small present was drawn first, so its text is the beginning of everything gathered.
    // Shown again after the others, it must give the same lines, and the same name has to be used
    // because it is part of the text.
    EXPECT_TRUE(atRest(drawn).starts_with(atRest(look("a present")))) << "nothing is left of the others";
    CompareWithKept("drawn", drawn);
}
