/*
 * Builds a capsule with a clock icon, and on each update writes the time left until EndTime into
 * its text. The end may be changed while it runs.
 */
#include "events/EventTimer.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "session/ServerTime.h"

#include <algorithm>

namespace ORVO {

EventTimer& EventTimer::Build(SceneObject& parent, UI::Place place, float width) {
    SceneObject& capsule = UI::Area(parent, "Timer", place, {width, 56});
    UI::Dress(capsule, UI::Skins::Counter).TakesHits = false;
    UI::Picture(capsule, "icon/clock", UI::Left(-8, 0), {62, 62});
    auto& timer = capsule.Add<EventTimer>();
    timer.text = UI::Text(capsule, UI::Plain(""), {22, 0}, {width - 74, 44}, 32);
    return timer;
}

void EventTimer::OnUpdate() {
    std::int64_t left = EndTime - BackendSession::GetServerTimeMilliseconds();
    // Past the end the difference is negative: 5000 ms too late gives -5000, which is shown as 0.
    text->SetText(StringUtils::MilisecondsToTimeString(std::max<std::int64_t>(left, 0), 2));
}

}
