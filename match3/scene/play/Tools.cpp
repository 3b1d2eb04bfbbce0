/*
 * Handles the tools, the shuffles for coins and the undo. A tool is taken up with SelectPowerUp
 * and spent by UsePowerIfSelected, which checks the target, puts the tool down, activates it and
 * only then sets the turn going and counts the use. SelectedPowerup and FreePowerUp hold the state
 * between these calls, and signals tell the listeners about changes. Shuffles and undo go past the
 * selection and need a board that takes input.
 */
#include "match3/scene/play/Tools.h"

#include "base/Text.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/LevelBuilder.h"
#include "match3/model/MoveFinding.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/BoardBuilder.h"
#include "match3/scene/play/FirstTimes.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "match3/scene/play/Powerups.h"
#include "match3/scene/play/Turn.h"
#include "match3/scene/play/moves/ShuffleService.h"
#include "player/calls/LevelCalls.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/GameValues.h"
#include "session/Match3GameData.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO::Match3 {

// Tools count from 0 and names from 1: tool 0 is "power_1".
std::string Tools::NameOf(int tool) { return Format("power_{0}", tool + 1); }

// The level after which a tool comes lends it, unless it has something else to teach.
void Tools::OnLevelLoaded() {
    const auto& unlockLevels = GameValues::Instance().PowerUnlockLevels;
    if (game.Visit->IsTestLevel)
        return;
    // With an unlock level of 10, the tool is asked for with 11.
    for (int tool = 0; tool < int(unlockLevels.size()); ++tool)
        if (FirstTimes::IsDue(NameOf(tool), unlockLevels[std::size_t(tool)] + 1)) {
            // One tool at most is lent per level. The first that is due takes the place, and later
            // ones have to wait, as all do when the board has a tutorial.
            if (game.Board().Tutorial || FreePowerUp != None)
                FirstTimes::Wait(NameOf(tool));
            else
                FreePowerUp = tool;
        }
}

// --- Tools ---

void Tools::SelectPowerUp(int powerup) {
    // Putting a tool back with None is allowed during a lesson; taking one up isn't.
    if (!game.LevelStarted || powerup == SelectedPowerup || (powerup != None && game.Lessons.Busy()))
        return;
    game.ResetSelectedTile(); // what the glove held would go with the next tap, and cost a move
    if (powerup == None)
        ClearHighlights();
    else
        game.Advice->DeactivateActiveHint();
    SelectedPowerup = powerup;
    if (powerup == None)
        game.Advice->ShowHint();
    SelectionChanged();
}

bool Tools::CanBePutBack() const {
    // Without the first test, None would equal an empty FreePowerUp.
    return SelectedPowerup != None && !(SelectedPowerup == FreePowerUp && game.Lessons.Busy());
}

void Tools::HighlightSwaps(const TileInternal& tile) {
    // Only the neighbours of one tile are lit at a time.
    ClearHighlights();
    for (const TileInternal* neighbour : GetDirectNeighbourTiles(game.Board().Grid, tile))
        if (IsSwapMovePossible(&tile, neighbour)) {
            ViewOf(*neighbour).SetHighlight(true);
            highlightedTiles.push_back(ViewOf(*neighbour));
        }
}

void Tools::ClearHighlights() {
    // A view may have gone since it was lit, so each reference is tested.
    for (const Ref<Tile>& tile : highlightedTiles)
        if (tile)
            tile->SetHighlight(false);
    highlightedTiles.clear();
}

// The rake takes any tile. The glove needs a first tile, and the two must be neighbours that can
// be swapped.
bool Tools::IsValidUse(const TileInternal& tile, const TileInternal* tileFrom) const {
    switch (SelectedPowerup) {
    case Shears: return PowerupSingleTile::CanHit(tile);
    case Rake: return true;
    case Glove:
        return tileFrom && AreNeighbouringTiles(*tileFrom, tile) && IsSwapMovePossible(tileFrom, &tile);
    default: return false;
    }
}

bool Tools::UsePowerIfSelected(TileInternal& tile, TileInternal* tileFrom) {
    if (!game.CanHaveInput() || !IsValidUse(tile, tileFrom))
        return false;
    // The tool is put down before it acts, so listeners to SelectionChanged find None. This holds
    // even if the activation fails, in which case neither the turn nor the counts are touched.
    int powerup = std::exchange(SelectedPowerup, None);
    bool used = ActivatePowerup(game, powerup, tile, tileFrom);
    SelectionChanged();
    game.ResetSelectedTile();
    if (!used)
        return false;
    game.Turn->BeginWork();
    ClearHighlights();
    PowerUpUsed(powerup, tile);
    // A lent tool leaves here, before the statistics and Deeds::UsePower. Clearing FreePowerUp
    // makes the next use an ordinary one.
    if (powerup == FreePowerUp) {
        FreePowerUp = None;
        FirstTimes::HasCome(NameOf(powerup));
        return true;
    }
    Match3GameStats& stats = *Match3GameData::Stats;
    // The list keeps when each use happened: after 7 moves a 7 is added.
    stats.PowersUsed[powerup].push_back(stats.MovesMade);
    if (!game.Visit->IsTestLevel)
        Deeds::UsePower(powerup);
    return true;
}

