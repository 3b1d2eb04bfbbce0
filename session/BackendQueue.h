#pragma once

#include "platform/Signal.h"
#include "player/calls/Call.h"

#include <functional>

namespace ORVO {

// The only road by which the game tells the backend what the player did. Reports wait in one line and leave
// one at a time, in order; the next one only after the last has been answered.
//
//     BackendQueue::Report(Calls::AddFixStep{"Roof", 2});
//
// A report that fails in passing is sent again by itself, and is never booked twice. When it can't be
// brought over, the player sees the connection error, and the line waits until the game has started over.
// Only what the backend refuses for good is dropped, with all that came after it.
//
// What has been told outlives the game: each report is in a file before it is sent. What was still waiting
// for its answer goes again at the next start, before the player's records are fetched.
namespace BackendQueue {

struct Kind {
    const char* Name;
    bool Matters, IsSameForAll;

    template<class Call> static constexpr Kind Of() {
        return {Call::Name, Calls::Matters<Call>(), Calls::IsSameForAll<Call>()};
    }
};
Json::Object Send(Kind kind, Json fields, Ref<const Tracked> owner = nullptr,
                  std::function<void(const Json& result)> callback = {});

// Returns the fields as they were sent, for analytics. Does nothing before the login.
template<class Call> Json::Object Report(const Call& call) { return Send(Kind::Of<Call>(), ToJson(call)); }

// What the game is still adding to, to tell it all together with `Report` or `Ask`. If the game ends before,
// the next start tells it. It takes the place of what was gathered for the same call.
void Gather(Kind kind, Json fields);
template<class Call> void Gather(const Call& call) { Gather(Kind::Of<Call>(), ToJson(call)); }

// The answer goes to the owner if there still is one; one that can't be read counts as empty.
template<class Call, class Callback> void Ask(const Call& call, Tracked& owner, Callback callback) {
    using Answer = typename Call::Answer;
    Send(Kind::Of<Call>(), ToJson(call), &owner, [callback = std::move(callback)](const Json& result) {
        Answer answer;
        if (result.IsObject())
            Guarded(Call::Name, [&] { answer = FromJson<Answer>(result); });
        callback(answer);
    });
}

// The player waits for the answer: a report that is refused gets a second chance after the restart. Until the
// line is empty.
extern bool WaitingForConnection;
template<class Call, class Callback> void AskNow(const Call& call, Tracked& owner, Callback callback) {
    WaitingForConnection = true;
    Ask(call, owner, std::move(callback));
}

// --- For the session ---

// What runs a function, for the first time: for those that don't wait in the line.
Json FunctionCall(const std::string& deployedName, Json fields);

bool IsQueueEmpty();
bool IsDiskFull();  // nothing can be kept, however often it is tried
int ReportsSoFar(); // that change the player's records
void ClearQueue();
void OnLogin(); // the line moves on; another player's reports wait until they come back
void HandIn();  // what has been gathered is told now
// The session is about to become another player's: what is reported from here on waits until it is clear who
// plays. Call it while the line is empty.
void Hold();
// The line moves on if it stands still, because of its first report or of `Hold`.
void Restart();
extern std::function<void()> OnQueueFinished; // the line has become empty
void KeepWhatLasts();                         // at the end of every frame: see `Keep`
void Keep();                                  // waits for the disk, so that it outlives a power cut, too
void Close();                                 // the same, and the line is empty for who comes next

}

}
