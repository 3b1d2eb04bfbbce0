/*
 * Logs in on a first start and checks the starting coins, the level and ExpectInStep.
 */
#include "match3/model/LevelView.h"
#include "tests/app/GameTest.h"

using namespace ORVO;

TEST_F(GameTest, TheFirstStartMakesAPlayer) {
    LogIn();
    EXPECT_EQ(Player::Instance.Coins.GetRealValue(), 1000);
    EXPECT_EQ(YumbrelLife::Instance->Level->Id, Player::Instance.CurrentLevelName);
    ExpectInStep();
}
