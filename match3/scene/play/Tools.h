#pragma once

#include "match3/model/LevelInternal.h"
#include "platform/Ref.h"
#include "platform/Signal.h"

#include <memory>
#include <vector>

namespace ORVO {

struct CatalogItem;

}

namespace ORVO::Match3 {

class Match3Game;
class Tile;
struct PreviousGridState;

// What the player can do to the board beside a move: the tools, which are taken up first and then used on a
// tile, and shuffles for coins.
class Tools {
public:
    explicit Tools(Match3Game& game) : game(game) {}

    enum { None = -1, Shears, Rake, Glove };
    static std::string NameOf(int tool); // as an item, and of the first time with it
    int SelectedPowerup = None;
    int FreePowerUp = None; // its next use costs nothing: it is tried out on this level

    void OnLevelLoaded();
    void SelectPowerUp(int powerup);
    bool CanBePutBack() const; // not the one that a lesson has put into the player's hand
    // Says whether it was used. `tileFrom` is the glove's other tile.
    bool UsePowerIfSelected(TileInternal& tile, TileInternal* tileFrom);
    void HighlightSwaps(const TileInternal& tile); // that the glove could make
    bool ShouldShowShearsHint() const;             // one more cut would win the level

    // The shuffle that is sold now; none without an event that sells them.
    const CatalogItem* GetShuffleCatalogItem() const;
    bool CanShuffle() const; // the board is at rest, and the player's
    void UseShuffleCatalogItem();

    // Puts back a board as it was.
    void UndoMovePowerUp(const std::shared_ptr<PreviousGridState>& previousGridState);

    Signal<> SelectionChanged;
    Signal<int, TileInternal&> PowerUpUsed;
    Signal<> ShuffleOfferChanged;
    Signal<> BoardPutBack;

private:
    bool IsValidUse(const TileInternal& tile, const TileInternal* tileFrom) const;
    void ClearHighlights();

    Match3Game& game;
    std::vector<Ref<Tile>> highlightedTiles;
    int shufflesBought = 0;                                    // each makes the next one dearer
    std::vector<std::shared_ptr<LevelInternal>> earlierBoards; // undone: effects may still point there
};

}
