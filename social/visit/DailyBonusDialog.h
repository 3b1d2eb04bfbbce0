#pragma once

#include "kit/dialogs/Dialog.h"

#include <vector>

namespace ORVO {

class Button;
class ResourceItemUI;
class RewardsPresent;
class UiRect;

// A present for each day in a row. The earlier ones have been opened, today's waits.
class DailyBonusDialog : public Dialog {
public:
    struct DailyBonusDay {
        Ref<UiRect> Card;
        Ref<SceneObject> UnCollectedState, CollectedState;
        Ref<ResourceItemUI> RewardItem; // what was in it
        Ref<SceneObject> RewardEffects; // behind today's
        Ref<RewardsPresent> Present;
    };
    std::vector<DailyBonusDay> Days;
    Ref<Button> ClaimButton;

    bool OpenDialog() override;
    void OnDialogOpened() override;
    void OnClaimClick();

    static DailyBonusDialog& Build(SceneObject& canvas);

private:
    void OnPresentOpening();
    DailyBonusDay& Today() { return Days[currentDay]; }
    std::size_t currentDay = 0;
    bool canClaim = false;
};

}
