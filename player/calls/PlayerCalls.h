#pragma once

#include "player/Resource.h"
#include "player/calls/Call.h"

namespace ORVO::Calls {

struct ServiceCheck : WithoutFields { // before something is bought for money
    static constexpr const char* Name = "service_check";
};

struct AddTutorialTag {
    static constexpr const char* Name = "Player-PlayerAddTutorialTag";
    std::string Tag;

    template<class Archive> void Fields(Archive& a) { a("tag", Tag); }
};

// --- Goods that take effect with a call of their own, after their purchase ---

struct PurchasedStarPass : WithoutFields {
    static constexpr const char* Name = "StarPass-PurchasedStarPass";
    static constexpr bool IsSameForAll = true;
};

struct PurchasedPiggyBank : WithoutFields {
    static constexpr const char* Name = "PiggyBank-Purchased";
};

struct ShownPiggyBank {
    static constexpr const char* Name = "PiggyBank-ShownDialog";
    std::string Screen; // "Open", "Milestone1", "Milestone2"; "Reward" takes the first present

    template<class Archive> void Fields(Archive& a) { a("screen", Screen); }
};

// The scenes of the last-chance offer have been seen.
struct PurchasedStarPassLastChance : WithoutFields {
    static constexpr const char* Name = "StarPass-PurchasedStarPassLastChance";
    static constexpr bool Matters = true;
};

// --- The star pass ---

// Rewards that were collected, in that order.
struct ClaimStarPassRewards {
    static constexpr const char* Name = "StarPass-ClaimRewards";
    static constexpr bool IsSameForAll = true;
    static constexpr bool Matters = true;
    struct Claim {
        int Progress = 0; // of its tier
        bool FreeTier = false;

        template<class Archive> void Fields(Archive& a) { a("Progress", Progress)("FreeTier", FreeTier); }
    };
    std::vector<Claim> Claimed;
    int Season = 0; // it may have ended since

    template<class Archive> void Fields(Archive& a) { a("claimed_rewards", Claimed)("season", Season); }
};

struct ClaimPreviousSeasonRewards {
    static constexpr const char* Name = "StarPass-ClaimPreviousSeasonRewards";
    using Answer = WithoutFields;
    static constexpr bool IsSameForAll = true;
    static constexpr bool Matters = true;
    int Amount = 0; // the oldest so many of those that wait: another season may have ended since

    template<class Archive> void Fields(Archive& a) { a("amount", Amount); }
};

struct ShownStarPassScreen {
    static constexpr const char* Name = "StarPass-ShownStarPassScreen";
    static constexpr bool IsSameForAll = true;
    std::string Screen; // "OpenDialog", "SeasonStart", "LastChance" or "FirstAttempt"

    template<class Archive> void Fields(Archive& a) { a("screen", Screen); }
};

struct ShownEventDialog {
    static constexpr const char* Name = "Match3Event-ShownDialog";
    std::string Event; // its id

    template<class Archive> void Fields(Archive& a) { a("event", Event); }
};

// --- The leaderboard ---

// Through the gate, if it is full. The answer brings the board as it stands.
struct LeaderBoardStatus : WithoutFields {
    static constexpr const char* Name = "LeaderBoard-LeaderBoardStatus";
    static constexpr bool IsSameForAll = true;
    static constexpr bool Matters = true;
    using Answer = WithoutFields; // the profile has got it by then
};

// The prize for the place in the end has been handed out.
struct LeaderBoardEnded : WithoutFields {
    static constexpr const char* Name = "LeaderBoard-LeaderBoardEnded";
    static constexpr bool IsSameForAll = true;
    static constexpr bool Matters = true;
};

// --- Presents and messages ---

struct ClaimDailyBonus : WithoutFields {
    static constexpr const char* Name = "DailyBonus-ClaimDailyBonus";
};

struct ReadNews {
    static constexpr const char* Name = "News-Read";
    std::string News;

    template<class Archive> void Fields(Archive& a) { a("newsId", News); }
};

// --- Questions ---

struct SeenRatingPrompt {
    static constexpr const char* Name = "Player-PlayerSeenRatingPrompt";
    int Level = 0;

    template<class Archive> void Fields(Archive& a) { a("level", Level); }
};
struct RatedRatingPrompt : WithoutFields {
    static constexpr const char* Name = "Player-PlayerRatedRatingPrompt";
};

struct GiveSocialReward : WithoutFields {
    static constexpr const char* Name = "Facebook-GiveFacebookReward";
};
struct PostponeSocialConnect : WithoutFields {
    static constexpr const char* Name = "Facebook-PostponeFacebookConnect";
};
struct DeclineSocialConnect : WithoutFields {
    static constexpr const char* Name = "Facebook-DeclineFacebookConnect";
};

struct UpdateEmail {
    static constexpr const char* Name = "Contact-UpdateEmail";
    std::string Email;
    std::string Subscription;
    std::string Location; // where in the game

    template<class Archive> void Fields(Archive& a) {
        a("email", Email)("subscription", Subscription)("location", Location);
    }

    struct Answer {
        bool Valid = false;
        Resources Rewards; // for the first subscription

        template<class Archive> void Fields(Archive& a) { a("valid", Valid)("Rewards", Rewards); }
    };
};
struct RemoveEmail : WithoutFields {
    static constexpr const char* Name = "Contact-RemoveEmail";
    using Answer = WithoutFields;
};

}
