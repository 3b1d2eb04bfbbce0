#pragma once

#include "editor/service/EditorSession.h"

namespace ORVO::LevelEditor {

// The order of the game's levels in the hands of a designer, who moves them about, plans places for levels to
// come and sets how many attempts should be won at each place. That win ratio belongs to the place: whatever
// comes there takes it over. All of it happens in the session's catalog, and reaches the service by a save.
class LevelOrder {
public:
    explicit LevelOrder(LevelCatalog& catalog) : catalog(catalog) {}

    int Count() const { return int(catalog.LevelMapping.size()); }
    bool IsEmpty(int place) const;
    // None at an empty place. One that was deleted still has its name there.
    LevelPtr LevelAt(int place) const;
    EmptyLevelSlot& SlotAt(int place); // what is planned there; at first nothing
    const std::string& NameAt(int place) const { return catalog.LevelMapping[std::size_t(place)]; }
    std::string TitleAt(int place) const; // for lists: the name, and what is wrong with that level
    int WinRatioAt(int place);

    void SetWinRatio(int place, int ratio);
    void SetWinRatio(const LevelPtr& level, int ratio);          // also of one that isn't in the order
    void ToggleMechanic(int place, const std::string& mechanic); // of an empty place
    void Append() { Insert(Count()); }
    void Insert(int place); // an empty one, before the one that is there now
    void Put(int place, const LevelPtr& level);
    void Remove(int place); // a level leaves an empty place behind, an empty place goes
    void Swap(int a, int b);
    void Rearrange(std::vector<std::string> ids); // all at once

    // As the service has them. They follow what has moved here since.
    void TakeTests(std::vector<LevelMappingAbTest> tests);
    // As they were made for an older order. They stay with their levels.
    void KeepTests(std::vector<LevelMappingAbTest> tests, const std::vector<std::string>& before);

    LevelCatalog& Catalog() const { return catalog; }

private:
    std::shared_ptr<EmptyLevelSlot>& Record(int place);
    void MarkLevel(const std::string& id);
    void Displace(const LevelPtr& level);
    void MovePlan(int from, int to);
    void MoveTests(std::function<int(int)> newPlace);

    LevelCatalog& catalog;
};

}
