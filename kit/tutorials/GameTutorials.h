#pragma once

#include "kit/tutorials/TutorialLayer.h"
#include "platform/Busy.h"
#include "platform/Input.h"
#include "platform/Tween.h"

#include <functional>

namespace ORVO {

// The tutorials outside the board, and those about buttons: it lets only the highlighted one through, and no
// back key. Its sheet also catches every tap while somebody blocks the input.
class GameTutorials : public TutorialLayer,
                      public PointerDownHandler,
                      public PointerUpHandler,
                      public ClickHandler {
public:
    static Ref<GameTutorials> Instance;
    static GameTutorials& Build(SceneObject& canvas);

    Ref<UiRect> TutorialRectTransform;
    Ref<Image> ClickBlockImage;
    std::function<void()> OnTutorialFinished; // once, when a step ends by a click

    bool IsShowingTutorial() const { return tutorialsShowing > 0; }
    SceneObject* TutorialButton() const { return tutorialButton.Get(); } // the one that clicks may reach

    void ShowTutorialOverlay() { ShowTutorialOverlay(overlayAlpha); }
    void ShowTutorialOverlay(float alpha);
    void WaitForClick(); // anywhere
    void ShowTextTutorial(const std::string& textId, Vec2 position);
    void ShowButtonTutorial(SceneObject& button, bool showOverlay) {
        ShowButtonTutorial(button, overlayAlpha, showOverlay);
    }
    void ShowButtonTutorial(SceneObject& button, float alpha, bool showOverlay);
    void AddCircleToOverlay(Vec3 position, Vec3 endScale = {200, 200, 1}, Vec3 startScale = {450, 450, 1});
    void AddFreePowerUpButtonMaskToOverlay(Vec3 position);
    void ShowHand(Vec3 position);
    void HideOverlayAndDialog();
    void ClearCircleMasks();
    void CancelTutorial();
    void UpdateBlocker(); // after somebody has blocked the input

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnClick(const PointerEvent& event) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void FinishStep();
    void CloseStep();
    bool HitsTutorialButton(const PointerEvent& event) const;

    bool waitForClick = false;
    Ref<SceneObject> tutorialButton;
    bool hasTutorialButton = false;
    int tutorialsShowing = 0;
    BusyCounter::Guard backKey;
    std::vector<Ref<SpriteMask>> circleMasks;
    int circleMaskCount = 0;
    Sequence closing;
};

}
