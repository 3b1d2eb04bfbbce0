#include "backend/Title.h"

#include "backend/Assets.h"

#include <filesystem>

namespace ORVO {

Title::Title(const std::string& folder, int amountOfLevels) {
    AmountOfLevels = amountOfLevels;
    ReadAsset(folder + "/Catalog.json", ItemCatalog);
    ReadAsset(folder + "/Accounts.json", *this);

    // Each file of `title` is a value of that name.
    for (const auto& entry : std::filesystem::directory_iterator(folder + "/title"))
        Texts.Set(entry.path().stem().string(), ReadAsset(entry.path().string()).AnyText());
    auto read = [&](const char* name, auto& record) {
        ReadAsset(folder + "/title/" + name + ".json", record);
    };
    read("Globals", Globals);
    read("GuestbookUnlockLevel", GuestbookUnlockLevel);
    read("Events", Events);
    read("StoryBook", StoryBook);
    read("UpgradeGroupSettings", UpgradeGroupSettings);
    read("LeaderBoardRewards", LeaderBoardRewards);
    read("StarPass", StarPass);

    StoryBook.Complete();
    Texts.Set("StoryBook", ToJson(StoryBook).Dump());
    Texts.Set("AmountOfLevels", ToText(amountOfLevels));
}

}
