#include "match3/model/LevelInternal.h"

#include "base/Choice.h"

namespace ORVO::Match3 {

int LevelInternal::GetChestnutLayers() {
    if (Settings->ChestnutLayers == 2)
        return 2;
    if (Settings->ChestnutProbabilities.Empty())
        return 1;
    return DrawWeighted(Attempt->Random, Settings->ChestnutProbabilities);
}

}
