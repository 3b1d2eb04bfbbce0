#pragma once

#include "platform/SceneObject.h"
#include "player/events/LeaderBoard.h"

namespace ORVO {

class EventTimer;
class Image;
class Label;
class RecentScore;

// The leaderboard at the side of the house: first its gate, then the player's place, and what the last level
// has brought.
class LeaderboardBadge : public Component {
public:
    static LeaderboardBadge& Build(SceneObject& bar);

    Ref<SceneObject> Cup, GateLock, Notification;
    Ref<Image> Frame, WarningIcon;
    Ref<Label> PositionNumber;
    Ref<RecentScore> NewScore;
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
