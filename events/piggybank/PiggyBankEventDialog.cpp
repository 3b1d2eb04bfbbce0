/*
 * Shows the coins saved in the piggy bank, sells them and pays them out. OpenDialog starts the
 * count where the player last saw it; OnDialogOpened widens the bar, and OnUpdate reads the count
 * back from its width and passes it to SetCoinAmount, so bar, number, pig and button stay
 * together. A purchase swaps ProgressScreen for PurchasedScreen, where a tap sends the coins off
 * and then closes the dialog. The flag animateCoins says whether the bar still leads the count,
 * and purchaseAmount holds coins paid for but not yet sent flying.
 */
#include "events/piggybank/PiggyBankEventDialog.h"

#include "base/Text.h"
#include "events/EventFace.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/tutorials/GameTutorials.h"
#include "kit/widgets/TextEffects.h"
#include "kit/widgets/Turning.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "player/calls/ShopCalls.h"
#include "session/BackendQueue.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "session/services/PurchaseManager.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

// The meter up to the first milestone, and from there on.
static constexpr float FirstWidth = 397, SecondWidth = 328;

static std::optional<PiggyBankProgress>& Bank() { return Player::Instance.PiggyBank; }

// Two straight pieces meet at the first milestone, so both milestones keep their place on the bar
// whatever their amounts. With milestones of 1000 and 3000, 500 coins give 198.5, 2000 give 397 +
// 164 = 561, and 3000 give 725. Needs 0 < Milestone1 < Milestone2, since it divides by both gaps.
float PiggyBankEventDialog::GetBarWidth(const PiggyBankProgress& bank, int amount) {
    if (amount <= bank.Milestone1)
        return float(amount) / float(bank.Milestone1) * FirstWidth;
    return FirstWidth +
           float(amount - bank.Milestone1) / float(bank.Milestone2 - bank.Milestone1) * SecondWidth;
}

// The way back from GetBarWidth, so the two must change together. With milestones of 1000 and
// 3000, a width of 561 gives 1000 + 164 * 2000 / 328 = 2000 coins.
int PiggyBankEventDialog::GetCoinAmount(const PiggyBankProgress& bank, float width) {
    if (width <= FirstWidth)
        return int(std::lround(width * float(bank.Milestone1) / FirstWidth));
    return bank.Milestone1 +
           int(std::lround((width - FirstWidth) * float(bank.Milestone2 - bank.Milestone1) / SecondWidth));
}

bool PiggyBankEventDialog::OpenDialog() {
    if (!Bank() || !SalesDialog::OpenDialog())
        return false;
    BackendQueue::Report(Calls::DialogImpression{"piggy_bank"});
    const PiggyBankProgress& bank = *Bank();
    ProgressScreen->SetActive(true);
    ShowHelp(false);
    PurchasedScreen->SetActive(false);
    animateCoins = false;
    purchaseAmount = 0;
    int& lastSeen = Player::GetLocalSaveData().LastSeenPiggyBankDialogAmount;
    // With fewer coins than were seen last, the count starts from 0. With 1200 seen and 1500 saved
    // it runs from 1200 to 1500; with only 300 saved, from 0 to 300.
    coinCounter = bank.Progress < lastSeen ? 0 : lastSeen;
    // Kept at once, so an opening that is cut short does not count the same coins again.
    lastSeen = bank.Progress;
    // Set before SetCoinAmount, which then finds no change of stage and plays no milestone sound.
    // It also leaves the description alone, hence the call of Describe at the end.
    displayStage = bank.GetStage(coinCounter);
    AudioManager::Play(Format("rewards/piggy-{0}", displayStage + 1));
    UnlockCoinAmountText->SetText(StringUtils::GetNumberString(bank.Milestone1));
    FullCoinAmountText->SetText(StringUtils::GetNumberString(bank.Milestone2));
    PurchasePrice->SetText(PurchaseManager::Instance ? PurchaseManager::Instance->GetPrice(bank.ItemId)
                                                     : "-");
    ProgressBarFill->SetWidth(GetBarWidth(bank, coinCounter));
    // Judged by where the count starts: a bank that fills up during the animation keeps its bar
    // until the next opening.
    const bool isFull = displayStage == 3; // its coins take the bar's place
    ProgressBar->SetActive(!isFull);
    SceneObject& amount = *CoinAmountText->Object().Parent();
    amount.Rect()->SetAnchoredPosition({0, isFull ? 90.0f : 174.0f});
    amount.SetLocalScale(isFull ? 1.6f : 1);
    SetCoinAmount(bank, coinCounter);
    HelpParameters->Set("PG_MULTIPLIER", ToText(bank.Multiplier));
    HelpParameters->Set("PG_FIRST_MILESTONE", UnlockCoinAmountText->Text());
    Describe();
    return true;
}

