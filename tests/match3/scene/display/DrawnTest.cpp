#include "tests/Drawn.h"
#include "tests/KeptText.h"
#include "tests/match3/scene/display/LevelGameTest.h"
#include "tests/seen/Ears.h"

#include "events/starpass/StarPassBalloon.h"
#include "kit/dialogs/Dialogs.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/BoosterTipDialog.h"
#include "match3/scene/display/dialogs/BoosterUnlockedDialog.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/LevelBanners.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/display/dialogs/PurchaseBoosterDialog.h"
#include "match3/scene/display/dialogs/ReshuffleDialog.h"
#include "match3/scene/display/dialogs/StartLevelBoosterButton.h"
#include "match3/scene/play/EndGameSequenceService.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Tools.h"
#include "platform/Input.h"
#include "session/CurrentTitle.h"
#include "session/GameValues.h"
#include "shop/ShopDialog.h"

using namespace ORVO;
using namespace ORVO::Match3;

// All that stands before the board, at rest, in each of its states, to the last point.
class DrawnLevelTest : public LevelGameTest {
protected:
    ~DrawnLevelTest() override { CompareWithKept("drawn", drawn); }
    // The backend knows neither of this player's level nor of the goods.
    void TearDown() override { backendLog.clear(); }

    void Draw(const std::string& title, const SceneObject& what) {
        drawn += DrawnBelow(title, what, "people/");
    }
    void Draw(const std::string& title, const Component& what) { Draw(title, what.Object()); }
    // With what is heard meanwhile.
    void Follow(const std::string& title, const SceneObject& what, double seconds) {
        std::string heard;
        int tenth = 0;
        drawn += MovedBelow(title, what, seconds, "ui/rays", [&] {
            for (const Ears::Sound& sound : ears.Listen())
                heard += Format("{0}: {1}\n", tenth, sound.Name);
            ++tenth;
        });
        drawn += heard;
    }
    void Follow(const std::string& title, const Component& what, double seconds) {
        Follow(title, what.Object(), seconds);
    }
    // Opens it, draws it, and goes back.
    template<class Opens> void DrawDialog(const std::string& title, const Component& dialog, Opens open) {
        SCOPED_TRACE(title);
        open();
        Engine::RunFor(1);
        EXPECT_TRUE(dialog.Object().IsActive());
        Draw(title, dialog);
        Dialogs::CloseAll();
        Engine::RunFor(0.6);
    }

    static std::int64_t InAnHour() { return BackendSession::GetServerTimeMilliseconds() + 3600000; }
    static PlayerEvent Running(LiveOpsEventType type, int progress) {
        PlayerEvent event{.Id = 9, .Progress = progress};
        event.LiveOpsEvent.EventType = type;
        event.LiveOpsEvent.EndTime = InAnHour();
        const Resource moves{ResourceType::Item, "moves", 2}, firefly{ResourceType::Item, "booster_2", 1};
        event.LiveOpsEvent.Tiers = {{1, {firefly}}, {2, {moves, firefly}}, {3, {moves}}};
        return event;
    }
    static void HaveSeason(bool runs) { CurrentTitle().Globals.FeatureToggles.Set("StarPass", runs); }

private:
    std::string drawn;
    Ears ears;
};

TEST_F(DrawnLevelTest, BarsLookLikeTheirLevel) {
    struct Case {
        const char* name;
        int level;
        LevelDifficulty difficulty;
        bool season;
        std::array<int, 3> tools;
    };
    using enum LevelDifficulty;
    for (const Case& c : {Case{"an early one, though hard", 3, Hard, false, {}},
                          {"one with a chest", 12, Normal, false, {2, 0, 0}},
                          {"a hard one with a medal", 30, Hard, true, {12, 1, 0}},
                          {"a very hard one", 30, SuperHard, false, {1, 1, 1}}}) {
        LevelView level = EasyLevel();
        level.Difficulty = c.difficulty;
        if (c.level < 10)
            level.Goals.pop_back();
        Begin(c.level, level);
        HaveSeason(c.season);
        Player::Instance.PowerAmount = c.tools;
        Player::Instance.Match3Events.Events.clear();
        if (c.level == 12)
            Player::Instance.Match3Events.Events = {Running(LiveOpsEventType::FirstTry, 1)};
        StartLevel();
        Engine::RunFor(4);
        Draw(c.name, *Display().GUIBar);
        Draw("its tools", Display().SkillsBar->Object());
        Draw("its menu", *Display().MenuButtons);
        Level().Visit->LastLifeLost();
        Engine::RunFor(1);
        Draw("its last life", *Display().NoLivesBanner);
    }

    // One goal is met, one isn't yet, and somebody has opened the menu.
    std::vector<Goal>& goals = Level().Board().Goals;
    goals[0].Needed = 2;
    Display().OnGoalIncreased(goals[0]);
    for (int i : {0, 0, 1}) {
        ++goals[std::size_t(i)].Collected;
        Display().OnGoalCollected(goals[std::size_t(i)], nullptr);
    }
    Level().Level->AmountOfMoves.ReduceValues(Level().MovesLeft() - 1);
    Level().Board().ColorBoosterPointsCollected = 50;
    Display().GUIBar->UpdateColorBoosterBar();
    Display().MenuButtons->OnToggleClick();
    Display().ShuffleSkillButton->SetActive(300);
    Engine::RunFor(1);
    Draw("the last move", *Display().GUIBar);
    Draw("the open menu", *Display().MenuButtons);
    Draw("a shuffle for coins", *Display().ShuffleSkillButton);
    Display().ShuffleSkillButton->SetActive(0);
    Level().Tools->FreePowerUp = Tools::Rake;
    Display().PowerUpsGUI->SetSkin(Normal);
    Level().Tools->SelectPowerUp(Tools::Rake);
    Frames(2);
    Draw("a free shuffle, and a tool that the level lends", Display().SkillsBar->Object());
    Display().SetShuffleButton(nullptr);
    EXPECT_FALSE(Display().ShuffleSkillButton->Object().IsActive()) << "none is left";
    Display().GoalsToCoins();
    Engine::RunFor(1);
    Draw("all goals are met", *Display().AllGoalsCompleteDialog);
    Engine::RunFor(2);
    Draw("coins have the goals' place", *Display().GUIBar);
}

