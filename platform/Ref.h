#pragma once

#include "base/Error.h"

#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace ORVO {

// Whatever may be looked at by a `Ref`: objects of the scene and their components.
class Tracked {
public:
    Tracked();
    virtual ~Tracked();
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;

protected:
    void Forget(); // from now on every `Ref` to it reads as none

private:
    template<class T> friend class Ref;
    struct Slot {
        std::uint32_t Generation = 0; // raised when the one who has the slot goes
        Slot* NextFree = nullptr;
    };
    Slot* slot;
    static Slot* freeSlots;
};

// A look at an object or component that somebody else owns. It reads as none once that has been
// destroyed, so nobody needs to clear it. Reaching through a `Ref` to none throws an `Error`,
// which ends the handler or routine, and the game goes on.
template<class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : target(target) {
        if (target) {
            slot = static_cast<const Tracked*>(target)->slot;
            generation = slot->Generation;
        }
    }
    Ref(T& target) : Ref(&target) {}
    template<class U>
    requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : Ref(other.Get()) {}

    T* Get() const { return slot && slot->Generation == generation ? target : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (T* found = Get())
            return *found;
        throw Error("The object that is asked for is gone");
    }
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

private:
    Tracked::Slot* slot = nullptr;
    std::uint32_t generation = 0;
    T* target = nullptr;
};

}
