#pragma once

#include "platform/EngineRandom.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ORVO {

// Every element leaves its place.
template<class T> void Shuffle(std::vector<T>& list) {
    for (int i = int(list.size()) - 1; i > 0; --i)
        std::swap(list[i], list[EngineRandom::Below(i)]);
}

}
