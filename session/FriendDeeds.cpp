/*
 * Reports what passes between friends, cutting long lists into several calls. Lives from letters
 * take another way: `TakeSentLife` books them one by one and gathers the growing list, which
 * `ReportSentLives` then reports as a whole.
 */
#include "platform/Localisation.h"
#include "player/calls/FriendCalls.h"
#include "player/calls/GuestCalls.h"
#include "session/BackendQueue.h"
#include "session/Deeds.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO::Deeds {

using BackendQueue::Report;

// A call names only so many.
static void InGroups(const Friends& friends, std::ptrdiff_t most,
                     const std::function<void(const Friends& group)>& report) {
    for (auto first = friends.begin(); first != friends.end();) {
        // The last group takes what remains: 23 friends with `most` at 10 give groups of 10, 10
        // and 3. An empty list gives no call.
        auto last = first + std::min(most, friends.end() - first);
        report({first, last});
        first = last;
    }
}

void SendLives(const Friends& friends, const char* message, std::optional<int> totalFriends) {
    InGroups(friends, 10, [&](const Friends& group) {
        Report(Calls::SendLives{group, ToJson(TermValue{message}), totalFriends});
    });
}

void AskForLives(const Friends& friends, int totalFriends) {
    InGroups(friends, 5, [&](const Friends& group) { Report(Calls::RequestLives{group, totalFriends}); });
}

bool TakeSentLife(const std::string& friendId, Friends& taken) {
    Player& player = Player::Instance;
    player.GetRealLives(); // brings them up to date
    // False leaves the letter out of `taken`, so it isn't reported as accepted.
    if (player.LivesAreFull())
        return false;
    player.AddVirtualCurrency(Currency::Lives, 1, true);
    taken.push_back(friendId);
    // Holds all lives taken so far, not just this one, so the latest gathered call covers the
    // earlier ones.
    BackendQueue::Gather(Calls::AcceptLives{taken});
    return true;
}

void ReportSentLives(const Friends& friends) {
    if (!friends.empty())
        Report(Calls::AcceptLives{friends});
}

void InviteFriends(const Friends& friends) {
    InGroups(friends, 10, [](const Friends& group) { Report(Calls::InviteFriends{group}); });
}

void AcceptInvitations(const Friends& friends) {
    InGroups(friends, 10, [](const Friends& group) { Report(Calls::AcceptInvitations{{group}}); });
}

}
