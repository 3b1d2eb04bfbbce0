#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <functional>

namespace ORVO {

class Animator;
class Image;
class Label;
class UiRect;
struct AudioAsset;

// So much of so much. The mask cuts the full fill to the part that is done.
class ProgressBar : public Component {
public:
    Ref<Label> ProgressText; // may be absent
    Ref<UiRect> ProgressBarMask;
    Ref<Image> ProgressBarFill;
    AudioAsset* FillAudio = nullptr;
    Ref<ORVO::Animator> Animator;

    int CurrentAmount = 0, CurrentTotal = 1;

    void SetProgress(int amount, int total, bool updateUI = true);
    // Half a second. With an animator its clip does the rest, and the callback is not called.
    void SetProgressAnimated(int amount, int total, std::function<void()> onAnimationComplete);
    Tween SetProgressAnimated(int amount, float time, Ease ease);
    void UpdateUI();
    Vec2 GetProgressBarTargetSizeDelta(int amount, int total) const;

protected:
    void OnCreate() override;

private:
    void ShowText();
};

}
