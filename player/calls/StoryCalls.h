#pragma once

#include "player/calls/Call.h"

namespace ORVO::Calls {

// The intro of a chapter has been seen. The first chapter begins by itself.
struct StartChapter {
    static constexpr const char* Name = "StoryBook-StartChapter";
    std::string Chapter;

    template<class Archive> void Fields(Archive& a) { a("chapter_id", Chapter); }
};

struct StoryTaskCall {
    int Task = 0;
    std::string Chapter;

    template<class Archive> void Fields(Archive& a) { a("task_id", Task)("chapter_id", Chapter); }
};

// At the end of each cutscene of a task: pays its diamonds.
struct FinishTask : StoryTaskCall {
    static constexpr const char* Name = "StoryBook-FinishTask";
    static constexpr bool Matters = true;
};

// The player has seen it off in the story book.
struct CloseTask : StoryTaskCall {
    static constexpr const char* Name = "StoryBook-CloseTask";
};

struct SpeedUpTask : StoryTaskCall {
    static constexpr const char* Name = "StoryBook-SpeedUpTask";
    int PaidPrice = 0;

    template<class Archive> void Fields(Archive& a) {
        StoryTaskCall::Fields(a);
        a("paid_price", PaidPrice);
    }
};

struct CollectStations {
    static constexpr const char* Name = "Season-CollectStations";
    std::vector<std::string> Stations;

    template<class Archive> void Fields(Archive& a) { a("stations", Stations); }
};

}
