/*
 * Tests the calls the game makes to its backend, with the fixture itself as the server. Ask sends
 * a request through GameBackend::Get().Call, which reaches the fixture's own Call and is noted
 * there with its session ticket. The reply waits for a frame of the engine and then goes into
 * answers. So calls shows what was sent, and answers what has come back so far.
 */
#include "platform/services/GameBackend.h"

#include "base/Text.h"
#include "platform/Http.h"
#include "tests/platform/EngineTest.h"

#include <thread>

using namespace ORVO;

namespace {

class GameBackendTest : public EngineTest, public GameService {
protected:
    void SetUp() override {
        GameBackend::Use(nullptr);
        GameBackend::Connect(this);
    }
    void TearDown() override {
        GameBackend::Connect(nullptr);
        Http::SetOffline(false);
    }

    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        thread = std::this_thread::get_id();
        calls.push_back(endpoint + " " + ticket);
        CallReply reply;
        // A login gives its arguments back as the ticket, so a test can choose the session:
        // Json("one") gives "one", no arguments give "ticket".
        if (endpoint.find("Login") != std::string::npos)
            reply.Result["SessionTicket"] = arguments.IsNull() ? "ticket" : arguments.AnyText();
        else if (endpoint == "broken")
            throw Error("It broke");
        else
            reply.Result["Was"] = arguments;
        reply.Delay = fault.Delay;
        reply.Lost = fault.Lost;
        // A fault holds for one reply. A call to "broken" throws before this line and leaves it
        // set for the next one.
        fault = {};
        return reply;
    }
    void FailNext(const std::string&, const Fault& next) override { fault = next; }
    void Deliver(const Purchase&) override {
        if (fault.Lost)
            throw Error("It got lost");
    }

    void Ask(const std::string& endpoint, Json arguments = {}) {
        GameBackend::Get().Call(&owner, endpoint, std::move(arguments), [this](const CallReply& reply) {
            answers.push_back(reply.Error ? ErrorName(reply.Error->Code) : reply.Result.Dump());
            failed += reply.Error ? reply.Error->Endpoint + " " : "";
        });
    }

    Tracked owner;
    Fault fault;
    std::thread::id thread;
    std::vector<std::string> calls, answers;
    std::string failed; // endpoints
};

}

TEST_F(GameBackendTest, AnswersLaterWithTheSessionOfTheLogin) {
    Ask("early");
    Ask(Endpoint::LoginWithDevice);
    EXPECT_TRUE(answers.empty());
    EXPECT_FALSE(GameBackend::Get().IsLoggedIn());
    Engine::Frame();
    EXPECT_TRUE(GameBackend::Get().IsLoggedIn());
    Ask("later", Json("x"));
    Engine::Frame();
    GameBackend::Get().LogOut();
    Ask("last");
    // The login has no ticket yet, as its reply is taken in by the frame after it, and LogOut
    // takes the ticket away again before "last". No frame follows that one, hence four calls but
    // three answers.
    EXPECT_EQ(calls,
              (std::vector<std::string>{"early ", "/Client/LoginWithDevice ", "later ticket", "last "}));
    EXPECT_EQ(answers, (std::vector<std::string>{R"({"Was":null})", R"({"SessionTicket":"ticket"})",
                                                 R"({"Was":"x"})"}));
}

// Who moves to another account goes on in its session.
TEST_F(GameBackendTest, EachLoginBeginsASession) {
    for (const char* login : {Endpoint::LoginWithDevice, Endpoint::LoginWithSocial, Endpoint::LoginWithApple})
        for (const char* session : {"one", "two"}) {
            Ask(login, Json(session));
            Engine::Frame();
            Ask("next");
            // A call is noted as endpoint, space, ticket. Nothing stands behind the login's space,
            // so it goes out without the ticket of the round before.
            EXPECT_EQ(Join(std::exchange(calls, {}), ", "), std::string(login) + " , next " + session);
        }
}

TEST_F(GameBackendTest, SaysWhetherAPurchaseHasArrived) {
    for (bool lost : {true, false}) {
        fault.Lost = lost;
        GameBackend::Deliver(&owner, {}, [this](bool done) { answers.push_back(done ? "arrived" : "lost"); });
        Engine::Frame();
    }
    EXPECT_EQ(answers, (std::vector<std::string>{"lost", "arrived"}));
}

TEST(CallErrors, SayWhatWasWrong) {
    EXPECT_EQ(
        ErrorReport({1000, "Refused", "/Client/SetName", Json::Object{{"Name", "too long"}, {"Most", 20}}}),
        "/Client/SetName: Refused\nName: too long\nMost: 20");
    EXPECT_EQ(ErrorReport({1000, "Refused", "/Client/SetName", {}}), "/Client/SetName: Refused");
    // A code without a name is given as its digits, like 1234.
    for (auto [code, name] : {std::pair{1074, "NotAuthenticated"}, // under which they are counted
                              {1100, "InvalidSession"},
                              {1101, "UnableToConnectToDatabase"},
                              {1234, "1234"}})
        EXPECT_EQ(ErrorName(code), name);
}

TEST_F(GameBackendTest, TroubleOnDemand) {
    {
        Tracked gone;
        GameBackend::Get().Call(&gone, "x", {}, [](const CallReply&) { ADD_FAILURE() << "to nobody"; });
    }
    // The fixture's FailNext pays no heed to the endpoint, so the fault strikes "late".
    GameBackend::FailNext("x", {.Delay = 1});
    Ask("late");
    Ask("behind it");
    // Only the first reply has a delay, yet both are still out after 0.9 seconds: an answer waits
    // for those asked before it.
    Engine::RunFor(0.9);
    EXPECT_TRUE(answers.empty());
    Engine::RunFor(0.2);
    EXPECT_EQ(answers.size(), 2u);

    answers.clear();
    GameBackend::FailNext("x", {.Lost = true});
    Ask("lost");
    Ask("broken");
    Http::SetOffline(true);
    Ask("offline");
    Engine::RunFor(1);
    // A lost reply does not hold up those behind it as a delayed one does. It is given up within
    // the next 30 seconds, so failed names it last.
    EXPECT_EQ(answers, (std::vector<std::string>{"InternalServerError", "NoConnection"}));
    Engine::RunFor(30);
    EXPECT_EQ(answers.size(), 3u) << "nobody waits for ever";
    EXPECT_EQ(answers.back(), "NoConnection");
    EXPECT_EQ(failed, "broken offline lost ");
}
