/*
 * Shows the player's piggy bank in three places: a badge with a running counter, a dialog that
 * hands out the opening coins, and a panel played after a level. Each asks RunningBank() first and
 * stays away when it gives null. The badge trails behind the real progress: the amount last shown
 * is kept in the local save data, and OnUpdate counts up from there. The level end panel runs
 * ahead instead, adding coins the bank does not hold yet.
 */
#include "events/piggybank/PiggyBankViews.h"

#include "base/Text.h"
#include "events/piggybank/PiggyBankEventDialog.h"
#include "kit/DisplayLocks.h"
#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/GameValues.h"
#include "session/Player.h"
#include "session/ServerTime.h"

namespace ORVO {

// Gives a pointer to the player's own bank, not a copy. The answer can turn null from one frame to
// the next as server time passes the end, so callers ask again instead of keeping it.
const PiggyBankProgress* RunningBank() {
    const Player& player = Player::Instance;
    if (!player.PiggyBank || !player.PiggyBank->HasUnlocked(player.CurrentLevel) ||
        !player.PiggyBank->IsActive(BackendSession::GetServerTimeMilliseconds()))
        return nullptr;
    // After the last level nothing is added: then it is there only for who can open it.
    const bool isOfUse = CurrentTitle().HasLevel(player.CurrentLevel) ||
                         player.PiggyBank->Progress >= player.PiggyBank->Milestone1;
    return isOfUse ? &*player.PiggyBank : nullptr;
}

static const Sprite* PiggyOf(int stage) { return Sprites::Get(Format("item/piggy-{0}", stage)); }

// At stage 3 the translated word for full takes the place of the number.
static std::string AmountOf(const PiggyBankProgress& bank, int amount) {
    return bank.GetStage(amount) == 3 ? Localisation::Translate("DIALOGS/PIGGY_BANK/FULL_BADGE")
                                      : StringUtils::GetNumberString(amount);
}

// --- Beside the house ---

void PiggyBankEventBadge::ShowAmount(int amount) {
    // Counter and save data are set together, so the next ShowOrHide can go on from what was
    // really on screen. RunningBank() must not be null here; both callers have checked it.
    coinCounter = Player::GetLocalSaveData().LastSeenPiggyBankBadgeAmount = amount;
    CoinAmountText->SetText(AmountOf(*RunningBank(), amount));
}

bool PiggyBankEventBadge::ShowOrHide() {
    const PiggyBankProgress* bank = RunningBank();
    Object().SetActive(bank);
    if (!bank)
        return false;
    PiggyImage->Picture = PiggyOf(bank->GetStage(bank->Progress));
    const int lastSeen = Player::GetLocalSaveData().LastSeenPiggyBankBadgeAmount;
    // Less progress than was last seen means a different bank, so counting starts afresh. Last
    // seen 900 with 120 in the bank shows 0; last seen 100 with 160 shows 100 and leaves 60 for
    // OnUpdate to count.
    ShowAmount(bank->Progress < lastSeen ? 0 : lastSeen);
    return true;
}

void PiggyBankEventBadge::OnUpdate() {
    const PiggyBankProgress* bank = RunningBank();
    if (!bank) // bought, or over
        return Object().SetActive(false);
    TimerText->SetText(
        StringUtils::MilisecondsToTimeString(bank->EndTime - BackendSession::GetServerTimeMilliseconds(), 2));
    // What has come in is counted once the player sees it.
    constexpr float slidesIn = 0.8f;
    // The wait is set back to the full 0.8 for as long as the bars are hidden, and runs down once
    // they are there. Hiding them in the middle of a count therefore stops it, and it later
    // resumes from where it stood.
    untilCount = AreBarsHidden() ? slidesIn : untilCount - Time::Frame();
    const bool counts = untilCount <= 0 && coinCounter < bank->Progress;
    if (counts && coinCountSpeed == 0) {
        ScaleTo(PiggyImage->Object(), 1.1f, 0.3);
        // Rounded up, so that a gap of 1 still gives a speed of 1: a speed of 0 means that no
        // count is running. The speed is fixed at the start and takes at most 60 frames. A gap of
        // 130 gives 189 / 60 = 3.
        coinCountSpeed = (bank->Progress - coinCounter + 59) / 60;
    } else if (!counts && coinCountSpeed > 0) {
        ScaleTo(PiggyImage->Object(), 1, 0.3);
        coinCountSpeed = 0;
        Player::SaveLocalData(); // or a game that is killed counts it again
    }
    // The cap keeps the last step from overshooting: with a gap of 130 and a speed of 3, 43 steps
    // make 129 and the 44th adds just 1.
    ShowAmount(counts ? std::min(bank->Progress, coinCounter + coinCountSpeed) : coinCounter);
    if (counts && ++steps % 3 == 0)
        AudioManager::Play("rewards/piggy-save");
}

PiggyBankEventBadge& PiggyBankEventBadge::Build(SceneObject& bar, PiggyBankEventDialog& dialog) {
    SceneObject& object = UI::Area(bar, "PiggyBank", {0, 0}, {200, 230});
    auto& badge = object.Add<PiggyBankEventBadge>();
    UI::KitButton& button = UI::HiddenButton(object, {0, 0}, {200, 230});
    button.Clicked.Add(dialog, [&dialog] { dialog.OpenDialog(); });
    SceneObject& face = button.Object();
    badge.PiggyImage = UI::Picture(face, "item/piggy-0", {0, 40}, {150, 150});
    badge.CoinAmountText = UI::BrightText(face, UI::Plain(""), {0, -28}, {180, 50}, 40);
    SceneObject& time = UI::Area(face, "Time", UI::Bottom(0, 0), {180, 58});
    UI::Dress(time, UI::Skins::Counter).TakesHits = false;
    badge.TimerText = UI::Text(time, UI::Plain(""), {0, 2}, {150, 42}, 32);
    return badge;
}

// --- The first one ---

bool PiggyBankIntroRewardDialog::OpenDialog() {
    // Dialog::OpenDialog() comes last because it is the condition that acts: if an earlier one
    // fails, nothing has been opened. The reward has to be coins, as the dialog has just a coin
    // picture and one number to show it with.
    const Player& player = Player::Instance;
    if (!RunningBank() || !player.PiggyBank->HasIntroReward(player.CurrentLevel) ||
        player.PiggyBank->Reward.front().ID != Currency::Coins || !Dialog::OpenDialog())
        return false;
    // Players past the welcome levels are congratulated, the others welcomed. Both terms are set
    // on each opening, over the ones from Build.
    const bool isOld = player.CurrentLevel > GameValues::Instance().LastBankWelcomeLevel;
    TitleText->Object().Get<Localiser>()->SetTerm(isOld ? "DIALOGS/PIGGY_BANK/WELL_DONE_TITLE"
                                                        : "DIALOGS/PIGGY_BANK/WELCOME_TITLE");
    DescriptionText->Object().Get<Localiser>()->SetTerm(isOld ? "DIALOGS/PIGGY_BANK/WELL_DONE_DESC"
                                                              : "DIALOGS/PIGGY_BANK/WELCOME_DESC");
    CoinText->SetText(StringUtils::GetNumberString(player.PiggyBank->Reward.front().Amount));
    return true;
}

bool PiggyBankIntroRewardDialog::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    // The reward is taken on closing, and after the base class has agreed to close, so a refused
    // close pays nothing. Without a CurrencyUI it is still taken, just without coins flying from
    // the picture.
    const Resources reward = Deeds::TakePiggyBankReward();
    if (!reward.empty() && CurrencyUI::Instance)
        CurrencyUI::Instance->CreateFloatersToCurrency(reward.front(), 100, CoinImage->Position(), 0.6f, 10);
    return true;
}

