/*
 * Builds the bar of lives, coins and diamonds under a canvas, with its buttons, its burst effects
 * and the pools its floaters come from. The counters start from one layout, after which the lives
 * one is rearranged around its heart. A pool keeps only the address of the recipe for its
 * floaters, so the recipes are static.
 */
#include "kit/Effects.h"
#include "kit/Kit.h"
#include "kit/audio/AudioAsset.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/widgets/FitsWindow.h"
#include "platform/Scenes.h"

namespace ORVO {

// The flying sound is the landing sound's name with a suffix: "currency/coin" lands and
// "currency/coin-fly" flies. The recipe keeps the icon as a bare pointer, so it has to be a
// literal or something else that outlives the recipe.
static Template CurrencyLook(const char* icon, const std::string& sound) {
    return {std::string("floater ") + icon, [icon, sound](SceneObject& root) {
                root.Add<UiRect>().Centre({0, 0}, {90, 90});
                auto& floater = root.Add<CurrencyFloater>();
                floater.FloaterParticle = Effects::Add(root, "trail");
                floater.FloaterImage = UI::Picture(root, icon, {0, 0}, {90, 90});
                floater.FlyAudioAsset = AudioAsset::Get(sound + "-fly");
                floater.LandAudioAsset = AudioAsset::Get(sound);
                // GetUnusedFloater switches the copy on when it hands it out.
                root.SetActive(false);
            }};
}

// Boosters, decorations: whatever is won and not counted in the bar.
static const Template& ItemLook() {
    static const Template item("floater item", [](SceneObject& root) {
        root.Add<UiRect>().Centre({0, 0}, {130, 130});
        auto& floater = root.Add<Floater>();
        SceneObject& visuals = UI::Fill(root, "Visuals");
        // Landing switches off only this part, so the root stays active to finish its sequence.
        floater.Visuals = visuals;
        floater.Image = UI::Picture(visuals, "ui/glow", {0, 0}, {130, 130});
        floater.DestroyDelay = 0.1f;
        floater.FlyAudioClip = AudioAsset::Get("currency/item-fly");
        floater.LandAudioClip = AudioAsset::Get("currency/item-land");
        root.SetActive(false);
    });
    return item;
}

// Burst and Floaters stay empty here; Build fills them in. The callers' x values are 370 apart,
// which leaves 40 between parts 330 wide.
static CurrencyUI::Counter BuildCounter(SceneObject& bar, const char* name, float x, const char* icon) {
    SceneObject& part = UI::Area(bar, name, UI::TopRight(x, 12), {330, 96});
    Label& amount = UI::Counter(part, icon, {0, 0}, 300);
    amount.Object().Rect()->Centre({12, 0}, {164, 60}); // between its picture and the plus
    return {.Bar = part, .Icon = part.FindBelow("Icon")->Get<Image>(), .Amount = amount};
}

// The amount ends 94 to the right of the part's middle (12 + 82), which leaves the rest, up to
// 165, for this button.
static Ref<Image> AddButton(CurrencyUI& currency, const Ref<SceneObject>& bar, const char* icon,
                            void (CurrencyUI::*click)()) {
    UI::KitButton& button = UI::PictureButton(*bar, icon, {128, 0}, {58, 58});
    button.Clicked.Add(currency, click);
    return button.Get<Image>();
}

CurrencyUI& CurrencyUI::Build(SceneObject& canvas) {
    SceneObject& bar = canvas.AddChild("CurrencyUI");
    bar.Add<UiRect>().Hang({0.5f, 1}, {0.5f, 1}, {0, 0}, {1290, 120});
    bar.Add<FitsWindow>().Width = 1440; // beside the settings
    auto& currency = bar.Add<CurrencyUI>();
    // The references are bound to the component's own counters, so what is set through them below
    // lands in the bar.
    Counter& lives = currency.Lives = BuildCounter(bar, "Lives", 850, "icon/heart");
    Counter& coins = currency.Coins = BuildCounter(bar, "Coins", 480, "icon/coin");
    Counter& diamonds = currency.Diamonds = BuildCounter(bar, "Diamonds", 110, "icon/diamond");

    currency.LivesFullText = UI::Text(*lives.Bar, "CURRENCY/LIVES_FULL", {30, 0}, {170, 50}, 36);
    currency.LivesTimerText = UI::Text(*lives.Bar, UI::Plain(""), {20, 0}, {150, 50}, 36);
    // The number of lives stands on the heart; beside it is the time, or that they are full.
    SceneObject& count = lives.Amount->Object();
    // This comes before Centre, whose place then counts from the heart.
    count.SetParent(&lives.Icon->Object(), false);
    count.Rect()->Centre({0, 2}, {80, 60});
    lives.Amount->SetLook("white-red");
    lives.Amount->Size = 44;
    currency.UnlimitedLives = UI::Picture(lives.Icon->Object(), "icon/infinite", {0, 0}, {60, 40});

    // Friends may have asked for some while one's own are full and there is no plus.
    lives.Bar->Add<Image>().Tint.A = 0;
    lives.Bar->Add<Button>().Clicked.Add(currency, &CurrencyUI::OnAddLivesClick);
    currency.AddLivesPlus = AddButton(currency, lives.Bar, "icon/plus", &CurrencyUI::OnAddLivesClick);
    currency.AddLivesEnvelope = AddButton(currency, lives.Bar, "icon/envelope", &CurrencyUI::OnAddLivesClick);
    AddButton(currency, coins.Bar, "icon/plus", &CurrencyUI::OnAddCoinsClick);
    currency.AddDiamondsPlus =
        AddButton(currency, diamonds.Bar, "icon/plus", &CurrencyUI::OnAddDiamondsClick);

    // Pointers, so the effect is stored in the real counters and not in copies.
    for (Counter* counter : {&lives, &coins, &diamonds})
        counter->Burst = Effects::Add(counter->Icon->Object(), "counted");
    static const Template heart = CurrencyLook("icon/heart", "currency/life"),
                          coin = CurrencyLook("icon/coin", "currency/coin"),
                          diamond = CurrencyLook("icon/diamond", "currency/diamond");
    // The pools hang beside the bar under the canvas, so floaters don't move along when it slides.
    lives.Floaters = FloaterManager::Build(canvas, "LifeFloaters", heart);
    coins.Floaters = FloaterManager::Build(canvas, "CoinFloaters", coin);
    diamonds.Floaters = FloaterManager::Build(canvas, "DiamondFloaters", diamond);
    currency.ItemFloaters = FloaterManager::Build(canvas, "ItemFloaters", ItemLook());
    return currency;
}

}
