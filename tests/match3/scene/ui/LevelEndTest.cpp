/*
 * Lets the game win an easy level by itself, takes the advert that doubles the coins, and checks
 * what the player owns back in the world.
 */
#include "tests/match3/scene/ui/LevelGameTest.h"

#include "match3/scene/dialogs/LevelEndDialog.h"

using namespace ORVO;
using namespace ORVO::Match3;

using LevelEndTest = LevelGameTest;

TEST_F(LevelEndTest, AWonLevelPaysTwiceWithAnAdvert) {
    Begin(EasyLevel());
    YumbrelLife::Instance->AutoPlay = true;
    StartLevel();
    ASSERT_TRUE(Engine::RunUntil([] { return Display().LevelEndDialog->Object().IsActive(); }, 120));
    // Read from the level's own figures, so the test holds whatever was earned: 50 coins make 1050
    // now and 1100 after the advert.
    int won = Match3GameData::Stats->Coins.GetRealValue(), before = 1000;
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), before + won);
    ASSERT_TRUE(TapWhenThere("LEVEL/WON/ADVERT"));
    Engine::RunFor(20);
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), before + 2 * won);
    ASSERT_TRUE(TapWhenThere("LEVEL/WON/CONTINUE"));
    ReachWorld();
    EXPECT_EQ(Player::Instance.Diamonds.GetRealValue(), 1);
    EXPECT_EQ(Player::Instance.CurrentLevel, 2);
    ExpectInStep();
}
