/*
 * Plays out the matches of a move, or of lines that stand on the board by themselves. MakeMatches
 * and PlayStandingMatches both start ExecuteMatches, which hits the lines first, places the
 * boosters they earn, then sets off the boosters that were matched. LockMatches holds the tiles of
 * the lines meanwhile, and the locks must be gone before the grid is updated. The ScoreMove is
 * shared, because triggered colour boosters are handed it too.
 */
#include "match3/scene/play/moves/MatchService.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/Hits.h"
#include "match3/model/MoveExecution.h"
#include "match3/model/MoveFinding.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/boosters/ColorBooster.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/MoveAdvice.h"
#include "session/GameValues.h"
#include "session/Match3GameData.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// A line of 4 gives 1, a line of 5 gives 2, and from 7 on it stays at 4.
int BoosterRadius(const ScoreMatch& match) { return std::min(int(match.MatchedTiles.size()) - 3, 4); }

// The rules have chosen a tile already where something was just landing. A mystery bag opens there instead.
void ChooseNewBoosterTile(const ScoreMove& move, ScoreMatch& match) {
    const TileInternal* chosen = match.NewBoosterTile;
    if (!chosen || (chosen->GetBlock() && chosen->GetBlock()->IsMysteryBag()))
        SetNewBoosterTile(move, match);
}

// In place of the line. What is left of the ice on the block there lies on the booster now.
void CreateNewBooster(const ScoreMatch& match) {
    Host().BlockManager->Place(*match.NewBoosterTile,
                               {BlockType::Booster, false, match.NewBoosterTileIce, BoosterRadius(match)});
}

// Returns the tiles that have got a booster.
TileList PlaySwapMatches(ScoreMove& move, bool isPlayersMove) {
    TileList newBoosters;
    for (ScoreMatch& match : move.Matches) {
        if (match.MatchType != MatchType::Swap)
            continue;
        // The tile is settled before the hits, and the booster is placed after them, so that the
        // line doesn't hit its own new booster.
        ChooseNewBoosterTile(move, match);
        TakeHits(move, match, isPlayersMove);
        if (!match.NewBoosterTile)
            continue;
        CreateNewBooster(match);
        newBoosters.push_back(match.NewBoosterTile);
    }
    return newBoosters;
}

// Null when the tile has no block or another kind of block; the callers then skip the match.
ColorBooster* ColorBoosterOn(const TileInternal& tile) {
    return dynamic_cast<ColorBooster*>(ViewOf(tile).Block.Get());
}

void PlayBoosterMatches(const std::shared_ptr<ScoreMove>& move, const TileList& newBoosters,
                        const OrderedMap<TileInternal*, int>& boostersToCome) {
    constexpr bool initialMove = true;
    // Ordinary boosters go before the colour boosters, and pairs come last. An earlier hit may
    // have removed a colour booster, so each is looked up on its tile just before it is triggered.
    for (ScoreMatch& match : move->Matches)
        if (match.MatchType == MatchType::Booster)
            TakeHits(*move, match, initialMove);
    // A single colour booster adds 1 and a pair adds 2, but only if it really goes off.
    int& triggered = Match3GameData::Stats->FireFlyTriggered;
    for (ScoreMatch& match : move->Matches)
        if (match.MatchType == MatchType::ColorBooster)
            if (ColorBooster* booster = ColorBoosterOn(*match.MatchedTiles.front())) {
                ++triggered;
                booster->Trigger(move, match, newBoosters, boostersToCome);
            }
    for (ScoreMatch& match : move->Matches)
        if (match.MatchType == MatchType::DoubleColorBooster) {
            ColorBooster *first = ColorBoosterOn(*match.MatchedTiles[0]),
                         *second = ColorBoosterOn(*match.MatchedTiles[1]);
            if (first && second) {
                triggered += 2;
                first->TriggerDouble(*second, match);
            }
        }
}

