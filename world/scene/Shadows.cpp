/*
 * Lays flat, tinted outlines on the ground as shadows, leaning aside and down from the feet of
 * their thing. Both ways in build the same pair of nested objects: a standing picture gets its
 * shadow once, while a mover also gets a component that adjusts it after each frame's movement.
 */
#include "world/scene/Shadows.h"

#include "platform/Drawing.h"
#include "platform/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace ORVO::Shadows {

static constexpr float Aside = 0.42f, Down = 0.3f; // so far reaches the shadow of what is a unit high
static const Color Tint = Color::Hex(0x17402c, 0.42f);

// An object can turn and stretch, but not lean. Turned, stretched and turned back it does: these are the
// three steps for what takes upright to `aside`, -`Down`.
static SceneObject& Lay(SceneObject& feet, const Sprite& outline, float aside) {
    // This splits the matrix with columns (1, 0) and (`aside`, -`Down`) into turn, stretch and
    // turn. For an `aside` of 0.42, q is about 0.41 and r 0.68, so the stretch is 1.09 by -0.27.
    // The negative one flips the outline downwards, and their product is -`Down`.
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

// The scale is read only here, so a picture must be mirrored before the call. Leaning the other
// way inside a mirrored parent makes the shadow still fall to the right.
void Cast(SpriteRenderer& picture) {
    const std::string name = picture.Picture ? picture.Picture->Name : "";
    if (const Sprite* outline = Sprites::Find("world/shade/" + name.substr(name.rfind('/') + 1)))
        Lay(picture.Object(), *outline, picture.Object().WorldScale().X < 0 ? -Aside : Aside);
}

bool IsShadow(const SceneObject& object) {
    const auto* outline = object.GetInChildren<SpriteRenderer>();
    return outline && outline->Order == Order && outline->Object().Parent() == &object;
}

namespace {

class MovingShadow : public Component {
public:
    Ref<SceneObject> Feet, Outline;

protected:
    void OnLateUpdate() override {
        constexpr float gone = 0.7f; // at that height it would be
        const SceneObject *figure = Object().FindChild("Figure"), *lifted = Object().FindBelow("Lift");
        const float lift = lifted ? (lifted->Position().Y - Object().Position().Y) / gone : 0;
        const float size = Clamp01(1 - std::max(lift, 0.0f));
        // Lifted by 0.35, half of `gone`, the shadow shrinks to half its size. Sunk by 0.35, it
        // keeps its width and is half as long.
        Feet->SetLocalScale({size, size * (1 + std::min(lift, 0.0f)), 1});
        // Mirrors the outline inside the lean, so somebody who turns round doesn't throw the
        // shadow to the other side.
        Outline->SetLocalScale({std::copysign(1.0f, figure->LocalScale().X), 1, 1});
        if (const Camera* camera = Camera::Main())
            Feet->SetRotation(camera->Object().Rotation());
    }
};

}

void Follow(SceneObject& mover, const std::string& name) {
    auto& shadow = mover.Add<MovingShadow>();
    shadow.Feet = mover.AddChild("Feet");
    shadow.Outline = Lay(*shadow.Feet, *Sprites::Get("world/shade/" + name), Aside).Child(0);
}

}
