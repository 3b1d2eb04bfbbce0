#pragma once

namespace ORVO::LevelEditor {

class EditorPanel;

// Which colours come in how often, and what makes the level easier or harder than that.
void AddDifficultyPage(EditorPanel& panel);

}
