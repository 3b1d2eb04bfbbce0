/*
 * Sends requests to the backend one after another, in the order they were added. The public
 * functions build a request, Add appends it, and SendNext sends the one at the front, which stays
 * there until it is finished or the queue is cleared. OnAnswer updates the player, calls whoever
 * asked and moves the line on; an error leads to a later retry, to a standstill that Restart ends,
 * or to an emptied queue. The state keeps a second request from going out meanwhile, and turn lets
 * late answers and timers go unheeded.
 */
#include "session/PlayFabRequestQueue.h"

#include "platform/Tween.h"
#include "platform/services/Analytics.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"
#include "session/YumbrelLife.h"
#include "session/services/GameAnalytics.h"

#include <deque>

namespace ORVO::PlayFabRequestQueue {

// Set from outside; here it is only cleared, when the line runs empty. While it holds, a first
// refusal doesn't empty the queue.
bool WaitingForConnection = false;
std::function<void()> OnQueueFinished;

namespace {

constexpr int MaxQueuedRequests = 20;
constexpr int MaxRetries = 5;

struct Request {
    std::string Endpoint;
    Json Arguments;
    // OnAnswer calls the callback only while this is set, so a callback without an owner stays
    // silent.
    Ref<const Tracked> Owner;
    ResultCallback Callback;
    bool Sent = false;    // once before
    bool Refused = false; // likewise

