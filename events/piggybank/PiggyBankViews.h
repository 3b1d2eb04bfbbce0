#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Signal.h"

#include <array>

namespace ORVO {

class Image;
class Label;
class PiggyBankEventDialog;
struct PiggyBankProgress;

// The player's, while it is of any use; null when there is none.
const PiggyBankProgress* RunningBank();

// Beside the house: what is in the piggy bank, and how long it is still there.
class PiggyBankEventBadge : public Component {
public:
    static PiggyBankEventBadge& Build(SceneObject& bar, PiggyBankEventDialog& dialog);

    Ref<Image> PiggyImage;
    Ref<Label> CoinAmountText, TimerText;
    bool ShowOrHide();

protected:
    void OnUpdate() override;

private:
    void ShowAmount(int amount);
    int coinCounter = 0, coinCountSpeed = 0, steps = 0; // it stands still at 0
    float untilCount = 0;
};

// The first piggy bank brings some coins along.
class PiggyBankIntroRewardDialog : public Dialog {
public:
    static PiggyBankIntroRewardDialog& Build(SceneObject& canvas);

    Ref<Label> CoinText, TitleText, DescriptionText;
    Ref<SceneObject> CoinImage;
    bool OpenDialog() override;
    bool CloseDialog() override;
};

// After a won level: so much of it went into the piggy bank.
class PiggyBankLevelEndDialog : public Component {
public:
    static PiggyBankLevelEndDialog& Build(SceneObject& parent);

    Ref<Image> PiggyImage;
    Ref<Label> CoinsGainedText, TotalCoinsText;
    Signal<> Finished;
    // Before the level is booked. False: there is nothing to show.
    bool OpenIfNeeded(int levelCoins);
};

}
