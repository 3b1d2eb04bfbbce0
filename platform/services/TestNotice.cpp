#include "platform/services/TestNotice.h"

#include "platform/Signal.h"

namespace ORVO {

void TestNotice::Show(TestNotice, std::function<void(int)> answer) {
    static Tracked owner;
    if (answer)
        Post(&owner, [answer = std::move(answer)] { answer(0); });
}

}
