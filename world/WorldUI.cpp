/*
 * Keeps the bars, buttons, marks and balloons around the world in step with display locks, the
 * story and the player's state. Other code doesn't move the bars itself: it takes a lock, and
 * OnUpdate compares the locks with barsAway and elementsAway and starts a slide or a scaling when
 * they differ. Story signals, subscribed in OnStart, become clocks, marks and lessons. The inbox
 * answer takes a detour: it stores flags and calls CheckForNotifications, and the next update
 * redraws the marks. Badges are asked again on a timer of their own, and message balloons are lent
 * out and taken back through a small store.
 */
#include "world/WorldUI.h"

#include "kit/DisplayLocks.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/Animator.h"
#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "player/calls/FriendCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/GameRoot.h"
#include "session/LessonTags.h"
#include "session/Player.h"
#include "session/services/Support.h"
#include "story/StoryBook.h"
#include "story/book/StoryBookUI.h"
#include "story/book/StoryNotices.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/BottomBar.h"
#include "world/TimedTask.h"
#include "world/VisitLessons.h"
#include "world/World.h"
#include "world/objects/DecorationLesson.h"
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
    // The lock lives as long as the guard in the member, so assigning an empty guard gives it
    // back. Dialogs and scenes have separate guards: a dialog that closes during a scene doesn't
    // bring the bars back.
    Dialogs::Covered.Add(
        *this, [this](bool covered) { dialog = covered ? HideDisplay("dialog") : BusyCounter::Guard(); });
    if (!GameRoot::Instance) // the story by itself
        return;
    const Player& player = Player::Instance;
    std::int64_t lastPull = player.Inbox.AskedAt;
    // Asks if it never has, if a friend is expected, or if the lives are gone and the last
    // question is over 15 minutes old. With no lives, a pull 10 minutes ago is recent enough and
    // one 16 minutes ago is not.
    if (lastPull == 0 || player.GuestBook.ExpectsFriend() ||
        (player.Lives.GetRealValue() == 0 &&
         BackendSession::GetServerTimeMilliseconds() - lastPull > InboxPause))
        PullInboxNotifications();
}

void WorldUI::OnStart() {
    StoryBook::WaitStarted.Add(*this, &WorldUI::OnWaitStarted);
    StoryBook::TaskFinished.Add(*this, &WorldUI::OnTaskFinished);
    auto& director = *StoryPopupAnimationDirector::Instance;
    director.HoldsWorld.Add(*this, [this](bool holds) {
        scene = holds ? HideDisplay("scene") : BusyCounter::Guard();
        if (holds) // the garden may be photographed in this very frame, without clocks and signs
            FollowLocks();
    });
    director.SceneEnded.Add(*this, &WorldUI::OnSceneEnded);

    BottomBar->UpdateButtons();
    BottomBar->Hide(false); // all slide in when nobody hides them
    // The bars have to start outside, because barsAway starts as true. The first FollowLocks that
    // finds no lock sees the difference and slides them in.
    RightBar->SetAnchoredPosition({AwayX, RightBar->AnchoredPosition().Y});
    LeftBar->SetAnchoredPosition({-AwayX, LeftBar->AnchoredPosition().Y});
    UpdateExclamationMarks(0.8f);
    // A wait that began before the subscription above sends no signal here, so its clock comes
    // from the active tasks. ShowClock leaves out those that aren't waiting.
    if (StoryChapter* chapter = StoryBook::Instance().GetActiveChapter())
        for (StoryTask* task : chapter->GetActiveTasks())
            ShowClock(*task);
    ShowBadges();
}

void WorldUI::ShowBadges() {
    for (const Badge& badge : RightBadges)
        badge.Object->SetActive(badge.ShowOrHide());
    ShowLeftBarElements();
    untilBadges = 1;
}

void WorldUI::ShowLeftBarElements() {
    leftBadges = 0;
    // Two rounds, so that finished badges only get what room is left. With five willing badges of
    // which the first is done, the other four fill the places and the first is switched off,
    // although it stands first in the list.
    for (bool done : {false, true})
        for (const Badge& badge : LeftBadges) {
            if ((badge.IsDone && badge.IsDone()) != done)
                continue;
            bool shows = leftBadges < MostBadges && badge.ShowOrHide();
            badge.Object->SetActive(shows);
            leftBadges += shows;
        }
    LeftBar->Object().SetLocalScale(leftBadges < 2 ? 1 : 0.75f); // the path runs below
}

