#pragma once

#include "platform/SceneObject.h"

#include <array>
#include <vector>

namespace ORVO {

class FloaterBase;
class FloaterManager;

}

namespace ORVO::Match3 {

class Booster;

// Words that pop up over boosters as they go off. Those that set each other off make a chain: each size
// speaks once in it, a greater word soon takes the place of smaller ones, no two lie at the same height, and
// the last one is followed by "Mmmm X 4".
class BoosterWordFloaters : public Component {
public:
    static BoosterWordFloaters& Build(SceneObject& canvas);

    std::array<Ref<FloaterManager>, 4> BoosterFloaterManagers; // by radius, from 1
    Ref<FloaterManager> ColorBoosterFloaterManager, ChainFloaterManager;

    void ShowBoosterFloater(Booster& booster); // while it still stands on its tile
    void ShowDoubleColorBoosterFloater(Vec3 place);

protected:
    void OnUpdate() override;

private:
    struct Chain {
        int Length = 0;
        std::vector<Ref<Booster>> Boosters; // still to go off
        std::vector<Vec3> ExplodePositions;
        std::array<bool, 4> ExplodedRadius{};
        std::vector<int> Heights;              // taken by words, in cells
        std::array<Ref<FloaterBase>, 4> Words; // by radius

        int HighestFreeHeight(int height) const;
    };
    Chain* FindChain(Booster& booster);
    void ShowChainWord(const Chain& chain);

    std::vector<Chain> chains;
};

}
