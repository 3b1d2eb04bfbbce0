/*
 * Turns a board in play back into a LevelView made of settings and words. One Writer serves one
 * call: it copies the settings, then adds a layout entry for each cell, and last appends words for
 * objects that can cover several cells. That order matters, because the last step finds a cell by
 * its position in the layout which the second step has filled. The words for blocks and blockers
 * come from two free functions that don't see the level, so the numbers of mowers and locks are
 * passed in.
 */
#include "match3/model/LevelWriter.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

const char* NameOf(Point direction) {
    return direction == Direction::Right    ? "Right"
           : direction == Direction::Bottom ? "Bottom"
           : direction == Direction::Left   ? "Left"
                                            : "Top";
}

// The order of the tests decides which single word a tile gets. The pair of falling and special
// has to come before either alone, or such a tile would be written as "Falling_Entry". Null means
// that no entry word is due; butterfly entries are written apart from these and can join any of
// them.
const char* EntryWord(const TileInternal& tile) {
    return tile.FallingObjectEntry && tile.SpecialEntry ? "Entry"
           : tile.FallingObjectEntry                    ? "Falling_Entry"
           : tile.ChestnutEntry                         ? "Chestnut_Entry"
           : tile.SpecialEntry                          ? "Special_Entry"
           : tile.SpecialOnlyEntry                      ? "Special_Only_Entry"
           : tile.Entry                                 ? "Entry"
                                                        : nullptr;
}

class Writer : CellWriter {
public:
    explicit Writer(const LevelInternal& level) : level(level), settings(*level.Settings) {}

    LevelView Write() {
        WriteSettings();
        // The rows run inside the columns, so the cell (x, y) ends up at position x * Height + y
        // of the layout. AddAt counts on this: with a height of 9, the cell (2, 3) is entry 21.
        for (int x = 0; x < level.Grid.Width(); ++x)
            for (int y = 0; y < level.Grid.Height(); ++y) {
                // The pointer leads into the entry just added. Adding the next entry may move the
                // whole vector, so it has to be set anew for each cell and must not be used after
                // the loop.
                words = &view.Layout.emplace_back(TileLayout{{x, y}, {}}).Layouts;
                if (const TileInternal* tile = level.Grid.At(x, y))
                    WriteTile(*tile);
                else
                    words->push_back("None");
            }
        WriteObjects();
        // The view is moved out, so a Writer can write only once.
        return std::move(view);
    }

private:
    void WriteSettings() {
        view.Id = settings.Id;
        view.LevelDimensions = settings.LevelDimensions;
        // While a game runs, its own count of moves left is the one that holds; the level's number
        // serves only without a game.
        view.AmountOfMoves = level.Game ? level.Game->MovesLeft() : level.AmountOfMoves;
        view.RandomSeed = settings.RandomSeed;
        view.ColorBoosterCollected = level.ColorBoosterPointsCollected;
        view.Spicy = settings.Spicy;
        for (const Goal& goal : level.Goals)
            view.Goals.push_back({goal.GoalType, goal.Needed, goal.Collected});
        view.MaxConcurrentFallingItems = settings.MaxConcurrentFallingItems;
        view.MaxConcurrentButterflies = settings.MaxConcurrentButterflies;
        view.MaxConcurrentFireworks = settings.MaxConcurrentFireworks;
        view.MaxConcurrentMysteryBags = settings.MaxConcurrentMysteryBags;
        view.MaxConcurrentKeys = settings.MaxConcurrentKeys;
        for (const std::vector<Point>& stream : settings.Streams)
            view.Streams.push_back({stream});
        for (const auto& [entry, exit] : settings.WormHolesByEntry)
            view.WormHoles.push_back({entry, exit});
        // Reads the AmountOfMoves set above. Completed goals are tested first, so a level won with
        // its last move gets 1 and not 2.
        view.GameState = level.Attempt->AllGoalsCompleted ? 1 : view.AmountOfMoves == 0 ? 2 : 0;
        view.Version = settings.Version;
        view.MysteryBagSettings = settings.MysteryBagSettings;
        view.BoomBoxColors = settings.BoomBoxColors;
        view.ChestnutLayers = settings.ChestnutLayers;
        for (const auto& [color, weight] : settings.Probabilities)
            view.Probabilities.push_back({color, int(weight)});
        view.ColorBoosterNeeded = settings.ColorBoosterNeeded;
        view.AutoMatchChance = level.AutoMatchChance;
        for (const auto& [layers, weight] : settings.ChestnutProbabilities)
            view.ChestnutProbabilities.push_back({layers, weight});
        if (level.Tutorial)
            WriteTutorial(*level.Tutorial);
    }

