#include "world/scene/Shadows.h"

#include "platform/Drawing.h"
#include "platform/SceneObject.h"

#include <cmath>

namespace ORVO::Shadows {

static constexpr float Aside = 0.42f, Down = 0.3f; // so far reaches the shadow of what is a unit high
static const Color Tint = Color::Hex(0x17402c, 0.42f);

// An object can turn and stretch, but not lean. Turned, stretched and turned back it does: these are the
// three steps for what takes upright to `aside`, -`Down`.
static SceneObject& Lay(SceneObject& feet, const Sprite& outline, float aside) {
    float e = (1 - Down) / 2, f = (1 + Down) / 2, g = aside / 2;
    float q = std::hypot(e, g), r = std::hypot(f, g), a = std::atan2(g, f), b = std::atan2(-g, e);
    constexpr float degrees = 180 / Pi;
    SceneObject& lean = feet.AddChild("Shadow");
    lean.SetLocalRotation(Quat::AboutZ((b + a) / 2 * degrees));
    lean.SetLocalScale({q + r, q - r, 1});
    auto& shade = lean.AddChild<SpriteRenderer>("Outline");
    shade.Object().SetLocalRotation(Quat::AboutZ((b - a) / 2 * degrees));
    shade.Picture = &outline;
    shade.Order = Order;
    shade.Tint = Tint;
    return lean;
}

void Cast(SpriteRenderer& picture) {
    const std::string name = picture.Picture ? picture.Picture->Name : "";
    if (const Sprite* outline = Sprites::Find("world/shade/" + name.substr(name.rfind('/') + 1)))
        Lay(picture.Object(), *outline, picture.Object().WorldScale().X < 0 ? -Aside : Aside);
}

namespace {

class PersonShadow : public Component {
public:
    Ref<SceneObject> Feet;

protected:
    void OnLateUpdate() override {
        constexpr float gone = 0.7f; // at that height it would be
        const SceneObject* lifted = Object().FindBelow("Lift");
        Feet->SetLocalScale(lifted ? Clamp01(1 - (lifted->Position().Y - Object().Position().Y) / gone) : 1);
        if (const Camera* camera = Camera::Main())
            Feet->SetRotation(camera->Object().Rotation());
    }
};

}

void Follow(SceneObject& person) {
    auto& shadow = person.Add<PersonShadow>();
    shadow.Feet = person.AddChild("Feet");
    Lay(*shadow.Feet, *Sprites::Get("world/shade/somebody"), Aside);
}

}
