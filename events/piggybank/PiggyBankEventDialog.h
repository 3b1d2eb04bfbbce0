#pragma once

#include "shop/SalesDialog.h"

namespace ORVO {

class Animator;
class Button;
class Label;
class Localiser;
class ParameterHolder;
class UiRect;
struct PiggyBankProgress;

// What levels have saved in the piggy bank. From the first milestone on it can be bought, and pays that out.
class PiggyBankEventDialog : public SalesDialog {
public:
    static PiggyBankEventDialog& Build(SceneObject& canvas);

    Ref<SceneObject> ProgressScreen, SavedScreen, ProgressBar, InfoScreen, PurchasedScreen;
    Ref<Label> CoinAmountText, UnlockCoinAmountText, FullCoinAmountText, PurchasePrice;
    Ref<UiRect> ProgressBarFill; // its width is what the counter shows
    Ref<Button> PurchaseButton;
    Ref<ORVO::Animator> PiggyAnimator;
    Ref<Localiser> Description;
    Ref<ParameterHolder> DescriptionParameters, HelpParameters;
    Ref<SceneObject> PurchaseScreenCoin;
    Ref<Label> PurchasedScreenRewardAmountText;

    bool OpenDialog() override;
    void OnDialogOpened() override;
    bool CloseDialog() override;
    void OnPurchaseClick();
    void OnRewardTap();
    void ShowHelp(bool shown); // in place of what has been saved

    static float GetBarWidth(const PiggyBankProgress& bank, int amount);
    static int GetCoinAmount(const PiggyBankProgress& bank, float barWidth);

protected:
    void OnUpdate() override;

private:
    void Describe(); // what the counter shows
    void SetCoinAmount(const PiggyBankProgress& bank, int amount);
    void OnPurchaseCompleted(bool success);

    int coinCounter = 0, displayStage = 0;
    int purchaseAmount = 0; // paid out, and not on its way to the counter yet
    bool animateCoins = false;
};

}
