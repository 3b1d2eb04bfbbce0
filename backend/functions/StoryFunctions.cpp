#include "backend/Guests.h"
#include "backend/Title.h"
#include "base/Clock.h"
#include "player/calls/StoryCalls.h"

namespace ORVO {

namespace {

// True when the player is in that chapter. The game goes on to the next one by itself and reports it
// only when the intro has been seen.
bool EnterChapter(Booking& booking, const std::string& chapter) {
    const StoryBookSettings& book = booking.Title.StoryBook;
    StoryProgress& story = booking.Player.Story;
    if (story.CurrentChapter.empty() && !book.ChapterOrder.empty())
        Story::StartChapter(book, story, book.ChapterOrder.front(), booking.Now);
    if (story.CurrentChapter == chapter)
        return true;
    const std::string* next = book.NextChapter(story.CurrentChapter);
    if (!story.CurrentChapterFinished || !next || *next != chapter) {
        booking.Drift("the story is in \"" + story.CurrentChapter + "\", not in \"" + chapter + "\"");
        return false;
    }
    Story::StartChapter(book, story, chapter, booking.Now);
    return true;
}

void StartChapter(Booking& booking, const Calls::StartChapter& call) { EnterChapter(booking, call.Chapter); }

// Sent at the end of each cutscene of a task. The diamonds went when the player pressed the button;
// nothing else reports them.
void FinishTask(Booking& booking, const Calls::FinishTask& call) {
    const std::string& chapter = call.Chapter;
    int id = call.Task;
    std::string name = chapter + " " + ToText(id);
    if (!EnterChapter(booking, chapter))
        return;
    const StoryBookSettings& book = booking.Title.StoryBook;
    StoryProgress& story = booking.Player.Story;
    const StoryTaskSettings* task = book.Chapters.At(chapter).Tasks.Find(id);
    StoryTaskProgress* progress = story.StoryTaskProgress.Find(id);
    if (!task || (progress && progress->IsDone())) {
        booking.Drift("task " + name + " can't be finished");
        return;
    }
    if (!progress || progress->State == StoryTaskState::Locked) {
        booking.Drift("task " + name + " wasn't open");
        if (!progress)
            progress = &Story::AddTask(book, *task, story, id, booking.Now);
    }

    // The game's clock may be a moment ahead.
    std::int64_t now = booking.Now;
    if (progress->CompleteTime - now <= Clock::Second)
        now = std::max(now, progress->CompleteTime);
    if (progress->CompleteTime == 0)
        booking.Pay(Currency::Diamonds, progress->Diamonds, name);
    Story::Finish finish = Story::FinishTask(book, story, id, now);
    if (finish.StillWaiting)
        booking.Drift("task " + name + " isn't ready yet");
    if (finish.Finished && Guests::OpenRooms(booking.Account, booking.Title)) // the game waits for it
        Guests::Answer(booking);
}

void SpeedUpTask(Booking& booking, const Calls::SpeedUpTask& call) {
    const std::string& chapter = call.Chapter;
    std::string name = "speeding up " + chapter + " " + ToText(call.Task);
    StoryTaskProgress* progress =
        EnterChapter(booking, chapter) ? booking.Player.Story.StoryTaskProgress.Find(call.Task) : nullptr;
    if (!progress || progress->State != StoryTaskState::Waiting) {
        booking.Drift(name + ": it doesn't wait");
        return;
    }
    // The price falls by the minute; both clocks may stand on different sides of one.
    int paid = call.PaidPrice;
    int price = Story::SpeedUpPrice(*progress, booking.Now);
    if (paid == Story::SpeedUpPrice(*progress, booking.Now - Clock::Minute) ||
        paid == Story::SpeedUpPrice(*progress, booking.Now + Clock::Minute))
        price = paid;
    if (paid != price)
        booking.Drift(name + " costs " + ToText(price) + ", not " + ToText(paid));
    if (booking.Pay(Currency::Coins, price, name))
        progress->CompleteTime = 1; // long ago, also after the clock has been put back
}

// The game grants what a complete character or chapter brings, and reports only the closed task.
void CloseTask(Booking& booking, const Calls::CloseTask& call) {
    const std::string& chapter = call.Chapter;
    int id = call.Task;
    if (!EnterChapter(booking, chapter))
        return;
    Story::Close close = Story::CloseTask(booking.Title.StoryBook, booking.Player.Story, id);
    if (!close.Closed)
        booking.Drift("task " + chapter + " " + ToText(id) + " can't be closed");
    if (close.CharacterDone)
        Rules::AddVirtualCurrency(booking.Player, Currency::Lives, 1, true);
    if (close.Rewards)
        booking.Grant(*close.Rewards);
}

}

const Functions& StoryFunctions() {
    static const Functions functions = {
        Books(StartChapter),
        Books(FinishTask),
        Books(SpeedUpTask),
        Books(CloseTask),
        {Calls::CollectStations::Name, {Accept}},
    };
    return functions;
}

}
