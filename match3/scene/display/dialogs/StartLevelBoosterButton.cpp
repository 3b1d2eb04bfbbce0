#include "match3/scene/display/dialogs/StartLevelBoosterButton.h"

#include "base/Text.h"
#include "kit/InputLocks.h"
#include "kit/Kit.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/scene/display/bars/Match3UIPowerUp.h"
#include "platform/Localisation.h"
#include "session/GameValues.h"
#include "session/Player.h"
#include "session/ServerTime.h"

namespace ORVO::Match3 {

StartLevelBoosterButton& StartLevelBoosterButton::Build(SceneObject& parent, int index) {
    UI::KitButton& face = UI::PictureButton(parent, "hud/tool", {0, 0});
    face.GreysOut = false;
    face.Sound = "ui/select";
    SceneObject& object = face.Object();
    auto& button = object.Add<StartLevelBoosterButton>();
    button.BoosterIndex = index;
    button.Button = face;
    face.Clicked.Add(button, &StartLevelBoosterButton::OnBoosterClick);
    auto picture = [](SceneObject& on, const std::string& sprite, Vec2 place,
                      Vec2 size = {}) -> SceneObject& {
        Image& image = UI::Picture(on, sprite.c_str(), place, size);
        return image.Object();
    };
    picture(object, Format("item/booster_{0}", index + 1), {0, 4}, {112, 112}).Name = "Booster";

    SceneObject& active = UI::Area(object, "Active", {0, 0}, {200, 200});
    picture(active, "hud/tool-selected", {0, 0});
    picture(active, "ui/check", {-62, 62}, {76, 76});
    button.ActiveObject = active;

    SceneObject& badge = picture(object, "hud/count", {64, -58});
    button.CountBadge = badge;
    button.BoosterCountText = UI::BrightText(badge, "", {0, 1}, {50, 46}, 36);
    button.BoosterCountText->SetLook("white-blue");
    button.Plus = picture(object, "hud/count-add", {64, -58});

    SceneObject& unlimited = UI::Area(object, "Unlimited", {0, -70}, {170, 56});
    picture(unlimited, "hud/tool-selected", {0, 70});
    SceneObject& capsule = picture(unlimited, "ui/counter", {0, 0});
    capsule.Get<Image>()->Shape = Image::Mode::Sliced;
    capsule.Rect()->Centre({0, 0}, {190, 76});
    picture(unlimited, "icon/infinite", {-62, 4}, {48, 48});
    button.UnlimitedBoosterTimeLeft = UI::Text(unlimited, "", {18, 2}, {104, 40}, 30);
    button.UnlimitedObject = unlimited;

    SceneObject& locked = picture(object, "hud/tool-locked", {0, 0});
    picture(locked, "icon/lock", {0, 14}, {84, 84});
    Label& opensAt = UI::BrightText(locked, "LEVEL/NUMBER", {0, -58}, {180, 46}, 36);
    opensAt.Object().Name = "OpensAt";
    opensAt.Object().Add<ParameterHolder>().Set("LEVEL", ToText(button.UnlockLevel() + 1));
    button.LockedParent = locked;
    object.Add<CanvasGroup>();
    return button;
}

bool& StartLevelBoosterButton::Chosen() const {
    return Player::Instance.boosterStates.at(std::size_t(BoosterIndex));
}

int StartLevelBoosterButton::UnlockLevel() const {
    return GameValues::Instance().BoosterUnlockLevels[std::size_t(BoosterIndex)];
}

bool StartLevelBoosterButton::IsUnlocked() const { return UnlockLevel() < Player::Instance.CurrentLevel; }

bool StartLevelBoosterButton::IsUnlimited() const {
    return !Player::Instance.IsBoosterNotUnlimited(BoosterIndex);
}

void StartLevelBoosterButton::UpdateBoosterState() {
    bool unlocked = IsUnlocked(), unlimited = unlocked && IsUnlimited();
    if (unlimited)
        Chosen() = true;
    Button->Interactable = unlocked;
    LockedParent->SetActive(!unlocked);
    const bool soon = OpensSoon(UnlockLevel());
    LockedParent->FindChild("OpensAt")->SetActive(soon);
    Get<CanvasGroup>()->Alpha = unlocked || soon ? 1 : 0.5f;
    for (SceneObject* behind : {&Object(), Object().FindChild("Booster")}) // it would show through
        behind->Get<Image>()->SetAlpha(unlocked ? 1 : 0);
    UnlimitedObject->SetActive(unlimited);
    UpdateBoosterCount();
}

void StartLevelBoosterButton::UpdateBoosterCount() {
    int owned = Player::Instance.BoosterAmount[std::size_t(BoosterIndex)];
    bool counts = !LockedParent->IsActive() && !UnlimitedObject->IsActive();
    CountBadge->SetActive(counts && owned > 0);
    Plus->SetActive(counts && owned <= 0);
    BoosterCountText->SetText(ToText(counted = owned));
    ActiveObject->SetActive(Chosen() && !UnlimitedObject->IsActive());
}

void StartLevelBoosterButton::OnBoosterClick() {
    if (IsUnlimited())
        return;
    if (Player::Instance.BoosterAmount[std::size_t(BoosterIndex)] <= 0)
        return Player::NeedsItem(Format("booster_{0}", BoosterIndex + 1));
    bool& chosen = Chosen();
    chosen = !chosen;
    UpdateBoosterState();
    if (chosen) {
        ActiveObject->SetLocalScale(0.8f);
        ScaleTo(*ActiveObject, 1, 0.25).With(Ease::OutBack);
    }
}

void StartLevelBoosterButton::OnUpdate() {
    const bool unlimited = IsUnlocked() && IsUnlimited();
    if (unlimited != UnlimitedObject->IsActive()) { // it has just been lent, or its time is over
        Chosen() = unlimited;
        UpdateBoosterState();
    }
    if (counted != Player::Instance.BoosterAmount[std::size_t(BoosterIndex)]) // the shop had some
        UpdateBoosterCount();
    if (unlimited)
        UnlimitedBoosterTimeLeft->SetText(
            StringUtils::MilisecondsToTimeString(Player::Instance.Buffs.UnlimitedBooster(BoosterIndex) -
                                                     BackendSession::GetServerTimeMilliseconds(),
                                                 2));
}

// --- More of them ---

void StartLevelBoosterButton::AnimateCountAndActivate() { Start(CountUp()); }

Routine StartLevelBoosterButton::CountUp() {
    auto input = BlockInput("new boosters");
    UpdateBoosterState();
    ActiveObject->SetActive(false);
    BoosterCountText->SetText("0");
    co_await Seconds(0.5);
    int owned = Player::Instance.BoosterAmount[std::size_t(BoosterIndex)];
    for (int shown = 1; shown <= owned; ++shown) {
        BoosterCountText->SetText(ToText(shown));
        AudioManager::Play("ui/count");
        PunchScale(*CountBadge, {0.4f, 0.4f, 0}, 0.25, 2, 0.5f);
        co_await Seconds(0.25);
    }
    ActiveObject->SetActive(true);
    ActiveObject->SetLocalScale(0.4f);
    AudioManager::Play("ui/select");
    ScaleTo(*ActiveObject, 1, 0.3).With(Ease::OutBack);
    co_await Seconds(0.3);
}

// --- The first time ---

void StartLevelBoosterButton::ShowTutorial() {
    std::string tag = Format("booster_use_{0}", BoosterIndex);
    bool hasOne = IsUnlimited() || Player::Instance.BoosterAmount[std::size_t(BoosterIndex)] > 0;
    // "Tap to choose" would take out what is chosen already, say from the shop.
    if (!IsUnlocked() || !hasOne || Chosen() || !GameTutorials::Instance ||
        GameTutorials::Instance->IsShowingTutorial() || Player::Instance.HasSeenTutorial(tag))
        return;
    GameTutorials& tutorials = *GameTutorials::Instance;
    tutorials.AddCircleToOverlay(Object().Position(), {250, 250, 1}, {400, 400, 1});
    tutorials.ShowTextDialog(Format("TUTORIALS/TUTORIAL_BOOSTER{0}_USE", BoosterIndex + 1), {0, -300});
    tutorials.ShowButtonTutorial(Object(), true);
    float side = BoosterIndex == 0 ? -1 : 1; // above it stand words
    tutorials.ShowHintArrow(Object().ToWorld().Point({side * 80, 0}), side * -90);
    tutorials.OnTutorialFinished = [tag] { Player::Instance.AddSeenTutorial(tag); };
}

}
