/*
 * Measures the level editor against a level service in the same process: loading levels, painting,
 * and opening and scrolling the organizer. Each benchmark sets up a Desk, which writes copies of
 * one level into a folder of its own, puts the service behind the editor's host name, opens the
 * engine and logs a designer in. LoadingLevels times LoadLevels itself; the others call it before
 * their timed loop.
 */
#include "backend/levels/LevelService.h"
#include "base/ReadFile.h"
#include "editor/organizer/LevelOrganizer.h"
#include "editor/organizer/OrderView.h"
#include "editor/scene/Editor.h"
#include "editor/scene/EditorScene.h"
#include "editor/service/LevelMappingNetworkService.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// A designer in the editor, with so many levels on the service.
class Desk {
public:
    explicit Desk(int levels) {
        std::filesystem::create_directories(folder + "/levels");
        std::string level = ReadFile("assets/levels/Level_44.json");
        // Each copy carries the name of its file, so Level_7.json says "Level_7" inside. The
        // quotes in the pattern keep it from matching the start of a longer name such as
        // "Level_441".
        for (int i = 1; i <= levels; ++i)
            ReplaceFile(folder + "/levels/Level_" + ToText(i) + ".json",
                        Replace(level, "\"Level_44\"", "\"Level_" + ToText(i) + "\""));
        service = std::make_unique<LevelService>(
            LevelService::Settings{folder + "/service", folder + "/levels", "", {}});
        std::string password = service->AddFirstDesigner("designer");
        Engine::Open({.DataFolder = folder + "/data", .Headless = true, .Pictures = false});
        // Has to come before the login below, which is meant to reach this service.
        Http::Serve(LevelServiceHost, service->Requests());
        Scenes::Register("Editor", BuildEditor);
        Scenes::Load("Editor");
        Engine::RunFor(0.1);
        LevelMappingNetworkService::Instance.LoginUser(
            owner, "designer", password, [](auto) {}, [](auto&) {});
        Engine::RunFor(0.1);
    }
    ~Desk() {
        // The engine closes while the service can still answer. The handler is taken away next,
        // before the service itself is destroyed as a member.
        Engine::Close();
        Http::Serve(LevelServiceHost, nullptr);
        std::filesystem::remove_all(folder);
    }
    // Until everything is there.
    void LoadLevels() {
        bool done = false;
        LevelMappingNetworkService::Instance.LoadLevelsForLevelEditor(owner,
                                                                      [&](const auto&) { done = true; });
        // The levels arrive through the callback, so the engine has to keep running until done is
        // set.
        Engine::RunUntil([&] { return done; }, 60);
    }

private:
    // The process id keeps two runs at the same time out of each other's folder.
    std::string folder =
        std::filesystem::temp_directory_path() / ("editor-bench-" + std::to_string(getpid()));
    std::unique_ptr<LevelService> service;
    Tracked owner;
};

void LoadingLevels(benchmark::State& state) {
    Desk desk(int(state.range(0)));
    for (auto _ : state)
        desk.LoadLevels();
}
// Runs with 60 and with 3000 levels, which arrive as state.range(0).
BENCHMARK(LoadingLevels)->Arg(60)->Arg(3000)->Unit(benchmark::kMillisecond);

// From the press to the end of the frame that shows it, on a full table.
void BrushStroke(benchmark::State& state) {
    Desk desk(1);
    desk.LoadLevels();
    Editor& editor = *Scenes::First<Editor>();
    editor.Object().Parent()->SetActive(true);
    auto level = std::make_shared<LevelViewEditor>();
    FromJson(Json::ParseOrThrow(ReadFile("assets/levels/Level_44.json")), level->definition);
    editor.OpenLevel(level);
    editor.Brush.Select("Box", false);
    int x = 0;
    for (auto _ : state) {
        // Goes through columns 1 to 8, then 0, in row 6, so each press hits another cell than the
        // one before.
        editor.Paint([&](Painter& painter) { painter.Press({++x % 9, 6}, PaintButton::Left); });
        Engine::Frame();
    }
    // Without tiles the time would be that of an empty table, so the run is marked as failed.
    if (Scenes::All<Match3::Tile>().size() < 50)
        state.SkipWithError("The table is empty");
}
BENCHMARK(BrushStroke)->Unit(benchmark::kMillisecond);

// The order of so many levels: until it can be worked on, and a frame while it scrolls.
void OpeningOrganizer(benchmark::State& state) {
    Desk desk(3000);
    desk.LoadLevels();
    auto& organizer = *Scenes::First<LevelOrganizer>();
    for (auto _ : state) {
        organizer.StartOrganizer();
        Engine::Frame();
    }
}
BENCHMARK(OpeningOrganizer)->Unit(benchmark::kMillisecond);

void ScrollingOrganizer(benchmark::State& state) {
    Desk desk(3000);
    desk.LoadLevels();
    auto& organizer = *Scenes::First<LevelOrganizer>();
    organizer.StartOrganizer();
    organizer.ShowView(int(state.range(0)));
    Engine::Frame();
    int place = 0;
    for (auto _ : state) {
        // Moves on by three places each time: 3, 6, 9 and so on. The remainder keeps it between 1
        // and 2900, within the 3000 levels.
        organizer.Shown().LookAt(place = (place + 2) % 2900 + 1);
        Engine::Frame();
    }
    // Looks for the card of the last place scrolled to; without it the frames had nothing to draw
    // there.
    if (!organizer.Shown().CardOf(place))
        state.SkipWithError("There is nothing to see");
}
// Five runs, which hand 0 to 4 to ShowView.
BENCHMARK(ScrollingOrganizer)->DenseRange(0, 4)->Unit(benchmark::kMillisecond);

}
