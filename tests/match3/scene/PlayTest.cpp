#include "tests/match3/scene/BoardTest.h"

#include "base/Text.h"
#include "match3/scene/board/Match3AssetsList.h"
#include "match3/scene/controller/BoardCheck.h"
#include "platform/Animator.h"

using namespace ORVO;
using namespace ORVO::Match3;

using PlayTest = BoardTest;

TEST_F(PlayTest, APlainLevelIsPlayedToItsEnd) {
    LevelView level = View("Entry+R Entry+G Entry+B Entry+G Entry+P / G B R P B / B R G R P / R G B P G / P B G R B");
    level.Goals = {{GoalType::Red, 20}};
    YumbrelLife::Instance->AutoPlay = true;
    Load(level);
    EXPECT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Editor"; }, 300));
}

// The game waits for what the clips of its views call. Pictures that don't exist are logged as errors.
TEST_F(PlayTest, EveryTemplateIsComplete) {
    Match3AssetsList::Instance();
    EXPECT_EQ(Join(MissingClipEvents(), "\n"), "");
}
