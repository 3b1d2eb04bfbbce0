#pragma once

#include "editor/kit/EditorKit.h"
#include "editor/organizer/AbTests.h"

namespace ORVO::LevelEditor {

class OrderView;

// Gives the variants of a test levels of their own at one place of the order.
class SelectAbTestVariantDialog : public Sheet {
public:
    void Build();
    void OpenDialog(OrderView& view, int test, int place);

protected:
    void OnDisable() override; // the place isn't marked any more

private:
    void AddLevelToVariant(int variant); // from the playground
    void CopyLevelToVariant(int variant);
    void Put(int variant, const LevelViewEditor& level);

    struct Row {
        Ref<SceneObject> Object;
        Ref<Label> Level;
    };
    Row rows[AbTests::MostLevels];
    Ref<Label> title;
    Ref<OrderView> view;
    int test = 0, place = 0;
};

// Chooses a variant to look at.
class SelectAbTestDialog : public Sheet {
public:
    using Show = std::function<void(const std::string& caption, const LevelMappingAbTestVariant&)>;
    void Build();
    void OpenDialog(Show newShow);

private:
    void SelectAbTest();
    void Continue();
    Ref<DropDown> tests, variants;
    Show show;
};

}
