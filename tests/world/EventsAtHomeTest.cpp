/*
 * Follows events from the calendar to the places that show them: dialogs that open by themselves,
 * badges beside the house and the start of a level, and the bars and rewards after one. The tests
 * put PlayerEvent entries into Player::Instance or hand a copy to OpenDialogForPlayerEvent, let
 * time run and read what stands on the screen. The views share the player's entries, so these must
 * be in place before a dialog is opened or the house loaded. Clock::Advance takes events past
 * their end. Several tests also gather drawings into one text and compare it with a kept one.
 */
#include "tests/Drawn.h"
#include "tests/seen/Ears.h"
#include "tests/session/GameBook.h"
#include "tests/world/WorldTest.h"

#include "events/LiveOpsEventStatusBadge.h"
#include "events/LiveOpsEventWorldBadge.h"
#include "events/LiveOpsEventsBadgesPanel.h"
#include "events/LiveOpsEventsUI.h"
#include "events/firsttry/EventRewardsDialog.h"
#include "events/firsttry/FirstTryEventDialog.h"
#include "events/grower/FlowerPickingDialog.h"
#include "events/grower/FlowerPickingEventStatusBadge.h"
#include "events/leaderboard/LeaderboardScoreEffect.h"
#include "events/piggybank/PiggyBankViews.h"
#include "game/AutoPlayer.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/rewards/ResourceItemUI.h"
#include "kit/rewards/RewardsBalloon.h"
#include "kit/widgets/ProgressBar.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "session/CurrentTitle.h"

#include <algorithm>
#include <array>

using namespace ORVO;

class EventsAtHomeTest : public WorldTest {
protected:
    EventsAtHomeTest() {
        TellOf("LeftBar");
        TellOf("EventBadges");
    }
    // A dialog that can't be found counts as closed; asking for it first keeps the null from being
    // followed.
    template<class T> static bool IsOpen() { return Dialogs::Find<T>() && Dialogs::Find<T>()->Opened; }
    // As the calendar has it, and with an hour and a half to go.
    static PlayerEvent Running(LiveOpsEventType type, int progress) {
        const std::vector<LiveOpsEvent>& calendar = CurrentTitle().Events.Events;
        PlayerEvent event{.Progress = progress};
        // A copy, so the new end below leaves the calendar alone. The type has to be in the
        // calendar, for the search result is dereferenced as it is.
        event.LiveOpsEvent =
            *std::ranges::find_if(calendar, [&](const LiveOpsEvent& one) { return one.EventType == type; });
        event.Id = event.LiveOpsEvent.Id;
        // 90 times 60000 milliseconds; advancing the clock by 90 * 60 seconds later takes such an
        // event past its end.
        event.LiveOpsEvent.EndTime = BackendSession::GetServerTimeMilliseconds() + 90 * 60000;
        return event;
    }
};

