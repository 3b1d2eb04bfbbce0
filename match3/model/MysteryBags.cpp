/*
 * Turns an opened bag into a piece on its tile, drawn by the chances that the level gives.
 * SpawnNewBlock clears the tile, picks a type and hands it to a short-lived Opening, which sends
 * it to one of a few setters for blocks, ice, ivy or blockers. A setter changes the model first
 * and then the view, if there is a Game and a visual tile, so the same code also fills a board
 * without visuals. Goals go up only where a piece is really placed, not where a setter falls back
 * to a plain colour block.
 */
#include "match3/model/MysteryBags.h"

#include "base/Choice.h"
#include "match3/model/Goals.h"
#include "match3/model/RefillColors.h"
#include "match3/model/Visuals.h"

namespace ORVO::Match3 {

namespace {

// The range test needs the single colours to stand together in the enum, from Purple to Green. The
// colour itself is found by name, so the two enums need not share their numbers.
std::optional<BlockColor> GetFixedColor(MysteryBagType type) {
    if (type < MysteryBagType::Purple || type > MysteryBagType::Green)
        return {};
    return ColorNamed(NameOf(type));
}

// Every setting counts for itself, also when a level lists a type twice.
MysteryBagType GetRandomMysteryBagType(LevelInternal& level,
                                       const std::vector<const MysteryBagSetting*>& settings) {
    // Keyed by the setting, not by its type: two Box settings with chances 10 and 20 stay two
    // entries, where a map by type would keep just one of them. The list must not be empty.
    OrderedMap<const MysteryBagSetting*, int> chances;
    for (const MysteryBagSetting* setting : settings)
        chances.Set(setting, setting->Chance);
    return DrawWeighted(level.Attempt->Random, chances)->Type;
}

// Levels that put single colours into their bags mean them for everything that comes out coloured.
BlockColor GetOutcomeColor(LevelInternal& level, const TileInternal& tile) {
    // Draws among the single-colour settings by their own chances, leaving the other settings of
    // the level out of it.
    std::vector<const MysteryBagSetting*> colors;
    for (const MysteryBagSetting& setting : level.Settings->MysteryBagSettings)
        if (GetFixedColor(setting.Type))
            colors.push_back(&setting);
    // Chestnuts are ruled out here, because Brown would stand for a chestnut and the callers need
    // a real colour.
    if (colors.empty())
        return GetRandomBlockColor(level, tile, false, true);
    return *GetFixedColor(GetRandomMysteryBagType(level, colors));
}

// Serves one bag on one tile. It keeps references only, so it must not outlive the level or the
// tile, and it expects the old block to be gone already.
class Opening {
public:
    Opening(LevelInternal& level, TileInternal& tile) : level(level), tile(tile) {}

    void Place(MysteryBagType type) {
        switch (type) {
        case MysteryBagType::ColorBlock: return SetColorBlock(Color());
        case MysteryBagType::Box:
        case MysteryBagType::DoubleBox:
        case MysteryBagType::TripleBox:
            // The members of a family must follow each other in the enum, since layers are counted
            // from the first: TripleBox lies two after Box, so it gets 2 + 1 = 3.
            return SetBlocker(BlockerType::Box, LayersFrom(MysteryBagType::Box, type));
        case MysteryBagType::Chain:
        case MysteryBagType::DoubleChain:
            return SetBlocker(BlockerType::Chain, LayersFrom(MysteryBagType::Chain, type));
        case MysteryBagType::Ice:
        case MysteryBagType::DoubleIce: return SetIce(LayersFrom(MysteryBagType::Ice, type));
        case MysteryBagType::Chestnut:
            // The layers of a chestnut come from the level, not from the type of the bag.
            return SetBlock({BlockType::Chestnut, false, 0, level.GetChestnutLayers()});
        case MysteryBagType::Booster_1:
        case MysteryBagType::Booster_2:
        case MysteryBagType::Booster_3:
        case MysteryBagType::Booster_4:
            return SetBlock({BlockType::Booster, false, 0, LayersFrom(MysteryBagType::Booster_1, type)});
        case MysteryBagType::Color_Booster: return SetBlock({BlockType::ColorBooster, false, 0});
        case MysteryBagType::Firework: return SetBlock({BlockType::Firework, true, 0, Color()});
        case MysteryBagType::Jam: return SetBlocker(BlockerType::Honey, 1);
        case MysteryBagType::ColorBox:
        case MysteryBagType::DoubleColorBox:
        case MysteryBagType::TripleColorBox:
            return SetBlocker(BlockerType::ColorBox, LayersFrom(MysteryBagType::ColorBox, type),
                              GoalType::ColorBox);
        case MysteryBagType::Dirt:
        case MysteryBagType::DoubleDirt:
        case MysteryBagType::TripleDirt:
            return SetBlock({BlockType::Dirt, false, 0, LayersFrom(MysteryBagType::Dirt, type)});
        case MysteryBagType::Move_Bonus_1:
        case MysteryBagType::Move_Bonus_2:
        case MysteryBagType::Move_Bonus_3:
        case MysteryBagType::Move_Bonus_4:
        case MysteryBagType::Move_Bonus_5:
            return SetBlock({BlockType::MoveBonus, false, 0, LayersFrom(MysteryBagType::Move_Bonus_1, type)});
        case MysteryBagType::Frogs: return SetBlock({BlockType::Butterfly, true, 0, Color()});
        case MysteryBagType::Ivy:
        case MysteryBagType::IvyLocked: return SetIvy(type == MysteryBagType::IvyLocked);
        // A cracked rock is the same blocker with one layer less, and so is an open fly trap.
        case MysteryBagType::Rock: return SetBlocker(BlockerType::Rock, 2);
        case MysteryBagType::RockCracked: return SetBlocker(BlockerType::Rock, 1);
        case MysteryBagType::Purple:
        case MysteryBagType::Blue:
        case MysteryBagType::White:
        case MysteryBagType::Orange:
        case MysteryBagType::Red:
        case MysteryBagType::Green: return SetColorBlock(*GetFixedColor(type));
        case MysteryBagType::JamJar: return SetBlock({BlockType::HoneyJar, false, 0});
        case MysteryBagType::FlyTrap: return SetBlocker(BlockerType::FlyTrap, 2, GoalType::FlyTrap);
        case MysteryBagType::FlyTrapOpen: return SetBlocker(BlockerType::FlyTrap, 1, GoalType::FlyTrap);
        // Not a thing to place; the tile would stay without a block.
        case MysteryBagType::Count: return;
        }
    }

private:
    // "Double" and "Triple" follow the plain thing.
    static int LayersFrom(MysteryBagType first, MysteryBagType type) { return int(type) - int(first) + 1; }
    // Draws anew on each call, so a colour that is needed twice has to be kept, as SetBlocker
    // does.
    BlockColor Color() { return GetOutcomeColor(level, tile); }