TEST_F(DrawnLevelTest, BeforeALevel) {
    LevelView level = EasyLevel();
    for (auto [number, difficulty] : {std::pair(3, LevelDifficulty::Normal), {30, LevelDifficulty::Hard}}) {
        level.Difficulty = difficulty;
        Begin(number, level);
        HaveSeason(false);
        Player::Instance.BoosterAmount = {2, 0, 0};
        Player::Instance.Buffs.UnlimitedBooster3 = InAnHour();
        Player::Instance.AddSeenTutorial(LevelVisit::LifeLostTag);
        OpenStartDialog();
        auto& start = *Scenes::First<StartLevelUI>();
        if (number > 10) {
            ASSERT_TRUE(AutoPlayer::Tap(&start.BoosterButtons[0]->Object()));
        }
        Engine::RunFor(1);
        Draw(Format("level {0}", number), start);
    }
    Player::Instance.Buffs.UnlimitedLives = InAnHour();
    SceneChange::Instance->LoadScene("Match3", true);
    Engine::RunUntil([] { return Match3UI::Instance && Display().LevelStartDialog->Object().IsActive(); },
                     30);
    Engine::RunFor(1.3);
    Draw("its goals are told", *Display().LevelStartDialog);
}

TEST_F(DrawnLevelTest, WhatStopsALevel) {
    LevelView level = EasyLevel();
    level.Difficulty = LevelDifficulty::Hard;
    Begin(30, level);
    HaveSeason(false);
    Player& player = Player::Instance;
    player.Match3Events.Events.clear();
    StartLevel();
    Engine::RunFor(4);
    Match3GameStats& stats = *Match3GameData::Stats;
    DrawDialog("nothing to lose", *Display().LeavingAlreadyDialog, [] { Display().AskToLeave(); });
    Level().Visit->StartLevel();
    stats.MovesMade = 3;
    DrawDialog("leaving", *Display().LeavingAlreadyDialog, [] { Display().AskToLeave(); });
    player.Buffs.UnlimitedLives = InAnHour();
    stats.PowersUsed[0] = {1};
    stats.MovesMade = 0;
    DrawDialog("tools have been used", *Display().LeavingAlreadyDialog,
               [] { Display().MenuButtons->OnExitClick(); });

    const DontGiveUpNowDialog& warning = *Display().DontGiveUpNowDialog;
    auto warn = [] { Display().DontGiveUpNowDialog->Warn(); };
    player.CurrentLevelTries = 1;
    player.Match3Events.Events = {Running(LiveOpsEventType::Stacker, 2)};
    DrawDialog("a streak is at stake", warning, warn);
    player.Match3Events.Events = {Running(LiveOpsEventType::FirstTry, 1)};
    DrawDialog("a chest", warning, warn);
    player.Match3Events.Events.clear();
    stats.CanCollectLeaderboardPoints = true;
    stats.ColorBoosterTilesHit = 1234;
    DrawDialog("points", warning, warn);
    HaveSeason(true);
    for (int tries : {1, 2, 3}) {
        player.CurrentLevelTries = tries;
        DrawDialog(Format("stars, try {0}", tries), warning, warn);
    }

    for (int fails : {1, 3, 7}) {
        stats.Fails = fails;
        Level().Board().Goals[0].Collected = fails > 1 ? 5 : 0;
        Level().Board().Goals[1].Collected = fails > 1 ? 6 : 0;
        DrawDialog(Format("out of moves, {0}", fails), *Display().OutOfMovesDialog,
                   [] { Display().OfferMoves(); });
    }
    for (const char* item : {"power_2", "booster_1"})
        DrawDialog(item, *Dialogs::Find<PurchaseBoosterDialog>(), [&] { Player::NeedsItem(item); });
    DrawDialog("the shop in a level", *Dialogs::Find<ShopDialog>(), [] {
        Player::NeedsCoins("currency_bar");
        Engine::RunFor(1);
        Dialogs::Find<ShopDialog>()->OnMoreItemsClick();
    });
    Display().ReshuffleDialog->Show(true);
    Engine::RunFor(0.6);
    Draw("the board is shuffled", *Display().ReshuffleDialog);
    Display().SkipEndSequenceButton->SetActive(true);
    Frames(2);
    Draw("the finale can be skipped", *Display().SkipEndSequenceButton);
}

