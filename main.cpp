// Joins the game with its backend, and starts both.

#include "backend/LocalBackend.h"
#include "backend/levels/LevelFolder.h"
#include "backend/levels/LevelService.h"
#include "base/Text.h"
#include "developer/Cheats.h"
#include "game/AutoPlayer.h"
#include "game/DeveloperScenes.h"
#include "game/EditorScene.h"
#include "game/Game.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "platform/Interface.h"
#include "platform/Localisation.h"
#include "platform/services/Attribution.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/RemoteContent.h"
#include "platform/services/SocialNetwork.h"
#include "player/LevelRecords.h"
#include "player/calls/AccountCalls.h"

#include <SDL.h>
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <malloc.h>

using namespace ORVO;

namespace {

constexpr const char* Usage = R"(The game starts without any option. These help to try things:
  --data DIR     keep the player's progress there
  --seed N       the same chances each time
  --level FILE   play this level
  --editor       build levels
  --new-password the same, with a new password when the first one got lost
  --developer    with the developers' menu: key C, or four fingers
  --scene NAME   begin in a developers' scene: TestScene-Rewards, TestScene-RewardsSolo,
                 TestScene-Skins or Benchmark
  --auto         the game plays itself: the story, or the level given
  --best N       the same like an ordinary person: N of 100 moves are the best one, a level takes 3 minutes
  --headless     without window and sound, as fast as the machine can
  --seconds N    end after that much game time
  --shots DIR    save pictures: of scenes, dialogs and lessons, and every 10 s
  --strip A B    save there each moment between these seconds, 30 a second, on sheets
  --size WxH     the shape of window and pictures, like 1560x720
  --notch N      as on a phone whose camera takes N pixels of the left side
  --link URL     as if the game had been opened by this link
  --content DIR  fetch new content from there, as if it were the server: a folder for each package
)";

// What `Read` makes of the command line. `Seconds` at 0 means that the game runs until it is
// closed, and an empty `Link` or `Content` that none was given.
struct Options {
    EngineOptions Engine;
    GameOptions Game;
    double Seconds = 0;
    int Notch = 0;
    std::string Link, Content;
    bool Developer = false, NewPassword = false;
};

