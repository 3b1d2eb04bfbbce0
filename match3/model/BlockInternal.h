#pragma once

#include "base/Point.h"
#include "match3/model/Kinds.h"

#include <optional>
#include <vector>

namespace ORVO::Match3 {

struct TileInternal;
class VisualBlock;
class VisualBlocker;
class VisualBubble;
class VisualTableCloth;

using TileList = std::vector<TileInternal*>;

// What lies on the tiles. All of it belongs to the level and stays in memory as long as the level
// does, also when it has left the board: effects and falling views point at it for seconds.

// How a block or a bubble gets from tile to tile. `Path` is the way of the running drop, from where
// it starts to where it comes to rest; `FallingItemPath` keeps the way of the last one.
struct Motion {
    Match3::BlockState BlockState = Match3::BlockState::Settled;
    bool Spawned = false; // entered the board in the running drop and has no place on it yet
    int CurrentPathStep = 0;
    TileInternal* CurrentTile = nullptr;
    TileInternal* CurrentPathTile = nullptr; // the one that the view is moving to
    TileInternal* PreviousTile = nullptr;
    TileList Path;
    TileList FallingItemPath;

    void ResetFallingStatus() {
        BlockState = Match3::BlockState::Settled;
        Spawned = false;
        CurrentPathStep = 0;
        PreviousTile = CurrentTile;
        CurrentPathTile = nullptr;
        Path.clear();
    }
};

struct GardenHosePiecesInternal;

struct BlockInternal : Motion {
    Match3::BlockType BlockType = Match3::BlockType::ColorBlock;
    bool Matchable = false; // can be part of a line of its colour
    std::optional<BlockColor> Color;
    int Ice = 0;
    int Layers = 0; // also the radius of a booster and the moves in a move bonus
    VisualBlock* Block = nullptr;

    // A lawn mower drives off in its direction when it has collected enough blocks of its colour.
    int Needed = 0;
    int Collected = 0;
    Point Direction;

    // The hose that a piece of garden hose belongs to.
    GardenHosePiecesInternal* GardenHosePieces = nullptr;

    BlockInternal() = default;
    BlockInternal(Match3::BlockType type, bool matchable, int ice, int layers = 0)
        : BlockType(type), Matchable(matchable), Ice(ice), Layers(layers) {}
    BlockInternal(Match3::BlockType type, bool matchable, int ice, BlockColor color)
        : BlockType(type), Matchable(matchable), Color(color), Ice(ice) {}

    bool Is(Match3::BlockType type) const { return BlockType == type; }
    bool IsColorBlock() const { return Is(BlockType::ColorBlock); }
    bool IsBooster() const { return Is(BlockType::Booster); }
    bool IsColorBooster() const { return Is(BlockType::ColorBooster); }
    bool IsFallingObject() const { return Is(BlockType::FallingObject); }
    bool IsDirt() const { return Is(BlockType::Dirt); }
    bool IsGem() const { return Is(BlockType::Gem); }
    bool IsDirtType() const { return IsDirt() || IsGem(); }
    bool IsHoneyJar() const { return Is(BlockType::HoneyJar); }
    bool IsLawnMower() const { return Is(BlockType::LawnMower); }
    bool IsMushroom() const { return Is(BlockType::Mushroom); }
    bool IsButterfly() const { return Is(BlockType::Butterfly); }
    bool IsFireFlyJar() const { return Is(BlockType::FireFlyJar); }
    bool IsFirework() const { return Is(BlockType::Firework); }
    bool IsMysteryBag() const { return Is(BlockType::MysteryBag); }
    bool IsKey() const { return Is(BlockType::Key); }
    bool IsChestnut() const { return Is(BlockType::Chestnut); }
    bool IsGardenHose() const { return Is(BlockType::GardenHose); }

    bool Has(int traits) const { return KindOf(BlockType).Has(traits); }
    bool IsMoveable() const { return !Has(StandsFirm); }
    bool IsSwapable() const { return !Has(StandsFirm | OnlyFalls) && !Spawned; }
    bool IsColoredKind() const { return Has(MatchesColor); }
    bool IsBlockWithColor() const { return Color && IsColoredKind(); }
    bool IsMatchableWithColorBooster() const { return IsBlockWithColor() || IsChestnut(); }
    bool IsSameColor(BlockColor color) const { return Color == color; }

