#include "backend/Guests.h"
#include "backend/Levels.h"
#include "backend/Title.h"
#include "match3/model/LevelView.h"
#include "player/Losses.h"
#include "player/calls/LevelCalls.h"
#include "player/calls/Login.h"

namespace ORVO {

namespace {

void CheckLevel(Booking& booking, int level) {
    if (level != booking.Player.CurrentLevel)
        booking.Drift("level " + ToText(level) + " in place of " + ToText(booking.Player.CurrentLevel));
}

void LoadStartLevel(Booking& booking, const Calls::LoadStartLevel& call) {
    booking.Result = ToJson(Calls::LoadStartLevel::Answer{booking.Levels.Get(call.Level)});
}

void LoadLevel(Booking& booking, const Calls::LoadLevel& call) {
    booking.Account.Level.LivesWereUnlimited = !Rules::LossCostsLife(booking.Player, false, booking.Now);
    LoadStartLevel(booking, call);
}

void LevelStarted(Booking& booking, const Calls::LevelStarted& call) {
    CheckLevel(booking, call.Level);
    for (int slot = 0; slot < 3; ++slot)
        if (call.UsedBoosters[slot] && booking.Player.BoosterAmount[slot] <= 0 &&
            booking.Player.Buffs.UnlimitedBooster(slot) < booking.Now)
            booking.Drift("no such start booster left");
    Rules::StartLevel(booking.Player, call.UsedBoosters, booking.Now);
}

// What is left on the board pays, too, and what falls into its place: a few coins each, with room to spare.
int MostCoins(const Booking& booking, const Match3::LevelView& level) {
    return booking.Title.Globals.LevelCoins(int(level.Difficulty)) +
           10 * (int(level.Layout.size()) + std::max(level.AmountOfMoves, 0));
}

constexpr int MostTilesHit = 2000; // by fireflies, in one level

void LevelPlayed(Booking& booking, const Calls::LevelPlayed& call) {
    PlayerRecords& player = booking.Player;
    CheckLevel(booking, call.Level);
    player.BoosterDoubleTapLastLevel = call.BoosterDoubleTapLastLevel;

    LevelResult level = call.Result();
    if (level.Won) {
        Match3::LevelView view;
        if (Json definition = booking.Levels.Get(call.Level); !definition.IsNull())
            FromJson(definition, view);
        int most = MostCoins(booking, view);
        if (level.Coins != std::clamp(level.Coins, 0, most))
            booking.Drift("level " + ToText(call.Level) + " can't pay " + ToText(level.Coins) + " coins");
        level.Coins = std::clamp(level.Coins, 0, most);
        booking.Account.Level.CoinsGained = level.Coins;
        booking.Account.Level.Doubled = false;
        // The game leaves the star points of a win to the backend.
        if (Rules::CurrentSeason(player, booking.Title, booking.Now))
            Rules::AddStars(player, booking.Title,
                            booking.Title.StarPass.Points(int(view.Difficulty), Rules::TriesInSeason(player)),
                            booking.Now);
    } else if (Rules::LossCostsLife(player, booking.Account.Level.LivesWereUnlimited, booking.Now) &&
               player.Lives.GetRealValue() == 0)
        booking.Drift("a level lost without a life");

    level.ColorBoosterTilesHit = std::clamp(level.ColorBoosterTilesHit, 0, MostTilesHit);
    if (std::optional<LeaderBoard>& board = player.LeaderBoard;
        board && level.Won && booking.Now < board->EndTime)
        for (LeaderBoardPlayer& competitor : board->Bucket.Players)
            if (competitor.PlayerId == booking.Account.Id)
                competitor.Score += level.ColorBoosterTilesHit;
    booking.Title.LeaderBoard.Update(booking.Account, booking.Now);
    auto reached = Rules::FinishLevel(player, booking.Title, level, booking.Account.Level.LivesWereUnlimited,
                                      booking.Now);
    for (const auto& [event, tier] : reached)
        booking.Grant(tier.Rewards);
    if (!level.Won)
        return;
    booking.Levels.Name(player);
    if (Guests::Arrive(booking.Account, booking.Title))
        Guests::Answer(booking);
}

void PurchaseItem(Booking& booking, const Calls::PurchaseItem& call) {
    const std::string& id = call.ItemId;
    const CatalogItem* item = booking.Title.ItemCatalog.Find(id);
    const int* price = item ? item->VirtualCurrencyPrices.Find(Currency::Coins) : nullptr;
    if (!price) {
        booking.Drift("\"" + id + "\" isn't sold for coins");
        return;
    }
    if (*price != call.Price)
        booking.Drift("\"" + id + "\" costs " + ToText(*price) + ", not " + ToText(call.Price));
    if (!booking.Pay(Currency::Coins, *price, id))
        return;
    booking.Grant(*item, booking.Title.ItemCatalog);
    if (id == call.FreeShuffle)
        if (PlayerEvent* event = booking.Player.Match3Events.Find(LiveOpsEventType::Shuffle))
            booking.Take(event->Progress, "free shuffle");
}

void UsePower(Booking& booking, const Calls::UsePower& call) {
    if (int* amount = booking.Player.ItemAmount(call.ItemId))
        booking.Take(*amount, call.ItemId);
    else
        booking.Drift("\"" + call.ItemId + "\" is no power-up");
}

}

const Functions& LevelFunctions() {
    static const Functions functions = {
        Books(LoadLevel),
        Books(LoadStartLevel),
        Books(LevelStarted),
        {Calls::LevelQuit::Name, {Accept}},
        Books(LevelPlayed, {RecordNames::StarPassState, RecordNames::LeaderBoard}),
        Books(PurchaseItem),
        Books(UsePower),
    };
    return functions;
}

}