void PiggyBankEventDialog::ShowHelp(bool shown) {
    InfoScreen->SetActive(shown);
    SavedScreen->SetActive(!shown);
}

void PiggyBankEventDialog::Describe() {
    DescriptionParameters->Set("PG_FIRST_MILESTONE", UnlockCoinAmountText->Text());
    Description->SetTerm(displayStage < 2    ? "DIALOGS/PIGGY_BANK/LOCKED"
                         : displayStage == 2 ? "DIALOGS/PIGGY_BANK/UNLOCKED"
                                             : "DIALOGS/PIGGY_BANK/FULL");
}

void PiggyBankEventDialog::SetCoinAmount(const PiggyBankProgress& bank, int amount) {
    const int stage = bank.GetStage(amount);
    CoinAmountText->SetText(StringUtils::GetNumberString(amount));
    PiggyAnimator->SetInt("Stage", stage);
    PurchaseButton->Interactable = stage >= 2;
    // Must come before the exchange below, which overwrites the old stage that this compares with.
    if (stage != displayStage && stage >= 2)
        AudioManager::Play(stage == 3 ? "rewards/piggy-milestone-2" : "rewards/piggy-milestone");
    if (std::exchange(displayStage, stage) != stage)
        Describe(); // not before the counter is there
}

void PiggyBankEventDialog::OnDialogOpened() {
    if (!Bank() || coinCounter >= Bank()->Progress)
        return;
    const int target = Bank()->Progress;
    animateCoins = true;
    // 1500 coins a second, but no less than half a second and no more than two: 300 coins take
    // 0.5, 2400 take 1.6, 6000 take 2.
    const float seconds = std::clamp(float(target - coinCounter) / 1500, 0.5f, 2.0f);
    SizeTo(*ProgressBarFill, {GetBarWidth(*Bank(), target), ProgressBarFill->Size().Y}, seconds)
        .Then(*this, [this, target] {
            if (!std::exchange(animateCoins, false) || !Bank())
                return;
            coinCounter = target;
            SetCoinAmount(*Bank(), target);
        });
}

void PiggyBankEventDialog::OnUpdate() {
    if (GameTutorials::Instance && GameTutorials::Instance->IsShowingTutorial())
        CloseDialog();
    // What is being paid for is still paid out.
    const bool isOver = Bank() && !Bank()->IsActive(BackendSession::GetServerTimeMilliseconds());
    if (Opened && isOver && ProgressScreen->IsActive() && !PurchaseManager::Instance->IsPurchasing())
        CloseDialog();
    if (!animateCoins || !Bank())
        return;
    // The bar is what moves; the number follows its width, and the limit keeps rounding from
    // showing more than is saved.
    coinCounter = std::min(GetCoinAmount(*Bank(), ProgressBarFill->Size().X), Bank()->Progress);
    SetCoinAmount(*Bank(), coinCounter);
}

// --- It is bought ---

void PiggyBankEventDialog::OnPurchaseClick() {
    if (!Bank() || !PurchaseManager::Instance || PurchaseManager::Instance->IsPurchasing())
        return;
    Deeds::ShowPiggyBank();
    // The amount is taken at the tap, because the bank may have changed or gone by the time of the
    // answer. purchaseAmount is set before OnPurchaseCompleted, which shows it.
    PurchaseManager::Instance->InitiatePurchase(Bank()->ItemId, "piggy_bank", *this,
                                                [this, amount = Bank()->Progress](bool success) {
                                                    purchaseAmount = success ? amount : 0;
                                                    OnPurchaseCompleted(success);
                                                });
}

