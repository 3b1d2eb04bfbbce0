/*
 * Keeps what may begin by itself in a queue sorted by turn. The Add methods fill it, Begin marks
 * the arrival, and OnUpdate waits for the doors to open before it takes entries from the front,
 * letting at most one begin per frame. One that declines is gone and the next is asked at once.
 * One that begins is counted, and shown and wasTold then decide what may still follow.
 */
#include "world/Visit.h"

#include "kit/DisplayLocks.h"
#include "kit/Floor.h"
#include "kit/SceneChange.h"
#include "kit/dialogs/Dialog.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Engine.h"
#include "platform/Tween.h"
#include "session/Player.h"

namespace ORVO {

void Visit::Add(Turn turn, std::function<bool()> begin) { waiting.emplace(turn, std::move(begin)); }

void Visit::Add(Turn turn, Dialog& dialog) {
    Add(turn, [&dialog] { return dialog.OpenDialog(); });
}

void Visit::AddSeries(Turn turn, std::function<bool()> begin) {
    // The hint puts it before others of the same turn, so a series that adds itself again stays
    // ahead of them.
    waiting.emplace_hint(waiting.lower_bound(turn), turn, [this, turn, begin] {
        bool began = begin();
        if (began)
            AddSeries(turn, begin);
        return began;
    });
}

void Visit::Begin() {
    arrives = true;
    arrival = HideBars("arrival");
}

void Visit::End() { waiting.clear(); }

// What is for sale lets it pass first.
static bool AwaitsChapterEnd() {
    const StoryProgress& story = Player::Instance.Story;
    return story.CurrentChapterFinished && !story.CurrentChapterRewarded;
}

// Whoever follows a new guest to the bell has been told no more than that.
static bool HearsMore() {
    const Ref<Component>& book = Player::GuestBookDialog;
    const bool isAtBell = book && book->Object().IsActiveInScene();
    return GameTutorials::Instance->IsShowingTutorial() || (Dialogs::AnyOpen() && !isAtBell);
}

void Visit::OnUpdate() {
    if (arrives && !SceneChange::AreDoorsShut()) {
        arrives = false;
        began = true;
        After(*this, 0.9, [this] { arrival.Release(); });
    }
    wasTold = wasTold || (began && HearsMore());
    while (began && !waiting.empty() && IsFloorFree()) {
        // A copy, since the entry is erased before begin runs, and a series changes the queue from
        // inside begin.
        auto [turn, begin] = *waiting.begin();
        if ((turn != Opening && arrival.Held()) || (turn >= Bank && AwaitsChapterEnd()))
            return;
        waiting.erase(waiting.begin());
        const bool disturbs = (turn == Question && shown > 0) || (turn == Offer && wasTold);
        // What may not come is dropped, not put off: with Most at 2, a Season after a Paid and a
        // Today is erased unasked, while a Farewell is still asked.
        const bool mayCome = turn <= Farewell || (shown < Most && !disturbs);
        if (!mayCome || !begin())
            continue;
        ++shown;
        wasTold = wasTold || turn != Guest;
        if (turn == Question || turn == Farewell)
            waiting.erase(Bank); // nothing is sold to whoever has just made friends
        if (turn == Opening) {
            End();
            arrival.Release();
        }
        return;
    }
}

}
