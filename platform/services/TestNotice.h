#pragma once

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

// Where a screen of somebody else would open – a shop's till, a help desk – stands a small sheet of our
// own, marked as a test. Nobody can press its buttons in a game without a window, so there the first
// one is pressed after a moment.
struct TestNotice {
    std::string Text;                 // a term; "STAND_IN/…"
    std::vector<std::string> Buttons; // terms
    std::vector<std::string> Values;  // for "{0}", "{1}" in the text

    static void Show(TestNotice notice, std::function<void(int button)> answer);
};

}