void PiggyBankEventDialog::OnPurchaseCompleted(bool success) {
    if (!success)
        return;
    // No coins will fly from here then, so the display is brought up to date at once. Clearing the
    // amount keeps CloseDialog from doing it a second time.
    if (!Opened || !Bank()) {
        purchaseAmount = 0;
        return Player::Instance.SyncDisplayValues();
    }
    // Stops OnUpdate and the end of the tween from changing the count behind the payout.
    animateCoins = false;
    ProgressScreen->SetActive(false);
    PurchasedScreen->SetActive(true);
    // The fade in OnRewardTap leaves it at 0.
    PurchasedScreen->Get<CanvasGroup>()->Alpha = 1;
    PurchasedScreenRewardAmountText->SetText(StringUtils::GetNumberString(purchaseAmount));
    PunchScale(*PurchaseScreenCoin, {0.25f, 0.25f}, 0.6);
    AudioManager::Play("rewards/piggy-paid");
}

void PiggyBankEventDialog::OnRewardTap() {
    // Takes the amount away, so a second tap finds 0 and does nothing, and CloseDialog does not
    // count these coins as left behind.
    const int amount = std::exchange(purchaseAmount, 0);
    if (amount == 0)
        return;
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->CreateFloatersToCurrency(CurrencyType::Coin, amount, 300,
                                                       PurchaseScreenCoin->Position(), 0.8f, 8);
    Sequence(*this)
        .Pause(0.5)
        .Append(FadeTo(*PurchasedScreen->Get<CanvasGroup>(), 0, 0.6))
        .Pause(0.6)
        .Call([this] { CloseDialog(); });
}

bool PiggyBankEventDialog::CloseDialog() {
    if (!SalesDialog::CloseDialog())
        return false;
    if (!PurchasedScreen->IsActive())
        Deeds::ShowPiggyBank();               // whoever is interrupted before finds it again
    if (std::exchange(purchaseAmount, 0) > 0) // nothing will fly any more
        Player::Instance.SyncDisplayValues();
    return true;
}

// --- How it is built ---

// It stands on the frame, among coins.
static void BuildPiggy(PiggyBankEventDialog& dialog, SceneObject& head) {
    SceneObject& piggy = UI::Area(head, "Piggy", {0, 33}, {340, 340});
    UI::Picture(piggy, "item/piggy-0", {0, 0}, {290, 290});
    piggy.Children().back()->Name = "Pig";
    AnimatorController stages = AnimatorController("piggy").Int("Stage");
    constexpr const char* names[] = {"Empty", "Some", "Enough", "Full"};
    constexpr const char* pictures[] = {"item/piggy-0", "item/piggy-1", "item/piggy-2", "item/piggy-3"};
    for (int i = 0; i < 4; ++i) { // the fuller, the livelier
        // From empty to full the jump is 0, 8, 16 and 24, and the turn 0, 2, 4 and 6.
        const float jump = 8 * float(i), turn = 2 * float(i);
        stages.State(
            names[i],
            Clip(Format("piggy/{0}", i), 2.4f, true)
                .Picture("Pig", {{0, pictures[i]}})
                .Scale("Pig", {{0, 1.12f}, {0.2f, 0.97f}, {0.35f, 1}, {2.2f, 1}, {2.4f, 1.12f}})
                .MoveY("Pig", {{0, 0}, {1.5f, 0}, {1.65f, jump}, {1.8f, 0}, {2.4f, 0}})
                .Turn("Pig", {{0, 0}, {1.5f, 0}, {1.6f, turn}, {1.75f, -turn}, {1.9f, 0}, {2.4f, 0}}));
    }
    // Every state leads to every other, twelve ways in all, because the count can leap over a
    // stage in one frame or start at 0 again.
    for (int from = 0; from < 4; ++from)
        for (int to = 0; to < 4; ++to)
            if (from != to)
                stages.When(names[from], {"Stage", AnimatorController::Test::Equals, float(to)}, names[to]);
    dialog.PiggyAnimator = piggy.Add<Animator>();
    dialog.PiggyAnimator->Use(stages);
}

static void BuildMeter(PiggyBankEventDialog& dialog, SceneObject& panel) {
    constexpr float width = FirstWidth + SecondWidth, height = 60;
    SceneObject& bar = UI::Area(panel, "Meter", {0, 88}, {width + 20, height});
    dialog.ProgressBar = bar;
    UI::Dress(bar, UI::Skins::Bar).TakesHits = false;
    // Hangs from the bar's left edge, 10 in, so a greater width grows to the right; the bar is 20
    // wider than the meter to leave the same margin at the end.
    UiRect& fill = bar.AddChild<UiRect>("Fill").Hang({0, 0.5f}, {0, 0.5f}, {10, 0}, {0, height});
    fill.Object().Add<RectMask>();
    UI::Dress(fill.Object(), UI::Skins::BarFill).TakesHits = false;
    dialog.ProgressBarFill = fill;
    auto milestone = [&](float x, const char* icon) {
        // x counts from the left end of the meter, but pictures are placed from the middle: 397 -
        // 362.5 = 34.5 for the lock.
        UI::Picture(bar, icon, {x - width / 2, 0}, {84, 84});
        return Ref<Label>(UI::Text(bar, UI::Plain(""), {x - width / 2, -58}, {170, 44}, 34));
    };
    dialog.UnlockCoinAmountText = milestone(FirstWidth, "icon/lock");
    dialog.FullCoinAmountText = milestone(width, "item/CN");
}

