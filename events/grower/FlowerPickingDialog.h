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
    Ref<Image> Light, VaseImage;
    Ref<SceneObject> Butterflies;
    std::array<Ref<Image>, 3> Flowers;
    Ref<SceneObject> EventDescription, EventCompleteText;
    Ref<ORVO::ProgressBar> ProgressBar;
    Ref<SceneObject> LevelIndicators; // a mark on it for each level
    struct Gift {
        Ref<SceneObject> Holder;
        Ref<Image> Picture;
        Ref<SceneObject> Done;
        Ref<Label> Amount;
        Resources Rewards;
    };
    std::array<Gift, 3> Gifts;
    Ref<RewardsBalloon> Balloon;

    void Show(const PlayerEvent& event, bool openPlayDialogOnClose) override;

private:
    void ShowSkin(const std::string& id);
    void ShowGifts(const PlayerEvent& event);
};

}
