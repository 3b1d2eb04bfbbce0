#include "backend/Guests.h"
#include "backend/Title.h"
#include "base/Clock.h"
#include "base/Contains.h"
#include "player/calls/GuestCalls.h"
#include "player/calls/Login.h"

#include <algorithm>

namespace ORVO {

namespace {

constexpr int SecondRoom = 2; // opens when the first guest has left

int RoomsOfStory(const StoryBookSettings& book, const StoryProgress& story) {
    int rooms = 0;
    for (const std::string& chapter : book.ChapterOrder) {
        bool isCurrent = chapter == story.CurrentChapter;
        if (story.CurrentChapter.empty())
            break;
        for (const auto& [id, task] : book.Chapters.At(chapter).Tasks) {
            const StoryTaskProgress* progress = isCurrent ? story.StoryTaskProgress.Find(id) : nullptr;
            if (!isCurrent || (progress && progress->IsDone()))
                rooms = std::max(rooms, task.UnlockGuestRoomsToLevel);
        }
        if (isCurrent)
            break;
    }
    return std::min(rooms, GuestRooms);
}

bool IsInTheHouse(const GuestBookData& book, int guest) {
    return std::any_of(book.Rooms.begin(), book.Rooms.end(), [&](const GuestBookRoomData& room) {
        return room.HasGuest() && FaceOf(room.GuestID) == FaceOf(guest);
    });
}

bool IsInvitable(const GuestBookData& book, const std::string& id) {
    auto isFriend = [&](const auto& entry) { return entry.PlayerId == id; };
    return std::none_of(book.FriendsPendingInvites.begin(), book.FriendsPendingInvites.end(), isFriend) &&
           std::none_of(book.FriendsReservations.begin(), book.FriendsReservations.end(), isFriend) &&
           (book.FriendsRooms.empty() || book.FriendsRooms.front().Guest.PlayerId != id);
}

// The invitation was accepted, and the friend sets out.
void SetOut(GuestBookData& book, const FriendInfo& info, std::int64_t accepted) {
    book.FriendsReservations.push_back({.PlayerId = info.PlayerId,
                                        .InviteDate = accepted,
                                        .Status = "invited",
                                        .Name = info.Name(),
                                        .AvatarUrl = info.Profile.AvatarUrl});
}

}

// --- Guests ---

bool Guests::OpenRooms(Account& account, const Title& title) {
    GuestBookData& book = account.Player.GuestBook;
    int rooms = RoomsOfStory(title.StoryBook, account.Player.Story);
    if (rooms <= book.UnlockedLevel)
        return false;
    bool isFirst = book.UnlockedLevel <= 0;
    book.UnlockedLevel = rooms;
    book.Rooms.resize(GuestRooms);
    if (isFirst)
        Arrive(account, title);
    return true;
}

bool Guests::Arrive(Account& account, const Title& title) {
    GuestBookData& book = account.Player.GuestBook;
    for (int i = 0; i < std::min(book.UnlockedLevel, int(book.Rooms.size())); ++i) {
        GuestBookRoomData& room = book.Rooms[i];
        if (room.HasGuest())
            continue;
        int& guests = account.GuestHistory.Guests;
        for (int face = 0; face < GuestFaces && IsInTheHouse(book, guests); ++face)
            ++guests; // one who looks the same stays here
        const int number = guests++;
        const auto& stays = title.Guests.Stays;
        const auto& stay = number == 0 ? title.Guests.First : stays[(number - 1) % stays.size()];
        room = {.GuestID = number,
                .Time = stay.Seconds * Clock::Second,
                .Rewards = {{ResourceType::Currency, Currency::Coins, stay.Coins}},
                .IsNewGuest = true};
        return true;
    }
    return false;
}

void Guests::Answer(Booking& booking) {
    booking.Result[RecordNames::GuestbookState] = ToJson(booking.Player.GuestBook);
}

// --- Friends ---

void Guests::BringUpToDate(GuestBookData& book, const Title& title, std::int64_t now) {
    for (GuestBookRoomData& room : book.Rooms) {
        room.IsNewGuest = false; // but in the answer that told of them
        // The clock may have been ahead, or before 1970.
        room.StartTime = std::clamp<std::int64_t>(room.StartTime, 0, now);
    }
    for (GuestBookFriendsRoom& room : book.FriendsRooms)
        room.CheckInTime = std::min(room.CheckInTime, now);

    std::erase_if(book.FriendsPendingInvites, [&](GuestBookFriendsPendingInvite& invite) {
        invite.InviteDate = std::min(invite.InviteDate, now);
        const FriendInfo* info = FindFriend(title.Friends, invite.PlayerId);
        if (!info)
            return false;
        // Some take longer to make up their minds.
        std::int64_t accepted = invite.InviteDate + (2 + (info - title.Friends.data()) % 6) * Clock::Minute;
        if (now < accepted)
            return false;
        SetOut(book, *info, accepted);
        return true;
    });
    for (GuestBookFriendsReservation& reservation : book.FriendsReservations) {
        reservation.InviteDate = std::min(reservation.InviteDate, now);
        if (now >= reservation.InviteDate + 2 * Clock::Minute)
            reservation.Status = "arrived";
    }
}

bool Guests::Invites(const Account& account, const Title& title, const std::string& id) {
    const Account::Friendship* friendship = account.Friends.Find(id);
    bool isFriendly = title.Friends.size() > 1 && title.Friends[1].PlayerId == id;
    return (friendship && friendship->Invites) ||
           (isFriendly && !Contains(account.GuestHistory.AcceptedFriends, id));
}

namespace {

// --- Calls ---

void CheckGuests(Booking& booking, const Calls::CheckGuests& call) {
    GuestBookData& book = booking.Player.GuestBook;
    const bool isOldBook = booking.Title.Globals.FeatureToggles.Get("UseOldGuestbook");
    if (call.CheckIns)
        for (std::size_t i = 0; i < call.CheckIns->size(); ++i) {
            // The report may come a little later than the guest, and never before.
            std::int64_t start =
                call.StartTimes && i < call.StartTimes->size() ? (*call.StartTimes)[i] : booking.Now;
            start = std::clamp(start, booking.Now - Clock::Minute, booking.Now);
            if (!Rules::CheckInGuest(book, (*call.CheckIns)[i], start))
                booking.Drift("nobody waits for room " + ToText((*call.CheckIns)[i]));
        }
    for (int room : call.CheckOuts.value_or(std::vector<int>()))
        if (auto rewards = Rules::CheckOutGuest(book, room, booking.Now + Clock::Second)) {
            booking.Grant(*rewards);
            book.Rooms[room].Waiting = false; // the next one comes with the next level
            if (!isOldBook)
                book.UnlockedLevel = std::max(book.UnlockedLevel, SecondRoom);
        } else
            booking.Drift("nobody can leave room " + ToText(room));
    if (isOldBook) { // there they come by themselves, and the second one isn't alone for long
        if (call.CheckIns && booking.Account.GuestHistory.Guests > 1)
            book.UnlockedLevel = std::max(book.UnlockedLevel, SecondRoom);
        while (Guests::Arrive(booking.Account, booking.Title)) {
        }
    }
    Guests::Answer(booking);
}

void GetGuestBookFriends(Booking& booking, const Calls::GetGuestBookFriends&) {
    Calls::GetGuestBookFriends::Answer answer;
    answer.Friends.emplace();
    for (const FriendInfo& info : booking.Friends)
        answer.Friends->push_back({info, IsInvitable(booking.Player.GuestBook, info.PlayerId),
                                   Guests::Invites(booking.Account, booking.Title, info.PlayerId)});
    booking.Result = ToJson(answer);
}

void InviteFriends(Booking& booking, const Calls::InviteFriends& call) {
    GuestBookData& book = booking.Player.GuestBook;
    for (const std::string& id : call.Friends)
        if (FindFriend(booking.Friends, id) && IsInvitable(book, id)) {
            book.FriendsPendingInvites.push_back({id, booking.Now});
            booking.ForFriends.emplace_back(
                id, [me = booking.Account.Id](Account& other) { other.Friends[me].Invites = true; });
        }
    Guests::Answer(booking);
}

void AcceptInvitations(Booking& booking, const Calls::AcceptInvitations& call) {
    std::vector<std::string>& accepted = booking.Account.GuestHistory.AcceptedFriends;
    const PlayerProfile& profile = booking.Account.Profile;
    FriendInfo me = {booking.Account.Id, profile.DisplayName.value_or(""), {}, {profile.AvatarUrl}};
    for (const std::string& id : call.Friends) {
        if (!FindFriend(booking.Friends, id) || !Guests::Invites(booking.Account, booking.Title, id))
            continue;
        if (booking.IsMadeUp(id)) {
            accepted.push_back(id);
            continue;
        }
        booking.Account.Friends[id].Invites = false;
        booking.ForFriends.emplace_back(id, [me, now = booking.Now](Account& host) {
            GuestBookData& book = host.Player.GuestBook;
            if (std::erase_if(book.FriendsPendingInvites,
                              [&](const auto& invite) { return invite.PlayerId == me.PlayerId; }))
                SetOut(book, me, now);
        });
    }
}

void CheckInFriend(Booking& booking, const Calls::CheckInFriend& call) {
    GuestBookData& book = booking.Player.GuestBook;
    auto arrived =
        std::find_if(book.FriendsReservations.begin(), book.FriendsReservations.end(),
                     [&](const auto& one) { return one.PlayerId == call.Friend && one.Status == "arrived"; });
    if (book.FriendsRooms.empty() && arrived != book.FriendsReservations.end()) {
        const Title::GuestSettings& guests = booking.Title.Guests;
        book.FriendsRooms.push_back({{arrived->PlayerId, arrived->Name, arrived->AvatarUrl, ""},
                                     booking.Now,
                                     guests.FriendSeconds * Clock::Second,
                                     {{ResourceType::Item, guests.FriendGift, 1}}});
        book.FriendsReservations.erase(arrived);
        ++book.FriendsCheckedIn;
    } else
        booking.Drift("\"" + call.Friend + "\" can't move in");
    Guests::Answer(booking);
}

void CheckOutFriend(Booking& booking, const Calls::CheckOutFriend& call) {
    if (auto rewards =
            Rules::CheckOutFriend(booking.Player.GuestBook, call.Friend, booking.Now + Clock::Second))
        booking.Grant(*rewards);
    else
        booking.Drift("\"" + call.Friend + "\" can't leave");
    Guests::Answer(booking);
}

}

const Functions& GuestFunctions() {
    static const Functions functions = {
        Books(CheckGuests),       Books(GetGuestBookFriends), Books(InviteFriends),
        Books(AcceptInvitations), Books(CheckInFriend),       Books(CheckOutFriend),
    };
    return functions;
}

}
