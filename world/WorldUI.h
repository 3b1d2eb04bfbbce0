#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"
#include "platform/Signal.h"
#include "platform/Tween.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class BottomBar;
class Button;
class Image;
class MessageBalloon;
class StoryTask;
class StoryTaskTimerBalloon;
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

    // --- Over the world ---
    Ref<SceneObject> UpgradeTimer; // the ring that fills under a finger
    Ref<Image> UpgradeTimerFill;
    void ShowUpgradeArrow(Vec2 screenPoint);
    void HideUpgradeArrow();

    Ref<UiRect> Balloons; // what people say
    MessageBalloon& GetUnusedMessageBalloon();
    void StoreMessageBalloon(MessageBalloon& balloon);

    Ref<SceneObject> StoryTaskTimerBalloonParent;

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
    void FollowLocks();
    void SlideBars(bool away);
    void ShowElements(bool shown);
    void OnSceneEnded(const std::string& name);
    void OnWaitStarted(StoryTask& task);
    void OnTaskFinished(StoryTask& task);
    void ShowClock(StoryTask& task);
    void ShowBadges();

    bool barsAway = true, elementsAway = false;
    BusyCounter::Guard scene, dialog; // each hides it
    Sequence barAnimation;
    std::size_t leftBadges = 0; // shown; when one of them goes, another may come
    float untilBadges = 0;
    bool checkForNotifications = false;
    float notificationTimer = 0;
    bool showUpgradeArrow = false;
    float upgradeArrowTimer = 0;
    std::vector<Ref<StoryTaskTimerBalloon>> storyTaskTimerBalloons;
    std::vector<Ref<MessageBalloon>> unusedMessageBalloons;
};

}