    void WriteTutorial(const Match3Tutorial& tutorial) {
        for (const Match3TutorialStep& step : tutorial.Steps) {
            Match3TutorialStepView to{step.Name, step.TextKey, step.Location};
            // A step may list tiles that are null; they are passed over, and only the locations of
            // the others are kept.
            for (const TileInternal* tile : step.Tiles)
                if (tile)
                    to.Tiles.push_back(tile->Location);
            if (step.Match && step.Match->From && step.Match->To)
                to.Match = {true, step.Match->From->Location, step.Match->To->Location};
            // The view's tutorial comes into being with its first step, so a tutorial without
            // steps is written as none at all.
            if (!view.Tutorial)
                view.Tutorial.emplace();
            view.Tutorial->Steps.push_back(std::move(to));
        }
    }

    void WriteTile(const TileInternal& tile) {
        if (const char* entry = EntryWord(tile))
            Add(entry);
        if (tile.ButterflyEntry)
            Add("Butterfly_Entry");
        if (tile.Exit)
            Add("Exit");
        AddEdgesAndGround(tile);
        if (tile.HasIvy())
            Add(tile.GetIvy() ? "Ivy_2" : "Ivy_1");
        if (tile.HasBubble())
            Add("Bubble");
        if (tile.IsWaterTile())
            Add("Water");
        if (tile.LilyPad)
            Add("Lily_Pad");
        if (tile.IsGrowingTile())
            Add("Growing_" + ToText(tile.CurrentStage));
        if (tile.IsTunnelTile())
            Add(tile.OverWater ? "Tunnel_Water" : "Tunnel");
        if (const BlockInternal* block = tile.GetBlock()) {
            // For a block that isn't a mower the search ends at the size of the list. That number
            // does no harm, since WriteBlock uses it for lawn mowers only.
            auto mower = std::find(level.LawnMowers.begin(), level.LawnMowers.end(), block);
            // WriteBlock may answer with an empty word, which Add drops. The ice is written all
            // the same, so a cell can have an ice word without a block word.
            Add(WriteBlock(*block, int(mower - level.LawnMowers.begin())));
            AddLayers("Ice_", block->Ice);
        }
        for (const BlockerInternal* blocker : tile.GetBlockers())
            Add(WriteBlocker(*blocker, blocker->BlockerType == BlockerType::Lock ? NumberOfLock(tile) : 0));
        const std::vector<Point>& without = settings.NonStartBoosterTiles;
        if (Contains(without, tile.Location))
            Add("Non_Start_Booster");
    }

    // Each number once, or the level could not be read again.
    int NumberOfLock(const TileInternal& tile) {
        // A cell listed twice gets both its numbers, one per call: with Locks holding A, A, B, the
        // two locks on A become 0 and 1.
        for (int i = 0; i < int(level.Locks.size()); ++i)
            if (level.Locks[i] == tile.Location && !Contains(writtenLocks, i)) {
                writtenLocks.push_back(i);
                return i;
            }
        // A lock that the list doesn't have, or has too few times, is numbered on from its end:
        // after three listed locks come 3, 4 and so on.
        return int(level.Locks.size()) + furtherLocks++;
    }

