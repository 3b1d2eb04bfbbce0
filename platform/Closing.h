#pragma once

#include <functional>

namespace ORVO::Closing {

// Asked whenever somebody closes the window. False keeps it open; then it is up to whoever said so.
inline std::function<bool()> Allowed;

void Request(); // as the window's own button makes it

}
