/*
 * Drives the lives sharing dialog and the inbox as a player would and compares what they show with
 * what reaches the backend. The fixture is itself the game service: requests pass through its
 * Call, which notes how many friends are named and hands them on to the backend, so a test sees
 * both the screen and the traffic. Time moves only when a test runs the engine or advances the
 * clock, and the checks depend on those exact spans. Tell comes before reading the notes or
 * advancing the clock, so that what is pending has gone out.
 */
#include "tests/session/GameBook.h"
#include "tests/social/SocialTest.h"

#include "kit/currency/CurrencyUI.h"
#include "kit/widgets/Turning.h"
#include "platform/Http.h"
#include "platform/Localisation.h"
#include "platform/services/ServiceCalls.h"
#include "platform/services/TestNotice.h"
#include "social/lives/InboxDialog.h"
#include "social/lives/LivesSharingDialog.h"

using namespace ORVO;

namespace {

// Notes down to how many friends each call goes.
class LivesSharingTest : public SocialTest, public GameService {
protected:
    // The fixture puts itself in between before the restart, so the game that logs in already
    // talks through Call. Clearing the notes last keeps what the start itself sent out of the
    // first Told.
    LivesSharingTest() {
        between = this;
        KillAndRestart();
        LogIn();
        EnterAndWait();
        calls.clear();
    }
    // The note is written before the backend is asked, so a call is counted whatever the reply
    // turns out to be.
    CallReply Call(const std::string& endpoint, const Json& arguments, const std::string& ticket) override {
        Calls::ExecuteFunction call = FunctionIn(arguments);
        for (const char* name : {Calls::SendLives::Name, Calls::RequestLives::Name, Calls::AcceptLives::Name})
            if (call.FunctionName == name) // all of them name friends alike
                calls += std::string(name) + " " +
                         ToText(int(FromJson<Calls::AcceptLives>(call.FunctionParameter).Friends.size())) +
                         " ";
        CallReply reply = backend->Call(endpoint, arguments, ticket);
        // Only the list for sending is emptied; the list for asking still comes from the backend
        // even when hasFriends is false.
        if (!hasFriends && call.FunctionName == Calls::GetSendLivesFriends::Name) {
            // The result is wrapped twice: the envelope is read, its inner FunctionResult is
            // replaced by an empty list, and the envelope is written back with its other fields
            // kept.
            auto answer = FromJson<Calls::ExecuteFunction::Answer>(reply.Result);
            answer.FunctionResult = ToJson(Calls::GetSendLivesFriends::Answer{Calls::FriendsForLives()});
            reply.Result = ToJson(answer);
        }
        return reply;
    }
    // Reading empties the notes, so each check covers only the calls since the previous one. Some
    // tests call it just to discard them.
    std::string Told() {
        Tell();
        return std::exchange(calls, "");
    }
    static LivesSharingDialog& Sharing() { return The<LivesSharingDialog>(); }
    static InboxDialog& Inbox() { return The<InboxDialog>(); }
    // Looks the rows up afresh on every call, since reopening the dialog can change how many there
    // are.
    static std::vector<Toggle*> Toggles() { return Sharing().Rows->Object().GetAllInChildren<Toggle>(); }
    // The indicator is checked before a single frame runs; the second that follows gives the
    // answer time to fill the rows.
    static void Open(LiveSharingDialogTypes type) {
        Sharing().OpenDialog(type);
        EXPECT_TRUE(IsOpen(*Sharing().LoadingIndicator));
        Engine::RunFor(1);
    }
    // Fits only when at least one friend is selected: with nobody selected the dialog closes
    // without the message expected here.
    static void Send() {
        Press("DIALOGS/LIVES_SHARING/BUTTON_SEND");
        EXPECT_TRUE(IsOpen(*Sharing().UnableLocalizer)) << "says that it is done";
        Engine::RunFor(2);
        EXPECT_FALSE(IsOpen(Sharing()));
    }
    // Counts active rows only, because a row that has been switched off is still a child of the
    // content.
    static int Letters() {
        int count = 0;
        for (const SceneObject* row : Inbox().Rows->Content->Object().Children())
            count += row->IsActive();
        return count;
    }
    static void OpenInbox() {
        Inbox().OpenDialog();
        Engine::RunFor(1);
    }
    // Pairs of function name and friend count in the order of the calls, each followed by a space,
    // such as "X 7 " for one call X to seven friends.
    std::string calls;
    bool hasFriends = true;
};

}

