#pragma once

#include "base/Error.h"
#include "editor/grid/LevelDesign.h"

#include <string>

namespace ORVO::LevelEditor {

// What the designer is told. The title names the page of the panel where it can be mended.
struct Notice {
    std::string Title, Message;
};

// What was asked for isn't done.
class Refusal : public Error {
public:
    Refusal(const std::string& title, const std::string& message) : Error(message), Says{title, message} {}
    Notice Says;
};

void ValidateValidLevelName(const std::string& name); // throws a refusal
void ValidateGrid(const LevelDesign& design);

// Who has to get all cookies can hardly do so where chestnuts keep coming in above them. Only a warning.
std::optional<Notice> WarnOfChestnuts(const LevelDesign& design, const Cells& underCookies);
std::optional<Notice> WarnOfCookiesBelow(const LevelDesign& design, Point chestnutEntry);
std::optional<Notice> WarnOfChestnuts(const LevelDesign& design, const Match3::WormHole& hole);

// Whether things would go round and round.
bool AreValidWormholes(const LevelDesign& design);
inline const Notice EndlessWormholes = {"Grid tab", "Endless wormholes not allowed."};

// A hive and a cookie share a cell only with grass or stone between them. Throws where they touch now.
void ValidateHives(const LevelDesign& design, const Cells& changed);

}
