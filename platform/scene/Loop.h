#pragma once

#include <cstdint>

// What the loop shares with the rest of this folder.
namespace ORVO::Loop {

// Grows as a frame begins: nothing that is timed counts in the frame that makes it.
std::uint64_t FrameNumber();
// Grows as a frame is drawn: what hasn't been seen yet is shown from its beginning.
std::uint64_t PictureNumber();

void StepTimelines(double seconds); // scene/Timeline.cpp
void HandOutAnswers();              // scene/Answers.cpp
void DropAnswers();
bool ChangeScene(); // scene/Scenes.cpp; says whether there was one to change to
void ForgetScene();
void StartLog(); // in a file, scene/Log.cpp
void EndLog();

}
