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
// speaks once in it, and the last one is followed by "Mmmm X 4". A greater word sends smaller ones away, and
// none covers another.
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
        std::vector<int> Heights; // taken by words, in cells
    };
    Chain* FindChain(Booster& booster);
    void ShowChainWord(const Chain& chain);
    void SendAwaySmaller(std::size_t size);
    bool IsFree(Vec3 place) const;
    int HighestFreeHeight(Vec3 place, const Chain* chain) const;

    std::vector<Chain> chains;
    std::array<double, 4> lastSaid = {-1, -1, -1, -1}; // by size, in game time
};

}
