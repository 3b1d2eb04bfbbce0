/*
 * Leads through tutorial steps with an invisible sheet over the canvas, which takes taps while a
 * step waits or the input is blocked. Showing a step sets what ends it: a click anywhere, or one
 * on the highlighted button. OnClick judges the click and calls FinishStep, which starts the fade
 * and runs OnTutorialFinished at once; CloseStep tidies up when the fade is over. UpdateBlocker
 * derives the sheet and the back key from this state, after changes and on each update.
 */
#include "kit/tutorials/GameTutorials.h"

#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"

namespace ORVO {

Ref<GameTutorials> GameTutorials::Instance;

GameTutorials& GameTutorials::Build(SceneObject& canvas) {
    SceneObject& layer = UI::Fill(canvas, "GameTutorials");
    auto& tutorials = layer.Add<GameTutorials>();
    tutorials.TutorialRectTransform = layer.Rect();
    tutorials.ClickBlockImage = layer.Add<Image>();
    tutorials.ClickBlockImage->Tint = {0, 0, 0, 0};
    tutorials.ClickBlockImage->SetEnabled(false);
    tutorials.BuildParts();
    return tutorials;
}

// Needs the parts that BuildParts makes: its CircleMask becomes the first of the pool.
void GameTutorials::OnCreate() {
    Instance = this;
    circleMasks = {CircleMask};
    TutorialLayer::OnCreate();
}

// A step that waits for a click needs the blocker too: without it the step could never end.
void GameTutorials::UpdateBlocker() {
    bool waits = waitForClick || hasTutorialButton;
    ClickBlockImage->SetEnabled(IsInputBlocked() || waits);
    // The back key is held longer than the sheet, until the count of showing steps is back at zero
    // too. Held is asked because this runs on every update.
    if (!waits && !IsShowingTutorial())
        backKey.Release();
    else if (!backKey.Held())
        backKey = BlockBackKey("tutorial");
}

void GameTutorials::ShowTutorialOverlay(float alpha) {
    Overlay->Object().SetActive(true);
    FadeTo(*Overlay, alpha, 0.5);
    ++tutorialsShowing;
    UpdateBlocker();
    AudioManager::Play("tutorial/show");
}

void GameTutorials::WaitForClick() {
    waitForClick = true;
    ContinueArrow->SetActive(true);
    UpdateBlocker();
}

void GameTutorials::ShowTextTutorial(const std::string& textId, Vec2 position) {
    ShowTutorialOverlay();
    ShowTextDialog(textId, position);
    // Comes last, because ShowTextDialog hides the arrow that this shows.
    WaitForClick();
}

void GameTutorials::ShowButtonTutorial(SceneObject& button, float alpha, bool showOverlay) {
    if (showOverlay)
        ShowTutorialOverlay(alpha);
    tutorialButton = button;
    // Kept beside the reference, which turns null when the button is destroyed: from the two
    // together OnUpdate can tell that a button has gone.
    hasTutorialButton = true;
    if (button.Rect()) { // else it stands in the house, and the camera knows where
        for (SceneObject* part :
             {&PowerUpButtonMask->Object(), HintArrow.Get(), &HandRectTransform->Object()})
            KeepWith(*part, button);
        // Circles added after this call don't go along with the button.
        for (int i = 0; i < circleMaskCount; ++i)
            KeepWith(circleMasks[i]->Object(), button);
    }
    waitForClick = false;
    ContinueArrow->SetActive(false);
    UpdateBlocker();
}

void GameTutorials::AddCircleToOverlay(Vec3 position, Vec3 endScale, Vec3 startScale) {
    // Masks are used again: the first `circleMaskCount` are taken, the rest wait hidden, and a new
    // one is made when none is left.
    if (circleMaskCount == int(circleMasks.size())) {
        Building build;
        auto& mask = CircleMask->Object().Parent()->AddChild<SpriteMask>("CircleMask");
        mask.Picture = CircleMask->Picture;
        circleMasks.push_back(mask);
    }
    SceneObject& mask = circleMasks[circleMaskCount++]->Object();
    mask.SetActive(true);
    mask.SetPosition(position);
    mask.SetLocalScale(startScale);
    ScaleTo(mask, endScale, 0.5).With(Ease::OutSine);
}

void GameTutorials::AddFreePowerUpButtonMaskToOverlay(Vec3 position) {
    PowerUpButtonMask->Object().SetPosition(position);
    PowerUpButtonMask->Object().SetActive(true);
}

void GameTutorials::ShowHand(Vec3 position) {
    // Else a tie to an earlier button could pull the hand away from `position`.
    LetGo(HandRectTransform->Object());
    HandRectTransform->Object().SetPosition(position);
    HandRectTransform->Object().SetActive(true);
    HandAnimator->SetBool("Visible", true);
    HandAnimator->Advance(0);
}

// The button stops getting clicks at once, while the words and the overlay still fade for about
// 0.4 s; the tidying waits in `closing` until then.
void GameTutorials::HideOverlayAndDialog() {
    FadeBubble(0, 0.4);
    closing = Sequence(*this);
    closing.Append(FadeTo(*Overlay, 0, 0.38))
        .Join(AnchorTo(*TextDialog, TextDialog->AnchoredPosition() + Vec2{200, 0}, 0.4).With(Ease::InSine))
        .Call([this] { CloseStep(); });
    HintArrow->SetActive(false);
    HandRectTransform->Object().SetActive(false);
    tutorialButton = nullptr;
    hasTutorialButton = false;
}

// If the next step has darkened the screen during the fade, the count goes from 2 to 1 here, and
// overlay, words and masks stay for it.
void GameTutorials::CloseStep() {
    if (tutorialsShowing > 0)
        --tutorialsShowing;
    if (tutorialsShowing > 0)
        return;
    TextDialog->Object().SetActive(false);
    Overlay->Object().SetActive(false);
    ClearCircleMasks();
}

void GameTutorials::ClearCircleMasks() {
    for (const auto& mask : circleMasks)
        mask->Object().SetActive(false);
    PowerUpButtonMask->Object().SetActive(false);
    circleMaskCount = 0;
}

void GameTutorials::CancelTutorial() {
    // Comes first: a fade still running would call CloseStep later, on a step begun since.
    closing.Kill();
    OnTutorialFinished = nullptr; // it may hold the camera
    tutorialsShowing = 0;
    waitForClick = false;
    tutorialButton = nullptr;
    hasTutorialButton = false;
    for (SceneObject* part :
         {&TextDialog->Object(), &Overlay->Object(), HintArrow.Get(), &HandRectTransform->Object()})
        part->SetActive(false);
    Overlay->SetAlpha(0); // the next one darkens the screen anew
    UpdateBlocker();
    ClearCircleMasks();
}

bool GameTutorials::HitsTutorialButton(const PointerEvent& event) const {
    // The sheet itself lies over the button, so everything hit at this place is searched for
    // something that belongs to it.
    for (SceneObject* hit : Input::HitsAt(event.Position))
        if (tutorialButton && hit->IsBelow(*tutorialButton))
            return true;
    return false;
}

void GameTutorials::OnPointerDown(const PointerEvent& event) {
    if (!IsInputBlocked() && HitsTutorialButton(event))
        Input::SendDown(*tutorialButton, event);
}

void GameTutorials::OnPointerUp(const PointerEvent& event) {
    if (!IsInputBlocked() && HitsTutorialButton(event))
        Input::SendUp(*tutorialButton, event);
}

void GameTutorials::OnClick(const PointerEvent& event) {
    if (IsInputBlocked())
        return;
    if (waitForClick) {
        if (TextDialog->Object().IsActive() && TextDialog->Get<Image>()->Tint.A < 0.8f)
            return; // it was meant for what lies below the words that are just coming
        waitForClick = false;
        FinishStep();
    } else if (!hasTutorialButton)
        UpdateBlocker();
    else if (HitsTutorialButton(event)) {
        // A copy, as the click's own handler may change `tutorialButton`, for instance through
        // CancelTutorial. If SendClick returns false, the step stays open.
        Ref<SceneObject> button = tutorialButton;
        if (Input::SendClick(*button, event))
            FinishStep();
    }
}

void GameTutorials::FinishStep() {
    HideOverlayAndDialog();
    // The sheet can let go now, but the back key stays held while the fade runs, since the count
    // falls in CloseStep.
    UpdateBlocker();
    // Taken first: what runs may set the callback of the next step.
    if (auto finished = std::exchange(OnTutorialFinished, nullptr))
        finished();
}

void GameTutorials::OnUpdate() {
    UpdateBlocker(); // whoever blocked the input may have let go
    // A button that is destroyed or hidden can't be clicked, so the step ends without its
    // callback. While the input is blocked, this waits.
    bool gone = hasTutorialButton && (!tutorialButton || !tutorialButton->IsActiveInScene());
    if (IsInputBlocked() || !gone)
        return;
    OnTutorialFinished = nullptr; // it wasn't answered
    HideOverlayAndDialog();
    UpdateBlocker();
}

}
