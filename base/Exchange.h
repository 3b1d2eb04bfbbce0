#pragma once

#include "base/Json.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ORVO {

// What goes between the game and the services behind it. Neither side knows the other: the game
// asks through the doors in `platform/`, a service implements `GameService` or an `HttpHandler`,
// and `main.cpp` joins them.

// --- Named calls to the game backend ---

struct CallError {
    int Code = 0;
    std::string Message;
    std::string Endpoint;
    Json Details;
};

struct CallReply {
    Json Result;
    std::optional<CallError> Error;

    // Whoever carries the answer lets it come so many seconds late, or never. See `Fault`.
    double Delay = 0;
    bool Lost = false;
};

// Trouble on demand, for tests and the developer menu.
struct Fault {
    int Code = 0;               // the call fails with this code, and nothing is changed
    std::string ExecutionError; // the function itself fails, with an error of this name; nothing is changed
    double Delay = 0;           // the answer takes so many seconds
    bool Lost = false;          // the call is booked, but its answer never arrives
};

// What the store has been paid for.
struct Purchase {
    std::string Product, Transaction;
    std::string Player; // whose it is
    Json Goods;         // what was in it when it was sold, in the words of `GameService::GoodsOf`

    template<class Archive> void Fields(Archive& a) {
        a("Product", Product)("Transaction", Transaction)("Player", Player)("Goods", Goods);
    }
};

class GameService {
public:
    virtual ~GameService() = default;

    // `ticket` is the session that a login call answered with; "" before any login. What the call
    // changes is stored before it returns.
    virtual CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) = 0;

    // What a product brings today. A purchase may wait until a newer game sells something else by that name.
    // Answers any thread, at any time.
    virtual Json GoodsOf(const std::string& /*product*/) const { return {}; }

    // The store's word, not the game's: the goods are the player's, once for each transaction however often
    // it is told. Throws when that can't be kept now.
    virtual void Deliver(const Purchase&) {}

    // The next call of that endpoint, or of that function, meets the fault. Several wait in a row.
    virtual void FailNext(const std::string& /*name*/, const Fault&) {}
};

// The calls. What each takes and answers is in `player/calls/`.
namespace Endpoint {

inline constexpr const char* LoginWithDevice = "/Client/LoginWithDevice";
inline constexpr const char* LoginWithSocial = "/Client/LoginWithSocial";
inline constexpr const char* LoginWithApple = "/Client/LoginWithApple";
inline constexpr const char* LinkDevice = "/Client/LinkDevice";
inline constexpr const char* LinkSocial = "/Client/LinkSocial";
inline constexpr const char* LinkApple = "/Client/LinkApple";
inline constexpr const char* UnlinkSocial = "/Client/UnlinkSocial";
inline constexpr const char* UnlinkApple = "/Client/UnlinkApple";
inline constexpr const char* ExecuteFunction = "/CloudScript/ExecuteFunction";
inline constexpr const char* WriteEvent = "/Client/WritePlayerEvent";
inline constexpr const char* UpdateUserData = "/Client/UpdateUserData";
inline constexpr const char* SetDisplayName = "/Client/SetDisplayName";
inline constexpr const char* SetAvatarUrl = "/Client/SetAvatarUrl";
inline constexpr const char* SetLanguage = "/Profile/SetProfileLanguage";
inline constexpr const char* SetContactEmail = "/Client/SetContactEmail";
inline constexpr const char* RemoveContactEmail = "/Client/RemoveContactEmail";
inline constexpr const char* GetTitleNews = "/Client/GetTitleNews";
inline constexpr const char* RegisterPush = "/Client/RegisterPush";
inline constexpr const char* GetAdPlacements = "/Client/GetAdPlacements";
inline constexpr const char* ReportAdActivity = "/Client/ReportAdActivity";
inline constexpr const char* RewardAdActivity = "/Client/RewardAdActivity";

}

// --- HTTP ---

struct HttpHeader {
    std::string Name; // compared without case
    std::string Value;
};

struct HttpRequest {
    std::string Method = "GET";
    std::string Address;
    std::vector<HttpHeader> Headers;
    std::string Body;
};

struct HttpResponse {
    int Status = 0;
    std::vector<HttpHeader> Headers;
    std::string Body;

    double Delay = 0; // as in `CallReply`
    bool Lost = false;

    const std::string* Header(std::string_view name) const {
        for (const HttpHeader& header : Headers)
            if (SameWithoutCase(header.Name, name))
                return &header.Value;
        return nullptr;
    }
};

// Answers the requests to one host inside the process.
using HttpHandler = std::function<HttpResponse(const HttpRequest&)>;

}