// Starts at 1, as the first word is the program itself. When an option comes twice, the later one
// wins. The options that are tested together with DEVELOPER end as unknown ones in other builds.
// Every refusal is an `Error`, which `main` answers with the usage and exit code 2.
Options Read(int count, char** words) {
    Options options;
    EngineOptions& engine = options.Engine;
    engine.Title = "Sunny Gables";
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        // Takes the next word and moves `i` past it, so that the loop doesn't read it as an
        // option. The word is taken as it is: after "--shots --auto" the folder is called
        // "--auto".
        auto value = [&] {
            if (i + 1 == count)
                throw Error(word + " needs a value");
            return std::string(words[++i]);
        };
        // Zero is refused, so that 0 in `Seconds` and `StripTo` can stand for an option that
        // wasn't given.
        auto seconds = [&] {
            std::string text = value();
            double number = 0;
            if (!TryParseReal(text, number) || number <= 0)
                throw Error(word + " needs a number of seconds, not \"" + text + "\"");
            return number;
        };
        if (word == "--data") {
            engine.DataFolder = value();
            if (engine.DataFolder.empty())
                throw Error("--data needs the name of a folder");
        } else if (word == "--seed")
            options.Game.Seed = engine.Seed = ParseInt(value());
        else if (word == "--level")
            options.Game.LevelFile = value();
        else if (DEVELOPER && word == "--editor")
            options.Game.FirstScene = "Editor";
        else if (DEVELOPER && word == "--new-password") {
            options.Game.FirstScene = "Editor";
            options.NewPassword = true;
        } else if (DEVELOPER && word == "--developer")
            options.Developer = true;
        else if (DEVELOPER && word == "--scene")
            options.Game.FirstScene = value();
        else if (word == "--auto")
            options.Game.Auto = true;
        else if (word == "--best") {
            // The number is parsed straight into the options, and `BestMoves` is compared only
            // after that has worked. `text` lives on into the branch, where the message quotes it.
            if (std::string text = value(); !TryParseInt(text, options.Game.BestMoves) ||
                                            options.Game.BestMoves < 0 || options.Game.BestMoves > 100)
                throw Error("--best needs a number from 0 to 100, not \"" + text + "\"");
            options.Game.Auto = true;
        } else if (word == "--headless")
            engine.Headless = true;
        else if (word == "--seconds")
            options.Seconds = seconds();
        else if (word == "--shots")
            engine.ShotsFolder = value();
        else if (word == "--strip") {
            // Two statements, because each call takes one more word: the first number has to
            // become the start and the second the end.
            engine.StripFrom = seconds();
            engine.StripTo = seconds();
        } else if (word == "--size") {
            // "1560x720" gives the sides 1560 and 720. The shorter one must have at least 200
            // pixels and the longer one at most 8000, whichever comes first.
            std::vector<std::string> sides = Split(value(), 'x');
            if (sides.size() != 2 || !TryParseInt(sides[0], engine.Width) ||
                !TryParseInt(sides[1], engine.Height) || std::min(engine.Width, engine.Height) < 200 ||
                std::max(engine.Width, engine.Height) > 8000)
                throw Error("--size needs two numbers of pixels, like 1560x720");
        } else if (word == "--notch") {
            if (std::string text = value(); !TryParseInt(text, options.Notch) || options.Notch < 0)
                throw Error("--notch needs a number of pixels, not \"" + text + "\"");
        } else if (word == "--link")
            options.Link = value();
        else if (word == "--content")
            options.Content = value();
        else
            throw Error(word + " is no option");
    }
    // Checked after the loop, since --shots may stand behind --strip. "--strip 5 3" fails here, as
    // the end has to lie after the start.
    if (engine.StripTo > 0 && (engine.StripTo <= engine.StripFrom || engine.ShotsFolder.empty()))
        throw Error("--strip needs an earlier and a later second, and --shots");
    // Without a window nobody could end the game, so it stops with the strip: "--headless --strip
    // 3 5" runs for 5 seconds of game time, unless --seconds says otherwise.
    if (engine.StripTo > 0 && engine.Headless && !options.Seconds)
        options.Seconds = engine.StripTo;
    return options;
}

// Who has started the game from an icon sees no terminal.
void Tell(const Options& options, const std::string& text) {
    // The terminal gets the text in any case. A headless run gets no box, which would wait for a
    // click that nobody makes.
    std::fprintf(stderr, "%s\n", text.c_str());
    if (!options.Engine.Headless)
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_WARNING, options.Engine.Title.c_str(), text.c_str(), nullptr);
}

// In the player's language, if the game's texts can be read.
std::string Say(const char* term, const char* otherwise) {
    // Stays empty when the translation fails within `Guarded`, and then `otherwise` is used. So
    // this also works for errors that come before the texts can be read.
    std::string text;
    Guarded("texts", [&] { text = Localisation::Translate(term); });
    return text.empty() ? otherwise : text;
}

// Goes from the particular cause to the general one. A database error counts as a full disk only
// if there is no room left; otherwise it falls through to the test of the folder, and at last to
// the general sentence with the error's own words.
std::string Explain(const std::exception& error) {
    if (dynamic_cast<const DiskFull*>(&error) ||
        (dynamic_cast<const DatabaseError*>(&error) && !Files::HasRoom()))
        return Say("DIALOGS/DISK_FULL/CONTENT", error.what());
    if (!Guarded("folder", Files::Folder))
        return Say("SAVED_GAME/READ_ONLY", error.what());
    return Format(Say("START/FAILED", "The game can't start: {0}"), error.what());
}

// For whoever comes back to a game that nobody has watched.
void Report(const Options& options) {
    if (options.Game.Auto)
        std::printf("%s\n", AutoPlayer::Report().c_str());
    if (!options.Engine.ShotsFolder.empty())
        std::printf("Pictures: %s\n", options.Engine.ShotsFolder.c_str());
    for (const std::string& line : Log::Recent())
        if (line.starts_with("Error: "))
            std::printf("%s\n", line.c_str());
    std::printf("Errors: %d. Log: %s/log.txt\n", Log::Errors(), Files::Folder().c_str());
}

