/*
 * Turns each stream of the level by one tile, as a ring. The contents of all its tiles are noted
 * first and then written to the next tile, so no step depends on what an earlier one has
 * overwritten. Lily pads and lock positions follow after the other contents, and views are told
 * along the way where both tiles have one.
 */
#include "match3/model/Streams.h"

#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// What was on a tile before anything moved.
struct StreamMove {
    TileInternal *From, *To;
    BlockInternal* Block;
    BubbleInternal* Bubble;
    // A copy, because the tile's own list changes while these are carried over.
    std::vector<BlockerInternal*> Blockers;
    bool LilyPad;
    VisualLilyPad* LilyPadView;

    StreamMove(TileInternal* from, TileInternal* to)
        : From(from), To(to), Block(from->GetBlock()), Bubble(from->GetBubble()), LilyPad(from->LilyPad),
          LilyPadView(from->Tile ? from->Tile->GetLilyPad() : nullptr) {
        for (BlockerInternal* blocker : from->GetBlockers())
            Blockers.push_back(blocker);
    }

    template<class View> void Show(View* view) const {
        if (view && From->Tile && To->Tile)
            view->StreamTo(*From->Tile, *To->Tile);
    }
};

void MoveStream(const std::vector<Point>& stream, LevelInternal& level, DroppedItems& moved) {
    std::vector<StreamMove> moves;
    // The remainder closes the ring: with 3 tiles the moves are 0 to 1, 1 to 2 and 2 to 0.
    for (std::size_t i = 0; i < stream.size(); ++i)
        moves.emplace_back(level.Grid.At(stream[i]), level.Grid.At(stream[(i + 1) % stream.size()]));

    // A tile may have got its new contents before it gives away the old.
    for (const StreamMove& move : moves) {
        if (move.Block) {
            // After the move from 0 to 1, tile 1 holds the block of tile 0. Clearing it without
            // this test when its own turn comes would lose that block.
            if (move.From->GetBlock() == move.Block)
                move.From->RemoveBlock();
            move.To->SetBlock(move.Block);
            moved.DroppedBlocks.push_back(move.Block);
            move.Show(move.Block->Block);
        }
        if (move.Bubble) {
            if (move.From->GetBubble() == move.Bubble)
                move.From->RemoveBubble();
            move.To->SetBubble(move.Bubble);
            move.Show(move.Bubble->Bubble);
        }
        move.From->LilyPad = false;
        move.Show(move.LilyPadView);
        for (BlockerInternal* blocker : move.Blockers) {
            move.From->RemoveBlocker(blocker);
            move.To->AddBlocker(blocker);
            move.Show(blocker->Blocker);
        }
    }
    // In a loop of its own: set above, a pad that has just reached tile 1 would be wiped out when
    // tile 1 gives away its old one.
    for (const StreamMove& move : moves)
        move.To->LilyPad = move.LilyPad;
    for (Point& lock : level.Locks) { // keys look for theirs here
        auto drifted = std::find_if(moves.begin(), moves.end(),
                                    [&](const StreamMove& move) { return move.From->Location == lock; });
        if (drifted != moves.end())
            lock = drifted->To->Location;
    }
}

}

DroppedItems MoveStreams(LevelInternal& level) {
    DroppedItems moved;
    for (const std::vector<Point>& stream : level.Settings->Streams)
        MoveStream(stream, level, moved);
    return moved;
}

}
