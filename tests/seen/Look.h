#pragma once

#include "platform/Drawing.h"

#include <compare>
#include <string>
#include <vector>

namespace ORVO {

// One of the things that can be seen. All kept texts look with these eyes, and only choose what they write
// down, and when.
struct Thing {
    const SceneObject* Object = nullptr;
    const Drawable* Draws = nullptr;     // none: a hole that a lesson leaves in what dims the rest
    const SceneObject* Canvas = nullptr; // none: it stands in the scene itself

    // "icon/coin", "plain", "line", "hole"; "" for effects. Of words which of the game's texts it is, with
    // what is filled in, "LEVEL/NUMBER 30", or else themselves: "'900'".
    std::string Name;
    std::string Filled;   // " 28%" of a bar
    bool IsLoose = false; // words of a text or a clock, which are as wide as they please
    float Alpha = 1;      // how much one sees of it, with the groups around it
    Box Fills;            // its picture or its letters, in units of its object

    std::string Size() const; // " x1.2", " x-1/1" as in a mirror, "" as it was made
    Box OnScreen() const;     // in parts of the window
    bool Dims() const;        // all that it lies over
    bool LiesOver(const Thing& other) const { return Drawn > other.Drawn; }

    struct Step {
        int Layer, Order;
        long Near;
        int Number;
        auto operator<=>(const Step&) const = default;
    };
    std::vector<Step> Drawn; // in what, from the outermost on, and when in there
};

// From the roots or an object down, but for what is left out, with all below it.
using LeftOut = bool (*)(const SceneObject&);
std::vector<Thing> LookAround(LeftOut isLeftOut = nullptr);
std::vector<Thing> LookAt(const SceneObject& root);

Matrix PlaceOf(const SceneObject& object); // in its canvas, or else in the scene
// In parts of the window, from its lower left corner on.
Box OnScreen(const SceneObject& object);
bool IsInSight(const SceneObject& object); // its middle, which no mask above it cuts off

std::string Tenth(float value); // what lies between two of them doesn't depend on the last bit
std::string HexOf(Color color); // "#7a4a26"
// What isn't shown as it was made: " #7a4a26", and " a0.5" when one can see through it.
std::string TintOf(Color color);
std::string FaintnessOf(float alpha);

}
