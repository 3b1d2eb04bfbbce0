#include "player/calls/GuestCalls.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/Deeds.h"
#include "session/GameRoot.h"
#include "session/Player.h"

#include <deque>

namespace ORVO::Deeds {

namespace {

// What has been done at the desk since the last report, and the reports that are still to be answered.
Calls::CheckGuests gathered;
std::deque<Calls::CheckGuests> underWay;
std::vector<std::string> arrivingFriends, leavingFriends;

GuestBookData& Book() { return Player::Instance.GuestBook; }

template<class T> void Add(std::optional<std::vector<T>>& list, T item) {
    if (!list)
        list.emplace();
    list->push_back(item);
}

// Coins fly to their counter, and bring them there.
void Credit(const Resources& rewards) {
    for (const Resource& reward : rewards)
        Player::Instance.AddRewardItem(
            reward, !(reward.ResourceType == ResourceType::Currency && reward.ID == Currency::Coins));
}

// The room is theirs with the answer.
bool TakeReservation(GuestBookData& book, const std::string& id) {
    return std::erase_if(book.FriendsReservations,
                         [&](const auto& one) { return one.PlayerId == id && one.Status == "arrived"; }) > 0;
}

void Repeat(const Calls::CheckGuests& report, GuestBookData& book) {
    for (std::size_t i = 0; report.CheckIns && i < report.CheckIns->size(); ++i)
        Rules::CheckInGuest(book, (*report.CheckIns)[i], (*report.StartTimes)[i]);
    if (report.CheckOuts)
        for (int room : *report.CheckOuts)
            Rules::CheckOutGuest(book, room, Now());
}

}

bool CheckInGuest(int room) {
    std::int64_t now = Now();
    if (!Rules::CheckInGuest(Book(), room, now))
        return false;
    Add(gathered.CheckIns, room);
    Add(gathered.StartTimes, now);
    BackendQueue::Gather(gathered);
    return true;
}

std::optional<Resources> CheckOutGuest(int room) {
    std::optional<Resources> rewards = Rules::CheckOutGuest(Book(), room, Now());
    if (rewards) {
        Credit(*rewards);
        Add(gathered.CheckOuts, room);
        BackendQueue::Gather(gathered);
    }
    return rewards;
}

void ReportGuests() {
    if (!gathered.CheckIns && !gathered.CheckOuts)
        return;
    underWay.push_back(std::exchange(gathered, {}));
    BackendQueue::Ask(underWay.back(), *GameRoot::Instance, [](const Json&) {
        if (!underWay.empty())
            underWay.pop_front();
    });
}

void RepeatAtDesk(GuestBookData& book) {
    if (!BackendSession::Synced) { // a login: everything that counted has been told
        gathered = {};
        underWay.clear();
        arrivingFriends.clear();
        leavingFriends.clear();
        return;
    }
    for (const Calls::CheckGuests& report : underWay)
        Repeat(report, book);
    Repeat(gathered, book);
    for (const std::string& id : arrivingFriends)
        TakeReservation(book, id);
    for (const std::string& id : leavingFriends)
        Rules::CheckOutFriend(book, id, Now());
}

// --- Friends ---

bool CheckInFriend(std::string id) {
    if (!arrivingFriends.empty() || !Book().FriendsRooms.empty() || !TakeReservation(Book(), id))
        return false;
    arrivingFriends.push_back(id);
    BackendQueue::Ask(Calls::CheckInFriend{id}, *GameRoot::Instance,
                      [id](const Json&) { std::erase(arrivingFriends, id); });
    return true;
}

std::optional<Resources> CheckOutFriend(std::string id) {
    std::optional<Resources> rewards = Rules::CheckOutFriend(Book(), id, Now());
    if (!rewards)
        return rewards;
    Player::Instance.AddRewardItems(*rewards, true);
    leavingFriends.push_back(id);
    BackendQueue::Ask(Calls::CheckOutFriend{{id}}, *GameRoot::Instance,
                      [id](const Json&) { std::erase(leavingFriends, id); });
    return rewards;
}

}
