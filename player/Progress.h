#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace ORVO {

// Where the player stands in the levels, what has been explained, and when to ask again.
struct Progress {
    int CurrentLevel = 1;
    int CurrentLevelTries = 0;               // attempts started
    int CurrentLevelTriesWithoutBooster = 0; // in a row
    std::string CurrentLevelName;
    int CurrentLevelVersion = 0;
    int DifficultyModifier = 2;
    int BoosterDoubleTapLastLevel = 0;
    std::vector<std::string> TutorialTags;

    bool SocialRewarded = false;
    std::int64_t SocialConnectPromptTime = 0; // -1: never again
    int SocialConnectPromptCount = 0;
    std::int64_t RatingPromptTime = 0;
    bool RatingPromptRated = false;
    int RatingPromptLastSeenLevel = 0;

    bool HasSeenTutorial(std::string_view tag) const;
    bool AddTutorialTag(const std::string& tag); // false when it was there already
    void SetCurrentLevel(int level);

    // `now` is the server's clock in milliseconds.
    void SeeRatingPrompt(int level, std::int64_t now);
    void PostponeSocialConnect(std::int64_t now); // by a day, and twice as long each time
    void DeclineSocialConnect() { SocialConnectPromptTime = -1; }
    bool TakeSocialReward(); // false when it has been given before

    template<class Archive> void Fields(Archive& a) {
        a("CurrentLevel", CurrentLevel)("CurrentLevelTries", CurrentLevelTries);
        a("CurrentLevelTriesWithoutBooster", CurrentLevelTriesWithoutBooster);
        a("CurrentLevelName", CurrentLevelName)("CurrentLevelVersion", CurrentLevelVersion);
        a("DifficultyModifier", DifficultyModifier)("BoosterDoubleTapLastLevel", BoosterDoubleTapLastLevel);
        a("TutorialTags", TutorialTags)("FacebookRewarded", SocialRewarded);
        a("FacebookConnectPromptTime", SocialConnectPromptTime);
        a("FacebookConnectPromptCount", SocialConnectPromptCount)("RatingPromptTime", RatingPromptTime);
        a("RatingPromptRated", RatingPromptRated)("RatingPromptLastSeenLevel", RatingPromptLastSeenLevel);
    }
};

}
