/*
 * Plays scripted ways through the local backend and compares the text they leave in an AccountBook
 * with a kept one. Do runs a function and Ask makes other calls, and both write the answer and the
 * changes since the last look. Levels played by PlayLevel write nothing themselves: what they
 * change stands under the next noted call, unless a Look comes between and drops it. Seeded
 * chances and the virtual clock let each run write the same text, so adding or moving a call can
 * change what follows it, too.
 */
#include "tests/KeptText.h"
#include "tests/backend/AccountBook.h"

#include "backend/Database.h"
#include "backend/Title.h"
#include "player/calls/FriendCalls.h"
#include "player/calls/GuestCalls.h"
#include "player/calls/PlayerCalls.h"
#include "player/calls/ShopCalls.h"
#include "player/calls/StoryCalls.h"
#include "player/calls/WorldCalls.h"
#include "player/title/StoreItems.h"

#include <fstream>

using namespace ORVO;

namespace {

// One way through the game for each thing that comes again, until it has: all that it changes stands in
// `books/`.
class Books : public BackendTest {
protected:
    // The base class has already logged in with a device of its own before the chances start anew.
    // That player stays unknown to the book, which begins with Ann.
    Books() {
        SameChances.seed(); // whatever has been tested before
        Enter("Ann");
    }
    // The base class looks first whether the backend's log is empty. Note empties it into the
    // book, so only lines that come after the last Note make a test fail there.
    void TearDown() override {
        BackendTest::TearDown();
        CompareWithKept("books", book.Text());
    }

    // Whoever is named plays on.
    void Enter(const std::string& name) {
        // The name serves as the device, too, which is how Return can log in the same player again
        // by NameOf. Look then drops what the login has changed.
        LogIn(name);
        book.Know(player, name);
        book.Look();
    }
    void Note(const std::string& what, const Json& arguments = {}, const Json& answer = {}) {
        book.Note(player, what, arguments, answer);
        // What the backend has logged goes into the kept text instead of failing the test, also
        // when it comes from earlier calls that weren't noted.
        for (const std::string& line : Split(TakeLog(), '\n'))
            if (!line.empty())
                book.Say("    " + line);
    }
    // A function that answers with an error fails the test in Run, so a refusal that belongs in
    // the book has to stand in the result.
    template<class Call> Json Do(const Call& call) {
        Json answer = Run(call);
        Note(Call::Name, ToJson(call), answer);
        return answer;
    }
    // Those that are no functions.
    template<class Call> void Ask(const Call& call) {
        // A refusal is no failure here: its code is written down as the answer.
        CallReply reply = backend->Call(Call::Name, ToJson(call), ticket);
        Note(Call::Name, ToJson(call),
             reply.Error ? Json("refused, " + ToText(reply.Error->Code)) : reply.Result);
    }
    // What a start of the game brings, some time later.
    Calls::Login::Answer Return(double hours) {
        // Logging in comes before the Look and LoginData after it, so the book tells only what the
        // login function changes. With 0 hours the game starts again at once.
        Clock::Advance(hours * 3600);
        LogIn(book.NameOf(player));
        book.Look(); // an account just made
        Calls::Login::Answer data = LoginData();
        Note(hours == 0 ? "starts" : "starts after " + ToText(hours) + " hours");
        return data;
    }

