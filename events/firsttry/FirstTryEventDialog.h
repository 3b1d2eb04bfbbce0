#pragma once

#include "events/LiveOpsEventDialog.h"

#include <array>

namespace ORVO {

class Button;
class Image;
class Label;
class ProgressBar;
class RewardsBalloon;

// The chests that levels won at the first try open: the next one and those behind it. A tap tells what is in
// one.
class FirstTryEventDialog : public LiveOpsEventDialog {
public:
    static FirstTryEventDialog& Build(SceneObject& parent);

    Ref<Label> EventDescription;
    Ref<ORVO::ProgressBar> ProgressBar;
    struct Chest {
        Ref<Button> Holder;
        Ref<Image> Picture;
        Resources Rewards;
    };
    std::array<Chest, 3> Chests;
    Ref<RewardsBalloon> Balloon;

    void Show(const PlayerEvent& event, bool openPlayDialogOnClose) override;
    void OnChestClick(int index);
};

}
