/*
 * Turns each swing about its joint on a sine of the game time, with a reach that drifts towards a
 * wider one while somebody sits there. Carry finds the swings near a place, turns the figure with
 * them and sets `taken`, which the next OnUpdate reads and clears; so it has to be called again
 * for every frame of sitting.
 */
#include "world/objects/Sways.h"

#include "platform/Engine.h"

#include <cmath>
#include <vector>

namespace ORVO {

static constexpr float WithSomebody = 10; // degrees
static constexpr float Period = 2.4f;     // seconds
static constexpr float Touched = 0.9f;

static std::vector<Sways*> swings; // everybody asks for them in each frame

void Sways::OnEnable() { swings.push_back(this); }
void Sways::OnDisable() { std::erase(swings, this); }
void Sways::OnStart() { still = Object().LocalRotation(); }

float Sways::Angle() const { return reach * float(std::sin(Time::Game() * 2 * Pi / Period)); }

void Sways::OnUpdate() {
    const float wanted = std::exchange(taken, false) ? WithSomebody : Degrees;
    // A third of the full reach per second: from 2 degrees to 10 takes 2.4 seconds, and as long
    // back.
    const float step = WithSomebody / 3 * Time::Frame(); // it takes a few pushes
    reach += Clamp(wanted - reach, -step, step);
    Object().SetLocalRotation(still * Quat::AboutZ(Angle()));
}

void Sways::Carry(Vec3 place, SceneObject& figure) {
    for (Sways* swing : swings) {
        const Vec3 joint = swing->Object().Position(), aside = place - joint;
        if (std::abs(aside.X) > Touched || std::abs(aside.Z) > 2 * Touched)
            continue;
        swing->taken = true;
        // The swing's angle is applied about the figure's own Z axis, expressed in world space, so
        // that position and rotation can both be turned by it.
        const Quat facing = figure.Rotation(),
                   turn = facing * Quat::AboutZ(swing->Angle()) * facing.Inverse();
        figure.SetPosition(joint + turn * (figure.Position() - joint));
        figure.SetRotation(turn * facing);
    }
}

}