    Json* Parameters() {
        return Endpoint == Endpoint::ExecuteFunction ? Arguments.Find("FunctionParameter") : nullptr;
    }
};

enum class State {
    Idle,
    Sending,  // the first request is on its way, or waits to go again
    Standing, // it has failed, and waits for the game to start over
};

// Shared, because OnAnswer still needs the request when its callback has cleared the queue.
std::deque<std::shared_ptr<Request>> requests;
std::string playFabId; // whose requests they are
State state = State::Idle;
int retries = 0;
bool unlimited = false; // no limit until the line has been empty again
std::int64_t lastRequestId = 0;
// Grows and is never set back, so comparing two readings tells whether a report was added in
// between. Events aren't counted.
int reportsSoFar = 0;

// What was asked for before the line moved on, or was cleared, counts no more.
unsigned turn = 0;

void SendNext();

// The state is settled before finished is called, since that may add requests and so send the next
// one right away; the SendNext at the end then finds the state at Sending and does nothing. The
// function is copied first, as it may replace OnQueueFinished while it runs.
void Finish() {
    requests.pop_front();
    ++turn;
    state = State::Idle;
    retries = 0;
    if (requests.empty()) {
        unlimited = WaitingForConnection = false;
        if (auto finished = OnQueueFinished)
            finished();
    }
    SendNext();
}

// --- Failures ---

void HardError(const CallError& error) {
    ClearQueue();
    PlayFabManager::OnPlayFabError(error);
}

// Keeps the requests, unless a new login is called for. Lifting the limit means that a full queue
// is complained about once, and not for each further request, until the line has been empty.
void SoftError(const CallError& error) {
    retries = 0;
    unlimited = true;
    if (PlayFabManager::ShouldForceNewLoginOnPlayFabError(error))
        ClearQueue();
    PlayFabManager::TrackPlayFabError(error);
    PlayFabManager::ShowConnectionError(ErrorReport(error));
}

void Retry(const CallError& error) {
    std::string function, id = "0", attempt = "0";
    if (Json* parameters = requests.front()->Parameters()) {
        function = requests.front()->Arguments.At("FunctionName").AnyText();
        id = parameters->At("req_id").AnyText();
        attempt = parameters->At("req_attempt").AnyText();
    }
    GameAnalytics::TrackCustomEvent(
        "playfab_error",
        {{"error", ErrorName(error.Code)},
         {"message", error.Message},
         {"api_endpoint", error.Endpoint},
         {"play_fab_id", PlayFabManager::PlayFabID},
         {"error_details", ErrorReport(error)},
         {"error_values",
          Format("BEFORE_RETRY, function: {0}, reqId: {1}, reqAtt: {2}", function, id, attempt)}},
        false);
    ++retries;
    // The state stays at Sending during the wait, so nothing added meanwhile overtakes. The waits
    // are 2, 4, 6, 8 and 10 before MaxRetries is reached; ClearQueue changes turn and so calls the
    // timer off.
    After(*YumbrelLife::Instance, 2 * retries, [mine = turn] {
        if (mine != turn)
            return;
        state = State::Idle;
        SendNext();
    });
}

bool IsTransient(int code) {
    for (int transient : {1110, 1123, 1127, 1131, 1133, 1199, 1206, 1209, 1211, 1214, 1287, 1342, 1470})
        if (code == transient)
            return true;
    return false;
}

void OnRequestError(const CallError& error) {
    // Without a connection nobody has refused anything: the report is kept, however long it takes.
    bool noAnswer = error.Code == GameBackend::NoConnection;
    constexpr int expired = 1473;
    // The expired code gets one retry, and only if there was none before; the others get up to
    // five.
    if ((retries < MaxRetries && (noAnswer || IsTransient(error.Code))) ||
        (retries == 0 && error.Code == expired))
        return Retry(error);

    // What is refused for good would be refused after every restart again.
    Request& request = *requests.front();
    // While WaitingForConnection holds, the first refusal makes the line stand. If the same
    // request is refused again after Restart, HardError empties the queue, so that it can't block
    // the line forever. Without that flag the first refusal already does so.
    bool refusedAgain = request.Refused;
    request.Refused = !noAnswer && !IsTransient(error.Code);
    if (noAnswer || (WaitingForConnection && !(refusedAgain && request.Refused))) {
        // Set before SoftError, because that may clear the queue, which has to leave the state at
        // Idle.
        state = State::Standing;
        SoftError(error);
    } else
        HardError(error);
}

void OnExecutionError(const std::string& function, const Json& failure) {
    const Json* name = failure.Find("Error");
    const Json* trace = failure.Find("StackTrace");
    CallError error{500, trace && !trace->IsNull() ? trace->AnyText() : "Unknown", function, {}};
    // The call got through, but the function itself failed. Three names of errors get a number and
    // a retry; after five retries, or with another name, the error goes to HardError with 500.
    for (auto [transient, code] : {std::pair("InternalServerError", 1110),
                                   {"CloudScriptAzureFunctionsExecutionTimeLimitExceeded", 1470},
                                   {"UnableToConnectToDatabase", 1101}})
        if (retries < MaxRetries && name && name->AnyText() == transient) {
            error.Code = code;
            return Retry(error);
        }
    HardError(error);
}

// --- Answers ---

// Whichever function it was: these records in its answer take the place of the profile's own.
void HandleGlobalData(const std::string& function, const Json& result) {
    if (!PlayFabManager::Synced)
        return; // the login is going to bring them all
    Player& player = Player::Instance;
    // Of some records a player may have none.
    auto on = [&](const char* key, auto apply, bool mayBeNone = false) {
        // Null is skipped unless the record may be none. Each record is guarded by itself, so a
        // malformed one doesn't keep the rest from being applied.
        if (const Json* value = result.Find(key); value && (mayBeNone || !value->IsNull()))
            Guarded(key, [&] { apply(*value); });
    };
    on("GuestbookState", [&](const Json& value) {
        // While the guestbook is open, the answer to checking in or out with friends goes to
        // UpdateFriendsRoom, and the player's own guestbook data isn't touched.
        bool isOpen = Player::GuestBookDialog && Player::GuestBookDialog->Object().IsActiveInScene();
        auto isCall = [&](const char* name) {
            return function == PlayFabManager::DeployedName(name) || function == name;
        };
        if (isOpen && (isCall("GuestBook-FriendsCheckIn") || isCall("GuestBook-FriendsCheckOut")))
            player.UpdateFriendsRoom(value);
        else
            player.UpdateGuestBookData(value, !isOpen);
    });
    on("DailyBonus", [&](const Json& value) { player.DailyBonus = FromJson<DailyBonus>(value); });
    on("Match3Events", [&](const Json& value) { player.UpdateEvents(value, false); });
    on(
        "PiggyBank", [&](const Json& value) { player.UpdatePiggyBank(value); }, true);
    on(
        "LeaderBoard", [&](const Json& value) { player.UpdateLeaderBoard(value); }, true);
    on("AmountOfLevels",
       [&](const Json& value) { PlayFabManager::Title.AmountOfLevels = ParseInt(value.AnyText()); });
    on("StarPassState", [&](const Json& value) { player.UpdateStarPassState(value, true); });
}

void OnAnswer(const CallReply& reply) {
    if (reply.Error)
        return OnRequestError(*reply.Error);
    std::shared_ptr<Request> request = requests.front();
    Json result = reply.Result;
    if (request->Parameters()) {
        const Json* name = reply.Result.Find("FunctionName");
        std::string function = name ? name->AnyText() : "";
        if (const Json* failure = reply.Result.Find("Error"); failure && !failure->IsNull())
            return OnExecutionError(function, *failure);
        const Json* given = reply.Result.Find("FunctionResult");
        result = given && given->IsObject() ? *given : Json();
        // Comes before the callback, which thereby finds the player up to date.
        Guarded("function result", [&] { HandleGlobalData(function, result); });
    }
    // Whatever happens to who asked, the line moves on; unless the callback has just cleared it.
    unsigned mine = turn;
    if (request->Callback && request->Owner)
        Guarded("request callback", [&] { request->Callback(result); });
    // After a ClearQueue in the callback, Finish would pop from an empty deque or drop a request
    // added since.
    if (mine == turn)
        Finish();
}

void SendNext() {
    if (state != State::Idle || requests.empty() || !YumbrelLife::Instance)
        return;
    state = State::Sending;
    Request& request = *requests.front();
    // The first sending leaves req_attempt at 1, the second makes it 2, while req_id stays the
    // same, so the backend can tell a repetition.
    if (Json* parameters = std::exchange(request.Sent, true) ? request.Parameters() : nullptr) {
        Json& attempt = (*parameters)["req_attempt"];
        attempt = attempt.AsInt() + 1;
    }
    GameBackend::Get().Call(*YumbrelLife::Instance, request.Endpoint, request.Arguments,
                            [mine = ++turn](const CallReply& reply) {
                                if (mine == turn)
                                    OnAnswer(reply);
                            });
}

void Add(Request request, bool limitQueue) {
    // With 20 waiting, a limited request is dropped, and its callback isn't called.
    if (limitQueue && !unlimited && int(requests.size()) >= MaxQueuedRequests)
        return SoftError({500, "Too Many queued requests!", "Unknown", {}});
    reportsSoFar += request.Endpoint != Endpoint::WriteEvent;
    requests.push_back(std::make_shared<Request>(std::move(request)));
    SendNext();
}

void AddIfLoggedIn(Request request, bool limitQueue) {
    if (GameBackend::Get().IsLoggedIn())
        Add(std::move(request), limitQueue);
}

Json::Object Run(const std::string& function, Json::Object parameters, bool limitQueue,
                 Ref<const Tracked> owner, ResultCallback callback) {
    // When not logged in, nothing is queued and the parameters come back as given; otherwise the
    // caller gets them with what FunctionCall added, such as req_id.
    if (!GameBackend::Get().IsLoggedIn())
        return parameters;
    CrashReporter::Get().Log("ExecuteCloudFunction: " + function);

    Json call = FunctionCall(function, std::move(parameters));
    Json::Object sent = call.At("FunctionParameter").Members();
    Add({Endpoint::ExecuteFunction, std::move(call), owner, std::move(callback)}, limitQueue);
    return sent;
}

Json OneField(const char* name, Json value) { return Json::Object{{name, std::move(value)}}; }

}

Json::Object Execute(Function function, Json parameters, Ref<const Tracked> owner, ResultCallback callback) {
    std::string name = function.IsSameForAll ? function.Name : PlayFabManager::DeployedName(function.Name);
    return Run(name, std::move(parameters.Members()), !function.Matters, owner, std::move(callback));
}

Json::Object ExecuteCloudFunction(const std::string& function, Json::Object parameters, bool limitQueue) {
    return ExecuteFunction(PlayFabManager::DeployedName(function), std::move(parameters), limitQueue);
}

Json::Object ExecuteFunction(const std::string& function, Json::Object parameters, bool limitQueue) {
    return Run(function, std::move(parameters), limitQueue, nullptr, {});
}

Json::Object ExecuteCloudFunction(const std::string& function, Json::Object parameters, bool limitQueue,
                                  Tracked& owner, ResultCallback callback) {
    return Run(PlayFabManager::DeployedName(function), std::move(parameters), limitQueue, &owner,
               std::move(callback));
}

void SendEvent(const std::string& eventName, Json::Object parameters, bool limitQueue) {
    Json arguments = OneField("EventName", eventName);
    arguments["Body"] = Json(std::move(parameters));
    AddIfLoggedIn({Endpoint::WriteEvent, std::move(arguments)}, limitQueue);
}

void SetDisplayName(const std::string& name, bool limitQueue) {
    AddIfLoggedIn({Endpoint::SetDisplayName, OneField("DisplayName", name)}, limitQueue);
}

void SetPlayerAvatarUrl(const std::string& avatarUrl, bool limitQueue) {
    AddIfLoggedIn({Endpoint::SetAvatarUrl, OneField("ImageUrl", avatarUrl)}, limitQueue);
}

void UpdateUserData(const std::string& key, const Json& data, bool limitQueue) {
    // Nothing goes out before Synced. The data travels as JSON text in a field, not as nested
    // JSON.
    if (PlayFabManager::Synced)
        AddIfLoggedIn({Endpoint::UpdateUserData, OneField("Data", OneField(key.c_str(), data.Dump()))},
                      limitQueue);
}

void RewardAdActivity(const std::string& placementId, const std::string& rewardId, Tracked& owner,
                      ResultCallback callback) {
    Json arguments = OneField("PlacementId", placementId);
    arguments["RewardId"] = rewardId;
    Add({Endpoint::RewardAdActivity, std::move(arguments), &owner, std::move(callback)}, false);
}

// The number is the server's time, but at least one more than the last: two calls at 5000 get 5000
// and 5001, and a clock set back doesn't repeat a number.
Json FunctionCall(const std::string& deployedName, Json::Object parameters) {
    // The backend tells a report that comes again by its number, so each has its own.
    lastRequestId = std::max(lastRequestId + 1, PlayFabManager::GetServerTimeMilliseconds());
    Json call;
    call["Entity"] = ToJson(PlayFabManager::PlayerEntity);
    call["FunctionName"] = deployedName;
    Json& all = call["FunctionParameter"] = Json(std::move(parameters));
    // Written after the caller's parameters, so these names replace any of the same name among
    // them.
    all["version"] = Device::Get().Version();
    all["title_data_version"] = PlayFabManager::TitleDataVersion;
    all["req_id"] = lastRequestId;
    all["req_attempt"] = 1;
    call["GeneratePlayStreamEvent"] = true;
    return call;
}

bool IsQueueEmpty() { return requests.empty(); }
int ReportsSoFar() { return reportsSoFar; }

// Drops waiting and running requests without calling their callbacks. OnQueueFinished comes last,
// when the queue is ready to take new ones.
void ClearQueue() {
    requests.clear();
    ++turn;
    state = State::Idle;
    retries = 0;
    unlimited = WaitingForConnection = false;
    if (auto finished = OnQueueFinished)
        finished();
}

void OnPlayFabLogin() {
    // The same player's requests are kept and go on; those of another are dropped, so that they
    // aren't sent under the wrong account.
    if (!playFabId.empty() && playFabId != PlayFabManager::PlayFabID) {
        OnQueueFinished = nullptr; // the login goes on by itself
        ClearQueue();
    }
    playFabId = PlayFabManager::PlayFabID;
    retries = 0;
    SendNext();
}

void Restart() {
    // Only a standing line is released: with a request on its way the state stays, and nothing is
    // sent twice. The failed request is still in front and goes first.
    if (state == State::Standing)
        state = State::Idle;
    SendNext();
}

void Close() {
    OnQueueFinished = nullptr;
    ClearQueue();
    playFabId.clear();
}

}
