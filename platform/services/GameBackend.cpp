/*
 * Carries named calls to a game service in the same process and brings the answers back in the
 * order of the calls. Each call joins a line on the main thread, is worked out through
 * ServiceThread, and is posted back, where Deliver hands out answers from the front of the line as
 * they fall due. The session's ticket is kept by the client and changes only there, while the
 * service pointer is shared by all of the code here and is read by the work on ServiceThread.
 * Purchases and planned faults take the same way to the service, but not through the line.
 */
#include "platform/services/GameBackend.h"

#include "base/Clock.h"
#include "platform/Http.h"
#include "platform/Signal.h"
#include "platform/services/ServiceThread.h"

#include <deque>

namespace ORVO {

namespace {

constexpr double Patience = 30; // seconds until a lost answer counts as a missing connection
GameService* service = nullptr;

bool IsLogin(const std::string& endpoint) {
    return endpoint == Endpoint::LoginWithDevice || endpoint == Endpoint::LoginWithSocial ||
           endpoint == Endpoint::LoginWithApple;
}

CallReply Failure(int code, const std::string& message, const std::string& endpoint) {
    CallReply reply;
    reply.Error = CallError{code, message, endpoint, {}};
    return reply;
}

CallReply Ask(GameService* service, const std::string& endpoint, const Json& arguments,
              const std::string& ticket) {
    // No service and an offline machine look alike from here: the caller passes null for both.
    if (!service)
        return Failure(GameBackend::NoConnection, "There is no connection", endpoint);
    try {
        // What the service throws becomes an ordinary failed reply, so the call is still answered
        // and doesn't block the line.
        return service->Call(endpoint, arguments, ticket);
    } catch (const std::exception& error) {
        return Failure(1110, error.what(), endpoint);
    }
}

class ServiceClient final : public GameBackend, public Tracked {
public:
    void Call(Ref<const Tracked> owner, const std::string& endpoint, Json arguments,
              Callback answer) override {
        auto asked = std::make_shared<Asked>();
        asked->Owner = owner;
        asked->Endpoint = endpoint;
        asked->Answer = std::move(answer);
        asked->IsLogin = IsLogin(endpoint);
        // Joins the line before the work is handed over, as that may run at once, and Deliver must
        // find the call there.
        line.push_back(asked);

        // The ticket and the offline state are copied now, so a later LogOut or login doesn't
        // change a call that is under way. A login goes without a ticket. The client itself is
        // touched only in the posted part, which is bound to `self`.
        ServiceThread::Do([this, self = Ref<const Tracked>(this), asked, endpoint,
                           offline = Http::IsOffline(), arguments = std::move(arguments),
                           ticketThen = asked->IsLogin ? std::string() : ticket] {
            asked->Reply = Ask(offline ? nullptr : service, endpoint, arguments, ticketThen);
            Post(self, [this, asked] {
                // The delay counts from the moment the reply is back: with a delay of 2 at second
                // 10, it is held until second 12.
                asked->NotBefore = Clock::SinceStart() + asked->Reply.Delay;
                asked->Answered = true;
                Deliver();
            });
        });
    }

    bool IsLoggedIn() const override { return !ticket.empty(); }
    void LogOut() override { ticket.clear(); }

private:
    struct Asked {
        Ref<const Tracked> Owner;
        std::string Endpoint;
        Callback Answer;
        CallReply Reply;
        double NotBefore = 0;
        bool IsLogin = false;
        bool Answered = false;
    };

