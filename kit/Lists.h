#pragma once

#include "platform/EngineRandom.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ORVO {

// In groups of at most so many; of nothing, one empty group.
template<class T> std::vector<std::vector<T>> Batch(const std::vector<T>& source, int batchSize) {
    std::vector<std::vector<T>> groups(1);
    for (const T& item : source) {
        if (int(groups.back().size()) == batchSize)
            groups.emplace_back();
        groups.back().push_back(item);
    }
    return groups;
}

// Every element leaves its place.
template<class T> void Shuffle(std::vector<T>& list) {
    for (int i = int(list.size()) - 1; i > 0; --i)
        std::swap(list[i], list[EngineRandom::Below(i)]);
}

}
