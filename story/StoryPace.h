#pragma once

#include <string>
#include <vector>

namespace ORVO {

class StoryBook;

// Waits in which the story would stand still, by file and line: a level is won, and the story book has
// nothing to pay for. It tries every order of the tasks, for somebody who wins a level every three minutes,
// spends the diamonds as soon as they suffice for anything, and pays for no clock.
std::vector<std::string> StandsStill(const StoryBook& book);

}
