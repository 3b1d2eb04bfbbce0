#include "tests/seen/Ears.h"
#include "tests/seen/Look.h"
#include "tests/social/DrawnDialogs.h"

#include "kit/Kit.h"
#include "kit/dialogs/LeaveGameDialog.h"
#include "platform/Localisation.h"
#include "session/LocalSaveData.h"
#include "social/accounts/ProfileConflictDialog.h"
#include "social/guestbook/FriendsPage.h"
#include "social/guestbook/GuestBookDialog.h"
#include "social/guestbook/GuestBookRoom.h"
#include "social/guestbook/NewGuestBanner.h"
#include "social/lives/InboxDialog.h"
#include "social/lives/LivesDialog.h"
#include "social/lives/LivesSharingDialog.h"
#include "social/prompts/NotificationsOptInDialog.h"
#include "social/prompts/StoryEndDialog.h"
#include "social/settings/LanguageDialog.h"
#include "social/settings/SettingsCommunityPanel.h"
#include "social/settings/SettingsDialog.h"
#include "social/settings/SettingsMainPanel.h"
#include "social/settings/SettingsProfilePanel.h"
#include "social/visit/DailyBonusDialog.h"
#include "social/visit/NewsDialog.h"
#include "social/visit/RatingDialog.h"
#include "social/visit/SocialConnectDialog.h"
#include "world/VisitLessons.h"

using namespace ORVO;

namespace {

using DrawnDialogsTest = DrawnDialogs;

// One of each kind: who wants in, who stays, who wants out, the next free room and one behind it.
void FillRooms() {
    GuestBookData& book = Player::Instance.GuestBook;
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds(), hour = 3600000;
    const Resources pays = {{ResourceType::Currency, "CN", 70}};
    for (const char* tag : {"guestbook_first_checkin", "guestbook_first_checkout", "guestbook_win_levels",
                            "guestbook_second_checkin", "guestbook_third_checkin"})
        Player::Instance.AddSeenTutorial(tag);
    book.UnlockedLevel = 5;
    book.Rooms = {{.GuestID = 1, .Time = hour, .Rewards = pays, .IsNewGuest = true},
                  {.GuestID = 2, .StartTime = now, .Time = hour, .Rewards = pays},
                  {.GuestID = 3, .StartTime = now - hour, .Time = hour, .Rewards = pays},
                  {},
                  {}};
}

}

TEST_F(DrawnDialogsTest, Settings) {
    auto& settings = Open<SettingsDialog>();
    settings.MainPanel->OnMusicClick();
    Draw("settings, without music", settings);
    settings.MainPanel->OnMusicClick();
    settings.MainPanel->OnChangeLanguageClick();
    Engine::RunFor(0.7);
    Draw("languages", *settings.MainPanel->LanguageDialog);
    settings.MainPanel->LanguageDialog->CloseDialog();
    settings.ChangeTab(1);
    Engine::RunFor(0.3);
    Draw("the player", *settings.ProfilePanel);
    settings.ChangeTab(2);
    Engine::RunFor(0.3);
    Draw("the others", *settings.CommunityPanel);
    Close();
    SocialLogin::OnAccountConflict.Raise(
        ToJson(AccountComparison{{"A", Clock::Utc(), 3, 1240, 1, {}},
                                 {"B", Clock::Utc(), 148, 1234567, 25, 130}}),
        [] {});
    Engine::RunFor(1);
    auto& houses = The<ProfileConflictDialog>();
    Draw("two houses", houses);
    houses.OnSelectProfileClick(false);
    Engine::RunFor(0.7);
    Draw("one of them is chosen", houses);
}

TEST_F(DrawnDialogsTest, Lives) {
    Player& player = Player::Instance;
    player.ReduceLives(2);
    NobodyHasWritten();
    auto& lives = Open<LivesDialog>();
    Press("Info");
    Draw("some are missing", lives);
    Close();
    player.ReduceLives(3);
    Open<LivesDialog>();
    Draw("none is left", lives);
    Close();
    player.Buffs.UnlimitedLives = BackendSession::GetServerTimeMilliseconds() + 3600000;
    Open<LivesDialog>();
    Draw("free lives", lives);
    Close();
    player.Buffs.UnlimitedLives = 0;
    auto& sharing = The<LivesSharingDialog>();
    sharing.OpenDialog(LiveSharingDialogTypes::Ask);
    Engine::RunFor(1);
    Draw("friends who can be asked", sharing);
    Press("DIALOGS/LIVES_SHARING/BUTTON_SEND");
    Engine::RunFor(2);
    Tell();
    Clock::Advance(15 * 60);
    Draw("their letters", Open<InboxDialog>());
}