    void StartAt(int level) {
        // With 30 there are levels up to 60 to play on to. The row replaces the whole Progress
        // record, and the restart lets a new backend begin with both. A test that calls OnlyEvent
        // does so before this, so that the new backend finds its events.
        ORVO::AddLevels(folder / "assets", level + 30);
        Database(folder / "data/backend.db")
            .Run("INSERT OR REPLACE INTO records VALUES (?, 'Progress', ?)", player,
                 Format("{\"CurrentLevel\": {0}}", level));
        Restart();
        Enter("Ann");
    }
    // What the story has brought is no matter here.
    void Win(int coins = 50, int tiles = 0) {
        // Loading and starting go unnoted through Run, and Look drops them with all earlier
        // changes that weren't noted, so the book has only the end of the level.
        const int level = Stored().CurrentLevel;
        Run(Calls::LoadLevel{level});
        Run(Calls::LevelStarted{{.Level = level}});
        book.Look();
        Do(Calls::LevelPlayed{
            .Level = level, .Won = true, .CoinsGained = coins, .ColorBoosterTilesHit = tiles});
    }
    void Buy(const std::string& product) {
        // Each purchase has a transaction of its own, numbered from 1, so buying the same product
        // twice makes two deliveries.
        backend->Deliver({product, "transaction " + ToText(++purchases), player});
        Note("buys " + product);
    }
    // Coming every day, until it is so.
    template<class Condition> void PlayUntil(Condition isSo) {
        // Asks before the first day, so no time passes if it is so already. Ann is logged in,
        // whoever played before. A failed ASSERT leaves only this function, and the test goes on.
        for (int days = 0; days < 99 && !isSo(Stored()); ++days) {
            Clock::Advance(24 * 3600);
            LogIn("Ann");
            LoginData();
        }
        ASSERT_TRUE(isSo(Stored()));
        book.Look();
    }
    // Reads the title anew from the test's assets. The season has to exist there, and its end is
    // in milliseconds like Clock::Utc.
    std::int64_t SeasonEnds(int id) {
        Title title(folder / "assets", 60);
        return title.Seasons.Find(id, 0)->EndTime;
    }
    void OnlyEvent(const std::string& event) {
        std::ofstream(folder / "assets/data/Events.json") << R"({"Events": [)" + event + "]}";
    }

    AccountBook book{backend};

private:
    int purchases = 0;
};

}

// Level 1 is played twice, the second time with Won set, and quit in between. Advertisements,
// powers and purchases follow for the same player.
TEST_F(Books, Levels) {
    Do(Calls::PurchaseItem{"booster_1_bundle", PriceOf("booster_1_bundle")});
    Do(Calls::LoadLevel{1});
    Do(Calls::LevelStarted{{.Level = 1, .UsedBoosters = {true, false, true}}});
    Do(Calls::LevelPlayed{.Level = 1, .BoosterDoubleTapLastLevel = 1});
    Do(Calls::LevelQuit{{.Level = 1}});
    Do(Calls::LevelStarted{{.Level = 1}});
    Do(Calls::LevelPlayed{.Level = 1, .BoosterDoubleTapLastLevel = 1, .Won = true, .CoinsGained = 70});
    Ask(Calls::GetAdPlacements());
    Ask(Calls::RewardAdActivity{"somewhere"});
    for (int i = 0; i < 2; ++i)
        Ask(Calls::RewardAdActivity{"level_won"});
    Do(Calls::AddTutorialTag{"power_3_unlocked"});
    Do(Calls::UsePower{"power_3"});
    Buy("orvo.coins_2");
    Do(Calls::PurchaseItem{"power_2_bundle", PriceOf("power_2_bundle")});
    Do(Calls::UsePower{"power_2"});
    Do(Calls::AddTutorialTag{"power_2_unlocked"}); // who has some gets none
    Return(0);
}

TEST_F(Books, PiggyBanks) {
    book.Leave({"Progress", "Match3Events", "StarPassState", "DailyBonus"});
    StartAt(30);
    for (int round = 0; round < 2; ++round) {
        Return(2);
        Do(Calls::ShownPiggyBank{"Reward"});
        Do(Calls::ShownPiggyBank{"Open"});
        // These bring 4 x 250 = 1000 coins without a line in the book, since Win looks again
        // before its own end. Only what its 1 coin brings is told.
        for (int i = 0; i < 4; ++i)
            PlayLevel(true, 250);
        Win(1);
        Do(Calls::ShownPiggyBank{"Milestone1"});
        Buy("orvo.piggybank_1");
        Do(Calls::PurchasedPiggyBank());
        Return(71);
    }
    Return(24);
    Do(Calls::ShownPiggyBank{"Open"}); // the third one isn't bought
    Return(15 * 24);
}

