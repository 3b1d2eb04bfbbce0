#include "game/StoryDisplay.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/BackendSession.h"
#include "story/StoryBook.h"
#include "story/StoryCheck.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "story/popup/StoryPopup.h"
#include "world/WorldTasks.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <unistd.h>

using namespace ORVO;

namespace {

const char* const Help = R"(For those who write the story in assets/story:

  story                       names every problem by file and line
  story read [SCENE]          reads the scenes aloud, with all their words
  story look SCENE FOLDER     plays a scene, and keeps a picture of each line

A scene is named like its task: "C1-2 Gate".
)";

int Check() {
    std::vector<std::string> problems = CheckStory(StoryBook::Instance());
    for (const std::string& problem : problems)
        std::printf("%s\n", problem.c_str());
    return problems.empty() ? 0 : 1;
}

const SceneText* FindScene(const std::string& name) {
    for (const SceneText* scene : ScenesOf(StoryBook::Instance()))
        if (scene->Name == name)
            return scene;
    std::fprintf(stderr, "There is no scene \"%s\". There are:\n", name.c_str());
    for (const SceneText* scene : ScenesOf(StoryBook::Instance()))
        std::fprintf(stderr, "  %s\n", scene->Name.c_str());
    return nullptr;
}

struct Somebody : ParameterSource {
    std::optional<std::string> GetParameterValue(const std::string& name) override {
        return name == "PLAYER" ? std::optional<std::string>("Alex") : std::nullopt;
    }
};

// Waits for each line to be read, takes its picture and taps.
int Look(const SceneText& scene) {
    Somebody player;
    Localisation::AddSource(player);
    BackendSession::PlayerProfile.DisplayName = "Alex";
    RegisterStoryScene();
    Scenes::Load("Story");
    Engine::RunFor(0.1);
    auto& director = *StoryPopupAnimationDirector::Instance;
    director.StartAnimation(StoryBook::Instance().MakeScene(scene), nullptr);
    for (int picture = 1;; ++picture) {
        bool goesOn =
            Engine::RunUntil([&] { return !director.IsPlaying() || StoryPopup::Instance->HasSpoken(); }, 60);
        if (!goesOn || !director.IsPlaying())
            break;
        Engine::RunFor(0.5);
        Engine::Shoot(Format("{0} {1}", scene.Name, picture));
        Engine::Frame();
        StoryPopup::Instance->OnContinueClick();
    }
    Localisation::RemoveSource(player);
    return 0;
}

}

int main(int count, char** words) {
    std::vector<std::string> arguments(words + 1, words + count);
    std::string command = arguments.empty() ? "" : arguments[0];
    bool looks = command == "look" && count == 4;
    if (!(command.empty() || (command == "read" && count <= 3) || looks)) {
        std::fputs(Help, stderr);
        return 2;
    }
    EngineOptions options;
    options.Headless = true;
    options.Pictures = looks;
    options.DataFolder = std::filesystem::temp_directory_path() / ("story-" + std::to_string(getpid()));
    if (looks)
        options.ShotsFolder = arguments[2];
    Engine::Open(options);
    Localisation::Load();
    BringWorldIntoScenes();
    int status = 0;
    if (command.empty())
        status = Check();
    else if (count == 2)
        for (const SceneText* scene : ScenesOf(StoryBook::Instance()))
            std::printf("%s\n", ReadAloud(*scene).c_str());
    else if (const SceneText* scene = FindScene(arguments[1])) {
        if (looks)
            status = Look(*scene);
        else
            std::fputs(ReadAloud(*scene).c_str(), stdout);
    } else
        status = 2;
    Engine::Close();
    std::filesystem::remove_all(options.DataFolder);
    return status;
}
