/*
 * Shows an event as a vase that fills with three flowers, beside a bar with a mark for each level
 * and a gift where a tier ends. Build makes the parts once; Show sets them for one event and
 * leaves the look to ShowSkin and the bar with its gifts to ShowGifts. The gift buttons open the
 * balloon with the rewards that ShowGifts stored last. A completed event shows only the full vase,
 * larger and in the middle, with a text in place of bar, timer and play button.
 */
#include "events/grower/FlowerPickingDialog.h"

#include "base/Text.h"
#include "events/EventFace.h"
#include "events/EventTimer.h"
#include "kit/Kit.h"
#include "kit/rewards/RewardsBalloon.h"
#include "kit/widgets/ProgressBar.h"
#include "platform/Animator.h"
#include "platform/Tween.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO {

// Build makes the bar this wide and ShowGifts places marks and gifts by it, so both must use the
// same value.
static constexpr float BarWidth = 640;
static constexpr const char* Presents[] = {"item/present-small", "item/present-medium", "item/present-large"};

// The event's `SkinId` chooses. The first stands in for unknown ones.
struct FlowerPickingSkin {
    std::string_view Id;
    const char* Vase;
    Color Light;
    bool HasButterflies;
};
// ShowSkin falls back on the first entry, so the order matters and the table can't be empty.
static const FlowerPickingSkin FlowerPickingSkins[] = {
    {"grower_1", "event/vase", {}, false}, {"grower_2", "event/vase-2", Color::Hex(0xFFF3E2), true}};

static SceneObject& BuildButterflies(SceneObject& vase) {
    SceneObject& all = UI::Area(vase, "Butterflies", {0, 0}, {10, 10});
    for (auto [name, x, y, size] : {std::tuple("Left", -128, 6, 84), {"Right", 168, 176, 74}}) {
        Image& butterfly =
            UI::Picture(all, "avatar/butterfly", {float(x), float(y)}, {float(size), float(size)});
        butterfly.Object().Name = name;
    }
    // The keys repeat the heights given above, 6 and 176, and have to change with them. Each track
    // ends at the value it starts with, so the loop closes without a jerk.
    all.Add<Animator>().Use(AnimatorController("butterflies")
                                .State("Fly", Clip("butterflies/fly", 2.4f, true)
                                                  .MoveY("Left", {{0, 6}, {1.2f, 26}, {2.4f, 6}})
                                                  .Turn("Left", {{0, 12}, {1.2f, 4}, {2.4f, 12}})
                                                  .MoveY("Right", {{0, 176}, {1, 158}, {2.4f, 176}})
                                                  .Turn("Right", {{0, -14}, {1, -6}, {2.4f, -14}})));
    return all;
}

FlowerPickingDialog& FlowerPickingDialog::Build(SceneObject& parent) {
    auto& dialog = UI::Fill(parent, "FlowerPickingDialog").Add<FlowerPickingDialog>();
    SceneObject& panel = BuildPanel(dialog, EventFaces::Flowers, "DIALOGS/EVENTS/GROWER/TITLE", {1160, 820});

    SceneObject& vase = UI::Area(panel, "Vase", {-380, -40}, {10, 10});
    dialog.Vase = vase;
    dialog.Light = UI::Picture(vase, "ui/glow", {0, 60}, {520, 520});
    for (int i : {0, 2, 1}) { // the tallest stands behind none
        // The stem's area is the foot about which its flower turns. The angles are 26, 0 and -26
        // degrees for flowers 0, 1 and 2, which spreads them like a fan.
        SceneObject& stem = UI::Area(vase, "Stem", {0, -60}, {10, 10});
        stem.SetLocalRotation(Quat::AboutZ(float(1 - i) * 26));
        dialog.Flowers[i] = UI::Picture(stem, Format("event/flower-{0}", i + 1).c_str(),
                                        {0, i == 1 ? 190.0f : 165.0f}, {160, 240});
    }
    dialog.VaseImage = UI::Picture(vase, "event/vase", {0, -80}, {200, 300});
    dialog.Butterflies = BuildButterflies(vase);

    dialog.EventDescription = UI::Text(panel, "DIALOGS/EVENTS/GROWER/DESC", {160, 186}, {700, 96}).Object();
    dialog.EventCompleteText =
        UI::Text(panel, "DIALOGS/EVENTS/GROWER/COMPLETE", {0, -284}, {900, 90}, UI::Large).Object();
    dialog.ProgressBar = UI::Bar(panel, {150, -70}, BarWidth);
    dialog.LevelIndicators = UI::Area(dialog.ProgressBar->Object(), "Levels", {0, 0}, {10, 10});
    dialog.LevelIndicators->SetIndex(
        dialog.ProgressBar->ProgressText->Object().Index()); // behind the numbers
    for (int i = 0; i < 3; ++i) {
        Gift& gift = dialog.Gifts[i];
        SceneObject& holder = UI::Area(dialog.ProgressBar->Object(), "Gift", {0, 0}, {150, 150});
        gift.Holder = holder;
        UI::KitButton& button = UI::PictureButton(holder, Presents[i], {0, 96}, {130, 130});
        gift.Picture = button.Get<Image>();
        gift.Done = UI::Picture(button.Object(), "ui/check", {36, -34}, {70, 70}).Object();
        gift.Amount = UI::Text(holder, UI::Plain(""), {0, -62}, {90, 50}, 38);
        // Reads the rewards at the time of the tap, so it follows each new Show.
        button.Clicked.Add(dialog, [&dialog, i] {
            dialog.Balloon->Open(*dialog.Gifts[i].Picture->Object().Rect(), dialog.Gifts[i].Rewards);
        });
    }
    dialog.Balloon = RewardsBalloon::Build(panel);
    return dialog;
}

