/*
 * Places a speech balloon over a speaker or a fixed point in the world and keeps it there from
 * frame to frame. Open sets text and target and lets it grow; Close shrinks it and hands it back
 * to WorldUI. In between Place does the work: the object's origin is the tip of the tail, the body
 * is pushed aside from it to stay on the screen, and PointTail bends the tail back to the tip.
 * Small talk is smaller and also keeps clear of bars and clocks. The sign at the end shows the
 * player's name once there is one.
 */
#include "world/people/MessageBalloon.h"

#include "kit/Kit.h"
#include "kit/tutorials/TutorialLayer.h"
#include "platform/Drawing.h"
#include "platform/Interface.h"
#include "platform/Localisation.h"
#include "session/Player.h"
#include "world/WorldUI.h"

namespace ORVO {

static constexpr Vec2 Size = {500, 150};
static constexpr float FromEdge = 24;    // of the screen
static constexpr float SmallTalk = 0.7f; // its size: it doesn't cover the others
static constexpr float AboveButtons = 240;

void MessageBalloon::Open(const std::string& term, SceneObject* newTarget, Vec3 newOffset, bool newWaits) {
    Localizer->SetTerm(term);
    target = newTarget;
    // Tells a balloon that never had a target, whose offset is then a point in the world, from one
    // whose speaker has gone since.
    hasTarget = newTarget != nullptr;
    offset = newOffset;
    waits = newWaits;
    ContinueArrow->Object().SetActive(waits);
    closing = false;
    // Before it grows, so that it isn't seen at its former place first.
    Place();
    Object().SetLocalScale(0);
    scaling = ScaleTo(Object(), waits ? 1 : SmallTalk, 0.3).With(Ease::OutBack);
}

void MessageBalloon::Close() {
    if (closing || !Object().IsActive())
        return;
    closing = true;
    scaling = ScaleTo(Object(), 0, 0.15).Then(*this, [this] {
        // Opened again while it shrank: it is in use and must not be stored.
        if (!closing)
            return;
        Object().SetActive(false);
        if (WorldUI::Instance)
            WorldUI::Instance->StoreMessageBalloon(*this);
    });
}

void MessageBalloon::OnLateUpdate() {
    Place();
    const CanvasGroup* speaker = target ? target->Get<CanvasGroup>() : nullptr; // fades when in the way
    Object().Get<CanvasGroup>()->Alpha = speaker ? speaker->Alpha : 1;
}

// Of those badges in a column that lie beside the words.
float MessageBalloon::InnerEdge(const UiRect& bar, int inwards, Vec2 heights) const {
    // heights holds the lower and the upper end of the words. For a left bar at -900 that is 120
    // wide, a badge from 200 to 300 beside words from 100 to 250 gives -780; without such a badge
    // it stays -900.
    const SceneObject& screen = ParentRectTransform->Object();
    float edge = screen.WorldToLocal(bar.Object().Position()).X;
    for (int i = 0; i < bar.Object().ChildCount(); ++i) {
        const SceneObject& badge = bar.Object().Child(i);
        const std::array<Vec3, 4> corners = badge.Rect()->WorldCorners();
        if (badge.IsActive() && screen.WorldToLocal(corners[0]).Y < heights.Y &&
            screen.WorldToLocal(corners[2]).Y > heights.X)
            return edge + float(inwards) * bar.Size().X;
    }
    return edge;
}

// Beyond the bubble's corner it leans: slanted, so that its root stays on the edge. The object above it is
// turned and stretched for that, and the picture turned back.
void MessageBalloon::PointTail(float tip) {
    // The root stays within 190 of the middle. With the tip at 250 and the body 40 above it, the
    // slant is (190 - 250) / 40 = -1.5 and the stretch (1.5 + 2.5) / 2 = 2. Turn, stretch and turn
    // back together make a pure slant, which moves a point 40 below the root by 60 to the side,
    // right onto the tip.
    constexpr float farthest = Size.X / 2 - 60, flattest = 2.5f;
    const float root = Clamp(tip, -farthest, farthest);
    const float slant = Clamp((root - tip) / BalloonRect->LocalEdges().Y, -flattest, flattest);
    const float stretch = (std::abs(slant) + std::hypot(slant, 2.0f)) / 2;
    // Without the case for 0 the second call would get a negative zero, and atan2 would turn an
    // upright tail by 90 degrees.
    auto degrees = [slant](float x) { return slant == 0 ? 0 : std::atan2(2 * slant, x) / 2 * 180 / Pi; };
    UiRect& holder = *Tail->Object().Parent()->Rect();
    holder.SetAnchoredPosition({root, holder.AnchoredPosition().Y});
    holder.Object().SetLocalRotation(Quat::Euler({0, 0, degrees(slant * slant)}));
    holder.Object().SetLocalScale({stretch, 1 / stretch, 1});
    Tail->Object().SetLocalRotation(Quat::Euler({0, 0, -degrees(-slant * slant)}));
}

// Somebody may stand before what takes its time.
float MessageBalloon::AboveClocks(Vec2 place, float aside) const {
    // Only for small talk, whose scale is built in.
    const Camera& camera = *Camera::Main();
    const SceneObject& clocks = *WorldUI::Instance->StoryTaskTimerBalloonParent;
    const Box body = BalloonRect->LocalEdges();
    const float left = place.X + SmallTalk * (aside + body.X), right = left + SmallTalk * body.Width;
    for (int i = 0; i < clocks.ChildCount(); ++i) {
        const SceneObject& clock = clocks.Child(i);
        if (!clock.IsActiveInScene())
            continue;
        const std::array<Vec3, 4> corners = clock.Child(0).Rect()->WorldCorners();
        Vec2 low, high;
        if (!ParentRectTransform->ToLocal(camera.WorldToScreen(corners[0]), low) ||
            !ParentRectTransform->ToLocal(camera.WorldToScreen(corners[2]), high))
            continue;
        const float bottom = place.Y + SmallTalk * body.Y, top = bottom + SmallTalk * body.Height;
        // Lifts the balloon until its lower edge meets the clock's upper one: with the edge at 128
        // and a clock up to 200, place rises by 72. The next clock is compared with the raised
        // place.
        if (left < high.X && right > low.X && bottom < high.Y && top > low.Y)
            place.Y += high.Y - bottom;
    }
    return place.Y;
}

void MessageBalloon::Place() {
    const Camera* camera = Camera::Main();
    // The balloon then keeps its last place.
    if (!camera || (hasTarget && !target)) // whoever spoke has left
        return;
    Vec3 point = offset + (target ? target->Position() : Vec3());
    Vec2 place;
    if (!ParentRectTransform->ToLocal(camera->WorldToScreen(point), place))
        return;
    // The balloon stays on the screen, clear of what lies there, and its tail reaches to the speaker.
    const Box screen = ParentRectTransform->LocalEdges(),
              body = BalloonRect->LocalEdges(); // from the tail's tip
    const float scale = waits ? 1 : SmallTalk;
    float aside = 0;
    // Small talk whose speaker is beyond the left or right edge isn't held back and leaves the
    // screen along with them.
    if (Vec2 seen = camera->WorldToViewport(point); waits || (seen.X >= 0 && seen.X <= 1)) {
        Vec2 least = {screen.X + FromEdge, screen.Y + FromEdge};
        Vec2 most = {screen.X + screen.Width - FromEdge, screen.Y + screen.Height - FromEdge};
        if (!waits) {                                // small talk goes on while the display is there
            if (!WorldUI::Instance->IsChooserOpen()) // the bars are hidden then
                most.Y = screen.Y + screen.Height - BelowBars;
            least.Y = screen.Y + AboveButtons;
        }
        place.X = Clamp(place.X, least.X, most.X);
        // Leaves room above the tip for the gap and the whole body.
        place.Y = Clamp(place.Y, least.Y, most.Y - body.Y - body.Height);
        if (!waits) {
            // Needs the final height of the tip from the lines above. The bars narrow the limits
            // only after that, so they push the body aside but not the tip.
            const Vec2 heights = Vec2(body.Y, body.Y + body.Height) * scale + Vec2(place.Y, place.Y);
            least.X = std::max(least.X, InnerEdge(*WorldUI::Instance->LeftBar, 1, heights));
            most.X = std::min(most.X, InnerEdge(*WorldUI::Instance->RightBar, -1, heights));
        }
        const float half = scale * Size.X / 2;
        // Divided by the scale because the body lies inside the scaled object. Small talk has a
        // half width of 175: with a limit of 936 and the tip at 900, the body moves by (761 - 900)
        // / 0.7, about -199.
        aside = (Clamp(place.X, least.X + half, most.X - half) - place.X) / scale;
    }
    if (!waits)
        place.Y = AboveClocks(place, aside);
    Object().Rect()->SetAnchoredPosition(place);
    BalloonRect->SetAnchoredPosition({aside, 0});
    // Seen from the middle of the body, the tip lies as far the other way.
    PointTail(-aside);
}

MessageBalloon& MessageBalloon::Build(SceneObject& parent) {
    SceneObject& object = UI::Area(parent, "MessageBalloon", {0, 0}, {10, 10});
    auto& balloon = object.Add<MessageBalloon>();
    object.Add<CanvasGroup>();
    SceneObject& body = UI::Balloon(object, {0, 0}, Size);
    balloon.BalloonRect = body.Rect();
    // Takes the last child as the tail, so this has to come before anything else is added to the
    // body.
    balloon.Tail = body.Child(body.ChildCount() - 1).Rect();
    SceneObject& root = UI::Area(body, "Tail", UI::Bottom(0, 0), {0, 0});
    // The extra object between body and tail is the one that PointTail moves, turns and stretches.
    balloon.Tail->Object().SetParent(&root);
    // Puts the pivot where the tail meets the body's lower edge: with 40 below that edge and a
    // tail 50 high it is 0.8, and 10 reach into the body.
    balloon.Tail->SetPivot({0.5f, body.Rect()->LocalEdges().Y / balloon.Tail->Size().Y}); // it leans there
    balloon.Tail->SetAnchoredPosition({0, 0});
    balloon.ContinueArrow = AddContinueArrow(body, {-18, -6}); // beside the words
    balloon.ContinueArrow->Object().SetLocalScale(0.72f);
    Label& text = UI::Text(body, "", {0, 0}, {400, 110}, 34);
    balloon.Localizer = text.Object().Add<Localiser>();
    balloon.ParentRectTransform = parent.Rect();
    return balloon;
}

// --- The sign ---

void SignName::OnStart() {
    // An empty sign until OnUpdate finds a name.
    if (!Player::Instance.GetPlayerName())
        NameLocalizer->Object().SetActive(false);
}

void SignName::OnUpdate() {
    SceneObject& text = NameLocalizer->Object();
    // The first name comes with particles, a later change without. The change flag is taken back
    // only while the text is shown, so it isn't lost before that.
    if (!text.IsActive() && Player::Instance.GetPlayerName()) {
        text.SetActive(true);
        NameLocalizer->Apply();
        if (NameChangeParticle)
            NameChangeParticle->Play();
    } else if (text.IsActive() && std::exchange(Player::Instance.PlayerHasChangedName, false))
        NameLocalizer->Apply();
}

}
