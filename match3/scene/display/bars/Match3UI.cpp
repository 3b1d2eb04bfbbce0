#include "match3/scene/display/bars/Match3UI.h"

#include "events/LiveOpsEventsBadgesPanel.h"
#include "kit/audio/AudioAsset.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/tutorials/GameTutorials.h"
#include "match3/scene/display/bars/BoosterWordFloaters.h"
#include "match3/scene/display/bars/GoalAssets.h"
#include "match3/scene/display/bars/Match3GUIBar.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/display/bars/PowerUpsGUI.h"
#include "match3/scene/display/dialogs/BoosterTipDialog.h"
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"
#include "match3/scene/display/dialogs/LevelBanners.h"
#include "match3/scene/display/dialogs/LevelEndDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/display/dialogs/StartLevelUI.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/collectables/LawnMower.h"
#include "match3/scene/pieces/overlays/TableCloth.h"
#include "match3/scene/play/EndGameSequenceService.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/EngineRandom.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "session/Match3GameData.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"

#include <numeric>

namespace ORVO::Match3 {

namespace {

constexpr int ChargePerFloater = 10;

Match3Game& Game() { return *Match3Game::Instance; }

Match3GUIBarSkin ChooseSkin(LevelDifficulty difficulty) {
    using enum Match3GUIBarSkin::Kind;
    Player& player = Player::Instance;
    if (player.CurrentLevel <= 3)
        return {Short, LevelDifficulty::Normal};
    const Season* season = player.GetCurrentSeason();
    if (season && player.StarPassState.IsInSeason() &&
        player.StarPassState.Progress < season->GetMaximumStarsPoints())
        return {StarPass, difficulty};
    const PlayerEvent* firstTry = player.Match3Events.Find(LiveOpsEventType::FirstTry);
    if (firstTry && !firstTry->Completed && player.CurrentLevelTries == 0 &&
        PlayFabManager::GetServerTimeMilliseconds() < firstTry->LiveOpsEvent.EndTime)
        return {FirstTryEvent, difficulty};
    return {Regular, difficulty};
}

}

// --- A level begins ---

void Match3UI::SetGoals(Level& level, bool updateOnly) {
    if (!updateOnly) {
        LevelDifficulty difficulty = level.LevelInternal->Settings->Difficulty;
        Match3GUIBarSkin skin = ChooseSkin(difficulty);
        GUIBar->SetSkin(skin);
        PowerUpsGUI->SetSkin(skin.Difficulty);
        MenuButtons->SetSkin(skin.Difficulty);
        if (skin.Is == Match3GUIBarSkin::StarPass)
            GUIBar->StarPassPoints->SetText(ToText(PlayFabManager::Title.StarPass.Points(
                int(difficulty), Rules::TriesInSeason(Player::Instance) + 1)));
    }
    GUIBar->SetGoals(level, updateOnly);
    Match3Game& board = Game();
    board.MovesCounter = GUIBar->MovesRect->Object();
    board.ColorBar = GUIBar->ColorBoosterBug->Object();
    const Match3UIGoal* hidden = GUIBar->FindGoal(GoalType::Hidden);
    board.HiddenObjectGoal = hidden ? &hidden->GoalIcon->Object() : nullptr;
}

void Match3UI::SetShuffleButton(const CatalogItem* item) {
    if (item)
        ShuffleSkillButton->SetActive(item->VirtualCurrencyPrices.Get(Currency::Coins));
    else
        ShuffleSkillButton->SetInActive();
}

void Match3UI::ShowLevelStartBanner() { LevelStartDialog->Object().SetActive(true); }

// --- Goals ---

void Match3UI::OnGoalCollected(Goal& goal, Block* block) {
    Match3UIGoal* widget = GUIBar->FindGoal(goal.GoalType);
    if (!widget)
        return;
    widget->OnGoalCollected(goal);
    auto arrive = [widget = Ref<Match3UIGoal>(widget)](FloaterBase&) { widget->AddDisplayScore(); };
    if (block && FliesToGoal(goal.GoalType)) {
        // What is collected isn't always all of the block, like a bee of a jar.
        bool itself = goal.GoalType == GoalType::Butterfly;
        FlyBlock(*GoalFloaterManager, *block, itself ? nullptr : widget->GoalIcon->Picture,
                 widget->GoalIcon->Object(), arrive);
        AudioManager::Play("board/collect");
    } else if (goal.GoalType != GoalType::Hidden) // that one flies by itself
        widget->AddDisplayScore();
}

void Match3UI::OnGoalIncreased(Goal& goal) {
    if (Match3UIGoal* widget = GUIBar->FindGoal(goal.GoalType))
        widget->OnGoalIncreased(goal);
}

void Match3UI::FoundHiddenObject() {
    if (Match3UIGoal* widget = GUIBar->FindGoal(GoalType::Hidden))
        widget->AddDisplayScore();
}

// --- What flies ---

void Match3UI::FlyBlock(FloaterManager& pool, Block& block, const Sprite* icon, const SceneObject& target,
                        std::function<void(FloaterBase&)> landed) {
    auto& floater = static_cast<Floater&>(pool.GetUnusedFloater());
    floater.OnTargetReached = std::move(landed);
    floater.Image->Picture = icon ? icon : block.BlockSpriteRenderer->Picture;
    floater.TrailRenderer->Tint = block.PopColor;
    floater.FlyFromTo(block.Object(), target);
}

void Match3UI::FlyToLawnMower(LawnMower& lawnMower, Block& block) {
    FlyBlock(*LawnMowerFloaterManager, block, nullptr, lawnMower.Object(),
             [mower = Ref<LawnMower>(lawnMower)](FloaterBase&) { mower->FloaterTargetReached(); });
}

void Match3UI::FlyToTableCloth(TableCloth& tableCloth, Block& block) {
    FlyBlock(*TableClothFloaterManager, block, nullptr, *tableCloth.FloaterTarget,
             [cloth = Ref<TableCloth>(tableCloth)](FloaterBase&) { cloth->FloaterTargetReached(); });
}

// --- The colour bar ---

void Match3UI::AddColorBoosterPoints(Block& booster, int points) {
    for (int left = points; left > 0; left -= ChargePerFloater) {
        auto& floater = static_cast<FloaterGuidingMissile&>(ColorBoosterFloaterManager->GetUnusedFloater());
        floater.OnTargetReached = [this](FloaterBase&) { OnChargeArrived(ChargePerFloater); };
        floater.FlyFromTo(booster.Object(), GUIBar->ColorBoosterBug->Object());
    }
}

void Match3UI::OnChargeArrived(int points) {
    LevelInternal& board = Game().Board();
    board.ColorBoosterPointsCollected += points;
    if (board.ColorBoosterPointsCollected < board.Settings->ColorBoosterNeeded) {
        GUIBar->BumpColorBug();
        AudioManager::Play("boosters/charge");
    } else {
        board.ColorBoosterPointsCollected -= board.Settings->ColorBoosterNeeded;
        Match3Tutorials::Instance->FireFlyChargeTutorial();
        Game().AddSpawnFireFlies();
        AudioManager::Play("boosters/bar-full");
    }
    GUIBar->UpdateColorBoosterBar();
}

void Match3UI::OnColorBoosterSpawned() { GUIBar->OnColorBoosterSpawned(); }
void Match3UI::UpdateColorBoosterBar() { GUIBar->UpdateColorBoosterBar(); }

// --- Moves ---

void Match3UI::PunchMoveAmount() { GUIBar->PunchMoveAmount(); }
void Match3UI::ShowMovesFloater(int moves) { GUIBar->ShowMovesFloater(moves); }
Vec3 Match3UI::MovesPosition() const { return Vec3(GUIBar->MovesRect->Object().Position().XY()); }

// --- Words ---

void Match3UI::ShowBoosterFloater(Booster& booster) { WordFloaters->ShowBoosterFloater(booster); }
void Match3UI::ShowDoubleColorBoosterFloater(Vec3 place) {
    WordFloaters->ShowDoubleColorBoosterFloater(place);
}

// --- Tools ---

void Match3UI::CloseMenuButtons() { MenuButtons->CloseButtons(); }
void Match3UI::OnPowerUpUsed() { PowerUpsGUI->StopPowerUpButtonPulse(); }
void Match3UI::ShowShearsHint(bool show) { PowerUpsGUI->ShowShearsHint(show); }

void Match3UI::ShowShuffleTutorial(std::function<void()> finished) {
    GameTutorials& tutorials = *GameTutorials::Instance;
    if (Match3Tutorials::Instance->ShowingTutorial() || tutorials.IsShowingTutorial())
        return;
    SceneObject& button = ShuffleSkillButton->Object();
    tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_SHUFFLE_2", {0, -500});
    tutorials.AddCircleToOverlay(button.Position());
    tutorials.ShowButtonTutorial(button, false);
    tutorials.ShowHintArrow(button.ToWorld().Point({0, 50}));
    tutorials.OnTutorialFinished = [finished = std::move(finished)] {
        Player::Instance.AddSeenTutorial("shuffle_skill");
        if (finished)
            finished();
    };
}

// --- The level is lost, or left ---

void Match3UI::AskToLeave() {
    LeavingAlreadyDialog->OpenDialog();
    MenuButtons->CloseButtons();
}

void Match3UI::OpenOutOfMovesDialog() { OutOfMovesDialog->OpenDialog(); }
void Match3UI::OpenRetryLevelDialog() { RetryLevelDialog->OpenDialog(); }
void Match3UI::OpenBoosterTipDialog() { BoosterTipDialog->OpenDialog(); }

// --- It is won ---

void Match3UI::OnLevelWon() {
    MenuButtons->Object().SetActive(false);
    LeavingAlreadyDialog->CloseDialog();
    AnchorXTo(*SkillsBar, 400, 0.5).With(Ease::InBack);
}

void Match3UI::ShowAllGoalsComplete() { AllGoalsCompleteDialog->Object().SetActive(true); }

void Match3UI::GoalsToCoins() {
    if (AudioAsset* climb = AudioAsset::Get("currency/climb"))
        climb->ResetList();
    GUIBar->GoalsToCoins();
}

void Match3UI::SpawnBoosterCoin(Vec3 from, int value) {
    Vec3 to = GUIBar->CoinImage->Object().Position();
    for (int i = 0; i < value; ++i) {
        auto& floater = static_cast<Floater&>(CoinFloaterManager->GetUnusedFloater());
        floater.OnTargetReached = [this](FloaterBase&) { OnCoinFloaterReached(1); };
        floater.JumpPower = EngineRandom::Real(0.5f, 2);
        floater.FlyFromTo(from, to, Distance(from.XY(), to.XY()) * EngineRandom::Real(0.05f, 0.07f));
    }
    if (!skippedEndSequence) // else they have been paid already
        Match3GameData::Stats->Coins.AddReal(value);
}

void Match3UI::OnCoinFloaterReached(int value) {
    AudioManager::Play("currency/climb");
    Match3GameData::Stats->Coins.AddDisplay(value);
    GUIBar->OnCoinFloaterReached();
}

void Match3UI::ShowSkipEndSequenceButton() { SkipEndSequenceButton->SetActive(true); }

void Match3UI::SkipEndSequence() {
    if (!Game().EndSequenceRoutine.Running())
        return;
    skippedEndSequence = true;
    Game().EndSequenceRoutine.Stop();
    int coins = 0;
    for (const TileInternal& tile : Game().Board().Grid) {
        if (!tile.HasBlock() || tile.HasBlockers() || tile.GetBlock()->Ice > 0 || tile.GetIvy())
            continue;
        if (tile.GetBlock()->IsColorBooster())
            coins += 3;
        else if (tile.GetBlock()->IsBooster())
            coins += tile.GetBlock()->Layers;
    }
    int moves = Game().MovesLeft();
    coins += moves + (3 * moves + 9) / 10; // every third one would have become a larger booster
    std::vector<int>& onTheirWay = EndGameSequenceService::BoostersToSpawn;
    coins += std::accumulate(onTheirWay.begin(), onTheirWay.end(), 0);
    onTheirWay.clear();
    Match3GameData::Stats->Coins.AddReal(coins);
    EndGameSequenceService::EndSequence();
    After(*this, 0.5, [] { Game().BackKeyLock.Release(); });
}

void Match3UI::OnLevelEndSequenceEnd() {
    SkipEndSequenceButton->SetActive(false);
    AnchorXTo(*GUIBar->Object().Rect(), -400, 0.5).With(Ease::InBack);
    BackgroundFadeIn->Object().SetActive(true);
    FadeTo(*BackgroundFadeIn, 1, 0.5);
    if (!OpenPiggyBankIfNeeded || !OpenPiggyBankIfNeeded())
        ShowLevelEndScreen();
}

void Match3UI::ShowLevelEndScreen() {
    LiveOpsEventsBadgesPanel->ActivateIfNeeded();
    Game().FinishLevel(false);
    LevelEndDialog->Object().SetActive(true);
    if (CurrencyUI* bar = CurrencyUI::Instance.Get()) {
        bar->Show(true, true);
        bar->DiamondsBar->SetActive(true);
    }
}

}
