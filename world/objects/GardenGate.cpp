#include "world/objects/GardenGate.h"

#include "kit/audio/AudioManager.h"
#include "platform/Curve.h"
#include "platform/Engine.h"
#include "world/people/WorldCharacterController.h"

namespace ORVO {

static constexpr float SwingTime = 0.45f;
static constexpr Vec2 Expected = {1.6f, 1.7f};      // so far to the side and ahead somebody is expected
static constexpr float Ajar = 0.2f, Nearer = 0.08f; // how wide and how much taller it is seen when it is open

void GardenGate::OnStart() { width = Object().LocalScale().X; }

void GardenGate::OnUpdate() {
    const auto* people = WorldCharacterController::Instance.Get();
    bool opens =
        people && people->IsAnybodyWalkingAt(Object().Position() + Vec3(width * 0.8f, 0, 0), Expected);
    if (opened == (opens ? 1 : 0))
        return;
    if (opened == 0 || opened == 1)
        AudioManager::Play(opens ? "world/gate" : "world/gate-shut");
    opened = Clamp01(opened + (opens ? 1.f : -1.f) * Time::Frame() / SwingTime);
    float swung = Eased(Ease::InOutSine, opened);
    Object().SetLocalScale({width * Mix(1.f, Ajar, swung), width * (1 + Nearer * swung), width});
}

}
