#include "match3/scene/play/FirstTimes.h"

#include "session/Player.h"

// Only who has met a lesson at the place itself has tags: all others have had the thing there, or will.
namespace ORVO::Match3::FirstTimes {

static std::string Waits(const std::string& thing) { return thing + "_waits"; }
static std::string Came(const std::string& thing) { return thing + "_came"; }

bool IsDue(const std::string& thing, int place) {
    const Player& player = Player::Instance;
    bool waits = player.HasSeenTutorial(Waits(thing));
    return player.CurrentLevel == place
               ? !waits
               : player.CurrentLevel > place && waits && !player.HasSeenTutorial(Came(thing));
}

void Wait(const std::string& thing) { Player::Instance.AddSeenTutorial(Waits(thing)); }

void HasCome(const std::string& thing) {
    if (Player::Instance.HasSeenTutorial(Waits(thing)))
        Player::Instance.AddSeenTutorial(Came(thing));
}

}