// One hit more, and the level is won: the shears could do that.
bool Tools::ShouldShowShearsHint() const {
    // The hint is kept for the last three moves. Below, every unmet goal adds the hits it still
    // needs to one sum, and only a sum of exactly 1 shows the hint.
    if (game.AllGoalsCompleted() || game.MovesLeft() < 1 || game.MovesLeft() > 3)
        return false;
    LevelInternal& board = game.Board();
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
            // Items that are still to come count 10 each, which is enough to rule the hint out.
            // With 3 needed, 1 collected and 1 on the board, that is (3 - 1 - 1) * 10 = 10.
            left += (goal.Needed - goal.Collected - int(falling.size())) * farAway;
            for (const TileInternal* tile : falling) {
                TileList below = GetTilesBelow(board, *tile);
                // An item with just the exit tile below it adds 1. One whose column doesn't end in
                // an exit adds 10.
                left += !below.empty() && below.back()->IsExit() ? int(below.size()) : farAway;
            }
            break;
        }
        case GoalType::GardenHose:
            for (const TileInternal& tile : board.Grid)
                if (const BlockInternal* block = tile.GetBlock(); block && block->IsGardenHose())
                    left += !block->GardenHosePieces->IsBasePiece(block);
            // Each hose piece that isn't a base piece adds 1.
            break;
        default: left += goal.Needed - goal.Collected;
        }
    }
    return left == 1;
}

// --- Shuffles for coins ---

const CatalogItem* Tools::GetShuffleCatalogItem() const {
    const PlayerEvent* event = Player::Instance.Match3Events.Find(LiveOpsEventType::Shuffle);
    if (!event)
        return nullptr;
    // The first shuffle is tier 1. From the tenth on it stays at tier 10.
    std::string id = Format("skill_1_tier_{0}", std::min(shufflesBought + 1, 10));
    if (event->Progress >= 1 && !event->LiveOpsEvent.Tiers.empty() &&
        !event->LiveOpsEvent.Tiers.front().Rewards.empty())
        id = event->LiveOpsEvent.Tiers.front().Rewards.front().ID; // a free one that has been earned
    return CurrentTitle().ItemCatalog.Find(id);
}

bool Tools::CanShuffle() const {
    return game.CanHaveInput() && !game.IsAtWork() && !game.Lessons.Busy() &&
           AllItemsNotLocked(game.Board().Grid) && ShuffleService::CanMix(game);
}

void Tools::UseShuffleCatalogItem() {
    const CatalogItem* item = GetShuffleCatalogItem();
    // Buying comes last in the condition, so nothing is paid for when the board can't be shuffled
    // just now.
    if (!item || !CanShuffle() || !Deeds::Buy(item->ItemId, "shuffle_skill"))
        return;
    // A free shuffle doesn't move the price up a tier.
    if (item->ItemId != Calls::PurchaseItem::FreeShuffle)
        ++shufflesBought;
    ShuffleService::ShuffleForPlayer(game);
    ShuffleOfferChanged();
}

// --- Undo ---

void Tools::UndoMovePowerUp(const std::shared_ptr<PreviousGridState>& previousGridState) {
    if (!game.CanHaveInput() || !game.Turn->IsPlayers() || !AllItemsNotLocked(game.Board().Grid))
        return;
    game.Advice->DeactivateActiveHint();
    game.ResetSelectedTile();
    ClearBoard(game);
    // The old board is kept alive and cut off from the game. Until ShowBoard, game.Board() is
    // still this one, so its Game is cleared and its Attempt read before the new board takes its
    // place.
    earlierBoards.push_back(game.Level->LevelInternal);
    game.Board().Game = nullptr;
    // The statistics change along with the board, so that later counts belong to the board that is
    // put back.
    Match3GameData::Stats = previousGridState->Stats;
    std::shared_ptr<LevelInternal> board =
        BuildLevel(previousGridState->Level, PlayType::Visual, game.Board().Attempt);
    game.ShowBoard(std::move(board));
    BoardPutBack();
    game.Advice->FindPossibleMatches();
    game.Turn->BeginWork(); // the other board may have been without moves
}

}
