/*
 * Keeps a snapshot of the records of each player it knows, and at each Note fetches them again,
 * compares both as JSON and appends the differences to one growing text. A player has to be made
 * known first, since only known ones are compared and have their ids replaced by names. Compare
 * walks down both values and gathers its findings in `changes`, which SayChanges empties before
 * and joins afterwards. Look renews the snapshots without a word.
 */
#pragma once

#include "tests/backend/BackendFixture.h"

#include <cmath>
#include <set>

namespace ORVO {

// Writes down what each call answers, and what it changes in the accounts of all players:
//
//     LevelPlayed level: 1, won, coins_gained: 50
//         answers …
//         Goods: CN 1000 > 1050, DM: 1
//         Tom's Friends: me.FreeLife: true          of somebody else
//
// Numbers that are 0, empty lists and the like are left out. Times count from now.
class AccountBook {
public:
    explicit AccountBook(std::unique_ptr<LocalBackend>& backend) : backend(backend) {}

    void Know(const std::string& id, const std::string& name) {
        names.Set(id, name);
        seen[id] = Records(id);
    }
    bool Knows(const std::string& id) const { return names.Contains(id); }
    const std::string& NameOf(const std::string& id) const { return names.At(id); }
    const std::string& Text() const { return text; }
    void Hide(const std::string& madeByChance) { hidden.insert(madeByChance); }

    void Say(const std::string& line) { text += Named(line) + "\n"; }
    void Note(const std::string& player, const std::string& what, const Json& arguments, const Json& answer) {
        me = player;
        // Without a slash rfind gives npos, and npos + 1 is 0, so the whole name stays; of "a/b"
        // only "b" is left. Trim takes away the space when there are no arguments to tell.
        Say(Trim(what.substr(what.rfind('/') + 1) + " " + Tell(arguments)));
        if (const std::string told = Tell(WithoutRecords(answer)); !told.empty())
            Say("    answers " + told);
        for (const auto& [id, name] : names) {
            // Both are copies, so the snapshot can be replaced below. A new record is compared
            // with null, and is told only if something in it isn't nothing.
            OrderedMap<std::string, std::string> now = Records(id), before = seen[id];
            for (const auto& [record, value] : now)
                if (const std::string old = before.Get(record, "null"); old != value)
                    SayChanges(id == me ? record : name + "'s " + record, old, value);
            seen[id] = std::move(now);
        }
    }
    void SayChanges(const std::string& what, const std::string& before, const std::string& now) {
        changes.clear();
        Compare("", Json::ParseOrThrow(before), Json::ParseOrThrow(now));
        if (!changes.empty())
            Say("    " + what + ": " + Join(changes, ", "));
    }
    // What happened since the last look isn't written down.
    void Look() {
        for (const auto& [id, name] : names)
            seen[id] = Records(id);
    }

    // Records that the test isn't about. (`ClockTest` and `TermsTest` look after the first ones.)
    void Leave(const std::vector<std::string>& records) {
        // Adds to those left out already. In the middle of a test this also drops what has changed
        // since the last Note.
        besides.insert(besides.end(), records.begin(), records.end());
        Look();
    }

    // `isInside` puts braces around an object that stands in a list or in another object; the
    // outermost goes without.
    static std::string Tell(const Json& value, bool isInside = false);

private:
    OrderedMap<std::string, std::string> Records(const std::string& id) {
        OrderedMap<std::string, std::string> texts = backend->Stored(id).Texts;
        for (const std::string& record : besides)
            texts.Remove(record);
        return texts;
    }

    // A record that comes along is the stored one.
    Json WithoutRecords(Json answer) {
        // Compared as JSON, not as text, so that spacing doesn't count. The call has run by now,
        // so this is the state after it.
        if (answer.IsObject())
            for (const auto& [name, value] : backend->Stored(me).Texts)
                if (Json* record = answer.Find(name); record && *record == Json::ParseOrThrow(value))
                    *record = "as kept";
        return answer;
    }

    // Goes into objects but not into lists: {"a": {"b": 0}} is nothing, as is {}, while [0] is
    // something because it has an item.
    static bool IsNothing(const Json& value) {
        return value.IsNull() || value == Json(false) || value == Json("") ||
               (value.IsNumber() && value.AsReal() == 0) || (value.IsList() && value.Items().empty()) ||
               (value.IsObject() &&
                std::all_of(value.Members().begin(), value.Members().end(),
                            [](const Json::Member& one) { return IsNothing(one.Value); }));
    }
    // Gives the distance from now, negative for what has passed. Values above `year1` are counted
    // from there and shifted first. 30 s ago is "-30s", 5400 s ahead is "90min", and a day ahead
    // "24h".
    static std::string Time(std::int64_t time) {
        constexpr std::int64_t year1 = 62135596800000, ticks = 100000000000000000;
        if (time > ticks)
            return "then";
        const double seconds = double((time > year1 ? time - year1 : time) - Clock::Utc()) / 1000;
        const double size = std::abs(seconds);
        return size < 1       ? "now"
               : size < 600   ? Format("{0}s", std::lround(seconds))
               : size < 36000 ? Format("{0}min", std::lround(seconds / 60))
                              : Format("{0}h", std::lround(seconds / 3600));
    }
    // Of a leaderboard: who is first, and where the player stands.
    static std::string Standing(const Json& players) {
        // Takes the first rival in the list for the best, so the list has to come in order of
        // rank. Position counts from 0: Position 3 with Score 90 and only a Name in the metadata
        // gives "4. is Name: Ann with 90".
        std::string first, me;
        for (const Json& one : players.Items()) {
            const bool isMe = !one.At("PlayerId").AsText().starts_with("rival-");
            const std::string name =
                one.At("Metadata").Find("Name") ? Tell(one.At("Metadata")) : "nobody yet";
            if (isMe)
                me = Format("{0}. is {1} with {2}", one.At("Position").AsInt() + 1, name,
                            one.At("Score").AsInt());
            else if (first.empty())
                first = Format("{0} with {1}", name, one.At("Score").AsInt());
        }
        return Format("{0} players; best of the others {1}; {2}", int(players.Items().size()), first, me);
    }

