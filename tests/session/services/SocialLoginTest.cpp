/*
 * Follows a player who links a social network or Apple to the game's account, through success,
 * refusal, account conflicts and restarts in between. Tests prepare the next replies of network
 * and backend, start an action and run the engine until its callback has been counted. A conflict
 * handler may keep that callback, which holds the action open until the test answers. What must
 * hold throughout is that whoever asked hears of the end once, and that progress stays with the
 * account where it was made.
 */
#include "tests/session/GameBook.h"
#include "tests/session/GameTest.h"

#include "platform/services/TestNotice.h"
#include "session/services/SignInWithAppleManager.h"

using namespace ORVO;

namespace {

class SocialLoginTest : public GameTest {
protected:
    SocialLoginTest() { LogIn(); }

    // Logs in to the network; `linkError` is what the backend says to the link.
    void Connect(int linkError = 0) {
        SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, linkError);
        done = 0;
        SocialLogin::Connect([this] { ++done; });
        // Connect has opened the notice by now if it is due, so the wait is chosen after the call:
        // 2.5 seconds with it, half a second without.
        Engine::RunFor(TestNotice::IsOpen() ? 2.5 : 0.5); // the first time it says who is in it
        // Later links, such as the refresh at a restart, should succeed unless a test prepares a
        // failure.
        SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, 0);
    }
    int done = 0;
};

struct Apple : AppleSignIn {
    // Static, because the object belongs to AppleSignIn once it is in use. 0 lets the sign-in
    // succeed, another value is passed on as the error.
    static inline int Error = 0;
    bool IsSupported() const override { return true; }
    void SignIn(Ref<const Tracked> owner, std::function<void(const Result&)> answer) override {
        // The answer is posted rather than given inside the call, so the game has to wait for it.
        Post(owner, [answer] { answer({"001.user", "001.user", Error}); });
    }
};

}

TEST_F(SocialLoginTest, TheLoginIsLinkedAndHolds) {
    GameBook book(backend, between);
    book.WithServices = true;
    Connect();
    EXPECT_EQ(done, 1);
    EXPECT_TRUE(SocialLogin::IsLoggedIn());
    // An account linked to something else must not pass for a connection with Apple.
    BackendSession::PlayerProfile.LinkedAccounts = {{"this network"}};
    EXPECT_FALSE(SignInWithAppleManager::IsConnected());
    KillAndRestart();
    LogIn();
    EXPECT_TRUE(SocialLogin::IsLoggedIn());
    ExpectInStep();
    SocialLogin::Logout(true, [this] { ++done; });
    Engine::RunFor(0.5);
    EXPECT_EQ(done, 2);
    // The login has to be gone from the network and from the account data as well.
    EXPECT_FALSE(SocialLogin::IsLoggedIn() || BackendSession::AccountInfo.SocialInfo);
}

// Whatever the backend says, who asked hears of the end, and the start goes on.
TEST_F(SocialLoginTest, EveryRefusalComesToAnEnd) {
    {
        // The inner block ends the book before the second part, whose calls don't belong in it.
        GameBook book(backend, between);
        book.WithServices = true;
        SocialLogin::OnError.Add(dialog, [&](const std::string& message, const std::string& button) {
            book.Say(Format("== the player reads {0}, and presses {1}", message, button));
        });
        for (int code : {1011, 1013, 1143, 1400}) {
            SCOPED_TRACE(code);
            book.Say(Format("== {0}", code));
            Connect(code);
            EXPECT_EQ(done, 1);
            EXPECT_FALSE(SocialLogin::IsLoggedIn());
        }
        // The handler refers to the book, which is destroyed at the end of this block.
        SocialLogin::OnError.Remove(dialog);
    }
    Connect();
    ServiceCalls::Forget();
    // The link succeeded above. This failure is meant for the refresh of that link after the
    // restart, which must end the login and be reported once.
    GameBackend::FailNext(Endpoint::LinkSocial, {.Code = 1143});
    BackendSession::ReSync(); // the link is refreshed, and refused
    Engine::Frame();
    LogIn();
    EXPECT_FALSE(SocialLogin::IsLoggedIn());
    EXPECT_EQ(ServiceCalls::Of("Analytics.account_facebook_error").size(), 1u);
}

