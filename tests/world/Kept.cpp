/*
 * Compares a text with the one kept for the running test, or writes it anew, and shows a
 * difference as a unified diff.
 */
#include "tests/world/Kept.h"

#include "base/ReadFile.h"
#include "base/Text.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

using namespace ORVO;

void ORVO::ExpectKept(const std::string& text) {
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const std::string name = Format("{0}.{1}", test.test_suite_name(), test.name()), source = test.file();
    // Cut from the last "tests/", the path is relative to the working directory:
    // /a/tests/world/B.cpp leads to tests/world/played/SUITE.TEST.txt.
    const std::filesystem::path file =
        std::filesystem::path(source.substr(source.rfind("tests/"))).parent_path() / "played" /
        (name + ".txt");
    // Whatever value SCREENS has, the text is written and nothing is compared.
    if (std::getenv("SCREENS")) {
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << text;
        return;
    }
    // A missing file counts as empty, so a new test fails until its text is kept.
    const std::string before = std::filesystem::exists(file) ? ReadFile(file) : "";
    if (text != before)
        ADD_FAILURE() << "What is seen (+) isn't what " << file << " says (-):\n"
                      << testing::internal::edit_distance::CreateUnifiedDiff(Split(before, '\n'),
                                                                             Split(text, '\n'), 2)
                      << "If it shall be so: SCREENS=new "
                      << std::filesystem::relative("/proc/self/exe").string() << " --gtest_filter=" << name;
}
