#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"

namespace ORVO::Match3 {

// Says that the board is being shuffled because there is no move.
class ReshuffleDialog : public Component {
public:
    static ReshuffleDialog& Build(SceneObject& bars);

    void Show(bool shown);

protected:
    void OnCreate() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    BusyCounter::Guard appearing; // the pieces wait until it can be read
};

}
