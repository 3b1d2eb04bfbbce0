#pragma once

#include "match3/model/ScoreMove.h"

namespace ORVO::Match3 {

// What a hit comes from. It is handed on to everything that the hit sets off.
struct HitCause {
    LevelInternal& Level;
    std::vector<ScoreHit>& HitObjects; // gets a note of everything that is hit
    TileList& FireworksTriggered;      // already set off
    ScoreMove* Move = nullptr;         // none for tools, rockets, shock waves ...
    ScoreMatch* Match = nullptr;
    TileInternal* NewBoosterTile = nullptr;
    std::optional<BlockColor> MatchColor = {}; // for what lies next to a match
    bool InitialMove = false;                  // a first hit of the player's move
    bool DelayedDestroy = true;                // with the full animation
    bool LawnMowerHit = false;
    bool DestroyStone = false;
};

// One hit takes a layer off whatever lies on top: a grower, boom box, blocker, ice, the block itself.
// What is destroyed counts for its goal, may set off other things, and opens the ground below.
void TakeHit(TileInternal& tile, const HitCause& cause);
void TakeHit(TileInternal& tile, LevelInternal& level);

// The matches of a move, or one of them: first their own tiles, then what lies around. The notes are
// kept in the move.
void TakeHits(ScoreMove& move, bool initialMove);
void TakeHits(ScoreMove& move, ScoreMatch& match, bool initialMove);
// Matches that come about later in a tried move: the tiles of all of them first.
void TakeCascadeHits(ScoreMove& move, std::vector<ScoreMatch>& matches);

// The parts of a hit that effects of the game use by themselves.
void TakeHitLock(TileInternal& tile, BlockerInternal* lock, const HitCause& cause);
void TakeHitBubble(TileInternal& tile, const HitCause& cause);
void TakeHitGrassOrIvy(TileInternal& tile, const HitCause& cause); // ropes, then ivy, stone or grass
void LawnMowerDestroyCompletely(TileInternal& tile, const HitCause& cause);

// Mowers, mushrooms and hoses end in ways of their own. The ice that still lies on them counts as broken.
void RemoveWithIce(TileInternal& tile, LevelInternal& level);

TileList GetAllMushroomsInGrid(Grid& grid);

}
