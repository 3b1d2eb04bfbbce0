#pragma once

#include "base/Exchange.h"
#include "platform/Ref.h"
#include "player/calls/Call.h"

#include <functional>

namespace ORVO {

// The only road by which the game tells the backend what the player did. Reports wait in one line and leave
// one at a time, in order; the next one only after the last has been answered.
//
//     PlayFabRequestQueue::Report(Calls::AddFixStep{"Roof", 2});
//
// A report that fails in passing is sent again by itself, and is never booked twice. When it can't be
// brought over, the player sees the connection error, and the game starts over with what the backend knows.
namespace PlayFabRequestQueue {

using ResultCallback = std::function<void(const Json& result)>;

struct Function {
    const char* Name;
    bool Matters, IsSameForAll;
};
template<class Call>
constexpr Function FunctionOf = {Call::Name, Calls::Matters<Call>(), Calls::IsSameForAll<Call>()};
Json::Object Execute(Function function, Json parameters, Ref<const Tracked> owner, ResultCallback callback);

// Returns what was sent, for analytics. Does nothing before the login.
template<class Call> Json::Object Report(const Call& call) {
    return Execute(FunctionOf<Call>, ToJson(call), nullptr, {});
}

// The answer goes to the owner if there still is one. Set `WaitingForConnection` first when the player waits
// for it.
template<class Call, class Callback> void Ask(const Call& call, Tracked& owner, Callback callback) {
    using Answer = typename Call::Answer;
    Execute(FunctionOf<Call>, ToJson(call), &owner, [callback = std::move(callback)](const Json& result) {
        callback(result.IsObject() ? FromJson<Answer>(result) : Answer());
    });
}

// With `limitQueue` it is refused while twenty others wait. Returns the parameters as they were sent, for
// analytics. Does nothing before the login.
Json::Object ExecuteCloudFunction(const std::string& function, Json::Object parameters = {},
                                  bool limitQueue = true);
// With an answer, for the owner if there still is one. Set `WaitingForConnection` first when the player
// waits for it.
Json::Object ExecuteCloudFunction(const std::string& function, Json::Object parameters, bool limitQueue,
                                  Tracked& owner, ResultCallback callback);

// The same, past the names that functions may have for this player.
Json::Object ExecuteFunction(const std::string& function, Json::Object parameters = {},
                             bool limitQueue = true);

void SendEvent(const std::string& eventName, Json::Object parameters, bool limitQueue);
void SetDisplayName(const std::string& name, bool limitQueue);
void SetPlayerAvatarUrl(const std::string& avatarUrl, bool limitQueue);
void UpdateUserData(const std::string& key, const Json& data, bool limitQueue);
// That an advert was watched to its end.
void RewardAdActivity(const std::string& placementId, const std::string& rewardId, Tracked& owner,
                      ResultCallback callback);

// Somebody waits for an answer: reports that fail are kept for after the restart. Until the line is empty.
extern bool WaitingForConnection;

// --- For the session ---

// The arguments of a call that runs a function, as the first attempt.
Json FunctionCall(const std::string& deployedName, Json::Object parameters);

bool IsQueueEmpty();
int ReportsSoFar(); // that change the player's records
void ClearQueue();
void OnPlayFabLogin(); // another player's reports are dropped
// Sends the first report again if the line stands still because of it.
void Restart();
extern std::function<void()> OnQueueFinished; // the line has become empty
void Close();

}

}
