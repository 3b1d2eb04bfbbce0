#pragma once

#include "backend/Accounts.h"

namespace ORVO {

// The machine's clock may be wrong for a while: behind, because its battery is empty, or ahead, because
// somebody slipped. Neither costs the player anything.
//
// The player's own time never runs back. While the clock is behind, it goes on from where it was. A clock
// that is ahead looks like a player who has been away, so time passes; but each leap is remembered, with what
// it has changed. When the clock later says a time that was leapt over, that leap never was.
class Leaps {
public:
    explicit Leaps(const Account& account);
    static constexpr std::int64_t Least = 600000; // whatever is shorter is no leap

    // The player's time, when the machine's clock says this.
    std::int64_t Now(std::int64_t clock) const;
    // Puts back what time has changed in the leaps that never were. What the player has done since stays.
    void TakeBack(Accounts& accounts, Account& account, const Title& title, std::int64_t now);
    // Saves the account, when time has changed what there was to the present.
    void Remember(Accounts& accounts, Account& account, std::int64_t now);

private:
    struct Change { // of a record
        std::string Name, Before, After;

        template<class Archive> void Fields(Archive& a) { a("Name", Name)("Before", Before)("After", After); }
    };
    struct Leap {
        std::int64_t From = 0, To = 0; // back, when the one before it was taken back
        std::vector<Change> Changes;

        bool IsBack() const { return To < From; }
        bool NeverWas(std::int64_t now) const;

        template<class Archive> void Fields(Archive& a) { a("From", From)("To", To)("Changes", Changes); }
    };
    static void GoOn(PlayerRecords& player, const Change& change, bool isBack);

    std::vector<Leap> leaps;
    PlayerClock clock;                          // as the last login and its calls have left it
    OrderedMap<std::string, std::string> texts; // and the records
};

}
