#pragma once

#include <functional>
#include <optional>
#include <string>

namespace ORVO::LevelEditor {

// Saves what lies on the table under that name, after asking when there is such a level already. A `place` of
// the game's order is given to it; what stood there is kept, outside of the order. Whatever fails is said,
// and the table stays as it is.
void SaveTable(const std::string& name, const std::string& environment, std::optional<int> place = {});

// Takes the level out of Development, after asking when somebody else has saved it since it was loaded.
void DeleteLevel(const std::string& name, std::function<void()> done);

}
