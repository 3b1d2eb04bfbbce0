#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

class Image;
class Label;
class UiRect;
struct GuestBookFriendsReservation;

// Tells at the end of a level that a guest has come.
class NewGuestBanner : public Component {
public:
    void Show(); // once, if there is one
    void Hide();

    static NewGuestBanner& Build(SceneObject& parent);

private:
    void FindPlace();
    Ref<UiRect> card;
    Ref<Image> guest;
    bool showing = false;
};

// Shows the new guest in the world, or the friend who has followed an invitation, and leads to the guest
// book: the picture flies to its bell.
class NewGuestPopup : public Component {
public:
    bool ShowPopup(); // whether there is one to be shown

    static NewGuestPopup& Build(SceneObject& canvas);

protected:
    void OnStart() override;

private:
    void ShowFriend(const GuestBookFriendsReservation& arrived);
    void FlyToBell();
    void MakeWay(); // nothing lies over a scene; the bell tells of the guest as well
    void End();
    Ref<Image> guest;
    Ref<Label> greeting; // of a friend
    Sequence visit;
    BusyCounter::Guard floor; // while it speaks
    bool showing = false;
};

}
