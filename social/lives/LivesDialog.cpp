/*
 * Shows how many lives there are and offers ways to get more: friends, waiting letters or a
 * refill. ShowLives derives the whole look from the player's state; it runs on opening, on each
 * update while the timer or the endless heart is shown, and when the thanks for a purchase are
 * over. OnBuyClick sets its look by hand, which lasts because OnUpdate leaves the dialog alone
 * while neither of those two is active. Build also makes the LivesSharingDialog that the outer two
 * buttons open.
 */
#include "social/lives/LivesDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/widgets/TooltipBalloon.h"
#include "platform/Localisation.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "social/lives/AwaitedLives.h"
#include "social/lives/InboxDialog.h"
#include "social/lives/LivesSharingDialog.h"

namespace ORVO {

static constexpr const char* Refill = "refill_lives";

bool LivesDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    // A dialog closed during the thanks and opened again would still have the old callback
    // waiting. Once that is killed nobody else hides AfterPurchaseUI, so it is done here.
    thanks.Kill();
    AfterPurchaseUI->SetActive(false);
    ShowLives();
    return true;
}

void LivesDialog::ShowLives() {
    AwaitedLives::Look(); // before a refill is bought
    Player& player = Player::Instance;
    int lives = player.GetRealLives(); // brings them up to date
    // Milliseconds of unlimited lives still to come, zero or less when there are none. With 90000
    // left the endless sign replaces the number, the dialog counts as full whatever the number of
    // lives, and neither timer nor refill is shown.
    const std::int64_t free = player.Buffs.UnlimitedLives - BackendSession::GetServerTimeMilliseconds();
    bool full = player.LivesAreFull() || free > 0;
    Unlimited->SetActive(free > 0);
    AmountText->Object().SetActive(free <= 0);
    AmountText->SetText(ToText(player.GetDisplayLives()));
    FullText->Get<ParameterHolder>()->Set("TIME", StringUtils::MilisecondsToTimeString(free, 2));
    FullText->Get<Localiser>()->SetTerm(free > 0 ? "DIALOGS/LIVES/UNLIMITED" : "DIALOGS/LIVES/FULL");
    Title->SetTerm(lives < 1 ? "DIALOGS/LIVES/NONE" : "DIALOGS/LIVES/TITLE");
    LivesFullUI->SetActive(full);
    TimerUI->SetActive(!full);
    // Letters go before the refill: with no lives and HasSentLives set, only the letters button
    // appears, and without letters only the refill, provided the catalogue has it. With one life
    // or more, or while full, both are hidden.
    const bool hasLetters = !full && lives < 1 && player.Inbox.HasSentLives;
    LettersButton->Object().SetActive(hasLetters);
    const bool isForSale = !full && !hasLetters && lives < 1 && CurrentTitle().ItemCatalog.Find(Refill);
    PurchaseButton->Object().SetActive(isForSale);
    // This runs on every update, so the currencies are brought only if they aren't held already.
    // They stay until CloseDialog, even when the refill is no longer for sale.
    if (isForSale && !currencies.Held())
        currencies = CurrencyUI::Bring("lives");
    DescriptionLocalizer->Object().SetActive(!full);
    DescriptionLocalizer->SetTerm(hasLetters  ? "DIALOGS/LIVES/LETTERS_DESC"
                                  : lives < 1 ? "DIALOGS/LIVES/PURCHASE_DESC"
                                              : "DIALOGS/LIVES/ASK_DESC");
    PriceText->SetText(StringUtils::GetNumberString(CurrentTitle().ItemCatalog.Price(Refill)));
}

bool LivesDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    currencies.Release();
    return true;
}

void LivesDialog::OnUpdate() {
    // When the lives are full and not unlimited there is nothing to count down, so the updates
    // rest. They rest during the thanks too, or ShowLives would bring the timer or the full notice
    // back beneath them.
    if (!Opened || !(TimerUI->IsActive() || Unlimited->IsActive()))
        return;
    ShowLives(); // one may have come back
    // ShowLives gives the timer's label no new term, so its text is applied again here to keep up
    // with the time.
    TimeLeftLocalizer->Apply();
}

