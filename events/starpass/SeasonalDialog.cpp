#include "events/starpass/SeasonalDialog.h"

#include "events/EventFace.h"
#include "events/EventTimer.h"
#include "events/starpass/SeasonDialogs.h"
#include "events/starpass/SeasonEndDialogs.h"
#include "events/starpass/SeasonalDialogReward.h"
#include "kit/DisplayLocks.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioAsset.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "story/cutscene/Scene.h"
#include "world/WorldUI.h"
#include "world/objects/RewardScenes.h"

#include <algorithm>

namespace ORVO {

namespace {

constexpr float Column = SeasonalDialogReward::Width, BarStart = 50, BarHeight = 60;
constexpr Vec2 TrackSize = {1210, 560};
constexpr float WideTrack = 1400; // without a pass there is no need to say which row is which
constexpr const char* Tutorial = "star_pass_1";

StarPassState& State() { return Player::Instance.StarPassState; }
int& LastSeen() { return Player::GetLocalSaveData().LastSeenStarPassProgress; }

}

// --- Opening ---

bool SeasonalDialog::OpenDialog() {
    const Season* season = Player::Instance.GetCurrentSeason();
    if (Opened || !season)
        return false;
    if (!State().LastSeasonUnclaimedRewards.empty())
        return Dialogs::Open<UnclaimedSeasonRewardsDialog>();
    if (State().ShowSeasonStartDialog)
        return Dialogs::Open<NewSeasonDialog>();
    const bool comesBack = std::exchange(isAway, false) && seasonId == season->Id;
    if (!Dialog::OpenDialog())
        return false;
    bars = HideBars("star pass");
    if (comesBack)
        return true;
    input = BlockInput("star pass opens");
    if (seasonId != season->Id)
        ChangeSeason(*season);
    AudioManager::Rewind("ui/tier");

    // Only the last step that was reached is climbed before the player's eyes.
    LastSeen() = std::min(LastSeen(), State().Progress);
    int next = season->GetNextRewardIndex(State().Progress);
    if (State().Progress == season->GetMaximumStarsPoints())
        next = int(season->Tiers.size());
    if (next > 1)
        LastSeen() = std::max(LastSeen(), season->Tiers[std::size_t(next - 2)].Amount);
    const int first = season->Tiers.front().Amount;
    inIntroUnlock = State().Progress == 0 && LastSeen() == 0 && first == 0 &&
                    !State().RewardClaimedStates.Get(ToText(first))[0];
    Show(*season);
    Player::GetLocalSaveData().LastStarPassScoreCollected = 0;
    return true;
}

void SeasonalDialog::OpenDialogForUpgrade(const std::string& unlockId) {
    scrollToUnlockItem = unlockId;
    OpenDialog();
}

void SeasonalDialog::ChangeSeason(const Season& season) {
    seasonId = season.Id;
    Building together;
    while (Rewards.size() < season.Tiers.size())
        Rewards.push_back(SeasonalDialogReward::Build(Track->Content->Object(), *this, int(Rewards.size())));
    for (std::size_t i = 0; i < Rewards.size(); ++i)
        Rewards[i]->Object().SetActive(i < season.Tiers.size());
}

void SeasonalDialog::Show(const Season& season) {
    HeaderText->SetTerm("DIALOGS/STAR_PASS/" + TermOf(season.SkinId));
    TimeLeft->EndTime = season.EndTime;
    const float tiers = float(season.Tiers.size());
    const bool hasPass = season.HasStarPass();
    UiRect& frame = *Track->Object().Parent()->Rect();
    frame.SetWidth(hasPass ? TrackSize.X : WideTrack);
    frame.SetAnchoredPosition({hasPass ? (WideTrack - TrackSize.X) / 2 : 0, -24});
    Track->Content->SetWidth(tiers * Column + 120);
    Bar->SetWidth(tiers * Column + 5);
    BarFill->SetWidth(GetBarSizeForPoints(season, LastSeen(), true));
    for (std::size_t i = 0; i < season.Tiers.size(); ++i)
        Rewards[i]->Setup(season);
    FreeLabel->SetActive(hasPass);
    PassLabel->SetActive(hasPass);
    ActivateSeasonPassButton->SetActive(!State().StarPass);
    ActivateSeasonPassCheck->SetActive(State().StarPass);
    const int next = season.GetNextRewardIndex(LastSeen());
    const float y = hasPass ? 0 : -110; // one row alone stands in the middle
    const bool fromStart = next <= 0 || inIntroUnlock || ShowSeasonPassUnlockAnimation ||
                           !Player::Instance.HasSeenTutorial(Tutorial);
    Track->Content->SetAnchoredPosition({fromStart ? 0 : ScrollPosition(next - 1), y});
}

float SeasonalDialog::ScrollPosition(int tier) const {
    const float least = std::min(0.0f, Track->ViewportSize().X - Track->Content->Size().X);
    return std::max(least, -Column * float(tier) - Column / 2);
}

// The fill's end is at the step that it has reached.
float SeasonalDialog::GetBarSizeForPoints(const Season& season, int points, bool atStart) const {
    if (inIntroUnlock)
        return atStart ? 0 : Column - BarStart;
    if (points == 0 && season.Tiers.front().Amount == 0)
        return Column - BarStart;
    const int next = season.GetNextRewardIndex(points);
    const int from = next > 0 ? season.Tiers[std::size_t(next - 1)].Amount : 0;
    const int to = season.Tiers[std::size_t(next)].Amount;
    const float part = to > from ? float(points - from) / float(to - from) : 1;
    return std::max(0.0f, (part + float(next)) * Column - BarStart);
}

// --- The meter ---

void SeasonalDialog::OnDialogOpened() {
    const Season* season = Player::Instance.GetCurrentSeason();
    if (!Opened || !season)
        return;
    Deeds::ShowStarPassScreen("OpenDialog");
    if (ShowSeasonPassUnlockAnimation)
        Start(UnlockPass());
    else
        ShowNewStars(*season);
    if (Player::Instance.HasSeenTutorial(Tutorial)) // or its first reward would be out of reach
        ScrollToUnlockItem();
}

void SeasonalDialog::ShowNewStars(const Season& season) {
    if (LastSeen() < State().Progress || inIntroUnlock)
        AnimateMeter(season);
    else
        LetPlayerIn();
}

void SeasonalDialog::AnimateMeter(const Season& season) {
    const int progress = State().Progress;
    int reached = inIntroUnlock ? 0 : season.GetNextRewardIndex(progress) - 1;
    if (progress >= season.GetMaximumStarsPoints())
        reached = int(season.Tiers.size()) - 1;
    unlockingReward = nullptr;
    if (reached >= 0 && !Rewards[std::size_t(reached)]->IsUnlocked())
        unlockingReward = Rewards[std::size_t(reached)];
    AudioManager::Play("ui/sprinkles");
    meter = SizeTo(*BarFill, {GetBarSizeForPoints(season, progress, false), BarHeight}, 2)
                .With(Ease::InOutCubic)
                .Then(*this, [this] { OnMeterFull(); });
}

void SeasonalDialog::OnMeterFull() {
    LastSeen() = State().Progress;
    Player::SaveLocalData();
    if (unlockingReward)
        std::exchange(unlockingReward, nullptr)->Unlock();
    LetPlayerIn();
}

void SeasonalDialog::OnUpdate() {
    if (!Opened)
        return;
    const Season* season = Player::Instance.GetCurrentSeason();
    if (!season || season->Id != seasonId) { // it has ended while the player looked at it
        CloseDialog();
        if (!State().LastSeasonUnclaimedRewards.empty())
            Dialogs::Open<UnclaimedSeasonRewardsDialog>();
        else if (season)
            Dialogs::Open<NewSeasonDialog>();
        return;
    }
    if (unlockingReward &&
        unlockingReward->Object().Rect()->AnchoredPosition().X <= BarFill->Size().X + BarStart)
        std::exchange(unlockingReward, nullptr)->Unlock();
    if (reportIn > 0 && (reportIn -= Time::Frame()) <= 0)
        Deeds::ReportStarPassRewards();
}

bool SeasonalDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    bars.Release();
    input.Release();
    reportIn = 0;
    Deeds::ReportStarPassRewards();
    return true;
}