#if DEVELOPER
// The level editor, and what it works with.
class Workshop {
public:
    Workshop()
        : service({.DataFolder = Files::Folder() + "/level-service",
                   .LevelsFolder = Assets::Folder() + "/levels",
                   .Log = Log::Error}) {
        Http::Serve(LevelServiceHost, service.Requests());
        RegisterEditorScene();
        RegisterDeveloperScenes();
    }
    // The host is released in the destructor's body, which runs before the members are destroyed,
    // so no request can reach a `service` that is gone.
    ~Workshop() { Http::Serve(LevelServiceHost, nullptr); }

    void Open(bool newPassword) {
        // The password comes back empty when there is none to tell, and then nothing is printed.
        std::string password = service.AddFirstDesigner("designer", newPassword);
        if (password.empty())
            return;
        std::printf("Log in to the level editor as \"designer\" with the password \"%s\".\n"
                    "It is shown only this once. \"./play --new-password\" makes another.\n",
                    password.c_str());
        std::fflush(stdout); // also into a pipe, which may never see the end
    }

private:
    LevelService service;
};
#endif

// As players count; 0: they don't have it.
int PlaceOf(const std::string& levelFile) {
    using std::filesystem::path;
    // Only the names without folder and extension are compared, so a copy of a level kept
    // elsewhere still finds its place. The third file of the list gives 3, as 0 is taken for
    // levels that aren't in it.
    const std::vector<std::string> files = LevelFolder(Assets::Folder() + "/levels").GameFiles();
    const auto place = std::find_if(files.begin(), files.end(), [&](const std::string& file) {
        return path(file).stem() == path(levelFile).stem();
    });
    return place == files.end() ? 0 : int(place - files.begin()) + 1;
}

// A folder without the device's id is a new device, if its player can come back by connecting. Otherwise the
// id has to be repaired.
bool CanConnect(LocalBackend& backend) {
    // Tries a real login with the social network's current token. The backend is called directly,
    // because `Play` asks this before it connects the game with it.
    Calls::LoginWithSocial login{SocialNetwork::Get().CurrentToken().Text};
    return !backend.Call(login.Name, ToJson(login), "").Error;
}

