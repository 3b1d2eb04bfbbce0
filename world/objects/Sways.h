#pragma once

#include "platform/Math.h"
#include "platform/SceneObject.h"

namespace ORVO {

// Hangs from its joint and moves a little in the wind. Whoever sits on it swings along, and wants to go
// higher.
class Sways : public Component {
public:
    float Degrees = 2; // to each side, with nobody on it

    // Somebody's figure goes with it when they are there.
    static void Carry(Vec3 place, SceneObject& figure);

protected:
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

private:
    float Angle() const;
    Quat still;
    float reach = 0;
    bool taken = false; // since the last update
};

}
