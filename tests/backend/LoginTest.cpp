/*
 * Checks what a player gets back at login, and who may log in at all. LogIn opens a session and
 * leaves its player and ticket in the fixture, where later calls pick them up; LoginData then
 * fetches the account's data within that session. Many tests first write a raw record into the
 * database, let a login take it over, and compare either the answer or the records stored
 * afterwards. Time passes only when a test advances the clock, so exact times can be expected.
 */
#include "tests/backend/BackendFixture.h"

#include "player/AccountComparison.h"
#include "player/calls/FriendCalls.h"
#include "player/calls/PlayerCalls.h"

#include <fstream>

using namespace ORVO;

namespace {

// The fixture shares its short name with the request, which is why the request is written as
// Calls::Login throughout.
class Login : public BackendTest {
protected:
    // Puts a record as another version of the game may have left it.
    void Store(const std::string& name, const std::string& value) {
        // A second connection to the file that the running backend uses. The values are bound as
        // parameters, so JSON with its quotes goes in as it is, and a record already stored under
        // that name is replaced.
        Database database(folder / "data/backend.db");
        database.Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", player, name, value);
        database.Run("DELETE FROM before WHERE account = ?", player);
    }
};

// A record is JSON text inside a JSON wrapper, so it is parsed a second time here. A record that
// the answer lacks becomes a null value, which tests can ask for with IsNull. The answer must have
// its payload, as it is dereferenced unchecked.
Json Record(const Calls::Login::Answer& login, const char* name) {
    const Json* record = login.InfoResultPayload->UserReadOnlyData.Find(name);
    return record ? Json::ParseOrThrow(FromJson<StoredRecord>(*record).Value) : Json();
}

}

