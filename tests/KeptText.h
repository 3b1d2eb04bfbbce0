/*
 * Compares a text with the one kept for the running test and shows a difference line by line; one
 * call for each folder and test, as a second would write over the first.
 */
#pragma once

#include "base/ReadFile.h"
#include "base/Text.h"
#include "tests/Kept.h"

#include <fstream>

namespace ORVO {

// What a test has written down, against `FOLDER/TEST.txt` beside its source.
inline void CompareWithKept(const std::string& folder, const std::string& text) {
    const KeptFile file(folder, ".txt");
    if (KeptFile::IsWrittenAnew()) {
        std::ofstream(file.Path) << text;
        return;
    }
    // A missing file counts as empty, so the failure shows the whole text as added.
    const std::string kept = std::filesystem::exists(file.Path) ? ReadFile(file.Path) : "";
    if (text != kept)
        ADD_FAILURE() << "It goes otherwise (+) than " << file.Path << " says (-):\n"
                      << testing::internal::edit_distance::CreateUnifiedDiff(Split(kept, '\n'),
                                                                             Split(text, '\n'), 2)
                      << file.Advice;
}

}
