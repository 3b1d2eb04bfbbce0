/*
 * Changes the player's record of level tries, tutorials and prompts, with the time handed in by
 * the caller.
 */
#include "player/Progress.h"

#include "base/Contains.h"

#include <algorithm>
#include <utility>

namespace ORVO {

bool Progress::HasSeenTutorial(std::string_view tag) const { return Contains(TutorialTags, tag); }

bool Progress::AddTutorialTag(const std::string& tag) {
    if (HasSeenTutorial(tag))
        return false;
    TutorialTags.push_back(tag);
    return true;
}

void Progress::SetCurrentLevel(int level) {
    CurrentLevel = level;
    CurrentLevelTries = 0;
    CurrentLevelTriesWithoutBooster = 0;
}

void Progress::SeeRatingPrompt(int level, std::int64_t now) {
    RatingPromptTime = now;
    RatingPromptLastSeenLevel = level;
}

void Progress::PostponeSocialConnect(std::int64_t now) {
    constexpr std::int64_t day = 86400000;
    constexpr int longest = 30; // more than a life
    // The count before this call sets the wait: 0 gives one day, 3 gives eight.
    SocialConnectPromptTime = now + (day << std::min(SocialConnectPromptCount, longest));
    ++SocialConnectPromptCount;
}

bool Progress::TakeSocialReward() {
    SocialConnectPromptTime = -1;
    // The old value tells whether the reward is still due; the flag is set either way.
    return !std::exchange(SocialRewarded, true);
}

}