    // `place` is the path down to the value, with dots between, and empty for the whole record.
    // What comes from nothing is told as "CN: 50", what falls to nothing as "CN 50 > none".
    void Compare(const std::string& place, const Json& before, const Json& now) {
        const std::string inside = place.empty() ? "" : place + ".";
        // Asked before the two are compared: once something else in the bucket has changed, the
        // standing is told even if the players are the same.
        if (place.ends_with("Bucket.Players"))
            return changes.push_back(Standing(now));
        if (before == now || (IsNothing(before) && IsNothing(now)))
            return;
        // Members are compared one by one, a new one with null. A reward, known by its
        // ResourceType, is told as a whole, amount and ID together.
        if (now.IsObject() && before.IsObject() && !now.Find("ResourceType")) {
            for (const Json::Member& member : now.Members()) {
                const Json* old = before.Find(member.Name);
                Compare(inside + member.Name, old ? *old : Json(), member.Value);
            }
            for (const Json::Member& member : before.Members())
                if (!now.Find(member.Name))
                    changes.push_back("- " + inside + member.Name);
        } else if (now.IsList() && before.IsList())
            CompareLists(place, before.Items(), now.Items());
        else
            changes.push_back(IsNothing(before) ? (place.empty() ? "" : place + ": ") + Tell(now)
                                                : place + " " + Tell(before) + " > " +
                                                      (IsNothing(now) ? "none" : Tell(now)));
    }

    // `before` is a copy, because entries that found their partner are struck from it and the rest
    // counts as gone. Partners are found by Id, else by place if both lists are as long, else by
    // being equal. So [1, 2, 3] to [1, 3] gives " - 2", and [1, 2] to [1, 5] compares 2 with 5 at
    // place 1.
    void CompareLists(const std::string& place, Json::List before, const Json::List& now) {
        const bool isAsLong = before.size() == now.size();
        std::string came;
        for (std::size_t i = 0; i < now.size(); ++i) {
            const Json* id = now[i].Find("Id");
            auto old = std::find_if(before.begin(), before.end(), [&](const Json& one) {
                return id         ? one.IsObject() && one.Find("Id") && *one.Find("Id") == *id
                       : isAsLong ? &one == &before[i]
                                  : one == now[i];
            });
            if (old == before.end()) {
                came += " + " + Tell(now[i], true);
                continue;
            }
            Compare(place + "." + (id ? id->AnyText() : ToText(int(i))), *old, now[i]);
            // Without Ids, lists of the same length keep their entries, as striking one would
            // shift the places of those that follow.
            if (!isAsLong || id)
                before.erase(old);
        }
        for (const Json& gone : before)
            if (!isAsLong || gone.Find("Id"))
                came += " - " + (gone.Find("Id") ? gone.At("Id").AnyText() : Tell(gone, true));
        if (!came.empty())
            changes.push_back(place + came);
    }

    // Ids are made by chance.
    std::string Named(std::string line) const {
        for (const auto& [id, name] : names)
            line = Replace(line, id, id == me ? "me" : name);
        for (const std::string& each : hidden)
            line = Replace(line, each, "…");
        return line;
    }

    // Refers to the fixture's pointer, not to the backend in it: Restart puts another backend
    // there, and the book goes on with that one.
    std::unique_ptr<LocalBackend>& backend;
    std::vector<std::string> besides = {"Clock", "DailyBonusDay", "Terms"};
    std::string text, me;
    std::set<std::string> hidden;
    std::vector<std::string> changes;           // of one record
    OrderedMap<std::string, std::string> names; // by id
    OrderedMap<std::string, OrderedMap<std::string, std::string>> seen;
};

inline std::string AccountBook::Tell(const Json& value, bool isInside) {
    // Any whole number above 10^12 is taken for a time, so amounts have to stay below it to be
    // told as they are.
    if (value.IsInteger() && value.AsInteger() > 1000000000000)
        return Time(value.AsInteger());
    if (value.IsList()) {
        std::vector<std::string> items;
        for (const Json& item : value.Items())
            items.push_back(Tell(item, true));
        return "[" + Join(items, ", ") + "]";
    }
    if (!value.IsObject())
        return value.IsNull() ? "" : value.AnyText();
    if (value.Find("Layout")) // a level
        return value.At("Id").AsText();
    // Gives the id and those states that are true, as in "guest-2 Invited"; other members aren't
    // told.
    if (const Json* id = value.Find("FriendPlayFabId"); id && id->AsText().starts_with("guest-")) {
        std::string guest = id->AsText(); // whom everybody knows
        for (const char* state : {"Invitable", "Invited"})
            if (const Json* is = value.Find(std::string("FriendReservation") + state); is && is->AsBool())
                guest += std::string(" ") + state;
        return guest;
    }
    if (value.Find("ResourceType")) // a reward
        return value.At("Amount").AnyText() + " " + value.At("ID").AnyText();
    // {"Won": true, "Coins": 0, "Level": 2} becomes "Won, Level: 2".
    std::vector<std::string> members;
    for (const Json::Member& member : value.Members())
        if (member.Name == "Players")
            members.push_back(Standing(member.Value));
        else if (!IsNothing(member.Value))
            members.push_back(member.Value == Json(true) ? member.Name
                                                         : member.Name + ": " + Tell(member.Value, true));
    return isInside ? "{" + Join(members, ", ") + "}" : Join(members, ", ");
}

}
