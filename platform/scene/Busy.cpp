/*
 * Keeps a count of who holds something busy, by name. Take enters a Hold in the counter's state
 * and gives the caller a guard; releasing the guard, or the end of the Hold, strikes it out. The
 * Hold shares the state, so a guard may outlive its counter.
 */
#include "platform/Busy.h"

#include <algorithm>
#include <utility>

namespace ORVO {

struct BusyCounter::State {
    const char* Name;
    std::vector<Hold*> Holds;
};

struct BusyCounter::Hold {
    std::shared_ptr<State> Of; // none once it has been given back
    // Kept as a bare pointer, so the text must live as long as the hold; a string literal does.
    const char* Holder;

    void Release() {
        // Of is emptied first, so a second release does nothing, while the temporary keeps the
        // state alive until the erase is done.
        if (Of)
            std::erase(std::exchange(Of, {})->Holds, this);
    }
    ~Hold() { Release(); }
};

static std::vector<const BusyCounter*>& Counters() {
    // Never destroyed, so that static counters can still strike themselves out while the program
    // ends.
    static std::vector<const BusyCounter*>& counters = *new std::vector<const BusyCounter*>;
    return counters;
}

void BusyCounter::Guard::Release() {
    if (hold)
        hold->Release();
    hold = nullptr;
}

bool BusyCounter::Guard::Held() const { return hold && hold->Of; }

BusyCounter::BusyCounter(const char* name) : state(std::make_shared<State>(State{name, {}})) {
    Counters().push_back(this);
}

BusyCounter::~BusyCounter() { std::erase(Counters(), this); }

BusyCounter::Guard BusyCounter::Take(const char* holder) {
    Guard guard;
    guard.hold = std::make_shared<Hold>();
    guard.hold->Of = state;
    guard.hold->Holder = holder;
    state->Holds.push_back(guard.hold.get());
    return guard;
}

int BusyCounter::Count() const { return int(state->Holds.size()); }

std::vector<std::string> BusyCounter::Holders() const {
    std::vector<std::string> holders;
    for (const Hold* hold : state->Holds)
        holders.push_back(hold->Holder);
    return holders;
}

std::vector<std::string> BusyCounter::AllHolders() {
    std::vector<std::string> all;
    for (const BusyCounter* counter : Counters())
        for (const Hold* hold : counter->state->Holds)
            all.push_back(std::string(counter->state->Name) + ": " + hold->Holder);
    return all;
}

}
