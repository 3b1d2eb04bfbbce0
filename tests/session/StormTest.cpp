/*
 * Plays a random but repeatable game while the backend, the network, the clock and the process
 * make trouble, then checks that nothing was lost, booked twice or left locked. Play prepares a
 * house in calm weather, puts a Weather before the backend and runs Step 150 times, where Act buys
 * a decoration with the next number and does one more random deed. Numbers that the game may
 * rightly drop are collected in mayBeLost, by way of heldBack during a cutscene. At the end the
 * trouble stops, the game gets time to recover, and the booked numbers are compared with those
 * performed.
 */
#include "kit/InputLocks.h"
#include "kit/SceneChange.h"
#include "tests/session/GameTest.h"
#include "tests/session/Weather.h"

#include "base/Contains.h"
#include "base/ReadFile.h"
#include "player/calls/GuestCalls.h"
#include "session/HouseDeeds.h"
#include "session/services/PurchaseManager.h"

#include <cstdlib>
#include <fstream>
#include <regex>
#include <set>

using namespace ORVO;

namespace {

// A player who plays on through it all. Each step buys one more decoration, whose number tells afterwards
// whether its report was booked, how often, and in which order.
class Storm : public GameTest {
protected:
    static constexpr const char* Group = "storm";

    // On a calm day: up to the first room for guests, with events that begin early and friends who leave
    // soon.
    void BeginHouse() {
        for (auto [name, field, value] :
             {std::tuple("Events.json", "MinLevel", "3"), {"Guests.json", "FriendSeconds", "60"}}) {
            // Rewrites the number after the field's name in the test's own copy of the data, so
            // that "MinLevel": 12 would become "MinLevel": 3. The text is read completely before
            // the stream empties the file, and the stream closes at the end of its statement,
            // before the restart below.
            const std::string path = folder / "assets/data/" + name, start = Format("\"{0}\": ", field);
            const std::string text =
                std::regex_replace(ReadFile(path), std::regex(start + "\\d+"), start + value);
            std::ofstream(path) << text;
        }
        KillAndRestart();
        LogIn();
        for (int i = 0; i < 30 && Player::Instance.GuestBook.UnlockedLevel == 0; ++i) {
            PlayLevel(true);
            while (DoTask())
                Engine::RunFor(61); // some take a minute
        }
        ExpectInStep();
        // The storm is to reach guests and events too, so a house without them is no use as a
        // start.
        ASSERT_GT(Player::Instance.GuestBook.UnlockedLevel, 0);
        ASSERT_FALSE(Player::Instance.Match3Events.Events.empty());
    }

    // Called again after each restart, so that the game's calls and the direct requests both go
    // through a new Weather. That one begins without a spell of trouble left over from before.
    void BeginWeather() {
        weather = std::make_unique<Weather>(*backend, random);
        weather->Storms = 8;
        GameBackend::Connect(weather.get());
        Http::Serve(LocalBackend::Host, weather->DirectFunctions());
    }

    // What the backend has stored, not what the game believes. Without a player logged in there is
    // nothing to look up, and the list is empty.
    std::vector<int> Booked() {
        return BackendSession::PlayerId.empty() ? std::vector<int>()
                                                : Stored().WorldState.OwnedUpgradeGroups.Get(Group);
    }
    // All that wait are dropped when one is refused for good.
    void ForgetUnsent() {
        // With 5 performed and 1, 2 and 4 booked, 3 and 5 are excused. Numbers performed later are
        // not, so this has to run at the moment of the refusal.
        std::vector<int> booked = Booked();
        for (int number = 1; number <= performed; ++number)
            if (!Contains(booked, number))
                mayBeLost.insert(number);
    }

