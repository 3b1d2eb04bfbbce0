#pragma once

#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

class Dialog;

// What stands around the picture of the world: bars, buttons, and the registry of its dialogs.
class WorldUI : public Component {
public:
    static Ref<WorldUI> Instance;

    std::vector<Ref<Dialog>> AllDialogs;

    void CloseAllDialogs();
    void HideElements();
    void ShowElements();
    bool HasSentLives() const { return false; }
    bool HasLiveRequests() const { return false; }

protected:
    int CreateOrder() const override { return -3; }
    void OnCreate() override { Instance = this; }
};

}
