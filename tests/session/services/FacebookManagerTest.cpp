/*
 * Plays the social login against the test backend: linking, refusals, and the move to another
 * account. A test sets what the network and the backend will answer, starts an action, lets engine
 * time pass so that the answers arrive, then checks the counter of finished callbacks and the
 * login state. Restarts are followed by a new LogIn before account state is read.
 */
#include "tests/session/GameTest.h"

using namespace ORVO;

namespace {

class FacebookTest : public GameTest {
protected:
    FacebookTest() { LogIn(); }

    // Logs in to the network; `linkError` is what the backend says to the link.
    void Connect(int linkError = 0) {
        SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, linkError);
        done = 0;
        FacebookManager::Connect([this] { ++done; });
        Engine::RunFor(0.5);
        // Puts the plain success back, so that a link made later, by a restart for instance,
        // doesn't meet this call's error code.
        SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, 0);
    }
    int done = 0;
};

}

TEST_F(FacebookTest, TheLoginIsLinkedAndHolds) {
    Connect();
    EXPECT_EQ(done, 1);
    EXPECT_TRUE(FacebookManager::IsLoggedIn());
    KillAndRestart();
    LogIn();
    EXPECT_TRUE(FacebookManager::IsLoggedIn());
    FacebookManager::Logout(true, [this] { ++done; });
    Engine::RunFor(0.5);
    // The counter isn't reset by Logout, so 2 means one end for the connection and one for
    // leaving.
    EXPECT_EQ(done, 2);
    EXPECT_FALSE(FacebookManager::IsLoggedIn());
}

// Whatever the backend says, who asked hears of the end, and the start goes on.
TEST_F(FacebookTest, EveryRefusalComesToAnEnd) {
    for (int code : {1011, 1013, 1143, 1400}) {
        SCOPED_TRACE(code);
        Connect(code);
        EXPECT_EQ(done, 1);
        EXPECT_FALSE(FacebookManager::IsLoggedIn());
    }
    Connect();
    // Set before the restart, so that the failure waits for the link refresh that the restart
    // brings.
    GameBackend::FailNext(Endpoint::LinkSocial, {.Code = 1143});
    PlayFabManager::ReSync(); // the link is refreshed, and refused
    Engine::Frame();
    LogIn();
    EXPECT_FALSE(FacebookManager::IsLoggedIn());
}

// The social login opens another account: the device moves there.
TEST_F(FacebookTest, MovesToTheOtherAccount) {
    Connect();
    std::string friendly = PlayFabManager::PlayFabID;
    Player::Instance.AddSeenTutorial("of the first account");
    // Gives the tag time to be stored before the restart. At the end it must come back from the
    // first account.
    Engine::RunFor(0.5);

    struct OtherDevice : GameService {
        std::unique_ptr<LocalBackend>& Real;
        explicit OtherDevice(std::unique_ptr<LocalBackend>& real) : Real(real) {}
        CallReply Call(const std::string& endpoint, const Json& arguments,
                       const std::string& ticket) override {
            std::string function = FunctionIn(arguments).FunctionName;
            // The comparison of the two accounts is answered here with an empty object, while
            // other calls go on with their arguments changed to those of a second device.
            if (function == Calls::CompareFacebookAccounts::Name)
                return {ToJson(Calls::ExecuteFunction::Answer{function, Json::EmptyObject()})};
            return Real->Call(endpoint, OnAnotherDevice(endpoint, arguments), ticket);
        }
    } other(backend);
    between = &other;
    SocialNetwork::Get().LogOut();
    KillAndRestart();
    LogIn();
    ASSERT_NE(PlayFabManager::PlayFabID, friendly);

    std::function<void()> finish;
    Tracked conflict;
    // Keeps the end instead of calling it, which holds the connection open: done stays 0 until the
    // move calls finish.
    FacebookManager::OnAccountConflict.Add(conflict,
                                           [&](const Json&, FacebookManager::Done end) { finish = end; });
    Connect();
    ASSERT_TRUE(finish);
    EXPECT_EQ(done, 0);
    Player::Instance.AddSeenTutorial("of the second account");
    FacebookManager::MoveAccountToOtherAccountWithFacebook(finish);
    Engine::RunFor(1);
    EXPECT_EQ(done, 1);
    LogIn();
    EXPECT_EQ(PlayFabManager::PlayFabID, friendly);
    // The whole list is compared, so a tag carried over from the second account would show.
    EXPECT_EQ(Player::Instance.TutorialTags, std::vector<std::string>{"of the first account"});
}
