#pragma once

#include "platform/SceneObject.h"
#include "player/Resource.h"

#include <functional>
#include <string>

namespace ORVO {

class Animator;
class Template;

// A present that waits somewhere on the screen. Opened, it flies to the middle and shows what is in it.
class RewardsPresent : public Component {
public:
    Ref<ORVO::Animator> Animator;   // may be absent
    const Template* Look = nullptr; // what it is a copy of: another copy does the flying
    bool HasPreFlyAnimation = false;

    Resources Rewards; // they are the player's already: opening it only shows them
    bool Opened = false;

    // The title is a term. The callback runs when everything has been collected.
    void Open(const std::string& title, std::function<void()> opened, bool isLargeOccasion = false);
    // First something of its own: `beforeFlight` runs when that has ended.
    void OpenWithPreFlyAnimation(const std::string& title, std::function<void()> beforeFlight,
                                 std::function<void()> opened);

    // In each paper there is in the pictures: "small", "medium-violet" …
    static const Template& In(const std::string& paper);
    static const Template& Small() { return In("small"); }
    static const Template& Large() { return In("large"); }

protected:
    void ListClipEvents(ClipEvents& events) override;

private:
    void Fly();
    std::string title;
    std::function<void()> beforeFlight, openedCallback;
};

}