TEST_F(Login, AFreshPlayerStartsAtTheBeginning) {
    EXPECT_TRUE(backend->Notices().empty()) << "there was nothing to lose";
    Calls::LoginAnswer session = LogIn("another device");
    EXPECT_TRUE(session.NewlyCreated);
    // Utc counts milliseconds, so a day is 24 * 3600000 = 86400000.
    EXPECT_EQ(session.EntityToken.Expiry, Clock::Utc() + 24 * 3600000) << "the next day brings a present";
    EXPECT_EQ(session.Payload.TitleData.At(DirectFunctionSettings::Key),
              R"({"ServerUrl":"https://backend.invalid/","Overwrites":{}})");

    Calls::Login::Answer login = LoginData();
    const Calls::Login::Answer::Info& info = *login.InfoResultPayload;
    EXPECT_EQ(info.UserVirtualCurrency, ToJson(Shipped().NewPlayer.Currencies));
    EXPECT_EQ(info.TitleData.At("AmountOfLevels").AsText(), "3");
    EXPECT_EQ(Record(login, RecordNames::Progress)["CurrentLevel"].AsInt(), 1);
    EXPECT_EQ(Record(login, RecordNames::WorldState)["WorldCharacters"].Items().size(), 2u);
    EXPECT_TRUE(Record(login, RecordNames::StoryProgress).IsNull());
    EXPECT_FALSE(FromJson<PlayerProfile>(info.PlayerProfile).DisplayName);
    EXPECT_EQ(login.Level.At("Id").AsText(), "level_0001");
    EXPECT_EQ(login.ServerTime.AsInteger(), Clock::Utc());
    // What the game finds under these names has to be readable as the records it shares with us.
    for (const char* key :
         {"Globals", "Events", "StoryBook", "UpgradeGroupSettings", "LeaderBoardRewards", "StarPass"})
        EXPECT_TRUE(Json::ParseOrThrow(info.TitleData.At(key).AsText()).IsObject()) << key;
    EXPECT_FALSE(FromJson<ItemCatalog>(login.CatalogItems).Catalog.empty());

    using std::filesystem::perms;
    // The mask keeps only the bits of the group and of others; what the owner may do is left open.
    EXPECT_EQ(std::filesystem::status(folder / "data").permissions() & (perms::group_all | perms::others_all),
              perms::none)
        << "nobody else reads it";

    // The same device again finds the account made above, so nothing is created.
    EXPECT_FALSE(LogIn("another device").NewlyCreated);
    // The backend isn't restarted in between: the next login has to count the levels anew and say
    // 5 where it said 3.
    ORVO::AddLevels(folder / "assets", 5); // as designers do while the game runs
    EXPECT_EQ(LoginData().InfoResultPayload->TitleData.At("AmountOfLevels").AsText(), "5");
}

TEST_F(Login, NobodyIsMadeUnlessThatIsAskedFor) {
    // The ids are unknown and CreateAccount is left at its default, so each way of logging in has
    // to answer 1001 and not make an account. The ticket is empty because nobody has a session
    // yet.
    for (const auto& [name, call] :
         {std::pair(Calls::LoginWithDevice::Name, ToJson(Calls::LoginWithDevice{.DeviceId = "new"})),
          std::pair(Calls::LoginWithSocial::Name, ToJson(Calls::LoginWithSocial{.AccessToken = "new"})),
          std::pair(Calls::LoginWithApple::Name, ToJson(Calls::LoginWithApple{.IdentityToken = "new"}))})
        EXPECT_EQ(backend->Call(name, call, "").Error->Code, 1001) << name;
}

// It would open the account of whoever has done so before.
TEST_F(Login, NobodyLogsInWithNothing) {
    // The reverse of the test above: an account may be made, but the id is left out. The answer
    // has to be 1013, as an account made under an empty id would be shared by all who send none.
    for (const auto& [name, call] :
         {std::pair(Calls::LoginWithDevice::Name, ToJson(Calls::LoginWithDevice{.CreateAccount = true})),
          std::pair(Calls::LoginWithSocial::Name, ToJson(Calls::LoginWithSocial{.CreateAccount = true})),
          std::pair(Calls::LoginWithApple::Name, ToJson(Calls::LoginWithApple{.CreateAccount = true}))})
        EXPECT_EQ(backend->Call(name, call, "").Error->Code, 1013) << name;
}

TEST_F(Login, ARecordOfAnOlderGameIsTakenOver) {
    Store(RecordNames::Progress, R"({"CurrentLevel": 2, "Forgotten": [1], "TutorialTags": ["a"]})");
    // One life has come due since NextLifeTime, so the 2 stored here is 3 after the login. DM
    // isn't mentioned and comes out as 0.
    Store("Goods", R"({"CN": 7, "LI": 2, "NextLifeTime": 1799999990000})");
    Store("Clock", R"({"Time": 1799999990000})");
    // Only the event with Id 1 is left after the login; 99 is dropped. Its progress of 7 lies
    // below the second tier at 8, so one tier counts as paid although the old record has no such
    // field.
    Store(RecordNames::Match3Events,
          R"({"OnboardingEvent": {"StartTime": 1799999990000, "EndTime": 1800000010000},
              "Events": [{"Id": 1, "Onboarding": true, "Progress": 7}, {"Id": 99, "Progress": 3}]})");
    Store(RecordNames::StarPassState, R"({"CurrentSeasonId": 5})");

    Calls::Login::Answer login = LoginData();
    const auto events = FromJson<PlayerEvents>(Record(login, RecordNames::Match3Events)).Events;
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].TiersPaid, 1) << "the second present came at 8 flowers";
    // The old record has only the number 2; the name is filled in from the level that has this
    // number.
    EXPECT_EQ(Record(login, RecordNames::Progress)["CurrentLevelName"].AsText(), "level_0002");
    EXPECT_EQ(Record(login, RecordNames::Progress).Find("Forgotten"), nullptr);
    EXPECT_EQ(login.InfoResultPayload->UserVirtualCurrency.Dump(), R"({"CN":7,"DM":0,"LI":3})");
}

