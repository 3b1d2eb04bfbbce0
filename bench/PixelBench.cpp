/*
 * Plays the game without a window from a new player up to a row of fixed moments, and counts at
 * each how many screens of pixels a frame paints. Visit owns the running game, its local backend
 * and its temporary folder; Pixels takes the list of what is drawn and fills the triangles in
 * software, with a buffer of its own for depth. The moments are gone through in order, and each
 * starts from the state that the one before has left. The results are counters of the benchmark;
 * the time it takes is of no interest.
 */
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
#include "platform/drawing/Changes.h"
#include "platform/drawing/Frame.h"
#include "platform/services/GameBackend.h"
#include "session/Player.h"
#include "social/guestbook/GuestBookDialog.h"
#include "story/book/StoryBookUI.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/objects/FixGroup.h"
#include "world/objects/WeatherControl.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <unistd.h>

using namespace ORVO;

namespace {

// How often frames of 1920 × 1080 paint the whole screen over: what a picture costs where there is no
// graphics card, and nearly so where there is one. It counts the pixels that pass the test for depth, those
// that only mark it too, as a driver does ("samples passed").
class Pixels {
public:
    // The next frame paints all of it, or what has changed since the last one.
    double Screens(bool anew) {
        const Camera& camera = *Camera::Main();
        const DrawList& list = ListFrame(camera);
        // Forgetting has to come before Look, which compares the list with what is remembered.
        if (anew)
            changes.Forget();
        if (!changes.Look(list, {Width, Height, {camera.Reach()}, camera.Background}))
            return 0;
        painted = 0;
        // Starts at zero for each count, so nothing is carried over from an earlier frame, and a
        // triangle whose Above is zero or less paints nothing.
        hidden.assign(Width * Height, 0);
        const std::vector<Changes::Part>& parts = changes.Since(1, list);
        const std::uint32_t* indices = changes.Indices().data();
        for (const Changes::Part& part : parts) {
            // The hiding triangles of a part go first and raise the buffer, so that the batches
            // after them are tested against the finished depth.
            for (int i = part.FirstHiding; i < part.FirstHiding + part.HidingCount; i += 3)
                Fill(list, part, indices + i, true);
            for (const DrawList::Batch& batch :
                 std::span(changes.Batches()).subspan(part.FirstBatch, part.BatchCount))
                for (int i = batch.First; i < batch.First + batch.Count; i += 3)
                    Fill(list, part, indices + i, false);
        }
        // May be more than 1, since a pixel counts once for each layer painted on it: 3,110,400
        // painted pixels on a screen of 2,073,600 make 1.5.
        return double(painted) / (Width * Height);
    }

    static constexpr int Width = 1920, Height = 1080;

private:
    // Each pixel whose middle lies in the triangle, unless something before it hides it.
    void Fill(const DrawList& list, const Changes::Part& part, const std::uint32_t* corners, bool hides) {
        Vec2 at[3];
        for (int i = 0; i < 3; ++i)
            at[i] = list.OnScreen(list.Vertices()[corners[i]].Place);
        // Taken from the first corner alone: the triangle is treated as lying flat at one height.
        float above = list.Vertices()[corners[0]].Above;
        auto [lowest, highest] = std::minmax({at[0].Y, at[1].Y, at[2].Y});
        // A row belongs to the triangle if its middle does, the lower end included and the upper
        // one not, so triangles that share an edge don't both count a row. With a lowest point of
        // 2.6 the first row is ceil(2.1) = 3, whose middle is 3.5; with a highest of 4.5 the last
        // is row 3, as 4.5 itself is left out.
        int last = std::min(part.Bottom + part.Height, int(std::ceil(highest - 0.5f)));
        for (int y = std::max(part.Bottom, int(std::ceil(lowest - 0.5f))); y < last; ++y) {
            // Left and right start the wrong way round, so a row that no edge crosses stays empty.
            float middle = float(y) + 0.5f, left = Width, right = 0;
            for (int i = 0; i < 3; ++i) {
                Vec2 from = at[i], to = at[(i + 1) % 3];
                // Skips edges that don't cross the middle of the row. Level ones are among them,
                // which keeps the division below from being one by zero.
                if ((from.Y > middle) == (to.Y > middle))
                    continue;
                float x = Mix(from.X, to.X, (middle - from.Y) / (to.Y - from.Y));
                left = std::min(left, x);
                right = std::max(right, x);
            }
            int end = std::min(part.Left + part.Width, int(std::ceil(right - 0.5f)));
            for (int x = std::max(part.Left, int(std::ceil(left - 0.5f))); x < end; ++x) {
                float& below = hidden[y * Width + x];
                // Must be strictly above. A hider at 5 counts over an empty pixel and raises it to
                // 5; after that a batch at 3 or 5 adds nothing, and one at 6 counts. Batches don't
                // raise the buffer, so a second one at 6 counts again.
                painted += above > below;
                if (hides)
                    below = std::max(below, above);
            }
        }
    }