// --- The pass ---

void SeasonalDialog::OnPassBought() {
    ShowSeasonPassUnlockAnimation = true;
    const Season* season = Player::Instance.GetCurrentSeason();
    if (!Opened || !season || season->Id != seasonId)
        return; // at the next opening
    input = BlockInput("the pass opens");
    Show(*season);
    Start(UnlockPass());
}

Routine SeasonalDialog::UnlockPass() {
    const Season season = *Player::Instance.GetCurrentSeason();
    co_await Seconds(0.5);
    for (int i = 0; i < int(season.Tiers.size()); ++i) {
        SeasonalDialogReward& step = *Rewards[std::size_t(i)];
        if (!step.IsUnlocked() || season.Tiers[std::size_t(i)].StarPassRewards.empty())
            continue;
        AnchorXTo(*Track->Content, ScrollPosition(i), 0.3);
        step.RewardSeasonPassUnlock(true);
        co_await Seconds(0.5);
    }
    ShowSeasonPassUnlockAnimation = false;
    ShowNewStars(season); // what they reach opens both rows
}

void SeasonalDialog::ScrollToUnlockItem() {
    const std::string wanted = std::exchange(scrollToUnlockItem, "");
    const Season* season = Player::Instance.GetCurrentSeason();
    if (wanted.empty() || !season)
        return;
    for (int i = 0; i < int(season->Tiers.size()); ++i)
        for (const Resources* rewards :
             {&season->Tiers[std::size_t(i)].StarPassRewards, &season->Tiers[std::size_t(i)].FreeRewards})
            if (!rewards->empty() && rewards->front().ID == wanted) {
                AnchorXTo(*Track->Content, ScrollPosition(i), 0.5);
                return;
            }
}

