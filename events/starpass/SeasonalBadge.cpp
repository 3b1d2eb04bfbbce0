#include "events/starpass/SeasonalBadge.h"

#include "base/Text.h"
#include "events/EventTimer.h"
#include "events/RecentScore.h"
#include "events/starpass/SeasonEndDialogs.h"
#include "events/starpass/SeasonalDialog.h"
#include "kit/Kit.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/Engine.h"
#include "platform/Tween.h"
#include "session/Player.h"
#include "session/ServerTime.h"

#include <algorithm>

namespace ORVO {

static constexpr double AttractTimeInterval = 6;

SeasonalBadge& SeasonalBadge::Build(SceneObject& bar) {
    SceneObject& place = UI::Area(bar, "SeasonalBadge", {0, 0}, {190, 176});
    auto& badge = place.Add<SeasonalBadge>();
    UI::KitButton& button = UI::IconButton(place, "item/orvo.seasonpass", {0, 16}, 144);
    button.Clicked.Add(badge, &SeasonalBadge::OnClick);
    badge.Medal = button.Object();
    badge.ExclamationMark = UI::Badge(place, UI::TopRight(4, -4)).Object();
    badge.Timer = EventTimer::Build(place, UI::Bottom(6, -4), 178);
    badge.NewScore = RecentScore::Build(place, "icon/star");
    return badge;
}

bool SeasonalBadge::ShowOrHide() {
    const Season* season = Player::Instance.GetCurrentSeason();
    const StarPassState& state = Player::Instance.StarPassState;
    const bool isLastChance = !season && state.HasLastChance(BackendSession::GetServerTimeMilliseconds());
    if (season || isLastChance)
        Timer->EndTime = season ? season->EndTime : state.LastChanceEndTime;
    Timer->Object().GetInChildren<Label>()->Tint = isLastChance ? Color::Hex(0xD8303A) : Color::Hex(0x7A4A26);
    ExclamationMark->SetActive(isLastChance);
    Object().SetActive(season || isLastChance);
    return season || isLastChance;
}

void SeasonalBadge::OnUpdate() {
    ShowOrHide();
    if (!ExclamationMark->IsActive() || Time::Game() < attractAt)
        return;
    if (attractAt > 0)
        PunchRotation(*Medal, {0, 0, 14}, 0.9);
    attractAt = Time::Game() + AttractTimeInterval;
}

void SeasonalBadge::AddRecentScore() {
    int& stars = Player::GetLocalSaveData().LastStarPassScoreCollected;
    NewScore->Tell(stars, *Medal, std::min(stars, 3)); // the more there are, the more it jumps
}

void SeasonalBadge::OnClick() {
    if (ExclamationMark->IsActive())
        Dialogs::Open<GoldenPassUpsellDialog>();
    else
        Dialogs::Open<SeasonalDialog>();
}

}