void LivesDialog::OnBuyClick() {
    if (!Deeds::Buy(Refill, "out_of_lives"))
        return;
    AmountText->SetText(ToText(Player::Instance.GetDisplayLives()));
    Title->SetTerm("DIALOGS/LIVES/TITLE");
    AudioManager::Play("ui/buy");
    // Hiding the timer also stops OnUpdate from calling ShowLives until the thanks are over. The
    // endless sign is already hidden, since a refill is for sale only without unlimited lives.
    TimerUI->SetActive(false);
    LivesFullUI->SetActive(false);
    PurchaseButton->Object().SetActive(false);
    DescriptionLocalizer->Object().SetActive(false);
    AfterPurchaseUI->SetActive(true);
    thanks = After(*this, 4, [this] {
        AfterPurchaseUI->SetActive(false);
        ShowLives();
    });
}

LivesDialog& LivesDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "LivesDialog").Add<LivesDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/LIVES/TITLE", {960, 760});
    dialog.Title = UI::TitleOf(panel).Get<Localiser>();
    UI::Picture(panel, "ui/glow", {0, 140}, {420, 420});
    UI::Picture(panel, "icon/heart", {0, 140}, {230, 230});
    dialog.AmountText = UI::BrightText(panel, "", {0, 144}, {160, 110}, 96);
    dialog.AmountText->SetLook("white-red");
    dialog.Unlimited = UI::Picture(panel, "icon/infinite", {0, 144}, {150, 100}).Object();

    auto state = [&](const char* name, const char* term) -> SceneObject& {
        SceneObject& area = UI::Area(panel, name, {0, -45}, {670, 80}); // beside the button for more
        UI::Text(area, term, {0, 0}, {670, 80}, UI::Large);
        return area;
    };
    dialog.TimerUI = state("Timer", "DIALOGS/LIVES/TIME_LEFT");
    dialog.TimeLeftLocalizer = dialog.TimerUI->GetInChildren<Localiser>();
    dialog.LivesFullUI = state("Full", "DIALOGS/LIVES/FULL");
    dialog.FullText = dialog.LivesFullUI->GetInChildren<Label>();
    // ShowLives sets TIME on this holder without looking whether it exists, so it has to be added
    // here.
    dialog.FullText->Object().Add<ParameterHolder>();
    dialog.AfterPurchaseUI = state("Refilled", "DIALOGS/LIVES/REFILLED");

    UI::KitButton& info = UI::IconButton(panel, "icon/info", {392, -20}, 90);
    info.Object().Name = "Info";
    // Beside the heart, and below the title.
    auto& hint = TooltipBalloon::Build(dialog.Object(), "DIALOGS/LIVES/INFO", {540, 200});
    hint.BoundsTransform = dialog.Object().Rect();
    info.Clicked.Add(hint, [&hint, &info] { hint.Open(*info.Object().Rect()); });

    dialog.DescriptionLocalizer =
        UI::Text(panel, "DIALOGS/LIVES/PURCHASE_DESC", {0, -125}, {760, 60}).Get<Localiser>();
    SceneObject& buttons = UI::Row(panel, {0, -245}, {880, 140}, 16);
    auto share = [&](const char* term, LiveSharingDialogTypes type) {
        // The type is captured by value because the click comes long after share has returned.
        UI::GreenButton(buttons, term, {0, 0}, {280, 130}).Clicked.Add(dialog, [&dialog, type] {
            dialog.LivesSharingDialog->OpenDialog(type);
        });
    };
    share("DIALOGS/LIVES/SEND", LiveSharingDialogTypes::Send);
    // The refill and the letters button sit side by side in the row, between sending and asking,
    // but ShowLives never shows both.
    UI::KitButton& buy = UI::PriceButton(buttons, {0, 0}, {280, 130});
    buy.Object().Name = "DIALOGS/LIVES/REFILL";
    buy.Clicked.Add(dialog, &LivesDialog::OnBuyClick);
    dialog.PurchaseButton = buy;
    dialog.LettersButton = UI::OrangeButton(buttons, "DIALOGS/INBOX/TITLE", {0, 0}, {280, 130});
    dialog.LettersButton->Clicked.Add(dialog, [] { Dialogs::Open<InboxDialog>(); });
    dialog.PriceText = buy.Object().GetInChildren<Label>();
    share("DIALOGS/LIVES/ASK", LiveSharingDialogTypes::Ask);
    // Built on the canvas and not in the panel, as a dialog of its own beside this one. The share
    // buttons look it up only when clicked, so it may be made after them.
    dialog.LivesSharingDialog = LivesSharingDialog::Build(canvas);
    return dialog;
}

}
