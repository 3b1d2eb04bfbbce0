#pragma once

#include <string>

namespace ORVO {

// What the player should know about the files: a term of the game's texts, and what to fill in.
struct Notice {
    std::string Term; // "" for nothing
    std::string Value;
};

// The saved game lies in its folder more than once, so that damage to one file costs nothing. Each copy ends
// with a sum over its bytes.
namespace DatabaseCopy {

// To be called when nothing is being written: after each commit; and now and then, when nothing is wrong with
// the database. From one such copy to the next it stays: the newest may take damage over.
void Write(const std::string& database);
void WriteChecked(const std::string& database);

// Before the database is opened: puts the newest good copy in the place of a damaged one, which is kept
// beside it. Without one the game begins anew.
Notice Repair(const std::string& database);

}

}
