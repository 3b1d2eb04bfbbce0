#pragma once

#include "platform/Engine.h"

namespace ORVO {

// The engine anew, as the test has it, but with real pictures and in the smallest window.
inline void OpenWithPictures() {
    EngineOptions options = Engine::Options();
    options.Pictures = true;
    options.Width = 480;
    options.Height = 270;
    Engine::Close();
    Engine::Open(options);
}

}