// --- Rewards ---

Resources SeasonalDialog::Claim(int tier, bool isFree) {
    const Season* season = Player::Instance.GetCurrentSeason();
    if (!Opened || !season || season->Id != seasonId)
        return {};
    Resources rewards = Deeds::ClaimStarPassReward(*season, tier, isFree);
    constexpr float together = 5;
    if (!rewards.empty())
        reportIn = together;
    return rewards;
}

void SeasonalDialog::Preview(const Resource& reward) {
    if (reward.ResourceType == ResourceType::Animation)
        RewardScenes::Instance->Preview(reward.ID, *this);
    isAway = !Opened;
}

// --- The first season explains itself ---

void SeasonalDialog::LetPlayerIn() {
    input.Release();
    if (Opened && !Player::Instance.HasSeenTutorial(Tutorial))
        StartTutorial();
}

void SeasonalDialog::StartTutorial() {
    GameTutorials& tutorials = *GameTutorials::Instance;
    const SeasonalDialogReward::Reward& first = Rewards.front()->FreeReward;
    if (!first.ClaimButton->IsActiveInScene())
        return EndTutorial(); // the player has it already
    SceneObject& reward = *first.Card;
    Track->Content->SetAnchoredPosition({0, Track->Content->AnchoredPosition().Y}); // where it is seen
    tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_SEASONAL_PASS2_1", {0, -830});
    tutorials.AddCircleToOverlay(reward.Position(), {300, 300, 1}, {600, 600, 1});
    tutorials.ShowButtonTutorial(reward, false);
    tutorials.ShowHintArrow(reward);
    tutorials.OnTutorialFinished = [self = Ref<SeasonalDialog>(this)] {
        if (self)
            After(*self, 1, [self, input = BlockInput("hint at the star pass")] { self->EndTutorial(); });
    };
}

