/*
 * Compares a painted picture with the kept one by the sums of small squares, and on a difference
 * leaves the new one in the temporary folder to be looked at. With `SCREENS=new` it writes the
 * kept picture instead and compares nothing.
 */
#pragma once

#include "base/ReadFile.h"
#include "platform/Drawing.h"
#include "tests/Kept.h"

#include <fstream>

namespace ORVO {

// What a test has painted, against `FOLDER/TEST.png` beside its source, square by square: rounded
// differently, an edge may lie half a pixel further.
inline void ComparePicture(const std::string& folder, const PixelImage& picture) {
    const KeptFile file(folder, ".png");
    if (KeptFile::IsWrittenAnew()) {
        std::ofstream(file.Path) << WritePng(picture);
        return;
    }
    // Without a kept file the picture is empty, so the sizes differ and the test fails.
    const PixelImage kept = std::filesystem::exists(file.Path) ? ReadPng(ReadFile(file.Path)) : PixelImage();
    constexpr int Side = 3, Most = 12; // of 255
    int different = 0;
    std::string first = "its size";
    // Equal sizes are asked for here because `at` indexes both pictures; otherwise `first` remains
    // "its size".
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
                // The limit is 12 * 9 = 108 for each colour: one pixel off by 100 passes, two by
                // 60 each fail. Differences keep their sign, so a lighter pixel makes up for a
                // darker one beside it.
                if (std::abs(sum) > Most * Side * Side && !different++)
                    first = Format("first at {0}, {1}", left, top);
            }
    if (!different && kept.Pixels.size() == picture.Pixels.size())
        return;
    const std::string seen = std::filesystem::temp_directory_path() / file.Name;
    std::ofstream(seen) << WritePng(picture);
    ADD_FAILURE() << seen << " looks otherwise than " << file.Path << ": " << first << ", " << different
                  << " times in all.\n"
                  << file.Advice;
}

}
