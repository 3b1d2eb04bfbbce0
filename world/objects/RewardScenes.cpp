/*
 * Runs animation rewards through StoryPopupAnimationDirector, either as a preview or as a chain of
 * won scenes. OnStart listens for a preview being shown, which brings up the vignette, the cancel
 * button and perhaps a message; the end of the preview takes them away again. PlayInterrupted and
 * PlayBought gather a list of rewards and leave the showing to Play, which starts one scene and
 * gives the director a callback that goes on with the rest.
 */
#include "world/objects/RewardScenes.h"

#include "kit/dialogs/Dialog.h"
#include "platform/Animator.h"
#include "platform/Controls.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"
#include "session/Deeds.h"
#include "session/LessonTags.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "story/cutscene/StoryPopupAnimationDirector.h"
#include "world/WorldUI.h"
#include "world/objects/AnimationRewardCatalog.h"

namespace ORVO {

Ref<RewardScenes> RewardScenes::Instance;

void RewardScenes::OnStart() {
    StoryPopupAnimationDirector::Instance->PreviewShown.Add(*this, &RewardScenes::ShowCancelButton);
}

void RewardScenes::ShowCancelButton(const std::string& term) {
    Vignette->SetBool("show", true);
    SceneObject& button = *CancelButton->Object().Parent();
    button.SetActive(true);
    CancelButton->Interactable = true;
    button.SetLocalScale(0);
    ScaleTo(button, 1, 0.3).With(Ease::OutBack);
    StoryPopupAnimationDirector::Instance->PreviewEnds.Add(*this, &RewardScenes::HideCancelButton);
    if (term.empty())
        return;
    Message->SetTerm(term);
    Message->Object().SetActive(true);
    Label& message = *Message->Get<Label>();
    message.SetAlpha(0);
    FadeTo(message, 1, 0.3);
}

void RewardScenes::HideCancelButton() {
    CancelButton->Interactable = false;
    SceneObject& button = *CancelButton->Object().Parent();
    Sequence hiding(*this);
    hiding.Append(ScaleTo(button, 0, 0.3)).Join(FadeTo(*Message->Get<Label>(), 0, 0.3));
    // Both tweens run together for 0.3 seconds, and the objects are switched off only afterwards,
    // or the shrinking and fading would not be seen. The button itself stops reacting at once.
    hiding.Call([this, &button] {
        button.SetActive(false);
        Message->Object().SetActive(false);
        Vignette->SetBool("show", false);
    });
}

void RewardScenes::OnCancelClick() { StoryPopupAnimationDirector::Instance->EndPreview(); }

void RewardScenes::Preview(const std::string& id, Dialog& dialog) {
    const AnimationReward* scene = AnimationRewardCatalog::Instance().GetReward(id);
    // The dialog is closed only when there is a preview to put in its place; an unknown id, a
    // scene without a preview or a dialog that isn't open changes nothing.
    if (!scene || scene->PreviewAnimation.Empty() || !dialog.Opened)
        return;
    dialog.CloseDialog();
    StoryPopupAnimationDirector::Instance->StartPreviewAnimation(
        StoryBook::Instance().MakeScene(scene->PreviewAnimation),
        [self = Ref<Dialog>(dialog)] {
            if (self)
                self->OpenDialog();
        },
        "DIALOGS/STAR_PASS/PREVIEW");
}

// The list is a copy, so each call can eat from its front. With a coin reward, scene A and scene
// B, the first call drops the coins, starts A and keeps B for `next`; the second starts B, and the
// third finds nothing left and calls `done`.
void RewardScenes::Play(Resources rewards, std::function<void()> done) {
    while (!rewards.empty()) {
        const Resource reward = rewards.front();
        rewards.erase(rewards.begin());
        const AnimationReward* scene = reward.ResourceType == ResourceType::Animation
                                           ? AnimationRewardCatalog::Instance().GetReward(reward.ID)
                                           : nullptr;
        if (!scene)
            continue;
        auto next = [self = Ref<RewardScenes>(this), rewards, done] {
            if (self)
                self->Play(rewards, done);
        };
        StoryPopupAnimationDirector::Instance->StartReward(
            StoryBook::Instance().MakeScene(scene->Animation),
            [id = reward.ID] { Player::Instance.AddSeenTutorial(LessonTags::SceneCame + id); }, next);
        return;
    }
    done();
}

bool RewardScenes::PlayInterrupted() {
    const Player& player = Player::Instance;
    Resources interrupted;
    // Won but without the mark that Play has the director's callback set: such a scene was never
    // recorded as having come, so it is played now.
    for (const AnimationReward& scene : AnimationRewardCatalog::Instance().Rewards)
        if (player.HasSeenTutorial(LessonTags::SceneWon + scene.Id) &&
            !player.HasSeenTutorial(LessonTags::SceneCame + scene.Id))
            interrupted.push_back({ResourceType::Animation, scene.Id});
    Play(interrupted, [] {});
    return !interrupted.empty();
}

void RewardScenes::PlayBought() {
    Resources bought;
    for (const LastChanceSaleItem& item : Player::Instance.StarPassState.LastChanceSaleItems)
        if (!item.Unlocked)
            bought.insert(bought.end(), item.Resources.begin(), item.Resources.end());
    // With nothing to play, `done` runs at once, so the last chance is ended in either case.
    Play(bought, [this] {
        Deeds::EndLastChance();
        WorldUI::Instance->ShowLeftBarElements();
    });
}

}