TEST_F(LivesSharingTest, EachFriendOnceADay) {
    Open(LiveSharingDialogTypes::Send);
    // An assertion rather than an expectation, because the third toggle is indexed further down.
    ASSERT_EQ(Toggles().size(), 8u);
    EXPECT_TRUE(Sharing().SelectAllToggle->IsOn());
    for (bool on : {false, true}) {
        Sharing().SelectAllToggle->SetAndNotify(on);
        for (const Toggle* toggle : Toggles())
            EXPECT_EQ(toggle->IsOn(), on) << "all or nobody";
    }
    // All eight are on at this point. One off clears the common toggle, the same one on again
    // restores it, and ending with it off leaves seven to send to and one for the next opening.
    for (bool on : {false, true, false}) {
        Toggles()[2]->SetAndNotify(on);
        EXPECT_EQ(Sharing().SelectAllToggle->IsOn(), on);
    }
    Send();
    EXPECT_EQ(Told(), std::string(Calls::SendLives::Name) + " 7 ");
    Open(LiveSharingDialogTypes::Send);
    EXPECT_EQ(Toggles().size(), 1u);
    Send();
    Open(LiveSharingDialogTypes::Send);
    EXPECT_TRUE(IsOpen(*Sharing().UnableLocalizer));
    Sharing().CloseDialog();
    Engine::RunFor(1);
    // Drops the note of the single life sent second, so that the check at the end sees requests
    // only.
    Told();

    Open(LiveSharingDialogTypes::Ask);
    const UiRect& list = *Sharing().Rows->Content;
    const float top = list.AnchoredPosition().Y;
    Sharing().Rows->SetPosition({0, 0});
    EXPECT_GT(list.AnchoredPosition().Y, top);
    Sharing().CloseDialog();
    Engine::RunFor(1);
    Open(LiveSharingDialogTypes::Ask);
    EXPECT_EQ(list.AnchoredPosition().Y, top) << "it begins with the first again";
    Send(); // the same button
    // Eight friends are asked in two calls, 5 + 3, whereas the seven lives above went out in one.
    EXPECT_EQ(Told(), Format("{0} 5 {0} 3 ", Calls::RequestLives::Name));
}

TEST_F(LivesSharingTest, LettersAreAnsweredAsFarAsThereIsRoom) {
    for (int i = 0; i < 2; ++i)
        PlayLevel(false);
    Open(LiveSharingDialogTypes::Ask);
    Send();
    Tell();
    Clock::Advance(15 * 60);
    Told();
    OpenInbox();
    EXPECT_EQ(Letters(), 9); // eight lives, and one who asks for one
    Press("DIALOGS/INBOX/ALL");
    EXPECT_EQ(Player::Instance.GetRealLives(), 5);
    // Two levels were lost, so there is room for two of the eight lives; the one request is
    // answered with a life in return.
    EXPECT_EQ(Told(), Format("{0} 2 {1} 1 ", Calls::AcceptLives::Name, Calls::SendLives::Name));
    EXPECT_TRUE(Player::Instance.Inbox.HasSentLives);
    EXPECT_FALSE(Player::Instance.Inbox.HasLiveRequests);
    Player::Instance.Inbox = {.HasLiveRequests = true}; // of yesterday: the backend knows better
    Display().PullInboxNotifications();
    ExpectInStep();
    EXPECT_TRUE(Player::Instance.Inbox.HasSentLives);
    EXPECT_FALSE(Player::Instance.Inbox.HasLiveRequests);
    OpenInbox();
    // Nine letters less two accepted lives and one answered request leave six.
    EXPECT_EQ(Letters(), 6);
    EXPECT_FALSE(Inbox().Rows->Object().FindBelow("DIALOGS/INBOX/ACCEPT")->Get<Button>()->Interactable)
        << "there is no room";
    Inbox().CloseDialog();
    EXPECT_EQ(Told(), "") << "who has been answered";
}