TEST_F(DrawnDialogsTest, Visits) {
    Player& player = Player::Instance;
    BackendSession::TitleNews = TitleNewsItem{"1", "Welcome!", "", 0, {}};
    BackendSession::TitleNews->SerializedBody = {
        "How good that you are here. The roof leaks, but the coffee is hot!",
        {{ResourceType::Currency, "CN", 100},
         {ResourceType::Item, "booster_1", 1},
         {ResourceType::Item, "booster_2", 1},
         {ResourceType::Item, "unlimited_lives_1h", 1}}};
    Draw("news", Open<NewsDialog>());
    BackendSession::TitleNews.reset();
    Close();
    for (const char* id : {"booster_1", "power_1", "unlimited_lives_3h"})
        player.DailyBonus.Rewards.push_back({{ResourceType::Item, id, 1}});
    Draw("the third day", Open<DailyBonusDialog>());
    The<DailyBonusDialog>().OnClaimClick();
    Watch("its present is opened", The<DailyBonusDialog>(), 1.2);
    Close();
    while (player.DailyBonus.Rewards.size() < 7)
        player.DailyBonus.Rewards.push_back({{ResourceType::Currency, "CN", 100}});
    const DailyBonusDialog& bonus = Open<DailyBonusDialog>();
    Draw("the sixth day, when there are seven", *bonus.Days[5].UnCollectedState->Parent());
    Draw("the last day", *bonus.Days[6].UnCollectedState->Parent());
    Close();
    auto& connect = The<SocialConnectDialog>();
    connect.OpenDialog();
    Engine::RunFor(0.5);
    Watch("friends come one after the other", connect, 1.5);
    Close();
    auto& rating = Open<RatingDialog>();
    rating.OnLikeGameClick(true);
    Engine::RunFor(0.7);
    Draw("rating", rating);
    Close();
    Draw("the story ends", Open<StoryEndDialog>());
    Close();
    Draw("notifications", Open<NotificationsOptInDialog>());
    EXPECT_EQ(ReadLocalSaveData(Files::Read("LocalData.sav")).LastPlayedLevelWhenNotificationsDialogWasShown,
              player.CurrentLevel);
    for (const char* answer : {"LATER", "OK"}) {
        Press(std::string("DIALOGS/NOTIFICATIONS_OPT_IN/") + answer);
        EXPECT_TRUE(Open<NotificationsOptInDialog>().Opened) << "that one has closed";
    }
    Close();
    Draw("leave", Open<LeaveGameDialog>());
}

