#pragma once

#include "platform/SceneObject.h"
#include "player/events/LeaderBoard.h"

namespace ORVO {

class EventTimer;
class Image;
class Label;

// The leaderboard at the side of the house: first its gate, then the player's place, and what the last level
// has brought.
class LeaderboardBadge : public Component {
public:
    static LeaderboardBadge& Build(SceneObject& bar);

    Ref<SceneObject> Cup, GateLock, Notification, NewScore;
    Ref<Image> Frame, WarningIcon;
    Ref<Label> PositionNumber, NewScoreText;
    Ref<EventTimer> Timer;
    Ref<SceneObject> ResultsText;

    bool ShowOrHide();
    void AddRecentScore();
    void OnClick();

protected:
    void OnUpdate() override;

private:
    LeaderboardState state = LeaderboardState::None;
};

}
