#pragma once

#include "player/events/LeaderBoard.h"

namespace ORVO {

struct Account;

// The leaderboard as designers write it in `assets/data/LeaderBoard.json`. Nobody else plays on this machine,
// so the player's rivals are made up: each wins levels at moments of their own, which follow from the board's
// name alone. Nothing has to run, and whoever looks twice finds the same.
struct LeaderBoardPlan {
    int Capacity = 30;
    int Hours = 72, CalculationMinutes = 60, ResultsHours = 96;
    // Of somebody who wins fifteen levels a day: that is enough for the upper half.
    int DailyPoints = 450;
    struct Rival {
        std::string Name, AvatarUrl;

        template<class Archive> void Fields(Archive& a) { a("Name", Name)("AvatarUrl", AvatarUrl); }
    };
    std::vector<Rival> Rivals;

    void Open(Account& account, std::int64_t now) const; // for who has just come through the gate
    // Everybody on the player's board at the place that they have by now.
    void Update(Account& account, std::int64_t now) const;

    template<class Archive> void Fields(Archive& a) {
        a("Capacity", Capacity)("Hours", Hours)("CalculationMinutes", CalculationMinutes);
        a("ResultsHours", ResultsHours)("DailyPoints", DailyPoints)("Rivals", Rivals);
    }

private:
    void SetEnd(LeaderBoard& board, std::int64_t end) const;
    int PointsOf(const std::string& bucket, int rival, double time) const;
};

}
