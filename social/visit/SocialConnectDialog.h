#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Signal.h"

#include <vector>

namespace ORVO {

class GuestWindow;
class Label;

// Reminds of the social login, which is worth a present once.
class SocialConnectDialog : public Dialog {
public:
    Ref<SceneObject> CoinSpawnPosition;
    Ref<Label> CoinRewardAmountText;
    Signal<> FriendsFound; // for the first time

    static bool IsDue();
    bool OpenDialog() override;
    void OnDialogOpened() override;
    void OnConnectClick();
    void OnLaterClick();
    void OnNoClick();
    void GoBack() override { OnLaterClick(); }
    bool KeepPromise(); // to who connected, and has come to another house by it

    static SocialConnectDialog& Build(SceneObject& canvas);

private:
    void OnConnected();
    std::vector<Ref<GuestWindow>> windows; // friends come to them one after the other
    bool connecting = false;
};

}
