#include "events/starpass/StarPassDisplay.h"

#include "base/Text.h"
#include "events/starpass/SeasonDialogs.h"
#include "events/starpass/SeasonEndDialogs.h"
#include "events/starpass/SeasonalBadge.h"
#include "events/starpass/SeasonalDialog.h"
#include "platform/Interface.h"
#include "session/Player.h"
#include "shop/ShopItem.h"
#include "world/Visit.h"
#include "world/WorldUI.h"
#include "world/objects/RewardScenes.h"

#include <algorithm>

namespace ORVO {

void BuildSeasonPass(SceneObject& canvas) {
    auto& purchase = SeasonPassPurchaseDialog::Build(canvas);
    SeasonPassInfoDialog::Build(canvas);
    ShopItem::PassWanted.Add(purchase, [&purchase] { purchase.OpenDialog(); });
}

// The player has come a step further since the last look.
static bool HasReachedMore() {
    const Season* season = Player::Instance.GetCurrentSeason();
    const int progress = Player::Instance.StarPassState.Progress;
    const int seen = Player::GetLocalSaveData().LastSeenStarPassProgress;
    return season && (season->GetNextRewardIndex(seen) != season->GetNextRewardIndex(progress) ||
                      (seen != progress && progress == season->GetMaximumStarsPoints()));
}

// Nothing is left to win, nor to fetch.
static bool IsClimbed() {
    const Season* season = Player::Instance.GetCurrentSeason();
    const StarPassState& state = Player::Instance.StarPassState;
    return season && state.Progress >= season->GetMaximumStarsPoints() &&
           std::all_of(season->Tiers.begin(), season->Tiers.end(), [&](const SeasonTier& tier) {
               const auto [isFreeFetched, isPassFetched] = state.RewardClaimedStates.Get(ToText(tier.Amount));
               return (isFreeFetched || tier.FreeRewards.empty()) &&
                      (isPassFetched || tier.StarPassRewards.empty() || !state.StarPass);
           });
}

void BuildStarPassDisplay(SceneObject& canvas, WorldUI& display) {
    SeasonalBadge& badge = SeasonalBadge::Build(display.LeftBar->Object());
    display.LeftBadges.push_back({badge.Object(), [&badge] { return badge.ShowOrHide(); }, &IsClimbed});
    display.BarsShown.Add(badge, &SeasonalBadge::AddRecentScore);

    SeasonalDialog& ladder = SeasonalDialog::Build(canvas);
    display.OpenStarPassFor = [&ladder](const std::string& unlockId) {
        ladder.OpenDialogForUpgrade(unlockId);
    };
    NewSeasonDialog& begins = NewSeasonDialog::Build(canvas);
    Visit& visit = *display.Visit;
    const StarPassState& state = Player::Instance.StarPassState;
    visit.Add(Visit::Won, UnclaimedSeasonRewardsDialog::Build(canvas));
    visit.Add(Visit::Won, [&state, &upsell = GoldenPassUpsellDialog::Build(canvas)] {
        return state.ShowLastChanceDialog && upsell.OpenDialog();
    });
    visit.Add(Visit::Won, [&state, &display] {
        if (state.LastChanceBought)
            RewardScenes::Instance->PlayBought();
        return state.LastChanceBought;
    });
    visit.Add(Visit::Season, [&state, &begins] {
        return state.ShowSeasonStartDialog && state.CurrentSeasonId > 0 && begins.OpenDialog();
    });
    visit.Add(Visit::Season, [&ladder] { return HasReachedMore() && ladder.OpenDialog(); });
}

}