void FlowerPickingDialog::Show(const PlayerEvent& event, bool openPlayDialogOnClose) {
    const bool full = event.Completed;
    const int next = event.GetCurrentTierIndex();
    // With next at 1, flower 0 is solid, flower 1 is faint and flower 2 is hidden. A completed
    // event has all three solid.
    for (int i = 0; i < 3; ++i) {
        Flowers[i]->Object().SetActive(full || i <= next);
        Flowers[i]->SetAlpha(full || i < next ? 1 : 0.4f); // the one that is being picked
    }
    Vase->SetLocalPosition(full ? Vec3(0, 10) : Vec3(-380, -40));
    Vase->SetLocalScale(full ? 1.15f : 1);
    EventDescription->SetActive(!full);
    EventCompleteText->SetActive(full);
    ProgressBar->Object().SetActive(!full);
    Timer->Object().SetActive(!full);
    playButton->SetActive(!full);
    ShowSkin(event.LiveOpsEvent.SkinId);
    ShowGifts(event);
    // The event passed in is const, so the player's own entry is looked up by its id; there may be
    // none. With its flag cleared, ShowEventIfAvailable doesn't pick the completed event again.
    if (PlayerEvent* full = event.Completed ? Player::Instance.Match3Events.FindById(event.Id) : nullptr)
        full->ShowDialog = false; // only the game itself has asked for it
    LiveOpsEventDialog::Show(event, openPlayDialogOnClose);
}

void FlowerPickingDialog::ShowSkin(const std::string& id) {
    const FlowerPickingSkin* skin = std::find_if(std::begin(FlowerPickingSkins), std::end(FlowerPickingSkins),
                                                 [&](const FlowerPickingSkin& one) { return one.Id == id; });
    if (skin == std::end(FlowerPickingSkins))
        skin = FlowerPickingSkins;
    VaseImage->Picture = Sprites::Get(skin->Vase);
    Light->Tint = skin->Light;
    Butterflies->SetActive(skin->HasButterflies);
}

// Needs at least one tier, with the highest amount last and above zero, because that amount is the
// full length of the bar.
void FlowerPickingDialog::ShowGifts(const PlayerEvent& event) {
    const std::vector<EventRewardTier>& tiers = event.LiveOpsEvent.Tiers;
    const int levels = tiers.back().Amount;
    // Measured from the middle of the bar, 10 short of either end. With ten levels, level 1 lies
    // at -248, level 5 at 0 and level 10 at 310.
    auto place = [&](int level) { return (float(level) / float(levels) - 0.5f) * (BarWidth - 20); };
    ProgressBar->SetProgress(event.Progress, levels);
    // Walks a copy of the list, so that destroying a child can't disturb the loop.
    for (SceneObject* old : std::vector(LevelIndicators->Children()))
        old->Destroy();
    // The ends of the bar get no mark: ten levels make nine. Those at which a tier ends are
    // taller, wider and darker.
    for (int level = 1; level < levels; ++level) {
        const bool brings = std::any_of(tiers.begin(), tiers.end(),
                                        [&](const EventRewardTier& tier) { return tier.Amount == level; });
        SceneObject& mark = UI::Area(*LevelIndicators, "Level", {place(level), 0},
                                     {brings ? 6.0f : 4.0f, brings ? 38.0f : 18.0f});
        mark.Add<Image>().Tint = Color::Hex(0x4A2A14, brings ? 0.7f : 0.4f);
    }
    for (std::size_t i = 0; i < Gifts.size(); ++i) {
        Gift& gift = Gifts[i];
        // There are three gifts whatever the event has. Those without a tier are hidden and
        // skipped, which keeps the index valid; tiers beyond the third get no gift.
        gift.Holder->SetActive(i < tiers.size());
        if (i >= tiers.size())
            continue;
        gift.Holder->Rect()->SetAnchoredPosition({place(tiers[i].Amount), 0});
        gift.Amount->SetText(ToText(tiers[i].Amount));
        // With the current tier at 2, gifts 0 and 1 are ticked.
        gift.Done->SetActive(int(i) < event.GetCurrentTierIndex());
        gift.Rewards = tiers[i].Rewards;
    }
}

}
