/*
 * Plays the opening of a chest on a timeline that stops for two taps. OpenForReward fills the item
 * views, binds the chosen chest and starts the flight and the timeline together. Signals of the
 * timeline reach ListClipEvents, which lets a tap count; OnUpdate turns that tap into canOpen or
 * canCollect; the timeline's jumps ask for these through the checker set in OnCreate. Of the
 * caller's two callbacks one runs when the dim goes away, the other when the dialog has closed.
 */
#include "events/firsttry/EventRewardsDialog.h"

#include "events/firsttry/Chests.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/TakesEveryTap.h"
#include "kit/widgets/TextEffects.h"
#include "kit/widgets/Turning.h"
#include "platform/Input.h"
#include "platform/Scenes.h"
#include "platform/Timeline.h"
#include "platform/Tween.h"

namespace ORVO {

namespace {

// OpenForReward binds both tracks to the same chest: one shows it, the other moves it.
constexpr const char *Activation = "InnerChestActivationTrack", *Animation = "InnerChestAnimationTrack";
// Less than the 0.75 seconds after which the first tap counts, so the chest has arrived by then.
constexpr double FlyTime = 0.7;

// Twice it goes round until the player taps; then it goes on at once.
const Timeline& ChestOpens() {
    using Action = TimeControlClip::ActionType;
    using Condition = TimeControlClip::ConditionType;
    auto jump = [](float from, float to, Condition condition, const char* name, float target) {
        return TimeControlClip{.Start = from,
                               .End = to,
                               .Action = Action::JumpToTime,
                               .Condition = condition,
                               .ConditionName = name,
                               .TimeToJumpTo = target};
    };
    // Untapped, the waiting clip runs from 0.8 to 2.0 and the second jump leads back to 0.8. Once
    // canOpen is set, the first jump skips the rest and goes to 2.1, where the chest opens; a tap
    // at 1.95 just lets the time run on to there. The second wait circles at 3.1 until canCollect
    // is set. The signals that allow the taps lie just before the loops, at 0.75 and 3.05, so that
    // going round doesn't raise them again.
    static const Timeline timeline =
        Timeline(4.4f)
            .Show(Activation, 0, 10)
            .Signal(0.75f, "SignalWaitForTapToOpen")
            .Animate(Animation, 0.8f,
                     Clip("chest/waits", 1.2f)
                         .Turn("", {{0, 0}, {0.5f, 0}, {0.6f, 5}, {0.75f, -5}, {0.9f, 4}, {1.05f, 0}})
                         .ScaleY("", {{0, 1}, {0.25f, 1.04f}, {0.5f, 1}}))
            .Control(jump(0.8f, 1.9f, Condition::ConditionIsTrue, "CanOpenRewards", 2.1f))
            .Control(jump(1.9f, 2, Condition::ConditionIsFalse, "CanOpenRewards", 0.8f))
            .Animate(Animation, 2.1f,
                     Clip("chest/opens", 0.5f)
                         .ScaleX("", {{0, 1}, {0.12f, 1.16f}, {0.28f, 0.9f}, {0.5f, 1}})
                         .ScaleY("", {{0, 1}, {0.12f, 0.8f}, {0.28f, 1.14f}, {0.5f, 1}})
                         .Active("Closed", {{0, true}, {0.14f, false}})
                         .Active("Open", {{0, false}, {0.14f, true}}))
            .Sound(Animation, 2.1f, "rewards/chest-open")
            .Signal(2.25f, "SignalSetRewardItems")
            .Signal(3.05f, "SignalWaitForTapToCollect")
            .Control(jump(3.1f, 3.3f, Condition::ConditionIsFalse, "CanCollectRewards", 3.1f))
            .Animate(Animation, 3.4f,
                     Clip("chest/leaves", 0.35f)
                         .Scale("", {{0, 1}, {0.1f, 1.08f}, {0.35f, 0}})
                         .Active("Closed", {{0, false}})
                         .Active("Open", {{0, true}}))
            .Signal(3.6f, "SignalAnimateBadgeTierChange")
            .Signal(4.35f, "SignalAllAnimationsFinished");
    return timeline;
}

}

EventRewardsDialog& EventRewardsDialog::Build(SceneObject& canvas) {
    ORVO::Overlay& dim = UI::Dim(canvas);
    dim.VisibleAlphaStrength = 0.78f;
    SceneObject& object = UI::Fill(canvas, "EventRewardsDialog");
    auto& dialog = object.Add<EventRewardsDialog>();
    dialog.Overlay = dim;
    UI::Rays(object, {0, -120}, 1400, Color::Hex(0xFFE7A0, 0.2f));
    // The chests sit in the middle of this small area, so moving and scaling it carries whichever
    // is shown.
    dialog.RewardContainer = UI::Area(object, "RewardContainer", {0, 0}, {10, 10});
    for (int i = 0; i < 3; ++i) {
        SceneObject& chest = UI::Area(*dialog.RewardContainer, "Chest", {0, 0}, {360, 360});
        for (bool open : {false, true}) {
            Image& picture = UI::Picture(chest, ChestPicture(i, open), {0, 0}, {360, 360});
            // The clips of ChestOpens find the pictures by these names, so both places have to
            // change together.
            picture.Object().Name = open ? "Open" : "Closed";
            picture.Object().SetActive(!open);
        }
        dialog.Chests[i] = chest;
    }
    dialog.TapToContinue = UI::TapHint(object, UI::Bottom(0, 80));
    dialog.PlayableDirector = object.Add<ORVO::PlayableDirector>();
    object.Add<TakesEveryTap>();
    object.SetActive(false);
    return dialog;
}

void EventRewardsDialog::OnCreate() {
    Dialog::OnCreate();
    // Any other name is answered with false.
    Object().Add<TimeControlConditionResponder>().ConditionCheckerMethod = [this](const std::string& name) {
        return name == "CanOpenRewards" ? canOpen : name == "CanCollectRewards" && canCollect;
    };
}

// When it returns false, nothing has been stored and neither callback will run.
bool EventRewardsDialog::OpenForReward(int chest, const SceneObject& rewardObjectFrom,
                                       const Resources& newRewards, std::function<void()> completed,
                                       std::function<void()> nextTier) {
    if (!OpenDialog())
        return false;
    // Held until OnDialogClosed releases it.
    currencies = CurrencyUI::Bring("chest");
    // The dialog is used again. With canOpen and canCollect left from the last chest, the timeline
    // would run through both waits without a tap.
    readyToOpen = readyToCollect = canOpen = canCollect = false;
    completeCallback = std::move(completed);
    animateNextTierCallback = std::move(nextTier);
    count = newRewards.size();
    // Views are only added, never removed. After a chest with four rewards, one with two uses the
    // first two and leaves the others hidden.
    while (RewardItems.size() < count)
        RewardItems.push_back(ResourceItemUI::Look().Copy<ResourceItemUI>(&Object()));
    for (std::size_t i = 0; i < RewardItems.size(); ++i) {
        // They stay hidden until the chest is open and SetRewardItems brings them out.
        RewardItems[i]->Object().SetActive(false);
        if (i < count)
            RewardItems[i]->SetResource(newRewards[i], true);
    }
    TapToContinue->SetAlpha(0);

    // Caps the tier as ChestPicture does: tier 5 gets the third chest.
    const int look = std::min(chest, 2);
    for (int i = 0; i < 3; ++i)
        Chests[i]->SetActive(i == look);
    PlayableDirector->Use(ChestOpens());
    PlayableDirector->Bind(Activation, *Chests[look]);
    PlayableDirector->Bind(Animation, *Chests[look]);
    // The flight begins exactly over the caller's picture and at its width. If that is 136 wide,
    // the chest of 360 starts at a scale of about 0.38 and grows to 1.
    RewardContainer->SetPosition(rewardObjectFrom.Position());
    RewardContainer->SetLocalScale(rewardObjectFrom.Rect()->Size().X / Chests[look]->Rect()->Size().X);
    // The two axes have different eases, which bends the path, and OutBack carries the chest a
    // little beyond its height before it settles.
    Sequence(*this)
        .Append(MoveLocalXTo(*RewardContainer, 0, FlyTime).With(Ease::InOutSine))
        .Join(MoveLocalYTo(*RewardContainer, -150, FlyTime).With(Ease::OutBack))
        .Join(ScaleTo(*RewardContainer, 1, FlyTime));
    PlayableDirector->Evaluate();
    PlayableDirector->Play();
    AudioManager::Play("rewards/chest-fly");
    return true;
}

// The names have to match the signals in ChestOpens.
void EventRewardsDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("SignalWaitForTapToOpen", [this] {
        readyToOpen = true;
        FadeTo(*TapToContinue, 1, 0.3);
    });
    events.Knows("SignalSetRewardItems", [this] { SetRewardItems(); });
    events.Knows("SignalWaitForTapToCollect", [this] {
        readyToCollect = true;
        FadeTo(*TapToContinue, 1, 0.3);
    });
    events.Knows("SignalAnimateBadgeTierChange", [this] {
        Overlay->Hide(); // the badge lies behind it
        // Emptied before the call, so it can't run twice for one chest.
        if (auto next = std::exchange(animateNextTierCallback, nullptr))
            next();
    });
    events.Knows("SignalAllAnimationsFinished", [this] { CloseDialog(); });
}

