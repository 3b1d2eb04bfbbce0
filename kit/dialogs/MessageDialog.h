#pragma once

#include "platform/SceneObject.h"

#include <functional>

namespace ORVO {

// A small animated panel that is no `Dialog`: its scene binds it to buttons.
class MessageDialog : public Component {
public:
    std::function<void()> OnClose;

    void OpenDialog();
    void CloseDialog();

protected:
    void ListClipEvents(ClipEvents& events) override;
};

}
