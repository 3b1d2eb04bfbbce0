#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"

namespace ORVO {

class UpgradeGroup;

// Teaches that decorations come in several looks. The first time that one is chosen, a look has to be picked
// before anything else counts. Some levels later the player learns to do it again: a decoration is to be
// held, and choosing costs nothing then.
class DecorationLesson : public Component {
public:
    static Ref<DecorationLesson> Instance;

    bool Begin();                             // with a decoration to hold; false when it isn't due
    void AwaitChoice() { step = Step::Pick; } // the next one
    bool AwaitsHold() const { return step == Step::Hold; }
    bool AwaitsPick() const { return step == Step::Pick; } // until then nothing else may be done
    bool IsAbout(const UpgradeGroup& group) const { return decoration.Get() == &group; }

    Vec3 HandPosition() const; // on the sheet of the lessons, which goes with the camera
    void ShowHand(bool shown); // the ring under the finger takes its place

    // What the player has done.
    void OnHeld();
    void OnPicked();
    void OnChosen(const UpgradeGroup& group); // or left as it was

protected:
    int CreateOrder() const override { return -3; } // decorations ask for it
    void OnCreate() override { Instance = this; }

private:
    void PointAtDecoration();

    enum class Step { None, Hold, Pick };
    Step step = Step::None;
    Ref<UpgradeGroup> decoration; // until its look is chosen
    BusyCounter::Guard view; // the camera stays with it
};

}
