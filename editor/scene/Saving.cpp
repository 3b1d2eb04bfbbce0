#include "editor/scene/Saving.h"

#include "editor/dialogs/MessageSheets.h"
#include "editor/scene/Editor.h"
#include "editor/service/LevelMappingNetworkService.h"

#include <memory>

namespace ORVO::LevelEditor {

namespace {

using Outcome = LevelMappingNetworkService::Outcome;

// One step after the other, so that the order never names a level that isn't there.
struct Saving : std::enable_shared_from_this<Saving> {
    LevelPtr Level;
    bool ToDevelopment = false;
    std::optional<int> Place;
    std::string Displaced; // the id that stood there when the place was chosen
    std::string Thumbnail;
    LevelPtr Opened; // what lay on the table then, and its name
    std::string OpenedName;

    static LevelMappingNetworkService& Service() { return LevelMappingNetworkService::Instance; }

    // Goes on with the next step, or says why there is none.
    auto Then(void (Saving::*next)()) {
        return [self = shared_from_this(), next](const Outcome& outcome) {
            if (outcome.Done)
                (self.get()->*next)();
            else
                Tell("Level", "The level could not be saved: " + outcome.Reason);
        };
    }

    // The order may have been loaded again since.
    bool PlaceHasMoved() const {
        const std::vector<std::string>& order = EditorSession::Instance.Catalog.LevelMapping;
        return std::size_t(*Place) >= order.size() || order[std::size_t(*Place)] != Displaced;
    }

    void Begin() {
        LevelCatalog& catalog = EditorSession::Instance.Catalog;
        if (Place) {
            if (PlaceHasMoved())
                return Tell("Level", "The order of the levels has changed, so nothing was saved. Choose the "
                                     "place once more.");
            auto slot = catalog.EmptyLevelSlots.find("Empty_" + std::to_string(*Place));
            if (LevelPtr displaced = catalog.Find(Environment::Development, Displaced))
                Level->winRatio = displaced->winRatio;
            else if (slot != catalog.EmptyLevelSlots.end() && slot->second)
                Level->winRatio = slot->second->winRatio;
        }
        Service().SaveLevelToServer(*Editor::Instance, Level, ToDevelopment,
                                    Then(Place ? &Saving::SaveOrder : &Saving::SaveThumbnail));
    }

    void SaveOrder() {
        if (PlaceHasMoved())
            return Tell("Level", "The level is saved, but not in the order of the game, which has changed. "
                                 "Choose the place once more.");
        if (Displaced == Level->id)
            return SaveThumbnail();
        auto order = std::make_shared<std::vector<std::string>>(EditorSession::Instance.Catalog.LevelMapping);
        (*order)[std::size_t(*Place)] = Level->id;
        Service().SaveLevelMappingToServer(
            *Editor::Instance, *order, [self = shared_from_this(), order](const Outcome& outcome) {
                if (!outcome.Done)
                    return Ask("The level is saved, but not in the order of the game: " + outcome.Reason +
                                   "\nLoad the levels again?",
                               [] { Editor::Instance->LoadLevels(); });
                EditorSession::Instance.Catalog.LevelMapping = *order;
                self->KeepDisplaced();
            });
    }

    void KeepDisplaced() {
        LevelPtr displaced = EditorSession::Instance.Catalog.Find(Environment::Development, Displaced);
        if (!displaced)
            return SaveThumbnail();
        displaced->winRatio = 0;
        displaced->balanceable = false;
        Service().SaveLevelToServer(*Editor::Instance, displaced, true, Then(&Saving::SaveThumbnail));
    }

    void SaveThumbnail() {
        if (Thumbnail.empty())
            return Finish();
        Service().UploadThumbnail(*Editor::Instance, Level->id, Thumbnail, Then(&Saving::Finish));
    }

    void Finish() {
        // The designer may have gone on to another level, which keeps its own name.
        if (Editor::Table.Level == Opened && Editor::Table.LevelName == OpenedName) {
            Editor::Table.LevelName = Level->id;
            Editor::Table.Level = Level;
        }
        Editor::Instance->Saved(Level->id);
    }
};

}

void SaveTable(const std::string& name, const std::string& environment, std::optional<int> place) {
    Editor& editor = *Editor::Instance;
    const EditorSession& session = EditorSession::Instance;
    auto saving = std::make_shared<Saving>();
    saving->ToDevelopment = environment == Environment::Development;
    if (!saving->ToDevelopment && !session.May(DesignerRole::Write) && session.Catalog.IsInOrder(name))
        return Tell("Level", "You are not allowed to save a level that is part of the level order.");
    saving->Level = editor.MakeRecord(name, false);
    if (!saving->Level)
        return;
    saving->Place = place;
    if (place)
        saving->Displaced = session.Catalog.LevelMapping[std::size_t(*place)];
    saving->Opened = Editor::Table.Level;
    saving->OpenedName = Editor::Table.LevelName;
    if (!editor.TakesPictures())
        saving->Thumbnail = editor.TakeScreenShot();
    if (session.Catalog.Find(environment, name))
        Ask("Overwrite this level?\n" + name, [saving] { saving->Begin(); });
    else
        saving->Begin();
}

}
