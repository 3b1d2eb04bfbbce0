#pragma once

#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

class Character;

// Everybody of the story side by side on a canvas, in their best clothes.
class Company : public Component {
public:
    void Dance();
    // From below, one after the other, dancing. Whoever stands in the middle comes last, when called.
    void ComeUp();
    void ComeUpInTheMiddle();
    float WindowBottom() const; // in the units of its places: an upright window reaches far below their feet

    // `feet`: where the one in the middle stands. A unit of their drawings becomes `scale` units.
    static Company& Build(SceneObject& parent, Vec2 feet, float apart, float scale);

private:
    void ComeUp(Character& person, double after);
    std::vector<Ref<Character>> people;
    float ground = 0;
};

}
