/*
 * Picks a colour by narrowing down the weights of the level. A chance draw may first hand out a
 * colour that completes a match. Otherwise colours that would complete a line are dropped, and the
 * rest are drawn with weights corrected for the board and for open goals. With `noMatches` both
 * the gift and the corrections are skipped, and the plain weights decide.
 */
#include "match3/model/RefillColors.h"

#include "base/Choice.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/model/MoveFinding.h"

#include <algorithm>
#include <array>

namespace ORVO::Match3 {

namespace {

using ColorWeights = OrderedMap<BlockColor, int>;

// The colours that may come, by their whole weights.
ColorWeights GetUsableColors(const LevelInternal& level, bool noChestnuts) {
    // Weights are cut to whole numbers, so anything below 1 drops out.
    ColorWeights colors;
    for (const auto& [color, weight] : level.Settings->Probabilities)
        if (int(weight) >= 1 && !(noChestnuts && color == BlockColor::Brown))
            colors.Set(color, int(weight));
    return colors;
}

// Those that would not complete a line; all of them when there are no others.
ColorWeights GetChoices(const LevelInternal& level, const TileInternal& tile, bool noChestnuts) {
    ColorWeights usable = GetUsableColors(level, noChestnuts);
    NeighbourColors near = GetNeighbours(level.Grid, tile);
    // The new block can be the end or the middle of three, upright or level. With red on its left
    // and on its right, red would close the gap and is ruled out.
    auto wouldMatch = [&](BlockColor color) {
        return (near.Top == color && (near.TopTwo == color || near.Bottom == color)) ||
               (near.Bottom == color && near.BottomTwo == color) ||
               (near.Left == color && (near.LeftTwo == color || near.Right == color)) ||
               (near.Right == color && near.RightTwo == color);
    };
    ColorWeights choices;
    for (const auto& [color, weight] : usable)
        if (!wouldMatch(color))
            choices.Set(color, weight);
    // Empty only when no weight was usable in the first place; GetRandomBlockColor then turns to
    // GetAnyColor.
    return choices.Empty() ? usable : choices;
}

std::optional<BlockColor> GetAutoMatchBlockColor(LevelInternal& level, const TileInternal& tile,
                                                 bool noChestnuts) {
    // The draw gives 0 to 99, so a chance of 30 passes for 0 to 29, a chance of 0 never and one of
    // 100 always.
    if (level.AutoMatchChance <= level.Attempt->Random.Draw(0, 100))
        return {};
    OrderedMap<int, BlockColor> colorBySize;
    for (const auto& [color, weight] : GetUsableColors(level, noChestnuts)) {
        // The first colour found for a size keeps it; a later one of the same size is ignored.
        int size = GetMatchSizeForNewColorBlock(level, tile, color);
        if (size > 0 && !colorBySize.Contains(size))
            colorBySize.Set(size, color);
    }
    // Enough is enough: no gift of a booster that the board has plenty of.
    constexpr std::array<int, 4> most = {2, 3, 2, 1};
    // A match of size 3 stands for radius 1, size 6 for radius 4. Size 5, for example, is struck
    // off once the board has two boosters of radius 3.
    for (int radius = 1; radius <= 4; ++radius)
        if (colorBySize.Contains(radius + 2) && GetAmountOfBoosters(level.Grid, radius) >= most[radius - 1])
            colorBySize.Remove(radius + 2);
    if (colorBySize.Empty())
        return {};
    ++level.Attempt->AutoMatches;
    // Each size occurs once, so the largest match decides and its colour is taken.
    return std::max_element(colorBySize.begin(), colorBySize.end())->second;
}

BlockColor GetBestFillingBlockColor(const LevelInternal& level, const ColorWeights& choices) {
    std::array<std::int64_t, 7> onBoard{};
    std::int64_t blocks = 0;
    for (const TileInternal& tile : level.Grid) {
        if (!tile.HasBlock())
            continue;
        const BlockInternal& block = *tile.GetBlock();
        if ((block.IsColorBlock() && block.Color) || block.IsChestnut()) {
            // Chestnuts are counted as Brown, in line with the weights.
            ++onBoard[int(block.IsChestnut() ? BlockColor::Brown : *block.Color)];
            ++blocks;
        }
    }
    std::int64_t total = 0;
    for (const auto& [color, weight] : choices)
        total += weight;

    ColorWeights adjusted;
    for (const auto& [color, weight] : choices) {
        int adjustment = 0;
        // Compares the weight with the share on the board. With weight 20 of 100 and 10 of 40
        // blocks, the share is 25 and the weight falls by 5. A colour missing from the board is
        // left alone, which also avoids dividing by zero blocks.
        if (std::int64_t count = onBoard[int(color)])
            adjustment = int(weight - total * count / blocks);
        const Goal* goal = GetGoalByGoalType(level, GetGoalType(color));
        if (goal && !goal->IsMet()) {
            double movesLeft = 0;
            if (int start = level.Settings->AmountOfMovesStart)
                movesLeft = 100.0 * level.AmountOfMoves / start;
            // Share of the goal still open minus share of moves left, in per cent. With 10 of 40
            // collected and half the moves left, 75 - 50 = 25 is cut to 20, which adds 20 * 2.5 =
            // 50 per cent of the weight. Goals that are ahead lose weight in the same way, unless
            // ColorsOnlyHelp is set.
            double behind = std::clamp(100 - 100.0 * goal->Collected / goal->Needed - movesLeft, -20.0, 20.0);
            if (behind > 0 || !level.Attempt->ColorsOnlyHelp)
                adjustment += int(weight / 100.0 * (behind * 2.5));
        }
        if (weight + adjustment >= 1)
            adjusted.Set(color, weight + adjustment);
    }
    // Should the corrections push out every colour, the uncorrected weights are used.
    return DrawWeighted(level.Attempt->Random, adjusted.Empty() ? choices : adjusted);
}

// For levels without a single usable weight.
BlockColor GetAnyColor(const LevelInternal& level) {
    for (const auto& [color, weight] : level.Settings->Probabilities)
        if (color != BlockColor::Brown)
            return color;
    return BlockColor::Purple;
}

}

BlockColor GetRandomBlockColor(LevelInternal& level, const TileInternal& tile, bool noMatches,
                               bool noChestnuts) {
    // Must run before GetChoices, which throws out the very colours that complete a line.
    if (!noMatches)
        if (std::optional<BlockColor> color = GetAutoMatchBlockColor(level, tile, noChestnuts))
            return *color;
    ColorWeights choices = GetChoices(level, tile, noChestnuts);
    if (choices.Empty())
        return GetAnyColor(level);
    return noMatches ? DrawWeighted(level.Attempt->Random, choices)
                     : GetBestFillingBlockColor(level, choices);
}

}
