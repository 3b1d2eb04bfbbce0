#pragma once

#include "kit/dialogs/Dialog.h"
#include "match3/scene/display/bars/Match3UIGoal.h"

namespace ORVO {

class Localiser;

}

namespace ORVO::Match3 {

// The moves have run out. Offers some more for coins, and the more often that happens in one try, the more
// there is in the bundle, and the more it costs. Whoever decides sees the board: it steps aside, and where it
// is too wide for that, the window is low.
class OutOfMovesDialog : public Dialog {
public:
    static OutOfMovesDialog& Build(SceneObject& canvas);

    GoalWidgets MatchGoals;
    // What a bundle can hold, by its id in the catalogue, with the slot that shows it.
    struct Reward {
        const char* ItemId;
        Ref<SceneObject> Slot;
        Ref<Label> AmountText;
        int Amount = 0;
    };
    std::vector<Reward> Rewards;
    Ref<SceneObject> PlayOnButton, OfferText; // hidden when there is nothing to buy
    Ref<Localiser> Offer;
    Ref<Label> PlayOnPriceText, CoinsText; // what it costs, and what the player has

    bool OpenDialog() override;
    bool CloseDialog() override;
    void OnPlayOnClick();
    void OnCloseClick();               // gives up, after a warning
    const UiRect* PanelBeside() const; // the board; null when it lies below

protected:
    void OnUpdate() override;

private:
    void BuildOffer();
    void FindPlace();
    void OnReshaped();
    Ref<UiRect> panel, goals, bundle;
};

}