    void SetBlock(const BlockInternal& made) {
        BlockInternal* block = level.Blocks.New(made);
        tile.SetBlock(block);
        if (!level.Game || !tile.Tile)
            return;
        // No view may come back, and then the model stands alone. Otherwise block and view are
        // made to point at each other before the view goes onto the tile.
        block->Block = level.Game->CreateBlockFromMysteryBag(*block);
        if (block->Block) {
            block->Block->SetBlockInternal(block);
            block->Block->MysteryBagSpawnBlockOnTile(*tile.Tile);
        }
    }
    void SetColorBlock(BlockColor color) { SetBlock({BlockType::ColorBlock, true, 0, color}); }

    void SetIce(int layers) {
        // Once per bag, however many layers the ice has. Ice belongs to the block and is no
        // blocker, so it doesn't pass through SetBlocker.
        IncreaseGoal(level, GoalType::Ice);
        BlockInternal block(BlockType::ColorBlock, true, 0, Color());
        block.Ice = layers;
        SetBlock(block);
    }

    void SetIvy(bool locked) {
        if (!tile.IsBlockTile())
            return SetColorBlock(Color());
        // Ivy that is there already doesn't raise the goal a second time; only its lock is set
        // anew.
        if (!tile.HasIvy())
            IncreaseGoal(level, GoalType::Ivy);
        tile.SetIvy(locked);
        SetColorBlock(Color());
        if (level.Game && tile.Tile) {
            tile.Tile->SetIvy(locked);
            level.Game->CountBlockerSpawned();
        }
    }

    // Over a colour block; only rocks stand alone. A bridge holds nothing but pieces that pass.
    void SetBlocker(BlockerType type, int layers, std::optional<GoalType> goal = {}) {
        // Drawn once and up front: the blocker and the block under it get the same colour, and so
        // does the plain block of the fallback.
        BlockColor color = Color();
        if (!tile.IsBlockTile())
            return SetColorBlock(color);
        if (goal)
            IncreaseGoal(level, *goal);
        // A rock takes the tile for itself. SpawnNewBlock has removed the old block, so nothing is
        // left under it.
        if (type != BlockerType::Rock)
            SetColorBlock(color);
        BlockerInternal* blocker =
            level.Blockers.New(BlockerInternal{type, KindOf(type).LetsMatch, layers, color});
        tile.AddBlocker(blocker);
        if (level.Game && tile.Tile) {
            tile.Tile->SpawnBlocker(*blocker);
            level.Game->CountBlockerSpawned();
        }
    }

    LevelInternal& level;
    TileInternal& tile;
};

}

void SpawnNewBlock(LevelInternal& level, TileInternal& tile) {
    // Has to come first, because a rock brings no block that would replace the old one.
    tile.RemoveBlock();
    std::vector<const MysteryBagSetting*> settings;
    for (const MysteryBagSetting& setting : level.Settings->MysteryBagSettings)
        settings.push_back(&setting);
    // A level without settings gets a plain colour block, which also keeps an empty list away from
    // the draw.
    Opening(level, tile)
        .Place(settings.empty() ? MysteryBagType::ColorBlock : GetRandomMysteryBagType(level, settings));
}

}
