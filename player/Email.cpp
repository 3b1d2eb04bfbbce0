/*
 * Checks the rough shape of an email address.
 */
#include "player/Email.h"

namespace ORVO {

bool IsEmailAddress(std::string_view text) {
    constexpr std::size_t longest = 254;
    std::size_t at = text.find('@');
    if (text.size() > longest || at == 0 || at == text.npos || text.find('@', at + 1) != text.npos ||
        text.find_first_of(" \t\r\n\v\f") != text.npos)
        return false;
    std::size_t dot = text.find('.', at + 2); // something stands before it
    return dot != text.npos && dot + 1 < text.size();
}

}
