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
// speaks once in it, a greater word soon takes the place of smaller ones, and the last one is followed by
// "Mmmm X 4". No word covers another, whichever chain they belong to.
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
        std::vector<Ref<Booster>> Boosters; // that the blasts should reach yet
        std::vector<Vec3> ExplodePositions;
        double LastBlast = 0;
        std::array<bool, 4> ExplodedRadius{};
        std::vector<int> Heights;              // taken by words, in cells
        std::array<Ref<FloaterBase>, 4> Words; // by radius
    };
    Chain* FindChain(Booster& booster);
    void ShowChainWord(const Chain& chain);
    bool IsFree(Vec3 place) const;
    int HighestFreeHeight(Vec3 place, const Chain* chain) const;

    std::vector<Chain> chains;
};

}