// Out of the chest, into a row above it.
void EventRewardsDialog::SetRewardItems() {
    constexpr float apart = 230;
    for (std::size_t i = 0; i < count; ++i) {
        SceneObject& item = RewardItems[i]->Object();
        item.SetActive(true);
        item.SetLocalPosition({0, -120});
        item.SetLocalScale(0.0f);
        // Centres the row: three items stand at -230, 0 and 230, two at -115 and 115. With no
        // rewards the loop doesn't run, so the unsigned count - 1 is never taken from zero.
        const float x = (float(i) - float(count - 1) / 2) * apart;
        Sequence(*this)
            .Pause(double(i) * 0.08)
            .Append(JumpLocalTo(item, {x, 190}, 160, 1, 0.55).With(Ease::OutSine))
            .Join(ScaleTo(item, 1, 0.4).With(Ease::OutBack));
    }
}

// Releases count only after a signal has raised a flag. The exchange lowers it again, so one
// release answers one wait and a quick second one can't skip the next.
void EventRewardsDialog::OnUpdate() {
    if (!Input::ReleasedNow())
        return;
    if (std::exchange(readyToOpen, false)) {
        canOpen = true;
        FadeTo(*TapToContinue, 0, 0.2);
    } else if (std::exchange(readyToCollect, false)) {
        canCollect = true;
        FadeTo(*TapToContinue, 0, 0.2);
        // The items leave at once; the chest follows with the timeline's clip at 3.4.
        Collect();
    }
}

