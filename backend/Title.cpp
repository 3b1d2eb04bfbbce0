#include "backend/Title.h"

#include "backend/Assets.h"
#include "base/Clock.h"
#include "player/StoryText.h"

#include <filesystem>

namespace ORVO {

Title::Title(const std::string& assets, int amountOfLevels) {
    const std::string folder = assets + "/data";
    AmountOfLevels = amountOfLevels;
    ReadAsset(folder + "/Catalog.json", ItemCatalog);
    for (const CatalogItem& item : ItemCatalog.Catalog)
        for (const auto& [currency, price] : item.VirtualCurrencyPrices)
            if (price < 0)
                throw Error("Catalog.json: " + item.ItemId + " costs less than nothing");
    for (const char* file : {"/Accounts.json", "/Guests.json"})
        ReadAsset(folder + file, *this);
    auto tryRead = [&](const char* file, auto& record, auto& holder) {
        try {
            ReadAsset(folder + file, holder);
        } catch (const Error& error) {
            Problems.push_back(error.what());
            record = {};
        }
    };
    tryRead("/DailyBonus.json", DailyBonus, *this);
    tryRead("/Friends.json", Friends, *this);
    tryRead("/News.json", News, *this);
    tryRead("/Store.json", Store, Store);

    ReadAsset(folder + "/Events.json", Calendar);
    ReadAsset(folder + "/LeaderBoard.json", LeaderBoard);
    if (LeaderBoard.Hours <= 0 || LeaderBoard.Rivals.empty())
        throw Error("LeaderBoard.json: it takes hours, and rivals");
    ReadAsset(folder + "/PiggyBank.json", PiggyBank);
    if (PiggyBank.Milestone1 <= 0 || PiggyBank.Milestone2 <= PiggyBank.Milestone1)
        throw Error("PiggyBank.json: the milestones have to rise");
    ReadAsset(folder + "/StarPass.json", StarPass);
    ReadAsset(folder + "/StarPass.json", Seasons);
    if (Guests.Stays.empty() || !ItemCatalog.Find(Guests.FriendGift))
        throw Error("Guests.json: there have to be stays, and a gift that is in the catalogue");

    // Each file of `title` is a value of that name.
    for (const auto& entry : std::filesystem::directory_iterator(folder + "/title"))
        Texts.Set(entry.path().stem().string(), ReadAsset(entry.path().string()).AnyText());
    auto read = [&](const char* name, auto& record) {
        ReadAsset(folder + "/title/" + name + ".json", record);
    };
    read("Globals", Globals);
    int number = 0;
    for (auto [name, text] :
         {std::pair("LifeMax", Globals.LifeMax), {"LifeRechargeTime", Globals.LifeRechargeTime}})
        if (!TryParseInt(text, number) || number <= 0)
            throw Error(std::string("title/Globals.json: ") + name + " is no whole number above 0");
    read("GuestbookUnlockLevel", GuestbookUnlockLevel);
    read("UpgradeGroupSettings", UpgradeGroupSettings);
    read("LeaderBoardRewards", LeaderBoardRewards);

    StoryText story(assets + "/story");
    for (const std::string& problem : story.Problems)
        Problems.push_back("story/" + problem);
    StoryBook = story.Settings();
    Texts.Set("StoryBook", ToJson(StoryBook).Dump());
    Texts.Set("AmountOfLevels", ToText(amountOfLevels));
    BringEvents(Clock::Utc());
}

void Title::BringEvents(std::int64_t now) {
    Events = Calendar.At(now);
    Texts.Set("Events", ToJson(Events).Dump());
    StarPass.Seasons = Seasons.At(now);
    Texts.Set("StarPass", ToJson(StarPass).Dump());
}

const Season* Title::BringSeason(int id) {
    if (!StarPass.Find(id))
        if (std::optional<Season> season = Seasons.Find(id))
            StarPass.Seasons.push_back(std::move(*season));
    return StarPass.Find(id);
}

}
