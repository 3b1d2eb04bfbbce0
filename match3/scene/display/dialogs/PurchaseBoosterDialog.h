#pragma once

#include "match3/scene/display/dialogs/BundleView.h"
#include "shop/SalesDialog.h"

namespace ORVO::Match3 {

// Three boosters or tools for coins. It opens when the player wants one and has none left; what they buy is
// chosen for the next level, or flies into the bar of the one that runs.
class PurchaseBoosterDialog : public SalesDialog {
public:
    static PurchaseBoosterDialog& Build(SceneObject& canvas);

    float FlyTime = 0.8f, DialogCloseWaitTime = 0.5f, TimeBetweenItems = 0.5f;

    using SalesDialog::OpenDialog;
    bool OpenDialog(const std::string& itemId);
    void OnPurchaseClick();

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void FlyToBar(int power);

    BundleView bundle;
    std::string itemId;
    int ownedBefore = 0;
    bool bought = false;
};

}
