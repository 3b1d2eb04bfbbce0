#pragma once

#include "platform/Engine.h"
#include "platform/Scenes.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace ORVO {

// Opens the engine for each test, without window, sound and pictures. The clocks stand still until a
// frame runs; it lasts 1/60 s. A test that expects the game to log errors says how many.
class EngineTest : public ::testing::Test {
protected:
    explicit EngineTest(EngineOptions options = {.Pictures = false}) : errorsBefore(Log::Errors()) {
        // Whoever wants to look at pictures in another language names it, like "de".
        const char* language = std::getenv("TEST_LANGUAGE");
        setenv("LANG", language ? language : "en", true);
        options.Headless = true;
        options.Seed = 1;
        options.DataFolder = dataFolder;
        std::filesystem::remove_all(dataFolder); // of a test that was killed, and had the same number
        Engine::Open(options);
    }
    ~EngineTest() override {
        Engine::Close();
        std::filesystem::remove_all(dataFolder);
        EXPECT_EQ(Log::Errors() - errorsBefore, ExpectedErrors) << LastLines();
    }

    int ExpectedErrors = 0;

    static void Frames(int count = 1) {
        while (count-- > 0)
            Engine::Frame();
    }

    // With pictures when the environment names a folder for them, as large as it says: "1560x720".
    static EngineOptions PictureOptions(const char* folder, const char* size = "") {
        EngineOptions options = Engine::Options();
        if (const char* pictures = std::getenv(folder)) {
            options.Pictures = true;
            options.ShotsFolder = pictures;
        }
        if (const char* sides = std::getenv(size))
            std::sscanf(sides, "%dx%d", &options.Width, &options.Height);
        return options;
    }
    // Opens it anew for them. False, and nothing has happened, when nobody wants to look.
    static bool OpenForPictures(const char* folder, const char* size = "") {
        if (!std::getenv(folder))
            return false;
        EngineOptions options = PictureOptions(folder, size);
        Engine::Close();
        Engine::Open(options);
        return true;
    }

private:
    static std::string LastLines() {
        std::string lines;
        for (const std::string& line : Log::Recent())
            lines += line + "\n";
        return lines;
    }

    int errorsBefore;
    std::string dataFolder =
        std::filesystem::temp_directory_path() / ("guesthouse-test-" + std::to_string(getpid()));
};

}
