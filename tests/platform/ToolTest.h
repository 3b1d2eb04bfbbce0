/*
 * Gives a test a folder for a tool's input and output, made by the constructor and removed with
 * all its contents by the destructor.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <unistd.h>

namespace ORVO {

// Runs a tool that the build runs, in a folder of the test's own.
class ToolTest : public testing::Test {
protected:
    ToolTest() { std::filesystem::create_directories(folder); }
    ~ToolTest() override { std::filesystem::remove_all(folder); }

    void Write(const std::string& name, const std::string& text) { std::ofstream(folder / name) << text; }
    std::string Read(const std::string& name) {
        // A file that is not there reads as an empty string.
        std::ifstream file(folder / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // Members are set before the constructor's body runs, so the folder's name is ready there
    // although it is declared last. The process number keeps tests that run side by side apart.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("tool-test-" + std::to_string(getpid()));
};

}
