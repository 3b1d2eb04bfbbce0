#pragma once

#include "match3/model/LevelView.h"

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ORVO::Match3 {

// Levels bring the lesson about what is new on them. But designers move levels about, and players go on where
// they were: so each lesson is remembered, nobody gets one twice, and a thing that a player has never been
// told about is explained where it is met.
class LevelLessons {
public:
    explicit LevelLessons(std::string_view text); // as of assets/data/lessons.txt
    static const LevelLessons& Instance();

    using Knows = std::function<bool(const std::string& textKey)>;
    void Fit(LevelView& level, const Knows& knows) const;

    // For the player of the session, and when the lessons of a level have been read.
    void Fit(LevelView& level) const;
    static void Remember(const std::string& textKey);

    std::vector<std::pair<std::string, std::string>> Things; // by the key of the words about them
};

}
