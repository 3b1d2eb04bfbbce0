/*
 * Checks how invitation links become friend requests and how the game makes such links itself.
 * Data from the attribution service goes to the game's receiver, is held until the player is
 * logged in, and leaves as AddFriend calls. The fixture sits between game and backend and writes
 * down the inviters in the order in which they were sent, then passes the calls on.
 */
#include "tests/session/GameTest.h"

#include "platform/services/Attribution.h"
#include "platform/services/ServiceCalls.h"
#include "session/CurrentTitle.h"
#include "session/services/FriendRequestManager.h"

using namespace ORVO;

namespace {

// Tells what the test wants.
struct Links : Attribution {
    // Static, because the test hands the object itself over to Attribution and still needs a way
    // to call the game's receiver.
    static inline Receiver Game;
    void Start(Ref<const Tracked>, Receiver receiver) override { Game = std::move(receiver); }
    void MakeStoreLink(const std::string& page) override { Game.StoreLink(page + "?from=game"); }
    void Event(const std::string&, const std::string&) override {}
};

}

// Notes down who was asked to be a friend.
class FriendLinkTest : public GameTest, public GameService {
protected:
    FriendLinkTest() {
        // Comes before the restart, so that the new start already talks to the backend through
        // this fixture.
        between = this;
        KillAndRestart();
    }
    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        Calls::ExecuteFunction call = FunctionIn(arguments);
        // Ids are joined with a space after each, so a repeated or misplaced request changes the
        // text.
        if (call.FunctionName == Calls::AddFriend::Name)
            invitedBy += FromJson<Calls::AddFriend>(call.FunctionParameter).Friend + " ";
        return backend->Call(endpoint, arguments, ticket);
    }
    std::string invitedBy;
};

TEST_F(FriendLinkTest, ALinkNamesWhoInvited) {
    Attribution::Use(std::make_unique<Links>());
    Scenes::AddRoot<InvitationLinks>("Receiver");
    Engine::Frame(); // it starts
    struct Case {
        const char* data;
        bool isInstall;
    };
    // The ids called "no" must not be sent. A readable link wins over the separate field, and its
    // query counts but not its fragment. A link that is no address falls back to the field, which
    // gives A5. Install data needs a first launch of "TRUE" or "1"; "false" or a missing flag
    // drops the invitation. Broken JSON is passed over.
    for (const Case& c : {
             Case{R"({"link": "https://x.example/?a=b&frpid=A1", "frpid": "no"})", false},
             Case{R"({"link": "https://x.example/?a=b", "frpid": "no"})", false}, // the link decides
             Case{R"({"http_referrer": "https://x.example/?frpid=A2#frpid=no"})", false},
             Case{R"({"frpid": "A3"})", false},
             Case{R"({"frpid": "A4", "is_first_launch": "TRUE"})", true},
             Case{R"({"frpid": "no", "is_first_launch": "false"})", true},
             Case{R"({"frpid": "no"})", true},
             Case{R"({"frpid": "A5", "link": "no address"})", false},
             Case{R"({"frpid": "A6", "is_first_launch": "1"})", true},
             Case{"[broken", false},
         })
        (c.isInstall ? Links::Game.Conversion : Links::Game.AppOpen)(c.data);
    EXPECT_EQ(invitedBy, ""); // nobody is logged in yet
    LogIn();
    Engine::RunFor(1);
    // The accepted invitations wait for the login together and go out in the order in which they
    // came, not just the latest.
    EXPECT_EQ(invitedBy, "A1 A2 A3 A4 A5 A6 ");

    Links::Game.ConversionFailed("no answer");
    Links::Game.AppOpenFailed("no address");
    for (const char* error : {"no answer", "no address"})
        EXPECT_NE(Files::Read("log.txt").find(error), std::string::npos) << "for engineers";

    std::string opened;
    InvitationLinks::StoreLinkMade.Add(dialog, [&](const std::string& link) { opened = link; });
    InvitationLinks::OpenStore();
    EXPECT_EQ(opened, Device::Get().StoreAddress() + "?from=game") << "analysts see who came from here";
    InvitationLinks::StoreLinkMade.Remove(dialog);
    // The receiver is static and would outlive this test with callbacks into a game that is gone.
    Links::Game = {};
    Attribution::Use(nullptr);
}

// The link was opened without a connection, and the game closed.
TEST_F(FriendLinkTest, AnInvitationWaitsForTheNextStart) {
    auto start = [&] {
        KillAndRestart();
        auto& receiver = Scenes::AddRoot<InvitationLinks>("Receiver");
        Engine::Frame();
        // A reference is returned so that the caller can hand data to the receiver of this
        // particular start.
        return Ref(receiver);
    };
    Http::SetOffline(true);
    start()->HandleFriendRequest(R"({"frpid": "A1"})", false);
    Engine::RunFor(1);
    Http::SetOffline(false);
    // The first start sends the saved invitation. The second proves that it was forgotten
    // afterwards, or the text would be "A1 A1 ".
    for (int next : {1, 2}) {
        start();
        LogIn();
        Engine::RunFor(1);
        EXPECT_EQ(invitedBy, "A1 ") << "start " << next;
    }
}

TEST_F(FriendLinkTest, InvitesWithALinkOfItsOwn) {
    LogIn();
    // A base without a query gets "?frpid=", one that already has a query gets "&frpid=", and the
    // player's own id closes the link.
    for (auto [base, link] : {std::pair("https://x.example/join", "https://x.example/join?frpid="),
                              {"https://x.example/join?a=b", "https://x.example/join?a=b&frpid="}}) {
        // Clears the calls of the previous turn, so that the share at index 0 belongs to this
        // base.
        ServiceCalls::Forget();
        CurrentTitle().Globals.FriendRequestLink = base;
        FriendRequestManager::NativeShareFriendRequest();
        std::string text = ServiceCalls::Of("Device.Share").at(0).At("text").AsText();
        EXPECT_TRUE(text.ends_with(link + BackendSession::PlayerId)) << text;
    }
}