// Noted down while the clock was a month ahead.
TEST_F(Login, NothingWaitsForATimeThatWasNeverThere) {
    StoryProgress story{.CurrentChapter = "Chapter 1"};
    // The LL matters: 30 * 24 * 3600000 is 2592000000, more than a 32-bit int can hold.
    story.StoryTaskProgress[5] = {.State = StoryTaskState::Waiting,
                                  .CompleteTime = Clock::Utc() + 30LL * 24 * 3600000,
                                  .CompleteTimeInMinutes = 20};
    Store(RecordNames::StoryProgress, ToJson(story).Dump());
    // One and the same time goes into every kind of wait in the guest book, so that a single
    // search can find any that was left alone.
    const std::int64_t then = Clock::Utc() + 30LL * 24 * 3600000;
    const GuestBookData book = {.UnlockedLevel = 1,
                                .Rooms = {{.GuestID = 1, .StartTime = then, .Time = 60000}},
                                .FriendsPendingInvites = {{"nobody", then}},
                                .FriendsReservations = {{.PlayerId = "guest-1", .InviteDate = then}},
                                .FriendsRooms = {{.CheckInTime = then, .Duration = 60000}}};
    Store(RecordNames::GuestbookState, ToJson(book).Dump());
    const Calls::Login::Answer login = LoginData();
    auto waits = FromJson<StoryProgress>(Record(login, RecordNames::StoryProgress));
    // The wait starts again from now with its own length: 20 minutes are 1200000 milliseconds, not
    // the month that was noted.
    EXPECT_EQ(waits.StoryTaskProgress.At(5).CompleteTime, Clock::Utc() + 20 * 60000);
    // Searching the whole record as text covers all the fields at once, wherever they are nested.
    EXPECT_EQ(ToJson(Stored().GuestBook).Dump().find(ToText(then)), std::string::npos);
}

// A new version of the game may ask for less than the one before.
TEST_F(Login, AChapterThatIsFoundFinishedPaysOnce) {
    const StoryChapterSettings& chapter = Shipped().StoryBook.Chapters.At("Chapter 2");
    StoryProgress story{.CurrentChapter = "Chapter 2"};
    // Every task but the finishing one is closed, so the login itself has to notice that the
    // chapter is done.
    for (const auto& [id, task] : chapter.Tasks)
        if (!task.IsChapterFinish)
            story.StoryTaskProgress[id] = {.UID = id, .State = StoryTaskState::Closed};
    Store(RecordNames::StoryProgress, ToJson(story).Dump());
    // Read before the first login, while the reward is still unpaid. Read later, it would already
    // hold the reward and the loop below would add it twice.
    PlayerRecords paid = Stored();
    for (const Resource& reward : chapter.Rewards)
        if (int* amount = paid.ItemAmount(reward.ID))
            *amount += reward.Amount;
        else
            paid.Coins.AddRealAndDisplay(reward.Amount);
    // The first login pays and sets CurrentChapterRewarded; the second must find that mark and
    // leave all amounts as they are.
    for (int login = 0; login < 2; ++login) {
        LoginData();
        const PlayerRecords now = Stored();
        EXPECT_TRUE(now.Story.CurrentChapterRewarded);
        EXPECT_EQ(now.Coins.GetRealValue(), paid.Coins.GetRealValue());
        EXPECT_EQ(now.BoosterAmount, paid.BoosterAmount);
        EXPECT_EQ(now.PowerAmount, paid.PowerAmount);
    }
}

