#pragma once

#include "tests/KeptText.h"
#include "tests/backend/AccountBook.h"

#include "kit/SceneChange.h"
#include "platform/Engine.h"
#include "platform/services/Device.h"
#include "platform/services/GameBackend.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/SocialNetwork.h"
#include "player/calls/AccountCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/GameRoot.h"
#include "session/Player.h"

#include <ranges>

namespace ORVO {

// Stands between game and backend, and writes down from then on what is told and asked, what that changes in
// the player's account, and what this device remembers:
//
//     GameBook book(backend, between);
class GameBook : public GameService {
public:
    GameBook(std::unique_ptr<LocalBackend>& real, GameService*& place)
        : book(real), real(real), place(place) {
        if (BackendSession::Synced) // what the start has reported is still on its way
            Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 10);
        toldBefore = long(ServiceCalls::All().size());
        book.Know(BackendSession::PlayerId, "the first");
        place = this;
        GameBackend::Connect(this);
        BackendSession::OnDataSynced.Add(start, [this] {
            hasStarted = true;
            Watch();
        });
        Watch();
    }
    ~GameBook() override {
        if (watch)
            watch->Book = nullptr;
        Say("== end");
        place = nullptr;
        GameBackend::Connect(real.get());
        CompareWithKept("books", book.Text());
    }

    // Where the player is.
    void Say(const std::string& moment) {
        Remember();
        book.Say(moment);
    }
    bool WithLevels = false;   // else they are just a means
    bool WithArrivals = false; // what each login and each homecoming tells, before the player can do anything
    bool WithServices = false; // what analytics, the store and their like are told
    void Leave(const std::vector<std::string>& records) { book.Leave(records); }

    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        if (const Json* name = arguments.Find("EventName"); name && *name == Json(Mark)) {
            isLineArriving = arguments.At("Body").AsBool();
            return {};
        }
        Watch();
        Remember();
        CallReply reply = real->Call(endpoint, arguments, ticket);
        const bool isLogin = endpoint.find("Login") != std::string::npos;
        if (isLogin && !reply.Error)
            if (auto player = FromJson<Calls::LoginAnswer>(reply.Result).PlayerId; !book.Knows(player))
                book.Know(player, "the other");
        if (isLogin || ticket.empty())
            return reply;
        Json told = arguments, answer = reply.Error ? Json("refused") : reply.Result;
        std::string name = endpoint;
        if (endpoint == Endpoint::ExecuteFunction) {
            auto function = FromJson<Calls::ExecuteFunction>(arguments);
            name = function.FunctionName;
            told = WithoutMark(function.FunctionParameter);
            if (!reply.Error)
                answer =
                    FromJson<Calls::ExecuteFunction::Answer>(reply.Result).FunctionResult.value_or(Json());
        }
        if (reply.Error && reply.Error->Code == 1074) // the session has ended: it comes again
            return reply;
        if (name == Endpoint::SetLanguage || name == Endpoint::GetTitleNews ||
            name == Endpoint::GetAdPlacements) { // a new account is written down, and what designers say
            book.Look();
            answer = {};
        }
        const bool isLevel = name.starts_with("Level-");
        if (isLevel ? !WithLevels : !WithArrivals && (WaitsInLine(endpoint) ? isLineArriving : isArriving))
            book.Look();
        else
            book.Note(BackendSession::PlayerId, name, told, answer);
        return reply;
    }
    Json GoodsOf(const std::string& product) const override { return real->GoodsOf(product); }
    void Deliver(const Purchase& purchase) override {
        Remember();
        book.Hide(purchase.Transaction);
        real->Deliver(purchase);
        book.Note(BackendSession::PlayerId, "pays " + purchase.Product, {}, {});
    }
    void FailNext(const std::string& name, const Fault& fault) override { real->FailNext(name, fault); }

private:
    static Json WithoutMark(Json told) {
        if (told.IsObject() && told.Find("req_id"))
            for (const char* mark : {"version", "title_data_version", "req_id", "req_attempt"})
                told.Remove(mark);
        return told;
    }
    // What was reported on the way waits in the line, and may go when the player acts already; what they did
    // before may go when the game starts over. So a mark in the line tells where an arrival begins and ends.
    static constexpr const char* Mark = "arrives";
    struct Watcher : Component {
        GameBook* Book = nullptr;
        void OnLateUpdate() override {
            if (Book)
                Book->Watch();
        }
        void OnDestroy() override { // the game ends
            if (Book)
                Book->Turn(true);
        }
    };
    void Watch() {
        if (!watch && GameRoot::Instance) { // the game has started
            watch = GameRoot::Instance->Object().Add<Watcher>();
            watch->Book = this;
            isMarkedArriving = isLineArriving = false;
        }
        if (std::exchange(wasSynced, BackendSession::Synced) != BackendSession::Synced)
            book.Look(); // the login itself isn't told
        hasStarted = hasStarted && BackendSession::Synced;
        Turn(!hasStarted || SceneChange::AreDoorsShut());
        if (!GameBackend::Get().IsLoggedIn())
            return;
        if (BackendQueue::IsQueueEmpty())
            isLineArriving = isMarkedArriving = isArriving;
        else if (std::exchange(isMarkedArriving, isArriving) != isArriving)
            BackendQueue::Report(Calls::WriteEvent{Mark, isArriving});
    }
    void Turn(bool arriving) {
        if (arriving != isArriving)
            TellServices();
        isArriving = arriving;
    }
    static bool WaitsInLine(const std::string& endpoint) {
        return endpoint == Endpoint::ExecuteFunction || endpoint == Endpoint::WriteEvent ||
               endpoint == Endpoint::SetDisplayName || endpoint == Endpoint::SetAvatarUrl ||
               endpoint == Endpoint::UpdateUserData;
    }
    void Remember() {
        book.Hide(Device::Get().UniqueId());
        if (const std::string user = SocialNetwork::Get().CurrentToken().UserId; !user.empty())
            book.Hide(user);
        std::string now = ToJson(Player::GetLocalSaveData()).Dump();
        if (now != remembered)
            book.SayChanges("remembers here", std::exchange(remembered, now), now);
        TellServices();
    }
    // Each event goes to several services: once is enough here.
    void TellServices() {
        if (!WithServices)
            return;
        for (const auto& [call, details] :
             ServiceCalls::All() | std::views::drop(std::exchange(toldBefore, 0)))
            if ((WithArrivals || !isArriving) && !call.starts_with("Analytics.Short.") &&
                (!call.starts_with("Attribution.") || call.starts_with("Attribution.af_")))
                book.Say(Trim("-> " + call + " " + AccountBook::Tell(WithoutMark(details))));
        ServiceCalls::Forget();
    }

    Ref<Watcher> watch;
    Tracked start;
    bool wasSynced = BackendSession::Synced, hasStarted = wasSynced;
    bool isArriving = !wasSynced, isMarkedArriving = isArriving;
    bool isLineArriving = isArriving; // when that was reported which is sent now
    long toldBefore = 0;              // of the services
    AccountBook book;
    std::unique_ptr<LocalBackend>& real;
    GameService*& place;
    std::string remembered = ToJson(Player::GetLocalSaveData()).Dump();
};

}