TEST_F(LivesSharingTest, WhoKnowsNobodyIsToldWhatFriendsAreGoodFor) {
    hasFriends = false;
    Open(LiveSharingDialogTypes::Send);
    ShowScreen("no friends yet");
    Sharing().CloseDialog();
    Engine::RunFor(1);
    hasFriends = true; // one has followed the link
    Open(LiveSharingDialogTypes::Send);
    EXPECT_TRUE(Sharing().FriendsAvailable->IsActive() && !Sharing().NoFriends->IsActive());
}

TEST_F(LivesSharingTest, NothingIsSentToNobody) {
    Open(LiveSharingDialogTypes::Send);
    for (Toggle* toggle : Toggles())
        toggle->SetAndNotify(false);
    // Pressed directly instead of through Send, which would expect the message that it is done.
    Press("DIALOGS/LIVES_SHARING/BUTTON_SEND");
    EXPECT_FALSE(IsOpen(Sharing())) << "and nobody says that it was";
    EXPECT_EQ(Told(), "");
}

// … also when the game ends before the inbox is closed.
TEST_F(LivesSharingTest, AnAnsweredLetterIsAnswered) {
    // The lost level makes room for a life; without it the letter could not be accepted.
    PlayLevel(false);
    Tell();
    OpenInbox();
    EXPECT_EQ(Letters(), 2);
    Press("DIALOGS/INBOX/SEND");
    Press("DIALOGS/INBOX/ACCEPT");
    // The inbox is still open here, so the answers must survive without its closing.
    KillAndRestart();
    LogIn();
    EXPECT_EQ(Player::Instance.GetRealLives(), 5);
    EnterAndWait();
    OpenInbox();
    EXPECT_EQ(Letters(), 0);
}

// What the player knows of the letterbox stays so, when nobody has looked into it.
TEST_F(LivesSharingTest, ClosedBeforeTheAnswer) {
    Player::Instance.Inbox.HasSentLives = true;
    Inbox().OpenDialog();
    // No frame runs between opening and closing, so the letters have not been shown and the flag
    // set above must not be touched.
    Inbox().CloseDialog();
    Engine::RunFor(1);
    EXPECT_TRUE(Player::Instance.Inbox.HasSentLives);
    OpenInbox();
    EXPECT_EQ(Letters(), 2);
}

// Whoever waits for half a minute is told why.
TEST_F(LivesSharingTest, ASlowAnswerIsExplained) {
    const SceneObject& note = *Inbox().LoadingIndicator->Get<SlowAnswerNote>()->Note;
    Http::SetOffline(true);
    OpenInbox();
    EXPECT_FALSE(note.IsActive()) << "that is how long it may take";
    // OpenInbox has already run one second, so the note has to appear between the first and the
    // fifth.
    Engine::RunFor(4);
    ShowScreen("no answer yet");
    EXPECT_TRUE(note.IsActive());
    Http::SetOffline(false);
    Engine::RunFor(6); // it has been asked again
    EXPECT_FALSE(note.IsActive());
    EXPECT_EQ(Letters(), 2);
}

// Whoever closes a dialog and opens it again at once has one answer in it, and nobody closes it for them.
TEST_F(LivesSharingTest, OpenedAgainAtOnceItIsWhole) {
    // With the first answer held back for a second, the dialog is reopened at 0.8 seconds and that
    // answer falls due about 0.2 later, into the second opening. Taking both would double the
    // rows: four letters instead of two, sixteen toggles instead of eight.
    auto again = [](auto open, ORVO::Dialog& dialog) {
        open();
        Engine::RunFor(0.4);
        dialog.CloseDialog();
        Engine::RunFor(0.4);
        open();
        Engine::RunFor(3);
        EXPECT_TRUE(dialog.Opened);
    };
    backend->FailNext(Calls::GetInboxLivesFriends::Name, {.Delay = 1});
    again([] { Inbox().OpenDialog(); }, Inbox());
    EXPECT_EQ(Letters(), 2);
    Inbox().CloseDialog();
    Engine::RunFor(1);
    backend->FailNext(Calls::GetSendLivesFriends::Name, {.Delay = 1});
    again([] { Sharing().OpenDialog(LiveSharingDialogTypes::Send); }, Sharing());
    EXPECT_EQ(Toggles().size(), 8u);
    Press("DIALOGS/LIVES_SHARING/BUTTON_SEND");
    Sharing().CloseDialog(); // before it does so by itself
    Engine::RunFor(0.6);
    // The dialog was closed by hand after sending. The closing it had planned for itself must not
    // hit this new opening, hence the three seconds until the check.
    Open(LiveSharingDialogTypes::Ask);
    Engine::RunFor(2);
    EXPECT_TRUE(Sharing().Opened);
    Sharing().CloseDialog();
    Engine::RunFor(1);
    for (const char* slow : {Calls::GetSendLivesFriends::Name, Calls::GetRequestLivesFriends::Name})
        backend->FailNext(slow, {.Delay = 1});
    Sharing().OpenDialog(LiveSharingDialogTypes::Send);
    Sharing().CloseDialog();
    Engine::RunFor(0.5);
    // At the check 1.5 seconds have passed since the first opening. The answer about sending was
    // due at about 1, the one about asking is due at 1.5 at the earliest, so the indicator may not
    // have been taken away by the former.
    Open(LiveSharingDialogTypes::Ask);
    EXPECT_TRUE(IsOpen(*Sharing().LoadingIndicator)) << "the first answer isn't about whom to ask";
}

