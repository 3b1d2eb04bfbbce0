#pragma once

#include "editor/organizer/LevelOrder.h"

namespace ORVO::LevelEditor {

// What a designer has planned in the organizer and not saved yet. It stays on this machine, for the next
// start of an editor that didn't live to see it saved. What is changed in A/B tests isn't part of it; they go
// along with their levels.
struct KeptOrder {
    std::string Tag; // of the order at the service for which it was made
    std::vector<std::string> Order;
    std::vector<EmptyLevelSlot> Levels; // how many attempts at them are to be won
    std::vector<EmptyLevelSlot> Places;

    template<class Archive> void Fields(Archive& a) {
        a("Tag", Tag)("Order", Order)("Levels", Levels)("Places", Places);
    }

    static void Keep(const LevelCatalog& catalog); // or forgets it, when there is nothing to lose
    // None when there is none, or somebody else has changed the order since.
    static std::optional<KeptOrder> Find(const LevelCatalog& catalog);
    void TakeUp(LevelOrder& order) const;
};

}