static void BuildHelp(PiggyBankEventDialog& dialog, SceneObject& panel) {
    SceneObject& help = UI::Area(panel, "Help", {0, -40}, {1000, 520});
    Label& text = UI::Text(help, "DIALOGS/PIGGY_BANK/HELP", {0, 0}, {760, 300}, UI::Large);
    dialog.HelpParameters = text.Object().Add<ParameterHolder>();
    UI::HiddenButton(help, {0, 0}, {1000, 520}).Clicked.Add(dialog, [&dialog] { dialog.ShowHelp(false); });
    dialog.InfoScreen = help;
    help.SetActive(false);
}

static void BuildPayOut(PiggyBankEventDialog& dialog) {
    // Hung on the dialog and not on the panel, because the panel is the ProgressScreen that a
    // purchase hides.
    SceneObject& screen = UI::Fill(dialog.Object(), "PayOut");
    screen.Add<CanvasGroup>();
    UI::Rays(screen, {0, 0}, 1500, Color::Hex(0xFFE7A0, 0.3f));
    Image& coins = UI::Picture(screen, "item/orvo.coins_4", {0, 50}, {420, 420});
    dialog.PurchaseScreenCoin = coins.Object();
    dialog.PurchasedScreenRewardAmountText =
        UI::BrightText(screen, UI::Plain(""), {0, -210}, {600, 130}, 110);
    UI::TapHint(screen, UI::Bottom(0, 70));
    UI::HiddenButton(screen, {0, 0}, {3000, 2000}).Clicked.Add(dialog, &PiggyBankEventDialog::OnRewardTap);
    dialog.PurchasedScreen = screen;
    screen.SetActive(false);
}

PiggyBankEventDialog& PiggyBankEventDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "PiggyBankEventDialog").Add<PiggyBankEventDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/PIGGY_BANK/TITLE", {1080, 660});
    dialog.ProgressScreen = panel;
    BuildPiggy(dialog, EventFaces::PiggyBank.PutOn(panel));
    panel.Rect()->SetAnchoredPosition({0, -174}); // the coins stand above it
    SceneObject& page = UI::Fill(panel, "Saved");
    dialog.SavedScreen = page;
    SceneObject& amount = UI::Area(page, "Amount", {0, 174}, {10, 10});
    UI::Picture(amount, "icon/coin", {-110, 0}, {70, 70});
    dialog.CoinAmountText = UI::Text(amount, UI::Plain(""), {30, 0}, {210, 70}, UI::Large);
    BuildMeter(dialog, page);
    Label& text = UI::Text(page, "DIALOGS/PIGGY_BANK/LOCKED", {0, -54}, {860, 60});
    dialog.Description = text.Object().Get<Localiser>();
    dialog.DescriptionParameters = text.Object().Add<ParameterHolder>();
    UI::KitButton& buy = UI::OrangeButton(page, UI::Plain("-"), UI::Bottom(0, 86), {375, 130});
    buy.Clicked.Add(dialog, &PiggyBankEventDialog::OnPurchaseClick);
    dialog.PurchaseButton = buy;
    // OpenDialog writes the price into the button's own label, found here as the first among its
    // children.
    dialog.PurchasePrice = buy.Object().GetAllInChildren<Label>().at(0);
    UI::Text(page, "SHOP/TEST_STORE", UI::Bottom(0, 38), {800, 36}, 28).SetAlpha(0.7f);
    // Beside the page and not in it, since ShowHelp hides the page while the help is shown.
    BuildHelp(dialog, panel);
    UI::IconButton(panel, "icon/info", UI::TopLeft(44, 110), 96).Clicked.Add(dialog, [&dialog] {
        dialog.ShowHelp(!dialog.InfoScreen->IsActive());
    });
    BuildPayOut(dialog);
    return dialog;
}

}
