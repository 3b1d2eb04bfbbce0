#pragma once

#include "shop/SalesDialog.h"

namespace ORVO {

class Label;
class Localiser;

// Sells the pass of the season that runs. It opens above the star pass or the shop, and leads back there.
class SeasonPassPurchaseDialog : public SalesDialog {
public:
    static SeasonPassPurchaseDialog& Build(SceneObject& canvas);

    Ref<Label> PriceText;

    using SalesDialog::OpenDialog;
    bool OpenDialog() override;
    bool CloseDialog() override;
    void OnPurchaseClick();

protected:
    void OnUpdate() override;

private:
    void OnPurchaseDone();
    std::string origin; // for the books
    bool purchaseDone = false;
};

// How the star pass works.
class SeasonPassInfoDialog : public Dialog {
public:
    static SeasonPassInfoDialog& Build(SceneObject& canvas);
};

// Tells once that a season has begun, and leads to it.
class NewSeasonDialog : public Dialog {
public:
    static NewSeasonDialog& Build(SceneObject& canvas);

    Ref<Localiser> SeasonName;

    bool OpenDialog() override;
    bool CloseDialog() override;
    void OnContinueClick();
};

}
