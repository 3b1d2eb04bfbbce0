#include "tests/social/SocialTest.h"

#include "kit/dialogs/ConnectionErrorDialog.h"
#include "platform/services/Attribution.h"
#include "platform/services/Device.h"
#include "platform/services/ServiceCalls.h"
#include "player/calls/GuestCalls.h"
#include "social/guestbook/FriendRoom.h"
#include "social/guestbook/GuestBookDialog.h"
#include "social/lives/InboxDialog.h"
#include "social/lives/LivesSharingDialog.h"

using namespace ORVO;

namespace {

constexpr int AnHour = 3600;

// Two people who play on the same machine in turns, each in a house of their own.
class TwoPlayersTest : public SocialTest {
protected:
    struct Person {
        std::string Name, Device, Id;
    };

    TwoPlayersTest() {
        Player::GetLocalSaveData().AcceptedPrivacyPolicy = true; // links count from then on
        Player::SaveLocalData();
        for (Person& one : people) {
            LogInAs(one);
            one.Id = BackendSession::PlayerId;
            BackendSession::SetDisplayName(one.Name);
            for (const char* tag : {"upgrade_change", "guestbook_first_checkin", "guestbook_first_checkout",
                                    "guestbook_win_levels", "guestbook_second_checkin"})
                Player::Instance.AddSeenTutorial(tag);
            for (int i = 0; i < 60 && Player::Instance.GuestBook.UnlockedLevel == 0; ++i) {
                if (!DoTask())
                    PlayLevel(true);
                Tell();
                Clock::Advance(AnHour);
            }
        }
    }

    void LogInAs(const Person& one) {
        Device::Get().SetUniqueId(one.Device);
        KillAndRestart();
        LogIn();
    }
    void SitDown(const Person& one) {
        LogInAs(one);
        EnterHouse();
    }
    void EnterHouse() {
        LogIn();
        Load();
        Engine::RunFor(6);
        while (WorldUI::IsAnyDialogOpened()) { // one brings the next
            Dialogs::CloseAll();
            Engine::RunFor(1);
        }
    }
    static void OpenBook(int tab) {
        Dialogs::Open<GuestBookDialog>();
        Engine::RunFor(1.5);
        The<GuestBookDialog>().ChangeTab(tab);
        Engine::RunFor(1.5);
    }
    static Button& InRowOf(const Person& one, const std::string& name) {
        for (Button* button : Scenes::All<Button>(true))
            if (button->Object().Name == name)
                for (Label* label : button->Object().Parent()->GetAllInChildren<Label>())
                    if (label->Text() == one.Name) {
                        button->Object().GetInParents<ScrollView>()->SetPosition({0, 0});
                        Engine::RunFor(0.5);
                        return *button;
                    }
        throw Error("Nothing to press for " + one.Name);
    }
    static Button& InFriendRoom(const char* name) {
        return *The<FriendRoom>().Object().FindBelow(name)->Get<Button>();
    }

    void BecomeFriends() {
        SitDown(people[1]);
        OpenBook(GuestBookDialog::FriendsTab);
        Press("DIALOGS/GUESTBOOK/INVITE_MORE_FRIENDS");
        std::string letter = ServiceCalls::Of("Device.Share").back().At("text").AsText();
        Attribution::SetLink(letter.substr(letter.rfind(' ') + 1));
        SitDown(people[0]);
        Tell();
    }

    // In the moment of the press the line goes dead, the answer is lost, or the game is killed with the page
    // still open: each time something else. Whoever comes back afterwards finds it done.
    void PressInTrouble(const char* call, Button& button) {
        int trouble = presses++ % 3;
        SCOPED_TRACE(Format("{0}, trouble {1}", call, trouble));
        Http::SetOffline(trouble == 0);
        if (trouble == 1)
            GameBackend::FailNext(call, {.Lost = true});
        EXPECT_TRUE(button.CanBeClicked() && Input::Tap(button.Object()));
        Frames(4);
        if (trouble == 2) {
            KillAndRestart();
            EnterHouse();
        } else if (auto& book = The<GuestBookDialog>(); book.Opened)
            book.ChangeTab(GuestBookDialog::RoomsTab); // single invitations are told now
        Frames(4);
        Engine::RunUntil([&] { return dialogOpen || BackendQueue::IsQueueEmpty(); }, 100);
        Http::SetOffline(false);
        if (std::exchange(dialogOpen, false)) {
            if (auto* error = Dialogs::Find<ConnectionErrorDialog>())
                error->CloseDialog(); // the game starts over
            Engine::RunFor(1);
            EnterHouse();
        }
        Tell();
        Dialogs::CloseAll();
        Engine::RunFor(1);
    }