TEST_F(Books, Leaderboards) {
    book.Leave({"Progress", "PiggyBank", "DailyBonus"});
    OnlyEvent(R"({"Id": 7, "EventType": 5, "SkinId": "leaderboard_1",
        "Returns": {"Every": 14, "First": 1, "Hours": 48},
        "Tiers": [{"Amount": 30, "Rewards": [{"ResourceType": 1, "ID": "CN", "Amount": 70}]}]})");
    StartAt(1);
    Ask(Calls::SetDisplayName{"Ann Arbour"});
    Ask(Calls::SetAvatarUrl{"avatar:cat"});
    int event = 0;
    for (int round = 0; round < 2; ++round) {
        // The event of the last round is excluded, or the second round would stop at once at one
        // already played.
        PlayUntil([&](const PlayerRecords& me) {
            return !me.Match3Events.Events.empty() && me.Match3Events.Events.front().Id != event;
        });
        event = Stored().Match3Events.Events.front().Id;
        Do(Calls::ShownEventDialog{ToText(event)});
        Win(50, 40);
        Do(Calls::LeaderBoardStatus());
        Win(50, 500);
        // 73 hours are more than the 48 in the event's Hours, so it is over when LeaderBoardEnded
        // is called.
        Return(73);
        Do(Calls::LeaderBoardEnded());
    }
}

TEST_F(Books, Events) {
    book.Leave({"Progress", "PiggyBank", "StarPassState", "DailyBonus"});
    StartAt(30);
    for (int day = 0; day < 16; day += 2) {
        Return(48);
        // Stored gives a copy that lives as long as the loop, so the calls inside can't change the
        // list being walked.
        for (const PlayerEvent& event : Stored().Match3Events.Events)
            if (event.ShowDialog)
                Do(Calls::ShownEventDialog{ToText(event.Id)});
        // On the fourth return a level is lost first. Win drops the loss from the book, but is
        // played on what it has left.
        if (day == 6)
            PlayLevel(false);
        Win();
        for (const PlayerEvent& event : Stored().Match3Events.Events)
            if (event.Id % 100 == 5 && event.Progress > 0)
                Do(Calls::PurchaseItem{Calls::PurchaseItem::FreeShuffle});
    }
}

TEST_F(Books, StarPasses) {
    book.Leave({"Progress", "PiggyBank", "DailyBonus"});
    OnlyEvent("");
    StartAt(14);
    auto isInSeason = [](const PlayerRecords& me) { return me.StarPassState.IsInSeason(); };
    PlayUntil(isInSeason);
    for (int round = 0; round < 2; ++round) {
        for (const char* screen : {"SeasonStart", "OpenDialog", "FirstAttempt"})
            Do(Calls::ShownStarPassScreen{screen});
        // Kept before time goes on, because the claim and SeasonEnds below have to name the season
        // that was played, not a later one.
        const int season = Stored().StarPassState.CurrentSeasonId;
        PlayLevel(false);
        Win();
        // These four wins aren't noted, and no Look follows: their changes stand under the claim
        // of the rewards.
        for (int i = 0; i < 4; ++i)
            PlayLevel(true);
        Do(Calls::ClaimStarPassRewards{{{0, true}, {0, false}, {6, true}, {30, true}}, season});
        // Goes one hour past the end: with 10 days left that is 240 + 1 = 241 hours.
        Return(double(SeasonEnds(season) - Clock::Utc()) / 3600000 + 1);
        Do(Calls::ShownStarPassScreen{"LastChance"});
        Do(Calls::ClaimPreviousSeasonRewards{2});
        // The first round buys the last chance, the second lets 73 hours pass without it, so the
        // book has both ways out of a season.
        if (round == 0) {
            Buy(Stored().StarPassState.LastChanceProductId);
            Do(Calls::PurchasedStarPassLastChance());
        } else
            Return(73);
        PlayUntil(isInSeason);
    }
}

