#pragma once

#include "kit/Kit.h"
#include "platform/SceneObject.h"

namespace ORVO {

struct Sprite;

// A window of the guest house, with whoever looks out of it. Guests come up from behind the sill and leave
// the same way; in the meantime they breathe.
class GuestWindow : public Component {
public:
    enum class View { None, Boarded, Curtains, Empty, Arrived, Staying };

    Ref<Image> Guest;

    void Show(View view, const Sprite* guest = nullptr);
    Vec3 GuestPosition() const { return pane->Position(); }

    static constexpr Vec2 Size = {322, 370};
    static GuestWindow& Build(SceneObject& parent, UI::Place place);
    // The clock of a stay. Any time fits into it, so that its letters keep their size.
    static Label& Countdown(SceneObject& parent);
    // What the guest will pay, on a plate of its own above the curtains. Its parent shows and hides it.
    static Label& Promise(SceneObject& parent, const char* icon);

protected:
    void OnUpdate() override;

private:
    void Enter();
    void Leave();

    View shown = View::None;
    Ref<SceneObject> pane; // shows no more of the guest than the window does
    Ref<Image> inside, insideLit, frame, flowers, curtains, boards;
    Tween moving;
};

}
