#include "kit/InputLocks.h"
#include "kit/SceneChange.h"
#include "kit/currency/CurrencyUI.h"
#include "match3/model/LevelBuilder.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/Shuffling.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/BoardBuilder.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Match3WeatherControl.h"
#include "match3/scene/play/StackerBoosterSpawn.h"
#include "match3/scene/play/moves/HintService.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "platform/services/Analytics.h"
#include "player/LevelRecords.h"
#include "session/Deeds.h"
#include "session/Match3GameData.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"
#include "session/YumbrelLife.h"

namespace ORVO::Match3 {

void Match3Game::OnStart() {
    SetTargetFrameRate();
    if (CurrencyUI::Instance)
        CurrencyUI::Instance->Hide(false);
    SelectionIndicator->SetActive(false);
    BackKeyLock = BlockBackKey("level loading");
    IsTestLevel = Player::Instance.EditorLevel != nullptr;
    if (IsTestLevel)
        LoadLevel(Player::Instance.EditorLevel->definition);
    else
        Start(CheckConnections());
}

Routine Match3Game::CheckConnections() {
    co_await Until([] { return PlayFabManager::Synced; });
    CurrentLevel = Player::Instance.CurrentLevel;
    Deeds::LoadLevel(*this, [this](const Json& level) {
        if (level.IsNull())
            return OnLoadingFailed(Format("The answer holds no level {0}", CurrentLevel));
        try {
            LoadLevel(FromJson<LevelView>(level.IsText() ? Json::ParseOrThrow(level.AsText()) : level));
        } catch (const std::exception& error) {
            OnLoadingFailed(error.what());
        }
    });
}

// The loading doors are still closed, and the player has to get out from behind them.
void Match3Game::OnLoadingFailed(const std::string& reason) {
    Log::Error("The level can't be played: " + reason);
    if (IsTestLevel) {
        Player::Instance.EditorLevel->error = reason;
        LeaveScene();
    } else
        PlayFabManager::ShowConnectionError(reason);
}

void Match3Game::LoadLevel(const LevelView& levelView) {
    Player& player = Player::Instance;
    auto attempt = std::make_shared<LevelAttempt>(YumbrelLife::Instance->Random, player.CurrentLevel);
    std::shared_ptr<LevelInternal> board;
    try {
        board = BuildLevel(levelView, PlayType::Visual, std::move(attempt));
    } catch (const Error& error) {
        return OnLoadingFailed(error.what());
    }
    CrashReporter& reporter = CrashReporter::Get();
    reporter.SetKey("match3_level", ToText(player.CurrentLevel));
    reporter.SetKey("match3_level_name", board->Settings->Id);
    reporter.Log(Format("Match3 Load Level: {0}", player.CurrentLevel));
    Match3GameData::ResetData();
    player.CurrentLevelName = board->Settings->Id;

    ShuffleStartingGridIfNeeded(*board);
    Level = std::make_unique<Match3::Level>(board);
    BuildBoard(*this);
    board->Game = this;
    Match3UI->SetGoals(*Level, false);
    bool sellsShuffles = player.Match3Events.Find(LiveOpsEventType::Shuffle) != nullptr;
    Match3UI->SetShuffleButton(sellsShuffles ? GetShuffleCatalogItem() : nullptr);
    WeatherControl->SwitchBackground();
    SceneChange::Instance->OpenLoadingScreen();
    ShowIntro();
}

const CatalogItem* Match3Game::GetShuffleCatalogItem() const {
    std::string id = Format("skill_1_tier_{0}", std::min(shufflesBought + 1, 10));
    const PlayerEvent* event = Player::Instance.Match3Events.Find(LiveOpsEventType::Shuffle);
    if (event && event->Progress >= 1 && !event->LiveOpsEvent.Tiers.empty() &&
        !event->LiveOpsEvent.Tiers.front().Rewards.empty())
        id = event->LiveOpsEvent.Tiers.front().Rewards.front().ID; // a free one that has been earned
    return PlayFabManager::Title.ItemCatalog.Find(id);
}

void Match3Game::ShowIntro() {
    CenterCamera();
    Match3GameState = Match3GameState::Intro;
    GridState = GridState::Ready;
    executedMove = movedButterflies = true;
    movedBunnies = false;
    Match3UI->ShowLevelStartBanner();
    if (YumbrelLife::Instance->AutoPlay)
        CalculateAutoMove();
}

// The scene is laid out for the largest board, of 12 by 9.
void Match3Game::CenterCamera() {
    const Grid& grid = Board().Grid;
    SceneObject& camera = MainCamera->Object();
    camera.SetPosition(camera.Position() + Vec3(float(grid.Width() - 12) / 2, float(grid.Height() - 9) / 2));
    float aspect = MainCamera->Aspect();
    MainCamera->HalfHeight = aspect > 1.66f ? 5 : 5 + (1.66f - aspect) * 4.9999995f;
}

// --- Boosters that the player starts with ---

void Match3Game::AfterStartBanner() {
    if (!std::exchange(bannerHasGone, true)) // a tap can close it while it goes by itself
        Start(SpawnLevelStartBoosters());
}

Routine Match3Game::SpawnLevelStartBoosters() {
    const std::array<bool, 3>& chosen = Player::Instance.boosterStates;
    LevelStartBoosters boosters;
    if (chosen[0])
        boosters.BoostersToSpawn = {2, 2};
    if (chosen[2])
        boosters.BoostersToSpawn.push_back(3);
    boosters.ColorBoostersToSpawn = chosen[1] + chosen[2];
    bool hasTutorial = Board().Tutorial.has_value(); // they would be in its way
    if (hasTutorial)
        levelStartBoostersStillNeedToSpawn = boosters;
    else if (boosters.HasAnythingToSpawn())
        co_await PlaceBoosters(boosters);

    for (const PlayerEvent& event : Player::Instance.Match3Events.Events)
        if (event.LiveOpsEvent.EventType == LiveOpsEventType::Stacker && event.GetCurrentTierIndex() > 0)
            spawningStackerEvent = event;
    if (!spawningStackerEvent || IsTestLevel || hasTutorial)
        StartLevelForPlayer();
    else
        SpawnStackerEventBoosters(*std::exchange(spawningStackerEvent, {}));
}

void Match3Game::SpawnBoosters(LevelStartBoosters boosters) { Start(PlaceBoosters(std::move(boosters))); }

// One after the other. Those for which there is no room stay due.
Routine Match3Game::PlaceBoosters(LevelStartBoosters boosters) {
    auto input = AddInputLock("start boosters");
    LevelStartBoosters& due = levelStartBoostersStillNeedToSpawn;
    bool room = true;
    for (int radius : boosters.BoostersToSpawn) {
        room = room && BlockManager->CreateBoosterOnRandomTile(radius);
        if (room)
            co_await Seconds(0.5);
        else
            due.BoostersToSpawn.push_back(radius);
    }
    room = true;
    for (int i = 0; i < boosters.ColorBoostersToSpawn; ++i) {
        room = room && BlockManager->SpawnColorBooster(false);
        if (room)
            co_await Seconds(0.5);
        else
            ++due.ColorBoostersToSpawn;
    }
    co_await Seconds(0.5);
    input.Release();
    FindPossibleMatches();
    SetActiveHint(HintService::GetHintMatch(PossibleMatches));
}

void Match3Game::SpawnBoostersAfterTutorial() {
    if (!placingBoostersStillDue)
        Start(PlaceBoostersStillDue());
}

Routine Match3Game::PlaceBoostersStillDue() {
    placingBoostersStillDue = true;
    std::optional<PlayerEvent> event = std::exchange(spawningStackerEvent, {});
    LevelStartBoosters due = std::exchange(levelStartBoostersStillNeedToSpawn, {});
    if (due.HasAnythingToSpawn())
        co_await PlaceBoosters(due);
    placingBoostersStillDue = false;
    if (event && !IsTestLevel)
        SpawnStackerEventBoosters(*event);
    else
        Match3Tutorials::Instance->AfterLevelTutorials();
}

void Match3Game::StartLevelForPlayer() {
    for (const TileInternal& tile : Board().Grid) // what the level has put on an exit leaves
        if (tile.IsExit() && ViewOf(tile).Block)
            ViewOf(tile).Block->OnBlockOnTile(ViewOf(tile));
    // A grower that was full from the start may just have thrown its blocks.
    Match3GameState = GridState == GridState::Ready ? Match3GameState::Ready : Match3GameState::Moving;
    BackKeyLock.Release();
    Match3Tutorials::Instance->OnLevelStart();
    LevelStarted = true;
    FindPossibleMatches();
}

void Match3Game::AddSpawnFireFlies() {
    // The first ones are taught one at a time.
    bool known = IsTestLevel || Player::Instance.HasSeenTutorial("firefly");
    if (known || spawnFireFlies == 0)
        ++spawnFireFlies;
}

}
