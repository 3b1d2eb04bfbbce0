#pragma once

#include "backend/Accounts.h"

namespace ORVO {

class Levels;
struct Title;

// What a call brings along.
class Arguments {
public:
    explicit Arguments(const Json& json) : json(json) {}

    const Json& Get(const char* name) const { return json.At(name); }
    const std::string& Text(const char* name) const { return Read(name, &Json::AsText); }
    int Int(const char* name) const { return Read(name, &Json::AsInt); }
    bool Bool(const char* name) const { return Read(name, &Json::AsBool); }

private:
    template<class Value> Value Read(const char* name, Value (Json::*read)() const) const {
        try {
            return (json.At(name).*read)();
        } catch (const Error& error) {
            JsonDetail::Rethrow(error, name);
        }
    }
    const Json& json;
};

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

    // Game and backend have come to different results: in normal play a fault in one of them.
    std::vector<std::string> Drifts;
    void Drift(const std::string& what) { Drifts.push_back(what); }

    void Pay(const char* currency, int price, const std::string& what);
    void Take(int& amount, const std::string& what); // one of an item
    void Grant(const Resources& rewards);
    void Grant(const CatalogItem& item);
    // True when a bought item waited for this.
    bool Claim(std::string_view type);

private:
    void Keep(const Rules::Claims& claims);
};

struct Function {
    void (*Book)(Booking& booking, const Arguments& arguments);
    // Records that go back with the answer when the call has changed them. Each replaces the game's own,
    // so only what the game can't work out by itself belongs here.
    std::vector<std::string> Answers = {};
};
using Functions = OrderedMap<std::string, Function>;

// By area. Reports that change nothing are `Accept`ed.
void Accept(Booking& booking, const Arguments& arguments);
const Functions& LevelFunctions();
const Functions& PlayerFunctions();
const Functions& SocialFunctions();
const Functions& StoryFunctions();
const Functions& WorldFunctions();
const Functions& PlayerEndpoints(); // calls of their own, not through `ExecuteFunction`

}
