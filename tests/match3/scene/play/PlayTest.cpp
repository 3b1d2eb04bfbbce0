#include "tests/match3/scene/play/AnyLevel.h"
#include "tests/match3/scene/play/BoardTest.h"

#include "base/ReadFile.h"
#include "base/Text.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/play/Powerups.h"
#include "platform/Animator.h"
#include "platform/Files.h"

#include <filesystem>

using namespace ORVO;
using namespace ORVO::Match3;

using PlayTest = BoardTest;

TEST_F(PlayTest, APlainLevelIsPlayedToItsEnd) {
    LevelView level =
        View("Entry+R Entry+G Entry+B Entry+G Entry+P / G B R P B / B R G R P / R G B P G / P B G R B");
    level.Goals = {{GoalType::Red, 20}};
    YumbrelLife::Instance->AutoPlay = true;
    Load(level);
    EXPECT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Editor"; }, 300));
}

// Every element for itself, and what chance puts together. A game that plays itself compares what is shown
// with the rules after every turn, and logs what differs; that fails the test.
TEST_F(PlayTest, EveryGameComesToItsEnd) {
    YumbrelLife::Instance->AutoPlay = true;
    auto play = [](const std::string& name, const LevelView& level) {
        SCOPED_TRACE(name);
        int errors = Log::Errors();
        Load(level);
        EXPECT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Editor"; }, 600));
        EXPECT_EQ(Log::Errors(), errors) << name;
    };
    for (const std::string& element : LevelElements())
        play(element, AnyLevel(1, {element}));
    for (int seed : Seeds(10))
        play("seed " + ToText(seed), AnyLevel(seed));
}

TEST_F(PlayTest, TheGamesOwnLevelsComeToTheirEnd) {
    YumbrelLife::Instance->AutoPlay = true;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Assets::Folder() + "/levels")) {
        if (file.path().extension() != ".json")
            continue;
        LevelView level = FromJson<LevelView>(Json::ParseOrThrow(ReadFile(file.path())));
        for (int seed : Seeds(1)) {
            std::string name = file.path().stem().string() + " seed " + ToText(seed);
            int errors = Log::Errors();
            Load(level, seed);
            EXPECT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Editor"; }, 900)) << name;
            EXPECT_EQ(Log::Errors(), errors) << name;
        }
    }
}

// The game waits for what the clips of its views call. Pictures that don't exist are logged as errors.
TEST_F(PlayTest, EveryTemplateIsComplete) {
    Match3AssetsList::Instance();
    PowerupTemplates();
    EXPECT_EQ(Join(MissingClipEvents(), "\n"), "");
}
