#pragma once

#include <string>

// What the game brings at a certain place of its order, whatever level designers have put there: a tool to
// try out, a word on the moves. A level that has a lesson of its own lets it wait for the next one without.
namespace ORVO::Match3::FirstTimes {

bool IsDue(const std::string& thing, int place); // on the player's level; at its own place each time
void Wait(const std::string& thing);
void HasCome(const std::string& thing); // the player has tried or read it
bool IsKnown(const std::string& thing);

}
