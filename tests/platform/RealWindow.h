#pragma once

#include "base/Clock.h"
#include "platform/Engine.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace ORVO {

// A real window, on a screen that nobody has.
class RealWindow : public testing::Test {
protected:
    void SetUp() override {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        // The driver stays loaded, or what it keeps for itself would count as lost.
        SDL_InitSubSystem(SDL_INIT_VIDEO);
        SDL_GL_LoadLibrary(nullptr);
        EngineOptions options = {.Seed = 1};
        options.DataFolder = folder;
        Engine::Open(options);
        for (Uint32 id = 1; id < 100 && !Shown; ++id) // earlier ones may have been closed
            Shown = SDL_GetWindowFromID(id);
        ASSERT_TRUE(Shown);
        if (Clock::IsVirtual()) // since an earlier test: nobody has to wait
            Engine::SetTargetFrameRate(10000);
    }
    void TearDown() override {
        Engine::Close();
        std::filesystem::remove_all(folder);
    }

    static void Push(SDL_Event event) { SDL_PushEvent(&event); }
    static void Push(Uint32 type, Uint8 ofWindow = 0) {
        SDL_Event event = {};
        event.type = type;
        event.window.event = ofWindow;
        SDL_PushEvent(&event);
    }

    SDL_Window* Shown = nullptr;

private:
    const std::string folder =
        std::filesystem::temp_directory_path() / ("guesthouse-window-" + std::to_string(getpid()));
};

}
