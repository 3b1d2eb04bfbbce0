/*
 * Picks the move to point out and makes its blocks wiggle. GetHintMatch ranks the moves by Worth,
 * ActiveHintEffect starts the animation and returns the blocks it touched, and that list must go
 * to DeactivateHintEffect to end it.
 */
#include "match3/scene/play/moves/HintService.h"

#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/EngineRandom.h"

#include <tuple>

namespace ORVO::Match3 {

namespace {

int BoosterSize(const ScoreMove& move) {
    // The target tile is asked first, so when both hold a booster, the target's layers count.
    for (const TileInternal* tile : {move.TileTo, move.TileFrom})
        if (tile && tile->HasBlock() && tile->GetBlock()->IsBooster())
            return tile->GetBlock()->Layers;
    return 0;
}

// The larger, the better.
std::tuple<int, int> Worth(const ScoreMove& move) {
    // The kind is compared before the size. A line of 5 is {2, 5} and beats a line of 4 with {2,
    // 4}, and both beat a colour booster with {1, 0}, however large an ordinary booster with {0,
    // n} may be.
    const ScoreMatch& match = move.GetHintMatch();
    switch (match.MatchType) {
    case MatchType::DoubleColorBooster: return {3, 0};
    case MatchType::Swap: return {2, int(match.MatchedTiles.size())};
    case MatchType::ColorBooster: return {1, 0};
    case MatchType::Booster: return {0, BoosterSize(move)};
    }
    return {};
}

}

const ScoreMove* HintService::GetHintMatch(const std::vector<ScoreMove>& moves) {
    std::vector<const ScoreMove*> best;
    for (const ScoreMove& move : moves) {
        // All in `best` are worth the same, so the first stands for them. With {2, 3}, {2, 4}, {2,
        // 4} the second clears the list and the third joins it, which leaves two.
        if (!best.empty() && Worth(move) < Worth(*best.front()))
            continue;
        if (!best.empty() && Worth(move) > Worth(*best.front()))
            best.clear();
        // The result points into the caller's vector and is good only as long as that is
        // unchanged.
        best.push_back(&move);
    }
    if (best.empty())
        return nullptr;
    // Equal lines take turns; of all others the first one stays.
    bool isLine = best.front()->GetHintMatch().MatchType == MatchType::Swap;
    return isLine ? EngineRandom::Pick(best) : best.front();
}

HintedBlocks HintService::ActiveHintEffect(const ScoreMove& hint) {
    HintedBlocks blocks;
    // A tile without a view or a block is passed over.
    auto lean = [&](const TileInternal* tile, const TileInternal* to) {
        Block* block = tile && tile->Tile ? ViewOf(*tile).Block.Get() : nullptr;
        if (!block)
            return;
        blocks.push_back(block);
        block->Animator->SetBool("Hint", true);
        block->PlayHint(to ? &ViewOf(*to) : nullptr);
    };
    if (hint.GetHintMatch().MatchType == MatchType::DoubleColorBooster) {
        lean(hint.TileTo, hint.TileFrom);
        lean(hint.TileFrom, hint.TileTo);
        return blocks;
    }
    for (VisualBlock* view : hint.GetHintBlocks()) {
        Block* block = static_cast<Block*>(view);
        blocks.push_back(block);
        block->Animator->SetBool("Hint", true);
    }
    const TileInternal* tile = hint.GetHintTile();
    // The hinted piece leans towards the other tile of the move, or nowhere if there is none.
    lean(tile, tile == hint.TileTo ? hint.TileFrom : hint.TileTo);
    return blocks;
}

void HintService::DeactivateHintEffect(const HintedBlocks& blocks) {
    // Blocks may have been cleared while the hint was running, so each reference is tested.
    for (const Ref<Block>& block : blocks)
        if (block) {
            block->Animator->SetBool("Hint", false);
            block->StopHint();
        }
}

}