TEST_F(Books, DailyBonuses) {
    book.Leave({"PiggyBank"});
    Do(Calls::ClaimDailyBonus()); // not on the first day
    for (int day = 1; day < 9; ++day) {
        Return(24);
        Do(Calls::ClaimDailyBonus());
    }
    // The clock started at 08:00 UTC and has gone on by whole days, so this is 09:00 of a day
    // already claimed.
    Return(1);
    Return(24);
    Return(24); // that one was left
    Do(Calls::ClaimDailyBonus());
    Return(24);
    Do(Calls::PostponeSocialConnect()); // and that one by somebody who was there
    Return(24);
    Do(Calls::ClaimDailyBonus());
    Return(48);
}

TEST_F(Books, Guests) {
    book.Leave({"PiggyBank", "StoryProgress", "Progress", "DailyBonus"});
    StartAt(1);
    // Each round saves up at least 4 diamonds, unnoted, and finishes one task: the last active one
    // in the list, or task 1 if none is active.
    while (Stored().GuestBook.UnlockedLevel == 0) {
        while (Stored().Diamonds.GetRealValue() < 4)
            PlayLevel(true);
        int next = 1;
        for (const auto& [id, task] : Stored().Story.StoryTaskProgress)
            if (task.State == StoryTaskState::Active)
                next = id;
        book.Look();
        Do(Calls::FinishTask{{next, "Chapter 1"}});
    }
    for (int guest = 0; guest < 3; ++guest) {
        Return(0);
        Do(Calls::CheckGuests{.CheckIns = {{0}}, .StartTimes = {{Clock::Utc() - 1000}}});
        // Checking out is tried at once and again after 1800 s, and the book has both answers.
        Do(Calls::CheckGuests{.CheckOuts = {{0}}});
        Clock::Advance(1800);
        Do(Calls::CheckGuests{.CheckOuts = {{0}}});
        Win();
    }
    Win(); // there is a second room now
    Do(Calls::CheckGuests{.CheckIns = {{0, 1}}});
    Clock::Advance(7200);
    Do(Calls::CheckGuests{.CheckOuts = {{1, 0}}});
}

TEST_F(Books, Story) {
    StartAt(1);
    // The diamonds are won beforehand, so no level stands between the steps of the chapter below.
    while (Stored().Diamonds.GetRealValue() < 19)
        PlayLevel(true);
    book.Look();
    Do(Calls::StartChapter{"Chapter 1"});
    int next = 1;
    // Each turn finishes task `next`, then looks at its stored state: a waiting one is sped up, a
    // finished one closed. After that the last task that is active or waiting comes next; if there
    // is none, `next` stays.
    while (!Stored().Story.CurrentChapterFinished) {
        Do(Calls::FinishTask{{next, "Chapter 1"}});
        StoryTaskProgress task = Stored().Story.StoryTaskProgress.At(next);
        if (task.State == StoryTaskState::Waiting)
            Do(Calls::SpeedUpTask{{next, "Chapter 1"}, Story::SpeedUpPrice(task, Clock::Utc())});
        else if (task.State == StoryTaskState::Finished)
            Do(Calls::CloseTask{{next, "Chapter 1"}});
        for (const auto& [id, one] : Stored().Story.StoryTaskProgress)
            if (one.State == StoryTaskState::Active || one.State == StoryTaskState::Waiting)
                next = id;
    }
    Do(Calls::StartChapter{"Chapter 2"});
}

