#pragma once

#include "match3/model/Kinds.h"
#include "match3/model/Visuals.h"
#include "platform/Busy.h"
#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

class SpriteRenderer;

}

namespace ORVO::Match3 {

class Tile;

// Covers several tiles and shows a slice for each colour that it still has to be hit with. When the last one
// has gone it blows up the whole board.
class BoomBox : public Component, public VisualBoomBox {
public:
    std::vector<Ref<SpriteRenderer>> Slices; // by slot

    // `active`: of the level's colours, those that it still has.
    void SetOnTiles(const std::vector<Ref<Tile>>& tiles, const std::vector<BlockColor>& colors,
                    const std::vector<BlockColor>& active);
    void DestroyColor(BlockColor color) override;
    void PlayDestroyAnimation() override; // from now on it waits for its turn

    static Routine Explode(Ref<BoomBox> box);

private:
    void SetImages();
    void SafeDestroy();
    std::vector<Ref<Tile>> tiles;
    std::vector<BlockColor> colors; // by slot
    std::vector<BlockColor> left;
    BusyCounter::Guard input;
};

}
