/*
 * Runs linking an account to an Apple identity against a fake sign-in and a test backend, from the
 * settings dialog to the question raised when the identity already belongs to another account. The
 * fixture installs the fake, opens the settings and can change the device id to get a second
 * account. The tests then check where the session ends up after success, a choice or a failing
 * call. The prepared sign-in result is static and shared by all of them.
 */
#include "tests/session/GameBook.h"
#include "tests/social/SocialTest.h"

#include "base/Text.h"
#include "kit/InputLocks.h"
#include "platform/Localisation.h"
#include "platform/services/Device.h"
#include "session/services/SignInWithAppleManager.h"
#include "social/accounts/ProfileConflictDialog.h"
#include "social/settings/SettingsDialog.h"
#include "social/settings/SettingsMainPanel.h"

using namespace ORVO;

namespace {

struct Apple : AppleSignIn {
    static inline Result Next;
    bool IsSupported() const override { return true; }
    void SignIn(Ref<const Tracked> owner, std::function<void(const Result&)> answer) override {
        // Next is read when the posted call runs, not when SignIn is called, so a change made in
        // between still counts.
        Post(owner, [answer] { answer(Next); });
    }
};

// On a device that knows Apple.
class AppleSignInTest : public SocialTest {
protected:
    AppleSignInTest() {
        if (OpenForPictures("SOCIAL_PICTURES", "SOCIAL_SIZE")) {
            StartProcess();
            LogIn();
        }
        // The whole result is assigned anew because Next is static and would otherwise carry an
        // error code over from an earlier test.
        Apple::Next = {"001.user", "001.user"};
        AppleSignIn::Use(std::make_unique<Apple>());
        OpenSettings();
    }
    ~AppleSignInTest() override { AppleSignIn::Use(nullptr); }

    void OpenSettings() {
        EnterAndWait();
        The<SettingsDialog>().OpenDialog();
        Engine::RunFor(0.7);
    }
    // Besides answering, it checks that exactly one of the two buttons is open and that the panel
    // agrees with the manager. The settings must have been opened before.
    static bool SaysConnected() {
        const SettingsMainPanel& page = *The<SettingsDialog>().MainPanel;
        EXPECT_NE(IsOpen(*page.AppleConnectButton), IsOpen(*page.AppleDisconnectButton));
        EXPECT_EQ(IsOpen(*page.AppleDisconnectButton), SignInWithAppleManager::IsConnected());
        return IsOpen(*page.AppleDisconnectButton);
    }
    // Goes through the button, so the settings must be open. The fake answers by a posted call,
    // hence the time to run afterwards.
    void Connect() {
        Press("DIALOGS/SETTINGS/APPLE_CONNECT");
        Tell();
        Engine::RunFor(1);
    }
    // The old one is lost, and the player has begun anew.
    void TakeNewDevice() {
        std::string device = Device::Get().UniqueId();
        // The first character always changes, so the id is a different one: '3' becomes '4', '9'
        // wraps to '0', and 'c' becomes '1'.
        device[0] = device[0] == '9' ? '0' : device[0] >= 'a' ? '1' : char(device[0] + 1);
        Device::Get().SetUniqueId(device);
        KillAndRestart();
        LogIn();
        BackendSession::SetDisplayName("Alex");
        OpenSettings();
    }
    static void Look(const char* name) { ShowScreen(name); }
    static ProfileConflictDialog& Question() { return The<ProfileConflictDialog>(); }
};

}

TEST_F(AppleSignInTest, TheIdentityIsLinkedAndHolds) {
    GameBook book(backend, between);
    Look("settings with Apple");
    int errors = 0;
    Tracked listener;
    SocialLogin::OnError.Add(listener, [&](const std::string&, const std::string&) { ++errors; });
    // The count runs on through both rounds: 1001 must leave it at 0, and 1000 then raises it to
    // 1.
    for (auto [code, shown] : {std::pair(1001, 0), {1000, 1}}) { // the player's own wish, and a failure
        Apple::Next.ErrorCode = code;
        Connect();
        EXPECT_FALSE(SaysConnected());
        EXPECT_EQ(errors, shown);
    }
    Apple::Next.ErrorCode = 0;
    Dialogs::CloseAll(); // the message
    Engine::RunFor(1);
    The<SettingsDialog>().OpenDialog();
    Engine::RunFor(1);
    Connect();
    EXPECT_TRUE(SaysConnected());
    KillAndRestart();
    LogIn();
    OpenSettings();
    EXPECT_TRUE(SaysConnected());
    Press("DIALOGS/SETTINGS/APPLE_DISCONNECT");
    Engine::RunFor(1);
    EXPECT_FALSE(SaysConnected());
    EXPECT_EQ(Player::GetLocalSaveData().SignInWithAppleId, "");
}

