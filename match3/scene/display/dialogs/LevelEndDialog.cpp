/*
 * Plays the won-level window from its first cheer to the way out of the scene. OnStart sets sound,
 * confetti and figure going, and the animator's clips then call AddDiamonds and AddCoins by name.
 * Continuing only triggers the closing clip; its end calls Continue, which hands over to the
 * booster window, and PayEventsAndLeave pays the event rewards before the scene is left. The flag
 * continued closes the way to a second tap, an advert and a late guest, and the gap between
 * coinsCounter and coinsGained drives the count in OnUpdate.
 */
#include "match3/scene/display/dialogs/LevelEndDialog.h"

#include "base/Text.h"
#include "events/LiveOpsEventsBadgesPanel.h"
#include "kit/InputLocks.h"
#include "kit/audio/AudioAsset.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/Overlay.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/BoosterUnlockedDialog.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "session/BackendSession.h"
#include "session/Deeds.h"
#include "session/Match3GameData.h"
#include "session/Player.h"
#include "session/services/AdsManager.h"
#include "social/guestbook/NewGuestBanner.h"
#include "story/people/Gestures.h"

#include <cmath>

namespace ORVO::Match3 {

namespace {

constexpr float ButtonsApart = 230; // of the two, from the middle
constexpr float Smaller = 0.78f;

LiveOpsEventsBadgesPanel& Badges() { return *Match3UI::Instance->LiveOpsEventsBadgesPanel; }

}

// Both coin numbers start equal, so OnUpdate has nothing to count until OnAdRewarded raises
// coinsGained.
void LevelEndDialog::OnStart() {
    NavigationManager::AddToStack(*this);
    FitCharacter();
    WindowReshaped().Add(*this, &LevelEndDialog::FitCharacter);
    Overlay->Show();
    Confetti->Play();
    AudioManager::Play("level/win");
    AudioManager::Play("level/open-1");
    AudioManager::Play("level/open-2");
    coinsCounter = coinsGained = Match3GameData::Stats->Coins.GetRealValue();
    CoinsText->SetText(Format("+{0}", coinsCounter));
    Sequence(*this)
        .Pause(0.2)
        .Call([this] {
            Character->PlayFaceAnimation(Gestures::Face("happy"), 0.1f);
            Character->PlayBodyAnimation(Gestures::Body("cheers"), 0.1f);
            After(*Character, 1.7, [this] { Character->PlayBodyAnimation(Gestures::Body("beams"), 0.3f); });
        })
        .Pause(0.5)
        .Call([] {
            // Comes 0.7 seconds in, after both pauses, so that the badges move once the cheer has
            // begun.
            Badges().EventRewardTiers = Match3Game::Instance->Visit->EventRewardTiers;
            Badges().PlayProgressAnimation();
        });
    OfferAdvert();
    // Covers guests who come while the window stands; the direct call below covers one who is
    // there already.
    Player::GuestBookChanged.Add(*this, [this](int) { AnnounceGuest(); });
    AnnounceGuest(); // who has come while the piggy bank was fed
}

void LevelEndDialog::AnnounceGuest() {
    // One announcement per window: hasGuest stays true, and after continuing no card may come in
    // any more.
    if (hasGuest || continued || !Player::Instance.GuestBook.NewGuest() ||
        Match3Game::Instance->Visit->IsTestLevel || BackendSession::GetFeatureToggle("UseOldGuestbook"))
        return;
    NewGuestBanner->Show();
    hasGuest = true; // she stands below its card
    ScaleTo(Character->Object(), Smaller, 0.3);
}

// In a narrow window, where the panel keeps its place, she is smaller.
void LevelEndDialog::FitCharacter() {
    // Asks hasGuest as well, so a reshaped window does not make her large again below the card. At
    // 4:3 the aspect is 1.33, less than 1.78, and she gets 0.78 even without a guest.
    Character->Object().SetLocalScale(hasGuest || Camera::Main()->Aspect() < 16.0f / 9 ? Smaller : 1);
}

void LevelEndDialog::OnUpdate() {
    // 100 degrees a second, a full turn in 3.6 seconds. The width swings between 1 at 0 degrees
    // and 0.5 at 180.
    turned += 100 * Time::Frame();
    DiamondModel->SetLocalScale(
        {0.75f + 0.25f * std::cos(turned * Pi / 180), 1, 1}); // never seen from its edge
    if (coinsCounter >= coinsGained)
        return;
    // One coin a frame: with 40 won and doubled, the text runs from +40 to +80 in 40 frames.
    CoinsText->SetText(Format("+{0}", ++coinsCounter));
    // True in a single frame of the count, since the check above returns from then on. The text
    // goes back from the size OnAdRewarded gave it.
    if (coinsCounter == coinsGained) {
        ScaleTo(CoinsText->Object(), 1, 0.25).With(Ease::OutCubic);
        AudioManager::Play("level/advert");
    }
}

// --- The advert ---

void LevelEndDialog::OfferAdvert() {
    bool offers = !Match3Game::Instance->Visit->IsTestLevel && AdsManager::Instance &&
                  AdsManager::Instance->CanShowRewardedAd(AdPlacement::LevelWon);
    // Without an offer the method ends here, and the continue button keeps the middle, where Build
    // put it.
    AdButton->SetActive(offers);
    if (!offers)
        return;
    auto moveTo = [](SceneObject& button, float x) {
        button.SetLocalPosition({x, button.LocalPosition().Y});
    };
    // Both buttons were built at x 0, one over the other, and must part before both can be seen:
    // to -230 and 230.
    moveTo(*ContinueButton, -ButtonsApart);
    moveTo(*AdButton, ButtonsApart);
    const AdPlacementDetails* details = AdsManager::Instance->GetAdPlacementDetails(AdPlacement::LevelWon);
    // Without details or rewards the label keeps the "x2" it was built with.
    if (details && !details->Rewards.empty())
        AdMultiplierText->SetText(Format("x{0}", details->Rewards.front().Amount));
}

void LevelEndDialog::OnAdClick() {
    // Only a rewarded advert sets watchedAd, so one that was broken off can be started again.
    if (continued || watchedAd)
        return;
    // The coins are the player's even when this dialog has gone by then.
    AdsManager::Instance->ShowRewardedAd(
        AdPlacement::LevelWon, [self = Ref<LevelEndDialog>(this), coins = coinsGained](bool rewarded) {
            // Noted with or without a reward, because the tap that OnContinueClick has to ignore
            // can follow either.
            if (self)
                self->advertEnded = Time::Game();
            if (!rewarded)
                return;
            Deeds::TakeAdvertCoins(coins, bool(self));
            if (self)
                self->OnAdRewarded();
        });
}

void LevelEndDialog::OnAdRewarded() {
    watchedAd = true;
    // Must come before the doubling: only the added coins fly. With 40 won, 40 more fly and the
    // total becomes 80.
    FlyCoins(coinsGained);
    // From here coinsCounter lags behind, which sets the count in OnUpdate going.
    coinsGained *= 2;
    Sequence(*this)
        .Append(ScaleTo(CoinsText->Object(), 1.2f, 0.25).With(Ease::InCubic))
        .Join(MoveLocalXTo(*ContinueButton, 0, 0.3))
        .Join(ScaleTo(*AdButton, 0, 0.3))
        .Call([this] { AdButton->SetActive(false); });
}

// --- What was won flies to its counters ---

void LevelEndDialog::AddDiamonds() {
    CurrencyUI* bar = CurrencyUI::Instance.Get();
    if (!bar)
        return;
    // Shown as the other one takes off, from the same spot, so the prize's place does not look
    // empty.
    DiamondLeft->SetActive(true);
    // The tweens move local coordinates, so the counter's place is first brought into those of the
    // diamond's parent. Opposite easings for X and Y bend the path: sideways first, then towards
    // the counter's height.
    Vec3 target = Diamond->Parent()->WorldToLocal(bar->GetCurrencyPosition(CurrencyType::Diamond));
    Sequence(*this)
        .Append(MoveLocalXTo(*Diamond, target.X, 0.7).With(Ease::OutCubic))
        .Join(MoveLocalYTo(*Diamond, target.Y, 0.7).With(Ease::InCubic))
        .Join(ScaleTo(*Diamond, 0.45f, 0.7).With(Ease::OutCubic))
        .Call([this] {
            Diamond->SetActive(false);
            Player::Instance.Diamonds.AddDisplay(1);
            // Asked for again, as the bar may have gone during the 0.7 seconds of flight.
            if (CurrencyUI::Instance)
                CurrencyUI::Instance->Flash(CurrencyType::Diamond);
            AudioManager::Play("currency/diamond");
        });
}

// Zero before the first flight, as coinsLand starts at 0, and zero again once the coins have
// landed.
float LevelEndDialog::CoinsStillFly() const { return std::max(0.0f, float(coinsLand - Time::Game())); }

void LevelEndDialog::FlyCoins(int amount) {
    // A later call, for the advert's coins, moves the landing time on, so CoinsStillFly covers the
    // newest flight.
    coinsLand = Time::Game() + 1.4;
    AudioManager::Play("currency/coins");
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->CreateFloatersToCurrency(CurrencyType::Coin, amount, 1,
                                                       CoinImage->Object().Position(), 1, 5);
}

// --- On to the world ---

void LevelEndDialog::GoBack() { OnContinueClick(); }

void LevelEndDialog::OnContinueClick() {
    // advertEnded starts at -1, so without an advert this lets the first tap through. After one
    // that ended at 50.0, taps before 51.0 are dropped.
    if (Time::Game() < advertEnded + 1)
        return; // a hasty tap, meant for the advert
    // Sets the flag and returns its old value in one step, so a second tap or the back key cannot
    // trigger the closing twice.
    if (std::exchange(continued, true))
        return;
    HasPaid = true; // whoever is in a hurry sees the rest on the counters
    Badges().SetInteractive(false);
    Get<Animator>()->SetTrigger("close");
    NewGuestBanner->Hide();
}

// What is new is introduced before it comes out of an event's present.
void LevelEndDialog::Continue() { Match3UI::Instance->BoosterUnlockDialog->OpenOrContinue(); }

void LevelEndDialog::PayEventsAndLeave() {
    if (Dialogs::AnyOpen()) { // a quick finger was in the shop before this one had gone
        // Tries again every tenth of a second until no dialog is open; nothing has been locked or
        // paid yet.
        After(*this, 0.1, [this] { PayEventsAndLeave(); });
        return;
    }
    // Held in a member, because the lock has to last beyond this call, until the reward animation
    // reports its end.
    leaving = BlockBackKey("level's end");
    Badges().EventRewardTiers = Match3Game::Instance->Visit->EventRewardTiers; // whoever was in a hurry
    Badges().PlayRewardAnimation([this] {
        leaving.Release();
        if (AudioManager::Instance && Player::Instance.EditorLevel) // the house brings its music itself
            AudioManager::Instance->PlayThemeMusic(1);
        Match3Game::Instance->Visit->LeaveScene();
    });
}

// The names must match the events in the clips of LevelEndController. AddCoins is the regular
// place where HasPaid becomes true; a hurried OnContinueClick sets it earlier.
void LevelEndDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("AddDiamonds", [this] { AddDiamonds(); });
    events.Knows("AddCoins", [this] {
        FlyCoins(coinsGained);
        HasPaid = true;
        Engine::Shoot(Object().Name);
    });
    events.Needs("Continue", [this] { Continue(); });
}

}
