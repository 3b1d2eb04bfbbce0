/*
 * Chooses the move to point out and switches its animation on or off. GetHintMatch ranks moves by
 * Worth, while both effect methods go through Wiggle, so switching off reaches the same blocks
 * only if it is given the same hint.
 */
#include "match3/scene/tutorials/HintService.h"

#include "match3/scene/blocks/Block.h"
#include "match3/scene/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/EngineRandom.h"

#include <tuple>

namespace ORVO::Match3 {

namespace {

// TileTo is asked first, so its booster counts when both tiles hold one.
int BoosterSize(const ScoreMove& move) {
    for (const TileInternal* tile : {move.TileTo, move.TileFrom})
        if (tile && tile->HasBlock() && tile->GetBlock()->IsBooster())
            return tile->GetBlock()->Layers;
    return 0;
}

// The larger, the better.
std::tuple<int, int> Worth(const ScoreMove& move) {
    // The first number ranks the kind and the second breaks ties within it: a line of five {2, 5}
    // beats one of four {2, 4}, and both beat a colour booster {1, 0}.
    const ScoreMatch& match = move.GetHintMatch();
    switch (match.MatchType) {
    case MatchType::DoubleColorBooster: return {3, 0};
    case MatchType::Swap: return {2, int(match.MatchedTiles.size())};
    case MatchType::ColorBooster: return {1, 0};
    case MatchType::Booster: return {0, BoosterSize(move)};
    }
    return {};
}

void Wiggle(const ScoreMove& hint, bool on) {
    auto show = [on](VisualBlock* block) { static_cast<Block*>(block)->Animator->SetBool("Hint", on); };
    auto lean = [on](const TileInternal* tile, const TileInternal* to) {
        // A tile without a view or a block is skipped.
        Block* block = tile && tile->Tile ? ViewOf(*tile).Block.Get() : nullptr;
        if (!block)
            return;
        if (on)
            block->PlayHint(to ? &ViewOf(*to) : nullptr);
        else
            block->StopHint();
    };
    if (hint.GetHintMatch().MatchType == MatchType::DoubleColorBooster) {
        lean(hint.TileTo, hint.TileFrom);
        lean(hint.TileFrom, hint.TileTo);
        return;
    }
    for (VisualBlock* block : hint.GetHintBlocks())
        show(block);
    const TileInternal* tile = hint.GetHintTile();
    // Leans towards the other tile of the swap.
    lean(tile, tile == hint.TileTo ? hint.TileFrom : hint.TileTo);
}

}

// The result points into the given vector, which must outlive it unchanged.
const ScoreMove* HintService::GetHintMatch(const std::vector<ScoreMove>& moves) {
    std::vector<const ScoreMove*> best;
    for (const ScoreMove& move : moves) {
        if (!best.empty() && Worth(move) < Worth(*best.front()))
            continue;
        // The list holds only equals: lines of 3, 5, 4 and 5 leave the two fives.
        if (!best.empty() && Worth(move) > Worth(*best.front()))
            best.clear();
        best.push_back(&move);
    }
    if (best.empty())
        return nullptr;
    // Equal lines take turns; of all others the first one stays.
    bool isLine = best.front()->GetHintMatch().MatchType == MatchType::Swap;
    return isLine ? EngineRandom::Pick(best) : best.front();
}

void HintService::ActiveHintEffect(const ScoreMove& hint) { Wiggle(hint, true); }
void HintService::DeactivateHintEffect(const ScoreMove& hint) { Wiggle(hint, false); }

}
