#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class EventTimer;
class Image;
class RecentScore;

// The season at the side of the house: the time that is left, and the stars that the last level has brought.
// Between two seasons it calls for the last chance while there is one.
class SeasonalBadge : public Component {
public:
    static SeasonalBadge& Build(SceneObject& bar);

    Ref<SceneObject> Medal, ExclamationMark;
    Ref<EventTimer> Timer;
    Ref<RecentScore> NewScore;

    bool ShowOrHide();
    void AddRecentScore();
    void OnClick();

protected:
    void OnUpdate() override;

private:
    double attractAt = 0; // the next time
};

}
