#pragma once

#include "base/Text.h"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>

namespace ORVO {

// Where a test keeps what it has seen: `FOLDER/TEST.txt` beside its source.
struct KeptFile {
    KeptFile(const std::string& folder, const char* ending) {
        const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
        const std::string source = test.file();
        const auto place =
            std::filesystem::path(source.substr(source.rfind("tests/"))).parent_path() / folder;
        Name = Format("{0}.{1}{2}", test.test_suite_name(), test.name(), ending);
        Path = place / Name;
        if (IsWrittenAnew())
            std::filesystem::create_directories(place);
        Advice =
            Format("If it shall be so: SCREENS=new {0} --gtest_filter={1}.{2}",
                   std::filesystem::relative("/proc/self/exe").string(), test.test_suite_name(), test.name());
    }
    // With `SCREENS=new` in the environment. Look at what has changed before you commit it.
    static bool IsWrittenAnew() {
        const char* screens = std::getenv("SCREENS");
        return screens && *screens;
    }

    std::string Name, Path, Advice;
};

}
