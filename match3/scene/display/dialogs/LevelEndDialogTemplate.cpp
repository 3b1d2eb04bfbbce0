/*
 * Builds the won-level window and the animator that opens and closes it. The clips address parts
 * of the window by name and call back into LevelEndDialog by event name, so names here, in the
 * clips and in ListClipEvents have to agree. Build fills the dialog's references, ties both
 * buttons to its click methods and leaves the window switched off. The resting positions in Build
 * are those at which the opening clip ends.
 */
#include "kit/Effects.h"
#include "kit/Kit.h"
#include "kit/dialogs/Overlay.h"
#include "kit/widgets/FitsWindow.h"
#include "kit/widgets/Turning.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "platform/Animator.h"
#include "platform/Label.h"
#include "social/guestbook/NewGuestBanner.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"

namespace ORVO::Match3 {

// Open runs by itself, the "close" trigger leads to Close from any state, and Gone follows when
// that clip has ended. Close starts from the values at which Open ends (panel 1, person -660, rays
// 0.6), so a window at rest closes without a jump. Gone holds the last values of Close, which
// keeps everything out of sight. The diamond waits until 0.75 seconds, when panel and person have
// come to rest, and the coins follow at 1.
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
    SceneObject& object = FitsWindow::Fill(canvas, "LevelEndDialog", 1640);
    auto& dialog = object.Add<LevelEndDialog>();
    dialog.Overlay = overlay;
    // The clips fade the rays by this name.
    UI::Rays(object, {80, 20}, 1500, Color::Hex(0xFFE9A0), -30).Object().Name = "Rays";
    dialog.Confetti = Effects::Add(object, "confetti");
    dialog.Confetti->Object().SetLocalScale(100);

    SceneObject& panel = UI::Panel(object, "LEVEL/WON/TITLE", {80, -24}, {1000, 740});
    // Both prizes get the same place with rays and glow, told apart only by x: coins to the right
    // at 210, the diamond to the left at -210.
    auto prize = [&](float x) -> SceneObject& {
        SceneObject& place = UI::Area(panel, "Prize", {x, 86}, {340, 300});
        UI::Rays(place, {0, 34}, 360, Color::Hex(0xFFC93A, 0.45f), 8);
        UI::Picture(place, "ui/glow", {0, 34}, {440, 440});
        return place;
    };
    SceneObject &coins = prize(210), &diamonds = prize(-210); // the diamond flies past the coins
    // Same spot and size as the diamond that flies, and hidden until AddDiamonds sends that one
    // off.
    dialog.DiamondLeft = UI::Picture(diamonds, "item/DM", {0, 34}, {220, 220}).Object();
    dialog.DiamondLeft->SetActive(false);
    // Two objects for one diamond: the flight moves and shrinks the outer one, while OnUpdate sets
    // the scale of the picture within every frame. On a single object the turning would overwrite
    // the shrinking.
    SceneObject& diamond = UI::Area(diamonds, "Diamond", {0, 34}, {220, 220});
    dialog.Diamond = diamond;
    dialog.DiamondModel = UI::Picture(diamond, "item/DM", {0, 0}, {220, 220}).Object();
    UI::BrightText(diamonds, UI::Plain("+1"), {0, -112}, {240, 110}, 92);
    dialog.CoinImage = UI::Picture(coins, "item/CN", {0, 34}, {220, 220});
    dialog.CoinsText = UI::BrightText(coins, "", {0, -112}, {320, 110}, 92);

    // Starts in the middle, as does the advert's button below. OfferAdvert moves them apart by 230
    // to each side; with widths of 440 and 350 that leaves 65 between them.
    UI::KitButton& next = UI::GreenButton(panel, "LEVEL/WON/CONTINUE", {0, -216}, {440, 172});
    next.Clicked.Add(dialog, &LevelEndDialog::OnContinueClick);
    dialog.ContinueButton = next.Object();
    UI::KitButton& advert = UI::CreamButton(panel, "LEVEL/WON/ADVERT", {0, -216}, {350, 116});
    advert.Clicked.Add(dialog, &LevelEndDialog::OnAdClick);
    UI::Picture(advert.Object(), "icon/film", UI::Left(24, 6), {64, 64}); // it costs a short one
    // Shifted to the right to make room for the film picture: the label now begins 76 left of the
    // button's middle.
    advert.Object().GetInChildren<Label>()->Object().Rect()->Centre({36, 7}, {224, 76});
    dialog.AdButton = advert.Object();
    // Stands in case the advert's details name no reward; otherwise OfferAdvert writes the amount.
    dialog.AdMultiplierText = UI::BrightText(advert.Object(), UI::Plain("x2"), {150, 66}, {110, 80}, 56);
    dialog.AdMultiplierText->SetLook("gold");

    // The x is where the opening clip brings her to rest, after coming in from -1500.
    SceneObject& person = UI::Area(object, "Person", {-660, -480}, {100, 100});
    UI::Picture(person, "ui/shade", {6, -4}, {330, 100});
    dialog.Character = person.Add<ORVO::Character>();
    Figures::Build(person, *dialog.Character, "nora", 1.6f);
    dialog.NewGuestBanner = ORVO::NewGuestBanner::Build(object);
    object.Add<Animator>().Use(LevelEndController());
    object.SetActive(false);
    return dialog;
}

}
