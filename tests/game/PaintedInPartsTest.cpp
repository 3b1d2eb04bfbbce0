#include "backend/LocalBackend.h"
#include "game/Game.h"
#include "game/WelcomeScreen.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Stages.h"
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

class PaintedGame : public EngineTest {
protected:
    explicit PaintedGame(const GameOptions& options)
        : EngineTest({.Pictures = true, .Width = 480, .Height = 270}) {
        GameBackend::Use(nullptr); // whoever was logged in before
        GameBackend::Connect(&backend);
        Http::Serve(LocalBackend::Host, backend.DirectFunctions());
        Game::Start(options);
    }
    ~PaintedGame() override {
        Engine::Close();
        GameBackend::Connect(nullptr);
        Http::Serve(LocalBackend::Host, nullptr);
    }

private:
    LocalBackend backend{LocalBackend::Settings{Files::Folder(), Assets::Folder(), {}}};
};

// The game plays itself, from the doors on. Each picture is painted as the player gets it, which is what has
// changed over the last one, and all anew.
class PaintedInParts : public PaintedGame {
protected:
    PaintedInParts() : PaintedGame({.Seed = 1, .Auto = true}) {}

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

struct PaintedStart : PaintedGame {
    PaintedStart() : PaintedGame({.Seed = 1}) {}
};

// All letters and pictures are new at once then.
TEST_F(PaintedStart, IsWholeAtOnceAndFillsAWindowOfAnyShape) {
    Engine::RunFor(1);
    auto& screen = *Scenes::First<WelcomeScreen>();
    screen.AcceptPrivacyPolicy();
    ASSERT_TRUE(Engine::RunUntil([&] { return screen.ButtonsGroup->IsActive(); }, 20));
    EngineOptions options = Engine::Options();
    for (int width : {360, 480, 640}) {
        options.Width = width;
        Stages::OpenWindow(options);
        Frames(4);
        Camera& camera = *Camera::Main();
        camera.Background = Color::Hex(0xff00ff);
        const PixelImage first = Capture(camera, {0, 0, 1, 1});
        Texture::ForgetAll(); // the card gets all of it anew
        Graphics::PaintAnew();
        const PixelImage second = Capture(camera, {0, 0, 1, 1});
        int bare = 0, missing = 0; // a picture may have come sharper meanwhile
        for (std::size_t i = 0; i < first.Pixels.size(); i += 3) {
            bare += first.Pixels[i] == 255 && first.Pixels[i + 1] == 0 && first.Pixels[i + 2] == 255;
            missing += std::abs(first.Pixels[i] - second.Pixels[i]) > 128;
        }
        EXPECT_LT(missing, 50) << width;
        EXPECT_EQ(bare, 0) << width;
    }
}
