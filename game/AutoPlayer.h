#pragma once

#include "platform/SceneObject.h"

#include <functional>
#include <string>

namespace ORVO {

// Plays the game in place of a person, through the same buttons and swipes. Each area says what a player
// would do next in its scene:
//
//     AutoPlayer::Add("Welcome", [] { return AutoPlayer::Press<WelcomeScreen>(…); });
//
// Every half second the first of the scene's acts that finds something to do does it. Acts for scene ""
// come first, in any scene.
class AutoPlayer : public Component {
public:
    using Act = std::function<bool()>; // whether it did something
    static void Add(std::string scene, Act act);
    static void Begin();
    // What it has done since then, in a sentence.
    static std::string Report();

    // Taps the middle of an object, if it can be reached there.
    static bool Tap(const SceneObject* object);
    // Taps the first button of that name that can be clicked.
    static bool TapButton(std::string_view name);
    // The same for one that leads to a level: an ordinary person takes a while before.
    static bool TapPlay(std::string_view name);

protected:
    void OnUpdate() override;

private:
    double next = 0;
};

}
