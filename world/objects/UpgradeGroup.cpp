/*
 * Shows one look of a decoration at a time and keeps the stored choice in step with it. On
 * creation the stored look is put up at once; without one the group counts as new and either takes
 * over the look of another group or starts with the first available one. A finger held on it opens
 * the dialog, and the choice then ends in SaveChoice or RevertChoice. The isNew flag ties these
 * together: it decides about taking over, about the character's joy and about what the dialog is
 * told, until SaveChoice or SettleIfNew clears it.
 */
#include "world/objects/UpgradeGroup.h"

#include "base/Contains.h"
#include "kit/audio/AudioManager.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Stages.h"
#include "session/HouseDeeds.h"
#include "session/Player.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/WorldUI.h"
#include "world/objects/DecorationLesson.h"
#include "world/objects/UpgradeDialog.h"
#include "world/people/WorldCharacter.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/Shadows.h"

#include <algorithm>

namespace ORVO {

// Of a finger that rests: so far it may move, as a part of the window's width.
static constexpr float MostMovement = 0.01f;
static constexpr float HoldTime = 1;

// Says nothing about Retired: a retired look can count as unlocked, so whoever offers looks has to
// test both, as GetFirstAvailableChoice does.
bool UpgradeChoice::IsUnlocked() const {
    const std::vector<std::string>& unlocked = Player::Instance.UnlockedUpgrades;
    return UnlockId.empty() || Contains(unlocked, UnlockId);
}

int UpgradeGroup::GetFirstAvailableChoice() const {
    // The order of the list decides the default: with the first look locked and the second
    // retired, the third is taken, index 2.
    for (int i = 0; i < int(UpgradeChoices.size()); ++i)
        if (UpgradeChoices[i].IsUnlocked() && !UpgradeChoices[i].Retired)
            return i;
    return WorldState::NoChoice;
}

// --- What it looks like ---

void UpgradeGroup::OnCreate() { SetCurrentChoice(); }

// What is still being chosen there can't be taken over yet.
bool UpgradeGroup::TakesOver() const {
    // SaveChoice asks this again, so the answer can change once the other group has settled. It
    // needs isNew, which therefore has to stay set until then.
    return isNew && CopyChoiceFrom && !CopyChoiceFrom->isNew &&
           CopyChoiceFrom->currentChoice != WorldState::NoChoice;
}

int UpgradeGroup::StoredChoice() const {
    const int stored = HouseDeeds::GetUpgradeGroupChoice(Object().Name);
    // The size is cast to int so that a negative NoChoice passes through as "nothing stored". With
    // three looks, a stored 5 falls back to the first available one, but that isn't written back
    // here.
    return stored < int(UpgradeChoices.size()) ? stored : GetFirstAvailableChoice(); // that look is no more
}

void UpgradeGroup::SetCurrentChoice() {
    // Set before SetChoice, which then sees no change and plays nothing for a look that was there
    // already.
    currentChoice = StoredChoice();
    if (currentChoice != WorldState::NoChoice)
        return SetChoice(currentChoice, true);
    // Has to come before TakesOver, which is false for a group that isn't new.
    isNew = true;
    if (TakesOver()) {
        SetChoice(CopyChoiceFrom->currentChoice, true);
        SaveChoice(false);
    } else {
        // Set around this one call only, so that looks tried later in the dialog appear in the
        // ordinary way.
        arrives = BetweenArrivals > 0;
        SetChoice(GetFirstAvailableChoice(), false);
        arrives = false;
    }
}

// What carries the other things stands before they come.
static double UntilItCarries(const SceneObject& look) { return look.Get<SpriteRenderer>() ? 0.45 : 0; }

// Has to keep step with AnimateChoice, which uses the same delay and the same distance between
// things. A look with a sprite of its own and three visible children, 0.2 apart and not in pieces,
// gives 0, 0.45, 0.65 and 0.85.
std::vector<double> UpgradeGroup::WhenThingsCome() const {
    int first = GetFirstAvailableChoice();
    const SceneObject* look = first >= 0 ? UpgradeChoices[std::size_t(first)].Object.Get() : nullptr;
    if (!look || BetweenArrivals <= 0)
        return {0};
    double next = UntilItCarries(*look);
    std::vector<double> times(next > 0 ? 1 : 0, 0.0);
    for (const SceneObject* thing : look->Children())
        for (int piece = 0; piece < std::max(1, ArrivalPieces); ++piece)
            if (thing->IsActive() && !Shadows::IsShadow(*thing))
                times.push_back(std::exchange(next, next + BetweenArrivals));
    return times;
}

// An index that fits no look, such as NoChoice, hides them all. An instant change skips the
// animation and the search for better places, but not the material swaps.
void UpgradeGroup::SetChoice(int index, bool instant) {
    const bool changes = index != currentChoice; // what stands there already doesn't come again
    for (int i = 0; i < int(UpgradeChoices.size()); ++i) {
        UpgradeChoice& choice = UpgradeChoices[i];
        if (choice.Object)
            choice.Object->SetActive(i == index);
        if (i != index)
            continue;
        if (choice.Object && changes && !instant)
            AnimateChoice(choice);
        // Applied even if the look was there already. Nothing here undoes the swaps of the look
        // that goes, so a look has to list whatever it needs itself.
        for (const MaterialSwapFixStep& swap : choice.MaterialSwaps)
            swap.Apply();
    }
    currentChoice = index;
    constexpr double untilItStands = 0.6;
    if (!instant)
        After(*this, untilItStands, [] { // a large one hides more
            if (WorldCharacterController::Instance)
                WorldCharacterController::Instance->LookForBetterPlaces();
        });
}

// Three ways to appear: an arrival one by one, the children each for themselves, or the object as
// a whole. The children are walked in a copy of their list, so a change to that list can't disturb
// the loop.
void UpgradeGroup::AnimateChoice(const UpgradeChoice& choice) {
    SceneObject& object = *choice.Object;
    if (arrives) {
        Sequence things(*this); // they find their places while what carries them has its size
        // With a sprite on the object the things start at 0.45, while the object's own animation
        // starts right away.
        things.Insert(UntilItCarries(object),
                      ArrivalPieces > 0
                          ? FixGroup::PlayChildrenInPieces(object, ArrivalPieces, BetweenArrivals)
                          : FixGroup::PlayChildrenAppear(object, choice.Animation, BetweenArrivals));
        if (UntilItCarries(object) > 0)
            FixGroup::PlayAppearAnimation(object, choice.Animation);
    } else if (choice.AnimationTarget == UpgradeChoice::UpgradeAnimationTarget::Children &&
               object.ChildCount() > 0)
        for (SceneObject* child : std::vector<SceneObject*>(object.Children()))
            FixGroup::PlayAppearAnimation(*child, choice.Animation);
    else
        FixGroup::PlayAppearAnimation(object, choice.Animation);

    // While the group is new, each animated change of look gets here, also those that are only
    // tried. The test for an empty list protects the random pick.
    if (!isNew || CharacterName.empty() || CharacterAnimations.empty() || !WorldCharacterController::Instance)
        return;
    if (WorldCharacter* character = WorldCharacterController::Instance->GetWorldCharacter(CharacterName)) {
        const CharacterAnimationSet& set = EngineRandom::Pick(CharacterAnimations);
        character->PlayBodyAnimation(set.BodyAnimation, 0.2f);
        character->PlayFaceAnimation(set.FaceAnimation, 0.2f);
    }
}

// A look that is taken over moves the other group's record to this name, and one without payment
// is written here. A paid one isn't written here. The lesson hears of it in each case, so its
// instance has to exist even during creation.
void UpgradeGroup::SaveChoice(bool paid) {
    bool takesOver = TakesOver();
    if (takesOver)
        HouseDeeds::RenameUpgradeGroupChoices(CopyChoiceFrom->Object().Name, Object().Name);
    else if (!paid && currentChoice >= 0 && currentChoice < int(UpgradeChoices.size()))
        HouseDeeds::SetUpdateGroupChoice(Object().Name, currentChoice,
                                         UpgradeChoices[currentChoice].UnlockId);
    if (!takesOver)
        PlayFinalChoiceEffects();
    isNew = false;
    DecorationLesson::Instance->OnChosen(*this);
}

// Goes back to what is stored, and with nothing stored that is NoChoice, which hides the looks.
// isNew stays as it was.
void UpgradeGroup::RevertChoice() {
    SetChoice(StoredChoice(), false);
    DecorationLesson::Instance->OnChosen(*this);
}

void UpgradeGroup::PlayFinalChoiceEffects() {
    if (currentChoice < 0 || currentChoice >= int(UpgradeChoices.size()))
        return;
    const UpgradeChoice& choice = UpgradeChoices[currentChoice];
    if (AnimateChildrenOnChoice && choice.Object && choice.Object->ChildCount() > 0)
        FixGroup::PlayChildrenAppear(*choice.Object, ChildrenAppearAnimation, BetweenChildren);
    for (const Ref<ParticleSystem>& particles : choice.FinalChoiceParticles)
        if (particles)
            particles->Play();
    AudioManager::Play(choice.FinalChoiceSound);
}

// --- Holding a finger on it ---

// Nothing else has the player meanwhile, unless that is the lesson about it.
bool UpgradeGroup::CanBeHeld() const {
    const WorldUI* display = WorldUI::Instance.Get();
    return display && !World::IsPlayingStory() && !display->IsAnyDialogOpened() &&
           !display->IsChooserOpen() &&
           (!GameTutorials::Instance->ClickBlockImage->Enabled() ||
            DecorationLesson::Instance->IsAbout(*this)) &&
           GetFirstAvailableChoice() != WorldState::NoChoice && Input::Touches().size() == 1;
}

// The same conditions are tested again in each frame of the hold, so a story or dialog that starts
// meanwhile ends it.
void UpgradeGroup::OnPointerDown(const PointerEvent& event) {
    if (!CanBeHeld())
        return;
    pointerDown = true;
    pointerTimer = 0;
    pointerPos = event.Position;
    WorldUI::Instance->ShowUpgradeArrow(pointerPos);
}

void UpgradeGroup::OnUpdate() {
    if (!pointerDown)
        return;
    pointerTimer += Time::Frame();
    // CanBeHeld comes first because it makes sure that there is exactly one touch to read. In a
    // window 2000 wide the finger may stray by 20 from where it went down.
    pointerDown = CanBeHeld() &&
                  Distance(Input::Touches()[0].Position, pointerPos) <= Stages::WindowSize().X * MostMovement;
    if (pointerDown && pointerTimer <= HoldTime)
        return;
    WorldUI::Instance->HideUpgradeArrow();
    // Still down here means that the time is over; otherwise the hold was broken off and its
    // length is passed on. The flag is cleared first, so the next frame doesn't open the dialog
    // again.
    if (std::exchange(pointerDown, false))
        OpenUpgradeDialog();
    else
        OnPointerRelease(pointerTimer);
}

bool UpgradeGroup::OpenUpgradeDialog() {
    WorldUI* display = WorldUI::Instance.Get();
    if (!display || !display->UpgradeDialog)
        return false;
    bool opened = display->UpgradeDialog->Open(*this, isNew);
    DecorationLesson::Instance->OnHeld();
    return opened;
}

// A group with CopyChoiceFrom is left out, whether or not it could take over that look yet.
void UpgradeGroup::OpenUpgradeDialogIfNew() {
    if (isNew && !CopyChoiceFrom && GetFirstAvailableChoice() != WorldState::NoChoice)
        OpenUpgradeDialog();
}

void UpgradeGroup::SettleIfNew() {
    // The flag is cleared even when there is no look to record. Unlike SaveChoice this plays no
    // effects and tells the lesson nothing.
    if (std::exchange(isNew, false) && currentChoice != WorldState::NoChoice)
        HouseDeeds::SetUpdateGroupChoice(Object().Name, currentChoice,
                                         UpgradeChoices[currentChoice].UnlockId);
}

}