// With EVENT_PICTURES=DIR it takes pictures.
TEST_F(EventsAtHomeTest, NewOnesShowThemselvesOnceOneAfterTheOther) {
    GameBook book(backend, between);
    if (OpenForPictures("EVENT_PICTURES", "EVENT_SIZE")) {
        StartProcess();
        LogIn();
    }
    while (Player::Instance.CurrentLevel < 18) {
        PlayLevel(true);
        Engine::RunFor(0.2);
    }
    Deeds::DeclineSocialConnect();
    Player::Instance.AddSeenTutorial("star_pass_1");
    Engine::RunFor(2);
    Load();
    ASSERT_TRUE(OpensInTurn<FlowerPickingDialog>()); // everybody's first
    Engine::RunFor(0.5);
    EXPECT_FALSE(IsOpen<FirstTryEventDialog>());
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    if (Player::Instance.Match3Events.Find(LiveOpsEventType::FirstTry)) { // runs, too
        ASSERT_TRUE(OpensInTurn<FirstTryEventDialog>());
        ASSERT_TRUE(Engine::RunUntil([] { return AutoPlayer::TapButton("Close"); }, 5));
    }
    Engine::RunFor(2);
    while (AutoPlayer::TapButton("Close")) // what comes after
        Engine::RunFor(2);
    EXPECT_FALSE(WorldUI::IsAnyDialogOpened());
    ShowScreen("house");
    ExpectInStep();

    // A second arrival in the house with the same events: they have been shown and must stay
    // quiet.
    Load();
    Engine::RunFor(5);
    EXPECT_FALSE(IsOpen<FlowerPickingDialog>() || IsOpen<FirstTryEventDialog>());

    // The next one has another look.
    PlayerEvent full = *Player::Instance.Match3Events.Find(LiveOpsEventType::Grower);
    // full is a copy, so the player's own event keeps its progress. Reaching the first tier with
    // one tier paid makes gift 0 look done.
    full.Progress = full.LiveOpsEvent.Tiers[0].Amount;
    full.TiersPaid = 1;
    full.LiveOpsEvent.SkinId = "grower_2";
    Scenes::First<LiveOpsEventsUI>()->OpenDialogForPlayerEvent(full, false);
    Engine::RunFor(0.6);
    EXPECT_EQ(Dialogs::Find<FlowerPickingDialog>()->VaseImage->Picture->Name, "event/vase-2");
    EXPECT_TRUE(Dialogs::Find<FlowerPickingDialog>()->Gifts[0].Done->IsActive()) << "just won";
    ASSERT_TRUE(AutoPlayer::Tap(&Dialogs::Find<FlowerPickingDialog>()->Gifts[2].Picture->Object()));
    Engine::RunFor(0.5);
    ShowScreen("second look, and what the last gift holds");
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);

    // It ends while somebody looks at it.
    full.LiveOpsEvent.EndTime = BackendSession::GetServerTimeMilliseconds() + 60000;
    Scenes::First<LiveOpsEventsUI>()->OpenDialogForPlayerEvent(full, false);
    Engine::RunFor(0.6);
    EXPECT_TRUE(IsOpen<FlowerPickingDialog>());
    // The end lies 60 seconds after it was set, and 0.6 have gone by, so this step takes the event
    // past it and the dialog has to close by itself.
    Clock::Advance(60);
    Engine::RunFor(1);
    EXPECT_FALSE(IsOpen<FlowerPickingDialog>());

    // The vase is full: there is nothing more to play for, and it may be looked at for as long as one likes.
    full.Completed = true;
    // full still bears the end that has just gone by, about 1.6 seconds ago; being Completed is
    // what lets its dialog stay open.
    full.Progress = 10;
    // A reference this time, to the entry in the player's own list. The dialog is opened for the
    // copy, yet must clear the mark here.
    PlayerEvent& mine = *Player::Instance.Match3Events.Find(LiveOpsEventType::Grower);
    mine.ShowDialog = true;
    Scenes::First<LiveOpsEventsUI>()->OpenDialogForPlayerEvent(full, false);
    Engine::RunFor(0.6);
    EXPECT_FALSE(mine.ShowDialog) << "it doesn't come again by itself";
    EXPECT_FALSE(AutoPlayer::TapButton("DIALOGS/EVENTS/PLAY"));
    ShowScreen("full vase");
    ASSERT_TRUE(AutoPlayer::TapButton("Close"));
    Engine::RunFor(1);

    // A badge leads to its event, and that to the next level.
    for (LiveOpsEventWorldBadge* badge : Scenes::All<LiveOpsEventWorldBadge>(true))
        if (badge->EventType == LiveOpsEventType::Grower)
            badge->OnClick();
    Engine::RunFor(0.6);
    ASSERT_TRUE(IsOpen<FlowerPickingDialog>());
    ASSERT_TRUE(AutoPlayer::TapButton("DIALOGS/EVENTS/PLAY"));
    Engine::RunFor(1.5);
    EXPECT_FALSE(IsOpen<FlowerPickingDialog>());
    EXPECT_TRUE(WorldUI::IsAnyDialogOpened()); // here it says that there are no more
    ShowScreen("start");
}

