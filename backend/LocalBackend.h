#pragma once

#include "backend/Accounts.h"
#include "backend/Levels.h"
#include "backend/Title.h"
#include "base/Exchange.h"

#include <functional>
#include <map>
#include <mutex>
#include <thread>

namespace ORVO {

struct Function;

// The game backend, inside the process: it makes the game playable without a network, from a fresh
// checkout on. Each call is one transaction, committed before its answer.
//
//     LocalBackend backend({.DataFolder = data, .AssetFolder = "assets"});
//     GameBackend::Connect(&backend);
//     Http::Serve(LocalBackend::Host, backend.DirectFunctions());
class LocalBackend : public GameService {
public:
    struct Settings {
        std::string DataFolder;                      // keeps the accounts, in `backend.db`
        std::string AssetFolder;                     // with `data` and `levels`
        std::function<void(const std::string&)> Log; // by default the terminal's error output
    };

    // Throws an `Error` that says what is wrong with the accounts, or when there are no levels.
    explicit LocalBackend(Settings settings);
    ~LocalBackend() override;

    // About the saved game's files, and the game's own. None as a rule.
    std::vector<Notice> Notices() const;

    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override;
    Json GoodsOf(const std::string& product) const override;
    void Deliver(const Purchase& purchase) override;
    static constexpr const char* Delivery = "delivery"; // its name for `FailNext`
    void FailNext(const std::string& name, const Fault& fault) override;

    // The login data don't come through `Call` but by HTTP, from a host that no network knows.
    static constexpr const char* Host = "backend.invalid";
    HttpHandler DirectFunctions();

    // The accounts lie in one folder with the device's id. An id that opens none of them is a damaged one:
    // this is the one to go on with.
    std::string RepairDeviceId(const std::string& id);

    // What is stored of that player: a test compares it with the game's copy.
    Account Stored(const std::string& player);

private:
    struct Session {
        std::string Account;
        std::string EntityToken;
        double End = 0; // in seconds since the start
    };

    const Session* FindSession(const std::string& ticket) const;
    CallReply Answer(const std::string& endpoint, const Json& arguments, const std::string& ticket);
    Json LogIn(const std::string& kind, const std::string& id, bool createAccount);
    void Link(const Session& session, const std::string& kind, const std::string& id, bool force);
    Json ExecuteFunction(const Session& session, const Json& arguments);
    Json Book(const std::string& account, const std::string& name, const Function& function,
              const Json& arguments, std::int64_t acted = 0);
    HttpResponse Direct(const HttpRequest& request);
    Json LoginData(const std::string& account);
    std::int64_t Now() const; // of who has logged in last
    PlayerClock::Visit SoFar() const;
    void KeepVisit();
    void Watch(std::stop_token ends);
    StoreItems StoreFor(Account& account, std::int64_t now);
    void BringUpToDate(Account& account, std::int64_t now);
    StoreItems LetTimePass(Account& account, std::int64_t now);
    void BeginDay(Account& account, std::int64_t now);
    std::optional<Fault> TakeFault(const std::string& name);
    void ReportUnreadable();

    Settings settings;
    Levels levels;
    const Title plan;
    Title title; // the same, with the terms of the account that was booked last
    Accounts accounts;
    bool hasLostValues = false; // of a stored record, found at the start
    std::mutex lock;            // calls come from the thread that carries them
    std::string playing;        // who has logged in last
    PlayerClock::Visit visit;   // theirs, as it began
    double loginSinceStart;
    std::map<std::string, Session> sessions;
    std::vector<std::pair<std::string, Fault>> faults;
    std::jthread watch; // ends first
};

}
