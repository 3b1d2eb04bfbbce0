#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <string>

namespace ORVO {

class LoadingDoors;

// Leads from one scene to the next, behind the loading doors. The one instance outlives every scene.
class SceneChange : public Component {
public:
    static Ref<SceneChange> Instance;

    // With false the new scene opens the doors itself, when it has what it needs.
    void LoadScene(const std::string& sceneName, bool autoOpenLoadingScreen);
    void OpenLoadingScreen();
    static bool AreDoorsShut(); // nobody sees what happens behind them
    std::string PreviousScene;
    Ref<LoadingDoors> Doors;

    // Counts the frames of two seconds, after a while, and reports them.
    void MeasureFPS(float delay);

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Routine LoadSequence(std::string sceneName, bool autoOpenLoadingScreen);
    void LeadToStart();

    RoutineHandle loading;
    bool fpsMeasuring = false;
    int fpsFrames = 0;
    float fpsDeltaTime = 0;
    Tween fpsDelay;
};

}
