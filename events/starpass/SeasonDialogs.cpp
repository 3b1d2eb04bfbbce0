/*
 * Sells the season pass, explains it and announces a new season. The purchase dialog remembers
 * where it was opened from and whether the pass was bought, because closing it reports a visit
 * that ended without a purchase. A finished purchase is passed on to the shop and to the season's
 * ladder, so both can show it. The new season dialog leads on to that same ladder.
 */
#include "events/starpass/SeasonDialogs.h"

#include "events/EventFace.h"
#include "events/starpass/SeasonalDialog.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/widgets/Turning.h"
#include "platform/Localisation.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"
#include "session/services/PurchaseManager.h"
#include "shop/IapStoreItemManager.h"
#include "shop/ShopDialog.h"
#include "story/cutscene/Scene.h"

namespace ORVO {

// The price shown and the purchase started both use this id, so they cannot drift apart.
static constexpr const char* Product = "orvo.seasonpass";

// The pass, in its full glory.
static void AddPass(SceneObject& panel, UI::Place place) {
    SceneObject& card = UI::Area(panel, "Pass", place, {640, 360});
    UI::Dress(card, {"shop/card-offer", 8, 13, 8, 5}).TakesHits = false;
    SceneObject& window = UI::Area(card, "Window", {0, 0}, {610, 330});
    // The rays are 760 wide and the window 610 by 330, so the mask cuts them off at its edge. The
    // pass itself hangs on the card, outside the mask and on top.
    window.Add<RectMask>();
    UI::Rays(window, {0, 0}, 760, {1, 1, 1, 1});
    UI::Picture(card, "item/orvo.seasonpass", {0, 0}, {300, 300});
}

// --- The pass ---

SeasonPassPurchaseDialog& SeasonPassPurchaseDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "SeasonPassPurchaseDialog").Add<SeasonPassPurchaseDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/STAR_PASS/PURCHASE_TITLE", {960, 820});
    EventFaces::Season.Colour(panel);
    panel.Rect()->SetAnchoredPosition({0, -50});
    UI::IconButton(panel, "icon/info", UI::TopLeft(36, 84), 84).Clicked.Add(dialog, [] {
        Dialogs::Open<SeasonPassInfoDialog>();
    });
    AddPass(panel, {0, 84});
    UI::Text(panel, "DIALOGS/STAR_PASS/INFO_3", {0, -142}, {760, 60});
    UI::KitButton& buy = UI::OrangeButton(panel, UI::Plain(""), UI::Bottom(0, 86), {420, 140});
    buy.Object().Name = "Buy";
    buy.Clicked.Add(dialog, &SeasonPassPurchaseDialog::OnPurchaseClick);
    // The label is empty until OpenDialog puts the price in.
    dialog.PriceText = buy.Object().GetInChildren<Label>();
    UI::Text(panel, "SHOP/TEST_STORE", UI::Bottom(0, 38), {800, 36}, 28).SetAlpha(0.7f);
    return dialog;
}

bool SeasonPassPurchaseDialog::OpenDialog() {
    if (!SalesDialog::OpenDialog())
        return false;
    const auto* shop = Dialogs::Find<ShopDialog>();
    // Opened over the shop, the dialog takes on the shop's own origin; otherwise it counts as
    // opened from the seasons. The origin goes along with the purchase and decides what
    // CloseDialog reports.
    origin = shop && shop->Opened ? shop->OpenedFrom : "seasons";
    // The dialog is used again, so the last purchase must not count for this visit.
    purchaseDone = false;
    PriceText->SetText(PurchaseManager::Instance->GetPrice(Product));
    return true;
}

void SeasonPassPurchaseDialog::OnPurchaseClick() {
    // The answer comes through the callback. If the purchase fails, the dialog stays open and the
    // player can try again.
    PurchaseManager::Instance->InitiatePurchase(Product, origin, *this, [this](bool success) {
        if (success)
            OnPurchaseDone();
    });
}