// One room of each kind, one page after the other.
TEST_F(DrawnDialogsTest, TheGuestBook) {
    auto& dialog = Open<GuestBookDialog>();
    Draw("before there are rooms", *dialog.Object().FindBelow("Locked"));
    Close();
    FillRooms();
    GuestBookData& book = Player::Instance.GuestBook;
    Ears ears;
    for (auto [screen, width] : {std::pair("a long screen", 2200.0f), {"any other", 1920.0f}}) {
        SceneObject& end = UI::Area(Display().Object(), "End", {0, 0}, {width, 1080});
        NewGuestBanner& banner = NewGuestBanner::Build(end);
        banner.Show();
        Watch(Format("told after a level, on {0}", screen), banner, 0.7);
        banner.Show(); // it is there
        Draw("it stays", end);
        EXPECT_EQ(ears.Listen().size(), 1u);
        banner.Hide();
        Engine::RunFor(0.5);
        EXPECT_FALSE(IsInSight(*end.FindBelow("Card")));
        end.Destroy();
    }
    EXPECT_TRUE(VisitLessons::Instance->ShowNewGuest());
    Watch("a new guest", The<NewGuestPopup>(), 2.3);
    Draw("the bell rings", *Display().BottomBar->GuestBookButton);
    Engine::RunFor(0.7);
    book.FriendsReservations = {{.PlayerId = "a", .InviteDate = 1, .Status = "invited", .Name = "Kim"},
                                {.PlayerId = "b", .InviteDate = 2, .Status = "arrived", .Name = "Lou"}};
    EXPECT_TRUE(VisitLessons::Instance->ShowNewGuest());
    Engine::RunFor(1);
    Draw("a friend", The<NewGuestPopup>());
    Engine::RunFor(2);
    Open<GuestBookDialog>();
    Engine::RunFor(4); // rooms open
    Close();
    Open<GuestBookDialog>();
    Draw("the book", dialog);
    for (const GuestBookRoom* room : Scenes::All<GuestBookRoom>())
        if (room->Index >= 2)
            Draw(Format("room {0}", room->Index + 1), *room);
    dialog.ChangeTab(GuestBookDialog::FriendsTab);
    Engine::RunFor(1);
    Draw("to be invited", *dialog.Object().FindBelow("Friends"));
    dialog.ChangeTab(GuestBookDialog::InvitationsTab);
    Engine::RunFor(1);
    Draw("who has invited", *dialog.Object().FindBelow("Invitations"));
    backendLog.clear(); // it knows nothing of these guests
}

// What the book does under the player's hands.
TEST_F(DrawnDialogsTest, TheGuestBookAtWork) {
    FillRooms();
    GuestBookData& book = Player::Instance.GuestBook;
    auto room = [](int index) -> GuestBookRoom& {
        for (GuestBookRoom* one : Scenes::All<GuestBookRoom>())
            if (one->Index == index)
                return *one;
        throw Error("no such room");
    };
    book.UnlockedLevel = 4;
    auto& dialog = Open<GuestBookDialog>();
    book.UnlockedLevel = 5;
    Player::GuestBookChanged.Raise(4);
    Watch("the fifth room opens", room(4), 3);
    Close();
    Open<GuestBookDialog>();
    room(0).CheckInButton->Clicked();
    Watch("somebody is being checked in", room(0), 1);
    Engine::RunFor(1);
    Draw("whoever waits beyond the edge comes into view", *dialog.Object().FindBelow("Rooms"));
    room(2).CheckOutButton->Clicked();
    Watch("somebody leaves", room(2), 1);
    for (int press = 0; press < 2; ++press) { // it doesn't begin again
        room(5).LockButton->Clicked();
        Engine::RunFor(press == 0 ? 0.9 : 0.1);
    }
    Draw("why a room is locked", room(5));
    Engine::RunFor(4);
    EXPECT_FALSE(room(5).UnlockTip->IsActive());

    dialog.ChangeTab(GuestBookDialog::FriendsTab);
    Engine::RunFor(1);
    std::vector<Button*> invite;
    for (Button* button : dialog.Object().GetAllInChildren<Button>())
        if (button->Object().Name == "DIALOGS/GUESTBOOK/INVITE" &&
            button->Object().GetInParents<FriendsPage>())
            invite.push_back(button);
    ASSERT_EQ(invite.size(), 8u);
    invite[3]->Clicked();
    Engine::RunFor(0.7);
    Draw("invited", *invite[3]->Object().Parent());
    invite[3]->Object().GetInParents<ScrollView>()->SetPosition({0, 0});
    for (int tab : {GuestBookDialog::RoomsTab, GuestBookDialog::FriendsTab}) {
        dialog.ChangeTab(tab);
        Engine::RunFor(1);
    }
    dialog.ChangeTab(GuestBookDialog::InvitationsTab);
    Engine::RunFor(1);
    const SceneObject& invitations = *dialog.Object().FindBelow("Invitations");
    invitations.FindBelow("DIALOGS/GUESTBOOK/ACCEPT")->Get<Button>()->Clicked();
    Engine::RunFor(0.15);
    Draw("accepted", invitations);
    dialog.ChangeTab(GuestBookDialog::FriendsTab);
    Engine::RunFor(1);
    Draw("who is on the way comes first",
         dialog.Object().FindBelow("Friends")->GetInChildren<ScrollView>()->Object());
    Close();
    Tell();
    backendLog.clear(); // it knows nothing of these guests
}
