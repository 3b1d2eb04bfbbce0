#include "backend/LocalBackend.h"
#include "game/Game.h"
#include "kit/SceneChange.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/scene/play/MoveAdvice.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Scenes.h"
#include "platform/drawing/Frame.h"
#include "platform/services/GameBackend.h"
#include "session/Player.h"
#include "social/guestbook/GuestBookDialog.h"
#include "story/book/StoryBookUI.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/objects/FixGroup.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <unistd.h>

using namespace ORVO;

namespace {

// How often a frame of 1920 × 1080 paints the whole screen over, counted from the list of what is drawn: what
// a picture costs where there is no graphics card, and nearly so where there is one.
class Pixels {
public:
    explicit Pixels(const DrawList& list) : list(list), hidden(Width * Height) {
        const std::vector<std::uint32_t>& hiding = list.Hiding();
        for (std::size_t i = 0; i < hiding.size(); i += 3)
            Fill(&hiding[i], [](float& below, float above) { below = std::max(below, above); });
        const std::vector<std::uint32_t>& indices = list.Indices();
        for (std::size_t i = 0; i < indices.size(); i += 3)
            Fill(&indices[i], [&](float below, float above) { painted += above > below; });
    }
    double Screens() const { return double(painted) / (Width * Height); }

    static constexpr int Width = 1920, Height = 1080;

private:
    // For each pixel whose middle lies in the triangle.
    template<class Call> void Fill(const std::uint32_t* corners, Call call) {
        Vec2 at[3];
        for (int i = 0; i < 3; ++i)
            at[i] = list.OnScreen(list.Vertices()[corners[i]].Place);
        float above = list.Vertices()[corners[0]].Above;
        auto [lowest, highest] = std::minmax({at[0].Y, at[1].Y, at[2].Y});
        int last = std::min(Height, int(std::ceil(highest - 0.5f)));
        for (int y = std::max(0, int(std::ceil(lowest - 0.5f))); y < last; ++y) {
            float middle = float(y) + 0.5f, left = Width, right = 0;
            for (int i = 0; i < 3; ++i) {
                Vec2 from = at[i], to = at[(i + 1) % 3];
                if ((from.Y > middle) == (to.Y > middle))
                    continue;
                float x = Mix(from.X, to.X, (middle - from.Y) / (to.Y - from.Y));
                left = std::min(left, x);
                right = std::max(right, x);
            }
            int end = std::min(Width, int(std::ceil(right - 0.5f)));
            for (int x = std::max(0, int(std::ceil(left - 0.5f))); x < end; ++x)
                call(hidden[y * Width + x], above);
        }
    }

    const DrawList& list;
    std::vector<float> hidden; // what lies below that can't be seen
    long painted = 0;
};

// A player who has put the whole house right, with a level behind it.
class Visit {
public:
    Visit() {
        Engine::Open({.DataFolder = folder,
                      .Headless = true,
                      .Pictures = false,
                      .Width = Pixels::Width,
                      .Height = Pixels::Height,
                      .Seed = 3});
        backend.emplace(LocalBackend::Settings{Files::Folder(), Assets::Folder(), {}});
        GameBackend::Connect(&*backend);
        Http::Serve(LocalBackend::Host, backend->DirectFunctions());
        Game::Start({.Seed = 3, .Auto = true});
    }
    ~Visit() {
        Engine::Close();
        GameBackend::Connect(nullptr);
        std::filesystem::remove_all(folder);
    }

    // Plays by itself until then.
    void EnterLevel() {
        auto isAt = [](const char* scene) { return Scenes::ActiveName() == scene; };
        Engine::RunUntil([&] { return Player::Instance.CurrentLevel >= 12 && isAt("World Environment"); },
                         3000);
        Engine::RunUntil([&] { return isAt("Match3"); }, 300);
        Engine::RunFor(6);
        Match3::MoveAdvice::AutoPlay = false;
        Engine::RunFor(4); // until the board has come to rest
    }
    void EnterHouse() {
        if (SceneObject* player = Scenes::FindActive("AutoPlayer"))
            player->Destroy();
        SceneChange::Instance->LoadScene("World Environment", true);
        Engine::RunFor(5);
        for (FixGroup* group : Scenes::All<FixGroup>(true))
            for (int i = 0; i < int(group->FixSteps.size()); ++i)
                group->FixStep(i, true, false);
        Engine::RunFor(10);
        Dialogs::CloseAll();
        GameTutorials::Instance->CancelTutorial();
        Engine::RunFor(3);
    }
    template<class T> void Open() {
        Dialogs::CloseAll();
        Engine::RunFor(2);
        Dialogs::Open<T>();
        Engine::RunFor(2);
    }

private:
    std::string folder = std::filesystem::temp_directory_path() / ("pixel-bench-" + std::to_string(getpid()));
    std::optional<LocalBackend> backend;
};

void LookAtHouse(float distance) {
    Dialogs::CloseAll();
    World::Instance->WorldCamera->SetFocusPoint({401, 1, 390}, distance);
    Engine::RunFor(1);
}

struct Moment {
    const char* Name;
    std::function<void(Visit&)> Reach; // after the one before
};
const Moment moments[] = {
    {"level", [](Visit& visit) { visit.EnterLevel(); }},
    {"house", [](Visit& visit) { visit.EnterHouse(); }},
    {"unpacking a present",
     [](Visit&) {
         auto& unpacking = *Dialogs::Find<UnpackPresentDialog>();
         unpacking.OpenForPresentImage(*unpacking.PresentImage,
                                       {{ResourceType::Currency, Currency::Coins, 100}}, "SHOP/THANKS", {});
         Engine::RunFor(4);
     }},
    {"house from near", [](Visit&) { LookAtHouse(10); }},
    {"story book", [](Visit& visit) { visit.Open<StoryBookUI>(); }},
    {"guest book", [](Visit& visit) { visit.Open<GuestBookDialog>(); }},
    {"lesson over the guest book",
     [](Visit&) {
         GameTutorials& tutorials = *GameTutorials::Instance;
         tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_GUESTBOOK_2", {250, -430});
         tutorials.AddCircleToOverlay(Dialogs::Find<GuestBookDialog>()->Object().Position(), {330, 190, 1});
         Engine::RunFor(2);
     }},
};

// The screens of pixels that are painted at each moment.
void PixelsOfAFrame(benchmark::State& state) {
    Visit visit;
    for (auto _ : state)
        for (const Moment& moment : moments) {
            moment.Reach(visit);
            state.counters[moment.Name] = Pixels(ListFrame(*Camera::Main())).Screens();
        }
}
BENCHMARK(PixelsOfAFrame)->Iterations(1)->Unit(benchmark::kSecond);

}
