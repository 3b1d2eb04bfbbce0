#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class SpriteRenderer;

}

namespace ORVO::Match3 {

// What is to be seen behind the board: a place of the story by day or by night, and a spicy level's own.
class Match3WeatherControl : public Component {
public:
    Ref<SpriteRenderer> BackgroundImage;
    void SwitchBackground();

    static Match3WeatherControl& Build();

protected:
    void OnLateUpdate() override; // it fills whatever the camera sees
};

}