// The game starts over while the network is still asked: each start waits for its own answer.
TEST_F(SocialLoginTest, ALateAnswerEndsNoOtherStart) {
    Connect();
    int ends = 0;
    // Two starts follow each other, and the link refresh of the first is answered after about 2
    // seconds, that of the second after about 9.
    for (double wait : {2, 9}) {
        GameBackend::FailNext(Endpoint::LinkSocial, {.Delay = wait});
        BackendSession::ReSync();
        Engine::Frame();
        ASSERT_TRUE(Engine::RunUntil([] { return BackendSession::Synced; }, 1));
    }
    // Added after both restarts, so it counts the ends that are still to come. The early answer
    // falls into the first 5 seconds and must end nothing, as it belongs to the start that was
    // left. The late one falls into the next 5 and ends the current start.
    BackendSession::OnDataSynced.Add(dialog, [&] { ++ends; });
    Engine::RunFor(5);
    EXPECT_EQ(ends, 0);
    Engine::RunFor(5);
    EXPECT_EQ(ends, 1);
}

// Or nothing that the player does here would ever be told.
TEST_F(SocialLoginTest, WhoseMoveIsRefusedPlaysOn) {
    Connect();
    const std::string here = BackendSession::PlayerId;
    // The move gets as far as logging in to the other account and is refused there.
    GameBackend::FailNext(Endpoint::LoginWithSocial, {.Code = 1400});
    SocialLogin::MoveAccountToOtherAccountWithSocialLogin([this] { ++done; });
    Engine::RunFor(1);
    EXPECT_EQ(done, 2);
    // Added after the refused move, so it shows that changes still reach the backend and still go
    // to the old account.
    Player::Instance.AddSeenTutorial("later");
    ExpectInStep();
    EXPECT_EQ(BackendSession::PlayerId, here);
    EXPECT_TRUE(Stored().HasSeenTutorial("later"));

    // Leaves a change to be stored before the move can go on, and the restart comes in that gap.
    // The callback must still be called, and the player must still be in the same account.
    Player::Instance.AddSeenTutorial("to be told first");
    SocialLogin::MoveAccountToOtherAccountWithSocialLogin([this] { ++done; });
    BackendSession::ReSync(); // the game starts over before that
    Engine::Frame();
    LogIn();
    EXPECT_EQ(done, 3);
    EXPECT_EQ(BackendSession::PlayerId, here);
}

// The other house is there, and this device can't be linked to it.
TEST_F(SocialLoginTest, ADeviceThatCannotMoveSaysSoAndStays) {
    Connect();
    const std::string here = BackendSession::PlayerId;
    int errors = 0;
    SocialLogin::OnError.Add(dialog, [&](const std::string&, const std::string&) { ++errors; });
    // The login to the other account works here, and just the step that ties this device to it is
    // refused.
    GameBackend::FailNext(Endpoint::LinkDevice, {.Code = 1400});
    SocialLogin::MoveAccountToOtherAccountWithSocialLogin([this] { ++done; });
    Engine::RunFor(1);
    EXPECT_EQ(done, 2);
    EXPECT_EQ(errors, 1);
    // The player stays in the old account without the social login, since that login belongs to
    // the other one.
    EXPECT_FALSE(SocialLogin::IsLoggedIn());
    LogIn();
    EXPECT_EQ(BackendSession::PlayerId, here);
    SocialLogin::OnError.Remove(dialog);
}