    Changes changes;
    std::vector<float> hidden; // what lies below that can't be seen
    long painted = 0;
};

// A player who has put the whole house right, with a level behind it.
class Visit {
public:
    Visit() {
        // The backend is made only after the engine has been opened with the data folder, because
        // its settings ask Files for that folder. It has to be connected and served before the
        // game starts and begins to call it.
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
        // The engine closes while the backend is still connected. The backend itself lives on
        // until the members are destroyed, after this body, so the pointer to it is taken back
        // first.
        Engine::Close();
        GameBackend::Connect(nullptr);
        std::filesystem::remove_all(folder);
    }

    // Plays by itself until then.
    void EnterLevel() {
        auto isAt = [](const char* scene) { return Scenes::ActiveName() == scene; };
        // Waits for the house and not only for the level number, so that the next wait catches the
        // way into a new level.
        Engine::RunUntil([&] { return Player::Instance.CurrentLevel >= 12 && isAt("World Environment"); },
                         3000);
        Engine::RunUntil([&] { return isAt("Match3"); }, 300);
        Engine::RunFor(6);
        // Switched off so that the board can come to rest: a bot that went on moving would have
        // the next measurement see a different picture each time.
        Match3::MoveAdvice::AutoPlay = false;
        Engine::RunFor(4); // until the board has come to rest
    }
    void EnterHouse() {
        // AutoPlayStory lives on an object of this name. Were it still there, it would begin story
        // tasks in the house and change the picture while the steps are set by hand.
        if (SceneObject* player = Scenes::FindActive("AutoPlayer"))
            player->Destroy();
        SceneChange::Instance->LoadScene("World Environment", true);
        Engine::RunFor(5);
        for (FixGroup* group : Scenes::All<FixGroup>(true))
            for (int i = 0; i < int(group->FixSteps.size()); ++i)
                group->FixStep(i, true, false);
        Engine::RunFor(10);
        // Done after the wait, since dialogs and lessons may turn up while the house settles, and
        // would be counted on top of it.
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
// The order matters. The house needs the player that the level has brought there, the lesson looks
// up the guest book that the entry before it opened, and the present's dialog is closed by the
// look from near that follows. A new moment in between must leave things as the next one expects
// them.
const Moment moments[] = {
    {"level", [](Visit& visit) { visit.EnterLevel(); }},
    {"house", [](Visit& visit) { visit.EnterHouse(); }},
    {"repair of the hall floor",
     [](Visit&) {
         FixGroup& floor = *World::GetFixGroup("Hall Floor");
         // The camera gets its second to arrive before the step begins, and the measurement starts
         // half a second into the repair.
         World::Instance->WorldCamera->SetFocusPoint(floor.Object().Position(), 7.4f);
         Engine::RunFor(1);
         floor.FixStep(0, false, false);
         Engine::RunFor(0.5);
     }},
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
    {"house in the evening",
     [](Visit&) {
         WeatherControl::Instance->ChangeTime(EnvironmentTime::Night);
         LookAtHouse(25);
     }},
};

// The screens of pixels that are painted at each moment: when all of it is, and in each frame of the second
// after.
void PixelsOfAFrame(benchmark::State& state) {
    // Asked before the visit is made, so that without pictures the benchmark ends with its message
    // instead of first playing its way to a level.
    if (!Sprites::Find("piece/red"))
        return state.SkipWithError("The pictures are missing: build the target \"assets\"");
    Visit visit;
    Pixels pixels;
    for (auto _ : state)
        for (const Moment& moment : moments) {
            moment.Reach(visit);
            // Painting all of it also sets the state that the first of the following frames is
            // compared with.
            state.counters[moment.Name] = pixels.Screens(true);
            double sum = 0;
            constexpr int Frames = 60;
            for (int i = 0; i < Frames; ++i) {
                Engine::Frame();
                sum += pixels.Screens(false);
            }
            // The average over the 60 frames, those without a change included: if 6 of them paint
            // half a screen and the rest nothing, the sum is 3 and the counter 0.05.
            state.counters[moment.Name + std::string(", a frame")] = sum / Frames;
        }
}
// A single iteration, as the moments are one way through the game that starts from a new player.
BENCHMARK(PixelsOfAFrame)->Iterations(1)->Unit(benchmark::kSecond);

}
