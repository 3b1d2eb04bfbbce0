#include "match3/scene/play/FirstTimes.h"

#include "session/Player.h"

// Who is beyond the place without having had to wait has had the thing there, whatever their tags say.
namespace ORVO::Match3::FirstTimes {

static std::string Waits(const std::string& thing) { return thing + "_waits"; }
static std::string Came(const std::string& thing) { return thing + "_came"; }

bool IsDue(const std::string& thing, int place) {
    const Player& player = Player::Instance;
    bool waits = player.HasSeenTutorial(Waits(thing));
    return player.CurrentLevel == place ? !waits : player.CurrentLevel > place && waits && !IsKnown(thing);
}

void Wait(const std::string& thing) { Player::Instance.AddSeenTutorial(Waits(thing)); }

void HasCome(const std::string& thing) { Player::Instance.AddSeenTutorial(Came(thing)); }

bool IsKnown(const std::string& thing) { return Player::Instance.HasSeenTutorial(Came(thing)); }

}
