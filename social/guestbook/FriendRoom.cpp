#include "social/guestbook/FriendRoom.h"

#include "kit/Skins.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "player/calls/GuestCalls.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "session/ServerTime.h"
#include "social/friends/Avatars.h"
#include "social/guestbook/GuestBookRoom.h"

namespace ORVO {

void FriendRoom::Refresh() {
    bool isTaken = !Book().FriendsRooms.empty();
    ChangeState(!isTaken ? Book().ArrivedFriend() ? State::Arrived : State::Empty
                : Book().FriendsRooms.front().TimeLeft(BackendSession::GetServerTimeMilliseconds()) > 0
                    ? State::Occupied
                    : State::CheckOut);
}

void FriendRoom::ChangeState(State next) {
    State before = std::exchange(state, next);
    bool stays = next == State::Occupied || next == State::CheckOut;
    std::string name, avatar;
    if (stays) {
        const GuestBookFriendGuest& guest = Book().FriendsRooms.front().Guest;
        name = guest.Name, avatar = guest.ImageUrl;
    } else if (next == State::Arrived) {
        name = Book().ArrivedFriend()->Name, avatar = Book().ArrivedFriend()->AvatarUrl;
    }
    Localiser& words = *title->Get<Localiser>();
    words.SetEnabled(next == State::Empty); // whoever stays is no word of ours, whenever the page is shown
    if (next == State::Empty)
        words.SetTerm(Book().ExpectsFriend() ? "DIALOGS/GUESTBOOK/WAITING" : "DIALOGS/GUESTBOOK/FRIEND_ROOM");
    else
        title->SetText(name.empty() ? Localisation::Translate("DEFAULT_PLAYER_NAME") : name);
    using View = GuestWindow::View;
    window->Show(stays ? View::Staying : next == State::Arrived ? View::Arrived : View::Empty);
    if (stays || next == State::Arrived)
        Avatars::Show(*window->Guest, avatar);
    timer->SetActive(next == State::Occupied);
    inviteButton->Object().SetActive(next == State::Empty);
    checkInButton->Object().SetActive(next == State::Arrived);
    checkOutButton->Object().SetActive(stays);
    checkOutButton->Interactable = next == State::CheckOut;

    // What they leave behind lasts for a while.
    const Resources* rewards = stays ? &Book().FriendsRooms.front().Rewards : nullptr;
    const CatalogItem* item =
        rewards && !rewards->empty() ? CurrentTitle().ItemCatalog.Find(rewards->front().ID) : nullptr;
    bool lasts = item && item->CustomData && item->CustomData->value > 0;
    gift->SetActive(next == State::CheckOut && lasts);
    smallReward->Object().Parent()->SetActive(next == State::Occupied && lasts);
    if (lasts)
        for (Label* label : {reward.Get(), smallReward.Get()})
            label->SetText(StringUtils::MilisecondsToTimeString(item->CustomData->value, 1));
    if (next == State::Arrived && before != next)
        AudioManager::Play("guests/arrive");
    Tick();
}

void FriendRoom::Tick() {
    // While another house is fetched, nobody stays.
    if (state != State::Occupied || Book().FriendsRooms.empty())
        return;
    std::int64_t left = Book().FriendsRooms.front().TimeLeft(BackendSession::GetServerTimeMilliseconds());
    if (left > 0) {
        timeLeft->SetText(StringUtils::MilisecondsToTimeString(left, 2));
        return;
    }
    ChangeState(State::CheckOut);
    AudioManager::Play("guests/ready");
}

void FriendRoom::OnCheckInClick() {
    const GuestBookFriendsReservation* arrived = Book().ArrivedFriend();
    if (!arrived || !Deeds::CheckInFriend(arrived->PlayerId))
        return;
    checkInButton->Object().SetActive(false); // the answer brings them in
    AudioManager::Play("guests/check-in");
}

void FriendRoom::OnCheckOutClick() {
    if (Book().FriendsRooms.empty() || !Deeds::CheckOutFriend(Book().FriendsRooms.front().Guest.PlayerId))
        return;
    guestLeft = Time::Game();
    AudioManager::Play("guests/check-out");
    Refresh();
}

FriendRoom& FriendRoom::Build(SceneObject& parent) {
    SceneObject& object = UI::Area(parent, "Friend Room", {0, 0}, GuestBookRoom::Size);
    auto& room = object.Add<FriendRoom>();
    room.window = GuestWindow::Build(object, UI::Top(0, 4));
    // On the sill, before the flowers' box.
    SceneObject& plate = UI::Area(object, "Name", UI::Top(0, 299), {300, 60});
    UI::Dress(plate, UI::Skins::Card);
    room.title = UI::Text(plate, "DIALOGS/GUESTBOOK/FRIEND_ROOM", {0, 2}, {276, 52}, 36);
    Label& time = GuestWindow::Countdown(object);
    room.timeLeft = time;
    room.timer = *time.Object().Parent();
    Label& lasts = UI::Counter(object, "icon/gift", {16, -118}, 200);
    room.reward = lasts;
    room.gift = *lasts.Object().Parent();
    room.smallReward = GuestWindow::Promise(object, "icon/gift");

    auto at = UI::Bottom(0, 14);
    Vec2 size = {306, 116};
    room.inviteButton = UI::GreenButton(object, "DIALOGS/GUESTBOOK/INVITE", at, size);
    room.inviteButton->Clicked.Add(room, [&room] {
        if (Time::Game() > room.guestLeft + 1) // or a hasty second tap was meant for the guest
            room.InviteClicked.Raise();
    });
    room.checkInButton = UI::GreenButton(object, "DIALOGS/GUESTBOOK/CHECK_IN", at, size);
    room.checkInButton->Clicked.Add(room, &FriendRoom::OnCheckInClick);
    room.checkOutButton = UI::OrangeButton(object, "DIALOGS/GUESTBOOK/CHECK_OUT", at, size);
    room.checkOutButton->Clicked.Add(room, &FriendRoom::OnCheckOutClick);
    return room;
}

}
