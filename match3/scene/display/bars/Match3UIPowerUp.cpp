/*
 * Runs one tool button: its look for the level, its count, and the click that takes the tool up or
 * puts it back. Which tool is selected or free is kept in the game's Tools, and the amounts in
 * Player, so OnUpdate compares both with the last known state each frame and redraws on a change.
 * SetSkin decides whether the tool is locked, and the count and the hint depend on that. When new
 * tools arrive, the number on the label itself serves as the running count until it has caught up
 * with what is owned.
 */
#include "match3/scene/display/bars/Match3UIPowerUp.h"

#include "base/Text.h"
#include "kit/Effects.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Tools.h"
#include "platform/Animator.h"
#include "platform/Localisation.h"
#include "session/GameValues.h"
#include "session/Player.h"

namespace ORVO::Match3 {

namespace {

// Selected it beats; as a hint it also jumps up and down.
AnimatorController ButtonController() {
    using Test = AnimatorController::Test;
    // Selection goes before the hint: Rest leads to Hint only while Attract is off, and Attract
    // takes over from Hint at once. The hint's movement is done after 0.55 of its 1.4 seconds, the
    // remainder is a pause. The clips find their target by the name "Icon", which Build gives to
    // the picture.
    return AnimatorController("tool button")
        .Bool("Hint")
        .Bool("Attract")
        .State("Rest")
        .State("Attract",
               Clip("tool button/attract", 0.9f, true).Scale("Icon", {{0, 1}, {0.45f, 1.12f}, {0.9f, 1}}))
        .State("Hint",
               Clip("tool button/hint", 1.4f, true)
                   .Turn("Icon", {{0, 0}, {0.1f, 14}, {0.25f, -14}, {0.4f, 10}, {0.55f, 0}, {1.4f, 0}})
                   .Scale("Icon", {{0, 1}, {0.25f, 1.2f}, {0.55f, 1}, {1.4f, 1}}))
        .When("Rest", {"Attract"}, "Attract")
        .When("Attract", {"Attract", Test::IsNot}, "Rest")
        .Way({"Rest", "Hint", {{"Hint"}, {"Attract", Test::IsNot}}})
        .When("Hint", {"Hint", Test::IsNot}, "Rest")
        .When("Hint", {"Attract"}, "Attract");
}

// It can be used in the levels after this one.
int UnlockLevel(int tool) { return GameValues::Instance().PowerUnlockLevels.at(std::size_t(tool)); }

}

// At level 20 this holds for 29 but not for 30. It also holds for levels already passed, so
// SetSkin checks separately whether the tool is still to come.
bool OpensSoon(int unlockLevel) { return unlockLevel < Player::Instance.CurrentLevel + 10; }

Match3UIPowerUp& Match3UIPowerUp::Build(SceneObject& bar, UI::Place place, int id) {
    UI::KitButton& face = UI::PictureButton(bar, "hud/tool", place);
    // A locked tool gets its grey look from SetSkin, and OnPowerClick plays its own sounds, so the
    // button's own are switched off.
    face.GreysOut = false;
    face.Sound = "";
    SceneObject& object = face.Object();
    object.Name = Format("Power_{0}", id + 1);
    auto& tool = object.Add<Match3UIPowerUp>();
    tool.PowerId = id;
    tool.Button = face;
    tool.Frame = object.Get<Image>();
    face.Clicked.Add(tool, &Match3UIPowerUp::OnPowerClick);
    auto picture = [&](const std::string& sprite, Vec2 at, Vec2 size = {}) -> Image& {
        Image& image = UI::Picture(object, sprite.c_str(), at, size);
        return image;
    };
    tool.SelectedFrame = picture("hud/tool-selected", {0, 0}).Object();
    tool.PowerIcon = picture(Format("item/power_{0}", id + 1), {0, 4}, {112, 112});
    tool.PowerIcon->Object().Name = "Icon";
    // Badge and plus sign share one place; UpdateCountText shows one of them at most.
    tool.CountBadge = picture("hud/count", {64, -58}).Object();
    tool.PowerCountText = UI::BrightText(*tool.CountBadge, "", {0, 1}, {50, 46}, 36);
    tool.PowerCountText->SetLook("white-blue");
    tool.PlusIcon = picture("hud/count-add", {64, -58}).Object();
    Label& opensAt = UI::BrightText(object, "LEVEL/NUMBER", {0, -58}, {180, 46}, 36);
    opensAt.Object().Add<ParameterHolder>().Set("LEVEL", ToText(UnlockLevel(id) + 1));
    tool.OpensAt = opensAt.Object();
    tool.LandParticle = Effects::Add(object, "counted");
    tool.LandParticle->Object().SetLocalScale(100);
    Image& banner = picture("hud/free", {0, -72}, {170, 64});
    banner.Shape = Image::Mode::Sliced;
    UI::BrightText(banner.Object(), "POWER_UPS/FREE", {0, 2}, {120, 44}, 34).SetLook("white-pink");
    tool.FreeBanner = banner.Object();
    object.Add<CanvasGroup>();
    tool.ButtonAnimator = object.Add<Animator>();
    tool.ButtonAnimator->Use(ButtonController());
    tool.SelectedFrame->SetActive(false);
    return tool;
}

int Match3UIPowerUp::Owned() const { return Player::Instance.PowerAmount[std::size_t(PowerId)]; }
bool Match3UIPowerUp::IsSelected() const { return Game().Tools->SelectedPowerup == PowerId; }

bool Match3UIPowerUp::IsFree() const { return Game().Tools->FreePowerUp == PowerId; }

// The tool comes with the level that lends it, and later once it has been announced.
void Match3UIPowerUp::SetSkin(LevelDifficulty difficulty) {
    const Player& player = Player::Instance;
    int unlockLevel = UnlockLevel(PowerId);
    // With an unlock level of 9 the tool is locked at 9 and open at 10 in any case. From 11 on it
    // is open only if its tutorial has been seen; tool 0 needs none.
    bool isNew = IsFree() || player.CurrentLevel == unlockLevel + 1;
    bool announced = PowerId == 0 || player.HasSeenTutorial(Format("power_{0}_unlocked", PowerId + 1));
    locked = !isNew && (player.CurrentLevel <= unlockLevel || !announced);
    Button->Interactable = !locked;
    Frame->Picture = Sprites::Get(locked ? "hud/tool-locked" : InLook("hud/tool", difficulty));
    PowerIcon->UseLook(locked ? Material::Look::Grey : Material::Look::Plain);
    PowerIcon->SetAlpha(locked ? 0.6f : 1);
    OpensAt->SetActive(player.CurrentLevel <= unlockLevel && OpensSoon(unlockLevel));
    // Only a locked tool that is still far off turns pale. One that merely lacks its announcement
    // keeps full strength and shows no level.
    Get<CanvasGroup>()->Alpha = !locked || OpensSoon(unlockLevel) ? 1 : 0.5f;
    FreeBanner->SetActive(IsFree());
    // Comes last, because it reads both locked and whether the banner is active.
    UpdateCountText();
}

void Match3UIPowerUp::UpdateCountText() {
    bool counts = !locked && !FreeBanner->IsActive();
    CountBadge->SetActive(counts && Owned() > 0);
    PlusIcon->SetActive(counts && Owned() <= 0);
    // Also notes the amount in counted, so that OnUpdate sees no difference until it changes
    // again.
    PowerCountText->SetText(ToText(counted = Owned()));
}

void Match3UIPowerUp::HideFreeBanner() {
    FreeBanner->SetActive(false);
    UpdateCountText();
}

void Match3UIPowerUp::OnUpdate() {
    // The exchange stores the present state and yields the one of the last frame, so what follows
    // the block runs only in the frame where the selection changes.
    if (std::exchange(wasSelected, IsSelected()) == IsSelected()) {
        if (counted != Owned()) // the shop had some
            UpdateCountText();
        return;
    }
    SelectedFrame->SetActive(wasSelected);
    ButtonAnimator->SetBool("Attract", wasSelected);
    UpdateCountText(); // it may have been used
}

void Match3UIPowerUp::OnPowerClick() {
    const Match3Tutorials& tutorials = *Match3Tutorials::Instance;
    if (!Game().LevelStarted || tutorials.AnimatingPowerUpSelection())
        return;
    // Putting back comes before the checks on moves, goals and tutorials, so these don't stop it.
    if (IsSelected()) {
        if (!Game().Tools->CanBePutBack())
            return;
        Game().Tools->SelectPowerUp(Tools::None);
        AudioManager::Play("tools/put-back");
        return;
    }
    // While another tool is selected, the click does nothing; that one has to be put back first.
    if (Game().Tools->SelectedPowerup != Tools::None)
        return;
    if (tutorials.ShowingTutorial() || Game().MovesLeft() <= 0 || Game().AllGoalsCompleted() ||
        Game().Visit->Leaving != LevelVisit::PlaysOn) {
        AudioManager::Play("tools/put-back");
        return;
    }
    if (Owned() <= 0 && !IsFree())
        return Player::NeedsItem(Format("power_{0}", PowerId + 1));
    AudioManager::Play("tools/take");
    Game().Tools->SelectPowerUp(PowerId);
    // The menu doesn't open while a tool is selected, so an open one is folded up here too.
    Match3UI::Instance->MenuButtons->CloseButtons();
}

// --- More of them ---

void Match3UIPowerUp::AnimateCount() { Start(CountUp()); }

Routine Match3UIPowerUp::CountUp() {
    // Read before UpdateCountText overwrites the label. The minimum keeps the count from starting
    // above what is owned.
    int shown = std::min(ParseInt(PowerCountText->Text()), Owned());
    {
        auto input = BlockInput("new tools");
        // Sets counted to the full amount, so OnUpdate leaves the label alone while it counts.
        // From 0 to 3 the bumps come after 0.5, 0.75 and 1 second.
        UpdateCountText();
        PowerCountText->SetText(ToText(shown));
        co_await Seconds(0.5);
        while (shown < Owned()) {
            BumpAndIncreaseCounter();
            ++shown;
            co_await Seconds(0.25);
        }
    }
    // The input block has ended with its scope. This is an ordinary click, so its conditions hold
    // here as well.
    OnPowerClick();
}

void Match3UIPowerUp::SetCounterToZero() {
    // First the badge and counted are brought up to date, then the label alone goes back to 0, for
    // BumpAndIncreaseCounter to raise.
    UpdateCountText();
    PowerCountText->SetText("0");
}

void Match3UIPowerUp::BumpAndIncreaseCounter() {
    // Counts on from the label's own text, so that has to hold a number already.
    PowerCountText->SetText(ToText(ParseInt(PowerCountText->Text()) + 1));
    AudioManager::Play("ui/count");
    LandParticle->Play();
    PunchScale(*CountBadge, {0.4f, 0.4f, 0}, 0.25, 2, 0.5f);
}

// --- Hints ---

void Match3UIPowerUp::ShowHint(bool show) { ButtonAnimator->SetBool("Hint", show && !locked); }

}
