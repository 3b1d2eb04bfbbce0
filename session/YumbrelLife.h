#pragma once

#include "base/Random.h"
#include "platform/SceneObject.h"

#include <memory>
#include <vector>

namespace ORVO {

class Worker;

namespace Match3 {
struct LevelView;
struct PreviousGridState;
}

// The game beyond its scenes. Whatever waits for an answer from outside, and must not end with the scene,
// belongs to it.
class YumbrelLife : public Component {
public:
    static Ref<YumbrelLife> Instance;

    // Back to a profile as on the first day, which the next login fills.
    static void ResetPlayer(bool wipeData);

    // --- Levels ---
    std::unique_ptr<Match3::LevelView> Level; // the player's current one, as the backend sent it last
    bool FinishedLoadStartLevel = false;      // the next level has come; the world opens the doors then
    SharedRandom Random;                      // behind everything that the rules leave to chance
    std::vector<std::unique_ptr<Worker>> CalculateScoreThreads; // rank moves; end with the level's scene
    std::vector<std::shared_ptr<Match3::PreviousGridState>> PreviousGridStates; // to undo moves
    bool AutoPlay = false;                                                      // the game makes the moves

    std::int64_t lastInboxPull = 0; // by the server's clock

    YumbrelLife();
    ~YumbrelLife() override;

protected:
    void OnPause(bool paused) override;
    void OnQuit() override;
    void OnDestroy() override;
};

}
