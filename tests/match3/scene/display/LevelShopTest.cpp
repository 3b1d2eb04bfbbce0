#include "tests/match3/scene/display/LevelGameTest.h"
#include "tests/seen/Look.h"

#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NavigationManager.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/BoosterTipDialog.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/display/dialogs/PurchaseBoosterDialog.h"
#include "match3/scene/display/dialogs/StartLevelBoosterButton.h"
#include "match3/scene/play/Tools.h"
#include "platform/Input.h"
#include "platform/Label.h"
#include "platform/Stages.h"
#include "shop/ShopDialog.h"
#include "shop/ShopItem.h"

using namespace ORVO;
using namespace ORVO::Match3;

class LevelShopTest : public LevelGameTest {
protected:
    static void BuyInShop(const char* item) {
        Player::NeedsCoins("test");
        Engine::RunFor(1);
        const ShopDialog& shop = *Dialogs::Find<ShopDialog>();
        ASSERT_TRUE(shop.Opened && AutoPlayer::TapButton("SHOP/MORE"));
        Engine::RunFor(1);
        for (ShopItem* tile : Scenes::All<ShopItem>(true))
            if (tile->ItemId == item)
                tile->OnBuyClick();
        ASSERT_TRUE(Engine::RunUntil([&] { return !shop.Opened; }, 10)) << item;
    }
    // What was bought together is a present.
    static void Unpack() {
        const Dialog& present = *Dialogs::Find<UnpackPresentDialog>();
        for (int i = 0; i < 20 && (i < 4 || present.Opened); ++i) {
            Engine::RunFor(0.5);
            if (present.Opened)
                Input::Tap(Stages::WindowSize() * 0.5f);
        }
        EXPECT_FALSE(present.Opened);
    }
    static constexpr const char* HelpingHand = "orvo.bundle_1"; // with sweets, and an hour of lives
};

// Whoever closes a present early loses nothing, and the level goes on.
TEST_F(LevelShopTest, APresentOpensInALevel) {
    Begin(EasyLevel());
    Player& player = Player::Instance;
    player.TutorialTags.push_back("goals_came");
    StartLevel();
    for (bool patient : {true, false}) {
        int coins = player.Coins.GetRealValue(), opened = 0;
        auto& present = RewardsPresent::Small().Copy<RewardsPresent>(&Display().Object());
        present.Rewards = {{ResourceType::Currency, "CN", 200}, {ResourceType::Item, "power_1", 1}};
        player.AddRewardItems(present.Rewards, false);
        present.Open("", [&] { ++opened; });
        present.Object().Destroy();
        Engine::RunFor(patient ? 4 : 0.5);
        if (patient)
            Input::Tap(Vec2{640, 360});
        else
            NavigationManager::NavigateBack();
        Engine::RunFor(3);
        EXPECT_EQ(opened, 1);
        EXPECT_EQ(player.Coins.GetDisplayValue(), coins + 200);
        EXPECT_FALSE(Dialogs::Find<UnpackPresentDialog>()->Object().IsActive());
    }
    EXPECT_TRUE(Level().CanHaveInput());
    backendLog.clear(); // nobody has told of the presents
}

TEST_F(LevelShopTest, ToolsAreBoughtInTheLevel) {
    Begin(EasyLevel());
    Player& player = Player::Instance;
    player.CurrentLevel = 8;
    player.TutorialTags.push_back("goals_came");
    StartLevel();
    player.PowerAmount = {};
    const int price = PriceOf("power_1_bundle"), amount = AmountIn("power_1_bundle", "power_1");
    HaveCoins(2 * price);
    Match3UIPowerUp& shears = *Display().PowerUpsGUI->Buttons[0];
    Engine::RunFor(0.1);
    for (int time = 0; time < 2; ++time) {
        const int left = Coins() - price;
        shears.OnPowerClick();
        Engine::RunFor(1);
        ASSERT_TRUE(AutoPlayer::TapButton("Buy"));
        Engine::RunFor(0.1);
        EXPECT_EQ(player.PowerAmount[0], amount);
        EXPECT_EQ(shears.PowerCountText->Text(), "0");
        Engine::RunFor(3);
        EXPECT_EQ(shears.PowerCountText->Text(), ToText(amount));
        EXPECT_EQ(Level().Tools->SelectedPowerup, 0) << "ready for use";
        EXPECT_EQ(Coins(), left);
        Level().Tools->SelectPowerUp(Tools::None);
        player.PowerAmount = {};
        Engine::RunFor(1);
    }
    player.Coins.ReduceValues(Coins());
    std::string asked;
    Player::NeedsCoins.Add(Level(), [&](const std::string& source) { asked += source + " "; });
    for (void (*open)() : std::initializer_list<void (*)()>{
             [] { Player::NeedsItem("power_1"); }, [] { Player::NeedsItem("booster_1"); },
             [] {
                 Player::Instance.CurrentLevel = 40; // it has sweets to suggest
                 Display().BoosterTipDialog->OpenDialog();
             }}) {
        open();
        Engine::RunFor(1);
        ASSERT_TRUE(AutoPlayer::TapButton("Buy"));
        Frames(3);
        Dialogs::CloseAll();
        Engine::RunFor(1);
    }
    EXPECT_EQ(asked, "purchase_powerup purchase_booster booster_tip ");
    backendLog.clear(); // it still has the tools
}

