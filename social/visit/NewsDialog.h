#pragma once

#include "kit/dialogs/Dialog.h"

#include <vector>

namespace ORVO {

class Label;
class Localiser;
class ResourceItemUI;

// A message to all players, perhaps with a present. Closing it means that it has been read.
class NewsDialog : public Dialog {
public:
    Ref<Label> TitleText, MessageText;
    std::vector<Ref<ResourceItemUI>> RewardItems;
    Ref<Localiser> ButtonLocalizer;

    bool OpenDialog() override;
    void OnContinueClick();
    void GoBack() override { OnContinueClick(); }

    static NewsDialog& Build(SceneObject& canvas);
};

}
