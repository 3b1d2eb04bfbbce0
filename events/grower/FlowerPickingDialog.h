#pragma once

#include "events/LiveOpsEventDialog.h"

#include <array>

namespace ORVO {

class Image;
class Label;
class ProgressBar;
class RewardsBalloon;

// The vase that won levels fill, flower by flower, with a gift for each. A tap tells what is in it.
class FlowerPickingDialog : public LiveOpsEventDialog {
public:
    static FlowerPickingDialog& Build(SceneObject& parent);

    Ref<SceneObject> Vase;
    std::array<Ref<Image>, 3> Flowers;
    Ref<SceneObject> EventDescription, EventCompleteText;
    Ref<ORVO::ProgressBar> ProgressBar;
    struct Gift {
        Ref<SceneObject> Holder;
        Ref<Image> Picture;
        Ref<SceneObject> Done;
        Ref<Label> Amount;
        Resources Rewards;
    };
    std::array<Gift, 3> Gifts;
    Ref<RewardsBalloon> Balloon;

    void Show(const PlayerEvent& event, bool openPlayDialogOnClose, bool fromWorldEnter) override;

private:
    void ShowGifts(const PlayerEvent& event);
};

}