// Each event from its first day to its last, and then again from the start: nothing of the full one is left.
TEST_F(EventsAtHomeTest, EachShowsHowFarItHasCome) {
    EnterAndWait();
    Display().Visit->End();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    Player& player = Player::Instance;
    player.CurrentLevel = 30;
    LiveOpsEventsUI& events = *Scenes::First<LiveOpsEventsUI>();
    auto& start = *Dialogs::Find<Match3::StartLevelUI>();
    constexpr int partly = 2, all = 3;
    std::string drawn;
    // Makes the event of a type at one of four steps. With tiers ending at 2, 5 and 10 these would
    // stand at 0, 2, 5 and 10; last / 2 is a whole number, rounded down.
    auto after = [&](LiveOpsEventType type, int step) {
        PlayerEvent event = Running(type, 0);
        if (type == LiveOpsEventType::Stacker)
            event.LiveOpsEvent.Tiers[1].Rewards = {{ResourceType::Item, "booster_10", 1}};
        // Nothing yet, the first step reached, a part of the way, all of it.
        const int first = event.LiveOpsEvent.Tiers.front().Amount,
                  last = event.LiveOpsEvent.Tiers.back().Amount;
        event.Progress = std::array{0, first, last / 2, last}[std::size_t(step)];
        // Only these two are marked Completed at the last step; the others reach the full amount
        // and go on without the mark.
        const bool canEnd = type == LiveOpsEventType::FirstTry || type == LiveOpsEventType::Grower;
        event.Completed = step == all && canEnd;
        return event;
    };
    const std::vector<std::pair<LiveOpsEventType, std::string>> types = {
        {LiveOpsEventType::FirstTry, "first try"},
        {LiveOpsEventType::Grower, "flowers"},
        {LiveOpsEventType::Stacker, "picnic"},
        {LiveOpsEventType::Shuffle, "shuffle"}};
    // The steps close with 0 again right after the full event, in the same dialog, where something
    // left over would show.
    for (const auto& [type, name] : types)
        for (int step : {0, 1, 2, all, 0}) {
            const PlayerEvent event = after(type, step);
            events.OpenDialogForPlayerEvent(event, false);
            Engine::RunFor(0.6);
            ShowScreen(Format("{0}, {1}", name, event.Progress));
            // Of the five steps, the one part of the way goes into the kept text, from whichever
            // dialog has opened; the others are put before ShowScreen only.
            for (const LiveOpsEventDialog* dialog : Scenes::All<LiveOpsEventDialog>())
                if (dialog->Opened && step == partly)
                    drawn += DrawnBelow(name, dialog->Object());
            if (type == LiveOpsEventType::FirstTry && step == partly) {
                EXPECT_TRUE(Input::Tap(Dialogs::Find<FirstTryEventDialog>()->Chests[0].Holder->Object()));
                Engine::RunFor(0.5);
                ShowScreen("what the next chest holds");
            }
            Input::PressKey(Key::Escape);
            Engine::RunFor(0.6);
        }
    for (int step : {0, 1, 2, all, 0}) {
        // Filled before the dialog opens, with all four types at the same step, since its badges
        // are made from the player's list.
        player.Match3Events.Events.clear();
        for (const auto& [type, name] : types)
            player.Match3Events.Events.push_back(after(type, step));
        start.OpenDialog(); // the badges beside it
        Engine::RunFor(1);
        ShowScreen(Format("before a level, step {0}", step));
        if (step == partly)
            drawn += DrawnBelow("before a level", Scenes::First<LiveOpsEventsBadgesPanel>()->Object());
        start.CloseDialog();
        Engine::RunFor(0.6);
    }
    // Beside the house, where what is done makes way for the rest.
    for (int step : {2, all}) {
        player.Match3Events.Events.clear();
        for (const auto& [type, name] : types)
            player.Match3Events.Events.push_back(after(type, step));
        Load();
        Display().Visit->End();
        Engine::RunFor(3);
        Dialogs::CloseAll();
        Engine::RunFor(1);
        ShowScreen(Format("at home, step {0}", step));
        if (step == partly)
            for (const LiveOpsEventWorldBadge* badge : Scenes::All<LiveOpsEventWorldBadge>())
                drawn += DrawnBelow("at home", badge->Object());
    }
    // The last events were made with 90 minutes to go and some seconds have passed since, so 5400
    // more seconds end them all.
    Clock::Advance(90 * 60);
    Engine::RunFor(0.2);
    EXPECT_TRUE(Scenes::All<LiveOpsEventWorldBadge>(true).empty()) << "they are over";
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
    CompareWithKept("drawn", drawn);
}

