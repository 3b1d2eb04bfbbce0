#pragma once

#include "shop/SalesDialog.h"

namespace ORVO {

class Image;
class Label;
class UiRect;

// The offers that run just now and belong together, side by side until their time is up.
class SpecialOffersDialog : public SalesDialog {
public:
    Ref<UiRect> Panel, Cloth;
    Ref<SceneObject> Offers;
    Ref<Label> TimeLeftText;

    bool OpenDialog() override;
    static SpecialOffersDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    std::int64_t endTime = 0;
};

// Leads there, beside the house.
class SpecialOfferButton : public Component {
public:
    Ref<Image> Basket; // as the offer looks
    Ref<Label> TimerText;

    bool ShowOrHide();
    static SpecialOfferButton& Build(SceneObject& bar, SpecialOffersDialog& dialog);

protected:
    void OnUpdate() override;

private:
    std::int64_t endTime = 0;
};

}
