#pragma once

#include "kit/dialogs/Dialog.h"
#include "kit/widgets/ContentTab.h"
#include "platform/Busy.h"
#include "platform/Tween.h"
#include "social/guestbook/FriendsPage.h"

#include <array>
#include <vector>

namespace ORVO {

class GuestBookLessons;
class GuestBookRoom;
class FriendRoom;
class Image;
class ScrollView;

// The guest book: the rooms of the house with their guests, friends who can be invited, and friends who have
// invited the player. What happens at the desk is told every few seconds, or as soon as nobody waits any
// more.
class GuestBookDialog : public Dialog, public ITabChangeHandler {
public:
    enum { RoomsTab, FriendsTab, InvitationsTab };

    bool OpenDialog() override;
    void OnDialogOpened() override;
    bool OpenForNewRoom(); // unless the player has seen them all open
    bool CloseDialog() override;
    void ChangeTab(int tabToChangeTo) override;

    static GuestBookDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;
    void OnDisable() override;

private:
    void OnGuestBookChanged(int roomsBefore);
    void LockFrom(int known); // those behind open before the player's eyes
    void ShowRooms();
    void Teach();
    void Reveal(const GuestBookRoom& room);
    float Hidden() const;
    float PositionOf(const SceneObject& room) const;
    float LeftInView(const SceneObject& room) const;
    void OnDeskUsed(bool tellNow);
    void ScrollToWork(bool animated);
    void ShowWhole(const SceneObject& room);
    void LoadFriends();
    void ShowFriends();

    std::array<Ref<ContentTab>, 3> tabs;
    std::array<Ref<TabContentPanel>, 3> pages;
    std::vector<Ref<GuestBookRoom>> rooms;
    Ref<FriendRoom> friendRoom;
    Ref<GuestBookLessons> lessons;
    Ref<ScrollView> strip;
    Ref<Image> spinner;
    Ref<SceneObject> locked, invited; // the second marks the tab where an invitation waits

    bool loading = false;
    std::vector<FriendsPage::Friend> friends;
    Tween telling;                 // when it is due
    BusyCounter::Guard newRoom;    // is coming into view, to be opened there
    BusyCounter::Guard currencies; // guests pay into a counter that the player sees
    float untilTick = 0;
};

}
