#pragma once

#include "base/ReadFile.h"
#include "base/Text.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace ORVO {

// What a test has written down, against `FOLDER/TEST.txt` beside its source. `SCREENS=new` in the environment
// writes the text anew: look at its difference before you commit it.
inline void CompareWithKept(const std::string& folder, const std::string& text) {
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const std::string source = test.file();
    const auto place = std::filesystem::path(source.substr(source.rfind("tests/"))).parent_path() / folder;
    const std::string file = place / Format("{0}.{1}.txt", test.test_suite_name(), test.name());
    if (std::getenv("SCREENS")) {
        std::filesystem::create_directories(place);
        std::ofstream(file) << text;
        return;
    }
    const std::string kept = std::filesystem::exists(file) ? ReadFile(file) : "";
    if (text != kept)
        ADD_FAILURE() << "It goes otherwise (+) than " << file << " says (-):\n"
                      << testing::internal::edit_distance::CreateUnifiedDiff(Split(kept, '\n'),
                                                                             Split(text, '\n'), 2)
                      << "If it shall be so: SCREENS=new "
                      << std::filesystem::relative("/proc/self/exe").string()
                      << " --gtest_filter=" << test.test_suite_name() << "." << test.name();
}

}