    void AddAt(Point location, const std::string& word) {
        view.Layout[location.X * level.Grid.Height() + location.Y].Layouts.push_back(word);
    }

    void WriteObjects() {
        for (int i = 0; i < int(level.HiddenObjects.size()); ++i)
            for (const TileInternal* tile : level.HiddenObjects[i])
                AddAt(tile->Location, "Hidden_Object_" + ToText(i));

        std::vector<const BoomBoxInternal*> boxes;
        for (const TileInternal& tile : level.Grid) {
            // Tiles of one box share the same pointer, so the box is written when its first tile
            // is met and skipped at the others. Its number is how many boxes were met before.
            if (tile.BoomBox && !Contains(boxes, tile.BoomBox)) {
                std::string word = "Boom_Box_" + ToText(int(boxes.size()));
                // One digit for each of the level's box colours, in their order, 1 while the box
                // still has that colour. With three colours of which only the second is left, the
                // first box becomes "Boom_Box_0_0_1_0".
                for (BlockColor color : settings.BoomBoxColors) {
                    const std::vector<BlockColor>& left = tile.BoomBox->Colors;
                    word += Contains(left, color) ? "_1" : "_0";
                }
                for (Point location : tile.BoomBox->Tiles)
                    AddAt(location, word);
                boxes.push_back(tile.BoomBox);
            }
            // Only the base piece writes the hose, with the locations of all pieces in their
            // stored order.
            if (const BlockInternal* block = tile.GetBlock();
                block && block->GardenHosePieces && block->GardenHosePieces->IsBasePiece(block)) {
                Stream& hose = view.GardenHoses.emplace_back();
                for (const GardenHosePieceInternal& piece : block->GardenHosePieces->Pieces)
                    hose.Locations.push_back(piece.Location);
            }
        }

        for (int i = 0; i < int(level.TableCloths.size()); ++i) {
            const TableClothInternal& cloth = *level.TableCloths[i];
            for (Point location : cloth.Tiles)
                AddAt(location, Format("TableCloth_{0}_{1}_{2}", i, int(cloth.Color), cloth.Needed));
        }
    }

    const LevelInternal& level;
    const LevelSettings& settings;
    LevelView view;
    // Positions in level.Locks that have been given out already.
    std::vector<int> writtenLocks;
    int furtherLocks = 0;
};

}

std::string WriteBlock(const BlockInternal& block, int lawnMowerNumber) {
    const BlockKind& kind = KindOf(block.BlockType);
    std::string color = block.Color ? std::string(Match3::NameOf(*block.Color)) : "", word(kind.Word);
    // Colour blocks and lawn mowers are dealt with before the switch, because their words don't
    // follow the form of their kind. A brown colour block has no word.
    if (block.IsColorBlock())
        return block.Color == BlockColor::Brown ? "" : color;
    if (block.IsLawnMower())
        return Format("{0}_{1}_{2}_{3}_{4}_{5}", word, color, lawnMowerNumber, block.Needed, block.Collected,
                      NameOf(block.Direction));
    switch (kind.Form) {
    case WordForm::Plain: return word;
    case WordForm::Numbered: return Format("{0}_{1}", word, block.Layers);
    case WordForm::Colored: return Format("{0}_{1}", word, color);
    case WordForm::Apart: break;
    }
    return "";
}

// The parts come in a fixed order: word, colour for a colour box, layers, and for a lock its
// number last. A lock with 2 layers and number 3 thus ends in "_2_3".
std::string WriteBlocker(const BlockerInternal& blocker, int lockNumber) {
    std::string word(KindOf(blocker.BlockerType).Word);
    if (blocker.BlockerType == BlockerType::ColorBox)
        word += "_" + std::string(Match3::NameOf(blocker.Color));
    word += "_" + ToText(blocker.Layers);
    return blocker.BlockerType == BlockerType::Lock ? Format("{0}_{1}", word, lockNumber) : word;
}

LevelView WriteLevel(const LevelInternal& level) { return Writer(level).Write(); }

}
