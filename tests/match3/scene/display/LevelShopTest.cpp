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
#include "match3/scene/play/Tools.h"
#include "platform/Input.h"
#include "platform/Label.h"
#include "shop/ShopDialog.h"
#include "shop/ShopItem.h"

using namespace ORVO;
using namespace ORVO::Match3;

class LevelShopTest : public LevelGameTest {};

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
    Player::NeedsCoins("test");
    Engine::RunFor(1);
    const ShopDialog& shop = *Dialogs::Find<ShopDialog>();
    ASSERT_TRUE(shop.Opened && AutoPlayer::TapButton("SHOP/MORE"));
    Engine::RunFor(1);
    for (ShopItem* tile : Scenes::All<ShopItem>(true))
        if (tile->ItemId == "orvo.coins_1")
            tile->OnBuyClick();
    ASSERT_TRUE(Engine::RunUntil([&] { return !shop.Opened; }, 10));
    while (Player::Instance.Coins.GetDisplayValue() != Player::Instance.Coins.GetRealValue()) {
        EXPECT_TRUE(isCounterInSight());
        Engine::RunFor(0.2);
    }
    Engine::RunFor(2);
    EXPECT_FALSE(isCounterInSight());
}
