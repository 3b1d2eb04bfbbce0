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
    hasTarget = newTarget != nullptr;
    offset = newOffset;
    waits = newWaits;
    ContinueArrow->Object().SetActive(waits);
    closing = false;
    Place();
    Object().SetLocalScale(0);
    scaling = ScaleTo(Object(), waits ? 1 : SmallTalk, 0.3).With(Ease::OutBack);
}

void MessageBalloon::Close() {
    if (closing || !Object().IsActive())
        return;
    closing = true;
    scaling = ScaleTo(Object(), 0, 0.15).Then(*this, [this] {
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

// Of a column of badges, if there are any in it.
float MessageBalloon::InnerEdge(const UiRect& bar, int inwards) const {
    float edge = ParentRectTransform->Object().WorldToLocal(bar.Object().Position()).X;
    for (int i = 0; i < bar.Object().ChildCount(); ++i)
        if (bar.Object().Child(i).IsActive())
            return edge + float(inwards) * bar.Size().X;
    return edge;
}

// Somebody may stand before what takes its time.
float MessageBalloon::AboveClocks(Vec2 place, float aside) const {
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
        if (left < high.X && right > low.X && bottom < high.Y && top > low.Y)
            place.Y += high.Y - bottom;
    }
    return place.Y;
}

void MessageBalloon::Place() {
    const Camera* camera = Camera::Main();
    if (!camera || (hasTarget && !target)) // whoever spoke has left
        return;
    Vec3 point = offset + (target ? target->Position() : Vec3());
    Vec2 place;
    if (!ParentRectTransform->ToLocal(camera->WorldToScreen(point), place))
        return;
    // The balloon stays on the screen, and its tail below the speaker.
    Box screen = ParentRectTransform->LocalEdges(), body = BalloonRect->LocalEdges(); // from the tail's tip
    float aside = 0;
    if (Vec2 seen = camera->WorldToViewport(point); waits || (seen.X >= 0 && seen.X <= 1)) {
        Vec2 least = {screen.X + FromEdge, screen.Y + FromEdge};
        Vec2 most = {screen.X + screen.Width - FromEdge, screen.Y + screen.Height - FromEdge};
        if (!waits) {                                // small talk goes on while the display is there
            if (!WorldUI::Instance->IsChooserOpen()) // the bars are hidden then
                most.Y = screen.Y + screen.Height - BelowBars;
            least.Y = screen.Y + AboveButtons;
            least.X = std::max(least.X, InnerEdge(*WorldUI::Instance->LeftBar, 1));
            most.X = std::min(most.X, InnerEdge(*WorldUI::Instance->RightBar, -1));
        }
        float half = Size.X / 2, tail = half - 60;
        place.Y = Clamp(place.Y, least.Y, most.Y - body.Y - body.Height);
        place.X = Clamp(place.X, least.X + half - tail, most.X - half + tail);
        aside = Clamp(place.X, least.X + half, most.X - half) - place.X;
    }
    if (!waits)
        place.Y = AboveClocks(place, aside);
    Object().Rect()->SetAnchoredPosition(place);
    BalloonRect->SetAnchoredPosition({aside, 0});
    Tail->SetAnchoredPosition({-aside, Tail->AnchoredPosition().Y});
}

MessageBalloon& MessageBalloon::Build(SceneObject& parent) {
    SceneObject& object = UI::Area(parent, "MessageBalloon", {0, 0}, {10, 10});
    auto& balloon = object.Add<MessageBalloon>();
    object.Add<CanvasGroup>();
    SceneObject& body = UI::Balloon(object, {0, 0}, Size);
    balloon.BalloonRect = body.Rect();
    balloon.Tail = body.Child(body.ChildCount() - 1).Rect();
    balloon.ContinueArrow = AddContinueArrow(body, {-18, -6}); // beside the words
    balloon.ContinueArrow->Object().SetLocalScale(0.72f);
    Label& text = UI::Text(body, "", {0, 0}, {400, 110}, 34);
    balloon.Localizer = text.Object().Add<Localiser>();
    balloon.ParentRectTransform = parent.Rect();
    return balloon;
}

// --- The sign ---

void SignName::OnStart() {
    if (!Player::Instance.GetPlayerName())
        NameLocalizer->Object().SetActive(false);
}

void SignName::OnUpdate() {
    SceneObject& text = NameLocalizer->Object();
    if (!text.IsActive() && Player::Instance.GetPlayerName()) {
        text.SetActive(true);
        NameLocalizer->Apply();
        if (NameChangeParticle)
            NameChangeParticle->Play();
    } else if (text.IsActive() && std::exchange(Player::Instance.PlayerHasChangedName, false))
        NameLocalizer->Apply();
}

}