TEST_F(EventsAtHomeTest, EachChestTellsWhatIsInIt) {
    EnterAndWait();
    Display().Visit->End();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    PlayerEvent event = Running(LiveOpsEventType::FirstTry, 0);
    const Resource coins{ResourceType::Currency, "CN", 50}, firefly{ResourceType::Item, "booster_2", 1};
    // One, two and three gifts, in the tiers' order, so chest i must show i + 1. The third holds
    // the firefly twice, and the two may not be merged into one.
    event.LiveOpsEvent.Tiers = {{1, {coins}}, {2, {coins, firefly}}, {3, {firefly, coins, firefly}}};
    Scenes::First<LiveOpsEventsUI>()->OpenDialogForPlayerEvent(event, false);
    Engine::RunFor(0.6);
    auto& dialog = *Dialogs::Find<FirstTryEventDialog>();
    for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_TRUE(Input::Tap(dialog.Chests[i].Holder->Object()));
        Engine::RunFor(0.5);
        EXPECT_EQ(dialog.Balloon->Object().GetAllInChildren<ResourceItemUI>().size(), i + 1);
        dialog.Balloon->Close();
        Engine::RunFor(0.6);
    }
}

// Beside the next level: however short the look was, it leads back there. What is over leads nowhere.
TEST_F(EventsAtHomeTest, AGlanceLeadsBackToTheNextLevel) {
    EnterAndWait();
    Display().Visit->End();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    PlayerEvent event{.Id = 1, .LiveOpsEvent = CurrentTitle().Events.OnboardingEvent};
    event.LiveOpsEvent.EndTime = BackendSession::GetServerTimeMilliseconds() + 60000;
    event.ShowDialog = true;
    Player::Instance.Match3Events.Events = {event};
    // One past the last level. The event is wanted and still runs, so the lack of a level alone
    // must keep it back; exchange keeps the real number for later.
    const int level = std::exchange(Player::Instance.CurrentLevel, CurrentTitle().AmountOfLevels + 1);
    EXPECT_FALSE(LiveOpsEventsUI::Instance->ShowEventIfAvailable()) << "there is no level to play for it";
    for (LiveOpsEventWorldBadge* badge : Scenes::All<LiveOpsEventWorldBadge>())
        EXPECT_FALSE(badge->ShowOrHide());
    Player::Instance.CurrentLevel = level;
    PlayerEvent unknown = event; // to this version of the game
    // A type that the game doesn't know, standing first in the list: it has to be passed over
    // without stopping the search.
    unknown.LiveOpsEvent.EventType = LiveOpsEventType(99);
    Player::Instance.Match3Events.Events = {unknown, event};
    EXPECT_TRUE(LiveOpsEventsUI::Instance->ShowEventIfAvailable());
    EXPECT_TRUE(IsOpen<FlowerPickingDialog>()) << "the others are told all the same";
    Player::Instance.Match3Events.Events = {event};
    Dialogs::CloseAll();
    Engine::RunFor(1);
    auto& start = *Dialogs::Find<Match3::StartLevelUI>();
    start.OpenDialog();
    auto tapBadge = [&] {
        Engine::RunFor(1.5);
        // ASSERT_TRUE leaves this lambda, not the test; the check after the call then notices that
        // no dialog opened.
        ASSERT_TRUE(AutoPlayer::Tap(&Scenes::All<LiveOpsEventStatusBadge>(true).at(0)->Object()));
        Engine::RunFor(0.1);
    };
    tapBadge();
    EXPECT_TRUE(IsOpen<FlowerPickingDialog>());
    Input::PressKey(Key::Escape);
    EXPECT_TRUE(Engine::RunUntil([&] { return start.Opened; }, 2));
    // Ends the event while the start dialog is up: the badge must go and the dialog must stay.
    Clock::Advance(60);
    Engine::RunFor(0.1);
    EXPECT_TRUE(start.Opened && Scenes::All<LiveOpsEventStatusBadge>(true).empty())
        << "its card goes with it";
    start.CloseDialog();
    Engine::RunFor(1);
    // Showing the event took the mark away. Set again, it leaves the event's end as the one reason
    // for a refusal.
    Player::Instance.Match3Events.Events[0].ShowDialog = true;
    EXPECT_FALSE(LiveOpsEventsUI::Instance->ShowEventIfAvailable()) << "nobody is invited to what is over";
    start.OpenDialog();
    Engine::RunFor(0.5);
    EXPECT_TRUE(Scenes::All<LiveOpsEventStatusBadge>(true).empty()) << "it is over";
}

