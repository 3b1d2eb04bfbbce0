#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"

#include <functional>
#include <map>

namespace ORVO {

class Dialog;

// What begins by itself when the player comes into the house. Each area adds its own, with all that has to be
// true for it:
//
//     display.Visit->Add(Visit::Offer, [&dialog] { return HasOffer() && dialog.OpenDialog(); });
//
// The most urgent comes first, and each is asked once, when the floor is free (`kit/Floor.h`). So one follows
// the other, and nothing opens over what the player has opened meanwhile.
class Visit : public Component {
public:
    enum Turn {  // within one, in the order in which they were added
        Opening, // scenes and lessons: one of them has the whole visit for itself
        Paid,
        Guest, // whose face only flies by: an offer may follow
        Today,
        Won,      // what an end has left to the player
        Farewell, // what the story asks at its end, once. Up to here nothing waits for another visit
        Season,
        Question, // comes alone, or with another visit
        Event,
        Bank, // of what has been saved
        Offer // comes alone, too: whoever has just been told something isn't sold anything
    };
    void Add(Turn turn, std::function<bool()> begin);       // it says whether it did: not when it isn't due
    void Add(Turn turn, Dialog& dialog);                    // one that only opens when it is due
    void AddSeries(Turn turn, std::function<bool()> begin); // after each that has begun there may be another

    void Begin();
    void End();   // nothing more begins by itself
    int Most = 2; // between two levels; what can wait comes with the next visit

protected:
    void OnUpdate() override;

private:
    std::multimap<Turn, std::function<bool()>> waiting;
    BusyCounter::Guard arrival;
    bool arrives = false, began = false;
    int shown = 0;
    bool wasTold = false; // more than that there is a new guest, also when the player has asked
};

}
