#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// The wing of a gate, hung on its left edge. It swings open for whoever walks through, and shuts behind them.
class GardenGate : public Component {
public:
    float Opened() const { return opened; } // 0 to 1

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    float opened = 0, width = 1;
};

}
