#pragma once

#include "base/Error.h"
#include "platform/Math.h"
#include "platform/Signal.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

struct EngineOptions {
    std::string Title;
    std::string DataFolder;  // where the game keeps its files; "" = the user's own folder for it
    std::string AssetFolder; // what the build prepared from `assets/`; "" = beside the program
    bool Headless = false;   // no window, no sound, clocks that run as fast as the machine can
    bool Pictures = true;    // headless, but with graphics off screen; only frames that are saved are drawn
    int Width = 1280, Height = 720;
    int Seed = 0;            // of the engine's generator; 0 = from the clock
    std::string ShotsFolder; // a picture at each new scene, each opened dialog, and every 10 s
    // Between these two seconds of game time thirty pictures a second go there too, many to a sheet.
    double StripFrom = 0, StripTo = 0;
};

// Another game has the data folder open. Where the system lets it, its window has come forward.
struct AlreadyOpen : Error {
    explicit AlreadyOpen(bool windowShown)
        : Error("It is already open, with the same saved game"), WindowShown(windowShown) {}
    bool WindowShown;
};

// There is no screen, or no graphics for it. Played unseen, a game would only hold the saved one.
struct NoWindow : Error {
    NoWindow(const char* term, const char* text) : Error(text), Term(term) {}
    const char* Term; // for the player
};

// The loop that runs the game: clocks, answers from outside, input, first starts, updates, routines,
// the timed list, animators, walking, placing, destroying, drawing, scene change.
namespace Engine {

void Open(const EngineOptions& options); // may throw `AlreadyOpen` or `NoWindow`
void Close();                            // ends the scene and everything persistent
const EngineOptions& Options();
bool IsOpen();

// One frame. Headless it lasts 1 ÷ target rate, else what the clock says. False when the game shall end.
bool Frame();
void Run(); // until the window is closed or `Quit`
void Quit();
// Headless and in tests: as many frames as fit into that time, at least one.
void RunFor(double seconds);
bool RunUntil(const std::function<bool()>& condition, double atMostSeconds);

// Part of the game: some of its movements are per frame.
void SetTargetFrameRate(int framesPerSecond);

// What scenes ask of the picture. Here everything is drawn at its best, so these are only remembered.
struct PictureQuality {
    int Level = 0;
    float ShadowDistance = 0;
    int ShadowMode = 0;
};
PictureQuality& Quality();

// Saves the finished frame as a PNG in the shots folder, when there is one.
void Shoot(const std::string& name);

// Raised about once a second while the window is minimised and no frame runs.
Signal<>& Waiting();

}

// Game time stands still while the window is minimised, and a frame never covers more than 0.1 s.
// The date and the real time since the start are in base/Clock.h.
namespace Time {

float Frame();         // seconds of game time that this frame covers
double Game();         // game time since the start
float UnscaledFrame(); // the real length of the last frame, without cap
float Scale();
void SetScale(float scale); // at least 0.1

}

// Diagnostic lines: the last ones are kept, go into a file of the data folder and, when asked for,
// to the terminal. A line that comes every frame is written once a second.
namespace Log {

void Write(const std::string& line);
void Error(const std::string& line);
int Errors(); // so far; automatic play and tests expect none
std::vector<std::string> Recent();
void ToTerminal(bool on);

}

}
