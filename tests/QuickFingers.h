#pragma once

#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/Input.h"
#include "platform/Stages.h"
#include "tests/seen/Look.h"

#include <gtest/gtest.h>

namespace ORVO {

// Presses each button several times before it comes to rest, and lets go beside it, so that it does nothing.
// Afterwards all that can be pressed is as large as before.
inline void ExpectRestAfterQuickFingers(const SceneObject& dialog) {
    std::vector<std::pair<Button*, Vec3>> buttons;
    for (Button* button : dialog.GetAllInChildren<Button>())
        if (button->Object().IsActiveInScene() && IsInSight(button->Object()))
            buttons.emplace_back(button, button->Object().LocalScale());
    EXPECT_FALSE(buttons.empty()) << dialog.Name;
    for (const auto& [button, size] : buttons)
        for (int press = 0; press < 3; ++press) {
            Input::Press(OnScreen(button->Object()).Centre() * Stages::WindowSize());
            Engine::RunFor(0.03);
            Input::MoveTo({1, 1});
            Input::Release();
            Engine::RunFor(0.03);
        }
    Engine::RunFor(0.5);
    for (const auto& [button, size] : buttons)
        EXPECT_LT(Distance(button->Object().LocalScale(), size), 1e-3f)
            << button->Object().Name << " in " << dialog.Name;
}

}
