/*
 * Suggests a booster after a lost level, to be used if the player has some and bought if not.
 * OpenDialog draws one by weight from those already unlocked and keeps its id in boosterId, which
 * the other methods rely on. Going back, using and buying all lead on to the retry dialog, where a
 * used or bought booster is already switched on.
 */
#include "match3/scene/display/dialogs/BoosterTipDialog.h"

#include "base/Choice.h"
#include "kit/Kit.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/EngineRandom.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/GameValues.h"
#include "session/Player.h"

namespace ORVO::Match3 {

namespace {

// Gives DrawWeighted its random numbers from EngineRandom.
struct AnyChance {
    int Draw(int from, int to) { return from + EngineRandom::Below(to - from); }
};

// The last character counts from 1, the slot from 0: an id ending in 3 gives slot 2. The id must
// not be empty and has to end in a digit from 1 to 9.
std::size_t SlotOf(const std::string& boosterId) { return std::size_t(boosterId.back() - '1'); }

std::string ChooseBooster() {
    const std::optional<BoosterTip>& tip = CurrentTitle().Globals.BoosterTip;
    OrderedMap<std::string, int> unlocked;
    if (tip)
        for (const auto& [id, weight] : tip->Probabilities)
            if (Player::Instance.CurrentLevel > GameValues::Instance().BoosterUnlockLevels.at(SlotOf(id)))
                unlocked.Set(id, weight);
    AnyChance random;
    // Nothing is drawn from an empty map; OpenDialog gets an empty id instead.
    return unlocked.Empty() ? "" : DrawWeighted(random, unlocked);
}

StartLevelUI& RetryDialog() { return *Match3UI::Instance->RetryLevelDialog; }

}

BoosterTipDialog& BoosterTipDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "BoosterTipDialog").Add<BoosterTipDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "LEVEL/TIP/TITLE", {900, 760}, false);
    UI::CloseButton(panel).Clicked.Add(dialog, &BoosterTipDialog::GoBack);
    dialog.Bundle = BundleView::Build(panel);
    // The buy button is the object around the bundle's price, so it is reached through the price's
    // parent.
    SceneObject& buy = *dialog.Bundle.Price->Object().Parent();
    buy.Get<Button>()->Clicked.Add(dialog, &BoosterTipDialog::OnClickBuy);
    dialog.BuyButton = buy;
    UI::KitButton& use = UI::GreenButton(panel, "LEVEL/TIP/USE", {0, -244}, {380, 150});
    use.Clicked.Add(dialog, &BoosterTipDialog::OnClickUse);
    dialog.UseButton = use.Object();
    return dialog;
}

bool BoosterTipDialog::OpenDialog() {
    boosterId = ChooseBooster();
    // This check also lets ShowChoice read the amount without asking again. The retry dialog opens
    // instead, so the player isn't left without one.
    if (!Player::Instance.ItemAmount(boosterId) || !Bundle.Show(boosterId)) { // there is nothing to suggest
        RetryDialog().OpenDialog();
        return false;
    }
    if (!Dialog::OpenDialog())
        return false;
    ShowChoice();
    return true;
}

// Who had too few coins for it may have found some in the shop.
void BoosterTipDialog::OnUpdate() {
    // Until it is open, boosterId may not name an item whose amount can be read.
    if (Opened)
        ShowChoice();
}

void BoosterTipDialog::ShowChoice() {
    const bool hasSome = *Player::Instance.ItemAmount(boosterId) > 0;
    BuyButton->SetActive(!hasSome);
    Bundle.Amount->SetActive(!hasSome);
    UseButton->SetActive(hasSome);
}

void BoosterTipDialog::GoBack() {
    if (CloseDialog())
        RetryDialog().OpenDialog();
}

void BoosterTipDialog::OnClickUse() {
    if (!CloseDialog())
        return;
    RetryDialog().OpenDialog();
    // Set before the counts are updated, so that they are drawn with the booster switched on.
    Player::Instance.boosterStates[std::size_t(SlotOf(boosterId))] = true;
    RetryDialog().UpdateBoosterCounts();
}

void BoosterTipDialog::OnClickBuy() {
    // If the purchase doesn't go through, the dialog stays open and nothing is switched on.
    if (!Deeds::Buy(BundleView::IdOf(boosterId), "booster_tip"))
        return;
    CloseDialog();
    RetryDialog().OpenDialog();
    Player::Instance.boosterStates[std::size_t(SlotOf(boosterId))] = true;
    RetryDialog().UpdateAndActivateBooster(SlotOf(boosterId));
}

}
