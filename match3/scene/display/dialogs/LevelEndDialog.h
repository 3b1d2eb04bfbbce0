#pragma once

#include "kit/dialogs/NavigationManager.h"
#include "platform/Busy.h"
#include "platform/SceneObject.h"

namespace ORVO {

class Character;
class Image;
class Label;
class ParticleSystem;
class NewGuestBanner;
class Overlay;

}

namespace ORVO::Match3 {

// The level is won. Everything has been booked by now: this shows what the player has got, and lets the
// counters catch up with it.
class LevelEndDialog : public Component, public INavigationHandler {
public:
    static LevelEndDialog& Build(SceneObject& canvas);

    Ref<ORVO::Overlay> Overlay;
    Ref<ORVO::Character> Character; // cheers
    Ref<SceneObject> Diamond;       // flies to its counter
    Ref<SceneObject> DiamondModel;  // turns about its upright axis
    Ref<SceneObject> DiamondLeft;   // says what "+1" stood for, when it has flown
    Ref<ParticleSystem> Confetti;
    Ref<Image> CoinImage;
    Ref<Label> CoinsText;
    Ref<SceneObject> ContinueButton, AdButton;
    Ref<Label> AdMultiplierText;
    Ref<ORVO::NewGuestBanner> NewGuestBanner;

    float CoinsStillFly() const; // seconds
    bool HasPaid = false;        // diamond and coins are on their way
    void OnContinueClick();
    void OnAdClick();         // doubles the coins
    void PayEventsAndLeave(); // the last of its steps
    void GoBack() override;

protected:
    void OnStart() override;
    void OnUpdate() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    void FitCharacter();
    void AnnounceGuest(); // if one has come
    void OfferAdvert();
    void OnAdRewarded();
    void AddDiamonds();
    void FlyCoins(int amount);
    void Continue();

    bool hasGuest = false; // who is announced
    bool continued = false;
    bool watchedAd = false;
    int coinsCounter = 0, coinsGained = 0;  // the number shown goes up to the other one
    double coinsLand = 0, advertEnded = -1; // in game time
    float turned = 0;                       // degrees, of the diamond
    BusyCounter::Guard leaving;             // the back key has nothing to close while rewards are paid
};

}
