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

void MakeFolder(const std::string& database); // where it lies; only the user can look into it

// To be called after each commit. Returns what it has copied. Now and then, when nothing is wrong with the
// database, there is a second copy, which stays until the next such: the newest may take damage over.
std::string Write(const std::string& database, bool isChecked);

// True when the file was put back, and has to be opened again. What was damaged or replaced by an older one
// is kept beside it. It stays when another program has worked on it since.
bool PutBack(const std::string& database, const std::string& bytes);

// Before the database is opened: puts the newest good copy in the place of a damaged one, which is kept
// beside it. Without one the game begins anew.
Notice Repair(const std::string& database);

}

}
