#pragma once

#include <string>
#include <vector>

namespace ORVO {

class StoryBook;
struct SceneText;

// Everything that would go wrong with a story, by file and line: lines that can't be read, words, people,
// pictures, sounds and places that there are none of, tasks that can never be done or lead nowhere.
std::vector<std::string> CheckStory(const StoryBook& book);

// Its scenes, in the order in which a player sees them.
std::vector<const SceneText*> ScenesOf(const StoryBook& book);
// A scene to read aloud: who does what, and their words.
std::string ReadAloud(const SceneText& scene);

}
