#include "kit/Effects.h"
#include "kit/Kit.h"
#include "kit/dialogs/Overlay.h"
#include "kit/widgets/Turning.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "platform/Animator.h"
#include "platform/Label.h"
#include "social/guestbook/NewGuestBanner.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"

namespace ORVO::Match3 {

static AnimatorController LevelEndController() {
    return AnimatorController("level won")
        .Trigger("close")
        .State("Open", Clip("level won/open", 2.1f)
                           .Scale("Panel", {{0, 0}, {0.3f, 1.07f}, {0.42f, 0.98f}, {0.5f, 1}})
                           .MoveX("Person", {{0, -1500}, {0.2f, -1500}, {0.5f, -640}, {0.62f, -660}})
                           .Fade("Rays", {{0, 0}, {0.2f, 0}, {0.7f, 0.6f}})
                           .At(0.75f, "AddDiamonds")
                           .At(1, "AddCoins"))
        .State("Close", Clip("level won/close", 0.35f)
                            .Scale("Panel", {{0, 1}, {0.08f, 1.04f}, {0.3f, 0}})
                            .MoveX("Person", {{0, -660}, {0.35f, -1500}})
                            .Fade("Rays", {{0, 0.6f}, {0.35f, 0}})
                            .At(0.35f, "Continue"))
        .State("Gone", Clip("level won/gone", 1)
                           .Scale("Panel", {{0, 0}})
                           .MoveX("Person", {{0, -1500}})
                           .Fade("Rays", {{0, 0}}))
        .OnAny("close", "Close")
        .AtEnd("Close", "Gone");
}

LevelEndDialog& LevelEndDialog::Build(SceneObject& canvas) {
    ORVO::Overlay& overlay = UI::Dim(canvas);
    overlay.VisibleAlphaStrength = 0.1f; // a win is celebrated in the light
    SceneObject& object = UI::Fill(canvas, "LevelEndDialog");
    auto& dialog = object.Add<LevelEndDialog>();
    dialog.Overlay = overlay;
    UI::Rays(object, {80, 20}, 1500, Color::Hex(0xFFE9A0), -30).Object().Name = "Rays";
    dialog.Confetti = Effects::Add(object, "confetti");
    dialog.Confetti->Object().SetLocalScale(100);

    SceneObject& panel = UI::Panel(object, "LEVEL/WON/TITLE", {80, -24}, {960, 700});
    auto prize = [&](float x) -> SceneObject& {
        SceneObject& place = UI::Area(panel, "Prize", {x, 70}, {300, 260});
        UI::Picture(place, "ui/glow", {0, 20}, {340, 340});
        return place;
    };
    SceneObject &diamonds = prize(-190), &coins = prize(190);
    dialog.DiamondLeft = UI::Picture(diamonds, "item/DM", {0, 24}, {170, 170}).Object();
    dialog.DiamondLeft->SetActive(false);
    SceneObject& diamond = UI::Area(diamonds, "Diamond", {0, 24}, {170, 170});
    dialog.Diamond = diamond;
    dialog.DiamondModel = UI::Picture(diamond, "item/DM", {0, 0}, {170, 170}).Object();
    UI::BrightText(diamonds, UI::Plain("+1"), {0, -104}, {240, 90}, 72);
    dialog.CoinImage = UI::Picture(coins, "item/CN", {0, 24}, {170, 170});
    dialog.CoinsText = UI::BrightText(coins, "", {0, -104}, {280, 90}, 72);

    UI::KitButton& next = UI::GreenButton(panel, "LEVEL/WON/CONTINUE", {0, -182}, {390, 150});
    next.Clicked.Add(dialog, &LevelEndDialog::OnContinueClick);
    dialog.ContinueButton = next.Object();
    UI::KitButton& advert = UI::OrangeButton(panel, "LEVEL/WON/ADVERT", {0, -182}, {390, 150});
    advert.Clicked.Add(dialog, &LevelEndDialog::OnAdClick);
    UI::Picture(advert.Object(), "icon/film", UI::Left(26, 8), {78, 78}); // it costs a short one
    advert.Object().GetInChildren<Label>()->Object().Rect()->Centre({42, 9}, {258, 99});
    dialog.AdButton = advert.Object();
    dialog.AdMultiplierText = UI::BrightText(advert.Object(), UI::Plain("x2"), {176, 92}, {110, 80}, 56);
    dialog.AdMultiplierText->SetLook("gold");

    SceneObject& person = UI::Area(object, "Person", {-660, -480}, {100, 100});
    dialog.Character = person.Add<ORVO::Character>();
    Figures::Build(person, *dialog.Character, "nora", 1.6f);
    dialog.NewGuestBanner = ORVO::NewGuestBanner::Build(object);
    object.Add<Animator>().Use(LevelEndController());
    object.SetActive(false);
    return dialog;
}

}
