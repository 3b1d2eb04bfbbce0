/*
 * Keeps each tutorial tag once, and the current level with its counts of tries.
 */
#include "app/profile/records/Progress.h"

#include <algorithm>

namespace ORVO {

bool Progress::HasSeenTutorial(std::string_view tag) const {
    return std::find(TutorialTags.begin(), TutorialTags.end(), tag) != TutorialTags.end();
}

bool Progress::AddTutorialTag(const std::string& tag) {
    if (HasSeenTutorial(tag))
        return false;
    TutorialTags.push_back(tag);
    return true;
}

// Setting the same level again starts both counts anew, too.
void Progress::SetCurrentLevel(int level) {
    CurrentLevel = level;
    CurrentLevelTries = 0;
    CurrentLevelTriesWithoutBooster = 0;
}

}
