#pragma once

#include "platform/Input.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class Animator;
class Drawable;
class Image;
class Label;
class Localiser;
class SpriteMask;
class UiRect;
struct AudioAsset;
struct Sprite;

// The layer on which tutorials guide the player: it dims the screen, cuts holes over what matters, speaks
// in a bubble, points with a hand, and lets only the highlighted button through. It also blocks all input
// while the game must not be disturbed.
class GameTutorials : public Component,
                      public PointerDownHandler,
                      public PointerUpHandler,
                      public ClickHandler {
public:
    static Ref<GameTutorials> Instance;

    Ref<UiRect> TutorialRectTransform;
    Ref<Image> Overlay;
    Ref<UiRect> TextDialog;
    Ref<Label> TutorialText;
    Ref<Localiser> TutorialTextLocalizer;
    Ref<SpriteMask> CircleMask;
    AudioAsset* TutorialShowSound = nullptr;
    Ref<Image> ClickBlockImage;
    Ref<SceneObject> HintArrow;
    Ref<Image> TutorialImage;
    Ref<UiRect> HandRectTransform;
    Ref<Animator> HandAnimator;
    Ref<SpriteMask> PowerUpButtonMask;
    std::function<void()> OnTutorialFinished; // once, when a step ends by a click

    bool IsShowingTutorial() const { return tutorialsShowing > 0; }
    SceneObject* TutorialButton() const { return tutorialButton.Get(); } // the one that clicks may reach
    static void SetBlockAllInput(bool block);

    void ShowTutorialOverlay() { ShowTutorialOverlay(overlayAlpha); }
    void ShowTutorialOverlay(float alpha);
    void WaitForClick(); // anywhere
    void ShowTextDialog(const std::string& textId, Vec2 position);
    void ShowTextTutorial(const std::string& textId, Vec2 position);
    void ShowButtonTutorial(SceneObject& button, bool showOverlay) {
        ShowButtonTutorial(button, overlayAlpha, showOverlay);
    }
    void ShowButtonTutorial(SceneObject& button, float alpha, bool showOverlay);
    void AddCircleToOverlay(Vec3 position, Vec3 endScale = {200, 200, 1}, Vec3 startScale = {450, 450, 1});
    void AddFreePowerUpButtonMaskToOverlay(Vec3 position);
    void PowerUpAfterPurchaseOverlay(Vec3 buttonPosition);
    void ShowImage(const Sprite* sprite, Vec2 position, Vec2 size);
    void ShowHintArrow(Vec3 position);
    void ShowHand(Vec3 position);
    void HideOverlayAndDialog();
    void ClearCircleMasks();
    void CancelTutorial();

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnClick(const PointerEvent& event) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void FadeBubble(float alpha, double seconds);
    void FinishStep();
    void CloseStep();
    void UpdateBlocker();
    bool HitsTutorialButton(const PointerEvent& event) const;

    bool waitForClick = false;
    float overlayAlpha = 0.7f;
    std::vector<Drawable*> bubble; // its pictures and its text
    Ref<SceneObject> tutorialButton;
    bool hasTutorialButton = false;
    int tutorialsShowing = 0;
    bool blockAllInput = false;
    std::vector<Ref<SpriteMask>> circleMasks;
    int circleMaskCount = 0;
    Sequence closing;
};

}
