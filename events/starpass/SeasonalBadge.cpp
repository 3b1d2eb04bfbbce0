#include "events/starpass/SeasonalBadge.h"

#include "base/Text.h"
#include "events/EventTimer.h"
#include "events/starpass/SeasonEndDialogs.h"
#include "events/starpass/SeasonalDialog.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/Engine.h"
#include "platform/Tween.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"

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
    Image& star = UI::Picture(place, "icon/star", {110, 30}, {120, 120});
    star.TakesHits = false;
    badge.NewScore = star.Object();
    badge.NewScoreText = UI::BrightText(star.Object(), UI::Plain(""), {44, -36}, {120, 70}, 58);
    star.Object().SetActive(false);
    return badge;
}

bool SeasonalBadge::ShowOrHide() {
    const Season* season = Player::Instance.GetCurrentSeason();
    const StarPassState& state = Player::Instance.StarPassState;
    const bool isLastChance = !season && state.HasLastChance(PlayFabManager::GetServerTimeMilliseconds());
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
    int& collected = Player::GetLocalSaveData().LastStarPassScoreCollected;
    if (!Object().IsActiveInScene() || collected <= 0)
        return;
    const int stars = std::exchange(collected, 0);
    NewScoreText->SetText(Format("+{0}", stars));
    NewScore->SetActive(true);
    NewScore->SetLocalScale(0.0f);
    AudioManager::Play("ui/badge");
    Sequence score(*this);
    score.Append(ScaleTo(*NewScore, 1, 0.35).With(Ease::OutBack)).Pause(0.7);
    for (int i = 0; i < std::min(stars, 3); ++i) // the more there are, the more it jumps
        score.Call([] { AudioManager::Play("rewards/points"); })
            .Append(PunchScale(*Medal, {0.16f, 0.16f, 0}, 0.3, 4));
    score.Append(ScaleTo(*NewScore, 0, 0.25).With(Ease::InBack)).Call([this] { NewScore->SetActive(false); });
}

void SeasonalBadge::OnClick() {
    if (ExclamationMark->IsActive())
        Dialogs::Open<GoldenPassUpsellDialog>();
    else
        Dialogs::Open<SeasonalDialog>();
}

}
