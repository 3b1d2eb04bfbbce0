#pragma once

#include "platform/SceneObject.h"

#include <string>

namespace ORVO {

class Label;
class Template;

// Writes every picture, material and page that is loaded into "object-list.txt" of the data folder, behind
// what stands there.
void ListAllObjectsInScene();

// How long a frame takes, and nothing else.
class FPSDisplay : public Component {
public:
    static FPSDisplay& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    float deltaTime = 0; // smoothed
    Ref<Label> text;
};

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

// Shows a template as the skin of a season has it. The skin is fetched from the server that `--content`
// names, or else from `assets/content`.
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
