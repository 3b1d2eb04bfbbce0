#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

namespace ORVO {

// A counter of the interface. The real value changes at once; the displayed one follows when the
// icons that fly to the counter have landed.
class DisplayInt {
public:
    static constexpr int NoMaximum = std::numeric_limits<int>::max();

    explicit DisplayInt(int start = 0, int maximum = NoMaximum)
        : real(std::min(start, maximum)), display(real), maximum(maximum) {}

    int GetRealValue() const { return real; }
    int GetDisplayValue() const { return display; }
    int GetMaxValue() const { return maximum; }
    bool IsFull() const { return real == maximum; }

    void AddReal(int amount) { real = Fit(std::int64_t(real) + amount, maximum); }
    void AddDisplay(int amount) { display = Fit(std::int64_t(display) + amount, real); }
    void AddRealAndDisplay(int amount) {
        AddReal(amount);
        AddDisplay(amount);
    }
    void Add(int amount, bool toDisplay) { toDisplay ? AddRealAndDisplay(amount) : AddReal(amount); }
    // Whoever pays has looked at the balance before: values may fall below 0.
    void ReduceValues(int amount) {
        std::int64_t loss = amount < 0 ? -std::int64_t(amount) : amount;
        real = Fit(real - loss, maximum);
        display = Fit(display - loss, maximum);
    }
    void SetMaxValue(int value) {
        maximum = value;
        real = std::min(real, maximum);
        display = std::min(display, real);
    }
    void Sync() { display = real; }

private:
    static int Fit(std::int64_t value, int most) {
        return int(std::clamp<std::int64_t>(value, std::numeric_limits<int>::min(), most));
    }

    int real = 0;
    int display = 0;
    int maximum = NoMaximum;
};

}