// The counter of coins comes along with the shop, and stays until they are all in it.
TEST_F(LevelShopTest, CoinsAreCountedBeforeThePlayersEyes) {
    Begin(EasyLevel());
    StartLevel();
    Engine::RunFor(1);
    auto isCounterInSight = [] { return IsInSight(*CurrencyUI::Instance->Coins.Bar); };
    EXPECT_FALSE(isCounterInSight());
    BuyInShop("orvo.coins_1");
    while (Player::Instance.Coins.GetDisplayValue() != Player::Instance.Coins.GetRealValue()) {
        EXPECT_TRUE(isCounterInSight());
        Engine::RunFor(0.2);
    }
    Engine::RunFor(2);
    EXPECT_FALSE(isCounterInSight());
}

// Lives without end count from the moment at which they are bought, and what warns of a loss says so.
TEST_F(LevelShopTest, AnHourOfLivesCountsAtOnce) {
    for (const char* moment :
         {"before the first move", "after it", "while asked whether to leave", "without moves"}) {
        SCOPED_TRACE(moment);
        auto buyIf = [&](const char* now) {
            if (now == std::string(moment)) {
                BuyInShop(HelpingHand);
                Unpack();
            }
        };
        Clock::Advance(4000); // that of the last round is over
        Begin(EasyLevel());
        const int lives = Player::Instance.Lives.GetRealValue();
        StartLevel();
        buyIf("before the first move");
        Level().Visit->StartLevel();
        Match3GameData::Stats->MovesMade = 1;
        buyIf("after it");
        if (moment == std::string("without moves")) {
            Level().Level->AmountOfMoves.ReduceValues(Level().MovesLeft());
            ASSERT_TRUE(Engine::RunUntil([] { return Display().OutOfMovesDialog->Opened; }, 10));
            Engine::RunFor(1);
        } else {
            Display().AskToLeave();
            Engine::RunFor(0.5);
            const SceneObject& warning = *Display().LeavingAlreadyDialog->LoseLifeText;
            EXPECT_EQ(warning.IsActive(), moment == std::string("while asked whether to leave"));
            buyIf("while asked whether to leave");
            EXPECT_FALSE(warning.IsActive());
        }
        buyIf("without moves");
        Level().Visit->GiveUp();
        ASSERT_TRUE(Engine::RunUntil([] { return Display().RetryLevelDialog->Opened; }, 10));
        EXPECT_EQ(Player::Instance.Lives.GetRealValue(), lives);
        ExpectInStep();
    }
}

// Who lacks the coins for some sweets may find them in the shop, with more.
TEST_F(LevelShopTest, WhatTheShopHadIsOfferedNoMore) {
    Begin(30);
    Player& player = Player::Instance;
    player.AddSeenTutorial(LevelVisit::LifeLostTag);
    OpenStartDialog();
    const StartLevelUI& start = *Scenes::First<StartLevelUI>();
    EXPECT_TRUE(start.LifeLostBaloon->IsActive());
    Player::NeedsItem("booster_1");
    Engine::RunFor(1);
    BuyInShop(HelpingHand);
    Unpack();
    EXPECT_FALSE(Dialogs::Find<PurchaseBoosterDialog>()->Opened);
    EXPECT_TRUE(start.Opened && start.BoosterButtons[0]->ActiveObject->IsActive()) << "that was wanted";
    EXPECT_FALSE(start.LifeLostBaloon->IsActive()) << "not in this hour";

    // It is over, and no other is left.
    player.Lives.ReduceValues(player.Lives.GetRealValue());
    player.Lives.NextLifeTime = BackendSession::GetServerTimeMilliseconds() + 2 * 3600000;
    player.Lives.RechargeMinutes = 600;
    player.Buffs.UnlimitedLives = BackendSession::GetServerTimeMilliseconds() - 1;
    ASSERT_TRUE(TapWhenThere("LEVEL/START/PLAY"));
    Engine::RunFor(3);
    EXPECT_EQ(Scenes::ActiveName(), "World Environment") << "nobody comes into a level without a life";
    backendLog.clear(); // it doesn't know of that level
}

TEST_F(LevelShopTest, ATipLooksAtWhatTheShopHad) {
    Begin(30);
    StartLevel();
    Player::Instance.BoosterAmount = {};
    const BoosterTipDialog& tip = *Display().BoosterTipDialog;
    Display().BoosterTipDialog->OpenDialog();
    Engine::RunFor(1);
    EXPECT_TRUE(tip.BuyButton->IsActive());
    Player::Instance.BoosterAmount = {3, 3, 3};
    Frames(2);
    EXPECT_TRUE(!tip.BuyButton->IsActive() && tip.UseButton->IsActive());
    backendLog.clear();
}
