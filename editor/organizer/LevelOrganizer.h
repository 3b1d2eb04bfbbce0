#pragma once

#include "editor/organizer/LevelOrder.h"
#include "kit/dialogs/NavigationManager.h"
#include "platform/Controls.h"

namespace ORVO::LevelEditor {

class OrderView;

// The page on which the order of the game's levels is made, in several views of which one is shown. It covers
// the editor's table while it is open.
class LevelOrganizer : public Component, public INavigationHandler {
public:
    static LevelOrganizer& Build(SceneObject& canvas);

    void StartOrganizer();
    void GoToLevelEditor(); // asks first when something isn't saved
    void GoBack() override;
    void Save();
    void ShowView(int index);
    void RollOut(const LevelMappingAbTestVariant& variant); // its levels become those of the game
    OrderView& Shown() const { return *views[std::size_t(shown)]; }

    LevelOrder Order{EditorSession::Instance.Catalog};
    Signal<bool> Covers; // the table, or no longer

private:
    // One save: the order first, then what stands in it, side by side.
    struct Saving {
        BusyCounter::Guard Busy;
        int Awaited = 0;
        std::vector<std::string> Failures;
        std::string Outdated; // why only what belongs to levels can be saved, and not to places
    };
    void OnUpdate() override;
    void FitViews();
    void SendRecords(const std::string& outdated = "");
    void SendTests();
    void HasAnswer(const std::string& name, const std::string& failure);
    void LoadAgain();
    void FollowOrder(const std::string& reason);
    void LoadTests();
    void ReadTests(std::function<void(const std::string& failure)> complete);
    void RollOutNext(std::vector<LevelMappingAbTestVariantIndex> levels);
    void SetBusy(const char* with); // none: it can be worked on again
    void Close();

    std::vector<Ref<OrderView>> views;
    std::vector<Ref<Image>> tabs;
    int shown = 0;
    std::shared_ptr<Saving> saving;
    // While the order is loaded anew: A/B tests that aren't saved, and the order for which they were made.
    std::optional<std::pair<std::vector<LevelMappingAbTest>, std::vector<std::string>>> keptTests;
    Ref<SceneObject> content, shield; // the shield keeps hands off while something is saved or loaded
    Ref<Label> status, warning;       // the second tells what a place can't carry, in a line of its own
    std::string said, done;           // while it is busy, and of what came of it
};

}
