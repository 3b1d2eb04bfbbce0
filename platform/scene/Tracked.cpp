#include "platform/Ref.h"

namespace ORVO {

// Slots are used again but never given back, so a `Ref` can always look at the one it knows.
Tracked::Slot* Tracked::freeSlots = nullptr;

Tracked::Tracked() {
    if (!freeSlots) {
        constexpr int Count = 1024;
        Slot* block = new Slot[Count];
        for (int i = 0; i < Count; ++i)
            block[i].NextFree = i + 1 < Count ? &block[i + 1] : nullptr;
        freeSlots = block;
    }
    slot = freeSlots;
    freeSlots = slot->NextFree;
}

Tracked::~Tracked() {
    Forget();
    slot->NextFree = freeSlots;
    freeSlots = slot;
}

void Tracked::Forget() { ++slot->Generation; }

}
