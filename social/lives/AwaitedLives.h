#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// Friends who have been asked for lives answer within minutes. Who has none left and waits at home finds them
// at the heart.
class AwaitedLives : public Component {
public:
    static void Expect(); // friends have been asked
    static void Look();   // for who has none left, unless that was less than a minute ago

protected:
    void OnUpdate() override;
};

}