void WorldUI::OnUpdate() {
    FollowLocks();
    // Fewer active than were counted means that a badge has gone by itself. Its place is filled at
    // once instead of at the next one-second round.
    if (std::size_t(std::count_if(LeftBadges.begin(), LeftBadges.end(),
                                  [](const Badge& badge) { return badge.Object->IsActive(); })) < leftBadges)
        ShowLeftBarElements();
    if ((untilBadges -= Time::Frame()) < 0) // a season or an offer may have begun
        ShowBadges();
    if (checkForNotifications && (notificationTimer -= Time::Frame()) < 0) {
        UpdateExclamationMarks(0);
        notificationTimer = 5;
    }
    if (!showUpgradeArrow)
        return;
    upgradeArrowTimer += Time::Frame();
    // A short tap shows no ring, as it waits 0.15 s. Then the fill runs from 0 to 1 in 0.85 s: at
    // 0.575 s it is half full, and after 1 s the ring goes.
    bool shows = upgradeArrowTimer > 0.15f && upgradeArrowTimer <= 1;
    UpgradeTimerFill->Fill = Clamp01((upgradeArrowTimer - 0.15f) / 0.85f);
    // Only a change goes further, otherwise the sound would start again in every frame of the
    // hold.
    if (shows == UpgradeTimer->IsActive())
        return;
    UpgradeTimer->SetActive(shows);
    if (!shows)
        return;
    if (AudioPlayer* sound = AudioManager::Play("world/hold"))
        sound->DoPitchOverTime(0.85f);
    DecorationLesson::Instance->ShowHand(false);
}

// --- Bars ---

void WorldUI::FollowLocks() {
    if (barsAway != AreBarsHidden())
        SlideBars(!barsAway);
    // The old value is just the argument needed: elements that are away (true) must now be shown
    // (true). ShowElements then turns the field round.
    if (elementsAway != IsDisplayHidden())
        ShowElements(elementsAway);
}

void WorldUI::SlideBars(bool away) {
    barsAway = away;
    // A slide that still runs is dropped first, since both would pull at the same anchors when
    // locks come and go quickly.
    barAnimation.Kill();
    barAnimation = Sequence(*this);
    if (away) {
        checkForNotifications = false;
        BottomBar->Hide(true);
        barAnimation.Append(AnchorXTo(*RightBar, AwayX, 0.3).With(Ease::InBack))
            .Join(AnchorXTo(*LeftBar, -AwayX, 0.3).With(Ease::InBack));
        return;
    }
    BottomBar->Show();
    // BarsShown comes last in the sequence, after the pause and the slide, about 0.6 s after the
    // last lock has gone.
    barAnimation.Pause(0.3)
        .Append(AnchorXTo(*RightBar, 0, 0.3).With(Ease::OutBack))
        .Join(AnchorXTo(*LeftBar, 0, 0.3).With(Ease::OutBack))
        .Call([this] { BarsShown.Raise(); });
    UpdateExclamationMarks(0.5f);
}

void WorldUI::ShowElements(bool shown) {
    elementsAway = !shown;
    ScaleTo(*SettingsButton->Object().Parent(), shown ? 1 : 0, 0.5);
    shown ? CurrencyUI::Instance->Show(true) : CurrencyUI::Instance->Hide(true);
    StoryTaskTimerBalloonParent->SetActive(shown);
    if (ChapterTeasers)
        ChapterTeasers->SetActive(shown);
}

// --- Marks ---

void WorldUI::PopIn(Sequence& sequence, SceneObject& mark) {
    // A mark that already shows is left alone, so the refresh every 5 seconds doesn't make it pop
    // again.
    if (mark.IsActive())
        return;
    mark.SetActive(true);
    // Set now and not by the animation, which may wait behind a pause or other marks; until then
    // the mark would stand there in full size.
    mark.SetLocalScale(0);
    sequence.Append(ScaleTo(mark, 1, 0.3).With(Ease::OutBack));
}

void WorldUI::UpdateExclamationMarks(float delay) {
    // All marks share one sequence and are appended to it, so they pop one after another once the
    // delay is over.
    Sequence marks(*this);
    marks.Pause(delay);
    BottomBar->UpdateExclamationMarks(marks);
    if (Support::UnreadMessageCount() > 0)
        PopIn(marks, SettingsExclamation->Object());
    else
        SettingsExclamation->Object().SetActive(false);
}

void WorldUI::CheckForNotifications() {
    checkForNotifications = true;
    // The next OnUpdate takes this below zero and looks at once; from then on it is every 5
    // seconds, until the bars slide away.
    notificationTimer = 0;
}

// --- Dialogs ---

bool WorldUI::IsAnyDialogOpened() { return Dialogs::AnyOpen() || NextChapterDialog::IsShowing(); }

bool WorldUI::IsChooserOpen() const {
    return UpgradeDialog && (UpgradeDialog->Object().IsActiveInScene() || UpgradeDialog->ShowsUnlock());
}

// --- Buttons ---

void WorldUI::OnPlayClick() {
    if (!BottomBar->IsHidden())
        PlayClicked.Raise();
}

