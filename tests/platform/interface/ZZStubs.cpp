// TEMPORARY: until the drawing lands
#include "base/Text.h"
#include "platform/Drawing.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Stages.h"
#include <algorithm>
namespace ORVO {
struct ShapedText {
    std::vector<Label::Character> c;
    std::vector<Label::Mesh> m;
};
static std::vector<Camera*> cams;
Camera* Camera::Main() { return cams.empty() ? nullptr : cams.back(); }
void Camera::OnEnable() { cams.push_back(this); }
void Camera::OnDisable() { std::erase(cams, this); }
Vec2 Camera::PixelSize() const { return Stages::WindowSize(); }
float Camera::Aspect() const { return PixelSize().X / PixelSize().Y; }
Vec3 Camera::Forward() const { return Object().Forward(); }
Vec2 Camera::WorldToViewport(Vec3 p) const {
    Vec3 l = Object().ToWorld().Inverse().Point(p);
    float h = Orthographic ? HalfHeight : l.Z * std::tan(FieldOfView * Pi / 360);
    return {0.5f + l.X / (2 * h * Aspect()), 0.5f + l.Y / (2 * h)};
}
Vec2 Camera::WorldToScreen(Vec3 p) const { return WorldToViewport(p) * PixelSize(); }
Ray Camera::ScreenToRay(Vec2 s) const {
    Vec2 v = {s.X / PixelSize().X * 2 - 1, s.Y / PixelSize().Y * 2 - 1};
    float h = Orthographic ? HalfHeight : std::tan(FieldOfView * Pi / 360);
    Vec3 side = {v.X * h * Aspect(), v.Y * h};
    const Matrix& m = Object().ToWorld();
    if (Orthographic)
        return {m.Point(side), Forward()};
    return {m.Origin, m.Direction(side + Vec3(0, 0, 1)).Normalised()};
}
void Image::Draw(DrawList&, Color) {}
Label::Label() = default;
Label::~Label() = default;
void Label::Draw(DrawList&, Color) {}
void Label::SetText(std::string t) { text = t; }
void Label::SetLook(std::string_view) {}
void Label::SetLocalised(std::string t, std::vector<std::string>) { text = t; }
Vec2 Label::TextSize() const { return {Length(text) * Size / 2, Size}; }
int Label::CharacterCount() const { return Length(text); }
const std::vector<Label::Character>& Label::Characters() {
    shaped = std::make_unique<ShapedText>();
    shaped->m.resize(1);
    float x = Object().Rect()->LocalEdges().X;
    for (char32_t c : ORVO::Characters(text)) {
        shaped->c.push_back({c != ' ', 0, int(shaped->m[0].Vertices.size()), 0});
        if (c != ' ')
            for (float at : {x, x, x + Size / 2, x + Size / 2})
                shaped->m[0].Vertices.push_back({Vec3(at, 0, 0), {}});
        x += Size / 2;
    }
    return shaped->c;
}
std::vector<Label::Mesh>& Label::Meshes() { return shaped->m; }
}
