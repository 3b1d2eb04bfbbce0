// Joins the game with its backend, and starts both.

#include "backend/LocalBackend.h"
#include "base/Text.h"
#include "game/Game.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/services/Attribution.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"

#include <SDL.h>
#include <cstdio>

using namespace ORVO;

namespace {

constexpr const char* Usage = R"(The game starts without any option. These help to try things:
  --data DIR     keep the player's progress there
  --seed N       the same chances each time
  --level FILE   play this level
  --auto         the game plays itself: the story, or the level given
  --headless     without window and sound, as fast as the machine can
  --seconds N    end after that much game time
  --shots DIR    save pictures: of each scene, of each dialog, and every 10 s
  --link URL     as if the game had been opened by this link
)";

struct Options {
    EngineOptions Engine;
    GameOptions Game;
    double Seconds = 0;
    std::string Link;
};

Options Read(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        auto value = [&] {
            if (i + 1 == count)
                throw Error(word + " needs a value");
            return std::string(words[++i]);
        };
        if (word == "--data")
            options.Engine.DataFolder = value();
        else if (word == "--seed")
            options.Game.Seed = options.Engine.Seed = ParseInt(value());
        else if (word == "--level")
            options.Game.LevelFile = value();
        else if (word == "--auto")
            options.Game.Auto = true;
        else if (word == "--headless")
            options.Engine.Headless = true;
        else if (word == "--seconds")
            options.Seconds = ParseReal(value());
        else if (word == "--shots")
            options.Engine.ShotsFolder = value();
        else if (word == "--link")
            options.Link = value();
        else
            throw Error(word + " is no option");
    }
    return options;
}

// Who has started the game from an icon sees no terminal.
void Tell(const Options& options, const std::string& text) {
    std::fprintf(stderr, "%s\n", text.c_str());
    if (!options.Engine.Headless)
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_WARNING, options.Engine.Title.c_str(), text.c_str(), nullptr);
}

void Play(const Options& options) {
    Engine::Open(options.Engine);
    Log::ToTerminal(options.Engine.Headless);
    LocalBackend backend({.DataFolder = Files::Folder(), .AssetFolder = Assets::Folder(), .Log = Log::Error});
    if (!backend.Notice().empty())
        Tell(options, backend.Notice());
    Device& device = Device::Get();
    if (std::string id = backend.RepairDeviceId(device.UniqueId()); id != device.UniqueId())
        device.SetUniqueId(id);
    GameBackend::Connect(&backend);
    Http::Serve(LocalBackend::Host, backend.DirectFunctions());
    if (!options.Link.empty())
        Attribution::SetLink(options.Link);

    Game::Start(options.Game);
    if (options.Seconds > 0)
        Engine::RunFor(options.Seconds);
    else
        Engine::Run();
    Game::End();
    Engine::Close();
    GameBackend::Connect(nullptr);
}

}

int main(int count, char** words) {
    Options options;
    try {
        options = Read(count, words);
    } catch (const Error& error) {
        std::fprintf(stderr, "%s\n\n%s", error.what(), Usage);
        return 2;
    }
    try {
        Play(options);
    } catch (const std::exception& error) {
        Tell(options, std::string("The game can't start: ") + error.what());
        return 1;
    }
    // What went wrong on the way is in the log; a game that nobody watches has to say so.
    return options.Engine.Headless && Log::Errors() > 0 ? 1 : 0;
}