TEST_F(DrawnLevelTest, AfterALevel) {
    Begin(GameValues::Instance().PowerUnlockLevels[Tools::Rake]);
    HaveSeason(false);
    Player& player = Player::Instance;
    player.Match3Events.Events.clear();
    StartLevel();
    Level().Visit->StartLevel();
    Level().Visit->GiveUp();
    Engine::RunFor(5);
    Draw("lost", *Display().RetryLevelDialog);
    Display().RetryLevelDialog->CloseDialog();
    Engine::RunFor(0.6);
    for (int owned : {0, 2}) {
        player.BoosterAmount = {owned, owned, owned};
        DrawDialog(Format("a tip, {0} owned", owned), *Display().BoosterTipDialog,
                   [] { Display().BoosterTipDialog->OpenDialog(); });
    }
    Level().Visit->LastLifeLost();
    Frames(2);
    EXPECT_GT(Display().NoLivesBanner->FindChild("Banner")->LocalPosition().Y, 700) << "it comes from above";
    Engine::RunFor(1);
    Draw("the last life", *Display().NoLivesBanner);

    StartLevel();
    Level().Visit->WinLevel();
    ASSERT_TRUE(Engine::RunUntil([] { return Display().LevelEndDialog->Object().IsActive(); }, 60));
    Engine::RunFor(4);
    LevelEndDialog& end = *Display().LevelEndDialog;
    const float width = end.DiamondModel->LocalScale().X;
    Frames(1);
    EXPECT_NEAR(end.DiamondModel->LocalScale().X, width, 0.02f) << "it turns slowly";
    end.DiamondModel->SetLocalScale(1);
    Draw("won", end);
    ASSERT_TRUE(AutoPlayer::TapButton("LEVEL/WON/ADVERT"));
    ASSERT_TRUE(Engine::RunUntil([&] { return !end.AdButton->IsActive(); }, 60));
    Engine::RunFor(2);
    end.DiamondModel->SetLocalScale(1);
    Draw("an advert was watched", end);
    ASSERT_TRUE(AutoPlayer::TapButton("LEVEL/WON/CONTINUE"));
    Engine::RunFor(2);
    Draw("a new tool", *Display().BoosterUnlockDialog);
}

// Ten times a second.
TEST_F(DrawnLevelTest, SignsComeAndGo) {
    Begin(GameValues::Instance().PowerUnlockLevels[Tools::Rake]);
    HaveSeason(false);
    Player::Instance.Match3Events.Events.clear();
    OpenStartDialog();
    SceneChange::Instance->LoadScene("Match3", true);
    ASSERT_TRUE(Engine::RunUntil(
        [] { return Match3UI::Instance && Display().LevelStartDialog->Object().IsActive(); }, 30));
    Follow("the goals", *Display().LevelStartDialog, 2.5);
    ASSERT_TRUE(Engine::RunUntil([] { return Level().LevelStarted; }, 30));
    Engine::RunFor(1);
    Display().ReshuffleDialog->Show(true);
    Follow("the board is shuffled", *Display().ReshuffleDialog, 0.7);
    Display().ReshuffleDialog->Show(false);
    Follow("it has been shuffled", *Display().ReshuffleDialog, 0.4);
    Display().GoalsToCoins();
    Follow("all goals are met", *Display().AllGoalsCompleteDialog, 2.2);
    Level().Visit->LastLifeLost();
    Follow("the last life", *Display().NoLivesBanner, 0.7);
    ++Player::Instance.CurrentLevel; // it has been won
    Display().BoosterUnlockDialog->OpenOrContinue();
    Follow("a new tool", *Display().BoosterUnlockDialog, 0.6);
    Display().BoosterUnlockDialog->Continue();
    Follow("it has been seen", *Display().BoosterUnlockDialog, 0.4);
}
