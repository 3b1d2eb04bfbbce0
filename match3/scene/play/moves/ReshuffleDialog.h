#pragma once

#include "platform/SceneObject.h"

namespace ORVO::Match3 {

// Says that the board is being shuffled because there is no move.
class ReshuffleDialog : public Component {
public:
    static Ref<ReshuffleDialog> Instance;
    static ReshuffleDialog& Build(SceneObject& canvas);

    bool InShowAnimation = false; // the blocks wait until it can be read
    void ShowDialog();
    void HideDialog();

protected:
    void OnCreate() override;
    void ListClipEvents(ClipEvents& events) override;
};

}
