#pragma once

#include "platform/SceneObject.h"

#include <string>

namespace ORVO {

class Template;

// Writes every picture, material and page that is loaded into "object-list.txt" of the data folder, behind
// what stands there.
void ListAllObjectsInScene();

// A scene that costs something to draw: how fast does this device turn so many pictures?
class Benchmark : public Component {
public:
    static void Build();

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<SceneObject> Setup1, Setup2; // one of them is shown
};

// Shows a dialog's template as the skin of a season has it.
class SkinnableTest : public Component {
public:
    std::string ActiveSeason;
    const Template* DialogPrefab = nullptr;
    void ActivateDialogPrefabSkin();
    static void Build();

protected:
    void OnStart() override;
};

}
