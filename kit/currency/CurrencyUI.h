#pragma once

#include "kit/currency/Floaters.h"
#include "platform/Busy.h"
#include "player/Resource.h"

namespace ORVO {

class Label;
struct Sprite;

// The bar with the player's lives, coins and diamonds. It shows the counters' displayed values: they rise
// as the floaters land. One bar serves the whole game and slides in where a scene wants it.
class CurrencyUI : public Component {
public:
    static Ref<CurrencyUI> Instance;
    static CurrencyUI& Build(SceneObject& canvas);

    struct Counter {
        Ref<SceneObject> Bar;
        Ref<Image> Icon;
        Ref<Label> Amount;
        Ref<ParticleSystem> Burst;    // where something lands
        Ref<FloaterManager> Floaters; // to it and from it
    };
    Counter Lives, Coins, Diamonds;
    Ref<Label> LivesFullText, LivesTimerText;
    Ref<Image> UnlimitedLives, AddLivesPlus, AddLivesEnvelope, AddDiamondsPlus;
    Ref<FloaterManager> ItemFloaters;

    bool IsShowing() const { return showing; }
    // It also comes where the scene has none, for as long as somebody holds this.
    static BusyCounter::Guard Bring(const char* holder);
    void StayFor(double seconds); // for what still flies there, unless a dialog opens in its place
    void Show(bool animated, bool endOfLevel = false);
    void Hide(bool animated);
    void ShowWorldElements();

    void OnAddLivesClick();
    void OnAddCoinsClick();
    void OnAddDiamondsClick();

    Vec3 GetCurrencyPosition(CurrencyType type) const;
    // Coins, diamonds or lives of a reward fly from a point to the bar; anything else doesn't.
    void CreateFloatersToCurrency(const Resource& resource, int valuePerFloater, Vec3 from, float flyTime,
                                  int maxFloaters);
    void CreateFloatersToCurrency(CurrencyType type, int totalValue, int valuePerFloater, Vec3 from,
                                  float flyTime, int maxFloaters, const Sprite* customIcon = nullptr);
    void CreateFloatersFromCurrency(CurrencyType type, int totalValue, int valuePerFloater, Vec3 to,
                                    float flyTime, int maxFloaters);
    // In the world: an item to the play button, an upgrade to the story book.
    void CreateItemFloater(const Sprite* sprite, Vec3 from, float flyTime);
    void CreateUpgradeFloater(const Sprite* sprite, Vec3 from, float flyTime);
    void Flash(CurrencyType type);                     // something has arrived at this counter
    bool IsCounting() const { return onTheirWay > 0; } // something won is still on its way to the bar

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void ShowLives();
    void SendItem(const Sprite* sprite, Vec3 from, SceneObject& to, float flyTime,
                  void (*landed)(SceneObject& target));
    void CreateFloaters(CurrencyType type, int totalValue, int valuePerFloater, Vec3 from, Vec3 to,
                        float flyTime, int maxFloaters, bool toBar, const Sprite* customIcon);
    void OnFloaterLanded(const CurrencyFloater& floater);
    const Counter& Of(CurrencyType type) const;

    void Slide(bool animated);
    bool showing = false; // as the scene wants it
    bool inView = false;
    int onTheirWay = 0;
    BusyCounter::Guard landing;
    double landsUntil = 0;
    Vec2 diamondsBarOriginalPosition;
};

}
