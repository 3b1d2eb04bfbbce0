#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"

#include <functional>
#include <string>

namespace ORVO {

class Button;
class StoryChapter;

// What the first visits to the house explain: where to play on, where the story book and the guest book are,
// and that some things take their time.
class VisitLessons : public Component {
public:
    static Ref<VisitLessons> Instance;

    void ShowPlayButtonTutorial(float after = 0.5f);
    static bool KnowsHowToPlayOn();
    bool ExplainWait(); // for a task that takes its time; false when the player knows
    bool ShowStoryBookTutorial(const std::string& term); // false when the player knows the way
    void LeadToStoryBook(const StoryChapter& chapter);   // that has just begun
    void ShowGuestbookTutorial(const std::string& term);
    std::function<bool()> ShowNewGuest; // who has just come; set by whoever brings the guest book
    void AwaitGuestBook();              // its first room is on the way: nothing else counts until it is there
    Ref<SceneObject> AwaitsGuestBook;   // says so when that takes long

protected:
    int CreateOrder() const override { return -3; }
    void OnCreate() override;
    void OnUpdate() override;

private:
    void PointAtButton(Button& button, const std::string& term, Vec2 textPosition);
    void OnGuestBookChanged(int roomsBefore);
    BusyCounter::Guard guestBookWait;
};

}
