#pragma once

#include "editor/organizer/OrderView.h"

namespace ORVO::LevelEditor {

// A line for each level: its kind, its goals and what it is made of.
OrderView& BuildListView(SceneObject& parent, LevelOrder& order);
// Their pictures.
OrderView& BuildDetailedView(SceneObject& parent, LevelOrder& order);
// How many attempts should be lost at each place, as a curve of sliders.
OrderView& BuildDifficultyView(SceneObject& parent, LevelOrder& order);
// Which mechanics each level has, and whether they are spread well over the order.
OrderView& BuildBuildUpView(SceneObject& parent, LevelOrder& order);

// Which levels the variants of an A/B test have in place of others.
OrderView& BuildAbTestView(SceneObject& parent, LevelOrder& order);

// Of the level at a place, or that nobody has planned one yet.
Color GetLevelTypeColor(const LevelViewEditor* level);

}
