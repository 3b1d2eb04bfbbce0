#pragma once

#include <functional>
#include <string>
#include <vector>

namespace ORVO {

// Where a screen of somebody else would open – a shop's till, a help desk, an advert – stands a small
// sheet of our own, marked as a test. Nobody can press its buttons in a game without a window, so there
// the first one is pressed after a moment.
struct TestNotice {
    std::string Text;                 // a term: "STAND_IN/…"
    std::vector<std::string> Buttons; // terms; the answer is the number of the one pressed
    std::vector<std::string> Values;  // for "{0}" and "{1}" in the text
    // An advert shows a short clip first. Its last button closes it on the way; the first one comes when
    // the clip is over.
    double ClipSeconds = 0;
    std::string Mark = "STAND_IN/MARK"; // the term on its ribbon

    static void Show(const TestNotice& notice, std::function<void(int button)> answer);
    static bool IsOpen(); // then the back key declines, and reaches nothing behind it
};

}
