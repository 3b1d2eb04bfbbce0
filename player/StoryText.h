#pragma once

#include "base/Outline.h"
#include "player/Story.h"

namespace ORVO {

// The story as its writers keep it: assets/story/README.md says how. Here the tasks are read with what they
// ask, pay and leave in the house, which the backend needs as much as the game. Everything else – people,
// pictures, scenes – is kept in `Rest` as it was written, and only the game makes something of it.
struct StoryText {
    struct Task {
        int Id = 0;
        std::string Name; // "Letter Box"
        int Line = 0;
        StoryTaskSettings Settings;
        std::vector<Outline> Rest;
    };
    struct Chapter {
        std::string File; // "chapter-1.txt"
        std::string Name; // as the players' records have it
        Resources Rewards;
        int RewardsLine = 0;
        std::vector<Task> Tasks;
        std::vector<Outline> Rest;
        bool Damaged = false; // played as it is, it could keep the player from tasks for good
    };
    std::vector<Chapter> Chapters; // in the order of play
    std::vector<StoryTaskTimeTier> TimeTiers;
    std::vector<Outline> Rest; // of book.txt

    // "chapter-1.txt:12: …": what can't be read, which is left out, and tasks that could never be done.
    std::vector<std::string> Problems;

    explicit StoryText(const std::string& folder);
    StoryBookSettings Settings() const;

private:
    std::vector<Outline> Lines(const std::string& folder, const std::string& file);
    void ReadBook(const std::string& folder);
    void ReadChapter(const std::string& folder, const std::string& file);
    void AddTask(Chapter& chapter, const Outline& line);
    void ReadTask(Chapter& chapter, Task& task, const Outline& header);
    void Check(const Chapter& chapter);
    Resource ReadReward(const std::string& text);
    int TierOf(int minutes) const;
    void Complain(const std::string& file, int line, const std::string& problem);
};

// "Kitchen 1", as scenes name a repair and its step.
Resource ReadRepair(const std::string& text);

}