PiggyBankIntroRewardDialog& PiggyBankIntroRewardDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "PiggyBankIntroRewardDialog").Add<PiggyBankIntroRewardDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/PIGGY_BANK/WELCOME_TITLE", {900, 760}, false);
    dialog.TitleText = UI::TitleOf(panel);
    UI::Picture(panel, "ui/glow", {0, 120}, {480, 480});
    UI::Picture(panel, "item/piggy-1", {-20, 130}, {300, 300});
    Image& coin = UI::Picture(panel, "item/CN", {130, 40}, {130, 130});
    dialog.CoinImage = coin.Object();
    dialog.CoinText = UI::BrightText(panel, UI::Plain(""), {130, -12}, {200, 70}, 56);
    dialog.DescriptionText = UI::Text(panel, "DIALOGS/PIGGY_BANK/WELCOME_DESC", {0, -110}, {760, 80});
    UI::GreenButton(panel, "DIALOGS/GENERIC_ERROR/BUTTON", UI::Bottom(0, 50), {340, 140})
        .Clicked.Add(dialog, [&dialog] { dialog.CloseDialog(); });
    return dialog;
}

// --- After a level ---

bool PiggyBankLevelEndDialog::OpenIfNeeded(int levelCoins) {
    const PiggyBankProgress* bank = RunningBank();
    if (!bank || Player::Instance.EditorLevel)
        return false;
    const int gained = levelCoins * bank->Multiplier;
    // The level is not booked yet, so its coins are added here by hand. With 950 saved, a
    // Milestone2 of 1000, 40 coins and a multiplier of 2, the sum of 1030 is cut to 1000.
    const int total = std::min(bank->Progress + gained, bank->Milestone2);
    const bool isSaved = bank->Progress < bank->Milestone2; // or there is no room for more
    CoinsGainedText->Object().SetActive(isSaved);
    CoinsGainedText->SetText(Format("+{0}", StringUtils::GetNumberString(gained)));
    TotalCoinsText->SetText(AmountOf(*bank, total));
    const int stage = bank->GetStage(total);
    // A bank still at stage 0 gets the stage 1 picture here. The sound further down uses the stage
    // as it is, plus one.
    PiggyImage->Picture = PiggyOf(std::max(1, stage));
    Object().SetActive(true);
    // The sequence leaves the panel shrunk and the label moved and faded, so each run puts them
    // back to where it starts.
    Object().SetLocalScale(0);
    CoinsGainedText->Object().SetLocalPosition({0, 230});
    CoinsGainedText->SetAlpha(1);
    AudioManager::Play(Format("rewards/piggy-{0}", stage + 1)); // the fuller, the higher
    // The panel pops up, the gained coins drop into the pig, it wobbles, and the panel shrinks
    // away. Finished is sent at the very end; when this method returns false it is not sent, and
    // the caller has to go on by itself. isSaved is captured by value because the steps run after
    // the method has returned.
    Sequence(*this)
        .Append(ScaleTo(Object(), 1, 0.3).With(Ease::OutBack))
        .Pause(0.3)
        .Append(MoveLocalYTo(CoinsGainedText->Object(), 60, 0.4).With(Ease::InCubic))
        .Join(FadeTo(*CoinsGainedText, 0, 0.4).With(Ease::InCubic))
        .Call([this, isSaved] {
            if (isSaved)
                AudioManager::Play("rewards/piggy-save");
            PunchScale(PiggyImage->Object(), {0.18f, -0.12f}, 0.5);
        })
        .Pause(0.45)
        .Append(ScaleTo(Object(), 0, 0.2).With(Ease::InBack))
        .Call([this] {
            Object().SetActive(false);
            Finished();
        });
    return true;
}

PiggyBankLevelEndDialog& PiggyBankLevelEndDialog::Build(SceneObject& parent) {
    SceneObject& object = UI::Area(parent, "PiggyBankLevelEnd", {0, 0}, {600, 560});
    auto& panel = object.Add<PiggyBankLevelEndDialog>();
    UI::Picture(object, "ui/glow", {0, 0}, {640, 640});
    panel.PiggyImage = UI::Picture(object, "item/piggy-1", {0, 0}, {340, 340});
    panel.CoinsGainedText = UI::BrightText(object, UI::Plain(""), {0, 230}, {400, 100}, 84);
    panel.TotalCoinsText = UI::BrightText(object, UI::Plain(""), {0, -210}, {400, 90}, UI::Huge);
    // Stays inactive until OpenIfNeeded has something to show.
    object.SetActive(false);
    return panel;
}

}
