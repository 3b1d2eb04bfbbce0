/*
 * Shows an amount out of a total by resizing the mask over a full-size fill, with an optional
 * text. Each setter stores the numbers first; the mask then follows at once, in a sequence of its
 * own, or in a tween handed to the caller. With an animator, the three-argument
 * SetProgressAnimated only sets a trigger.
 */
#include "kit/widgets/ProgressBar.h"

#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Interface.h"
#include "platform/Label.h"

namespace ORVO {

void ProgressBar::OnCreate() {
    if (!Animator)
        Animator = Get<ORVO::Animator>();
}

void ProgressBar::ShowText() {
    if (ProgressText)
        ProgressText->SetText(Format("{0}/{1}", CurrentAmount, CurrentTotal));
}

Vec2 ProgressBar::GetProgressBarTargetSizeDelta(int amount, int total) const {
    // For 3 of 4 on a fill 200 wide the mask becomes 150 wide. Its height stays.
    return {ProgressBarFill->Object().Rect()->Size().X / float(total) * float(amount),
            ProgressBarMask->Size().Y};
}

void ProgressBar::UpdateUI() {
    ShowText();
    if (ProgressBarFill && ProgressBarMask)
        ProgressBarMask->SetSize(GetProgressBarTargetSizeDelta(CurrentAmount, CurrentTotal));
}

void ProgressBar::SetProgress(int amount, int total, bool updateUI) {
    CurrentAmount = amount;
    CurrentTotal = total;
    if (updateUI)
        UpdateUI();
}

void ProgressBar::SetProgressAnimated(int amount, int total, std::function<void()> onAnimationComplete) {
    SetProgress(amount, total, false);
    if (Animator) {
        Animator->SetTrigger(amount == total ? "TierCompleted" : "TierProgress");
        return;
    }
    Sequence fill(*this);
    fill.Append(SizeTo(*ProgressBarMask, GetProgressBarTargetSizeDelta(amount, total), 0.5));
    // The text changes only when the mask has arrived, just before the callback.
    fill.Call([this, done = std::move(onAnimationComplete)] {
        ShowText();
        if (done)
            done();
    });
}

// Counts against the total already stored, and changes the text before the mask moves.
Tween ProgressBar::SetProgressAnimated(int amount, float time, Ease ease) {
    AudioManager::Play(FillAudio);
    CurrentAmount = amount;
    ShowText();
    if (!ProgressBarFill || !ProgressBarMask)
        return {};
    return SizeTo(*ProgressBarMask, GetProgressBarTargetSizeDelta(amount, CurrentTotal), time).With(ease);
}

}
