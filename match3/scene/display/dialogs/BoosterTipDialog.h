#pragma once

#include "kit/dialogs/Dialog.h"
#include "match3/scene/display/dialogs/BundleView.h"

#include <string>

namespace ORVO::Match3 {

// After some lost tries: a booster that could help. Whatever the player does with it leads to the next try.
class BoosterTipDialog : public Dialog {
public:
    static BoosterTipDialog& Build(SceneObject& canvas);

    BundleView Bundle;
    Ref<SceneObject> BuyButton, UseButton; // buys three, or takes one that is there

    bool OpenDialog() override;
    void GoBack() override;
    void OnClickUse();
    void OnClickBuy();

protected:
    void OnUpdate() override;

private:
    void ShowChoice();
    std::string boosterId;
};

}
