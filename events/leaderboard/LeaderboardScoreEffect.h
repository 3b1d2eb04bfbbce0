#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

class Label;

// Above a firefly on the board: the points that it brings for the leaderboard.
class LeaderboardScoreEffect : public Component {
public:
    static LeaderboardScoreEffect& Build(SceneObject& parent);

    Ref<Label> ScoreText;
    // Counts on to so many; a smaller number begins anew. It goes by itself when no more come.
    void Show(Vec3 place, int points);
    int Score() const { return score; }

private:
    void OnUpdate() override;
    void SetScore(int amount);

    int score = 0, target = 0;
    float counter = 0;
    double shownUntil = 0;
    Sequence fading;
};

}
