#pragma once

#include "match3/model/LevelView.h"
#include "platform/SceneObject.h"
#include "player/DisplayInt.h"

#include <array>

namespace ORVO {

class Image;
class Label;

namespace UI {
struct Place;
}

}

namespace ORVO::Match3 {

// One goal of a level: what is to be collected, and how much of it. The display's own widgets follow the
// level; those of the dialogs stay as they were set, or follow the count.
class Match3UIGoal : public Component {
public:
    enum class Shows {
        Needed,   // before the level
        Progress, // while it runs; a check mark when it is met
        Result    // the same, and a cross as long as it isn't
    };
    static Match3UIGoal& Build(SceneObject& parent, UI::Place place, float size, Shows shows);

    Ref<Image> GoalIcon, GoalCheck, GoalFail;
    std::array<Ref<Image>, 2> OtherColors; // behind the icon of a goal that takes them all
    Ref<Label> GoalText;
    Shows Form = Shows::Needed;

    void SetGoal(const Goal& goal, LevelDifficulty difficulty);
    void Follow(const Goal& goal); // at once, without what flies there
    GoalType Type() const { return type; }

    void OnGoalCollected(const Goal& goal);
    void OnGoalIncreased(const Goal& goal);
    void AddDisplayScore(); // one of them has arrived
    void FadeOut();

private:
    void UpdateGoalText();
    void SetCheckMark();

    GoalType type = GoalType::Purple;
    int needed = 0;
    DisplayInt displayGoal;
};

// Fills two widgets with the goals of a level; those that it doesn't have are hidden. No more are ever shown.
using GoalWidgets = std::array<Ref<Match3UIGoal>, 2>;
void SetGoals(const GoalWidgets& widgets, const std::vector<Goal>& goals, LevelDifficulty difficulty);

}
