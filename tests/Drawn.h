#pragma once

#include <functional>
#include <string>

namespace ORVO {

class SceneObject;

// How exactly a part of the interface is drawn, from back to front:
//
//     == the chooser at 0 -380
//     icon/lock 80 -75, 76x76 #ff8800 a0.5 r90         its middle and size in units of the screen
//     '900' 0 3, 84x41                                 words: of the letters, wherever their room is
//     LEVEL/SKIP 0 3, …x41                             those of ../assets/texts are as wide as they please
//
// "sliced" and the like say how a picture fills its place, "a" how much one sees of it, "r" how it is turned,
// "cut" how much of it is seen. `restless` begins the names of what never stands still, and is left out. To
// be kept with `CompareWithKept("drawn", …)`.
std::string DrawnBelow(const std::string& title, const SceneObject& root, const std::string& restless = "");
// … and how it moves, while that time passes: what is new or has changed, ten times a second. `meanwhile` is
// what the player does as often.
std::string MovedBelow(const std::string& title, const SceneObject& root, double seconds,
                       const std::string& restless = "", const std::function<void()>& meanwhile = {});

}
