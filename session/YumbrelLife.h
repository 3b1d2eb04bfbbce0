#pragma once

#include "base/OrderedMap.h"
#include "base/Random.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"

#include <memory>
#include <string>
#include <vector>

namespace ORVO {

class LoadingDoors;
class Worker;
struct EmptyLevelSlot;
struct LevelViewEditor;

namespace Match3 {
struct LevelView;
struct PreviousGridState;
}

// The game itself: the one object that outlives every scene. It starts everything up, changes scenes behind
// the loading doors, and keeps what has to last from one scene to the next. Whatever waits for an answer
// from outside and must not end with the scene belongs to it.
class YumbrelLife : public Component, public ParameterSource {
public:
    static Ref<YumbrelLife> Instance;

    // Every scene calls this first; only the first call does anything. `coreOnly` leaves the canvases and the
    // services outside to the start screen, which shows how far they are.
    static void Initialize(bool coreOnly);
    void InitializeCore();
    void InitializeGame();
    void InitializeRemoteSDKs();
    void InitializeAppsflyer(); // only once the player has accepted the privacy policy

    // With false the new scene opens the doors itself, when it has what it needs.
    void LoadScene(const std::string& sceneName, bool autoOpenLoadingScreen);
    void LoadMatch3Level(int level);
    void OpenLoadingScreen();
    std::string PreviousScene;

    // Back to a profile as on the first day, which the next login fills.
    void ResetPlayer(bool wipeData);
    // Before the game starts over: ends what could stand in its way, and opens the doors.
    void HideGameDialogs();

    // Counts the frames of two seconds, after a while, and reports them.
    void MeasureFPS(float delay);

    std::optional<std::string> GetParameterValue(const std::string& name) override;

    // --- Levels ---
    std::unique_ptr<Match3::LevelView> Level; // the player's current one, as the backend sent it last
    bool FinishedLoadStartLevel = false;      // the next level has come; the world opens the doors then
    SharedRandom Random;                      // behind everything that the rules leave to chance
    std::vector<std::unique_ptr<Worker>> CalculateScoreThreads; // rank moves; end with the level's scene
    std::vector<std::shared_ptr<Match3::PreviousGridState>> PreviousGridStates; // to undo moves
    bool AutoPlay = false;                                                      // the game makes the moves

    // --- Level editor ---
    bool LevelEditorLoggedIn = false;
    std::vector<std::string> userRoles;
    std::vector<std::string> EditorLevelMapping; // ids of the levels, in the order of play
    OrderedMap<std::string, OrderedMap<std::string, std::shared_ptr<LevelViewEditor>>> EditorLevels;
    OrderedMap<std::string, std::shared_ptr<EmptyLevelSlot>> EditorEmptyLevelSlots;

    std::int64_t lastInboxPull = 0; // by the server's clock

    YumbrelLife();
    ~YumbrelLife() override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void OnPause(bool paused) override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    Routine LoadSequence(std::string sceneName, bool autoOpenLoadingScreen);

    bool coreInitialized = false;
    bool gameInitialized = false;
    Ref<LoadingDoors> loadingDoors;
    RoutineHandle loading;

    bool fpsMeasuring = false;
    int fpsFrames = 0;
    float fpsDeltaTime = 0;
    Tween fpsDelay;
};

}
