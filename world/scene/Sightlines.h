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
    // As seen from where the camera stands now: what is farther away is smaller there, and nearer to the
    // middle. Without it, as seen from afar.
    static Sightlines FromCamera();

    // All of the object that shows now, or `evenHidden`. People and animals don't count: they come and go.
    void Add(const SceneObject& object, bool evenHidden = false);

    // Nothing hides much of somebody who stands there, above all not their face.
    bool IsSeen(Vec3 place) const;
    // They don't hide more than that part of anything that is worth a look.
    bool HidesNothing(Vec3 place, float most = 0.3f) const;
    // The balloon of somebody who speaks covers their face.
    bool IsBehindWords(Vec3 place, Vec3 speaker) const;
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
    float SizeAt(Vec3 place) const;
    Vec2 OnPlane(Vec3 place) const;

    Vec3 eye;
    float away = 0; // so far from it things have their own size; 0: everywhere
    std::vector<Card> cards;
};

}