    GuestBookData BookOf(const Person& one) { return backend->Stored(one.Id).Player.GuestBook; }

    std::array<Person, 2> people = {Person{"Alex", "11111111-aaaa", ""}, Person{"Kim", "22222222-bbbb", ""}};
    int presses = 0;
};

}

TEST_F(TwoPlayersTest, BecomeFriendsAndVisitEachOther) {
    BecomeFriends();
    auto inTurns = [&](auto act) {
        for (int i : {0, 1}) {
            SitDown(people[i]);
            act(people[i], people[1 - i]);
        }
    };
    for (int visit : {1, 2}) {
        SCOPED_TRACE(Format("visit {0}", visit));
        inTurns([&](const Person& me, const Person& other) {
            OpenBook(GuestBookDialog::FriendsTab);
            PressInTrouble(Calls::InviteFriends::Name, InRowOf(other, "DIALOGS/GUESTBOOK/INVITE"));
            EXPECT_EQ(BookOf(me).FriendsPendingInvites.size(), 1u);
        });
        inTurns([&](const Person&, const Person& other) {
            EXPECT_TRUE(Player::Instance.GuestbookHasPendingInvitations);
            OpenBook(GuestBookDialog::InvitationsTab);
            PressInTrouble(Calls::AcceptInvitations::Name, InRowOf(other, "DIALOGS/GUESTBOOK/ACCEPT"));
            EXPECT_TRUE(BookOf(other).FriendsPendingInvites.empty());
            EXPECT_EQ(BookOf(other).FriendsReservations.size(), 1u);
        });
        Clock::Advance(AnHour);
        inTurns([&](const Person& me, const Person& other) {
            OpenBook(GuestBookDialog::RoomsTab);
            PressInTrouble(Calls::CheckInFriend::Name, InFriendRoom("DIALOGS/GUESTBOOK/CHECK_IN"));
            ASSERT_EQ(BookOf(me).FriendsRooms.size(), 1u);
            EXPECT_EQ(BookOf(me).FriendsRooms[0].Guest.Name, other.Name);
            EXPECT_EQ(BookOf(me).FriendsCheckedIn, visit);
        });
        Clock::Advance(4 * AnHour);
        inTurns([&](const Person& me, const Person&) {
            OpenBook(GuestBookDialog::RoomsTab);
            std::int64_t now = BackendSession::GetServerTimeMilliseconds();
            PressInTrouble(Calls::CheckOutFriend::Name, InFriendRoom("DIALOGS/GUESTBOOK/CHECK_OUT"));
            EXPECT_FALSE(BookOf(me).ExpectsFriend() || BookOf(me).FriendsRooms.size());
            const ItemCustomData& gift = *Shipped().ItemCatalog.Find(Shipped().Guests.FriendGift)->CustomData;
            const std::int64_t until = Player::Instance.Buffs.*Buffs::Find(gift.type)->End;
            EXPECT_NEAR(double(until - now), double(gift.value), 120000) << "once";
            ExpectInStep();
        });
        Clock::Advance(4 * AnHour);
    }
}

// Each asks the other for a life, answers the other's letter, and finds an answer. The game is killed after
// every press.
TEST_F(TwoPlayersTest, ShareTheirLives) {
    BecomeFriends();
    auto press = [&](Button& button) {
        EXPECT_TRUE(Input::Tap(button.Object()));
        Frames(4);
        KillAndRestart();
        LogIn();
    };
    for (int i : {0, 1}) {
        SitDown(people[i]);
        PlayLevel(false);
        The<LivesSharingDialog>().OpenDialog(LiveSharingDialogTypes::Ask);
        Engine::RunFor(1);
        press(*Scenes::FindActive("DIALOGS/LIVES_SHARING/BUTTON_SEND")->Get<Button>());
    }
    for (const char* letter : {"DIALOGS/INBOX/SEND", "DIALOGS/INBOX/ACCEPT"})
        for (int i : {0, 1}) {
            SitDown(people[i]);
            const int lives = Player::Instance.GetRealLives();
            Dialogs::Open<InboxDialog>();
            Engine::RunFor(1);
            press(InRowOf(people[1 - i], letter));
            EXPECT_EQ(Player::Instance.GetRealLives(),
                      lives + (letter == std::string("DIALOGS/INBOX/ACCEPT")));
        }
}
