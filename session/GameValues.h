#pragma once

#include "platform/Curve.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

struct CatalogItem;
struct Sprite;

// How an item of the catalogue looks and what it is called, as terms.
struct ItemResources {
    std::string ItemId;
    const Sprite* LargeDialogImage = nullptr;
    std::string Name, Description, UnlockDescription;
};

// The pattern of a local notification.
struct NotificationType {
    std::string Id;
    std::string TitleTerm, TextTerm;
    std::string AndroidSmallIcon = "generic";
    std::string AndroidLargeIcon;
};

// Takes the place of the house's theme while the backend has this feature switched on.
struct FeatureMusic {
    std::string ToggleKey;
    std::string Music; // a clip
    float Volume = 1;
};

// Values that designers tune and that are the same for every player. What assets/data/values.txt doesn't say
// stays as it is here.
struct GameValues {
    // Usable from the level after these on, by slot.
    std::array<int, 3> PowerUnlockLevels = {}, BoosterUnlockLevels = {};
    std::array<int, 2> LessonLevels = {}; // that explain the goals, and the moves
    // Beginners win without a finale, and play without the bar that fills up to a firefly. For some more
    // levels the colours of new pieces only ever help them.
    int FirstFinaleLevel = 2, FirstColorBarLevel = 4, LastHelpedLevel = 5;
    // What values.txt says of them: the story book, the question about friends, the piggy bank's first words.
    int LastOpenBookLevel = 2, FirstConnectLevel = 8, LastBankWelcomeLevel = 24;

    std::vector<NotificationType> NotificationTypes;
    std::vector<FeatureMusic> FeatureMusics; // the first that is on counts

    // Cells a second; each frame adds that part of the speed again, up to the most.
    float BlockStartFallSpeed = 4, BlockFallExceleration = 2.5f, BlockMaxFallSpeed = 15;
    float BubbleStartFallSpeed = 10, BubbleFallExceleration = 5, BubbleMaxFallSpeed = 30;

    float MatchWaitTime = 0.4f;
    float HintAnimationTime = 1.5f;
    Curve HintMoveCurve = Curve::Linear(0, 1);

    static const GameValues& Instance();
    explicit GameValues(std::string_view text);
    std::vector<std::string> Problems; // of the text, by file and line

    // None for an item without a picture and a name of its own. Some items borrow those of another.
    std::optional<ItemResources> GetItemResources(const std::string& itemId) const;
    std::optional<ItemResources> GetItemResources(const CatalogItem& item) const;
    const NotificationType* GetNotificationType(const std::string& id) const;
};

}