    // One late answer holds up those behind it.
    void Deliver() {
        Ref<const Tracked> self(this); // an answer may put another backend in this one's place
        // Stops at the first call without an answer, even if later ones have theirs. `self` is
        // asked again each round, because an answer may have destroyed this client.
        while (self && !line.empty() && line.front()->Answered) {
            std::shared_ptr<Asked> next = line.front();
            if (next->NotBefore > Clock::SinceStart()) {
                // Not due yet, so it looks again later; the call stays at the front and keeps its
                // place.
                Post(self, [this] { Deliver(); });
                return;
            }
            // Taken out before its answer runs, since that may make new calls or remove the
            // client. `next` keeps the call alive meanwhile.
            line.pop_front();
            if (next->Reply.Lost) {
                // Patience is added to the delay: a lost reply due at second 12 is given up at
                // second 42.
                next->NotBefore += Patience;
                GiveUp(next);
                continue;
            }
            // The ticket is stored before the answer runs, so calls made in that answer already
            // carry it. A failed login leaves the old ticket as it was.
            if (next->IsLogin && !next->Reply.Error)
                if (const Json* given = next->Reply.Result.Find("SessionTicket"))
                    ticket = given->AnyText();
            Hand(*next);
        }
    }

    // Nobody waits for ever for an answer that got lost. It doesn't hold up the others.
    void GiveUp(const std::shared_ptr<Asked>& lost) {
        if (lost->NotBefore > Clock::SinceStart()) {
            Post(this, [this, lost] { GiveUp(lost); });
            return;
        }
        lost->Reply = Failure(NoConnection, "No answer came", lost->Endpoint);
        Hand(*lost);
    }

    static void Hand(const Asked& asked) {
        // Static, and uses only the call itself, so it doesn't matter if the answer destroys the
        // client.
        if (asked.Owner && asked.Answer)
            Guarded("backend answer", [&] { asked.Answer(asked.Reply); });
    }

    std::deque<std::shared_ptr<Asked>> line;
    std::string ticket;
};

}

void GameBackend::Connect(GameService* newService) {
    // Work that was handed over reads `service`, so it has to be finished before the pointer
    // changes.
    ServiceThread::Finish();
    service = newService;
}

Json GameBackend::GoodsOf(const std::string& product) { return service ? service->GoodsOf(product) : Json(); }

void GameBackend::Deliver(Ref<const Tracked> owner, const Purchase& purchase,
                          std::function<void(bool)> delivered) {
    // Everything is captured by value, as the work may outlast this call. The result goes back
    // through Post, bound to the owner.
    ServiceThread::Do([owner, purchase, delivered] {
        bool done = true;
        try {
            if (service)
                service->Deliver(purchase);
        } catch (const std::exception&) {
            done = false; // it will be told again
        }
        Post(owner, [delivered, done] { delivered(done); });
    });
}

void GameBackend::FailNext(const std::string& name, const Fault& fault) {
    ServiceThread::Do([name, fault] {
        if (service)
            service->FailNext(name, fault);
    });
}

std::unique_ptr<GameBackend> GameBackend::MakeStandIn() { return std::make_unique<ServiceClient>(); }

std::string ErrorName(int code) {
    switch (code) {
    case GameBackend::NoConnection: return "NoConnection";
    case 500: return "ScriptExecutionError";
    case 1011: return "AccountAlreadyLinked";
    case 1012: return "LinkedToAnotherAccount";
    case 1013: return "InvalidSocialToken";
    case 1074: return "NotAuthenticated";
    case 1100: return "InvalidSession";
    case 1101: return "UnableToConnectToDatabase";
    case 1110: return "InternalServerError";
    case 1143: return "SocialServiceError";
    case 1184: return "AppleLinkedToAnotherAccount";
    case 1470: return "FunctionTimeLimitExceeded";
    // A code without a name is shown as its number, so 9999 gives "9999".
    default: return ToText(code);
    }
}

std::string ErrorReport(const CallError& error) {
    std::string report = error.Endpoint + ": " + error.Message;
    // Each detail gets a line of its own below "endpoint: message"; details that are no object add
    // nothing.
    if (error.Details.IsObject())
        for (const Json::Member& detail : error.Details.Members())
            report += "\n" + detail.Name + ": " + detail.Value.AnyText();
    return report;
}

}
