#pragma once

#include "backend/Booking.h"
#include "player/Friends.h"

namespace ORVO {

// Who comes to stay. The game only checks them in and out: who they are, when they come and what they pay is
// decided here.
namespace Guests {

// As many as the story has opened so far. Returns whether there are more than before; the first of all has a
// guest waiting.
bool OpenRooms(Account& account, const Title& title);
// The next guest goes to the first free room, if there is one.
bool Arrive(Account& account, const Title& title);
// What friends have done meanwhile: who was invited accepts, and arrives a little later. Players accept by
// themselves.
void BringUpToDate(GuestBookData& book, const Title& title, std::int64_t now);
// Whether that friend would like to see the player.
bool Invites(const Account& account, const Title& title, const std::string& id);

// Sends the whole book back with the answer.
void Answer(Booking& booking);

}

}
