/*
 * Hangs the events into the house: the badges go into the left bar, the dialogs onto the canvas,
 * and callbacks tie both to the display.
 */
#include "events/EventsDisplay.h"

#include "events/LiveOpsEventWorldBadge.h"
#include "events/LiveOpsEventsUI.h"
#include "events/leaderboard/LeaderboardDisplay.h"
#include "events/piggybank/PiggyBankDisplay.h"
#include "events/starpass/StarPassDisplay.h"
#include "platform/Interface.h"
#include "world/Visit.h"
#include "world/WorldUI.h"

namespace ORVO {

void BuildEventsDisplay(SceneObject& canvas, WorldUI& display) {
    BuildStarPassDisplay(canvas, display);
    BuildLeaderboardDisplay(canvas, display);
    for (LiveOpsEventType type : {LiveOpsEventType::FirstTry, LiveOpsEventType::Grower,
                                  LiveOpsEventType::Stacker, LiveOpsEventType::Shuffle}) {
        auto& badge = LiveOpsEventWorldBadge::Build(display.LeftBar->Object(), type);
        // The lambdas capture the component that the reference names, not the loop's variable. So
        // they stay usable after this pass, for as long as the badge itself lives.
        display.LeftBadges.push_back(
            {badge.Object(), [&badge] { return badge.ShowOrHide(); }, [&badge] { return badge.IsDone(); }});
    }
    LiveOpsEventsUI& events = LiveOpsEventsUI::Build(canvas);
    events.Played.Add(display, [&display] { display.PlayClicked(); });
    display.Visit->AddSeries(Visit::Event, [&events] { return events.ShowEventIfAvailable(); });
    BuildPiggyBankDisplay(canvas, display);
}

}
