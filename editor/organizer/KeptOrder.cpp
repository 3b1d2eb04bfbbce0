#include "editor/organizer/KeptOrder.h"

#include "base/Json.h"
#include "editor/scene/Editor.h"
#include "editor/service/LevelMappingNetworkService.h"
#include "platform/Files.h"

namespace ORVO::LevelEditor {

static const std::string File = LevelCopies + std::string("/") + KeptOrder::FileName;

void KeptOrder::Keep(const LevelCatalog& catalog) {
    KeptOrder kept;
    kept.Tag = catalog.MappingTag;
    kept.Order = catalog.LevelMapping;
    for (const std::string& id : catalog.LevelsToSave)
        if (LevelPtr level = catalog.Find(Environment::Development, id))
            kept.Levels.push_back({id, level->winRatio, {}});
    for (const std::string& id : catalog.EmptyLevelSlotsToSave)
        if (auto slot = catalog.EmptyLevelSlots.find(id);
            slot != catalog.EmptyLevelSlots.end() && slot->second)
            kept.Places.push_back(*slot->second);
    if (catalog.AbTestsChanged && catalog.AbTests) {
        kept.TestsTag = LevelMappingNetworkService::Instance.TestsTag;
        kept.Tests = *catalog.AbTests;
    }
    for (const auto& [id, known] : catalog.CopiesToSave)
        if (LevelPtr copy = catalog.Find(Environment::Development, id))
            kept.Copies.push_back(*copy);
    bool any = catalog.OrderChanged || !kept.Levels.empty() || !kept.Places.empty() ||
               !kept.TestsTag.empty() || !kept.Copies.empty();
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
    std::optional<Json> read = Files::Exists(File) ? Json::Parse(Files::Read(File)) : std::nullopt;
    if (!read)
        return {};
    auto kept = FromJson<KeptOrder>(*read);
    return kept.Tag == catalog.MappingTag ? std::optional(kept) : std::nullopt;
}

void KeptOrder::TakeUp(LevelOrder& order) const {
    LevelCatalog& catalog = order.Catalog();
    if (catalog.LevelMapping != Order)
        order.Rearrange(Order);
    for (const EmptyLevelSlot& plan : Levels)
        if (LevelPtr level = catalog.Find(Environment::Development, plan.id)) {
            order.SetWinRatio(level, plan.winRatio);
            if (!catalog.IsInOrder(plan.id)) // it has lost its place
                level->balanceable = false;
        }
    for (const EmptyLevelSlot& place : Places) {
        catalog.EmptyLevelSlots[place.id] = std::make_shared<EmptyLevelSlot>(place);
        catalog.EmptyLevelSlotsToSave.insert(place.id);
    }
    if (!TestsTag.empty()) {
        LevelMappingNetworkService::Instance.TestsTag = TestsTag;
        catalog.AbTests = Tests;
        catalog.AbTestsChanged = true;
    }
    for (const LevelViewEditor& copy : Copies) {
        catalog.Levels[Environment::Development][copy.id] = std::make_shared<LevelViewEditor>(copy);
        catalog.CopiesToSave[copy.id] = nullptr; // whoever has saved one since is asked about
    }
}

}