TEST_F(Books, WhoThePlayerIs) {
    Ask(Calls::GetTitleNews{1});
    Ask(Calls::SetLanguage{{}, "de"});
    Ask(Calls::GetTitleNews{1});
    for (int i = 0; i < 2; ++i)
        Do(Calls::ReadNews{"welcome"});
    Do(Calls::ReadNews{"unknown"});
    Ask(Calls::SetDisplayName{"Ann Arbour"});
    Ask(Calls::SetAvatarUrl{"avatar:cat"});
    Ask(Calls::UpdateUserData{{{"one", "1"}, {"two", "2"}}});
    // Names only one of the two entries, which shows what becomes of the one left out.
    Ask(Calls::UpdateUserData{{{"two", "3"}}});
    Ask(Calls::SetContactEmail{"nowhere"});
    Ask(Calls::SetContactEmail{"ann@some.where"});
    Do(Calls::UpdateEmail{"nowhere", "news"});
    for (const char* subscription : {"news", "all"})
        Do(Calls::UpdateEmail{"ann@some.where", subscription});
    Do(Calls::RemoveEmail());
    Ask(Calls::RemoveContactEmail());
    Do(Calls::UpdateEmail{"ann@some.where", "news"});

    Do(Calls::SeenRatingPrompt{5});
    Do(Calls::RatedRatingPrompt());
    for (int i = 0; i < 3; ++i)
        Do(Calls::PostponeSocialConnect());
    Do(Calls::DeclineSocialConnect());
    for (int i = 0; i < 2; ++i)
        Do(Calls::GiveSocialReward());
    Calls::Login::Answer data = Return(1);
    // Refers into `data`, which therefore has to outlive it. The login has to bring this payload.
    const Calls::Login::Answer::Info& info = *data.InfoResultPayload;
    Note("the login says", {},
         Json::Object{{"currencies", info.UserVirtualCurrency},
                      {"recharge", info.UserVirtualCurrencyRechargeTimes},
                      {"inventory", info.UserInventory},
                      {"profile", info.PlayerProfile},
                      {"links", info.AccountInfo}});
}

// What is sold for a while, to whom it still is, and when it comes round again.
TEST_F(Books, Offers) {
    book.Leave({"PiggyBank", "DailyBonus", "Progress", "Goods", "Buffs"});
    auto show = [&](double hours) {
        const Calls::Login::Answer login = Return(hours);
        for (const StoreItem& item : FromJson<StoreItems>(login.StoreItems).Store)
            if (const SpecialOffer* offer = item.Offer())
                book.Say("    sells " + AccountBook::Tell(ToJson(*offer)));
        for (const std::string& paid : FromJson<StoreItems>(login.StoreItems).Delivered)
            book.Say("    has brought " + paid);
    };
    // Offers are told on the first start, an hour after the purchases, and 7 x 24 = 168 hours
    // later.
    show(0);
    Buy("orvo.offer_1");
    Buy("orvo.coins_1");
    show(1);
    show(7 * 24);
}

