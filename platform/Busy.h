#pragma once

#include <memory>
#include <string>
#include <vector>

namespace ORVO {

// Counts who keeps something busy, locked or hidden. Nobody counts by hand: whoever takes it holds a
// guard with their name, and the guard gives it back once, at the latest when the routine or callback
// that holds it ends or is dropped. The developers' menu lists the holders, because one that never
// lets go stops a level for good.
//
// Copies of a guard hold the same thing once, so it can go into a callback. It is given back when the
// last copy goes, or by `Release` of any.
class BusyCounter {
    struct State;
    struct Hold;

public:
    class [[nodiscard]] Guard {
    public:
        void Release();
        bool Held() const;

    private:
        friend class BusyCounter;
        std::shared_ptr<Hold> hold;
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
    std::shared_ptr<State> state; // outlives the counter while somebody holds it
};

}
