#pragma once

#include <memory>
#include <string>
#include <vector>

namespace ORVO {

// Counts who keeps something busy, locked or hidden. Nobody counts by hand: whoever takes it holds a
// guard with their name, and the guard gives it back once, at the latest when the routine or callback
// that holds it ends or is dropped. The developers' menu lists the holders, because one that never
// lets go stops a level for good.
class BusyCounter {
    struct State;

public:
    class [[nodiscard]] Guard {
    public:
        Guard() = default;
        Guard(Guard&& other) noexcept;
        Guard& operator=(Guard&& other) noexcept;
        ~Guard() { Release(); }
        void Release();
        bool Held() const { return entry != 0; }

    private:
        friend class BusyCounter;
        std::shared_ptr<State> state; // outlives the counter
        unsigned entry = 0;
    };

    explicit BusyCounter(const char* name);
    ~BusyCounter();
    BusyCounter(const BusyCounter&) = delete;
    BusyCounter& operator=(const BusyCounter&) = delete;

    Guard Take(const char* holder);
    bool Busy() const { return Count() > 0; }
    int Count() const;
    std::vector<std::string> Holders() const;

    // Every counter that is held at the moment, as "counter: holder".
    static std::vector<std::string> AllHolders();

private:
    std::shared_ptr<State> state;
};

}
