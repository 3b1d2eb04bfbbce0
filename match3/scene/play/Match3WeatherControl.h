#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class SpriteRenderer;

}

namespace ORVO::Match3 {

// What is to be seen behind the board: the garden by day, by night, or where the level is a spicy one.
class Match3WeatherControl : public Component {
public:
    Ref<SpriteRenderer> BackgroundImage;
    void SwitchBackground();

    static Match3WeatherControl& Build();

protected:
    void OnLateUpdate() override; // it fills whatever the camera sees
};

}
