#pragma once

#include "base/Json.h"
#include "player/Resource.h"

namespace ORVO {

enum class StoryTaskState {
    Locked,  // seen, but another task has to be finished first
    Active,  // can be done
    Waiting, // takes its time
    Finished,
    Closed // and seen off by the story book
};

// One story task that the player has come to. Prices and times stay as they were at that moment.
struct StoryTaskProgress {
    int UID = 0;
    StoryTaskState State = StoryTaskState::Locked;
    int StepProgress = 0;
    std::int64_t AddedTimestamp = 0; // milliseconds since the year 1
    std::int64_t CompleteTime = 0;   // when the wait ends, in milliseconds since 1970; 0: no wait runs
    int CompleteTimeInMinutes = 0;
    int CoinsToSpeedup = 0;
    int Diamonds = 0;

    bool IsDone() const { return State == StoryTaskState::Finished || State == StoryTaskState::Closed; }
    std::int64_t WaitingTime() const { return std::int64_t(CompleteTimeInMinutes) * 60000; }

    template<class Archive> void Fields(Archive& a) {
        a("UID", UID)("State", State)("StepProgress", StepProgress)("AddedTimestamp", AddedTimestamp);
        a("CompleteTime", CompleteTime)("CompleteTimeInMinutes", CompleteTimeInMinutes);
        a("CoinsToSpeedup", CoinsToSpeedup)("Diamonds", Diamonds);
    }
};

struct StoryProgress {
    std::string CurrentChapter; // its name; "" until the story has begun
    bool CurrentChapterFinished = false;
    bool CurrentChapterRewarded = false;
    OrderedMap<int, ORVO::StoryTaskProgress> StoryTaskProgress; // by the task's id, in order of appearance

    template<class Archive> void Fields(Archive& a) {
        a("CurrentChapter", CurrentChapter)("CurrentChapterFinished", CurrentChapterFinished);
        a("CurrentChapterRewarded", CurrentChapterRewarded)("StoryTaskProgress", StoryTaskProgress);
    }
};

// What the story asks and pays. Chapters are graphs of tasks: a finished task lets its unlock children
// appear once all their parents are finished, and its show children at once, if need be locked.
struct StoryTaskSettings {
    int Diamonds = 1;
    bool IsOption = false;
    bool IsTimed = false;
    bool HasSteps = false;
    bool IsChapterFinish = false;
    int CompleteTimeInMinutes = 0;
    int CoinsToSpeedup = 0;
    int TimeTier = 0;
    int Steps = 0;
    std::string Character;
    int UnlockGuestRoomsToLevel = 0;
    std::string Name;
    std::vector<int> ShowChildren;
    std::vector<int> UnlockChildren;
    std::vector<int> Parents;
    std::vector<Resources> Scenes; // what each leaves in the house, in the order of play; not in title data

    template<class Archive> void Fields(Archive& a) {
        a("Diamonds", Diamonds)("IsOption", IsOption)("IsTimed", IsTimed)("HasSteps", HasSteps);
        a("IsChapterFinish", IsChapterFinish)("CompleteTimeInMinutes", CompleteTimeInMinutes);
        a("CoinsToSpeedup", CoinsToSpeedup)("TimeTier", TimeTier)("Steps", Steps)("Character", Character);
        a("UnlockGuestRoomsToLevel", UnlockGuestRoomsToLevel)("Name", Name)("ShowChildren", ShowChildren);
        a("UnlockChildren", UnlockChildren)("Parents", Parents);
    }
};

struct StoryChapterSettings {
    struct CharacterSettings {
        int TasksToComplete = 0;

        template<class Archive> void Fields(Archive& a) { a("TasksToComplete", TasksToComplete); }
    };

    OrderedMap<int, StoryTaskSettings> Tasks;
    OrderedMap<std::string, CharacterSettings> Characters;
    int TasksToComplete = 0;
    Resources Rewards;
    Resources Intro; // what it leaves in the house

    // Tasks of that character, or of everybody with "", that count for the end of the chapter.
    int CountTasks(const std::string& character) const;

    template<class Archive> void Fields(Archive& a) {
        a("Tasks", Tasks)("Characters", Characters)("TasksToComplete", TasksToComplete)("Rewards", Rewards);
    }
};

struct StoryTaskTimeTier {
    int TimeInMinutes = 1;
    int SpeedUpPrice = 10;

    template<class Archive> void Fields(Archive& a) {
        a("TimeInMinutes", TimeInMinutes)("SpeedUpPrice", SpeedUpPrice);
    }
};

struct StoryBookSettings {
    OrderedMap<std::string, StoryChapterSettings> Chapters;
    std::vector<StoryTaskTimeTier> TimeTiers;
    std::vector<std::string> ChapterOrder;

    // Works out what follows from the tasks: parents, and how many tasks each chapter and character has.
    void Complete();

    StoryTaskTimeTier GetTimeTier(int tier) const;      // the nearest one that there is
    int ChapterIndex(const std::string& chapter) const; // 0 for an unknown one
    const std::string* NextChapter(const std::string& chapter) const;

    template<class Archive> void Fields(Archive& a) {
        a("Chapters", Chapters)("TimeTiers", TimeTiers)("ChapterOrder", ChapterOrder);
    }
};

// The rules by which a story goes on. Each is run by the game when the player acts, and by the backend
// when it hears of it.
namespace Story {

// Leaves everything of the chapter before behind and begins with the tasks that have no parents.
void StartChapter(const StoryBookSettings& book, StoryProgress& story, const std::string& chapter,
                  std::int64_t now);

// Puts a task into the player's book, with the prices and times of this moment.
StoryTaskProgress& AddTask(const StoryBookSettings& book, const StoryTaskSettings& task, StoryProgress& story,
                           int id, std::int64_t now);

struct Finish {
    bool ChapterFinished = false; // it was the task that ends the chapter
    bool WaitStarted = false;
    bool StillWaiting = false; // nothing has changed
    bool Finished = false;     // else another step is left
    std::vector<int> NewTasks; // that appeared, locked ones too
};
// One finish of a task: of its cutscene, or of its wait. Does nothing for a task without a record.
Finish FinishTask(const StoryBookSettings& book, StoryProgress& story, int task, std::int64_t now);

// A newer version of the game may tell a chapter differently. What can be done now is there, also when the
// task that would have brought it has gone, or was done before it had anything to bring.
void FollowBook(const StoryBookSettings& book, StoryProgress& story, std::int64_t now);

// The story can always be finished: diamonds that the player lacks for its end, with those of the levels
// still to win, because tasks or prices have moved since they paid. What the whole story costs more than all
// levels pay isn't made up for: its levels are still to come.
int LackingDiamonds(const StoryBookSettings& book, const StoryProgress& story, int diamonds, int wonLevels,
                    int levelsToWin);

// Repairs and looks of the scenes that lie behind the player. Some may have come to them in a newer version,
// and nobody sees a scene twice.
Resources LeftInHouse(const StoryBookSettings& book, const StoryProgress& story);

// No task waits for longer than it takes, also when it was begun while the clock was ahead.
void LimitWaits(StoryProgress& story, std::int64_t now);

// Coins that end the task's wait now.
int SpeedUpPrice(const StoryTaskProgress& task, std::int64_t now);

// What closing a finished task brings, besides its place in the list of closed ones.
struct Close {
    bool Closed = false;
    bool CharacterDone = false;         // pays a life
    const Resources* Rewards = nullptr; // of the chapter, which is complete with this task
};
Close CloseTask(const StoryBookSettings& book, StoryProgress& story, int task);

}

}
