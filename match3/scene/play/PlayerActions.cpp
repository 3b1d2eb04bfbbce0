#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/GridCopy.h"
#include "match3/model/LevelBuilder.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/MoveRanking.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/BoardBuilder.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/Powerups.h"
#include "match3/scene/play/moves/HintService.h"
#include "match3/scene/play/moves/MoveService.h"
#include "match3/scene/play/moves/ShuffleService.h"
#include "platform/Engine.h"
#include "platform/Workers.h"
#include "session/Match3GameData.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/Player.h"
#include "session/YumbrelLife.h"

#include <algorithm>

namespace ORVO::Match3 {

bool Match3Game::CanHaveInput() const {
    return Level && MovesLeft() != 0 && !InputLocks.Busy() && !AllGoalsCompleted() &&
           (Board().Settings->Streams.empty() || Match3GameState == Match3GameState::Ready) &&
           GridState != GridState::Shuffling && Match3GameState != Match3GameState::Intro;
}

// --- Taps and swipes ---

namespace {

// What can be taken hold of.
bool CanBeSelected(const TileInternal& tile) {
    const BlockInternal* block = tile.GetBlock();
    return !tile.IsGrowingTile() && !tile.HasBlockers() && tile.HasBlock() && block->Ice == 0 &&
           !block->IsDirtType() && !block->IsMushroom() && !block->IsStatue() && !block->IsFireFlyJar() &&
           !block->IsGardenHose();
}

}

void Match3Game::SelectTile(TileInternal& tile) {
    if (!CanHaveInput() || UsePowerIfSelected(tile, selectedTile))
        return;
    if (!CanBeSelected(tile) || SelectedPowerup == 0 || SelectedPowerup == 1)
        return;
    if (TileInternal* first = selectedTile)
        if ((first->HasBlock() || tile.HasBlock()) &&
            (MoveService::AttemptToMakeMove(*first, tile) || selectedTile))
            return;

    AudioManager::Play("board/select");
    selectedTile = &tile;
    SelectionIndicator->SetPosition(ViewOf(tile).Object().Position());
    SelectionIndicator->SetActive(true);
    if (SelectedPowerup != 2)
        return;
    ClearHighlights();
    for (const TileInternal* neighbour : GetDirectNeighbourTiles(Board().Grid, tile))
        if (IsSwapMovePossible(&tile, neighbour)) {
            ViewOf(*neighbour).SetHighlight(true);
            highlightedTiles.push_back(ViewOf(*neighbour));
        }
}

void Match3Game::ResetSelectedTile() {
    selectedTile = nullptr;
    SelectionIndicator->SetActive(false);
}

void Match3Game::TryMoveTileInDirection(TileInternal& tile, Point direction) {
    TileInternal* neighbour = Level ? Board().Grid.At(tile.Location + direction) : nullptr;
    if (!neighbour || !CanHaveInput() || ViewOf(*neighbour).LockInput ||
        (!tile.HasBlock() && !neighbour->HasBlock()))
        return;
    if (SelectedPowerup == 2)
        UsePowerIfSelected(*neighbour, &tile);
    else
        MoveService::AttemptToMakeMove(tile, *neighbour);
}

// --- Tools ---

void Match3Game::ReleaseBesideBoard() {
    if (SelectedPowerup != 2 && !FreePowerUp) // a free one is to be used
        SelectPowerUp(-1);
}

void Match3Game::ClearHighlights() {
    for (const Ref<Tile>& tile : highlightedTiles)
        if (tile)
            tile->SetHighlight(false);
    highlightedTiles.clear();
}

void Match3Game::SelectPowerUp(int powerup) {
    if (!LevelStarted || powerup == SelectedPowerup)
        return;
    if (powerup < 0)
        ClearHighlights();
    else {
        DeactivateActiveHint(false);
        ResetSelectedTile();
    }
    SelectedPowerup = powerup;
    if (powerup < 0)
        SetActiveHint(HintService::GetHintMatch(PossibleMatches));
    Match3Tutorials::Instance->ShearsOverlay(powerup >= 0);
}

bool Match3Game::IsValidUse(const TileInternal& tile, const TileInternal* tileFrom) const {
    switch (SelectedPowerup) {
    case 0: return PowerupSingleTile::CanHit(tile);
    case 1: return true;
    case 2: return tileFrom && AreNeighbouringTiles(*tileFrom, tile) && IsSwapMovePossible(tileFrom, &tile);
    default: return false;
    }
}

bool Match3Game::UsePowerIfSelected(TileInternal& tile, TileInternal* tileFrom) {
    if (!CanHaveInput() || !IsValidUse(tile, tileFrom))
        return false;
    int powerup = SelectedPowerup;
    bool used = ActivatePowerup(powerup, tile, tileFrom);
    ResetSelectedTile();
    SelectedPowerup = -1;
    if (!used)
        return false;
    GridState = GridState::Matching;
    Match3GameState = Match3GameState::UsingPowerup;
    ClearHighlights();
    Match3UI->OnPowerUpUsed();
    Match3Tutorials::Instance->HideHandAndArrowHint();
    if (std::exchange(FreePowerUp, false))
        return true;
    Match3GameStats& stats = *Match3GameData::Stats;
    stats.PowersUsed[powerup].push_back(stats.MovesMade);
    Player& player = Player::Instance;
    if (!IsTestLevel) {
        PlayFabRequestQueue::ExecuteCloudFunction("Catalog-UsePower",
                                                  {{"item_id", Format("power_{0}", powerup + 1)},
                                                   {"level", CurrentLevel},
                                                   {"level_name", player.CurrentLevelName},
                                                   {"level_version", player.CurrentLevelVersion}},
                                                  false);
        --player.PowerAmount[powerup];
    }
    return true;
}

// --- Shuffles for coins ---

void Match3Game::UseShuffleCatalogItem() {
    const CatalogItem* item = GetShuffleCatalogItem();
    if (!item || Match3GameState != Match3GameState::Ready || Match3Tutorials::Instance->ShowingTutorial())
        return;
    if (!Player::Instance.TryCoinPurchase(item->VirtualCurrencyPrices.Get("CN"), "shuffle_skill"))
        return;
    PlayFabManager::PurchaseItem(item->ItemId);
    PlayerEvent* event = Player::Instance.Match3Events.Find(LiveOpsEventType::Shuffle);
    if (item->ItemId != "skill_1_tier_0")
        ++shufflesBought;
    else if (event)
        --event->Progress;
    ShuffleService::ShuffleForPlayer();
    Match3UI->SetShuffleButton(GetShuffleCatalogItem());
}

// --- Undo ---

void Match3Game::UndoMovePowerUp(const std::shared_ptr<PreviousGridState>& previousGridState) {
    if (!CanHaveInput() || Match3GameState != Match3GameState::Ready || !AllItemsNotLocked(Board().Grid))
        return;
    DeactivateActiveHint(false);
    ResetSelectedTile();
    DestroyAllGridObjects();
    earlierBoards.push_back(Level->LevelInternal);
    Board().Game = nullptr;
    Match3GameData::Stats = previousGridState->Stats;
    std::shared_ptr<LevelInternal> board =
        BuildLevel(previousGridState->Level, PlayType::Visual, Board().Attempt);
    board->Attempt->AllGoalsCompleted = false;
    Level = std::make_unique<Match3::Level>(board);
    BuildBoard(*this);
    board->Game = this;
    Match3UI->SetGoals(*Level, true);
    Match3UI->UpdateColorBoosterBar();
    FindPossibleMatches();
    std::erase(YumbrelLife::Instance->PreviousGridStates, previousGridState);
}

void Match3Game::DestroyAllGridObjects() {
    DroppingItems = {};
    DroppedTiles.clear();
    ActivatedGrowers.clear();
    auto remove = [](SceneObject* object) {
        object->SetActive(false); // it still knows the old board, and has one frame left
        object->Destroy();
    };
    std::vector<SceneObject*> shared; // each covers several tiles
    for (const TileInternal& tile : Board().Grid)
        ViewOf(tile).DestroyAllContents(shared);
    std::for_each(shared.begin(), shared.end(), remove);
    for (const Ref<SceneObject>& parent : {FishObjectParent, TileObjectParent}) {
        std::vector<SceneObject*> children = parent->Children();
        std::for_each(children.begin(), children.end(), remove);
    }
}

// --- Hints ---

void Match3Game::FindPossibleMatches() { PossibleMatches = GetAllPossibleMatchesInGrid(Board()); }

void Match3Game::SetActiveHint(const ScoreMove* hint) {
    if (!hint || YumbrelLife::Instance->AutoPlay || SelectedPowerup >= 0)
        return;
    auto shown = std::make_unique<ScoreMove>(*hint);
    DeactivateActiveHint(false);
    activeHint = std::move(shown);
    hintedBlocks = HintService::ActiveHintEffect(*activeHint);
}

void Match3Game::DeactivateActiveHint(bool reCalculatePossibleMatches) {
    if (!activeHint)
        return;
    activeHint = nullptr;
    HintService::DeactivateHintEffect(std::exchange(hintedBlocks, {}));
    if (reCalculatePossibleMatches)
        FindPossibleMatches();
}

// One hit more, and the level is won: the shears could do that.
bool Match3Game::ShouldShowShearsHint() const {
    const LevelInternal& board = Board();
    int left = 0;
    for (const Goal& goal : board.Goals) {
        if (goal.IsMet())
            continue;
        switch (goal.GoalType) {
        case GoalType::Hidden:
            for (const TileList& hidden : board.HiddenObjects)
                for (const TileInternal* tile : hidden)
                    left += tile->GetHiddenObjectBlockingLayers();
            break;
        case GoalType::Falling: {
            constexpr int farAway = 10;
            TileList falling = GetFallingItemTiles(board);
            left += (goal.Needed - goal.Collected - int(falling.size())) * farAway;
            for (const TileInternal* tile : falling) {
                TileList below = GetTilesBelow(board, *tile);
                left += !below.empty() && below.back()->IsExit() ? int(below.size()) : farAway;
            }
            break;
        }
        case GoalType::GardenHose:
            for (const TileInternal& tile : board.Grid)
                if (const BlockInternal* block = tile.GetBlock(); block && block->IsGardenHose())
                    left += !block->GardenHosePieces->IsBasePiece(block);
            break;
        default: left += goal.Needed - goal.Collected;
        }
    }
    return left == 1;
}

// --- Ranking of moves ---

void Match3Game::Rank(std::function<RankingResult(const std::atomic<bool>& stop)> work) {
    if (Engine::Options().Headless) { // there is nobody to wait, and a seed gives the same game each time
        static const std::atomic<bool> never = false;
        if (RankingResult result = work(never))
            result();
        return;
    }
    auto& workers = YumbrelLife::Instance->CalculateScoreThreads;
    std::erase_if(workers, [](const std::unique_ptr<Worker>& worker) { return !worker->Running(); });
    Ref<const Tracked> owner = this;
    workers.push_back(
        std::make_unique<Worker>([work = std::move(work), owner](const std::atomic<bool>& stop) {
            RankingResult result = work(stop);
            if (result && !stop)
                Post(owner, std::move(result));
        }));
}

void Match3Game::CalculateAutoMove() {
    std::shared_ptr<LevelInternal> copy = GetGridCopy(Board());
    Rank([this, copy](const std::atomic<bool>& stop) -> RankingResult {
        auto moves =
            std::make_shared<const std::vector<ScoreMove>>(GetPossibleMovesAndCalculateScore(*copy, stop));
        return [this, copy, moves] {
            if (Board().Attempt == copy->Attempt)
                rankedMoves = moves;
        };
    });
}

void Match3Game::PlayAutoMove() {
    if (!YumbrelLife::Instance->AutoPlay || Match3Tutorials::Instance->PlayAlong())
        return;
    constexpr float look = 0.2f; // like a person; what is due comes to the board meanwhile
    if (!rankedMoves || rankedMoves->empty() || !CanHaveInput() || readyStateTime < look ||
        TimeSinceLastMove < 0.5f)
        return;
    const ScoreMove& best = rankedMoves->front();
    TileInternal *from = Board().Grid.At(best.TileFrom->Location),
                 *to = Board().Grid.At(best.TileTo->Location);
    if (from && to)
        MoveService::AttemptToMakeMove(*from, *to);
    rankedMoves = nullptr;
    if (Match3GameState == Match3GameState::Ready)
        CalculateAutoMove(); // the board was another one by then
}

void Match3Game::RankPlayerMove(const TileInternal& to, const TileInternal& from) {
    std::shared_ptr<LevelInternal> copy = GetGridCopy(Board());
    std::shared_ptr<const std::vector<ScoreMove>> ranked = std::exchange(rankedMoves, nullptr);
    Rank([copy, ranked, to = to.Location, from = from.Location,
          stats = Match3GameData::Stats](const std::atomic<bool>& stop) -> RankingResult {
        std::optional<PlayerMoveRank> rank = CalculateMoveScoreAndRank(*copy, to, from, ranked.get(), stop);
        if (!rank)
            return {};
        return [stats, rank = *rank] { stats->Ranks.Add(rank); };
    });
}

}