// What levels show of them: each comes again as it was, and nothing of the last time is left.
TEST_F(EventsAtHomeTest, WhatLevelsShowComesAgainAsItWas) {
    EnterAndWait();
    Display().Visit->End();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    SceneObject& canvas = Display().Object();
    std::string drawn;
    auto& chest = EventRewardsDialog::Build(canvas);
    const Resource coins{ResourceType::Currency, "CN", 50}, firefly{ResourceType::Item, "booster_2", 1},
        lives{ResourceType::Item, "unlimited_lives_1h", 1};
    // Draws at the given moment and then runs on until end, counted from the call, so end must not
    // be less than at; with both at 0.12 nothing is left to run.
    auto watch = [&](const char* moment, double at, double end) {
        Engine::RunFor(at);
        drawn += DrawnBelow(moment, *chest.RewardContainer);
        Engine::RunFor(end - at);
    };
    // Three rewards, then one, then two: after a fuller chest, a place left over from it would
    // show.
    for (const Resources& rewards : {Resources{coins, firefly, lives}, {firefly}, {lives, coins}}) {
        // The callback holds a reference to it, so the round must not end before the chest has
        // gone.
        bool isDone = false;
        EXPECT_TRUE(chest.OpenForReward(
            int(rewards.size()) - 1, Display().SettingsButton->Object(), rewards, [&] { isDone = true; },
            [] {}));
        drawn += MovedBelow("a chest comes", *chest.RewardContainer, 0.8);
        watch("a chest waits", 0.6, 1.2);
        EXPECT_EQ(chest.TapToContinue->Tint.A, 1) << "and says for what";
        Input::Tap({640, 360});
        watch("it opens", 0.12, 0.12);
        drawn += MovedBelow("what was in it", chest.Object(), 1, "ui/rays");
        Engine::RunFor(0.9);
        drawn += DrawnBelow(Format("a chest with {0}", int(rewards.size())), chest.Object());
        Input::Tap({640, 360});
        drawn += MovedBelow("it goes", chest.Object(), 0.8, "ui/rays");
        Engine::RunFor(2.2);
        EXPECT_TRUE(isDone);
        EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>()) << "the counters go, too";
    }

    auto& saved = PiggyBankLevelEndDialog::Build(canvas);
    const std::int64_t now = BackendSession::GetServerTimeMilliseconds();
    // bank refers into the optional, so it holds until reset is called below and not beyond.
    PiggyBankProgress& bank = Player::Instance.PiggyBank.emplace();
    bank = {.PiggyBankUnlockLevel = 1, .Milestone1 = 2000, .Milestone2 = 5000};
    bank.Multiplier = 2;
    bank.EndTime = now + 3600000;
    // With 60 more coins, 1950 passes the first milestone at 2000 and 4950 the second at 5000,
    // even before Multiplier doubles anything; from 0 neither is near.
    for (int before : {0, 1950, 4950}) {
        bank.Progress = before;
        EXPECT_TRUE(saved.OpenIfNeeded(60));
        Engine::RunFor(0.5);
        drawn += DrawnBelow(Format("{0} coins, and more", before), saved.Object());
        Engine::RunFor(2);
        EXPECT_FALSE(saved.Object().IsActive());
    }
    const int level = std::exchange(Player::Instance.CurrentLevel, CurrentTitle().AmountOfLevels + 1);
    // With no levels left, a bank at 0 has stopped running, while one at its first milestone of
    // 2000 can still be opened and goes on.
    for (bool canBeOpened : {false, true}) { // no win adds to it any more
        bank.Progress = canBeOpened ? bank.Milestone1 : 0;
        EXPECT_EQ(RunningBank() != nullptr, canBeOpened);
    }
    Player::Instance.CurrentLevel = level;
    Player::Instance.PiggyBank.reset(); // or it counts beside the house

    auto& points = LeaderboardScoreEffect::Build(canvas);
    Ears ears;
    for (auto [amount, height] : {std::pair(12, 100.0f), {30, 200.0f}, {5, 400.0f}}) {
        points.Show(canvas.ToWorld().Point({0, height, 0}), amount);
        Engine::RunFor(0.7);
        drawn += DrawnBelow(Format("{0} points", amount), points.Object());
        EXPECT_EQ(ears.Listen().size(), 1u);
    }
    Engine::RunFor(0.4);
    EXPECT_TRUE(points.Object().IsActive()) << "it can be read";
    // Waits for the moment when it has begun to shrink. A new showing then has to stop the old
    // one's leaving, or the object would be inactive half a second later.
    EXPECT_TRUE(Engine::RunUntil([&] { return points.Object().LocalScale().X < 0.9f; }, 3));
    points.Show(canvas.ToWorld().Point({0, 0, 0}), 3);
    Engine::RunFor(0.5);
    EXPECT_TRUE(points.Object().IsActive()) << "though the last ones were just leaving";
    Engine::RunFor(2);
    EXPECT_FALSE(points.Object().IsActive());
    CompareWithKept("drawn", drawn);
}

