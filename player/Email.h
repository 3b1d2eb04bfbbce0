#pragma once

#include <string_view>

namespace ORVO {

// Whether it looks like an address that can be written to: somebody@some.where, without blanks.
bool IsEmailAddress(std::string_view text);

}
