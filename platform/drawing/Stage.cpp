#include "platform/Stages.h"

namespace ORVO::Stages {

static Vec2 size = {1280, 720};
void OpenWindow(const EngineOptions& options) { size = {float(options.Width), float(options.Height)}; }
void CloseWindow() {}
Vec2 WindowSize() { return size; }
bool IsMinimised() { return false; }
void Draw() {}
void SaveShot(const std::string&) {}

}
