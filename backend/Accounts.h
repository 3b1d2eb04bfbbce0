#pragma once

#include "backend/Database.h"
#include "backend/DatabaseCopy.h"
#include "backend/Terms.h"
#include "base/Exchange.h"
#include "player/LoginData.h"
#include "player/PlayerRecords.h"
#include "player/calls/Login.h"

namespace ORVO {

struct Title;

// The player's own time is the machine's clock, but never runs back: when that is put back, it goes on from
// where it was. Only a look into the game at a time that proves to be more than an hour ahead is forgotten.
// What time has brought since they last did something is worked out anew at each login.
struct PlayerClock {
    std::int64_t Time = 0;  // of the last call
    std::int64_t Ahead = 0; // of the machine's clock, at the last login
    std::int64_t Login = 0; // its time

    // It began then, by both clocks, and has lasted so long.
    struct Visit {
        std::int64_t Time = 0, Machine = 0, Lasts = 0;
    };

    template<class Archive> void Fields(Archive& a) { a("Time", Time)("Ahead", Ahead)("Login", Login); }
};

// One player's account: the records that the game gets at the login, and what the backend has to
// remember besides.
struct Account {
    std::string Id;
    PlayerRecords Player;
    ORVO::Terms Terms;
    PlayerProfile Profile;
    PlayerClock Clock;

    // Paid goods whose effect waits for the call that claims it, by item.
    OrderedMap<std::string, int> Purchases;
    std::vector<std::string> WonScenes; // of a season: each brings a look of its name, when it plays

    OrderedMap<std::string, int> OffersBought; // how often, by offer; of those that still run

    // The level being played, or the last one.
    struct Attempt {
        bool LivesWereUnlimited = false; // when it was loaded: then a loss costs nothing
        int CoinsGained = 0;             // an advert pays them once more
        bool Doubled = false;            // it has

        template<class Archive> void Fields(Archive& a) {
            a("LivesWereUnlimited", LivesWereUnlimited)("CoinsGained", CoinsGained)("Doubled", Doubled);
        }
    };
    Attempt Level;

    struct EmailSubscription {
        std::string Subscription; // "" after the player has left it

        template<class Archive> void Fields(Archive& a) { a("Subscription", Subscription); }
    };
    std::optional<EmailSubscription> Email; // from the first one on

    int DailyBonusDay = 0; // the last one that has brought a present, counted from 1970

    ReadNewsRecord News;
    std::string Language; // in which the game is played: "de", "zh-Hant"

    // What goes on between the player and a friend. The days are counted from 1970.
    struct Friendship {
        int SentDay = 0, AskedDay = 0; // once a day each
        std::int64_t AnswerTime = 0;   // when a life that was asked for arrives; 0: none
        bool FreeLife = false;         // waits to be accepted
        bool Request = false;          // the friend asks for one
        bool Invites = false;          // the friend would like to see the player

        template<class Archive> void Fields(Archive& a) {
            a("SentDay", SentDay)("AskedDay", AskedDay)("AnswerTime", AnswerTime);
            a("FreeLife", FreeLife)("Request", Request)("Invites", Invites);
        }
    };
    OrderedMap<std::string, Friendship> Friends; // by the friend's id

    struct GuestBookHistory {
        int Guests = 0;                           // who have come so far
        std::vector<std::string> AcceptedFriends; // whose invitations the player has accepted

        template<class Archive> void Fields(Archive& a) {
            a("Guests", Guests)("AcceptedFriends", AcceptedFriends);
        }
    };
    GuestBookHistory GuestHistory;

    OrderedMap<std::string, std::string> UserData; // texts that the game keeps here for itself

    // Every record as it is stored, by name.
    OrderedMap<std::string, std::string> Texts;
    std::vector<std::string> Resting; // those that are neither read nor written: see `Title`
};

// All accounts, in one database. Call everything inside a transaction.
class Accounts {
public:
    explicit Accounts(const std::string& path);

    const Notice& FileNotice() const { return notice; }

    Database& Storage() { return database; }

    // What opens an account: a device, the player's login to the social network, or that to Apple.
    static constexpr const char* Device = "device";
    static constexpr const char* Social = "social";
    static constexpr const char* Apple = "apple";
    std::string Find(const std::string& kind, const std::string& id);          // the account; "" for none
    std::string FindLink(const std::string& kind, const std::string& account); // its id; "" for none
    std::string LastDevice(); // that was linked; "" before the first one
    void Link(const std::string& kind, const std::string& id, const std::string& account);
    void Unlink(const std::string& kind, const std::string& account);

    std::string Create(const Title& title, std::int64_t now);
    Account Load(const std::string& id, const Title& title);
    std::vector<std::string> Unreadable; // values of stored records, by name and place, since somebody looked
    // Whose changes they are. Those of time are taken back at the next login, unless the player has done
    // something since. Only terms stay: they hold from the first look on.
    enum class By { Player, Time };
    // Returns the names of the records that have changed.
    std::vector<std::string> Save(Account& account, By by = By::Player);
    void TakeBackTime(const std::string& account);

    // The player's own time, when the machine's clock says `machine`.
    std::int64_t TimeOf(const Account& account, std::int64_t machine);
    void KeepVisit(const std::string& account, const PlayerClock::Visit& visit);

    // What was bought for money. False when the transaction is there already.
    bool KeepPurchase(const Purchase& purchase, std::int64_t now);
    std::vector<std::string> LastTransactions(const std::string& account);

    // Answers of the last calls: a call that is repeated because its answer got lost is not booked again.
    // Numbers that a clock was put back behind come again, for other calls.
    std::optional<std::string> FindAnswer(const std::string& account, const std::string& function,
                                          std::int64_t request);
    void KeepAnswer(const std::string& account, const std::string& function, std::int64_t request,
                    const std::string& answer);
    void ForgetAnswersFrom(const std::string& account, std::int64_t request);

private:
    Notice notice;
    Database database;
};

int DayOf(std::int64_t now); // counted from 1970

// 128 bits that nobody can guess, as text.
std::string RandomToken();

}
