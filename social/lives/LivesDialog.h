#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Busy.h"
#include "platform/Tween.h"

namespace ORVO {

class Button;
class Label;
class Localiser;
class LivesSharingDialog;

// When the next life comes, and a refill for those who don't want to wait for it.
class LivesDialog : public Dialog {
public:
    Ref<SceneObject> TimerUI, LivesFullUI, AfterPurchaseUI; // one of them is shown
    Ref<Localiser> Title;                                   // says so when none is left
    Ref<Localiser> TimeLeftLocalizer;
    Ref<Localiser> DescriptionLocalizer;
    Ref<Button> PurchaseButton; // only for those who can't play
    Ref<Button> LettersButton;  // in its place: friends have sent some
    Ref<Label> PriceText, AmountText, FullText;
    Ref<SceneObject> Unlimited; // in the heart while none can be lost

    Ref<ORVO::LivesSharingDialog> LivesSharingDialog;

    bool OpenDialog() override;
    bool CloseDialog() override;
    void OnBuyClick();

    static LivesDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    void ShowLives();
    BusyCounter::Guard currencies; // beside a price one sees what there is
    Tween thanks;                  // while it runs, the refill has just been bought
};

}
