#include "editor/service/EditorSession.h"

#include "base/Contains.h"
#include "platform/Http.h"

#include <algorithm>

namespace ORVO::LevelEditor {

EditorSession EditorSession::Instance;
BusyCounter EditorSession::Saves("editor saves");

LevelPtr LevelCatalog::Find(const std::string& environment, const std::string& id) const {
    auto levels = Levels.find(environment);
    if (levels == Levels.end())
        return nullptr;
    auto level = levels->second.find(id);
    return level != levels->second.end() ? level->second : nullptr;
}

int LevelCatalog::PlaceOf(const std::string& id) const {
    const auto place = std::find(LevelMapping.begin(), LevelMapping.end(), id);
    return place == LevelMapping.end() ? 0 : int(place - LevelMapping.begin()) + 1;
}

int LevelCatalog::NumberOf(const std::string& id) const {
    const int place = PlaceOf(id);
    return place - int(std::count(LevelMapping.begin(), LevelMapping.begin() + place, EmptyPlace));
}

bool LevelCatalog::HasUnsaved() const {
    return OrderChanged || AbTestsChanged || !LevelsToSave.empty() || !CopiesToSave.empty() ||
           !EmptyLevelSlotsToSave.empty() || !Moves.empty();
}

bool EditorSession::May(const char* role) const { return Contains(UserRoles, role); }

void EditorSession::LogOut() {
    SaveWasCut = SaveWasCut || Saves.Busy();
    LoggedIn = false;
    UserRoles.clear();
    Http::ClearCookies();
    LoggedOut();
}

}
