#pragma once

#include <random>
#include <string>

namespace ORVO {

// Chance of a test's own: it falls alike whatever the game draws meanwhile.
class Dice {
public:
    explicit Dice(unsigned seed = 0) : chance(seed) {}
    void Seed(unsigned seed) { chance.seed(seed); }
    int Below(int count) { return int(chance() % unsigned(count)); }
    template<class... Words> std::string One(const Words&... words) {
        const std::string all[] = {words...};
        return all[std::size_t(Below(int(sizeof...(words))))];
    }

private:
    std::mt19937 chance;
};

}
