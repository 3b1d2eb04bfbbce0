#include "backend/LocalBackend.h"
#include "game/Game.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/drawing/Frame.h"
#include "platform/drawing/Graphics.h"
#include "platform/drawing/Texture.h"
#include "platform/services/GameBackend.h"
#include "story/StoryBook.h"
#include "tests/platform/EngineTest.h"
#include "world/objects/WeatherControl.h"

#include <set>

using namespace ORVO;

namespace {

// The game plays itself, from the doors on. Each picture is painted as the player gets it, which is what has
// changed over the last one, and all anew.
class PaintedInParts : public EngineTest {
protected:
    PaintedInParts() : EngineTest({.Pictures = true, .Width = 480, .Height = 270}) {
        GameBackend::Connect(&backend);
        Http::Serve(LocalBackend::Host, backend.DirectFunctions());
        Game::Start({.Seed = 1, .Auto = true});
    }
    ~PaintedInParts() override {
        Engine::Close();
        GameBackend::Connect(nullptr);
        Http::Serve(LocalBackend::Host, nullptr);
    }

    // Sharper copies of pictures are read beside the game. When some come between the two, they show.
    static long Pages(const Camera& camera) {
        long versions = 0;
        for (const DrawList::Batch& batch : ListFrame(camera).Batches())
            versions += batch.Page ? batch.Page->Version() : 0;
        return versions;
    }

    void Watch(int frames) {
        for (int i = 0; i < frames; ++i) {
            Engine::Frame();
            const Camera* camera = Camera::Main();
            if (!camera || i % 3)
                continue;
            PixelImage inParts = Capture(*camera, {0, 0, 1, 1});
            long pages = Pages(*camera);
            Graphics::PaintAnew();
            PixelImage whole = Capture(*camera, {0, 0, 1, 1});
            if (pages != Pages(*camera))
                continue;
            ++watched;
            if (inParts.Pixels != whole.Pixels)
                different.insert(Scenes::ActiveName() + " " + std::to_string(Time::Game()));
        }
    }

    LocalBackend backend{LocalBackend::Settings{Files::Folder(), Assets::Folder(), {}}};
    int watched = 0;
    std::set<std::string> different;
};

}

TEST_F(PaintedInParts, LooksAsIfItWerePaintedWhole) {
    Watch(450); // the doors, and the first scene of the story
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "Match3"; }, 300));
    Watch(600);
    ASSERT_TRUE(Engine::RunUntil([] { return Scenes::ActiveName() == "World Environment"; }, 300));
    // People talk before the house as it stands by now.
    const StoryStage& garden = StoryBook::Instance().Stages.front();
    const Sprite* photograph = garden.Look();
    ASSERT_NE(photograph, garden.Picture);
    EXPECT_EQ(photograph->Width, 240);
    for (auto season : {EnvironmentSeason::Stormy, EnvironmentSeason::Summer}) {
        WeatherControl::Instance->ChangeSeason(season);
        Watch(120);
    }
    EXPECT_GT(watched, 350);
    EXPECT_EQ(different, std::set<std::string>());
}
