/*
 * Shows registered objects only while their room has a guest who is already inside. Things are
 * hidden when they are added, and OnUpdate then compares each with the guest book in every frame.
 */
#include "world/objects/TakenRooms.h"

#include "base/Text.h"
#include "platform/Drawing.h"
#include "session/Player.h"

namespace ORVO {

const Sprite* TakenRooms::PictureOf(int guest) {
    return Sprites::Get("guests/visitor-" + ToText(FaceOf(guest)));
}

void TakenRooms::ShowWhileTaken(int room, SceneObject& thing) {
    thing.SetActive(false);
    things.push_back({room, thing, {}});
}

void TakenRooms::ShowGuest(int room, SpriteRenderer& picture) {
    ShowWhileTaken(room, picture.Object());
    things.back().Guest = picture;
}

void TakenRooms::OnUpdate() {
    const GuestBookData& book = Player::Instance.GuestBook;
    for (const Thing& thing : things) {
        if (!thing.Object)
            continue;
        // The lower of the two bounds counts: at level 5 with three rooms in the book, room 4 is
        // treated as closed and the list is never read beyond its end.
        const bool isOpen = thing.Room <= std::min(book.UnlockedLevel, int(book.Rooms.size()));
        const GuestBookRoomData* room = isOpen ? &book.Rooms[std::size_t(thing.Room) - 1] : nullptr;
        const bool isTaken = room && room->HasGuest() && !room->WantsIn();
        if (isTaken && thing.Guest)
            thing.Guest->Picture = PictureOf(room->GuestID);
        if (thing.Object->IsActive() != isTaken)
            thing.Object->SetActive(isTaken);
    }
}

}
