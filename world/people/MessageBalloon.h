#pragma once

#include "platform/Math.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <string>

namespace ORVO {

class Image;
class Localiser;
class ParticleSystem;
class UiRect;

// What somebody in the world says, over their head wherever they go. The display keeps a pool of them.
class MessageBalloon : public Component {
public:
    Ref<Localiser> Localizer;
    Ref<UiRect> BalloonRect, Tail; // that leans towards whoever stands beside the words
    Ref<Image> ContinueArrow;
    Ref<UiRect> ParentRectTransform; // where in the display it moves

    // Without a target the offset is a place in the world. One that waits for a tap says so, and can be read
    // wherever its speaker is.
    void Open(const std::string& term, SceneObject* target, Vec3 offset, bool waits = false);
    void Close();

    static MessageBalloon& Build(SceneObject& parent);
    static constexpr float BelowBars = 116; // from the upper edge, where the counters are

protected:
    void OnLateUpdate() override;

private:
    void Place();
    float InnerEdge(const UiRect& bar, int inwards, Vec2 heights) const;
    void PointTail(float tip); // so far from the middle of the words
    float AboveClocks(Vec2 place, float aside) const;
    Ref<SceneObject> target;
    bool hasTarget = false, waits = false;
    Vec3 offset;
    bool closing = false;
    Tween scaling;
};

// The player's name on the sign before the house, as soon as there is one.
class SignName : public Component {
public:
    Ref<Localiser> NameLocalizer;
    Ref<ParticleSystem> NameChangeParticle; // may be absent

protected:
    void OnStart() override;
    void OnUpdate() override;
};

}
