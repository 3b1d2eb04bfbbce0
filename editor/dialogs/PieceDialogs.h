#pragma once

#include "editor/kit/RowList.h"
#include "match3/model/LevelView.h"

namespace ORVO::LevelEditor {

// What can be in a mystery bag, and how often, against the others. The level has it after "Continue".
class MysteryBagSettingsDialog : public Sheet {
public:
    void Build();
    void OpenDialog();

private:
    void AddRow(SceneObject& row, int index);
    void Refresh();
    void Continue();
    struct Entry {
        Match3::MysteryBagType Type;
        std::string Chance; // as it is typed
    };
    std::vector<Entry> entries;
    std::vector<Ref<TextField>> chances; // of all rows
    Ref<RowList> list;
};

// The colours that every boom box of the level has to be hit with.
class BoomBoxDialog : public Sheet {
public:
    void Build();
    void OpenDialog();

private:
    void Continue();
    std::vector<Ref<PictureSwitch>> colors; // in their order
};

}
