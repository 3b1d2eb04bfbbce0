/*
 * Opens a balloon whose tip stands on a given point, and slides its body along one axis to stay
 * within bounds. Open places the root, measures at full size and then grows it from nothing; Close
 * shrinks it and deactivates it. The state follows those tweens, and OnDisable returns it to
 * Closed. Build makes a root whose origin is the end of the tail, so that placing the root places
 * the tip.
 */
#include "kit/widgets/TooltipBalloon.h"

#include "kit/Skins.h"
#include "platform/Input.h"

#include <algorithm>

namespace ORVO {

namespace {

float Right(const Box& box) { return box.X + box.Width; }
float Top(const Box& box) { return box.Y + box.Height; }

// How far something has to move to lie within bounds. What is too large for them keeps to their beginning.
float Shift(float from, float to, float least, float most) {
    // From 150 to 230 within 0 to 200 gives -30; what already fits gives 0. The outer max lets the
    // lower bound win when both cannot be kept.
    return std::max(least - from, std::min(0.0f, most - to));
}

}

// Tells the side from where the tip lies relative to the body, whose positions must share a
// parent. Above is tested first, so it wins at the upper corners; a tip inside the body counts as
// Below.
TooltipBalloon::Tip TooltipBalloon::GetTipPosition() const {
    Vec3 tip = TipTransform->Object().LocalPosition() - BalloonTransform->Object().LocalPosition();
    Box body = BalloonTransform->LocalEdges();
    return tip.Y > Top(body)     ? Tip::Above
           : tip.X < body.X      ? Tip::Left
           : tip.X > Right(body) ? Tip::Right
                                 : Tip::Below;
}

void TooltipBalloon::Open(const UiRect& target) {
    Box edges = target.LocalEdges();
    Vec2 middle = edges.Centre();
    Vec2 point;
    // The tip touches the edge of the target that faces the body: a tip above its body means the
    // balloon hangs below, so it points at the lower edge.
    switch (GetTipPosition()) {
    case Tip::Above: point = {middle.X, edges.Y}; break;
    case Tip::Below: point = {middle.X, Top(edges)}; break;
    case Tip::Left: point = {Right(edges), middle.Y}; break;
    case Tip::Right: point = {edges.X, middle.Y}; break;
    }
    Open(target.Object().ToWorld().Point({point.X, point.Y, 0}));
}

void TooltipBalloon::Open(Vec3 position) {
    Object().SetActive(true);
    Object().SetPosition(position);
    state = State::Opening;
    if (BoundsTransform && BalloonTransform && TipTransform)
        CheckBalloonBounds();
    // Only now, since the check of the bounds leaves the scale at 1.
    Object().SetLocalScale(0);
    // A closing still under way would go on shrinking the balloon and then deactivate it.
    openCloseTween.Kill();
    openCloseTween =
        ScaleTo(Object(), 1, 0.3).With(Ease::OutBack).Then(*this, [this] { state = State::Opened; });
}

// Only the body moves; the tip stays on what it explains.
void TooltipBalloon::CheckBalloonBounds() {
    Object().SetLocalScale(1); // measured at its full size
    SceneObject& body = BalloonTransform->Object();
    Tip tip = GetTipPosition();
    // The body slides across the direction of its tip. That axis goes back to 0 first, so that
    // shifts from earlier openings do not add up.
    bool sideways = tip == Tip::Above || tip == Tip::Below;
    Vec3 place = body.LocalPosition();
    (sideways ? place.X : place.Y) = 0;
    place.Z = 0;
    body.SetLocalPosition(place);

    const Box edges = BalloonTransform->LocalEdges(), bounds = BoundsTransform->LocalEdges();
    auto inBounds = [&](float x, float y) {
        return BoundsTransform->Object().WorldToLocal(body.ToWorld().Point({x, y, 0}));
    };
    Vec3 least = inBounds(edges.X, edges.Y), most = inBounds(Right(edges), Top(edges));
    // Height is mirrored on its way into Shift and back, so a body too tall for the bounds keeps
    // to their top.
    if (sideways)
        place.X = Shift(least.X, most.X, bounds.X, Right(bounds));
    else // from above
        place.Y = -Shift(-most.Y, -least.Y, -Top(bounds), -bounds.Y);
    body.SetLocalPosition(place);
}

void TooltipBalloon::Close() {
    if (!IsOpen())
        return;
    state = State::Closing;
    openCloseTween.Kill();
    openCloseTween = ScaleTo(Object(), 0, 0.3).Then(*this, [this] { Object().SetActive(false); });
}

// Also runs when something above it is hidden. Switching itself off keeps the balloon from coming
// back half open when that is shown again.
void TooltipBalloon::OnDisable() {
    openCloseTween.Kill();
    state = State::Closed;
    Object().SetActive(false);
}

void TooltipBalloon::OnUpdate() {
    // Presses during the opening are ignored, so the one that opened the balloon cannot close it
    // at once.
    if (state != State::Opened || !CloseWhenClickOutside || !BalloonTransform || !Input::PressedNow())
        return;
    std::vector<SceneObject*> hits = Input::HitsAt(Input::PointerPosition());
    if (std::none_of(hits.begin(), hits.end(),
                     [&](SceneObject* hit) { return hit->IsBelow(BalloonTransform->Object()); }))
        Close();
}

TooltipBalloon& TooltipBalloon::Build(SceneObject& parent, UI::Words words, Vec2 size) {
    auto& balloon = UI::Area(parent, "Tooltip", {0, 0}, {0, 0}).Add<TooltipBalloon>();
    balloon.BuildBubble(size);
    UI::Text(balloon.BalloonTransform->Object(), std::move(words), {0, 0}, {size.X - 60, size.Y - 40}, 36);
    return balloon;
}

void TooltipBalloon::BuildBubble(Vec2 size) {
    SceneObject& root = Object();
    constexpr float overlap = 7; // the tail covers the body's outline where it leaves it
    float tail = Sprites::Get("ui/bubble-tail")->Height;
    // Stands on the tail: with a tail of 40 and a body 200 high, its middle is at 40 - 7 + 100 =
    // 133.
    SceneObject& body = UI::Area(root, "Body", {0, tail - overlap + size.Y / 2}, size);
    UI::Dress(body, UI::Skins::Bubble);
    Image& tip = UI::Picture(root, "ui/bubble-tail", {0, tail / 2});
    BalloonTransform = body.Rect();
    TipTransform = tip.Object().Rect();
    // Hidden until Open activates it.
    root.SetActive(false);
}

}
