/*
 * Celebrates the player's final place and then hands over the prize. Celebrate stores place and
 * prize, dresses the dialog for a cup or a rosette, opens it and starts a timed party. A tap,
 * going back or, without a cup, the end of the party leads to GoOn, which closes the dialog and
 * has the prize unpacked. The place counts from 0 throughout, and the texts add one.
 */
#include "events/leaderboard/LeaderboardCupDialog.h"

#include "base/Text.h"
#include "kit/Effects.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsPresent.h"
#include "kit/rewards/UnpackPresentDialog.h"
#include "kit/widgets/FitsWindow.h"
#include "kit/widgets/TextEffects.h"
#include "kit/widgets/Turning.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "session/CurrentTitle.h"
#include "story/people/Character.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"

namespace ORVO {

static constexpr float Risen = 0.95f; // seconds until the cup is up

LeaderboardCupDialog& LeaderboardCupDialog::Build(SceneObject& canvas) {
    ORVO::Overlay& dim = UI::Dim(canvas);
    dim.VisibleAlphaStrength = 0.72f;
    SceneObject& object = FitsWindow::Fill(canvas, "LeaderboardCupDialog", 1500);
    auto& dialog = object.Add<LeaderboardCupDialog>();
    dialog.Overlay = dim;
    dialog.CloseWorldUI = true;
    object.Add<CanvasGroup>();
    // The clips find what they move by name, so Cup, Light, Title, Thanks and Hint below must keep
    // theirs. The cup waits at -900 for 0.3 seconds, shoots up to 60 at Risen and settles at 20,
    // the height it is built at.
    object.Add<ORVO::Animator>().Use(
        AnimatorController("cup")
            .Trigger("Open")
            .Trigger("Close")
            .State("Waiting")
            .State("Open", Clip("cup/open", 1.6f)
                               .Fade("", {{0, 0}, {0.25f, 1}})
                               .MoveY("Cup", {{0, -900}, {0.3f, -900}, {Risen, 60}, {1.15f, 20}})
                               .Scale("Light", {{0, 0}, {0.6f, 0}, {1.2f, 1.1f}, {1.5f, 1}})
                               .Scale("Title", {{0, 0}, {Risen, 0}, {1.2f, 1.15f}, {1.35f, 1}})
                               .Fade("Thanks", {{0, 0}, {Risen, 0}, {1.3f, 1}})
                               .Fade("Hint", {{0, 0}, {1.35f, 0}, {1.6f, 1}})
                               .At(0.4f, "OnDialogOpened"))
            .State("Close",
                   Clip("cup/close", 0.25f).Fade("", {{0, 1}, {0.25f, 0}}).At(0.25f, "OnDialogClosed"))
            .OnAny("Open", "Open")
            .OnAny("Close", "Close"));

    SceneObject& light = UI::Area(object, "Light", {0, 20}, {10, 10});
    dialog.Rays = UI::Rays(light, {0, 0}, 1300, Color::Hex(0xFFE7A0, 0.4f)).Object();
    UI::Picture(light, "ui/glow", {0, 0}, {900, 900});
    dialog.Cup = UI::Picture(object, "event/cup-1", {0, 20}, {500, 500});
    dialog.Cup->Object().Name = "Cup";
    dialog.PlaceText = UI::Text(dialog.Cup->Object(), UI::Plain(""), {0, 45}, {170, 130}, 110);

    auto friendAt = [&](float x, const char* figure) {
        SceneObject& person = UI::Area(object, figure, {x, -480}, {100, 100});
        UI::Picture(person, "ui/shade", {6, -4}, {320, 96});
        auto& character = person.Add<Character>();
        Figures::Build(person, character, figure, 1.4f);
        return Ref<Character>(character);
    };
    dialog.Friends = {friendAt(-540, "nora"), friendAt(540, "bruno")};
    dialog.Confetti = Effects::Add(object, "confetti");
    dialog.Confetti->Object().SetLocalScale(100);

    Label& title = UI::BrightText(object, "DIALOGS/EVENTS/LEADERBOARD/END_TITLE", {0, 380}, {1300, 150}, 120);
    title.Object().Name = "Title";
    title.SetLook("title");
    dialog.Title = title.Object().Add<ParameterHolder>();
    dialog.Thanks = // for those without a cup
        UI::BrightText(object, "DIALOGS/EVENTS/LEADERBOARD/END_DESC", {0, -220}, {900, 70}, UI::Large)
            .Object();
    dialog.Thanks->Name = "Thanks";

    dialog.Present = RewardsPresent::Large().Copy<RewardsPresent>(&object);
    dialog.SingleRewardItem = ResourceItemUI::Look().Copy<ResourceItemUI>(&object);
    // Both stay hidden here: GoOn fills one of them and the unpacking starts from it.
    for (SceneObject* prize : {&dialog.Present->Object(), &dialog.SingleRewardItem->Object()})
        prize->SetActive(false);

    UI::KitButton& anywhere = UI::HiddenButton(object, {0, 0}, {3000, 2000});
    anywhere.Object().Name = "Close";
    anywhere.Clicked.Add(dialog, &LeaderboardCupDialog::GoOn);
    UI::TapHint(object, UI::Bottom(0, 80)).Object().Name = "Hint";
    return dialog;
}

void LeaderboardCupDialog::Congratulate(Character& who, int position) {
    who.PlayFaceAnimation(Gestures::Face("happy"), 0.1f);
    // With Cups at 3, positions 0 to 2 get the cheers, and from 3 on it is the wave.
    who.PlayBodyAnimation(Gestures::Body(position < Cups ? "cheers" : "waves"), 0.1f);
}

void LeaderboardCupDialog::Celebrate(int newPosition, const Resources& newPrize) {
    // Kept for GoOn, which needs them after this call has returned.
    position = newPosition;
    prize = newPrize;
    const bool hasCup = position < Cups;
    // From here each part is set for both cases, so that nothing stays from an earlier look.
    // Position 0 takes event/cup-1, while position 5 takes the rosette with a 6 on it.
    Cup->Picture =
        hasCup ? Sprites::Get(Format("event/cup-{0}", position + 1)) : Sprites::Get("event/rosette");
    PlaceText->SetText(hasCup ? "" : ToText(position + 1));
    Cup->Object().SetLocalScale(hasCup ? 1 : 0.85f);
    Rays->SetActive(hasCup);
    Thanks->SetActive(!hasCup);
    Friends[1]->Object().SetActive(hasCup);
    Title->Set("PLACE", ToText(position + 1));
    if (!OpenDialog())
        return;
    AudioManager::Play("rewards/cup");
    party = Sequence(*this);
    // Without a cup one friend waves right away, and the dialog goes on by itself after 2.8
    // seconds.
    if (!hasCup) {
        Congratulate(*Friends[0], position);
        party.Pause(2.8).Call([this] { GoOn(); });
        return;
    }
    // The same Risen as in the clip, so that cheers and confetti start when the cup is up. The
    // dance follows at 0.95 + 1.6 = 2.55 seconds.
    party.Pause(Risen)
        .Call([this] {
            for (const auto& one : Friends)
                Congratulate(*one, position);
            Confetti->Play();
            AudioManager::Play("story/cheer");
        })
        .Pause(1.6)
        .Call([this] { // for as long as the player looks at it
            for (const auto& one : Friends)
                one->PlayBodyAnimation(Gestures::Body("dances"), 0.2f);
            Confetti->Play();
        });
}

void LeaderboardCupDialog::GoOn() {
    // Stops what the party still has to come, or its timed steps could run after a tap has already
    // gone on.
    party.Kill();
    auto* unpacking = Dialogs::Find<UnpackPresentDialog>();
    // CloseDialog is the first test, so the dialog closes even without a prize. When it refuses,
    // nothing is unpacked, which keeps a second tap from showing the prize twice.
    if (!CloseDialog() || prize.empty() || !unpacking)
        return;
    if (CurrentTitle().LeaderBoardRewards.IsWinningPosition(position)) {
        Present->Rewards = prize;
        Present->Open("", {});
        return;
    }
    // The item shows one resource, the first of the prize; the test for an empty prize above makes
    // sure that there is one.
    SingleRewardItem->SetResource(prize.front(), false);
    unpacking->OpenForResource(*SingleRewardItem, "", {});
}

}
