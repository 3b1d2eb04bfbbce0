#include "world/WorldUI.h"

#include "kit/InputLocks.h"
#include "kit/SceneChange.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialog.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Animator.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/Player.h"
#include "session/YumbrelLife.h"
#include "session/services/FacebookManager.h"
#include "session/services/HelpShiftManager.h"
#include "story/StoryBook.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryNotices.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/BottomBar.h"
#include "world/TimedTask.h"
#include "world/World.h"
#include "world/objects/AnimationRewardCatalog.h"
#include "world/objects/UpgradeDialog.h"
#include "world/people/MessageBalloon.h"

#include <algorithm>

namespace ORVO {

Ref<WorldUI> WorldUI::Instance;

static constexpr float AwayX = 350; // where the side bars wait
static constexpr std::size_t MostBadges = 4;
static constexpr std::int64_t InboxPause = 15 * 60 * 1000;

void WorldUI::OnCreate() {
    Instance = this;
    Dialogs::OneAtATime(*this);
    Dialogs::Covered.Add(*this, [this](bool covered) { covered ? HideElements() : ShowElements(); });
    Popups[VisitPopup::LastChanceScenes] = [this] { return PlayUpsellGoldenPassAnimations(); };
    Player::GuestBookChanged.Add(*this, &WorldUI::OnGuestBookChanged);
    if (!YumbrelLife::Instance) // the story by itself
        return;
    std::int64_t lastPull = YumbrelLife::Instance->lastInboxPull;
    if (lastPull == 0 || (Player::Instance.Lives.GetRealValue() == 0 &&
                          PlayFabManager::GetServerTimeMilliseconds() - lastPull > InboxPause))
        PullInboxNotifications();
}

void WorldUI::UpdateUI(bool fromStart) {
    BottomBar->UpdateButtons(fromStart);
    UpdateExclamationMarks(0.8f);
    if (StoryChapter* chapter = StoryBook::Instance().GetActiveChapter())
        for (StoryTask* task : chapter->GetActiveTasks())
            task->CreateTimedBalloon();
    for (const Badge& badge : RightBadges)
        badge.Object->SetActive(badge.ShowOrHide());
    ShowLeftBarElements();
}

void WorldUI::ShowLeftBarElements() {
    std::size_t shown = 0;
    for (const Badge& badge : LeftBadges) {
        bool shows = shown < MostBadges && badge.ShowOrHide();
        badge.Object->SetActive(shows);
        shown += shows;
    }
    LeftBar->Object().SetLocalScale(shown < MostBadges ? 1 : 0.75f);
}

void WorldUI::OnUpdate() {
    if (checkForNotifications && (notificationTimer -= Time::Frame()) < 0) {
        UpdateExclamationMarks(0);
        notificationTimer = 5;
    }
    if (!showUpgradeArrow)
        return;
    upgradeArrowTimer += Time::Frame();
    bool shows = upgradeArrowTimer > 0.15f && upgradeArrowTimer <= 1;
    UpgradeTimerFill->Fill = Clamp01((upgradeArrowTimer - 0.15f) / 0.85f);
    if (shows == UpgradeTimer->IsActive())
        return;
    UpgradeTimer->SetActive(shows);
    if (shows && InUpgradeChangeTutorial)
        GameTutorials::Instance->HandRectTransform->Object().SetActive(false);
}

// --- Bars ---

void WorldUI::HideBars(bool animated) {
    checkForNotifications = false;
    if (barLocks++ > 0)
        return;
    BottomBar->Hide(animated);
    barAnimation.Kill();
    if (animated) {
        barAnimation = Sequence(*this);
        barAnimation.Append(AnchorXTo(*RightBar, AwayX, 0.3).With(Ease::InBack))
            .Join(AnchorXTo(*LeftBar, -AwayX, 0.3).With(Ease::InBack));
    } else {
        RightBar->SetAnchoredPosition({AwayX, RightBar->AnchoredPosition().Y});
        LeftBar->SetAnchoredPosition({-AwayX, LeftBar->AnchoredPosition().Y});
    }
}

void WorldUI::ShowBars() {
    if (barLocks == 0 || --barLocks > 0)
        return;
    BottomBar->Show();
    barAnimation.Kill();
    barAnimation = Sequence(*this);
    barAnimation.Pause(0.3)
        .Append(AnchorXTo(*RightBar, 0, 0.3).With(Ease::OutBack))
        .Join(AnchorXTo(*LeftBar, 0, 0.3).With(Ease::OutBack))
        .Call([this] { BarsShown.Raise(); });
    UpdateExclamationMarks(0.5f);
}

void WorldUI::HideElements() {
    HideBars(true);
    if (elementLocks++ > 0)
        return;
    ScaleTo(*SettingsButton->Object().Parent(), 0, 0.5);
    CurrencyUI::Instance->Hide(true);
    StoryTaskTimerBalloonParent->SetActive(false);
    if (ChapterTeasers)
        ChapterTeasers->SetActive(false);
    ElementsShown.Raise(false);
}

void WorldUI::ShowElements() {
    ShowBars();
    if (elementLocks == 0 || --elementLocks > 0)
        return;
    ScaleTo(*SettingsButton->Object().Parent(), 1, 0.5);
    CurrencyUI::Instance->Show(true, false);
    StoryTaskTimerBalloonParent->SetActive(true);
    if (ChapterTeasers)
        ChapterTeasers->SetActive(true);
    ElementsShown.Raise(true);
}

void WorldUI::SetButtonsInteractable(bool interactable) { BottomBar->SetButtonsInteractable(interactable); }
void WorldUI::UpdatePlayButtonLevel() { BottomBar->UpdatePlayButtonLevel(); }

// --- Marks ---

void WorldUI::PopIn(Sequence& sequence, SceneObject& mark) {
    if (mark.IsActive())
        return;
    mark.SetActive(true);
    mark.SetLocalScale(0);
    sequence.Append(ScaleTo(mark, 1, 0.3).With(Ease::OutBack));
}

void WorldUI::UpdateExclamationMarks(float delay) {
    Sequence marks(*this);
    marks.Pause(delay);
    BottomBar->UpdateExclamationMarks(marks);
    if (HelpShiftManager::UnreadMessageCount() > 0)
        PopIn(marks, SettingsExclamation->Object());
    else
        SettingsExclamation->Object().SetActive(false);
}

void WorldUI::UpdateStoryExclamation() {
    Sequence mark(*this);
    mark.Pause(0.5);
    BottomBar->UpdateStoryExclamation(mark);
}

void WorldUI::CheckForNotifications() {
    checkForNotifications = true;
    notificationTimer = 0;
}

// --- Dialogs ---

bool WorldUI::IsAnyDialogOpened() const {
    return Dialogs::AnyOpen() || (NextChapterDialog && NextChapterDialog->Object().IsActiveInScene());
}

bool WorldUI::IsChooserOpen() const { return UpgradeDialog && UpgradeDialog->Object().IsActiveInScene(); }

void WorldUI::CloseAllDialogs() { Dialogs::CloseAll(); }

// --- Popups of a visit's start ---

// What the player's records say. The rest is known to the dialogs themselves.
bool WorldUI::IsDue(VisitPopup popup, bool fromWorldEnter) const {
    Player& player = Player::Instance;
    switch (popup) {
    case VisitPopup::News: return PlayFabManager::TitleNews.has_value();
    case VisitPopup::NoLives:
        return player.GetRealLives() == 0 && SceneChange::Instance->PreviousScene != "Welcome";
    case VisitPopup::DailyBonus: return !player.DailyBonus.Claimed && !player.DailyBonus.Rewards.empty();
    case VisitPopup::UnclaimedRewards: return !player.StarPassState.LastSeasonUnclaimedRewards.empty();
    case VisitPopup::LastChance: return player.StarPassState.ShowLastChanceDialog;
    case VisitPopup::LastChanceScenes: return player.ReplayLastChanceGoldenPassAnimations;
    case VisitPopup::NewSeason:
        return player.StarPassState.ShowSeasonStartDialog && player.StarPassState.CurrentSeasonId > 0;
    case VisitPopup::Rating: return fromWorldEnter;
    case VisitPopup::SocialConnect:
        return fromWorldEnter && player.FacebookConnectPromptTime >= 0 && !FacebookManager::IsLoggedIn() &&
               !player.FacebookRewarded && player.CurrentLevel >= 8 &&
               player.FacebookConnectPromptTime < PlayFabManager::GetServerTimeMilliseconds();
    default: return true;
    }
}

void WorldUI::ShowAvailablePopup(bool fromWorldEnter) {
    if (GameTutorials::Instance->IsShowingTutorial() || HasStartingTutorial)
        return;
    for (const auto& [popup, open] : Popups)
        if (IsDue(popup, fromWorldEnter) && open())
            return;
}

// --- Buttons ---

void WorldUI::OnPlayClick() {
    if (BottomBar->IsHidden())
        return;
    int levels = PlayFabManager::Title.AmountOfLevels;
    if (levels > 0 && levels < Player::Instance.CurrentLevel && EndGameDialog)
        EndGameDialog->OpenDialog();
    else if (Player::Instance.GetRealLives() > 0 || !LivesDialog)
        OpenStartLevelDialog();
    else
        LivesDialog->OpenDialog();
}

void WorldUI::OpenStartLevelDialog() {
    if (StartLevelUI)
        StartLevelUI->OpenDialog();
    else if (Player::Instance.GetRealLives() > 0)
        SceneChange::Instance->LoadScene("Match3", false);
}

void WorldUI::OpenStoryBookDialog() {
    if (Player::Instance.Story.CurrentChapterFinished && !StoryBook::Instance().StartNextChapter()) {
        if (StoryEndDialog)
            StoryEndDialog->OpenDialog();
        return;
    }
    if (StoryBookUI)
        StoryBookUI->OpenDialog();
    BottomBar->SetStoryBookButtonExclamationActive(false);
}

// --- Tutorials ---

void WorldUI::PointAtButton(Button& button, const std::string& term, Vec2 textPosition) {
    GameTutorials& tutorials = *GameTutorials::Instance;
    if (World::IsPlayingStory()) // it hides the button, and the tutorial would hide the story
        return;
    tutorials.ShowTextTutorial(term, textPosition);
    tutorials.AddCircleToOverlay(button.Object().Position(), {200, 200, 1}, {450, 450, 1});
    tutorials.ShowButtonTutorial(button.Object(), false);
    tutorials.ShowHintArrow(button.Object().Position());
}

void WorldUI::ShowPlayButtonTutorial() {
    After(*this, 0.5, [this, input = BlockInput("hint at the play button")] {
        PointAtButton(*BottomBar->PlayButton, "TUTORIALS/TUTORIAL_STORYBOOK_3", {0, -500});
    });
}

void WorldUI::ShowStoryBookTutorial(const std::string& term) {
    After(*this, 0.5, [this, term, input = BlockInput("hint at the story book")] {
        PointAtButton(*BottomBar->StoryBookButton, term, {0, -500});
    });
}

void WorldUI::ShowGuestbookTutorial(const std::string& term) {
    auto point = [this, term, input = BlockInput("hint at the guest book")] {
        PointAtButton(*BottomBar->GuestBookButton, term, {0, -450});
    };
    if (PlayFabManager::GetFeatureToggle("UseOldGuestbook")) {
        After(*this, 0.5, point);
        return;
    }
    Sequence guests(*this); // the new guest shows up first
    guests.Pause(0.5).Call([this] {
        if (Popups.contains(VisitPopup::NewGuests))
            Popups[VisitPopup::NewGuests]();
    });
    guests.Pause(2.2).Call(point);
}

void WorldUI::AwaitGuestBook() { guestBookWait = BlockInput("first guest room"); }

void WorldUI::OnGuestBookChanged(int roomsBefore, bool) {
    if (roomsBefore > 0 || Player::Instance.GuestBook.UnlockedLevel <= 0)
        return;
    BottomBar->UpdateGuestBookButton(false);
    guestBookWait.Release();
}

// --- The ring under a finger that holds a decoration ---

void WorldUI::ShowUpgradeArrow(Vec2 screenPoint) {
    showUpgradeArrow = true;
    upgradeArrowTimer = 0;
    Vec2 local;
    if (UpgradeTimer->Parent()->Rect()->ToLocal(screenPoint, local))
        UpgradeTimer->SetLocalPosition(local);
}

void WorldUI::HideUpgradeArrow() {
    showUpgradeArrow = false;
    UpgradeTimer->SetActive(false);
    if (InUpgradeChangeTutorial)
        GameTutorials::Instance->ShowHand(UpgradeChangeTutorialPosition);
}

// --- Balloons ---

MessageBalloon& WorldUI::GetUnusedMessageBalloon() {
    if (unusedMessageBalloons.empty()) {
        Building build;
        MessageBalloon& balloon = MessageBalloon::Build(Balloons->Object());
        allMessageBalloons.push_back(balloon);
        return balloon;
    }
    MessageBalloon& balloon = *unusedMessageBalloons.front();
    unusedMessageBalloons.erase(unusedMessageBalloons.begin());
    balloon.Object().SetActive(true);
    return balloon;
}

void WorldUI::StoreMessageBalloon(MessageBalloon& balloon) { unusedMessageBalloons.push_back(balloon); }

void WorldUI::CloseAllMessageBalloons() {
    for (const auto& balloon : allMessageBalloons)
        if (balloon->Object().IsActive())
            balloon->Close();
}

void WorldUI::CreateTimerBalloonForTask(StoryTask& task) {
    for (const auto& balloon : storyTaskTimerBalloons)
        if (balloon->Object().IsActive() && balloon->LinkedStoryTask() == &task)
            return;
    Building build;
    auto& balloon = StoryTaskTimerBalloon::Build(*StoryTaskTimerBalloonParent);
    balloon.Setup(task);
    storyTaskTimerBalloons.push_back(balloon);
}

void WorldUI::RemoveTimerBalloonForTask(StoryTask& task) {
    for (const auto& balloon : storyTaskTimerBalloons)
        if (balloon->LinkedStoryTask() == &task)
            balloon->Object().SetActive(false);
}

void WorldUI::OpenTimedTaskDialog(StoryTask& task) { TimedTaskDialog->OpenDialogForTask(task); }

// --- Previews of rewards ---

void WorldUI::ShowCancelPreviewButton(const std::string& term) {
    VignetteAnimator->SetBool("show", true);
    SceneObject& button = *CancelPreviewButton->Object().Parent();
    button.SetActive(true);
    CancelPreviewButton->Interactable = true;
    button.SetLocalScale(0);
    ScaleTo(button, 1, 0.3).With(Ease::OutBack);
    if (term.empty())
        return;
    PreviewMessage->SetTerm(term);
    PreviewMessage->Object().SetActive(true);
    Label& message = *PreviewMessage->Get<Label>();
    message.SetAlpha(0);
    FadeTo(message, 1, 0.3);
}

void WorldUI::OnCancelPreviewClick() {
    CancelPreviewButton->Interactable = false;
    SceneObject& button = *CancelPreviewButton->Object().Parent();
    Sequence hiding(*this);
    hiding.Append(ScaleTo(button, 0, 0.3)).Join(FadeTo(*PreviewMessage->Get<Label>(), 0, 0.3));
    hiding.Call([this, &button] {
        button.SetActive(false);
        PreviewMessage->Object().SetActive(false);
        VignetteAnimator->SetBool("show", false);
    });
    StoryPopupAnimationDirector::Instance->EndPreview();
}

bool WorldUI::PlayUpsellGoldenPassAnimations() {
    Player::Instance.ReplayLastChanceGoldenPassAnimations = false;
    std::vector<std::shared_ptr<TaskAnimation>> scenes;
    for (const LastChanceSaleItem& item : Player::Instance.StarPassState.LastChanceSaleItems)
        if (!item.Unlocked)
            for (const Resource& reward : item.Resources)
                if (const AnimationReward* scene = AnimationRewardCatalog::Instance().GetReward(reward.ID))
                    scenes.push_back(StoryBook::Instance().MakeScene(scene->Animation));
    if (scenes.empty())
        return false;
    StartUnlockAnimation(std::move(scenes));
    return true;
}

void WorldUI::StartUnlockAnimation(std::vector<std::shared_ptr<TaskAnimation>> scenes) {
    std::shared_ptr<TaskAnimation> first = scenes.front();
    scenes.erase(scenes.begin());
    StoryPopupAnimationDirector::Instance->StartAnimation(first, [self = Ref<WorldUI>(this), scenes] {
        if (self && !scenes.empty())
            self->StartUnlockAnimation(scenes);
    });
}

// --- What friends have sent ---

void WorldUI::PullInboxNotifications() {
    YumbrelLife::Instance->lastInboxPull = PlayFabManager::GetServerTimeMilliseconds();
    auto read = [this](const Json& result) {
        if (const Json* lives = result.Find("LifeSharing"))
            FieldsFromJson(*lives, Inbox, {"HasSentLives", "HasLiveRequests"});
        if (const Json* guests = result.Find("GuestBookNotifications"))
            FieldsFromJson(*guests, Inbox, {"HasPendingInvites", "CanCheckInFriend"});
        CheckForNotifications();
    };
    PlayFabRequestQueue::ExecuteCloudFunction("Friends-PullInboxNotifications", {}, true, *this, read);
}

}
