#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

class Label;

// Reminds of the social login, which is worth a present once.
class SocialConnectDialog : public Dialog {
public:
    Ref<SceneObject> CoinSpawnPosition;
    Ref<Label> CoinRewardAmountText;

    bool OpenDialog() override;
    void OnConnectClick();
    void OnLaterClick();
    void OnNoClick();

    static SocialConnectDialog& Build(SceneObject& canvas);

private:
    void OnConnected();
    void ShowReward();
    bool connecting = false;
};

}
