#pragma once

#include "platform/Controls.h"
#include "platform/SceneObject.h"

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

class Animator;

// A button whose click counts at a moment of its own animation.
class AnimatedButton : public Button {
protected:
    void Press() override;
    void ListClipEvents(ClipEvents& events) override;
};

// Starts the same animation on several objects, one after the other.
class AnimationOffsetController : public Component {
public:
    struct AnimationOffsetParameters {
        Ref<ORVO::Animator> Animator;
        float Offset = 0;
        std::string TriggerName = "Activate";
    };
    std::vector<AnimationOffsetParameters> AnimatedObjects;

protected:
    void OnEnable() override;
};

// Lets a clip call what its object's builder chose, by number or name.
class AnimationTrigger : public Component {
public:
    struct AnimationTriggerDefinition {
        std::string TriggerName;
        std::function<void()> TriggerHandler;
    };
    std::vector<AnimationTriggerDefinition> TriggerEvents;

    void FireTrigger(int index);
    void FireTriggerByName(const std::string& label);

protected:
    void ListClipEvents(ClipEvents& events) override;
};

// Lets clips drive values of the material of the picture on its own object.
class MaterialAnimator : public Component {
public:
    std::string Float1Name, Float2Name;
    float Float1Value = 0, Float2Value = 0;

protected:
    void OnUpdate() override;
    float* AnimatedField(std::string_view name) override;
};

class Rotator : public Component {
public:
    Vec3 Speed; // degrees a second about its own axes

protected:
    void OnUpdate() override;
};

}