// Beside the end of a level: the bars get full, and what has been won makes way for the next step.
TEST_F(EventsAtHomeTest, BadgesGoOnWithTheNextStep) {
    EnterAndWait();
    Display().Visit->End();
    Dialogs::CloseAll();
    Engine::RunFor(1);
    EventRewardsDialog::Build(Display().Object());
    auto& badges = LiveOpsEventsBadgesPanel::Build(Display().Object());
    std::vector<PlayerEvent>& events = Player::Instance.Match3Events.Events;
    std::string drawn;
    struct Step {
        const char* name;
        bool isLast;
        int missing; // before the level
    };
    for (const Step& step :
         {Step{"the first step", false, 1}, {"on the way", true, 2}, {"the last step", true, 1}}) {
        // The level adds one, so a step with one missing gets full. For tiers ending at 10, a
        // start of 9 becomes 10 and a start of 8 stops at 9.
        const bool isFull = step.missing == 1;
        events.clear();
        for (LiveOpsEventType type : {LiveOpsEventType::FirstTry, LiveOpsEventType::Grower,
                                      LiveOpsEventType::Stacker, LiveOpsEventType::Shuffle}) {
            PlayerEvent event = Running(type, 0);
            const std::vector<EventRewardTier>& tiers = event.LiveOpsEvent.Tiers;
            // Keeps the progress from going below zero where a tier asks for less than is missing.
            event.Progress = std::max(0, (step.isLast ? tiers.back() : tiers.front()).Amount - step.missing);
            events.push_back(event);
        }
        // Before the progress changes: the badges need the old amount to move on from.
        badges.ActivateIfNeeded();
        Engine::RunFor(1);
        badges.EventRewardTiers = {};
        for (PlayerEvent& event : events) {
            const bool pays = event.LiveOpsEvent.EventType == LiveOpsEventType::FirstTry ||
                              event.LiveOpsEvent.EventType == LiveOpsEventType::Grower;
            // The tier is looked up before Progress is raised, while the one about to be reached
            // is still the current one.
            if (pays && isFull)
                badges.EventRewardTiers[event.Id] = event.LiveOpsEvent.Tiers[event.GetCurrentTierIndex()];
            ++event.Progress;
            event.Completed = pays && isFull && step.isLast;
        }
        badges.PlayProgressAnimation();
        Engine::RunFor(2);
        ShowScreen(step.name);
        bool isDone = false;
        badges.PlayRewardAnimation([&] { isDone = true; });
        // Won chests wait for a tap, so taps are given until the callback has come. Without a win
        // one second has to do.
        drawn += MovedBelow(step.name, badges.Object(), isFull ? 12 : 1, "", [&] {
            if (!isDone)
                Input::Tap({640, 360});
        });
        EXPECT_TRUE(isDone);
        Engine::RunFor(1);
        ShowScreen(Format("{0}, and then", step.name));
        for (const auto* badge : badges.Object().GetAllInChildren<FlowerPickingEventStatusBadge>())
            drawn += DrawnBelow(Format("{0}, and then", step.name), badge->Object());
    }
    events = {Running(LiveOpsEventType::Shuffle, 0)};
    badges.ActivateIfNeeded();
    badges.PlayProgressAnimation();
    Engine::RunFor(2);
    for (const auto* badge : badges.Object().GetAllInChildren<LiveOpsEventStatusBadge>(true))
        EXPECT_EQ(badge->ProgressBar->CurrentAmount, 0) << "nothing was reached";
    badges.EventRewardTiers = {};
    // A reward for a type that was given none in the steps above. The callback is checked right
    // after the call, with no time run in between: it has to come at once.
    badges.EventRewardTiers[events[0].Id] = events[0].LiveOpsEvent.Tiers[0];
    bool isDone = false;
    badges.PlayRewardAnimation([&] { isDone = true; });
    EXPECT_TRUE(isDone) << "whose badge has nothing to show holds nobody up";
    CompareWithKept("drawn", drawn);
}