// Lines that stand on the board belong to nobody's move.
Routine ExecuteMatches(Match3Game& game, std::shared_ptr<ScoreMove> move, MatchLocks locks) {
    // Held until the routine ends, so it covers the waits as well.
    BusyCounter::Guard busy = game.Acting.Take("matches");
    bool isPlayersMove = move->TileFrom;
    // Only a real swap of two tiles has to be waited for; a move on a single tile starts at once.
    if (isPlayersMove && move->TileTo && move->TileFrom != move->TileTo)
        co_await Seconds(SwapWait);

    // A colour booster swapped with a piece that completes a line, too: it hits the line's pieces itself,
    // and their booster comes after that.
    TileList newBoosters;
    OrderedMap<TileInternal*, int> boostersToCome;
    auto isOf = [](MatchType type) {
        return [type](const ScoreMatch& match) { return match.MatchType == type; };
    };
    auto line = std::find_if(move->Matches.begin(), move->Matches.end(), isOf(MatchType::Swap));
    bool hasColorBooster =
        std::any_of(move->Matches.begin(), move->Matches.end(), isOf(MatchType::ColorBooster));
    bool hasLines = line != move->Matches.end();
    // This needs exactly one line and one colour booster; with any further match the lines are
    // played as usual. For a line of 5, radius 2 is noted for its tile, and the line is then taken
    // out of the move. Its tile and radius must be read before that, since erasing makes `line`
    // invalid.
    if (isPlayersMove && hasColorBooster && hasLines && move->Matches.size() == 2) {
        ChooseNewBoosterTile(*move, *line);
        if (line->NewBoosterTile)
            boostersToCome.Set(line->NewBoosterTile, BoosterRadius(*line));
        move->Matches.erase(line);
        // The locks go now instead of after the wait, and without lines the grid isn't updated at
        // the end of this routine.
        locks.clear();
        hasLines = false;
    } else
        newBoosters = PlaySwapMatches(*move, isPlayersMove);

    // The swapped pieces have arrived. A line may have cleared one of them, so the block and its
    // view are looked for again.
    for (TileInternal* tile : {move->TileFrom, move->TileTo})
        if (tile && tile->HasBlock() && tile->GetBlock()->Block)
            static_cast<Block*>(tile->GetBlock()->Block)->OnBlockOnTile(ViewOf(*tile));
    PlayBoosterMatches(move, newBoosters, boostersToCome);
    if (!isPlayersMove)
        AudioManager::Play("board/match");

    co_await Seconds(GameValues::Instance().MatchWaitTime);
    // The tiles must be free before UpdateGrid, or it would still find them held.
    locks.clear();
    if (hasLines)
        game.UpdateGrid();
}

}

// Each line gets one lock over its own tiles and those it affects; other kinds of match get none.
// The affected tiles must therefore be set before this is called.
MatchLocks MatchService::LockMatches(const ScoreMove& move) {
    MatchLocks locks;
    for (const ScoreMatch& match : move.Matches)
        if (match.MatchType == MatchType::Swap) {
            TileList tiles = match.MatchedTiles;
            tiles.insert(tiles.end(), match.AffectedTiles.begin(), match.AffectedTiles.end());
            locks.emplace_back(*move.Level, std::move(tiles));
        }
    return locks;
}

void MatchService::MakeMatches(Match3Game& game, std::shared_ptr<ScoreMove> move, MatchLocks locks) {
    // The hint ends before any of its blocks can be cleared.
    game.Advice->DeactivateActiveHint();
    game.Start(ExecuteMatches(game, std::move(move), std::move(locks)));
}

bool MatchService::PlayStandingMatches(Match3Game& game) {
    std::vector<ScoreMatch> matches = GetAllMatchesInGrid(game.Board());
    if (matches.empty())
        return false;
    // No tiles are given, and by that ExecuteMatches knows that this isn't the player's move: it
    // doesn't wait for a swap, and it plays the match sound itself.
    auto move = std::make_shared<ScoreMove>(nullptr, nullptr, std::move(matches), game.Level->LevelInternal);
    for (ScoreMatch& match : move->Matches)
        SetAffectedFields(*move, match);
    // The pointer is copied, not moved, because LockMatches reads the move in the same argument
    // list.
    game.Start(ExecuteMatches(game, move, LockMatches(*move)));
    return true;
}

void MatchService::RewindComboSound() {
    for (const char* climbing : {"board/match", "board/collect"})
        AudioManager::Rewind(climbing);
}

}