// The order matters: the device's id is settled before the game is connected with the backend, and
// the workshop registers its scenes before `Game::Start`, which may begin in one of them. Whatever
// is thrown here is explained to the player by `main`.
void Play(const Options& options) {
    Engine::Open(options.Engine);
    if (options.Notch > 0) {
        Box free = Canvas::SafeArea();
        // Moves the left edge and takes the same from the width, so that the right edge stays:
        // with a notch of 90, an area from 0 to 1560 becomes one from 90 to 1560.
        free.X += float(options.Notch);
        free.Width -= float(options.Notch);
        Canvas::SetSafeArea(&free);
    }
    // Lives until the end of `Play`. The game gets only a pointer to it, so it has to outlast the
    // running of the engine.
    LocalBackend backend({.DataFolder = Files::Folder(), .AssetFolder = Assets::Folder(), .Log = Log::Error});
    std::vector<std::string> notices;
    for (const Notice& notice : backend.Notices())
        notices.push_back(Format(Localisation::Translate(notice.Term), notice.Value));
    for (const char* file :
         {"story/figures.txt", "effects/particles.txt"}) // without them the garden stays empty
        if (!Assets::Exists(file))
            notices.push_back(Format(Localisation::Translate("SAVED_GAME/DAMAGED_GAME"), file));
    // All notices go into one message, so that the player has one box to close and not a row of
    // them.
    if (!notices.empty())
        Tell(options, Join(notices, "\n\n"));
    Device& device = Device::Get();
    // The login is tried only if the file is missing. `RepairDeviceId` is called for a new device
    // too, but its answer is then ignored and the device keeps the id that it has.
    bool isNewDevice = !Files::Exists("device-id") && CanConnect(backend);
    if (std::string id = backend.RepairDeviceId(device.UniqueId()); !isNewDevice && id != device.UniqueId())
        device.SetUniqueId(id);
    GameBackend::Connect(&backend);
    Http::Serve(LocalBackend::Host, backend.DirectFunctions());
    if (!options.Link.empty())
        Attribution::SetLink(options.Link);
    if (!options.Content.empty())
        RemoteContent::Use(RemoteContent::From(options.Content));

#if DEVELOPER
    const bool builds = options.Game.FirstScene == "Editor" || options.Developer;
    // Stays empty if the workshop can't be built. Where `builds` is set the error is thrown on, so
    // `workshop->Open` below always finds one. Declared after the backend, it is destroyed before
    // it.
    std::optional<Workshop> workshop;
    try {
        workshop.emplace();
    } catch (const std::exception& error) { // who plays can do without
        if (builds)
            throw;
        Log::Error(std::string("The level editor can't be used: ") + error.what());
    }
    if (builds)
        workshop->Open(options.NewPassword);
#endif
    // A copy, as the options are constant here and the level's place has yet to be filled in.
    GameOptions game = options.Game;
    if (!game.LevelFile.empty())
        game.LevelPlace = PlaceOf(game.LevelFile);
    Game::Start(game);
    if (SDL_Window* window = SDL_GetWindowFromID(1)) // the game has only one
        SDL_SetWindowTitle(window, Localisation::Translate("WELCOME/TITLE").c_str());
#if DEVELOPER
    if (options.Developer)
        Cheats::Begin();
#endif
    if (options.Seconds > 0)
        Engine::RunFor(options.Seconds);
    else
        Engine::Run();
    if (options.Engine.Headless)
        Report(options);
    Engine::Close();
    // The backend is a local object, so the pointer to it is taken back before it is destroyed,
    // and after the engine has closed.
    GameBackend::Connect(nullptr);
}

}

// Returns 2 for options that can't be read, and 1 when the game couldn't start or a headless run
// has logged errors. It returns 0 otherwise, also when a game that was open already has shown its
// window.
int main(int count, char** words) {
#ifdef __GLIBC__
    // 1 << 18 is 256 KiB: larger blocks get a mapping of their own, which is returned when they
    // are freed. Setting the threshold also stops glibc from raising it by itself as such blocks
    // are freed.
    mallopt(M_MMAP_THRESHOLD, 1 << 18); // what a page of pictures took goes back to the system at once
    mallopt(M_ARENA_MAX, 2);            // the threads that read pictures would each keep some
    mallopt(M_TRIM_THRESHOLD,
            1 << 25); // what a frame takes doesn't: drawn by software, the next needs it again
#endif
    // Declared outside the `try`, because the handlers further down need the options for the link
    // and for `Tell`.
    Options options;
    try {
        options = Read(count, words);
    } catch (const Error& error) {
        std::fprintf(stderr, "%s\n\n%s", error.what(), Usage);
        return 2;
    }
    try {
        Play(options);
    } catch (const AlreadyOpen& other) {
        // The link is passed on although this process starts no game. `Guarded` keeps a failure
        // there from replacing the answer about the open game.
        if (!options.Link.empty())
            Guarded("link", [&] { Attribution::SetLink(options.Link); });
        if (other.WindowShown) {
            std::fprintf(stderr, "The game is open already: its window has come forward.\n");
            return 0;
        }
        Tell(options, Say("START/ALREADY_OPEN", other.what()));
        return 1;
    } catch (const NoWindow& error) {
        Tell(options, Say(error.Term, error.what()));
        return 1;
    } catch (const LockedDatabase& error) {
        Tell(options, Say(error.Term, error.what()));
        return 1;
    } catch (const std::exception& error) {
        // Has to stay the last handler: it takes every standard exception, and would hide the more
        // particular ones above if it came before them.
        Tell(options, Explain(error));
        return 1;
    }
    // What went wrong on the way is in the log; a game that nobody watches has to say so.
    return options.Engine.Headless && Log::Errors() > 0 ? 1 : 0;
}