void SeasonalDialog::EndTutorial() {
    if (!Opened)
        return;
    GameTutorials& tutorials = *GameTutorials::Instance;
    tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_SEASONAL_PASS2_2_P0", {0, -250});
    tutorials.ShowImage("icon/star");
    tutorials.AddCircleToOverlay(Track->Object().Position(), {1900, 900, 1}, {2400, 1200, 1});
    tutorials.WaitForClick();
    tutorials.OnTutorialFinished = [self = Ref<SeasonalDialog>(this)] {
        Player::Instance.AddSeenTutorial(Tutorial);
        if (self && self->Opened)
            self->ScrollToUnlockItem();
    };
}

// --- How it is built ---

SeasonalDialog& SeasonalDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "SeasonalDialog").Add<SeasonalDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/STAR_PASS/PASS", {1580, 860});
    EventFaces::Season.Colour(panel);
    panel.Rect()->SetAnchoredPosition({0, -50}); // the coins stand above it
    dialog.HeaderText = UI::TitleOf(panel).Get<Localiser>();
    dialog.TimeLeft = EventTimer::Build(panel, UI::Top(0, 100), 260);
    UI::IconButton(panel, "icon/info", UI::TopLeft(36, 84), 84).Clicked.Add(dialog, [] {
        Dialogs::Open<SeasonPassInfoDialog>();
    });

    const float labelX = -(TrackSize.X + 20) / 2, y = 166;
    auto label = [&](const char* name, const char* term, const char* picture, float labelY) -> SceneObject& {
        SceneObject& place = UI::Area(panel, name, {labelX, labelY - 24}, {184, 230});
        UI::Picture(place, picture, {0, 46}, {130, 130});
        UI::Text(place, term, {0, -46}, {180, 44}, 36);
        return place;
    };
    dialog.FreeLabel = label("Free", "DIALOGS/STAR_PASS/FREE", "icon/gift", y);
    SceneObject& pass = label("Pass", "DIALOGS/STAR_PASS/PASS", "item/orvo.seasonpass", -y);
    dialog.PassLabel = pass;
    UI::KitButton& activate =
        UI::OrangeButton(pass, "DIALOGS/STAR_PASS/ACTIVATE", UI::Bottom(0, -66), {208, 100});
    activate.Clicked.Add(dialog, [] { Dialogs::Open<SeasonPassPurchaseDialog>(); });
    dialog.ActivateSeasonPassButton = activate.Object();
    Image& check = UI::Picture(pass, "ui/check", {62, 4}, {72, 72});
    dialog.ActivateSeasonPassCheck = check.Object();

    SceneObject& frame = UI::Area(panel, "Frame", {0, 0}, TrackSize);
    UI::Dress(frame, UI::Skins::Inner).TakesHits = false;
    // The steps pass behind the frame's line, which is seen all around.
    SceneObject& track = frame.AddChild<UiRect>("Track").Stretch(5, 0, 5, 0).Object();
    track.Add<Image>().Tint.A = 0; // it can be dragged between the rewards, too
    track.Add<RectMask>();
    auto& view = track.Add<ScrollView>();
    view.Horizontal = true;
    view.Vertical = false;
    UiRect& content = track.AddChild<UiRect>("Content");
    content.Hang({0, 0.5f}, {0, 0.5f}, {0, 0}, TrackSize);
    view.Content = content;
    dialog.Track = view;

    auto bar = [&](const char* name, const UI::Skin& skin) -> UiRect& {
        UiRect& rect = content.Object().AddChild<UiRect>(name);
        rect.Hang({0, 0.5f}, {0, 0.5f}, {BarStart, 0}, {100, BarHeight});
        UI::Dress(rect.Object(), skin).TakesHits = false;
        return rect;
    };
    dialog.Bar = bar("Bar", UI::Skins::Bar);
    dialog.BarFill = bar("BarFill", UI::Skins::BarFill);
    dialog.BarFill->Object().Add<RectMask>();
    return dialog;
}

}