// The social login opens another account: the device moves there.
TEST_F(SocialLoginTest, MovesToTheOtherAccount) {
    Connect();
    std::string friendly = BackendSession::PlayerId;
    Player::Instance.AddSeenTutorial("of the first account");
    Engine::RunFor(0.5);

    struct OtherDevice : GameService {
        std::unique_ptr<LocalBackend>& Real;
        // The first comparison takes 5 seconds, long enough for a restart in between. The exchange
        // below sets this to 0, so later ones are answered at once.
        double Looks = 5; // for so many seconds at what the other house has
        std::string Events;
        explicit OtherDevice(std::unique_ptr<LocalBackend>& real) : Real(real) {}
        CallReply Call(const std::string& endpoint, const Json& arguments,
                       const std::string& ticket) override {
            std::string function = FunctionIn(arguments).FunctionName;
            if (function == Calls::CompareSocialAccounts::Name)
                return {.Result = ToJson(Calls::ExecuteFunction::Answer{function, Json::EmptyObject()}),
                        .Delay = std::exchange(Looks, 0)};
            // Events are collected as well as passed on, so the test can see that the move was
            // also told to the backend.
            if (endpoint == Calls::WriteEvent::Name)
                Events += arguments.Dump();
            CallReply reply = Real->Call(endpoint, OnAnotherDevice(endpoint, arguments), ticket);
            // Half a second for linking the device leaves a gap in the middle of the move, in
            // which the test makes a change.
            if (endpoint == Endpoint::LinkDevice)
                reply.Delay = 0.5;
            return reply;
        }
    } other(backend);
    between = &other;
    // Without the network's login the new device starts in an account of its own, which the check
    // below confirms.
    SocialNetwork::Get().LogOut();
    KillAndRestart();
    LogIn();
    ASSERT_NE(BackendSession::PlayerId, friendly);

    std::function<void()> finish;
    Tracked conflict;
    SocialLogin::OnAccountConflict.Add(conflict, [&](const Json&, SocialLogin::Done end) { finish = end; });
    Connect();
    // Connect ran for half a second and the comparison needs 5, so its answer is still on the way.
    // The restart has to end the waiting callback, without a question about the old comparison.
    BackendSession::ReSync(); // meanwhile the game starts over, and with it the question
    Engine::Frame();
    LogIn();
    EXPECT_FALSE(finish);
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(SocialLogin::IsLoggedIn());
    Connect();
    ASSERT_TRUE(finish);
    EXPECT_EQ(done, 0);
    Player::Instance.AddSeenTutorial("of the second account");
    // Read before the move, because afterwards the current id is that of the other account.
    const std::string left = BackendSession::PlayerId;
    SocialLogin::MoveAccountToOtherAccountWithSocialLogin(finish);
    Engine::RunFor(0.5);
    Player::Instance.AddSeenTutorial("on the way"); // belongs to neither
    Engine::RunFor(1);
    EXPECT_EQ(done, 1);
    // What was done just before the move has to be stored in the account that is left behind.
    EXPECT_TRUE(backend->Stored(left).Player.HasSeenTutorial("of the second account"));
    EXPECT_NE(other.Events.find("account_facebook_move_account"), std::string::npos);
    const Json told = ServiceCalls::Of("Analytics.account_facebook_move_account").at(0);
    EXPECT_EQ(told.At("old_playfab_id"), Json(left));
    // The event names both accounts, so the move can be followed from the old id to the new one.
    EXPECT_EQ(told.At("current_playfab_id"), Json(friendly));
    EXPECT_TRUE(told.Find("facebook_id"));
    LogIn();
    EXPECT_EQ(BackendSession::PlayerId, friendly);
    // Neither the tag of the second account nor the one made on the way may turn up here.
    EXPECT_EQ(Player::Instance.TutorialTags, std::vector<std::string>{"of the first account"});
}

