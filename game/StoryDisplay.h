#pragma once

namespace ORVO {

class SceneObject;
class WorldUI;

// The story's part of the world's display: its stage, its book and its notices.
void BuildStoryDisplay(SceneObject& canvas, WorldUI& display);

// A scene with nothing else, "Story", for those who write and test the story.
void RegisterStoryScene();

}
