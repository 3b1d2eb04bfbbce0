/*
 * Tells what can be done in a guest book and carries out check-ins and check-outs. A rule that
 * doesn't apply returns false or nothing and leaves the book as it was. The caller passes in the
 * time.
 */
#include "player/GuestBook.h"

namespace ORVO {

bool GuestBookData::HasAction(std::int64_t now, bool withNewGuests) const {
    for (const GuestBookRoomData& room : Rooms)
        if ((room.WantsIn() || room.WantsOut(now)) && (withNewGuests || !room.IsNewGuest))
            return true;
    // An arrived friend only counts while no friend has a room; otherwise that stay must be over
    // first.
    return FriendsRooms.empty() ? ArrivedFriend() != nullptr : FriendsRooms.front().TimeLeft(now) == 0;
}

const GuestBookFriendsReservation* GuestBookData::ArrivedFriend() const {
    for (const GuestBookFriendsReservation& reservation : FriendsReservations)
        if (reservation.Status == "arrived")
            return &reservation;
    return nullptr;
}

bool GuestBookData::ExpectsFriend() const {
    return !FriendsPendingInvites.empty() || !FriendsReservations.empty();
}

GuestBookRoomData* GuestBookData::NewGuest() {
    // From the back, so the last room with a new guest wins.
    for (auto room = Rooms.rbegin(); room != Rooms.rend(); ++room)
        if (room->IsNewGuest && room->WantsIn())
            return &*room;
    return nullptr;
}

static GuestBookRoomData* FindOpenRoom(GuestBookData& book, int room) {
    // With 3 unlocked and 5 rooms only 0 to 2 are open; other numbers give null.
    return room >= 0 && room < std::min(book.UnlockedLevel, int(book.Rooms.size())) ? &book.Rooms[room]
                                                                                    : nullptr;
}

bool Rules::CheckInGuest(GuestBookData& book, int room, std::int64_t now) {
    GuestBookRoomData* place = FindOpenRoom(book, room);
    if (!place || !place->WantsIn())
        return false;
    place->StartTime = now;
    return true;
}

std::optional<Resources> Rules::CheckOutGuest(GuestBookData& book, int room, std::int64_t now) {
    GuestBookRoomData* place = FindOpenRoom(book, room);
    if (!place || !place->WantsOut(now))
        return std::nullopt;
    // Taken out before the room is reset, which keeps only the guest's id.
    Resources rewards = std::move(place->Rewards);
    *place = {.GuestID = place->GuestID, .Waiting = true};
    return rewards;
}

std::optional<Resources> Rules::CheckOutFriend(GuestBookData& book, const std::string& id, std::int64_t now) {
    if (book.FriendsRooms.empty() || book.FriendsRooms.front().Guest.PlayerId != id ||
        book.FriendsRooms.front().TimeLeft(now) > 0)
        return std::nullopt;
    Resources rewards = std::move(book.FriendsRooms.front().Rewards);
    // With the room gone, a second check-out gives nothing.
    book.FriendsRooms.clear();
    return rewards;
}

}
