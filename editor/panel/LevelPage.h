#pragma once

namespace ORVO::LevelEditor {

class EditorPanel;

// What the player has to do, in how many moves, and what may come in meanwhile.
void AddLevelPage(EditorPanel& panel);

}
