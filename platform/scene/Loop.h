#pragma once

#include <cstdint>

// What the loop shares with the rest of this folder.
namespace ORVO::Loop {

std::uint64_t FrameNumber(); // grows with each frame; nothing that is timed counts in the frame that makes it

void HandOutAnswers(); // scene/Answers.cpp
void DropAnswers();
bool ChangeScene(); // scene/Scenes.cpp; says whether there was one to change to
void ForgetScene();

}