// Which house the identity opens is asked there, with a session of that house.
TEST_F(SocialLoginTest, NothingIsToldInTheHouseThatIsOnlyLookedAt) {
    AppleSignIn::Use(std::make_unique<Apple>());
    // Makes an account that already owns this Apple identity, by calling the backend directly.
    // Connecting the current account then meets a conflict.
    const Calls::LoginWithApple other{.IdentityToken = "001.user", .CreateAccount = true};
    ASSERT_FALSE(backend->Call(other.Name, ToJson(other), "").Error);
    // Answers the question at once and without a move, so the player stays in the current account.
    SignInWithAppleManager::OnAccountConflict.Add(
        dialog, [](const Json&, SignInWithAppleManager::Done end) { end(); });
    GameBackend::FailNext(Endpoint::LoginWithDevice, {.Delay = 2}); // the way back
    SignInWithAppleManager::Connect([this] { ++done; });
    Engine::RunFor(1);
    // After 1 second the login back to the own account, delayed by 2, may still be open. The
    // change made now must be stored for the player's own account, not for the one being compared.
    Player::Instance.AddSeenTutorial("meanwhile");
    ExpectInStep();
    EXPECT_TRUE(Stored().HasSeenTutorial("meanwhile"));
    EXPECT_EQ(done, 1);
    SignInWithAppleManager::OnAccountConflict.Remove(dialog);
    AppleSignIn::Use(nullptr);
}

// The network's login belongs to another house.
TEST_F(SocialLoginTest, WhichHouseStaysIsAskedOnceAtATime) {
    // Logs in to the network alone, to get a token with which an account can be made. The wait
    // covers the notice of the first time.
    SocialNetwork::Get().LogIn(&dialog, {}, [](SocialNetwork::Outcome, const std::string&) {});
    Engine::RunFor(2.5);
    const Calls::LoginWithSocial other{SocialNetwork::Get().CurrentToken().Text, true};
    ASSERT_FALSE(backend->Call(other.Name, ToJson(other), "").Error);
    // The token has its account now. Logging out lets Connect start from the beginning and run
    // into the conflict.
    SocialNetwork::Get().LogOut();
    GameBook book(backend, between);
    book.WithServices = true;
    Connect();
    // With no handler registered the conflict can't be put to the player, so the attempt ends by
    // itself and leaves no login.
    EXPECT_EQ(done, 1) << "nobody can ask";
    EXPECT_FALSE(SocialLogin::IsLoggedIn());

    int questions = 0;
    SocialLogin::Done answer;
    SocialLogin::OnAccountConflict.Add(dialog, [&](const Json&, const SocialLogin::Done& end) {
        ++questions;
        answer = end;
    });
    Connect();
    EXPECT_EQ(done, 0) << "it waits for the player";
    // Connect sets the counter back to 0, so 1 is an end that came after the second press. The
    // question count shows that the player isn't asked twice.
    Connect(); // who presses twice
    EXPECT_EQ(done, 1);
    EXPECT_EQ(questions, 1);
    // Ends the open question, after which a new attempt may ask again.
    answer();
    Connect();
    EXPECT_EQ(questions, 2);
    // A restart has to drop the open question too, or the next attempt would find it still pending
    // and ask nothing.
    BackendSession::ReSync(); // without an answer
    Engine::Frame();
    LogIn();
    Connect();
    EXPECT_EQ(questions, 3);

    // The refusal comes first, and the success last leaves a login that can be left below.
    for (int refusal : {1400, 0}) {
        book.Say(Format("== it moves here: {0}", refusal));
        if (refusal)
            GameBackend::FailNext(Endpoint::LinkSocial, {.Code = refusal});
        done = 0;
        SocialLogin::MoveSocialLoginToCurrentAccount([this] { ++done; });
        Engine::RunFor(0.5);
        EXPECT_EQ(done, 1);
        EXPECT_EQ(SocialLogin::IsLoggedIn(), refusal == 0);
        // After the refusal the conflict is brought about again, so that the second turn has a
        // login to move.
        if (refusal)
            Connect();
    }
    book.Say("== leaving is refused");
    GameBackend::FailNext(Endpoint::UnlinkSocial, {.Code = 1400});
    SocialLogin::Logout(true, [this] { ++done; });
    Engine::RunFor(0.5);
    // The loop left the counter at 1, so a refused logout also ends exactly once.
    EXPECT_EQ(done, 2);
    SocialLogin::OnAccountConflict.Remove(dialog);
}

