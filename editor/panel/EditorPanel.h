#pragma once

#include "editor/grid/LayerFilter.h"
#include "editor/kit/EditorKit.h"

#include <map>
#include <string>
#include <vector>

namespace ORVO::LevelEditor {

// Beside the table: pages of brushes and settings, the brush in hand, what can be hidden, and the commands.
// Each page is built by whoever knows it:
//
//     SceneObject& page = panel.AddPage("Level");
class EditorPanel : public Component {
public:
    static EditorPanel& Build(SceneObject& canvas);
    static constexpr float Width = 600;
    static constexpr float AbovePages = 166, BelowPages = 446; // the pages have all the room in between

    // Its tab comes behind those that are there already.
    SceneObject& AddPage(const std::string& name);
    void ShowPage(const std::string& name);
    const std::string& Page() const { return page; }
    void GoBack(); // out of a field, then empties the hand, then asks to leave

    // A button that paints with the brush of that name.
    void AddBrush(SceneObject& page, const std::string& brush, int inRow);

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void AddSettingsOfPieces();
    void AddNeighbour(const char* name, int step, UI::Place place);
    void BuildLayers();
    void BuildCommands();
    void Refresh(); // what is chosen has changed
    void SayBrush();
    std::string BrushUnderPointer() const; // in words; "" when there is none
    void AskToDelete();
    void SetLogInStatus();
    void RemindOfSaving(bool on); // by the button's own movement

    struct Tab {
        std::string Name;
        Ref<SceneObject> Page;
        Ref<Image> Mark;
    };
    struct BrushButton {
        std::string Name;
        Ref<Image> Picture, Mark;
    };
    std::vector<Tab> tabs;
    std::vector<BrushButton> brushes;
    std::map<LayerFilter::Layer, Ref<Label>> layers;
    std::map<int, Ref<SceneObject>> neighbours; // buttons to the level before, and to the next
    std::string page, pointedBrush;             // the second in words, while the pointer is on its button
    Ref<SceneObject> tabRow, saveButton, deleteButton, organizerButton, finishButton;
    Ref<TextField> levelName;
    Ref<Label> levelText, brushText;
    Ref<Image> selected;
    std::string randomGrid; // as the last press on "Random" left the table: nobody's work
};

}