void WorldUI::OpenStoryBookDialog() {
    // The mark goes only when the book has really opened.
    if (Dialogs::Open<StoryBookUI>())
        BottomBar->SetStoryBookButtonExclamationActive(false);
}

// --- What the story tells ---

void WorldUI::OnSceneEnded(const std::string& name) {
    const StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    if (chapter && name == chapter->IntroAnimation.Name)
        VisitLessons::Instance->LeadToStoryBook(*chapter);
}

void WorldUI::OnWaitStarted(StoryTask& task) {
    ShowClock(task);
    Dialogs::Find<TimedTaskDialog>()->OpenDialogForTask(task);
}

void WorldUI::OnTaskFinished(StoryTask& task) {
    if (task.HintPlayButtonAfterFinish)
        VisitLessons::Instance->ShowPlayButtonTutorial(12);
    Sequence mark(*this);
    mark.Pause(0.5);
    BottomBar->UpdateStoryExclamation(mark);
    // Meant for the task that opens the guest rooms for the first time: the player's level is
    // still 0 while the task unlocks a higher one. A player at level 1, or one who knows the
    // lesson, isn't made to wait.
    if (Player::Instance.GuestBook.UnlockedLevel == 0 && task.Settings.UnlockGuestRoomsToLevel > 0 &&
        !Player::Instance.HasSeenTutorial(LessonTags::GuestCheckIn))
        VisitLessons::Instance->AwaitGuestBook();
}

// --- The ring under a finger that holds a decoration ---

void WorldUI::ShowUpgradeArrow(Vec2 screenPoint) {
    showUpgradeArrow = true;
    upgradeArrowTimer = 0;
    Vec2 local;
    // The ring isn't switched on here, OnUpdate does that later. If the point can't be converted,
    // it stays at its last place.
    if (UpgradeTimer->Parent()->Rect()->ToLocal(screenPoint, local))
        UpgradeTimer->SetLocalPosition(local);
}

void WorldUI::HideUpgradeArrow() {
    showUpgradeArrow = false;
    UpgradeTimer->SetActive(false);
    if (AudioManager::Instance)
        AudioManager::Instance->StopEffect(AudioAsset::Get("world/hold"));
    DecorationLesson::Instance->ShowHand(true);
}

// --- Balloons ---

MessageBalloon& WorldUI::GetUnusedMessageBalloon() {
    if (unusedMessageBalloons.empty()) {
        Building build;
        return MessageBalloon::Build(Balloons->Object());
    }
    // The balloon leaves the store while somebody speaks, and the one stored longest goes first.
    MessageBalloon& balloon = *unusedMessageBalloons.front();
    unusedMessageBalloons.erase(unusedMessageBalloons.begin());
    balloon.Object().SetActive(true);
    return balloon;
}

// Hand a balloon back once and then let go of it: stored twice, it would be lent to two speakers
// at the same time.
void WorldUI::StoreMessageBalloon(MessageBalloon& balloon) { unusedMessageBalloons.push_back(balloon); }

// Over what takes its time.
void WorldUI::ShowClock(StoryTask& task) {
    if (!task.Settings.IsTimed || task.State() != StoryTaskState::Waiting || !task.GetTimedBalloonTarget())
        return;
    // OnStart and OnWaitStarted may both bring the same task, and it gets one clock. A clock that
    // has been switched off doesn't count.
    for (const auto& balloon : storyTaskTimerBalloons)
        if (balloon->Object().IsActive() && balloon->LinkedStoryTask() == &task)
            return;
    Building build;
    auto& balloon = StoryTaskTimerBalloon::Build(*StoryTaskTimerBalloonParent);
    balloon.Setup(task);
    storyTaskTimerBalloons.push_back(balloon);
}

// --- What friends have sent ---

void WorldUI::PullInboxNotifications() {
    // Noted when asking, not when the answer comes, so the 15 minutes run even if none arrives.
    Player::Instance.Inbox.AskedAt = BackendSession::GetServerTimeMilliseconds();
    auto read = [this](const Calls::PullInboxNotifications::Answer& answer) {
        Player::InboxState& inbox = Player::Instance.Inbox;
        // Either part may be missing from the answer; its flags then keep what they had.
        if (answer.LifeSharing) {
            inbox.HasSentLives = answer.LifeSharing->HasSentLives;
            inbox.HasLiveRequests = answer.LifeSharing->HasLiveRequests;
        }
        if (answer.GuestBookNotifications) {
            inbox.HasPendingInvites = answer.GuestBookNotifications->HasPendingInvites;
            inbox.CanCheckInFriend = answer.GuestBookNotifications->CanCheckInFriend;
        }
        CheckForNotifications();
    };
    BackendQueue::Ask(Calls::PullInboxNotifications(), *this, read);
}

}