// Each way that it can end ends it once: the settings wait for that.
TEST_F(SocialLoginTest, AppleIsConnectedAndLeftAgain) {
    GameBook book(backend, between);
    book.WithServices = true;
    AppleSignIn::Use(std::make_unique<Apple>());
    SocialLogin::OnError.Add(dialog, [&](const std::string& message, const std::string&) {
        book.Say("== the player reads " + message);
    });
    struct Step {
        const char* name;
        const char* call;
        int appleSays, backendSays;
        bool connected;
    };
    constexpr const char *link = Endpoint::LinkApple, *unlink = Calls::UnlinkApple::Name;
    // The order matters: the refused and the successful leaving both need the connection made in
    // the fourth step, and a refusal must leave it in place.
    for (const Step& step : {Step{"the player thinks better of it", link, 1001, 0, false},
                             {"Apple fails", link, 1000, 0, false},
                             {"the link is refused", link, 0, 1400, false},
                             {"it is connected", link, 0, 0, true},
                             {"leaving is refused", unlink, 0, 1400, true},
                             {"it is left", unlink, 0, 0, false}}) {
        SCOPED_TRACE(step.name);
        book.Say(Format("== {0}", step.name));
        Apple::Error = step.appleSays;
        // A failure is prepared just for steps that reach the backend with one. When Apple itself
        // refuses, an unused failure would wait for a later step and spoil it.
        if (step.backendSays)
            GameBackend::FailNext(step.call, {.Code = step.backendSays});
        done = 0;
        (step.call == link ? SignInWithAppleManager::Connect
                           : SignInWithAppleManager::Unlink)([this] { ++done; });
        Engine::RunFor(0.5);
        EXPECT_EQ(done, 1);
        EXPECT_EQ(SignInWithAppleManager::IsConnected(), step.connected);
    }
    SocialLogin::OnError.Remove(dialog);
    AppleSignIn::Use(nullptr);
}

// The way back from the other house fails for good, and the game starts over.
TEST_F(SocialLoginTest, WhoeverWaitsForAppleHearsOfABrokenConnection) {
    AppleSignIn::Use(std::make_unique<Apple>());
    // The identity gets an account of its own, so that Connect has to look into the other account
    // and come back.
    const Calls::LoginWithApple other{.IdentityToken = "001.user", .CreateAccount = true};
    ASSERT_FALSE(backend->Call(other.Name, ToJson(other), "").Error);
    int questions = 0;
    SignInWithAppleManager::OnAccountConflict.Add(
        dialog, [&](const Json&, const SignInWithAppleManager::Done&) { ++questions; });
    // Fails the login back to the own account three times in a row, after which a dialog tells of
    // the broken connection.
    for (int tries = 0; tries < 3; ++tries)
        GameBackend::FailNext(Endpoint::LoginWithDevice, {.Code = 1123});
    const std::string here = BackendSession::PlayerId;
    SignInWithAppleManager::Connect([this] { ++done; });
    // Waits for the dialog instead of a fixed time, with 60 seconds as the limit for the repeated
    // tries.
    ASSERT_TRUE(Engine::RunUntil([this] { return dialogOpen; }, 60));
    CloseDialog();
    LogIn();
    // The waiting callback is called once although no question was put, and the player is back in
    // the same account.
    EXPECT_EQ(done, 1);
    EXPECT_EQ(questions, 0);
    EXPECT_EQ(BackendSession::PlayerId, here);
    SignInWithAppleManager::OnAccountConflict.Remove(dialog);
    AppleSignIn::Use(nullptr);
}