TEST_F(Login, OnlyItsOwnSessionOpensAnAccount) {
    HttpHandler direct = backend->DirectFunctions();
    // The request and the ticket are kept before the second login, which replaces the fixture's
    // ticket with that of the other account.
    HttpRequest mine = LoginRequest();
    std::string myTicket = ticket;
    LogIn("another device");
    auto mixed = FromJson<Calls::Login>(Json::ParseOrThrow(mine.Body));
    // Both halves are genuine, but the ticket belongs to one account and the rest to the other.
    // Checking each by itself would let this through.
    mixed.SessionTicket = ticket;
    EXPECT_EQ(direct({"POST", mine.Address, {}, ToJson(mixed).Dump()}).Status, 401);
    for (int wrong = 0; wrong < 3; ++wrong) { // each alone keeps them out
        // A fresh request for each round, so that just one of the three fields is wrong at a time.
        // The conditional yields the field itself, which is then overwritten.
        auto login = FromJson<Calls::Login>(Json::ParseOrThrow(LoginRequest().Body));
        (wrong == 0   ? login.SessionTicket
         : wrong == 1 ? login.TitleAuthenticationContext.EntityToken
                      : login.CallerEntityProfile.Entity.Id) = "guessed";
        EXPECT_EQ(direct({"POST", mine.Address, {}, ToJson(login).Dump()}).Status, 401) << wrong;
    }
    // A body that can't be parsed is answered with 400, before there is any session to refuse.
    EXPECT_EQ(direct({"POST", mine.Address, {}, "{"}).Status, 400);
    TakeLog();
    EXPECT_EQ(direct(mine).Status, 200);

    EXPECT_EQ(backend->Call(Endpoint::GetTitleNews, {}, "").Error->Code, 1074);
    EXPECT_FALSE(backend->Call(Endpoint::GetTitleNews, {}, myTicket).Error);
    // Advance counts seconds, unlike Utc. After eight days the ticket that has just worked is
    // refused with the same 1074 as an empty one, and the request that gave 200 now gives 401.
    Clock::Advance(8 * 24 * 3600);
    EXPECT_EQ(backend->Call(Endpoint::GetTitleNews, {}, myTicket).Error->Code, 1074);
    EXPECT_EQ(direct(mine).Status, 401);
}

TEST_F(Login, TheLogSaysWhyTheDatabaseRefusesIt) {
    // The table is dropped behind the back of the running backend. The request is a good one, so
    // the answer has to be 503 and not a refusal of the player.
    Database(folder / "data/backend.db").Run("DROP TABLE records");
    EXPECT_EQ(backend->DirectFunctions()(LoginRequest()).Status, 503);
    EXPECT_NE(TakeLog().find("The saved game can't be used"), std::string::npos);
}

TEST_F(Login, ADeviceMovesToAnotherAccountOnlyWhenForced) {
    std::string first = player;
    LogIn("another device");
    Calls::LinkDevice link{.DeviceId = "my device"};
    // 1012 means that the device belongs to another account. With ForceLink it changes hands, and
    // logging in with it then opens the second account and no longer the first.
    EXPECT_EQ(backend->Call(link.Name, ToJson(link), ticket).Error->Code, 1012);
    link.ForceLink = true;
    EXPECT_FALSE(backend->Call(link.Name, ToJson(link), ticket).Error);
    std::string second = player;
    LogIn("my device");
    EXPECT_EQ(player, second);
    EXPECT_NE(player, first);
}

