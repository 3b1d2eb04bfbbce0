/*
 * Builds a second world from a layout text under an inactive root, keeps the layout's complaints
 * in Problems, and destroys the root and clears the ground when it goes out of scope.
 */
#pragma once

#include "platform/Scenes.h"
#include "platform/Walking.h"
#include "world/World.h"
#include "world/WorldCamera.h"
#include "world/objects/WeatherControl.h"
#include "world/people/WorldCharacterController.h"
#include "world/scene/WorldLayout.h"

namespace ORVO {

// What a text of assets/world makes, beside the game's own. It sleeps, for as long as it is looked at.
struct OtherWorld {
    explicit OtherWorld(const std::string& text) {
        Root.SetActive(false);
        Things.WorldTransform = Root.AddChild("Things");
        auto& eye = Root.AddChild<WorldCamera>("Eye");
        eye.Object().Add<Camera>();
        Things.WorldCamera = eye;
        WorldLayout layout(Things);
        layout.Read("t", text);
        layout.Read("the next one", "");
        layout.Finish();
        Problems = layout.Problems;
    }
    ~OtherWorld() {
        Root.Destroy();
        Ground::Clear();
    }
    // Members are made in the order of their declaration and destroyed in reverse, so Build must
    // stay before the root and its components.
    Building Build;
    SceneObject& Root = Scenes::AddRoot("Other World");
    World& Things = Root.Add<World>();
    WorldCharacterController& People = Root.Add<WorldCharacterController>();
    WeatherControl& Weather = Root.Add<WeatherControl>();
    std::vector<std::string> Problems;
};

}
