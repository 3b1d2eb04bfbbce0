#pragma once

namespace ORVO {

// A scene with the story and nothing else, "Story", for those who write and test it.
void RegisterStoryScene();

}
