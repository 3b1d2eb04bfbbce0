#pragma once

#include "editor/kit/EditorKit.h"

namespace ORVO::Match3 {
struct LevelView;
}

namespace ORVO::LevelEditor {

Match3::LevelView& Settings(); // of the level on the table

// Fields of the panel's pages. They show a number of the design as it is, and change it while they are used.
struct Setting {
    std::function<int()> Get;
    std::function<void(int)> Set;
    int Least = 0, Most = 9999;

    Setting() = default;
    Setting(std::function<int()> get, std::function<void(int)> set, int least = 0, int most = 9999)
        : Get(std::move(get)), Set(std::move(set)), Least(least), Most(most) {}
    // One that is just a number somewhere.
    explicit Setting(std::function<int&()> number, int least = 0, int most = 9999)
        : Get(number), Set([number](int value) { number() = value; }), Least(least), Most(most) {}
};

// What is typed counts at once, when it is a number within the limits. With a hint it can be empty, which is
// 0.
TextField& NumberField(SceneObject& parent, UI::Place place, float width, Setting setting,
                       const std::string& hint = "");
DropDown& ChoiceField(SceneObject& parent, std::vector<std::string> choices, UI::Place place, float width,
                      Setting setting);
Toggle& SwitchField(SceneObject& parent, const char* picture, UI::Place place, float size, Setting setting);

}
