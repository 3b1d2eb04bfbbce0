#pragma once

#include "base/ReadFile.h"
#include "base/Text.h"
#include "platform/Drawing.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace ORVO {

// What a test has painted, against `FOLDER/TEST.png` beside its source, square by square: rounded
// differently, an edge may lie half a pixel further. `SCREENS=new` in the environment writes the picture
// anew: look at it.
inline void ComparePicture(const std::string& folder, const PixelImage& picture) {
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const std::string source = test.file();
    const auto place = std::filesystem::path(source.substr(source.rfind("tests/"))).parent_path() / folder;
    const std::string name = Format("{0}.{1}.png", test.test_suite_name(), test.name()), file = place / name;
    if (std::getenv("SCREENS")) {
        std::filesystem::create_directories(place);
        std::ofstream(file) << WritePng(picture);
        return;
    }
    const PixelImage kept = std::filesystem::exists(file) ? ReadPng(ReadFile(file)) : PixelImage();
    constexpr int Side = 3, Most = 12; // of 255
    int different = 0;
    std::string first = "its size";
    for (int top = 0; top + Side <= picture.Height && kept.Pixels.size() == picture.Pixels.size();
         top += Side)
        for (int left = 0; left + Side <= picture.Width; left += Side)
            for (int part = 0; part < 3; ++part) {
                int sum = 0;
                for (int y = top; y < top + Side; ++y)
                    for (int x = left; x < left + Side; ++x) {
                        const std::size_t at = 3 * (std::size_t(y) * picture.Width + x) + part;
                        sum += picture.Pixels[at] - kept.Pixels[at];
                    }
                if (std::abs(sum) > Most * Side * Side && !different++)
                    first = Format("first at {0}, {1}", left, top);
            }
    if (!different && kept.Pixels.size() == picture.Pixels.size())
        return;
    const std::string seen = std::filesystem::temp_directory_path() / name;
    std::ofstream(seen) << WritePng(picture);
    ADD_FAILURE() << seen << " looks otherwise than " << file << ": " << first << ", " << different
                  << " times in all.\nIf it shall be so: SCREENS=new "
                  << std::filesystem::relative("/proc/self/exe").string()
                  << " --gtest_filter=" << test.test_suite_name() << "." << test.name();
}

}
