#pragma once

#include <string>

namespace ORVO {

// Expects what has been written down to be the test's kept text, `played/TEST.txt` beside its source.
// `SCREENS=new` in the environment writes that anew, as it does for the screens.
void ExpectKept(const std::string& text);

}
