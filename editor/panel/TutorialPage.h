#pragma once

#include "editor/kit/RowList.h"
#include "match3/model/LevelView.h"

namespace ORVO::LevelEditor {

class EditorPanel;

// The lesson that a level begins with: what it says, where, which cells it shows, and the move that it asks
// for. The cells of the step that is being edited are chosen on the table.
class TutorialPage : public Component {
public:
    static void Add(EditorPanel& panel);

private:
    void BuildList();
    void BuildStep();
    void BuildPopup();
    void Refresh();

    using Step = Match3::Match3TutorialStepView;
    Step* Edited() const; // none while no step is open
    void AddStep();
    void Edit(int index);
    void Move(int index, int by);
    void Remove(int index);
    void TakeCell(Point cell);
    void ToggleRecording();
    void ShowPopup();

    bool recording = false; // the two ends of the move are being chosen
    bool showsPopup = true;
    std::vector<Ref<Label>> names; // by row
    Ref<RowList> list;
    Ref<SceneObject> step, popup;
    Ref<TextField> name, textKey;
    Ref<Label> matchText, popupText;
};

}
