/*
 * Sells a booster or a tool when the player asks for one that has run out. Player::NeedsItem opens
 * the window with the item's id, which then decides the way: boosters are marked as chosen for the
 * level, tools fly to their button on the board's bar. The window closes after its own purchase,
 * or when OnUpdate sees that the stock has grown by other means. The flag bought keeps those two
 * ways apart.
 */
#include "match3/scene/display/dialogs/PurchaseBoosterDialog.h"

#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "kit/dialogs/Dialogs.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "platform/Curve.h"
#include "session/Deeds.h"
#include "session/Player.h"

namespace ORVO::Match3 {

PurchaseBoosterDialog& PurchaseBoosterDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "PurchaseBoosterDialog").Add<PurchaseBoosterDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/PURCHASE_ITEM/TITLE", {900, 760});
    dialog.bundle = BundleView::Build(panel);
    dialog.bundle.Price->Object().Parent()->Get<Button>()->Clicked.Add(
        dialog, &PurchaseBoosterDialog::OnPurchaseClick);
    return dialog;
}

void PurchaseBoosterDialog::OnCreate() {
    SalesDialog::OnCreate();
    // Runs the overload with the item; the window has no use without one.
    Player::NeedsItem.Add(*this, [this](const std::string& item) { OpenDialog(item); });
}

bool PurchaseBoosterDialog::OpenDialog(const std::string& item) {
    // The contents come first, so an item without a bundle opens nothing. The fields below change
    // only when both steps succeed.
    if (!bundle.Show(item) || !SalesDialog::OpenDialog())
        return false;
    itemId = item;
    // The mark against which OnUpdate compares: with 0 owned before, any gain closes the window.
    ownedBefore = *Player::Instance.ItemAmount(item);
    bought = false;
    return true;
}

// Who had too few coins for them may have found some in the shop: then there is nothing more to buy here.
void PurchaseBoosterDialog::OnUpdate() {
    // Without the check of bought, the window's own purchase would count as such a gain and close
    // it before the wait for the flying tools is over.
    if (!Opened || bought || *Player::Instance.ItemAmount(itemId) <= ownedBefore)
        return;
    if (itemId.starts_with("booster_")) {
        // The last character gives the slot, counted from 0: "booster_2" becomes 1. This works for
        // ids with one digit.
        Player::Instance.boosterStates.at(std::size_t(itemId.back() - '1')) = true;
        if (auto* start = Dialogs::Find<StartLevelUI>())
            start->UpdateBoosterCounts();
    }
    CloseDialog();
}

void PurchaseBoosterDialog::OnPurchaseClick() {
    bool isPower = itemId.starts_with("power_");
    // During the wait before closing, bought stops a second tap from paying again. A failed
    // purchase leaves the window open and bought false.
    if (bought || !Deeds::Buy(BundleView::IdOf(itemId), isPower ? "purchase_powerup" : "purchase_booster"))
        return;
    bought = true;
    AudioManager::Play("ui/buy");
    int slot = itemId.back() - '1';
    // Only with a board on screen is there a bar to fly to; elsewhere a tool's window closes at
    // once.
    if (isPower && Match3UI::Instance) {
        FlyToBar(slot);
        After(*this, DialogCloseWaitTime, [this] { CloseDialog(); });
        return;
    }
    if (!isPower) {
        Player::Instance.boosterStates.at(std::size_t(slot)) = true;
        if (auto* start = Dialogs::Find<StartLevelUI>(); start && start->Object().IsActiveInScene())
            start->UpdateAndActivateBooster(slot);
    }
    CloseDialog();
}

// One after the other, each counted when it lands.
void PurchaseBoosterDialog::FlyToBar(int power) {
    // X first draws back by 0.06 of the way, Y shoots past the target by a tenth and settles, so
    // the copies swing in instead of going straight.
    static const Curve across = Curve::Through({{0, 0}, {0.25f, -0.06f}, {1, 1}}),
                       along = Curve::Through({{0, 0}, {0.6f, 1.1f}, {1, 1}});
    Match3UI& display = *Match3UI::Instance;
    Match3UIPowerUp& tool = *display.PowerUpsGUI->Buttons.at(std::size_t(power));
    // The landings below count up from here, one by one.
    tool.SetCounterToZero();
    SceneObject& target = tool.PowerIcon->Object();
    const Vec3 end = target.Position();
    // Ends at the size of the button's icon: a target 80 wide and a picture 160 wide give a scale
    // of 0.5.
    const float size = target.Rect()->Size().X / bundle.Icon->Object().Rect()->Size().X;
    for (int i = 0; i < 3; ++i) {
        Image& copy = UI::Picture(display.Object(), ("item/" + itemId).c_str(), {0, 0},
                                  bundle.Icon->Object().Rect()->Size());
        SceneObject& object = copy.Object();
        Canvas& above = object.Add<Canvas>();
        above.OwnOrder = true;
        // Orders 500, 499 and 498: a copy that starts earlier lies above the later ones.
        above.Order = 500 - i;
        object.SetPosition(bundle.Icon->Object().Position());
        object.SetActive(false);
        // Bound to the tool and not to this window, because the window may close while copies are
        // still in the air.
        Sequence flight(tool);
        flight.Pause(i * TimeBetweenItems).Call([&object] {
            object.SetActive(true);
            AudioManager::Play("currency/item-fly");
        });
        flight.Append(MoveXTo(object, end.X, FlyTime).With(across))
            .Join(MoveYTo(object, end.Y, FlyTime).With(along))
            .Join(ScaleTo(object, size, FlyTime));
        // The input lock lives in the callback, so it is held from now until the sequence lets go
        // of it, and the last of the three sets the player free.
        flight.Call([&object, &tool, isLast = i == 2, input = BlockInput("new tools")] {
            object.Destroy();
            AudioManager::Play("currency/item-land");
            tool.BumpAndIncreaseCounter();
            // The last landing acts like a tap on the tool, after the counter has been raised for
            // all three.
            if (isLast)
                tool.OnPowerClick();
        });
    }
}

}
