#include "match3/scene/display/dialogs/BoosterTipDialog.h"

#include "base/Choice.h"
#include "kit/Kit.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/EngineRandom.h"
#include "platform/Localisation.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/GameValues.h"
#include "session/Player.h"

namespace ORVO::Match3 {

namespace {

struct AnyChance {
    int Draw(int from, int to) { return from + EngineRandom::Below(to - from); }
};

std::string ChooseBooster() {
    const std::optional<BoosterTip>& tip = CurrentTitle().Globals.BoosterTip;
    AnyChance random;
    return tip && !tip->Probabilities.Empty() ? DrawWeighted(random, tip->Probabilities) : "";
}

const CatalogItem* FindBundle(const std::string& boosterId) {
    const CatalogItem* bundle = CurrentTitle().ItemCatalog.Find(boosterId + "_bundle");
    return bundle && bundle->VirtualCurrencyPrices.Contains(Currency::Coins) ? bundle : nullptr;
}

int SlotOf(const std::string& boosterId) { return boosterId.back() - '1'; }

StartLevelUI& RetryDialog() { return *Match3UI::Instance->RetryLevelDialog; }

}

BoosterTipDialog& BoosterTipDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "BoosterTipDialog").Add<BoosterTipDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "LEVEL/TIP/TITLE", {900, 760}, false);
    UI::CloseButton(panel).Clicked.Add(dialog, &BoosterTipDialog::GoBack);
    dialog.BoosterName =
        UI::Text(panel, "ITEMS/booster_1/NAME", {0, 220}, {700, 70}, UI::Large).Get<Localiser>();
    UI::Picture(panel, "ui/glow", {0, 66}, {380, 380}).TakesHits = false;
    dialog.BoosterIcon = UI::Picture(panel, "item/booster_1", {0, 66}, {220, 220});
    dialog.BoosterAmount = UI::BrightText(panel, UI::Plain("x3"), {110, -12}, {120, 80}, 60).Object();
    dialog.BoosterDescription = UI::Text(panel, "ITEMS/booster_1/DESC", {0, -96}, {720, 90}).Get<Localiser>();
    UI::KitButton& buy = UI::PriceButton(panel, {0, -244}, {380, 150});
    buy.Clicked.Add(dialog, &BoosterTipDialog::OnClickBuy);
    dialog.BuyButton = buy.Object();
    dialog.BoosterPrice = buy.Object().GetInChildren<Label>();
    UI::KitButton& use = UI::GreenButton(panel, "LEVEL/TIP/USE", {0, -244}, {380, 150});
    use.Clicked.Add(dialog, &BoosterTipDialog::OnClickUse);
    dialog.UseButton = use.Object();
    dialog.Object().SetActive(false);
    return dialog;
}

bool BoosterTipDialog::OpenDialog() {
    boosterId = ChooseBooster();
    std::string bundleId = boosterId + "_bundle";
    std::optional<ItemResources> item = GameValues::Instance().GetItemResources(bundleId);
    int* owned = Player::Instance.ItemAmount(boosterId);
    const CatalogItem* bundle = FindBundle(boosterId);
    if (!owned || !item || (*owned <= 0 && !bundle)) { // there is nothing to suggest
        RetryDialog().OpenDialog();
        return false;
    }
    if (!Dialog::OpenDialog())
        return false;
    BoosterIcon->Picture = item->LargeDialogImage;
    BoosterName->SetTerm(item->Name);
    BoosterDescription->SetTerm(item->Description);
    BuyButton->SetActive(*owned <= 0);
    BoosterAmount->SetActive(*owned <= 0);
    UseButton->SetActive(*owned > 0);
    if (bundle)
        BoosterPrice->SetText(ToText(bundle->VirtualCurrencyPrices.At(Currency::Coins)));
    return true;
}

void BoosterTipDialog::GoBack() {
    if (CloseDialog())
        RetryDialog().OpenDialog();
}

void BoosterTipDialog::OnClickUse() {
    if (!CloseDialog())
        return;
    RetryDialog().OpenDialog();
    Player::Instance.boosterStates[std::size_t(SlotOf(boosterId))] = true;
    RetryDialog().UpdateBoosterCounts();
}

void BoosterTipDialog::OnClickBuy() {
    const CatalogItem* bundle = FindBundle(boosterId);
    if (!Interactable || !bundle || !Deeds::Buy(bundle->ItemId, "booster_tip"))
        return;
    CloseDialog();
    RetryDialog().OpenDialog();
    Player::Instance.boosterStates[std::size_t(SlotOf(boosterId))] = true;
    RetryDialog().UpdateAndActivateBooster(SlotOf(boosterId));
}

}
