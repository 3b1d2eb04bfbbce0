#pragma once

#include "platform/Busy.h"
#include "platform/Input.h"
#include "world/objects/FixGroup.h"

#include <string>

namespace ORVO {

class Clip;
struct AudioAsset;

// One of the looks that a decoration can have.
struct UpgradeChoice {
    std::string UnlockId; // of the reward that unlocks it; "" = there from the start
    bool Retired = false; // only who has it can choose it
    const Sprite* Icon = nullptr;
    const Sprite* SeasonRewardUnlockIcon = nullptr;
    Ref<SceneObject> Object;
    FixAppearAnimation Animation = FixAppearAnimation::Jump;
    enum class UpgradeAnimationTarget { Pivot, Children } AnimationTarget = UpgradeAnimationTarget::Pivot;
    std::vector<MaterialSwapFixStep> MaterialSwaps;
    std::string NameTerm;
    AudioAsset* SelectSound = nullptr;
    AudioAsset* AdditionalSelectSound = nullptr;
    std::vector<Ref<ParticleSystem>> FinalChoiceParticles;
    AudioAsset* FinalChoiceSound = nullptr;

    std::string PriceTier = "0"; // as of the last time that the chooser opened
    bool Owned = false;

    bool IsUnlocked() const;
};

// Something in the house that stands there in one of several looks, one at a time: the sign, the door, a
// carpet. Holding a finger on it opens the chooser. The player's world and the prices know it by the name of
// its object.
class UpgradeGroup : public Component, public PointerDownHandler {
public:
    Ref<UpgradeGroup> CopyChoiceFrom; // when it is new, it looks like this one
    std::vector<UpgradeChoice> UpgradeChoices;
    bool AnimateChildrenOnChoice = false;
    float BetweenChildren = 0; // seconds; by their number if 0
    FixAppearAnimation ChildrenAppearAnimation = FixAppearAnimation::Jump;
    // When it comes, the things on it do so one by one, so many seconds apart; or each of them in so many
    // pieces.
    float BetweenArrivals = 0;
    int ArrivalPieces = 0;
    float CameraFocusDistance = 22;
    Vec3 CameraFocusOffset;

    // Somebody who is glad about a new one.
    struct CharacterAnimationSet {
        std::shared_ptr<const Clip> BodyAnimation, FaceAnimation;
    };
    std::string CharacterName;
    std::vector<CharacterAnimationSet> CharacterAnimations;

    int GetCurrentChoice() const { return currentChoice; }
    int GetFirstAvailableChoice() const;        // -1 when all are locked
    std::vector<double> WhenThingsCome() const; // with its first look, in seconds from its start
    Vec3 GetFocusPoint() const { return Object().Position() + CameraFocusOffset; }
    void SetCurrentChoice(); // the one that the player's world has

    virtual void SetChoice(int index, bool instant); // -1 hides all
    virtual void SaveChoice(bool paid);
    virtual void RevertChoice();
    virtual bool OpenUpgradeDialog(); // false when the chooser is open already
    void OpenUpgradeDialogIfNew();
    void SettleIfNew(); // nobody is asked: it keeps the look that it has
    void PlayFinalChoiceEffects();

    void OnPointerDown(const PointerEvent& event) override;
    virtual void OnPointerRelease(float) {} // without having opened the chooser

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    int StoredChoice() const;
    bool CanBeHeld() const;
    void AnimateChoice(const UpgradeChoice& choice);
    bool TakesOver() const;

    int currentChoice = -1;
    bool isNew = false; // nothing has been chosen yet
    bool arrives = false;

    bool pointerDown = false;
    Vec2 pointerPos;
    float pointerTimer = 0;
};

}
