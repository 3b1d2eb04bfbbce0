#pragma once

#include "match3/model/LevelView.h"

#include <string>
#include <vector>

namespace ORVO::LevelEditor {

// What a level is made of, for somebody who looks over hundreds of them: an id for each kind of thing on its
// first board, with the most layers that it has there ("Chain_2").
struct LevelIcons {
    std::vector<std::string> Blockers, Helpers, Miscs;
};
LevelIcons IconsOf(const Match3::LevelView& level);

// The name of the sprite for such an id; "" for an unknown one.
std::string IconPicture(const std::string& id);

}