// Two houses, and a login of each kind that opens first one and then the other.
TEST_F(Books, Logins) {
    StartAt(14);
    PlayLevel(true);
    PlayLevel(true);
    book.Look();
    // Tries both kinds of login without a ticket and tells only whose account opens. `player` and
    // `ticket` stay as they are, so the calls that follow still come from whoever was entered
    // last. The account has to be known to the book, as NameOf looks for it.
    auto showBoth = [&](const char* when) {
        book.Say(std::string("-- ") + when);
        for (const auto& call : {ToJson(Calls::LoginWithSocial{"77"}), ToJson(Calls::LoginWithApple{"88"})}) {
            const bool isSocial = call.Find("AccessToken");
            CallReply reply =
                backend->Call(isSocial ? Endpoint::LoginWithSocial : Endpoint::LoginWithApple, call, "");
            book.Say(
                std::string(isSocial ? "the network" : "Apple") + " opens " +
                (reply.Error ? "nothing" : book.NameOf(FromJson<Calls::LoginAnswer>(reply.Result).PlayerId)));
        }
    };
    showBoth("before");
    Ask(Calls::LinkSocial{"77"});
    Ask(Calls::LinkApple{"88"});
    Ask(Calls::LinkSocial{""});
    const std::string ann = player;
    showBoth("Ann");
    Return(1);
    Enter("Bob");
    Return(2);
    // Bob asks first without the last argument and later with it set to true; showBoth between
    // them tells whether asking alone has moved the logins.
    Ask(Calls::LinkSocial{"77"});
    Do(Calls::CompareSocialAccounts{"77"});
    Ask(Calls::LinkApple{"88"});
    Do(Calls::CompareAccounts{ann});
    showBoth("Bob has asked");
    Ask(Calls::LinkSocial{"77", true});
    Ask(Calls::LinkApple{"88", true});
    showBoth("Bob has taken them");
    Ask(Calls::LinkSocial{"99"});
    Ask(Calls::UnlinkSocial());
    showBoth("one is given back");
    Ask(Calls::UnlinkApple());
    showBoth("both are");
}

// The one who acts comes first in everybody's list, in the middle, and last.
TEST_F(Books, Friends) {
    // Sorted by name, so the loops over it keep one order in the text, though ids are made by
    // chance.
    std::map<std::string, std::string> ids = {{"Ann", player}};
    for (const char* name : {"Bob", "Cleo"}) {
        Enter(name);
        ids[name] = player;
    }
    for (const auto& [name, id] : ids) {
        Enter(name);
        Ask(Calls::SetDisplayName{name});
        Ask(Calls::SetAvatarUrl{"avatar:" + LowerCase(name)});
    }
    Enter("Cleo");
    Do(Calls::AddFriend{ids["Ann"]});
    Do(Calls::AddFriend{ids["Bob"]});
    Enter("Bob");
    Do(Calls::AddFriend{ids["Ann"]});
    Do(Calls::AddFriend{ids["Cleo"]});

    auto lookIntoLetterboxes = [&] {
        for (const auto& [name, id] : ids) {
            Enter(name);
            book.Say("-- " + name);
            Do(Calls::PullInboxNotifications());
            Do(Calls::GetInboxLivesFriends());
        }
    };
    // Goes round in a ring, so each of the three is once the sender and once the receiver. The
    // second ring below runs the other way and answers.
    for (auto [from, to] : {std::pair("Ann", "Bob"), {"Bob", "Cleo"}, {"Cleo", "Ann"}}) {
        Enter(from);
        book.Say("== " + std::string(from) + " to " + to);
        Do(Calls::SendLives{{ids[to]}});
        Do(Calls::RequestLives{{ids[to], "guest-2", "guest-3"}});
        Do(Calls::InviteFriends{{ids[to]}});
    }
    lookIntoLetterboxes();
    for (auto [from, to] : {std::pair("Bob", "Ann"), {"Cleo", "Bob"}, {"Ann", "Cleo"}}) {
        Enter(from);
        book.Say("== " + std::string(from) + " answers " + to);
        Do(Calls::AcceptLives{{ids[to]}});
        Do(Calls::SendLives{{ids[to]}});
        Do(Calls::AcceptInvitations{{{ids[to]}}});
    }
    Clock::Advance(300);
    lookIntoLetterboxes();

    Enter("Ann");
    book.Say("== a friend stays");
    Do(Calls::GetSendLivesFriends());
    Do(Calls::GetRequestLivesFriends());
    Do(Calls::GetGuestBookFriends());
    Do(Calls::AcceptInvitations{{{"guest-2", "guest-3"}}}); // only the first has invited her
    Do(Calls::CheckInFriend{"guest-2"});
    for (int i = 0; i < 2; ++i)
        Do(Calls::CheckInFriend{ids["Bob"]});
    // A friend, the same guest twice and somebody unknown, all in one list.
    Do(Calls::InviteFriends{{ids["Bob"], "guest-4", "guest-4", "nobody"}});
    Do(Calls::CheckOutFriend{{ids["Bob"]}});
    Clock::Advance(4 * 3600);
    Do(Calls::GetGuestBookFriends());
    Do(Calls::CheckOutFriend{{"guest-2"}});
    Do(Calls::CheckOutFriend{{ids["Bob"]}});
}

