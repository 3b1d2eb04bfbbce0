#pragma once

#include "editor/kit/EditorKit.h"
#include "editor/organizer/LevelOrder.h"

namespace ORVO::LevelEditor {

class OrderView;

// Where a level is loaded from, or saved to. What the designer may not use isn't offered.
class SelectEnvironmentDialog : public Sheet {
public:
    void Build();
    void OpenDialog(bool saving);

protected:
    void OnDisable() override;

private:
    const char* Chosen() const;
    void Continue();
    void Save();
    void SaveAs();
    Ref<Toggle> toggles[4];
    Ref<SceneObject> continueButton, saveButton, saveAsButton;
};

// The levels of one environment. In the order of the game come first those that are in it.
class LevelNameSelectDialog : public Sheet {
public:
    void Build();
    // `exclude`: ids that can't be chosen now.
    void OpenToLoad(const std::string& environment, std::function<void(LevelPtr)> load,
                    std::vector<std::string> exclude = {});
    void OpenToSave(const std::string& environment, const std::string& name,
                    std::function<void(const std::string&)> save);

private:
    void Open(const std::string& environment, const std::vector<std::string>& exclude);
    void FilterItems();
    void Accept();

    std::string environment;
    std::vector<std::pair<std::string, std::string>> items; // label and id
    std::vector<std::string> shownIds;
    std::string selected; // an id of this opening
    std::function<void(LevelPtr)> load;
    std::function<void(const std::string&)> save;
    Ref<TextField> filter;
    Ref<TextList> list;
    Ref<Label> none;       // says why the list is empty
    bool allTaken = false; // no level is left to choose
    Ref<SceneObject> loadButton, saveButton;
};

// Puts a level into a place of the game's order.
class SaveLevelDevelopmentDialog : public Sheet {
public:
    void Build();
    void OpenDialog(const std::string& name);

private:
    void Save();
    Ref<TextField> levelName;
    LevelCatalog shown; // the order, and behind it the levels without a place
    LevelOrder order{shown};
    Ref<OrderView> places;
};

// The copies that saves and test plays leave on this machine.
class OpenFileDialog : public Sheet {
public:
    void Build();
    void OpenDialog();

private:
    void Continue();
    Ref<TextList> files;
};

// "a" before "A" before "b".
bool ComesBefore(const std::string& a, const std::string& b);

}