// The identity opens the house of a device that was lost.
TEST_F(AppleSignInTest, ThePlayerChoosesBetweenTwoHouses) {
    GameBook book(backend, between);
    Connect();
    std::string first = BackendSession::PlayerId;
    // The order matters. Closing the question leaves the identity with the first account and
    // "Other" moves there, but "This" ties it to the new account, after which it would no longer
    // lead to the first.
    for (const char* choice : {"", "Other", "This"}) {
        SCOPED_TRACE(choice);
        TakeNewDevice();
        std::string second = BackendSession::PlayerId;
        ASSERT_NE(second, first);
        Connect();
        ASSERT_TRUE(IsOpen(Question()));
        Look("two houses");
        EXPECT_EQ(BackendSession::PlayerId, second);
        // The choice serves as a marker that shows which account the save reaches while the
        // question is still open.
        Player::Instance.AddSeenTutorial(choice);
        Tell();
        EXPECT_TRUE(backend->Stored(second).Player.HasSeenTutorial(choice)) << "its session is back";
        if (!*choice)
            Question().CloseDialog();
        else {
            Press(choice);
            // Confirming takes the translated word in the field, and the frame after it lets the
            // dialog react before the button is pressed.
            Question().InputField->SetAndNotify(
                Localisation::Translate("DIALOGS/PROFILE_CONFLICT/CONFIRM_WORD"));
            Engine::Frame();
            Press("DIALOGS/PROFILE_CONFLICT/CONFIRM");
        }
        Engine::RunFor(2);
        LogIn();
        EXPECT_FALSE(IsOpen(Question()));
        bool moves = std::string(choice) == "Other";
        EXPECT_EQ(BackendSession::PlayerId, moves ? first : second);
        EXPECT_EQ(SignInWithAppleManager::IsConnected(), *choice != 0);
    }
}

// The way to the question leads through the other house.
TEST_F(AppleSignInTest, NoFailureOnTheWayLeavesThePlayerThere) {
    Connect();
    std::string first = BackendSession::PlayerId;
    TakeNewDevice();
    std::string second = BackendSession::PlayerId;
    for (const char* step : {Endpoint::LinkApple, Endpoint::LoginWithApple, Endpoint::LoginWithDevice,
                             Calls::CompareAccounts::Name})
        for (const Fault& fault : {Fault{.Code = 1400}, Fault{.Lost = true}}) {
            SCOPED_TRACE(Format("{0} {1}", step, fault.Code));
            // Queued three times so that repeated calls meet the fault too.
            for (int tries = 0; tries < 3; ++tries)
                GameBackend::FailNext(step, fault);
            SignInWithAppleManager::Connect([] {});
            // Set while the attempt is under way: had the session stayed in the other account,
            // this marker would turn up in the first one's save.
            Player::Instance.AddSeenTutorial(step);
            Engine::RunFor(150);
            if (dialogOpen)
                CloseDialog();
            KillAndRestart();
            LogIn();
            Tell();
            EXPECT_EQ(BackendSession::PlayerId, second);
            EXPECT_FALSE(backend->Stored(first).Player.HasSeenTutorial(step));
            EXPECT_FALSE(IsInputBlocked());
        }
}

// Also when the connection breaks on the way, and the game starts over.
TEST_F(AppleSignInTest, ComesToAnEndWhateverFails) {
    Connect();
    TakeNewDevice();
    for (auto [step, times] : {std::pair{Endpoint::LinkApple, 1},
                               {Endpoint::LoginWithApple, 1},
                               {Calls::CompareAccounts::Name, 6}}) { // which asks again by itself
        SCOPED_TRACE(step);
        for (int tries = 0; tries < times; ++tries)
            GameBackend::FailNext(step, {.Code = 1123});
        bool ended = false;
        SignInWithAppleManager::Connect([&] { ended = true; });
        // Either the callback or a message ends the wait. With a message, the callback may come
        // only after it is closed and the player has logged in again.
        EXPECT_TRUE(Engine::RunUntil([&] { return ended || dialogOpen; }, 150));
        if (dialogOpen)
            CloseDialog();
        LogIn();
        EXPECT_TRUE(Engine::RunUntil([&] { return ended; }, 10));
        OpenSettings();
        Player::Instance.AddSeenTutorial(step);
        Tell(); // nothing is held back any more
    }
    const std::string second = BackendSession::PlayerId;
    // The move itself fails here, yet its callback must still come, and the next login must lead
    // back to the account held before.
    GameBackend::FailNext(Endpoint::LoginWithApple, {.Code = 1123}); // the player wanted the other house
    bool ended = false;
    SignInWithAppleManager::MoveToOtherAccount([&] { ended = true; });
    EXPECT_TRUE(Engine::RunUntil([&] { return ended; }, 10));
    Engine::Frame();
    LogIn();
    EXPECT_EQ(BackendSession::PlayerId, second);
}