void SeasonPassPurchaseDialog::OnPurchaseDone() {
    // Has to be set before CloseDialog(), which would otherwise report this visit as one without a
    // purchase.
    purchaseDone = true;
    AudioManager::Play("ui/buy");
    CloseDialog();
    if (auto* shop = Dialogs::Find<ShopDialog>(); shop && shop->Opened)
        shop->OnPassBought();
    // The ladder is told even when it is not open, unlike the shop.
    if (auto* ladder = Dialogs::Find<SeasonalDialog>())
        ladder->OnPassBought();
}

// A season that has ended has no pass left to sell.
void SeasonPassPurchaseDialog::OnUpdate() {
    // While a purchase is running the dialog waits for its outcome, even if the season ends in the
    // meantime.
    if (Opened && !PurchaseManager::Instance->IsPurchasing() && !IapStoreItemManager::SellsSeasonPass())
        CloseDialog();
}

bool SeasonPassPurchaseDialog::CloseDialog() {
    if (!SalesDialog::CloseDialog())
        return false;
    // With any other origin nothing is reported here.
    if (!purchaseDone && origin == "seasons")
        ShopDialog::TrackClosedWithoutPurchase(origin);
    return true;
}

SeasonPassInfoDialog& SeasonPassInfoDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "SeasonPassInfoDialog").Add<SeasonPassInfoDialog>();
    dialog.CloseOtherDialogs = false; // it explains the one below
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/STAR_PASS/INFO_TITLE", {1180, 860});
    EventFaces::Season.Colour(panel);
    panel.Rect()->SetAnchoredPosition({0, -50}); // nothing of the other looks out
    SceneObject& row = UI::Row(panel, {0, -20}, {1100, 560}, 30);
    // The first pair is written out because it gives the list its type; the braces after it are
    // read as the same kind of pair.
    for (const auto& [picture, term] : {std::pair("icon/star", "DIALOGS/STAR_PASS/INFO_1"),
                                        {"icon/gift", "DIALOGS/STAR_PASS/INFO_2"},
                                        {"item/orvo.seasonpass", "DIALOGS/STAR_PASS/INFO_3"}}) {
        SceneObject& card = UI::Area(row, "Step", {0, 0}, {330, 540});
        UI::Dress(card, UI::Skins::Inner);
        UI::Picture(card, "ui/glow", {0, 90}, {320, 320});
        UI::Picture(card, picture, {0, 94}, {220, 220});
        UI::Text(card, term, {0, -144}, {290, 170}, 42);
    }
    return dialog;
}

// --- A new season ---

NewSeasonDialog& NewSeasonDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "NewSeasonDialog").Add<NewSeasonDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/STAR_PASS/NEW_TITLE", {1000, 780});
    EventFaces::Season.PutOn(panel);
    AddPass(panel, {0, 96});
    Label& name = UI::BrightText(panel, "DIALOGS/STAR_PASS/PASS", {0, -136}, {800, 90}, UI::Large);
    name.SetLook("white-orange");
    // The name in Build is a general one. The Localiser is kept so that OpenDialog can put in the
    // season's own.
    dialog.SeasonName = name.Get<Localiser>();
    UI::GreenButton(panel, "DIALOGS/STAR_PASS/CONTINUE", UI::Bottom(0, 46), {420, 140})
        .Clicked.Add(dialog, &NewSeasonDialog::OnContinueClick);
    return dialog;
}

bool NewSeasonDialog::OpenDialog() {
    const Season* season = Player::Instance.GetCurrentSeason();
    // The season is checked first, so without one nothing is opened.
    if (!season || !Dialog::OpenDialog())
        return false;
    // The name follows from the season's skin, so each skin needs its term under this prefix.
    SeasonName->SetTerm("DIALOGS/STAR_PASS/" + TermOf(season->SkinId));
    return true;
}

bool NewSeasonDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    // Runs after any successful close, not just after the button.
    Deeds::ShowStarPassScreen("SeasonStart");
    return true;
}

void NewSeasonDialog::OnContinueClick() {
    // The ladder opens once this dialog has really closed, and thus after CloseDialog() has made
    // its "SeasonStart" call. If the close is refused, the ladder stays shut.
    if (CloseDialog())
        Dialogs::Open<SeasonalDialog>();
}

}
