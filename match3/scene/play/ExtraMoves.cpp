/*
 * Sells a bundle that continues a lost level, chosen by how often this try has failed. The
 * purchase comes first, and when it fails nothing in the game changes. After it the moves go to
 * the counter, the boosters are handed over to be placed, and the level goes on.
 */
#include "match3/scene/play/ExtraMoves.h"

#include "base/Text.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/StartBoosters.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/Match3GameData.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"

#include <algorithm>

namespace ORVO::Match3 {

// Fails beyond the highest tier share it: 3 fails give tier 3, and 9 give tier 7.
static int Tier() {
    constexpr int highest = 7;
    return std::min(highest, Match3GameData::Stats->Fails);
}

const CatalogItem* ExtraMoves::GetBundle() {
    const CatalogItem* bundle = CurrentTitle().ItemCatalog.Find(Format("extra_moves_tier_{0}", Tier()));
    // An entry that isn't a bundle or has no price in coins counts as not sold.
    bool isSold = bundle && bundle->Bundle && bundle->VirtualCurrencyPrices.Contains(Currency::Coins);
    return isSold ? bundle : nullptr;
}

// Amounts are given by repetition: an id that is listed five times means five pieces.
int ExtraMoves::CountIn(const CatalogItem& bundle, const char* itemId) {
    const auto& items = bundle.Bundle->BundledItems;
    return int(std::count(items.begin(), items.end(), itemId));
}

bool ExtraMoves::Buy(Match3Game& game) {
    const CatalogItem* bundle = GetBundle();
    if (!bundle || !Deeds::Buy(bundle->ItemId, "out_of_moves"))
        return false;
    Match3GameStats& stats = *Match3GameData::Stats;
    stats.ExtraMovesTiers = Tier();
    int moves = CountIn(*bundle, "extra_moves_move");
    stats.MovesGainedPurchase += moves;
    game.Level->AmountOfMoves.AddRealAndDisplay(moves);

    LevelStartBoosters boosters;
    // Each radius is added as often as its item is in the bundle, so two items of radius 3 add 3,
    // 3.
    for (int radius = 1; radius <= 4; ++radius)
        boosters.BoostersToSpawn.insert(
            boosters.BoostersToSpawn.end(),
            std::size_t(CountIn(*bundle, Format("extra_moves_booster{0}", radius).c_str())), radius);
    boosters.ColorBoostersToSpawn = CountIn(*bundle, "extra_moves_colorbug");
    if (boosters.HasAnythingToSpawn())
        game.Boosters->SpawnBoosters(std::move(boosters));
    game.Visit->ContinueLevel();
    GameAnalytics::TrackCustomEvent("level_continue",
                                    {{"level", Player::Instance.CurrentLevel},
                                     {"level_name", Player::Instance.CurrentLevelName},
                                     {"tier", stats.ExtraMovesTiers},
                                     {"fails", stats.Fails},
                                     {"dont_give_up", false},
                                     {"live_event_id", 0}},
                                    true);
    return true;
}

}
