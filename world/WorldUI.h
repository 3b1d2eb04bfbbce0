#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"
#include "platform/Signal.h"
#include "platform/Tween.h"
#include "player/Resource.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class Animator;
class BottomBar;
class Button;
class Dialog;
class Image;
class Localiser;
class MessageBalloon;
class StoryChapter;
class StoryTask;
class StoryTaskTimerBalloon;
class TaskAnimation;
class UiRect;
class UpgradeDialog;
class Visit;

// What stands around the picture of the world: bars, buttons, marks and balloons.
class WorldUI : public Component {
public:
    static Ref<WorldUI> Instance;

    // --- Bars and marks ---
    Ref<ORVO::BottomBar> BottomBar;
    Ref<UiRect> LeftBar, RightBar;
    Ref<Button> SettingsButton;
    Ref<Image> SettingsExclamation; // the support desk has answered
    Ref<SceneObject> ChapterTeasers;
    // On the left there is room for four. Each says whether it shows itself.
    struct Badge {
        Ref<SceneObject> Object;
        std::function<bool()> ShowOrHide;
        std::function<bool()> IsDone = {}; // nothing is left to win: it makes room for others
    };
    std::vector<Badge> LeftBadges, RightBadges;

    Signal<> BarsShown; // they have slid back: nobody hides them any more

    void UpdateExclamationMarks(float delay);
    void CheckForNotifications(); // looks for marks, now and every few seconds
    void ShowLeftBarElements();
    static void PopIn(Sequence& sequence, SceneObject& mark);

    // --- What covers it ---
    Ref<ORVO::UpgradeDialog> UpgradeDialog;
    bool IsChooserOpen() const;
    static bool IsAnyDialogOpened();
    std::function<void(const std::string& unlockId)> OpenStarPassFor; // at the reward that unlocks a look

    Ref<ORVO::Visit> Visit; // what begins by itself

    // --- Buttons ---
    void OnPlayClick();
    Signal<> PlayClicked;  // the player wants on to the next level
    Signal<> LevelOffered; // the story leads to it
    void OpenStoryBookDialog();

    // --- Tutorials ---
    void ShowPlayButtonTutorial(float after = 0.5f);
    static bool KnowsHowToPlayOn();
    bool ExplainWait(); // for a task that takes its time; false when the player knows
    bool ShowStoryBookTutorial(const std::string& term); // false when the player knows the way
    void LeadToStoryBook(const StoryChapter& chapter);   // that has just begun
    void ShowGuestbookTutorial(const std::string& term);
    std::function<bool()> ShowNewGuest; // who has just come; set by whoever brings the guest book
    void AwaitGuestBook();              // its first room is on the way: nothing else counts until it is there

    // --- Over the world ---
    Ref<SceneObject> UpgradeTimer; // the ring that fills under a finger
    Ref<Image> UpgradeTimerFill;
    void ShowUpgradeArrow(Vec2 screenPoint);
    void HideUpgradeArrow();

    Ref<UiRect> Balloons; // what people say
    MessageBalloon& GetUnusedMessageBalloon();
    void StoreMessageBalloon(MessageBalloon& balloon);

    Ref<SceneObject> StoryTaskTimerBalloonParent;

    // --- Previews of rewards ---
    Ref<Button> CancelPreviewButton;
    Ref<Localiser> PreviewMessage;
    Ref<Animator> VignetteAnimator;
    void ShowCancelPreviewButton(const std::string& term);
    void HideCancelPreviewButton();
    void OnCancelPreviewClick();
    // Of what is still to be won. The dialog makes room for it, and is there again afterwards.
    void PreviewReward(const std::string& id, Dialog& dialog);
    void PlayRewardScenes(Resources rewards, std::function<void()> done); // one after the other
    bool PlayInterruptedScenes();          // that were won; false when there are none
    void PlayUpsellGoldenPassAnimations(); // what was bought at the last chance

    // What friends have sent: lives, wishes for one, invitations.
    void PullInboxNotifications();

    static WorldUI& Build(SceneObject& canvas);

protected:
    int CreateOrder() const override { return -3; }
    int StartOrder() const override { return -1; }
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void PointAtButton(Button& button, const std::string& term, Vec2 textPosition);
    void OnGuestBookChanged(int roomsBefore);
    BusyCounter::Guard guestBookWait;
    Ref<SceneObject> awaitsGuestBook; // says so when that takes long

    void FollowLocks();
    void SlideBars(bool away);
    void ShowElements(bool shown);
    void OnSceneEnded(const std::string& name);
    void OnWaitStarted(StoryTask& task);
    void OnTaskFinished(StoryTask& task);
    void ShowClock(StoryTask& task);

    bool barsAway = true, elementsAway = false;
    BusyCounter::Guard scene, dialog; // each hides it
    Sequence barAnimation;
    std::size_t leftBadges = 0; // shown; when one of them goes, another may come
    bool checkForNotifications = false;
    float notificationTimer = 0;
    bool showUpgradeArrow = false;
    float upgradeArrowTimer = 0;
    std::vector<Ref<StoryTaskTimerBalloon>> storyTaskTimerBalloons;
    std::vector<Ref<MessageBalloon>> unusedMessageBalloons;
};

}
