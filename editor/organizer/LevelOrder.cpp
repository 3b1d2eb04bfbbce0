/*
 * Carries out the designer's steps in the catalog and marks there what a save has to send. Win
 * ratios belong to places, plans for empty places are recorded under the number of their place,
 * and A/B tests name places by index, so a step that shifts places has to take care of more than
 * the list of ids. Tests are moved by a function from the old place to the new one. These
 * functions are also collected in Moves, for tests that are read from the service later on.
 */
#include "editor/organizer/LevelOrder.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "editor/kit/RowList.h"

namespace ORVO::LevelEditor {

// In percent of attempts won. The difficulty view shows it as 75 lost and names that number in its
// explanation.
static constexpr int NewWinRatio = 25;

// `newPlace` tells where the level of a place is now; -1: nowhere.
static void MoveTests(LevelCatalog& catalog, const std::function<int(int)>& newPlace) {
    if (!catalog.AbTests)
        return;
    for (LevelMappingAbTest& test : *catalog.AbTests)
        for (LevelMappingAbTestVariant& variant : test.Variants) {
            // The tests count as changed only when an index really becomes another one. Those that
            // became -1 are taken out after the loop, which must not lose entries while it runs.
            for (LevelMappingAbTestVariantIndex& entry : variant.Mappings)
                if (int before = std::exchange(entry.Index, newPlace(entry.Index)); entry.Index != before)
                    catalog.AbTestsChanged = true;
            std::erase_if(variant.Mappings, [](const auto& entry) { return entry.Index < 0; });
        }
}

// The levels of A/B tests go with the one that they stand in for, or players would meet them in place of
// another.
void LevelOrder::MoveTests(std::function<int(int)> newPlace) {
    LevelEditor::MoveTests(catalog, newPlace);
    // Kept even when tests are here: a later TakeTests brings them as the service has them,
    // without this move.
    catalog.Moves.push_back(std::move(newPlace));
}

void LevelOrder::TakeTests(std::vector<LevelMappingAbTest> tests) {
    catalog.AbTests = std::move(tests);
    // In the order in which they were made, as each starts from the places that the one before has
    // left. After two inserts at 0, an entry at 4 ends at 6.
    for (const auto& move : catalog.Moves)
        LevelEditor::MoveTests(catalog, move);
}

// Where the level of each place has gone.
static std::function<int(int)> WayBetween(std::vector<std::string> before, std::vector<std::string> now) {
    // The function owns both lists, because it lives on in Moves when the catalog's list has long
    // changed.
    return [before = std::move(before), now = std::move(now)](int place) {
        const std::string* level = EntryAt(before, place);
        // From A, B, C to C, A, B, place 0 leads to 1. An empty place has no name to search for
        // and keeps its number.
        auto found = level && *level != LevelCatalog::EmptyPlace ? std::find(now.begin(), now.end(), *level)
                                                                 : now.end();
        return found != now.end() ? int(found - now.begin()) : place; // another stands there in its stead
    };
}

void LevelOrder::KeepTests(std::vector<LevelMappingAbTest> tests, const std::vector<std::string>& before) {
    catalog.AbTests = std::move(tests);
    // Set even if no index moves: these tests hold changes that the service doesn't have yet.
    catalog.AbTestsChanged = true;
    LevelEditor::MoveTests(catalog, WayBetween(before, catalog.LevelMapping));
}

void LevelOrder::Rearrange(std::vector<std::string> ids) {
    // Before the list is replaced, or there would be no old order left to compare with.
    MoveTests(WayBetween(catalog.LevelMapping, ids));
    catalog.LevelMapping = std::move(ids);
    catalog.OrderChanged = true;
}

bool LevelOrder::IsEmpty(int place) const { return NameAt(place) == LevelCatalog::EmptyPlace; }

LevelPtr LevelOrder::LevelAt(int place) const {
    if (IsEmpty(place))
        return nullptr;
    const std::string& id = NameAt(place);
    for (const char* environment : {Environment::Development, Environment::Old})
        if (LevelPtr level = catalog.Find(environment, id))
            return level;
    // Null is to mean an empty place and nothing else, so an unknown id gets a level with just its
    // name. It is made anew by each call and isn't in the catalog: what is set on it is neither
    // found again nor saved.
    auto lost = std::make_shared<LevelViewEditor>();
    lost->id = id;
    return lost;
}

std::string LevelOrder::TitleAt(int place) const {
    const std::string& id = NameAt(place);
    if (IsEmpty(place))
        return id;
    LevelPtr level = catalog.Find(Environment::Development, id);
    return !level              ? id + (catalog.Find(Environment::Old, id) ? " (deleted)" : " (missing)")
           : IsDamaged(*level) ? id + " (damaged)"
                               : id;
}

// Its id names the place for which it was made, and it stays there.
std::shared_ptr<EmptyLevelSlot>& LevelOrder::Record(int place) {
    // The record comes back by reference so that Insert can clear it. Asking for a place creates
    // its record, but only a mark in EmptyLevelSlotsToSave gets it sent.
    std::string id = "Empty_" + ToText(place);
    std::shared_ptr<EmptyLevelSlot>& record = catalog.EmptyLevelSlots[id];
    if (!record)
        record = std::make_shared<EmptyLevelSlot>(EmptyLevelSlot{id, NewWinRatio, {}});
    return record;
}

EmptyLevelSlot& LevelOrder::SlotAt(int place) { return *Record(place); }

int LevelOrder::WinRatioAt(int place) {
    LevelPtr level = LevelAt(place);
    return level ? level->winRatio : SlotAt(place).winRatio;
}

// One that isn't worked on any more would come back by a save.
void LevelOrder::MarkLevel(const std::string& id) {
    // A new copy has its own mark in CopiesToSave and needs no second one.
    if (catalog.Find(Environment::Development, id) && !catalog.CopiesToSave.contains(id))
        catalog.LevelsToSave.insert(id);
}

void LevelOrder::SetWinRatio(int place, int ratio) {
    if (LevelPtr level = LevelAt(place))
        return SetWinRatio(level, ratio);
    if (EmptyLevelSlot& slot = SlotAt(place); std::exchange(slot.winRatio, ratio) != ratio)
        catalog.EmptyLevelSlotsToSave.insert(slot.id);
}

void LevelOrder::SetWinRatio(const LevelPtr& level, int ratio) {
    if (std::exchange(level->winRatio, ratio) != ratio)
        MarkLevel(level->id);
}

void LevelOrder::ToggleMechanic(int place, const std::string& mechanic) {
    EmptyLevelSlot& slot = SlotAt(place);
    if (std::erase(slot.mechanics, mechanic) == 0)
        slot.mechanics.push_back(mechanic);
    catalog.EmptyLevelSlotsToSave.insert(slot.id);
}

// Plans go with their place when others come or go before it.
void LevelOrder::MovePlan(int from, int to) {
    const EmptyLevelSlot plan = SlotAt(from);
    // Asked before SlotAt, which would create the record. A new one is marked even when it equals
    // the plan, as it has not been saved yet.
    bool known = catalog.EmptyLevelSlots["Empty_" + ToText(to)] != nullptr;
    EmptyLevelSlot& slot = SlotAt(to);
    if (known && slot.winRatio == plan.winRatio && slot.mechanics == plan.mechanics)
        return;
    slot.winRatio = plan.winRatio;
    slot.mechanics = plan.mechanics;
    catalog.EmptyLevelSlotsToSave.insert(slot.id);
}

void LevelOrder::Insert(int place) {
    MoveTests([place](int i) { return i >= place ? i + 1 : i; });
    // From the back, as each plan overwrites the next place's. With 3 and 4 empty, going forward
    // would put the plan of 3 over that of 4 before it had reached 5. The list itself grows
    // afterwards, because IsEmpty still needs the old places.
    for (int i = Count() - 1; i >= place; --i)
        if (IsEmpty(i))
            MovePlan(i, i + 1);
    Record(place) = nullptr; // its plan has moved on, or is from before a level stood there
    catalog.LevelMapping.insert(catalog.LevelMapping.begin() + place, LevelCatalog::EmptyPlace);
    catalog.EmptyLevelSlotsToSave.insert(SlotAt(place).id);
    catalog.OrderChanged = true;
}

// A level that has lost its last place keeps out of what is balanced.
void LevelOrder::Displace(const LevelPtr& level) {
    // Callers take the level out of the list first. If its id is still there, it stands at another
    // place too and stays as it is.
    if (catalog.IsInOrder(level->id))
        return;
    level->winRatio = 0;
    level->balanceable = false;
    MarkLevel(level->id);
}

void LevelOrder::Put(int place, const LevelPtr& level) {
    // Read before the list changes, since the ratio comes from the level or plan that is there
    // until now.
    level->winRatio = WinRatioAt(place);
    LevelPtr before = LevelAt(place);
    catalog.LevelMapping[std::size_t(place)] = level->id;
    if (before)
        Displace(before);
    MarkLevel(level->id);
    catalog.OrderChanged = true;
}

void LevelOrder::Remove(int place) {
    catalog.OrderChanged = true;
    // The place stays and so do all numbers, hence no tests or plans move. The win ratio goes from
    // the level into the plan.
    if (LevelPtr level = LevelAt(place)) {
        EmptyLevelSlot& slot = SlotAt(place);
        slot.winRatio = level->winRatio;
        slot.mechanics.clear(); // of a plan from before the level was there
        catalog.EmptyLevelSlotsToSave.insert(slot.id);
        catalog.LevelMapping[std::size_t(place)] = LevelCatalog::EmptyPlace;
        Displace(level);
        return;
    }
    MoveTests([place](int i) { return i > place ? i - 1 : i == place ? -1 : i; });
    // From the front this time, since each plan goes to the place before it, whose own has moved
    // on. The record of the former last place remains.
    for (int i = place + 1; i < Count(); ++i)
        if (IsEmpty(i))
            MovePlan(i, i - 1);
    catalog.LevelMapping.erase(catalog.LevelMapping.begin() + place);
}

void LevelOrder::Swap(int a, int b) {
    MoveTests([a, b](int i) { return i == a ? b : i == b ? a : i; });
    // Read before the swap and set after it: levels of 20 and 60 change places, and the first
    // place still has 20 with the other level in it.
    int ratioA = WinRatioAt(a), ratioB = WinRatioAt(b);
    std::vector<std::string> planA, planB;
    bool emptyA = IsEmpty(a), emptyB = IsEmpty(b);
    if (emptyA)
        planA = SlotAt(a).mechanics;
    if (emptyB)
        planB = SlotAt(b).mechanics;
    std::swap(catalog.LevelMapping[std::size_t(a)], catalog.LevelMapping[std::size_t(b)]);
    auto plan = [this](int place, const std::vector<std::string>& mechanics) {
        SlotAt(place).mechanics = mechanics;
        catalog.EmptyLevelSlotsToSave.insert(SlotAt(place).id);
    };
    // What was empty at a is now empty at b, so the mechanics planned for it go there.
    if (emptyA)
        plan(b, planA);
    if (emptyB)
        plan(a, planB);
    SetWinRatio(a, ratioA);
    SetWinRatio(b, ratioB);
    catalog.OrderChanged = true;
}

}
