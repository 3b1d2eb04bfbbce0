#include "world/objects/DecorationLesson.h"

#include "kit/InputLocks.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Interface.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/objects/UpgradeGroup.h"

namespace ORVO {

Ref<DecorationLesson> DecorationLesson::Instance;

static constexpr const char* Lesson = "upgrade_change";

bool DecorationLesson::Begin() {
    const StoryBook& book = StoryBook::Instance();
    const UpgradeGroup* first = World::Instance->UpgradeTutorialTarget.Get();
    // Without a decoration to point at there is nothing to explain yet.
    if (!book.GetActiveChapter() || Player::Instance.CurrentLevel != book.Lessons.Looks ||
        Player::Instance.HasSeenTutorial(Lesson) || !first || !first->Object().IsActiveInScene() ||
        first->GetFirstAvailableChoice() == WorldState::NoChoice)
        return false;
    After(*this, 1, [this, input = BlockInput("hint at the looks")] {
        GameTutorials& tutorials = *GameTutorials::Instance;
        tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_REPEAT_UPGADE_1", {0, -500});
        tutorials.OnTutorialFinished = [self = Ref(*this)] {
            if (self)
                self->PointAtDecoration();
        };
    });
    return true;
}

void DecorationLesson::PointAtDecoration() {
    decoration = World::Instance->UpgradeTutorialTarget;
    const Vec3 foot = decoration->Object().Position();
    view = World::Instance->WorldCamera->FixOnPosition("hint at a look", foot, 20);
    After(*this, 1.4, [this, foot, input = BlockInput("hint at a look")] {
        GameTutorials& tutorials = *GameTutorials::Instance;
        const World& world = *World::Instance;
        tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_REPEAT_UPGADE_2", {0, -850});
        tutorials.AddCircleToOverlay(world.OnTutorialCanvas(foot + Vec3(0, 1.5f, 0)), {360, 360, 1},
                                     {600, 600, 1});
        tutorials.ShowHand(HandPosition());
        tutorials.ShowButtonTutorial(decoration->Object(), false);
        step = Step::Hold;
    });
}

Vec3 DecorationLesson::HandPosition() const {
    const Vec3 besideTheName = decoration->Object().Position() + Vec3(1, 1.5f, 0);
    return World::Instance->OnTutorialCanvas(besideTheName);
}

void DecorationLesson::ShowHand(bool shown) {
    if (!AwaitsHold())
        return;
    if (shown)
        GameTutorials::Instance->ShowHand(HandPosition());
    else
        GameTutorials::Instance->HandRectTransform->Object().SetActive(false);
}

void DecorationLesson::OnHeld() {
    if (!AwaitsHold())
        return;
    step = Step::Pick;
    GameTutorials::Instance->HideOverlayAndDialog();
}

void DecorationLesson::OnPicked() {
    if (!AwaitsPick())
        return;
    step = Step::None;
    GameTutorials::Instance->HideOverlayAndDialog();
}

void DecorationLesson::OnChosen(const UpgradeGroup& group) {
    if (!IsAbout(group))
        return;
    decoration = nullptr;
    view.Release();
    GameTutorials::Instance->ShowTextTutorial("TUTORIALS/TUTORIAL_REPEAT_UPGADE_3", {0, -550});
    GameTutorials::Instance->OnTutorialFinished = [] { Player::Instance.AddSeenTutorial(Lesson); };
}

}
