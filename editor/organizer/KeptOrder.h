#pragma once

#include "editor/organizer/LevelOrder.h"

namespace ORVO::LevelEditor {

// What a designer has planned in the organizer and not saved yet. It stays on this machine, for the next
// start of an editor that didn't live to see it saved.
struct KeptOrder {
    static constexpr const char* FileName = "Order not saved.json"; // beside the copies of levels
    std::string Tag; // of the order at the service for which it was made
    std::vector<std::string> Order;
    std::vector<EmptyLevelSlot> Levels; // how many attempts at them are to be won
    std::vector<EmptyLevelSlot> Places;
    std::string TestsTag; // of the A/B tests that were changed; "" when none were
    std::vector<LevelMappingAbTest> Tests;
    std::vector<LevelViewEditor> Copies; // made for them

    template<class Archive> void Fields(Archive& a) {
        a("Tag", Tag)("Order", Order)("Levels", Levels)("Places", Places);
        a("TestsTag", TestsTag)("Tests", Tests)("Copies", Copies);
    }

    static void Keep(const LevelCatalog& catalog); // or forgets it, when there is nothing to lose
    // None when nothing of it can be taken up any more.
    static std::optional<KeptOrder> Find(const LevelCatalog& catalog);
    // When somebody else has changed the order since, theirs stays. All else goes along with it.
    bool IsOutdated(const LevelCatalog& catalog) const {
        return Tag != catalog.MappingTag && Order != catalog.LevelMapping;
    }
    // The order itself has reached the service, and perhaps not all that belongs to it.
    bool WasCut(const LevelCatalog& catalog) const {
        return Tag != catalog.MappingTag && Order == catalog.LevelMapping;
    }
    void TakeUp(LevelOrder& order) const;

private:
    int PlaceNow(int place, const LevelCatalog& catalog) const;
};

}