TEST_F(Login, ASocialLoginOpensTheSameAccountFromAnywhere) {
    std::string first = player;
    // The ticket is captured by reference, so after another LogIn the same helpers speak for the
    // new session.
    auto ask = [&](const auto& call) { return backend->Call(call.Name, ToJson(call), ticket); };
    auto code = [&](const auto& call) {
        CallReply reply = ask(call);
        return reply.Error ? reply.Error->Code : 0;
    };
    // Reads the result without looking at the error, so it is only for logins that are expected to
    // succeed.
    auto owner = [&](const auto& login) { return FromJson<Calls::LoginAnswer>(ask(login).Result).PlayerId; };
    Calls::LoginWithSocial login{"77"};
    Calls::LinkSocial link{"77"};
    EXPECT_EQ(code(login), 1001);
    EXPECT_EQ(code(link), 0);
    EXPECT_EQ(code(link), 0); // each login of the game links again
    // 1011 is the account's side of the conflict: it already has the login 77. The 1012 further
    // down is the other side: the login already has another account.
    EXPECT_EQ(code(Calls::LinkSocial{"88"}), 1011);
    EXPECT_EQ(FromJson<AccountInfo>(LoginData().InfoResultPayload->AccountInfo).SocialInfo->SocialId, "77");
    EXPECT_EQ(owner(login), first);

    EXPECT_EQ(code(Calls::LinkApple{"an apple"}), 0);
    const auto profile = FromJson<PlayerProfile>(LoginData().InfoResultPayload->PlayerProfile);
    // The social login is linked too, but it is reported in the account info; only Apple is
    // expected in this list.
    ASSERT_EQ(profile.LinkedAccounts.size(), 1u);
    EXPECT_EQ(profile.LinkedAccounts[0].Platform, PlayerProfile::LinkedAccount::Apple);

    LogIn("another device");
    Calls::CompareSocialAccounts compare{"77"};
    EXPECT_TRUE(Execute(compare).Error); // anybody could ask for anybody's account
    // The refused link is what permits the comparison, so it has to come between the two attempts.
    // The permission is used up by the first comparison, and the next one fails again.
    EXPECT_EQ(code(link), 1012);
    auto both = FromJson<AccountComparison>(Run(compare));
    EXPECT_EQ(both.CurrentAccount.PlayerId, player);
    EXPECT_EQ(both.OtherAccount.PlayerId, first);
    EXPECT_EQ(both.OtherAccount.Coins, Shipped().NewPlayer.Currencies.Get(Currency::Coins));
    EXPECT_EQ(both.OtherAccount.LastLogin, Clock::Utc());
    EXPECT_TRUE(Execute(compare).Error); // once for each time that the login is shown
    TakeLog();
    link.ForceLink = true;
    // The forced link takes 77 away from the first account, so logging in with it now leads to the
    // current player.
    EXPECT_EQ(code(link), 0);
    EXPECT_EQ(owner(login), player);
    EXPECT_EQ(code(Calls::LinkSocial{"88", true}), 0) << "the player wants that one now";
    // An account holds one social login at a time: taking 88 has set 77 free, and it opens nothing
    // any more.
    EXPECT_EQ(code(login), 1001);
    login = {"88"};
    EXPECT_EQ(owner(login), player);
    EXPECT_FALSE(backend->Call(Endpoint::UnlinkSocial, {}, ticket).Error);
    EXPECT_EQ(code(login), 1001);
}

// Longer than the calendar looks back.
TEST_F(Login, AnOldSeasonStillOwesWhatWasReached) {
    const Season& season = Shipped().StarPass.Seasons.front();
    // The progress is exactly the amount of the second tier, which therefore counts as reached.
    // Two tiers with the pass held come to the four rewards expected below.
    StarPassState state{.CurrentSeasonId = season.Id, .Progress = season.Tiers[1].Amount, .StarPass = true};
    Store(RecordNames::StarPassState, ToJson(state).Dump());
    Clock::Advance(400 * 24 * 3600.0);
    Restart();
    // No session lasts 400 days, so a new one is needed before the data can be asked for.
    LogIn();
    LoginData();
    EXPECT_EQ(Stored().StarPassState.LastSeasonUnclaimedRewards.size(), 4u);
}

