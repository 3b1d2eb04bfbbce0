#include "match3/scene/pieces/board/Match3AssetsList.h"

#include "base/Text.h"
#include "match3/scene/pieces/board/AssetTemplates.h"

namespace ORVO::Match3 {

const Match3AssetsList& Match3AssetsList::Instance() {
    static const Match3AssetsList& assets = *new Match3AssetsList; // templates outlive every scene
    return assets;
}

Match3AssetsList::Match3AssetsList() {
    AddTiles(*this);
    AddColorBlocks(*this);
    AddLayeredBlocks(*this);
    AddCollectableBlocks(*this);
    AddBoosters(*this);
    AddOverlays(*this);
    AddRopesAndWalls(*this);
}

void Match3AssetsList::Add(std::vector<Match3Asset>& list, std::string id, Template::Builder build) {
    auto made = std::make_unique<Template>("board/" + id, std::move(build));
    list.push_back({std::move(id), std::move(made)});
}

const Template* Match3AssetsList::Find(const std::vector<Match3Asset>& list, std::string_view id) {
    for (const Match3Asset& asset : list)
        if (asset.Id == id)
            return asset.Prefab.get();
    return nullptr;
}

std::string GetBlockId(const BlockInternal& block) {
    std::string color(block.Color ? NameOf(*block.Color) : "");
    switch (block.BlockType) {
    case BlockType::ColorBlock: return color;
    case BlockType::Booster: return Format("Booster_{0}", block.Layers);
    case BlockType::ColorBooster: return "Color_Booster";
    case BlockType::MoveBonus: return Format("Move_Bonus_{0}", block.Layers);
    case BlockType::FallingObject: return "Falling";
    case BlockType::Dirt: return "Dirt";
    case BlockType::Gem: return "Gem";
    case BlockType::HoneyJar: return "HoneyJar";
    case BlockType::Statue: return "Statue";
    case BlockType::LawnMower: return "Lawn_Mower_" + color;
    case BlockType::Mushroom: return "Mushroom";
    case BlockType::Butterfly: return "Butterfly_" + color;
    case BlockType::FireFlyJar: return "FireFlyJar";
    case BlockType::Firework: return "Firework_" + color;
    case BlockType::MysteryBag: return "MysteryBag_" + color;
    case BlockType::Key: return "Key_" + color;
    case BlockType::Chestnut: return "Brown";
    case BlockType::GardenHose: return "GardenHose";
    case BlockType::Bunny: return "Bunny";
    case BlockType::Spawning: return "";
    }
    return "";
}

std::string GetBlockerId(const BlockerInternal& blocker) {
    switch (blocker.BlockerType) {
    case BlockerType::Box: return "Box";
    case BlockerType::Chain: return "Chain";
    case BlockerType::Ice: return "Ice";
    case BlockerType::ColorBox: return "Box_" + std::string(NameOf(blocker.Color));
    case BlockerType::Rock: return "Rock";
    case BlockerType::Honey: return "Honey";
    case BlockerType::Lock: return "Lock";
    case BlockerType::FlyTrap: return "FlyTrap";
    case BlockerType::TallGrass: return "TallGrass";
    }
    return "";
}

}
