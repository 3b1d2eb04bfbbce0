#include "backend/Booking.h"
#include "backend/Levels.h"
#include "backend/Title.h"

namespace ORVO {

namespace {

std::array<bool, 3> UsedBoosters(const Arguments& arguments) {
    return {arguments.Bool("used_booster_1"), arguments.Bool("used_booster_2"),
            arguments.Bool("used_booster_3")};
}

void CheckLevel(Booking& booking, const Arguments& arguments) {
    if (arguments.Int("level") != booking.Player.CurrentLevel)
        booking.Drift("level " + ToText(arguments.Int("level")) + " in place of " +
                      ToText(booking.Player.CurrentLevel));
}

void LoadStartLevel(Booking& booking, const Arguments& arguments) {
    booking.Result["LoadedLevel"] = booking.Levels.Get(arguments.Int("level"));
}

void LoadLevel(Booking& booking, const Arguments& arguments) {
    booking.Account.Level.LivesWereUnlimited = booking.Now < booking.Player.Buffs.UnlimitedLives;
    LoadStartLevel(booking, arguments);
}

void LevelStarted(Booking& booking, const Arguments& arguments) {
    CheckLevel(booking, arguments);
    Rules::StartLevel(booking.Player, UsedBoosters(arguments), booking.Now);
    for (int& amount : booking.Player.BoosterAmount)
        if (amount < 0) {
            booking.Drift("no such start booster left");
            amount = 0;
        }
}

void LevelPlayed(Booking& booking, const Arguments& arguments) {
    PlayerRecords& player = booking.Player;
    CheckLevel(booking, arguments);
    player.BoosterDoubleTapLastLevel = arguments.Int("booster_double_tap_last_level");

    LevelResult level;
    level.Won = arguments.Bool("won");
    level.Coins = std::max(arguments.Int("coins_gained"), 0);
    level.ColorBoosterTilesHit = arguments.Int("color_booster_tiles_hit");
    if (level.Won) {
        booking.Account.Level.CoinsGained = level.Coins;
        // The game leaves the star points of a win to the backend.
        if (Rules::CurrentSeason(player, booking.Title, booking.Now))
            Rules::AddStars(
                player, booking.Title,
                booking.Title.StarPass.Points(arguments.Int("spicy_level"), Rules::TriesInSeason(player)),
                booking.Now);
    } else if (!booking.Account.Level.LivesWereUnlimited && player.Lives.GetRealValue() == 0)
        booking.Drift("a level lost without a life");

    auto reached = Rules::FinishLevel(player, level, booking.Account.Level.LivesWereUnlimited, booking.Now);
    for (const auto& [event, tier] : reached)
        booking.Grant(tier.Rewards);
    if (level.Won)
        booking.Levels.Name(player);
}

void PurchaseItem(Booking& booking, const Arguments& arguments) {
    const std::string& id = arguments.Text("item_id");
    const CatalogItem* item = booking.Title.ItemCatalog.Find(id);
    const int* price = item ? item->VirtualCurrencyPrices.Find(Currency::Coins) : nullptr;
    if (!price) {
        booking.Drift("\"" + id + "\" isn't sold for coins");
        return;
    }
    if (*price != arguments.Int("price"))
        booking.Drift("\"" + id + "\" costs " + ToText(*price) + ", not " + ToText(arguments.Int("price")));
    booking.Pay(Currency::Coins, *price, id);
    booking.Grant(*item);
    if (id == "skill_1_tier_0") // the shuffle that the event has earned
        if (PlayerEvent* event = booking.Player.Match3Events.Find(LiveOpsEventType::Shuffle))
            booking.Take(event->Progress, "free shuffle");
}

void UsePower(Booking& booking, const Arguments& arguments) {
    const std::string& id = arguments.Text("item_id");
    if (int* amount = booking.Player.ItemAmount(id))
        booking.Take(*amount, id);
    else
        booking.Drift("\"" + id + "\" is no power-up");
}

}

const Functions& LevelFunctions() {
    static const Functions functions = {
        {"Level-LoadLevel", {LoadLevel}},
        {"Level-LoadStartLevel", {LoadStartLevel}},
        {"Level-LevelStarted", {LevelStarted}},
        {"Level-LevelQuit", {Accept}}, // left before the first move
        {"Level-LevelPlayed", {LevelPlayed, {"StarPassState"}}},
        {"Catalog-PurchaseItem", {PurchaseItem}},
        {"Catalog-UsePower", {UsePower}},
    };
    return functions;
}

}
