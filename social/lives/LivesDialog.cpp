#include "social/lives/LivesDialog.h"

#include "app/audio/AudioManager.h"
#include "app/backend/PlayFabManager.h"
#include "app/profile/Player.h"
#include "app/ui/Kit.h"
#include "app/utilities/StringUtils.h"
#include "base/Text.h"
#include "platform/Localisation.h"
#include "social/prompts/TooltipBalloon.h"

namespace ORVO {

static constexpr const char* Refill = "refill_lives";

bool LivesDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    thanks.Kill();
    AfterPurchaseUI->SetActive(false);
    ShowLives();
    return true;
}

void LivesDialog::ShowLives() {
    Player& player = Player::Instance;
    int lives = player.GetRealLives(); // brings them up to date
    bool full =
        player.LivesAreFull() || player.Buffs.UnlimitedLives >= PlayFabManager::GetServerTimeMilliseconds();
    AmountText->SetText(ToText(player.GetDisplayLives()));
    LivesFullUI->SetActive(full);
    TimerUI->SetActive(!full);
    PurchaseUI->SetActive(!full && lives < 1);
    PriceText->SetText(StringUtils::GetNumberString(PlayFabManager::Title.ItemCatalog.Price(Refill)));
}

void LivesDialog::OnUpdate() {
    if (!TimerUI->IsActive())
        return;
    ShowLives(); // one may have come back
    TimeLeftLocalizer->Apply();
}

void LivesDialog::OnBuyClick() {
    const CatalogItem* refill = PlayFabManager::Title.ItemCatalog.Find(Refill);
    if (!Interactable || !refill ||
        !Player::Instance.TryCoinPurchase(PlayFabManager::Title.ItemCatalog.Price(Refill), "out_of_lives"))
        return;
    Player::Instance.AddCatalogItem(*refill, true);
    AmountText->SetText(ToText(Player::Instance.GetDisplayLives()));
    PlayFabManager::PurchaseItem(Refill);
    AudioManager::Play("ui/buy");
    TimerUI->SetActive(false);
    LivesFullUI->SetActive(false);
    PurchaseUI->SetActive(false);
    AfterPurchaseUI->SetActive(true);
    thanks = After(*this, 4, [this] {
        AfterPurchaseUI->SetActive(false);
        LivesFullUI->SetActive(true);
    });
}

LivesDialog& LivesDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "LivesDialog").Add<LivesDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/LIVES/TITLE", {900, 720});
    UI::Picture(panel, "ui/glow", {0, 120}, {420, 420}).TakesHits = false;
    UI::Picture(panel, "icon/heart", {0, 120}, {230, 230}).TakesHits = false;
    dialog.AmountText = UI::BrightText(panel, "", {0, 124}, {160, 110}, 96);
    dialog.AmountText->SetLook("white-red");

    auto state = [&](const char* name, const char* term) -> SceneObject& {
        SceneObject& area = UI::Area(panel, name, {0, -60}, {760, 80});
        UI::Text(area, term, {0, 0}, {760, 80}, UI::Large);
        return area;
    };
    dialog.TimerUI = state("Timer", "DIALOGS/LIVES/TIME_LEFT");
    dialog.TimeLeftLocalizer = dialog.TimerUI->GetInChildren<Localiser>();
    dialog.LivesFullUI = state("Full", "DIALOGS/LIVES/FULL");
    dialog.AfterPurchaseUI = state("Refilled", "DIALOGS/LIVES/REFILLED");

    UI::KitButton& info = UI::IconButton(panel, "icon/info", {330, 190}, 90);
    info.Object().Name = "Info";
    auto& hint = TooltipBalloon::Build(dialog.Object(), "DIALOGS/LIVES/INFO", {620, 190});
    hint.BoundsTransform = dialog.Object().Rect();
    info.Clicked.Add(hint, [&hint, &info] { hint.Open(*info.Object().Rect()); });

    dialog.PurchaseUI = UI::Area(panel, "Purchase", {0, -190}, {760, 240});
    UI::Text(*dialog.PurchaseUI, "DIALOGS/LIVES/PURCHASE_DESC", {0, 60}, {760, 60});
    UI::KitButton& buy = UI::PriceButton(*dialog.PurchaseUI, {0, -50}, {340, 140});
    buy.Object().Name = "DIALOGS/LIVES/REFILL";
    buy.Clicked.Add(dialog, &LivesDialog::OnBuyClick);
    dialog.PurchaseButton = buy;
    dialog.PriceText = buy.Object().GetInChildren<Label>();
    dialog.Object().SetActive(false);
    return dialog;
}

}