// What comes too early, twice, or from a game that has lost its way.
TEST_F(Books, Refusals) {
    Do(Calls::ShownPiggyBank{"Reward"});
    Do(Calls::PurchasedStarPassLastChance());
    Do(Calls::ClaimPreviousSeasonRewards{2});
    Do(Calls::ClaimStarPassRewards{{{0, true}}, 5});
    Do(Calls::ShownStarPassScreen{"Nothing"});
    Do(Calls::ShownEventDialog{"99"});
    Do(Calls::LeaderBoardEnded());
    Do(Calls::LeaderBoardStatus());
    Ask(Calls::RewardAdActivity{"level_won"});

    Do(Calls::PurchaseItem{"nothing", 5});
    Do(Calls::PurchaseItem{Calls::PurchaseItem::FreeShuffle});
    Do(Calls::UsePower{"booster_1"});
    Do(Calls::UsePower{"nothing"});
    Do(Calls::AcceptLives{{"guest-2"}});
    // The clock moves on at the end of each turn, so the second request comes 60 s after the
    // first.
    for (int i = 0; i < 2; ++i, Clock::Advance(60))
        Do(Calls::RequestLives{{"guest-2", "nobody"}});
    Do(Calls::CheckGuests{.CheckOuts = {{0, 99}}, .CheckIns = {{0, -1}}});

    Do(Calls::FinishTask{{1, "Chapter 1"}}); // without a diamond
    Do(Calls::FinishTask{{1, "Chapter 1"}});
    Do(Calls::FinishTask{{99, "Chapter 1"}});
    Do(Calls::FinishTask{{1, "Chapter 2"}});
    Do(Calls::SpeedUpTask{{1, "Chapter 3"}, 5});
    Do(Calls::CloseTask{{1, "Chapter 1"}});
    Do(Calls::CloseTask{{1, "Chapter 1"}});
    for (int choice : {1, 2, 2}) // there are too few coins for the last
        Do(Calls::PurchaseUpgradeChoice{"Bench", choice});
    Do(Calls::RenameUpgradeChoice{"Nothing", "Swing"});

    PlayLevel(true);
    // Loses until no life is left, which Look then drops. The next two calls are made without
    // lives, the start for level 1 and the end for level 2.
    while (Stored().Lives.GetRealValue() > 0)
        PlayLevel(false);
    book.Look();
    Do(Calls::LevelStarted{{.Level = 1}});
    Do(Calls::LevelPlayed{.Level = 2});
    for (int i = 0; i < 2; ++i)
        Do(Calls::AcceptLives{{"guest-1"}});
}

// Each is opened by what was paid for it.
TEST_F(Books, TwoThingsBoughtAtOnce) {
    book.Leave({"Progress", "Match3Events", "DailyBonus"});
    StartAt(30);
    Return(24);
    // The piggy bank has to be there after the return above. Wins of 250 coins each then fill it
    // up to its first milestone.
    while (Stored().PiggyBank->Progress < Stored().PiggyBank->Milestone1)
        PlayLevel(true, 250);
    book.Look();
    Buy("orvo.piggybank_1");
    Buy("orvo.seasonpass");
    // Both are paid for before either is opened, and opened in another order than bought. Each
    // call comes twice, so the book also shows what a repetition does.
    Do(Calls::PurchasedStarPass());
    Do(Calls::PurchasedStarPass());
    Do(Calls::PurchasedPiggyBank());
    Do(Calls::PurchasedPiggyBank());
}
