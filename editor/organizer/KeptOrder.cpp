/*
 * Writes what is planned but not saved into one file on this machine, and brings it back into a
 * catalog later. Keep gathers it by the catalog's marks, Find reads it again, and TakeUp enters it
 * through LevelOrder and sets the marks anew, so that the next save sends it. If the order at the
 * service has become another one meanwhile, that order stays, and the win ratios, plans and tests
 * are fitted to it.
 */
#include "editor/organizer/KeptOrder.h"

#include "base/Json.h"
#include "base/Text.h"
#include "editor/dialogs/MessageSheets.h"
#include "editor/kit/RowList.h"
#include "editor/scene/Editor.h"
#include "editor/service/LevelMappingNetworkService.h"
#include "match3/model/LevelText.h"
#include "platform/Files.h"

#include <algorithm>

namespace ORVO::LevelEditor {

static const std::string File = LevelCopies + std::string("/") + KeptOrder::FileName;

void KeptOrder::Keep(const LevelCatalog& catalog) {
    KeptOrder kept;
    kept.Tag = catalog.MappingTag;
    kept.Order = catalog.LevelMapping;
    // Just the id and the win ratio count here; the mechanics stay empty, and TakeUp doesn't read
    // them for levels.
    for (const std::string& id : catalog.LevelsToSave)
        if (LevelPtr level = catalog.Find(Environment::Development, id))
            kept.Levels.push_back({id, level->winRatio, {}});
    for (const std::string& id : catalog.EmptyLevelSlotsToSave)
        if (auto slot = catalog.EmptyLevelSlots.find(id);
            slot != catalog.EmptyLevelSlots.end() && slot->second)
            kept.Places.push_back(*slot->second);
    // A tag that isn't empty is the sign for Find and TakeUp that tests were kept at all.
    if (catalog.AbTestsChanged && catalog.AbTests) {
        kept.TestsTag = LevelMappingNetworkService::Instance.TestsTag;
        kept.Tests = *catalog.AbTests;
    }
    for (const auto& [id, known] : catalog.CopiesToSave)
        if (LevelPtr copy = catalog.Find(Environment::Development, id))
            kept.Copies.push_back(*copy);
    // The order is always filled in, so whether it was changed can't be seen from the kept data
    // and is asked of the catalog.
    bool any = catalog.OrderChanged || !kept.Levels.empty() || !kept.Places.empty() ||
               !kept.TestsTag.empty() || !kept.Copies.empty();
    // No file counts as empty text. With nothing to keep and no file there, both are equal and the
    // disk isn't touched.
    std::string text = any ? ToJson(kept).Dump() : "", present = Files::Exists(File) ? Files::Read(File) : "";
    if (text == present)
        return;
    Files::MakeFolder(LevelCopies);
    if (any)
        Files::Write(File, text);
    else
        Files::Delete(File);
}

std::optional<KeptOrder> KeptOrder::Find(const LevelCatalog& catalog) {
    if (!Files::Exists(File))
        return {};
    KeptOrder kept;
    try {
        FromJson(Json::ParseOrThrow(Files::Read(File)), kept);
        // Inside the try, so that a copy that is refused puts the whole file aside before anything
        // reaches the catalog.
        for (const LevelViewEditor& copy : kept.Copies)
            Match3::CheckKinds(copy.definition);
    } catch (const Error& error) {
        // Left in its place, it would be overwritten or deleted by the next Keep.
        Files::SetAside(File);
        Tell("Level order",
             std::string("What was changed in the organizer and not saved can't be read: ") + error.what());
        return {};
    }
    // Under another tag an order alone is of no use: either it has arrived at the service, or
    // somebody else's stays.
    bool onlyOrder =
        kept.Levels.empty() && kept.Places.empty() && kept.TestsTag.empty() && kept.Copies.empty();
    return kept.Tag != catalog.MappingTag && onlyOrder ? std::nullopt : std::optional(kept);
}

// Where a planned place is found in an order of somebody else: as far behind the same level as it was. -1:
// another level stands there.
int KeptOrder::PlaceNow(int place, const LevelCatalog& catalog) const {
    if (!IsOutdated(catalog))
        return place;
    const std::vector<std::string>& now = catalog.LevelMapping;
    // Kept as A, B, empty, empty, a plan for place 3 goes back to B at 1. If B is now at 2, the
    // plan belongs at 2 + 3 - 1 = 4. With no level before it, the plan keeps its number.
    int before = place;
    while (before >= 0 &&
           (before >= int(Order.size()) || Order[std::size_t(before)] == LevelCatalog::EmptyPlace))
        --before;
    if (before >= 0) {
        auto found = std::find(now.begin(), now.end(), Order[std::size_t(before)]);
        place = found == now.end() ? -1 : int(found - now.begin()) + place - before;
    }
    const std::string* there = EntryAt(now, place);
    return there && *there == LevelCatalog::EmptyPlace ? place : -1;
}

void KeptOrder::TakeUp(LevelOrder& order) const {
    LevelCatalog& catalog = order.Catalog();
    const bool outdated = IsOutdated(catalog);
    // An equal order is left alone, as Rearrange would mark it as changed.
    if (!outdated && catalog.LevelMapping != Order)
        order.Rearrange(Order);
    for (const EmptyLevelSlot& plan : Levels)
        if (LevelPtr level = catalog.Find(Environment::Development, plan.id)) {
            order.SetWinRatio(level, plan.winRatio);
            // The file doesn't tell this, but the kept order does. In somebody else's order a
            // missing level proves nothing.
            if (!outdated && !catalog.IsInOrder(plan.id)) // it has lost its place
                level->balanceable = false;
        }
    for (EmptyLevelSlot plan : Places) {
        int place = 0;
        // The place is the number behind the last underscore: 12 for "Empty_12".
        if (!TryParseInt(plan.id.substr(plan.id.rfind('_') + 1), place))
            continue;
        if (place = PlaceNow(place, catalog); place < 0)
            continue;
        plan.id = "Empty_" + ToText(place);
        catalog.EmptyLevelSlots[plan.id] = std::make_shared<EmptyLevelSlot>(plan);
        catalog.EmptyLevelSlotsToSave.insert(plan.id);
    }
    if (!TestsTag.empty()) {
        LevelMappingNetworkService::Instance.TestsTag = TestsTag;
        // Comes after Rearrange, because KeepTests moves the indices from the kept order to the
        // one that stands in the catalog by now.
        order.KeepTests(Tests, Order);
    }
    for (const LevelViewEditor& copy : Copies) {
        catalog.Levels[Environment::Development][copy.id] = std::make_shared<LevelViewEditor>(copy);
        catalog.CopiesToSave[copy.id] = nullptr; // whoever has saved one since is asked about
    }
}

}
