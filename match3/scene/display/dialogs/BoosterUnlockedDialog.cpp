/*
 * After a win, finds a tool or booster that has been unlocked, shows it in a panel and then hands
 * over to the level end dialog. OpenOrContinue makes the choice: it either fills and shows the
 * panel through Open or goes straight on to Continue. The button and GoBack lead to Continue too,
 * so the events are paid in one place. Tools past the first leave a tag with the player, which
 * decides later whether their announcement is still due.
 */
#include "match3/scene/display/dialogs/BoosterUnlockedDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "session/GameValues.h"
#include "session/Player.h"

namespace ORVO::Match3 {

namespace {

// Given with a newly announced tool, if the player has none of it.
constexpr int FreeItems = 3;

std::string UnlockedTag(int power) { return Format("power_{0}_unlocked", power + 1); }

// The first tool that is due for its announcement, which may come late; -1: none.
int FindUnlockedPower(int wonLevel) {
    const Player& player = Player::Instance;
    for (int power = 0; power < 3; ++power) {
        int unlockLevel = GameValues::Instance().PowerUnlockLevels[std::size_t(power)];
        // Power 0 is announced just after its very own level. The others can catch up while their
        // tag is missing: with unlock level 12 and a win of level 14 the tool is still found, but
        // no longer once the tag is set. An exact match doesn't ask for the tag.
        if (unlockLevel == wonLevel ||
            (power > 0 && unlockLevel < wonLevel && !player.HasSeenTutorial(UnlockedTag(power))))
            return power;
    }
    return -1;
}

}

BoosterUnlockedDialog& BoosterUnlockedDialog::Build(SceneObject& canvas) {
    SceneObject& object = UI::Fill(canvas, "BoosterUnlockedDialog");
    auto& dialog = object.Add<BoosterUnlockedDialog>();
    SceneObject& panel = UI::Panel(object, "LEVEL/UNLOCKED/TOOL", {0, 0}, {900, 760});
    dialog.TitleLocalizer = UI::TitleOf(panel).Get<Localiser>();
    UI::Picture(panel, "ui/glow", {0, 142}, {440, 440});
    dialog.BoosterIcon = UI::Picture(panel, "item/power_1", {0, 142}, {260, 260});
    dialog.BoosterName =
        UI::Text(panel, "ITEMS/power_1/NAME", {0, -26}, {700, 70}, UI::Large).Get<Localiser>();
    dialog.BoosterDescription = UI::Text(panel, "ITEMS/power_1/DESC", {0, -126}, {760, 104}).Get<Localiser>();
    UI::GreenButton(panel, "LEVEL/WON/CONTINUE", {0, -264}, {400, 150})
        .Clicked.Add(dialog, &BoosterUnlockedDialog::Continue);
    // Close can start from any state. Gone then holds the panel at scale zero, so it doesn't jump
    // back to full size after the closing clip.
    object.Add<Animator>().Use(
        AnimatorController("unlocked")
            .Trigger("Close")
            .State("Open", Clip("unlocked/open", 0.4f)
                               .Scale("Panel", {{0, 0}, {0.24f, 1.06f}, {0.4f, 1}})
                               .At(0.4f, "OnDialogOpened"))
            .State("Close",
                   Clip("unlocked/close", 0.25f).Scale("Panel", {{0, 1}, {0.07f, 1.04f}, {0.25f, 0}}))
            .State("Gone", Clip("unlocked/gone", 1).Scale("Panel", {{0, 0}}))
            .OnAny("Close", "Close")
            .AtEnd("Close", "Gone"));
    object.SetActive(false);
    return dialog;
}

void BoosterUnlockedDialog::OpenOrContinue() {
    if (Match3Game::Instance->Visit->IsTestLevel)
        return Continue();
    Player& player = Player::Instance;
    const GameValues& values = GameValues::Instance();
    // The player already stands at the next level here: with CurrentLevel 13 the won one is 12.
    int wonLevel = player.CurrentLevel - 1;
    if (int power = FindUnlockedPower(wonLevel); power >= 0) {
        std::string id = Format("power_{0}", power + 1);
        if (power > 0) {
            // The backend gives the same when it hears of the tag.
            if (int& owned = player.PowerAmount[std::size_t(power)];
                owned <= 0 && !player.HasSeenTutorial(UnlockedTag(power)))
                owned += FreeItems;
            // Has to come after the gift, because the condition above asks for the same tag. The
            // other way round nobody would get the items.
            player.AddSeenTutorial(UnlockedTag(power));
        }
        // A tool without item data isn't shown, and the search goes on with the boosters.
        if (std::optional<ItemResources> item = values.GetItemResources(id))
            return Open(*item, true);
    }
    for (int booster = 0; booster < 3; ++booster)
        if (values.BoosterUnlockLevels[std::size_t(booster)] == wonLevel)
            if (std::optional<ItemResources> item =
                    values.GetItemResources(Format("booster_{0}", booster + 1)))
                return Open(*item, false);
    Continue();
}

void BoosterUnlockedDialog::Open(const ItemResources& item, bool powerup) {
    TitleLocalizer->SetTerm(powerup ? "LEVEL/UNLOCKED/TOOL" : "LEVEL/UNLOCKED/BOOSTER");
    BoosterIcon->Picture = item.LargeDialogImage;
    BoosterName->SetTerm(item.Name);
    bool hasOwnText = powerup && Localisation::Has(item.UnlockDescription);
    BoosterDescription->SetTerm(hasOwnText ? item.UnlockDescription : item.Description);
    // The coins of the win fly where the title will be.
    auto show = [this] {
        Object().SetActive(true);
        NavigationManager::AddToStack(*this);
        AudioManager::Play("rewards/unlock");
    };
    // The wait runs on Match3UI, since this dialog's own object stays inactive until show turns it
    // on.
    if (float wait = Match3UI::Instance->LevelEndDialog->CoinsStillFly(); wait > 0)
        After(*Match3UI::Instance, wait, show);
    else
        show();
}

void BoosterUnlockedDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("OnDialogOpened", [this] { Engine::Shoot(Object().Name); });
}

void BoosterUnlockedDialog::Continue() {
    // A second tap, or going back while the panel closes, would pay the events again. The flag is
    // set by the first call and stays set.
    if (std::exchange(continued, true))
        return;
    Get<Animator>()->SetTrigger("Close");
    Match3UI::Instance->LevelEndDialog->PayEventsAndLeave();
}

}