// The game was ended before it opened what the store had sold.
TEST_F(Login, ABankThatWasPaidForOutlivesItsDays) {
    AddLevels(40);
    Store(RecordNames::Progress, R"({"CurrentLevel": 39})");
    for (bool isPaid : {true, false}) {
        PiggyBankProgress bank = Shipped().PiggyBank;
        bank.Progress = bank.Milestone1;
        // The bank ends in one hour. The first login comes an hour after that end and must leave
        // the progress alone, paid or not. The second comes 25 hours after it, and by then an
        // unpaid bank has gone back to 0.
        bank.EndTime = Clock::Utc() + 3600000;
        Store(RecordNames::PiggyBank, ToJson(bank).Dump());
        if (isPaid)
            backend->Deliver({Shipped().PiggyBank.ItemId, "paid", player});
        Clock::Advance(2 * 3600); // the till may still be open
        LoginData();
        EXPECT_EQ(Stored().PiggyBank->Progress, bank.Progress);
        Clock::Advance(24 * 3600);
        LoginData();
        EXPECT_EQ(Stored().PiggyBank->Progress, isPaid ? bank.Progress : 0);
        // Opens the bank that was paid for in the first round, so that its payment can't keep the
        // unpaid bank of the second round alive.
        Run(Calls::PurchasedPiggyBank());
        TakeLog();
    }
}

// What was won is still paid. Nothing new begins that only levels could bring to an end.
TEST_F(Login, AfterTheLastLevelTheHouseIsThereToVisit) {
    AddLevels(40);
    // With 40 levels, 40 is the last one still to be played and 41 means that all are done.
    for (int level : {40, 41}) {
        Store(RecordNames::Progress, R"({"CurrentLevel": )" + ToText(level) + "}");
        Store(RecordNames::GuestbookState, R"({"UnlockedLevel": 3, "Rooms": [{}, {}, {}, {}, {}]})");
        // Emptied for each round, or what began at level 40 would still be there at 41, where
        // nothing may begin.
        for (const char* record :
             {RecordNames::Match3Events, RecordNames::StarPassState, RecordNames::PiggyBank})
            Store(record, "{}");
        int guests = 0;
        // Four visits twelve hours apart cover two days. At 41 they bring two guests into the five
        // empty rooms, at 40 none.
        for (int visit = 0; visit < 4; ++visit) { // two a day
            LoginData();
            Run(Calls::PostponeSocialConnect()); // whoever does nothing hasn't been there
            Clock::Advance(12 * 3600);
        }
        for (const GuestBookRoomData& room : Stored().GuestBook.Rooms)
            guests += room.HasGuest();
        const bool hasLevel = level == 40;
        EXPECT_EQ(guests, hasLevel ? 0 : 2);
        EXPECT_EQ(Stored().Match3Events.Events.empty(), !hasLevel);
        EXPECT_EQ(Stored().StarPassState.IsInSeason(), hasLevel);
        EXPECT_EQ(Stored().PiggyBank && Stored().PiggyBank->EndTime > 0, hasLevel);
    }
}

// What the last game couldn't tell any more is told before the login.
TEST_F(Login, AnEventOfAPlayersFirstDaysOutlivesACallThatComesFirst) {
    // The first event lasts an hour, 3600000 milliseconds from the player's start, and the second
    // may begin once it is over. Each has a single tier at 9, far more than the one win below, so
    // no tier is reached.
    std::ofstream(folder / "assets/data/Events.json") << R"({
        "OnboardingEvent": {"Id": 1, "EndTime": 3600000, "Tiers": [{"Amount": 9}]},
        "Events": [{"Id": 2, "First": {"After": 1}, "Returns": {"Every": 14}, "Tiers": [{"Amount": 9}]}]
    })";
    for (int visit = 0; visit < 3; ++visit) {
        // The restarted backend reads the events written above. The small call then comes before
        // LoginData on purpose: it must not use up the change from one event to the next.
        Restart();
        LogIn();
        Run(Calls::PostponeSocialConnect());
        LoginData();
        // The visits are at 0, 2 and 4 hours. At the second the first event is over and the win
        // counts for event 2; at the third that progress of 1 must still be there.
        if (visit == 1)
            PlayLevel(true);
        Clock::Advance(2 * 3600);
    }
    ASSERT_EQ(Stored().Match3Events.Events.size(), 1u);
    EXPECT_EQ(Stored().Match3Events.Events.front().Id, 2);
    EXPECT_EQ(Stored().Match3Events.Events.front().Progress, 1);
}
