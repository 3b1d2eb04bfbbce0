/*
 * Walks and turns the figures on the stage, and moves the name tag over the balloon. A walk shows
 * the figure from the side, and the sequence in `turning` later brings back the front view. A
 * figure's width always comes from its height, so only the sign of the X scale says which way it
 * looks. The tag keeps one sequence, `slide`, which Show and Hide take over from each other.
 */
#include "story/popup/StoryPopupCharacter.h"

#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "story/StoryBook.h"
#include "story/people/Gestures.h"
#include "story/popup/StoryPopup.h"

#include <cmath>

namespace ORVO {

using Side = StoryPopupCharacterSide;

void StoryPopupCharacter::SetCurrentSide(Side side) {
    currentSide = side;
    if (NameTag)
        NameTag->SetSide(side, *this);
    // Otherwise the end of an earlier walk could still turn the figure after this.
    turning.Kill();
    Look(View::Front);
}

// Drawn looking to the right, they look to the middle from either side, unless they go somewhere.
static constexpr float Slim = 0.8f; // while they turn
static constexpr double SlimTime = 0.08;

void StoryPopupCharacter::Look(View from, float side) {
    const bool turns = SeenFrom() != from;
    Turn(from);
    if (!ModelTransform)
        return;
    Vec3 scale = ModelTransform->LocalScale();
    // X may be caught halfway through a turn, so its size is taken from Y: 0.8 by 1 becomes 1 or
    // -1. The centre is mirrored like the right side.
    scale.X = std::copysign(scale.Y, side != 0 ? side : currentSide == Side::Left ? 1.0f : -1.0f);
    ModelTransform->SetLocalScale({scale.X * (turns ? Slim : 1), scale.Y, scale.Z});
    ScaleTo(*ModelTransform, scale, turns ? SlimTime : 0);
}

void StoryPopupCharacter::WalkTo(Vec3 place, float duration, bool stays) {
    MoveLocalTo(Object(), place, duration).With(stays ? Ease::OutCubic : Ease::InCubic);
    const float way = place.X - Object().LocalPosition().X;
    if (std::abs(way) < 1)
        return;
    turning.Kill();
    const ClipPointer gait = Gestures::Body("walks");
    Look(View::Side, way);
    PlayBodyAnimation(gait, 0.12f);
    if (!stays || !ModelTransform)
        return;
    const Vec3 scale = ModelTransform->LocalScale();
    // A walk of 1 s pauses 0.52 s, slims for 0.08 s and turns at 0.6 s, when OutCubic has about
    // 94% of the way behind it.
    turning = Sequence(*this)
                  .Pause(duration * 0.6 - SlimTime)
                  .Append(ScaleTo(*ModelTransform, {std::copysign(scale.Y * Slim, way), scale.Y, scale.Z},
                                  SlimTime))
                  .Call([this, gait] {
                      Look(View::Front);
                      if (BodyAnimation() == gait) // else they do already what they came for
                          PlayBodyAnimation(DefaultBodyAnimation, 0.25f);
                  });
}

// --- Name tags ---

namespace {

constexpr float LineWidth = 375;
constexpr float Sunk = -76, Risen = -3; // the name behind and above the balloon's edge
constexpr Vec2 TipPlace = {225, -21};

}

void StoryPopupNameTag::SetSceneTheme(const StoryPopupScene& scene) {
    BalloonTip->Picture = scene.BalloonTipImage;
}

void StoryPopupNameTag::SetSide(Side side, const StoryPopupCharacter& character) {
    // The centre is settled by where the figure stands, with 0 counting as left, so `currentSide`
    // is never Center here.
    if (side == Side::Center)
        side = character.Object().LocalPosition().X > 0 ? Side::Right : Side::Left;
    currentSide = side;
    BalloonTip->Object().Rect()->SetAnchoredPosition(
        {side == Side::Left ? TipPlace.X : -TipPlace.X, TipPlace.Y});
}

void StoryPopupNameTag::Show() {
    if (visible)
        return;
    visible = true;
    Object().SetActive(true);
    if (const StoryCharacter* character = StoryBook::Instance().GetStoryCharacter(InternalCharacterName))
        NameTag->Object().Get<Localiser>()->SetTerm(character->LabelName);
    SceneObject& tip = BalloonTip->Object();
    tip.SetLocalScale(0);
    // The tip is mirrored only here, so the side has to be set before the tag is shown.
    ScaleTo(tip, Vec3(currentSide == Side::Left ? -1 : 1, 1, 1), 0.3).With(Ease::InOutSine);
    UiRect &line = *Line->Object().Rect(), &name = *NameTagBackground->Object().Rect();
    line.SetWidth(0);
    name.SetAnchoredPosition({0, Sunk});
    // A Hide still under way would switch the tag off at its end.
    slide.Kill();
    slide = Sequence(*this);
    slide.Append(SizeTo(line, {LineWidth, line.Size().Y}, 0.1).With(Ease::InOutSine))
        .Append(AnchorYTo(name, Risen, 0.2).With(Ease::OutSine));
}

void StoryPopupNameTag::Hide() {
    if (!visible)
        return;
    visible = false;
    ScaleTo(BalloonTip->Object(), 0, 0.3).With(Ease::InOutSine);
    UiRect &line = *Line->Object().Rect(), &name = *NameTagBackground->Object().Rect();
    slide.Kill();
    slide = Sequence(*this);
    // Show in reverse: the name sinks before the line shrinks, and the tag goes inactive only
    // after both, 0.3 s later.
    slide.Append(AnchorYTo(name, Sunk, 0.2).With(Ease::InSine))
        .Append(SizeTo(line, {0, line.Size().Y}, 0.1).With(Ease::InOutSine))
        .Call([this] { Object().SetActive(false); });
}

}
