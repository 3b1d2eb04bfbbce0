#pragma once

#include <stdexcept>
#include <string>

namespace ORVO {

// The one kind of failure that the game raises itself. Its text is written for the person who
// reads the log, or for the designer who sees it in the editor.
class Error : public std::runtime_error {
public:
    explicit Error(const std::string& text) : std::runtime_error(text) {}
};

}