// The dialog fades the views itself instead of having them hidden, so OnDialogClosed must undo
// what is changed here.
void EventRewardsDialog::Collect() {
    for (std::size_t i = 0; i < count; ++i) {
        ResourceItemUI& item = *RewardItems[i];
        item.HideWhenCollected = false;
        item.CreateResourceFloaters();
        FadeTo(*item.ResourceText, 0, 0.3);
        const Resource& reward = item.CurrentResource();
        // Currency and unlimited lives keep their picture for half a second and then fade; other
        // pictures shrink right away. One way leaves the alpha at zero, the other the scale, which
        // is why both are put back on closing.
        if (reward.ResourceType == ResourceType::Currency || ResourceItemUI::ResourceIsUnlimitedLives(reward))
            Sequence(*this).Pause(0.5).Append(FadeTo(*item.ResourceImage, 0, 0.3));
        else
            ScaleTo(item.ResourceImage->Object(), 0, 0.3);
    }
}

void EventRewardsDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    currencies.Release();
    for (const auto& item : RewardItems) { // for the next chest
        item->ResourceImage->SetAlpha(1);
        item->ResourceImage->Object().SetLocalScale(1);
        item->ResourceText->SetAlpha(1);
    }
    // Taken out before it runs: if it opens the next chest, the callback stored for that one isn't
    // wiped afterwards.
    if (auto completed = std::exchange(completeCallback, nullptr))
        completed();
}

}