    void Act() {
        Player& player = Player::Instance;
        ++performed;
        // The numbers rise by one with each deed, so a gap, a repetition or a wrong order shows in
        // the stored list.
        HouseDeeds::PurchaseUpgradeGroupChoice(Group, performed);
        // Noted before the switch, since case 5 may end the cutscene and with it the risk for this
        // number.
        if (HouseDeeds::GetLockedState())
            heldBack.push_back(performed);
        switch (random.Draw(0, 15)) {
        case 0: player.AddSeenTutorial("tag_" + ToText(performed)); break;
        case 1: PlayLevel(true); break;
        case 2:
            if (player.GetRealLives() > 0)
                PlayLevel(false);
            break;
        case 3: Deeds::Buy("booster_1_bundle", "test"); break;
        case 4: HouseDeeds::AddFixGroupStep("Roof", performed, true); break;
        case 5: // a cutscene begins or ends
            // After a scene that ended properly its purchases have to arrive like all others, so
            // they are taken off the list without being excused.
            HouseDeeds::SetLockState(!HouseDeeds::GetLockedState());
            heldBack.clear();
            break;
        case 6: player.SetPlayerName("Name " + ToText(performed)); break;
        case 7: DoTask(); break;
        case 8:
            PurchaseManager::Instance->InitiatePurchase("orvo.coins_1", "test", dialog, [](bool) {});
            break;
        case 9:
            // A room that takes no guest is tried for a check-out instead, and one report then
            // covers all the rooms.
            for (int room = 0; room < GuestRooms; ++room)
                if (!Deeds::CheckInGuest(room))
                    Deeds::CheckOutGuest(room);
            Deeds::ReportGuests();
            break;
        case 10: Deeds::ClaimDailyBonus(); break;
        case 11: NeighbourPlays(); break;
        case 12: AnswerLetters(); break;
        default: break;
        }
    }

    // Somebody else on this machine, who has the player's link: answers what was asked for, and asks back.
    void NeighbourPlays() {
        // The same device every time, so the account is created once and found again later. The
        // calls go straight to the backend and not through the Weather, so the neighbour's part
        // meets none of its trouble.
        Calls::LoginWithDevice login{.DeviceId = "next door", .CreateAccount = true};
        auto session = FromJson<Calls::LoginAnswer>(backend->Call(login.Name, ToJson(login), "").Result);
        auto call = [&](const auto& call) {
            backend->Call(Endpoint::ExecuteFunction, RunFunction(call, 0), session.SessionTicket);
        };
        std::vector<std::string> player = {BackendSession::PlayerId};
        call(Calls::AddFriend{player.front()});
        call(Calls::AcceptInvitations{{player}});
        call(Calls::InviteFriends{player});
        call(Calls::SendLives{player, {}, {}});
        call(Calls::RequestLives{player, 1});
        neighbour = session.PlayerId;
    }

    void AnswerLetters() {
        using Inbox = Calls::GetInboxLivesFriends;
        // The answer comes during some later step. Lives that were sent are taken and requests are
        // answered with a life, and each of the two lists is reported in one call.
        BackendQueue::Ask(Inbox(), dialog, [this](const Inbox::Answer& answer) {
            std::vector<std::string> taken, asking;
            for (const FriendInfo& from : answer.LifeSharing->FreeLives)
                Deeds::TakeSentLife(from.PlayerId, taken);
            for (const FriendInfo& from : answer.LifeSharing->Requests)
                asking.push_back(from.PlayerId);
            letters += int(taken.size() + asking.size());
            Deeds::ReportSentLives(taken);
            Deeds::SendLives(asking, "DIALOGS/INBOX/PUSH");
        });
    }

    // Who is invited comes after a while, stays for a minute and leaves a present.
    void ReceiveFriend() {
        // Does one stage of a visit per call, looking at the furthest first: a friend in a room is
        // checked out, one who has arrived is checked in, and otherwise new ones are invited. A
        // whole visit so needs at least three calls, and counts only when the check-out gives
        // something.
        const GuestBookData& book = Player::Instance.GuestBook;
        if (!book.FriendsRooms.empty())
            visits += Deeds::CheckOutFriend(book.FriendsRooms.front().Guest.PlayerId).has_value();
        else if (const GuestBookFriendsReservation* arrived = book.ArrivedFriend())
            Deeds::CheckInFriend(arrived->PlayerId);
        else {
            BackendQueue::Report(Calls::AcceptInvitations{{{neighbour}}});
            BackendQueue::Report(Calls::InviteFriends{{"guest-1", neighbour}});
            BackendQueue::Report(Calls::PullInboxNotifications());
            Clock::Advance(130); // they take their time
        }
    }

    // A cutscene that is cut short plays again, with all that it changed.
    void ForgetScene() {
        mayBeLost.insert(heldBack.begin(), heldBack.end());
        heldBack.clear();
    }
    void StartOver() {
        // The numbers are excused first, while heldBack still tells what the scene had bought.
        ForgetScene();
        CloseDialog();
    }

