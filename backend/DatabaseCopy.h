#pragma once

#include <string>

namespace ORVO {

// The saved game lies in its folder more than once, so that damage to one file costs nothing. Each copy ends
// with a sum over its bytes.
namespace DatabaseCopy {

// To be called when nothing is being written: after each commit, and at each start.
void Write(const std::string& database);
void WriteAtStart(const std::string& database);

// Before the database is opened: puts the newest good copy in the place of a damaged one, which is kept
// beside it. Without one the game begins anew. Returns what the player should know about it.
std::string Repair(const std::string& database);

}

}
