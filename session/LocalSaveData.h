#pragma once

#include "base/Json.h"

namespace ORVO {

struct PlayerSettings {
    bool SoundOn = true;
    bool MusicOn = true;
    bool Notifications = true;

    template<class Archive> void Fields(Archive& a) {
        a("SoundOn", SoundOn)("MusicOn", MusicOn)("Notifications", Notifications);
    }
};

// The last thing bought for money, for the support desk.
struct LastPurchaseData {
    std::int64_t PurchaseTime = 0; // UTC, in 100 ns ticks since the year 1
    std::string ProductId;
    std::string TransactionId;

    template<class Archive> void Fields(Archive& a) {
        a("PurchaseTime", PurchaseTime)("ProductId", ProductId)("TransactionId", TransactionId);
    }
};

// All that the game keeps about the player on this device: switches, and what has been shown last.
// Whoever changes something that must survive calls `Player::SaveLocalData`; the rest is written when the
// game is paused or left.
struct LocalSaveData {
    bool AcceptedPrivacyPolicy = false;
    PlayerSettings Settings;
    bool ShownNativePushNotificationPermissionDialog = false;
    std::optional<ORVO::LastPurchaseData> LastPurchaseData;
    std::string SignInWithAppleId;          // "" while no such account is linked
    std::vector<std::string> ErrorMessages; // the newest first, at most five
    std::int64_t LastTimeShownNotificationsDialog = 0;
    int LastPlayedLevelWhenNotificationsDialogWasShown = 0;
    std::vector<std::string> SeenSpecialOffers;
    int LastSeenPiggyBankDialogAmount = 0;
    int LastSeenPiggyBankBadgeAmount = 0;
    int LastSeenLeaderboardGateScore = 0;
    int LastLeaderboardScoreCollected = 0;
    int LastSeenLeaderboardPosition = 100;
    int LastStarPassScoreCollected = 0; // not shown yet
    int LastSeenStarPassProgress = 0;
    OrderedMap<std::string, bool> FeatureToggleCache; // as of the last login, for the time before the next

    template<class Archive> void Fields(Archive& a) {
        a("AcceptedPrivacyPolicy", AcceptedPrivacyPolicy)("Settings", Settings);
        a("ShownNativePushNotificationPermissionDialog", ShownNativePushNotificationPermissionDialog);
        a("LastPurchaseData", LastPurchaseData)("SignInWithAppleId", SignInWithAppleId);
        a("ErrorMessages", ErrorMessages)("LastTimeShownNotificationsDialog",
                                          LastTimeShownNotificationsDialog);
        a("LastPlayedLevelWhenNotificationsDialogWasShown", LastPlayedLevelWhenNotificationsDialogWasShown);
        a("SeenSpecialOffers", SeenSpecialOffers);
        a("LastSeenPiggyBankDialogAmount", LastSeenPiggyBankDialogAmount);
        a("LastSeenPiggyBankBadgeAmount", LastSeenPiggyBankBadgeAmount);
        a("LastSeenLeaderboardGateScore", LastSeenLeaderboardGateScore);
        a("LastLeaderboardScoreCollected", LastLeaderboardScoreCollected);
        a("LastSeenLeaderboardPosition", LastSeenLeaderboardPosition);
        a("LastStarPassScoreCollected", LastStarPassScoreCollected);
        a("LastSeenStarPassProgress", LastSeenStarPassProgress);
        a("FeatureToggleCache", FeatureToggleCache);
    }
};

// The file's content: one object graph in the binary format MS-NRBF. Reading throws an `Error` for anything
// that `WriteLocalSaveData` wouldn't have written.
std::string WriteLocalSaveData(const LocalSaveData& data);
LocalSaveData ReadLocalSaveData(std::string_view bytes);

}