    // What a lawn mower has got or will get from pictures still on their way to it.
    int GetCollected() const;
};

struct BlockerInternal {
    Match3::BlockerType BlockerType = Match3::BlockerType::Box;
    bool Matchable = false; // the block under it can still be matched
    int Layers = 0;
    BlockColor Color = BlockColor::Purple; // the match that opens a colour box
    TileInternal* CurrentTile = nullptr;
    BlockerInternal* Next = nullptr; // on the same tile
    VisualBlocker* Blocker = nullptr;
};

// What lies over a tile, in the order in which it came. Each one knows the next, so that a list needs no
// memory of its own: boards are copied by the thousand.
class BlockerList {
public:
    struct Iterator {
        BlockerInternal* At;

        BlockerInternal* operator*() const { return At; }
        Iterator& operator++() {
            At = At->Next;
            return *this;
        }
        bool operator!=(const Iterator& other) const { return At != other.At; }
    };
    Iterator begin() const { return {first}; }
    Iterator end() const { return {nullptr}; }
    bool empty() const { return !first; }
    int Count() const {
        int count = 0;
        for (const BlockerInternal* at = first; at; at = at->Next)
            ++count;
        return count;
    }

    void Add(BlockerInternal* blocker) {
        BlockerInternal** end = &first;
        while (*end)
            end = &(*end)->Next;
        *end = blocker;
        blocker->Next = nullptr;
    }
    bool Remove(const BlockerInternal* blocker) { // false when it had gone already
        BlockerInternal** at = &first;
        while (*at && *at != blocker)
            at = &(*at)->Next;
        if (!*at)
            return false;
        *at = blocker->Next;
        return true;
    }
    void Clear() { first = nullptr; }

private:
    BlockerInternal* first = nullptr;
};

// Lies on a tile together with its block, and carries it upwards.
struct BubbleInternal : Motion {
    VisualBubble* Bubble = nullptr;
};

// Hides in tall grass. It has no traits of its own, so copies of a board share it.
struct BunnyInternal {
    VisualBlock* Bunny = nullptr;
};

struct BoomBoxInternal {
    std::vector<Point> Tiles;
    std::vector<BlockColor> Colors; // that it still has to be hit with
};

struct TableClothInternal {
    std::vector<Point> Tiles;
    BlockColor Color = BlockColor::Purple;
    int Needed = 0;
    int Collected = 0;
    VisualTableCloth* TableCloth = nullptr;

    int GetCount() const { return Needed - Collected; }
    bool IsSameColor(BlockColor color) const { return Color == color; }
};

struct GardenHosePieceInternal {
    BlockInternal* GardenHose = nullptr;
    Point Location;
};

// A garden hose, from its base to its head. It is used up from the head.
struct GardenHosePiecesInternal {
    std::vector<GardenHosePieceInternal> Pieces;

    // By the block of a piece; -1 when it has left the hose.
    int IndexOf(const BlockInternal* hose) const;
    const GardenHosePieceInternal& GetBasePiece() const { return Pieces.front(); }
    const GardenHosePieceInternal& GetHeadPiece() const { return Pieces.back(); }
    const GardenHosePieceInternal& GetPreviousPiece(const BlockInternal* hose) const {
        return Pieces.at(IndexOf(hose) - 1);
    }
    bool IsBasePiece(const BlockInternal* hose) const { return IndexOf(hose) == 0; }
    bool IsHeadPiece(const BlockInternal* hose) const { return IndexOf(hose) == int(Pieces.size()) - 1; }
    void DestroyPiece(const BlockInternal* hose);
};

// A bubble on its way up, with the block that it carries.
struct RaisedBubble {
    BubbleInternal* Bubble = nullptr;
    BlockInternal* Block = nullptr;
};

// What moves after the board has changed.
struct DroppedItems {
    std::vector<BlockInternal*> DroppedBlocks;
    std::vector<RaisedBubble> RaisedBubbles;

    int Count() const { return int(DroppedBlocks.size() + RaisedBubbles.size()); }
};

}
