#pragma once

#include "match3/model/BlockInternal.h"
#include "platform/Scenes.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ORVO::Match3 {

// A template under the name that levels and rules have for it.
struct Match3Asset {
    std::string Id;
    std::unique_ptr<Template> Prefab;
};

// Everything that can stand on a board. A new element adds its templates here, in a function beside its
// class, and the rest of the scene finds them by their ids.
class Match3AssetsList {
public:
    static const Match3AssetsList& Instance();

    // None when there is no such thing; of two with one id the first counts.
    const Template* GetTileAsset(std::string_view id) const { return Find(Tiles, id); }
    const Template* GetBlockAsset(std::string_view id) const { return Find(Blocks, id); }
    const Template* GetBlockerAsset(std::string_view id) const { return Find(Blockers, id); }
    const Template* GetRopeAsset(std::string_view id) const { return Find(Ropes, id); }
    const Template* GetWallAsset(std::string_view id) const { return Find(Walls, id); }
    // "Grass", "Stone", "Ivy", "LilyPad", "HiddenObject", "BoomBox", "TableCloth"; effects too.
    const Template* GetAsset(std::string_view id) const { return Find(Others, id); }

    std::vector<Match3Asset> Tiles, Blocks, Blockers, Ropes, Walls, Others;

    static void Add(std::vector<Match3Asset>& list, std::string id, Template::Builder build);

private:
    Match3AssetsList();
    static const Template* Find(const std::vector<Match3Asset>& list, std::string_view id);
};

// The names of what the rules describe; "" for what no template shows by itself.
std::string GetBlockId(const BlockInternal& block);
std::string GetBlockerId(const BlockerInternal& blocker);

}
