#pragma once

#include "platform/Ref.h"

#include <vector>

namespace ORVO {

class Dialog;

// Those that stay open below another one. They can't be seen meanwhile, or their titles, buttons and words
// would look out from behind it.
class DialogsBelow {
public:
    void Hide(const Dialog& above);
    void Show();

private:
    std::vector<Ref<Dialog>> hidden;
};

}
