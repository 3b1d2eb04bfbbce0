#pragma once

namespace ORVO::LevelEditor {

// The editor with everything in it, for a scene of its own. Behind the login at first.
void BuildEditor();

}
