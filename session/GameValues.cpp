/*
 * Reads the game's settings from a text file, line by line, and looks up the words and pictures of
 * items. The first word of a line selects the value and the reader for the rest. The readers throw
 * an `Error` for what they can't accept, and `Problems` collects the complaints, which `Instance`
 * logs.
 */
#include "session/GameValues.h"

#include "base/Reading.h"
#include "base/Text.h"
#include "platform/Audio.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "player/title/Catalog.h"

#include <algorithm>
#include <set>

namespace ORVO {

const GameValues& GameValues::Instance() {
    // The lambda runs once, at the first call, so problems are logged a single time and later
    // calls get the same values.
    static const GameValues values = [] {
        GameValues read(Assets::TryRead("data/values.txt"));
        for (const std::string& problem : read.Problems)
            Log::Error(problem);
        return read;
    }();
    return values;
}

template<std::size_t Count> static void ReadLevels(const std::string& text, std::array<int, Count>& levels) {
    std::vector<std::string> words = Words(text);
    // Checked before copying, because the array has a fixed size: a fourth word for three levels
    // would be written past its end.
    if (words.size() != levels.size())
        throw Error(Format("there are {0} of them", int(levels.size())));
    std::transform(words.begin(), words.end(), levels.begin(), ParseInt);
}

static void ReadSpeeds(const std::string& text, float& first, float& gain, float& most) {
    std::vector<float> speeds = ToNumbers(text, 3);
    // The top speed may equal the first one, and a gain of 0 is allowed. "10 2 5" is refused, as 5
    // is below the starting 10.
    if (speeds[0] <= 0 || speeds[1] < 0 || speeds[2] < speeds[0])
        throw Error("they would never arrive");
    // Assigned after the check, so refused speeds leave the earlier ones untouched.
    first = speeds[0], gain = speeds[1], most = speeds[2];
}

static float ReadTime(const std::string& text) {
    float seconds = ToNumbers(text, 1)[0];
    if (seconds <= 0)
        throw Error("takes some time");
    return seconds;
}

static NotificationType ReadNotification(const Outline& header, const std::string& id) {
    NotificationType type = {id};
    for (const Outline& line : header.Below) {
        std::string word = line.FirstWord();
        if (word != "title" && word != "text")
            throw Error(Format("\"{0}\" means nothing for a notification", word));
        (word == "title" ? type.TitleTerm : type.TextTerm) = line.Rest();
    }
    // Checked after the loop, so title and text may come in either order.
    for (const std::string& term : {type.TitleTerm, type.TextTerm})
        if (!Localisation::Has(term))
            throw Error(Format("there are no words \"{0}\"", term));
    return type;
}

static FeatureMusic ReadMusic(const std::string& text) {
    std::vector<std::string> words = Words(text);
    if (words.size() != 3)
        throw Error("needs a feature, its music and how loud that is");
    // The clip is looked up now, so that a misspelt name shows at reading and not when the music
    // should play.
    if (!AudioClips::Find(words[1]))
        throw Error(Format("there is no music \"{0}\"", words[1]));
    return {words[0], words[1], ToNumbers(words[2], 1)[0]};
}

GameValues::GameValues(std::string_view text) {
    std::set<std::string> known;
    ReadEach(Outline::Read(text).Below, "data/values.txt", Problems, [&](const Outline& line) {
        std::string word = line.FirstWord(), rest = line.Rest();
        // Themes and notifications may have many lines, and any other word just one. A second
        // "bank" line is refused before its number is read, so the first value stands.
        if (const bool isList = word == "theme" || word == "notification";
            !isList && !known.insert(word).second)
            throw Error(Format("\"{0}\" is there twice", word));
        // Words that set a single level, each with the field it fills. The `return` below leaves
        // the lambda, so it ends this line and not the whole reading.
        for (auto [name, level] : {std::pair("finale", &FirstFinaleLevel),
                                   {"fireflies", &FirstColorBarLevel},
                                   {"help", &LastHelpedLevel},
                                   {"book", &LastOpenBookLevel},
                                   {"connect", &FirstConnectLevel},
                                   {"bank", &LastBankWelcomeLevel}})
            if (word == name) {
                *level = ParseInt(rest);
                return;
            }
        if (word == "tools")
            ReadLevels(rest, PowerUnlockLevels);
        else if (word == "boosters")
            ReadLevels(rest, BoosterUnlockLevels);
        else if (word == "lessons")
            ReadLevels(rest, LessonLevels);
        else if (word == "blocks")
            ReadSpeeds(rest, BlockStartFallSpeed, BlockFallExceleration, BlockMaxFallSpeed);
        else if (word == "bubbles")
            ReadSpeeds(rest, BubbleStartFallSpeed, BubbleFallExceleration, BubbleMaxFallSpeed);
        else if (word == "match")
            MatchWaitTime = ReadTime(rest);
        else if (word == "hint")
            HintAnimationTime = ReadTime(rest);
        else if (word == "leans")
            HintMoveCurve = Curve::Through(ToPoints(rest));
        else if (word == "theme")
            FeatureMusics.push_back(ReadMusic(rest));
        else if (word == "notification")
            NotificationTypes.push_back(ReadNotification(line, rest));
        else
            throw Error(Format("\"{0}\" means nothing here", word));
    });
}

std::optional<ItemResources> GameValues::GetItemResources(const std::string& itemId) const {
    ItemResources item;
    item.ItemId = itemId;
    item.LargeDialogImage = Sprites::Find("item/" + itemId);
    std::string terms = "ITEMS/" + itemId;
    // Empty only when both picture and name are missing: one of them is enough for an item. For
    // "x" they are the sprite "item/x" and the term "ITEMS/x/NAME".
    if (!item.LargeDialogImage && !Localisation::Has(terms + "/NAME"))
        return {};
    // These are terms and not translated text. Those for description and unlocking aren't checked
    // here.
    item.Name = terms + "/NAME";
    item.Description = terms + "/DESC";
    item.UnlockDescription = terms + "/UNLOCK";
    return item;
}

std::optional<ItemResources> GameValues::GetItemResources(const CatalogItem& item) const {
    // An item may borrow the looks of another. The result then carries that other id in `ItemId`
    // too, so don't use it to identify the item bought.
    bool borrows = item.CustomData && !item.CustomData->resource_override.empty();
    return GetItemResources(borrows ? item.CustomData->resource_override : item.ItemId);
}

// Returns null for an unknown id. The pointer leads into `NotificationTypes`, so it is good as
// long as that list stays unchanged.
const NotificationType* GameValues::GetNotificationType(const std::string& id) const {
    for (const NotificationType& type : NotificationTypes)
        if (type.Id == id)
            return &type;
    return nullptr;
}

}