// A player who is connected already isn't left to wonder who was invited.
TEST_F(LivesSharingTest, TheTestNetworkSaysWhatItIs) {
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Cancelled, 0);
    Open(LiveSharingDialogTypes::Send);
    Sharing().OnInviteFriendsClick();
    Engine::RunFor(1);
    EXPECT_FALSE(IsOpen(Sharing())) << "they would rather not";
    SocialNetwork::Get().Choose(SocialNetwork::Outcome::Success, 0);
    Open(LiveSharingDialogTypes::Send);
    // Switches the common toggle off as well, so finding it on later shows that the list was
    // filled anew.
    Toggles()[0]->SetAndNotify(false);
    Sharing().OnInviteFriendsClick();
    // A single frame is enough for the notice to appear, and three seconds later it must be gone.
    Engine::Frame();
    EXPECT_TRUE(TestNotice::IsOpen()) << "connected";
    Engine::RunFor(3);
    EXPECT_FALSE(TestNotice::IsOpen());
    Engine::RunFor(2);
    EXPECT_TRUE(Sharing().SelectAllToggle->IsOn()) << "the friends from there have come in";
    Sharing().OnInviteFriendsClick();
    Engine::Frame();
    EXPECT_TRUE(TestNotice::IsOpen()) << "invited";
    EXPECT_EQ(ServiceCalls::Of("SocialNetwork.RequestFriends").back().AsText(),
              Localisation::Translate("DIALOGS/LIVES_SHARING/REQUEST_TITLE"));
    Engine::RunFor(3);
    Press("Link"); // for those who aren't in the network
    EXPECT_EQ(ServiceCalls::Of("Device.Share").size(), 1u);
    EXPECT_EQ(ServiceCalls::Of("Analytics.Short.social_friend_share_request_link").size(), 1u);
}

// From the whole list to nobody, for sending and asking, and the letters with what is left of them.
TEST_F(LivesSharingTest, ListsShowWhoIsLeft) {
    GameBook book(backend, between);
    PlayLevel(false);
    PlayLevel(false);
    for (auto type : {LiveSharingDialogTypes::Send, LiveSharingDialogTypes::Ask}) {
        const std::string name = type == LiveSharingDialogTypes::Send ? "send" : "ask";
        Open(type);
        ShowScreen(name);
        Toggles()[0]->SetAndNotify(false);
        // Send would run on until the dialog has closed, and the picture of the finished state has
        // to be taken before that.
        Press("DIALOGS/LIVES_SHARING/BUTTON_SEND");
        ShowScreen(name + ", done");
        Engine::RunFor(2);
        Open(type);
        ShowScreen(name + ", one is left");
        Send();
        Open(type);
        ShowScreen(name + ", nobody is left");
        Sharing().CloseDialog();
        Engine::RunFor(0.7);
    }
    Tell();
    Clock::Advance(4 * 60);
    // The first round accepts a letter, the second shows the remainder, and the third opens the
    // inbox once more with nothing answered in between.
    for (const char* time : {"letters", "those that are left", "again"}) {
        OpenInbox();
        ShowScreen(time);
        if (std::string(time) == "letters")
            Press("DIALOGS/INBOX/ACCEPT");
        Input::PressKey(Key::Escape);
        Engine::RunFor(0.7);
        Tell();
    }
    ExpectInStep();
}
