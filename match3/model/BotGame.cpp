/*
 * Plays a level by the rules alone, for a bot. MakeMove checks a move, carries it out and then
 * lets streams, butterflies and bunnies have their turn, with Settle in between to bring the board
 * to rest. Settle repeats Drop, growth, matching and shuffling until nothing changes. PlayToTheEnd
 * picks moves from a ranking made on a copy of the board and hands them to MakeMove. The level and
 * the count of boosters hit in the current turn are shared by these methods.
 */
#include "match3/model/BotGame.h"

#include "match3/model/AffectedFields.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Creatures.h"
#include "match3/model/GridCopy.h"
#include "match3/model/GridUpdate.h"
#include "match3/model/Growth.h"
#include "match3/model/Hits.h"
#include "match3/model/LevelBuilder.h"
#include "match3/model/MoveExecution.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/MoveRanking.h"
#include "match3/model/Shuffling.h"
#include "match3/model/Spawning.h"
#include "match3/model/Streams.h"

namespace ORVO::Match3 {

BotGame::BotGame(const LevelView& view, SharedRandom& random)
    : level(BuildLevel(view, PlayType::Bot, std::make_shared<LevelAttempt>(random))) {
    ShuffleStartingGridIfNeeded(*level);
}

bool BotGame::MakeMove(Point from, Point to) {
    TileInternal *tileFrom = level->Grid.At(from), *tileTo = level->Grid.At(to);
    // These tests come before anything is changed, so a refused move costs nothing. Equal
    // locations are let through, as that is how a tap is passed.
    if (!tileFrom || !tileTo || (from != to && !AreNeighbouringTiles(*tileFrom, *tileTo)) ||
        MovesLeft() <= 0 || IsWon())
        return false;
    std::optional<ScoreMove> move = GetMatchesMadeByMove(tileFrom, tileTo, *level);
    if (!move)
        return false;
    for (ScoreMatch& match : move->Matches)
        SetAffectedFields(*move, match);
    // Set anew for each turn, because Drop overwrites it after each of its passes.
    level->SpawnableObjectsInTurn = {{BlockType::FallingObject, 1},
                                     {BlockType::Key, 2},
                                     {BlockType::MysteryBag, 2},
                                     {BlockType::Firework, 2}};
    GrowHoneyIfNoneWasRemoved(*move, false);
    GrowIvyIfNoneWasRemoved(*move, false);
    CloseFlyTrapIfWasNotHit(*move, false);

    --level->AmountOfMoves;
    // Reset here and not in Settle, so that the bonus in CollectPoints runs on through the
    // cascades of one turn.
    boostersInMove = 0;
    ExecuteMove(*move, true);
    CollectPoints(move->HitObjects);
    Settle();
    if (!level->Settings->Streams.empty()) {
        MoveStreams(*level);
        Settle();
    }
    MoveButterflies(*level);
    Settle();
    MoveBunnies(*level);
    SpawnColorBoosters(*level);
    return true;
}

// A booster gives ten points per layer, and ten more if it isn't the first of the turn: one with 2
// layers and then one with 1 give 20 + (10 + 10) = 40. Once the level is won, no more points are
// added.
void BotGame::CollectPoints(const std::vector<ScoreHit>& hits) {
    for (const ScoreHit& hit : hits)
        if (hit.HitType == BlockType::Booster && !IsWon())
            level->ColorBoosterPointsCollected += 10 * hit.Layers + (boostersInMove++ ? 10 : 0);
}

// What leaves the board makes room for others at once.
DroppedItems BotGame::Drop() {
    // The lists of the passes are joined as they are, so a block that falls in two passes can be
    // in there twice.
    DroppedItems all;
    do {
        DroppedItems dropped = GetDroppingItems(*level);
        level->SpawnableObjectsInTurn = level->PotentialSpawnableObjectsInTurn;
        all.DroppedBlocks.insert(all.DroppedBlocks.end(), dropped.DroppedBlocks.begin(),
                                 dropped.DroppedBlocks.end());
        all.RaisedBubbles.insert(all.RaisedBubbles.end(), dropped.RaisedBubbles.begin(),
                                 dropped.RaisedBubbles.end());
    } while (RemoveFallingObjectsOnExitTiles(*level) > 0);
    return all;
}

// Drops, matches and shuffles until the board is ready for the next move.
void BotGame::Settle() {
    constexpr int mostCascades = 200; // a level of one colour would match for ever
    for (int cascade = 0; cascade < mostCascades; ++cascade) {
        DroppedItems dropped = Drop();
        // The work is done in the condition; it repeats until nothing more is spawned.
        while (SpawnGrowingTiles(*level))
            ;
        std::vector<ScoreMatch> matches = GetAllMatchesInGrid(*level);
        if (matches.empty()) {
            if (dropped.Count() > 0)
                continue; // a bubble on its way has made room for others
            std::optional<ShuffledTiles> shuffled = ShuffleGridIfNeeded(*level);
            if (!shuffled || shuffled->Empty())
                return;
            continue;
        }
        // Nobody swapped anything here, hence no tiles. The matches have been moved into the move,
        // so from here on they must be taken from there.
        ScoreMove move(nullptr, nullptr, std::move(matches), level);
        for (ScoreMatch& match : move.Matches) {
            SetAffectedFields(move, match);
            // Needs what has just dropped, which is why Settle keeps the result of Drop.
            SetNewBoosterTile(match, dropped);
        }
        TakeHits(move, false);
        AssignNewBoostersToTile(*level, move.Matches);
        CollectPoints(move.HitObjects);
    }
}

bool BotGame::PlayToTheEnd(const std::atomic<bool>& stop, int bestMoves, SharedRandom* player) {
    constexpr int mostMoves = 200; // a level can give more moves than it takes
    for (int made = 0; made < mostMoves && !IsWon() && MovesLeft() > 0 && !stop; ++made) {
        std::vector<ScoreMove> moves = GetPossibleMovesAndCalculateScore(*GetGridCopy(*level), stop);
        if (moves.empty())
            break;
        SharedRandom& random = player ? *player : level->Attempt->Random;
        // At 100, or with a single move, nothing is drawn and the random sequence stays as it was.
        // With bestMoves at 70, a draw of 69 takes the first move and a draw of 70 one of the
        // others, from index 1 on.
        bool best = bestMoves >= 100 || moves.size() == 1 || random.Draw(0, 100) < bestMoves;
        const ScoreMove& move = moves[best ? 0 : random.Draw(1, int(moves.size()))];
        if (!MakeMove(move.TileFrom->Location, move.TileTo->Location))
            break;
    }
    return IsWon();
}

}
