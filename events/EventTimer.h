#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class Label;

namespace UI {
struct Place;
}

// A clock that says how long something still runs.
class EventTimer : public Component {
public:
    static EventTimer& Build(SceneObject& parent, UI::Place place, float width = 210);

    std::int64_t EndTime = 0; // of the server's clock

private:
    void OnUpdate() override;
    Ref<Label> text;
};

}
