#pragma once

#include "kit/Kit.h"
#include "platform/Tween.h"

namespace ORVO {

class UiRect;

// A balloon that explains a piece of the interface. Its tip lies on that piece; its body keeps inside an
// area, and it goes when the player presses anywhere else.
//
//     auto& hint = TooltipBalloon::Build(dialog.Object(), "DIALOGS/LIVES/INFO", {520, 150});
//     info.Clicked.Add(hint, [&] { hint.Open(*info.Object().Rect()); });
class TooltipBalloon : public Component {
public:
    bool CloseWhenClickOutside = true;
    Ref<UiRect> BoundsTransform; // where the body must stay; may be absent
    Ref<UiRect> BalloonTransform, TipTransform;

    void Open(const UiRect& target); // at the edge that the tip points to
    void Open(Vec3 position);
    void Close();
    bool IsOpen() const { return state == State::Opening || state == State::Opened; }

    // Built closed, pointing down.
    static TooltipBalloon& Build(SceneObject& parent, UI::Words words, Vec2 size);

protected:
    void BuildBubble(Vec2 size); // closed, pointing down
    void OnUpdate() override;
    void OnDisable() override; // with what it explains

private:
    enum class State { Closed, Closing, Opening, Opened } state = State::Closed;
    enum class Tip { Above, Below, Left, Right };
    Tip GetTipPosition() const;
    void CheckBalloonBounds();
    Tween openCloseTween;
};

}