    void Step() {
        switch (random.Draw(0, 20)) {
        case 0: Http::SetOffline(!Http::IsOffline()); break;
        case 1: Engine::RunFor(random.Draw(1, 60)); break;
        case 2:
            if (random.Draw(0, 3) == 0) {
                ForgetScene();
                KillAndRestart();
                BeginWeather();
            }
            break;
        case 3: // as after a long pause
            if (random.Draw(0, 2) == 0)
                BackendSession::ForceNewLogin = true;
            StartOver();
            break;
        case 4: // somebody sets the machine's clock, or lets it sleep for a week
            // Up to 5000 minutes, about three and a half days, in either direction.
            if (random.Draw(0, 2) == 0)
                Clock::MakeVirtual(Clock::Utc() + random.Draw(-5000, 5000) * 60000LL);
            else if (random.Draw(0, 2) == 0)
                Clock::Advance(8 * 24 * 3600);
            break;
        case 5:
            if (IsReady() && !dialogOpen)
                SceneChange::Instance->LoadScene("World Environment", true);
            break;
        case 6:
        case 7:
            // Waits for an empty queue, so that the choice of the stage rests on a guest book with
            // no report still open.
            if (IsReady() && !dialogOpen && BackendQueue::IsQueueEmpty())
                ReceiveFriend();
            break;
        default:
            if (IsReady() && !dialogOpen)
                Act();
            break;
        }
        // Between 0 and 2 seconds. With 0 the next deed follows before a frame has run, and with
        // more the answers come in between.
        Engine::RunFor(random.Draw(0, 100) / 50.0);
        // The dialog often stays open for some steps, in which the game gets no deeds but the
        // trouble goes on.
        if (dialogOpen && random.Draw(0, 3) == 0)
            StartOver();
    }

    void Play(int seed) {
        SCOPED_TRACE("seed " + ToText(seed));
        // Deeds and weather draw from this one generator, so a seed that failed can be played
        // again by its number.
        random.Reseed(seed);
        clockLag = 120000;
        // A failed ASSERT leaves only BeginHouse, and this stops Play as well.
        ASSERT_NO_FATAL_FAILURE(BeginHouse());
        BeginWeather();
        for (int i = 0; i < 150 && !HasFailure(); ++i)
            Step();

        // When the trouble is over, a player who closes the dialog gets back into the game.
        Http::SetOffline(false);
        weather->Storms = 0;
        // The scene ends properly here, so its purchases are not excused and have to be booked
        // below.
        HouseDeeds::SetLockState(false);
        heldBack.clear();
        for (int i = 0; i < 600 && !(IsReady() && !dialogOpen && BackendQueue::IsQueueEmpty()); ++i) {
            Engine::RunFor(1);
            if (dialogOpen)
                StartOver();
        }
        ASSERT_TRUE(IsReady()) << dialogMessage;
        Engine::RunFor(2);
        EXPECT_FALSE(IsInputBlocked());
        ExpectInStep();

        std::vector<int> booked = Booked();
        // With less_equal, equal neighbours count as unsorted too: 1, 3, 4 passes, while 1, 2, 2
        // and 2, 1 fail.
        EXPECT_TRUE(std::is_sorted(booked.begin(), booked.end(), std::less_equal<int>()))
            << "twice, or out of order: " << ToJson(booked).Dump();
        for (int number = 1; number <= performed; ++number)
            EXPECT_TRUE(mayBeLost.count(number) || Contains(booked, number)) << number << " is lost";
        if (std::getenv("STORM_SEEDS"))
            std::printf("seed %d: %d done, %d booked, %d dialogs, %d friends, %d letters, %d purchases\n",
                        seed, performed, int(booked.size()), dialogs, visits, letters,
                        int(BackendSession::StoreItems.Delivered.size()));
    }

    void OnDialog(const std::string&) override {
        ++dialogs;
        // An empty queue means that the waiting calls were dropped, so all that isn't booked is
        // excused. After "Too Many" the others still wait, and only the latest deed may be
        // missing.
        if (BackendQueue::IsQueueEmpty())
            ForgetUnsent();
        else if (dialogMessage.find("Too Many") != std::string::npos)
            mayBeLost.insert(performed);
    }

    // Declared before the weather, which keeps a reference to it and so has to be destroyed first.
    SharedRandom random;
    std::unique_ptr<Weather> weather;
    int performed = 0;
    int dialogs = 0;
    int visits = 0;
    int letters = 0;
    std::string neighbour; // once they have met
    // Only ever grows. A number in it may be booked all the same; it just isn't missed if it is
    // not.
    std::set<int> mayBeLost;
    std::vector<int> heldBack;
};

}

class SessionStorm : public Storm, public ::testing::WithParamInterface<int> {};

TEST_P(SessionStorm, NothingIsLostSentTwiceOrLockedOut) { Play(GetParam()); }

INSTANTIATE_TEST_SUITE_P(Weather, SessionStorm, ::testing::ValuesIn(StormSeeds(6)));
