#pragma once

#include "backend/Accounts.h"
#include "player/Friends.h"

#include <functional>

namespace ORVO {

class Levels;
struct Title;

// One call being entered into a player's account. The player has already seen its effect, so it is
// entered as far as the account allows; what doesn't fit is noted, and never stops the player.
class Booking {
public:
    Booking(ORVO::Account& account, const ORVO::Title& title, const ORVO::Levels& levels, std::int64_t now)
        : Account(account), Player(account.Player), Title(title), Levels(levels), Now(now) {}

    ORVO::Account& Account;
    PlayerRecords& Player;
    const ORVO::Title& Title;
    const ORVO::Levels& Levels;
    std::int64_t Now;
    Json Result = Json::EmptyObject(); // the answer
    std::vector<FriendInfo> Friends;   // the title's, who are everybody's, and players

    // Friends who are players too have accounts of their own: what changes there is entered after the call.
    // The others are made up, and have none.
    bool IsMadeUp(const std::string& id) const;
    std::vector<std::pair<std::string, std::function<void(ORVO::Account& other)>>> ForFriends;

    // Game and backend have come to different results: in normal play a fault in one of them.
    std::vector<std::string> Drifts;
    void Drift(const std::string& what) { Drifts.push_back(what); }

    // Without enough coins nothing is paid, and nothing may be handed out. The story goes on with the
    // diamonds that there are.
    bool Pay(const char* currency, int price, const std::string& what);
    void Take(int& amount, const std::string& what); // one of an item
    void Grant(const Resources& rewards);
    void Grant(const CatalogItem& item, const ItemCatalog& catalog);
    // True when a bought item waited for this.
    bool Claim(std::string_view type);

private:
    void Keep(const Rules::Claims& claims);
};

struct Function {
    std::function<void(Booking& booking, const Json& arguments)> Book;
    // Records that go back with the answer when the call has changed them. Each replaces the game's own,
    // so only what the game can't work out by itself belongs here.
    std::vector<std::string> Answers = {};
};
using Functions = OrderedMap<std::string, Function>;

// The function that books a call, under the call's name: `Books(FinishTask)`.
template<class Call>
Functions::Entry Books(void (*book)(Booking&, const Call&), std::vector<std::string> answers = {}) {
    auto read = [book](Booking& booking, const Json& arguments) { book(booking, FromJson<Call>(arguments)); };
    return {Call::Name, {read, std::move(answers)}};
}
// For reports that change nothing.
void Accept(Booking& booking, const Json& arguments);

// By area.
const Functions& GuestFunctions();
const Functions& LevelFunctions();
const Functions& PlayerFunctions();
const Functions& SocialFunctions();
const Functions& StoryFunctions();
const Functions& WorldFunctions();
const Functions& PlayerEndpoints(); // calls of their own, not through `ExecuteFunction`

}
