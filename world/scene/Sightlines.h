#pragma once

#include "platform/Math.h"

#include <vector>

namespace ORVO {

class SceneObject;
struct Sprite;

// What of somebody in the garden can be seen, and what they hide. All that stands there, people too, is drawn
// on cards that face the camera, so it is enough to lay one card over another.
class Sightlines {
public:
    // All of the object that shows now, or `evenHidden`. People and animals don't count: they come and go.
    void Add(const SceneObject& object, bool evenHidden = false);

    // Nothing hides much of somebody who stands there, above all not their face.
    bool IsSeen(Vec3 place) const;
    // They don't hide more than that part of anything that is worth a look.
    bool HidesNothing(Vec3 place, float most = 0.3f) const;
    // Something small behind their head looks like a hat.
    bool WearsAnything(Vec3 place) const;

private:
    struct Card {
        const Sprite* Picture;
        Vec2 From, To;            // on the cards' common plane: of the picture's own corners
        float Depth;              // of its foot
        mutable float Solid = -1; // so much of its area isn't empty; once somebody has asked
        bool Holds(Vec2 point) const;
        float GetSolid() const;
    };
    void Visit(const SceneObject& object, const SceneObject* root, bool evenHidden);
    static Vec2 OnPlane(Vec3 place);

    std::vector<Card> cards;
};

}
