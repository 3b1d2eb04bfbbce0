#pragma once

#include "base/Outline.h"

#include <string>
#include <string_view>

namespace ORVO {

// A cutscene as its writer wrote it; assets/story/README.md explains the language.
struct SceneText {
    std::string Name;  // "Chapter 1 Sign"
    std::string Terms; // "STORY/C1/SIGN/": under this the words of its people stand in the text tables
    std::string File;
    std::vector<Outline> Lines;

    bool Empty() const { return Lines.empty(); }
};

// "letter box" as a part of a term: LETTER_BOX
std::string TermOf(std::string_view words);

}
