#pragma once

#include "base/Contains.h"
#include "base/OrderedMap.h"

#include <climits>
#include <cstdint>
#include <optional>
#include <vector>

namespace ORVO {

// Picking something by chance. `random` is anything with a `Draw` like that of `SharedRandom`; how
// often it is asked is part of a seeded game.

template<class Random, class T> const T& DrawFrom(Random& random, const std::vector<T>& list) {
    return list.at(random.Draw(0, int(list.size())));
}

// A key by the weight of its entry; the map must not be empty. The first key whose running total
// reaches the drawn number is taken, so the first is a little ahead of its weight and the last behind.
template<class Random, class Key, class Weight>
const Key& DrawWeighted(Random& random, const OrderedMap<Key, Weight>& options) {
    std::int64_t total = 0;
    for (const auto& [key, weight] : options)
        total += weight;
    int drawn = random.Draw(0, int(std::clamp<std::int64_t>(total, 0, INT_MAX)));
    std::int64_t running = 0;
    for (const auto& [key, weight] : options)
        if ((running += weight) >= drawn && total >= 0)
            return key;
    return options.begin()->first;
}

// So many different ones, in the order in which they were drawn; all of them as they stand when
// there are no more. None when there are fewer.
template<class Random, class T>
std::optional<std::vector<T>> DrawSeveral(Random& random, const std::vector<T>& list, int amount) {
    if (int(list.size()) < amount)
        return {};
    if (int(list.size()) == amount)
        return list;
    std::vector<T> drawn;
    while (int(drawn.size()) < amount) {
        const T& one = DrawFrom(random, list);
        if (!Contains(drawn, one))
            drawn.push_back(one);
    }
    return drawn;
}

}
