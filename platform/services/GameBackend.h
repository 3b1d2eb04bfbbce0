#pragma once

#include "base/Exchange.h"
#include "platform/Ref.h"
#include "platform/services/Door.h"

#include <functional>
#include <string>

namespace ORVO {

// The client of the game backend: one session, and named calls (see base/Exchange.h). Answers come in a
// later frame, in the order of the calls, and are dropped when their owner has gone.
class GameBackend : public Door<GameBackend> {
public:
    using Callback = std::function<void(const CallReply&)>;
    static constexpr int NoConnection = 2; // the code of a call that nobody answered

    virtual void Call(Ref<const Tracked> owner, const std::string& endpoint, Json arguments,
                      Callback answer) = 0;
    // After a successful login call the session's ticket goes with every other call.
    virtual bool IsLoggedIn() const = 0;
    virtual void LogOut() = 0;

    // Joins the service inside the process; it is called beside the main thread, or, when the clocks are
    // virtual, in line. Without one every call fails as if there were no connection.
    static void Connect(GameService* service);
    // For the store: what is sold, as it will be delivered.
    static Json GoodsOf(const std::string& product);
    // And hands on what was paid for, before the game hears of it. `delivered` learns whether the
    // service has it.
    static void Deliver(Ref<const Tracked> owner, const Purchase& purchase,
                        std::function<void(bool delivered)> delivered);
    // Trouble with the next call of an endpoint or function, for tests and the developers' menu. For a
    // machine without any connection see `Http::SetOffline`.
    static void FailNext(const std::string& name, const Fault& fault);
    static std::unique_ptr<GameBackend> MakeStandIn();
};

// The name of an error code, or the number; and an error as text for the log and the error dialog.
std::string ErrorName(int code);
std::string ErrorReport(const CallError& error);

}
