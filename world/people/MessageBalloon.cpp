#include "world/people/MessageBalloon.h"

#include "kit/Kit.h"
#include "platform/Localisation.h"
#include "session/Player.h"
#include "world/WorldUI.h"

namespace ORVO {

void MessageBalloon::Open(const std::string& term, SceneObject* newTarget, Vec3 newOffset) {
    Localizer->SetTerm(term);
    target = newTarget;
    hasTarget = newTarget != nullptr;
    offset = newOffset;
    closing = false;
    Place();
    Object().SetLocalScale(0);
    scaling = ScaleTo(Object(), 1, 0.3).With(Ease::OutBack);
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

void MessageBalloon::OnLateUpdate() { Place(); }

void MessageBalloon::Place() {
    const Camera* camera = Camera::Main();
    if (!camera || (hasTarget && !target)) // whoever spoke has left
        return;
    Vec3 point = offset + (target ? target->Position() : Vec3());
    Vec2 place;
    if (ParentRectTransform->ToLocal(camera->WorldToScreen(point), place))
        Object().Rect()->SetAnchoredPosition(place);
}

MessageBalloon& MessageBalloon::Build(SceneObject& parent) {
    SceneObject& object = UI::Area(parent, "MessageBalloon", {0, 0}, {10, 10});
    auto& balloon = object.Add<MessageBalloon>();
    SceneObject& body = UI::Balloon(object, {0, 0}, {460, 150});
    balloon.BalloonRect = body.Rect();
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
