/*
 * Works out a player's time from a machine's clock that may jump, and undoes what time did to the
 * saved records in jumps that prove false. The constructor copies the clock and the record texts
 * as stored, and the later steps measure against these copies. TakeBack rewinds a record that is
 * still as the leaps left it, and merges any other through GoOn and the Join functions. Remember
 * then saves the result and notes a new leap.
 */
#include "backend/Leaps.h"

#include "backend/Title.h"

#include <algorithm>

namespace ORVO {

namespace {

constexpr const char* Row = "Leaps"; // beside the records: only a login needs them
constexpr std::int64_t Day = 24 * 3600000;

// A record that both time and the player have changed: `before` the leap, just `after` it, and now.
template<class Record> struct Played {
    Record& Now;
    Record Before, After;
};

void Join(Played<std::optional<PiggyBankProgress>> bank) {
    if (!bank.Now || !bank.Before || !bank.After)
        return;
    PiggyBankProgress &now = *bank.Now, &before = *bank.Before, &after = *bank.After;
    if (before.PiggyBanksSinceLastPurchase == after.PiggyBanksSinceLastPurchase &&
        before.Purchased == after.Purchased) { // the same one
        now.EndTime = before.EndTime;
        return;
    }
    // The leap has put another bank in place of the old one, so what was saved since moves into
    // the old one, up to Milestone2: 400 before, 0 after, 250 now and a Milestone2 of 500 make
    // 500. A bank that was fuller already keeps its progress.
    const int saved = std::max(now.Progress - after.Progress, 0);
    before.Progress = std::max(before.Progress, std::min(before.Progress + saved, before.Milestone2));
    now = std::move(before);
}

void Join(Played<std::optional<LeaderBoard>> board, bool isBack) {
    if (!board.Before)
        return;
    if (board.Now && board.Now->EventId == board.Before->EventId) {
        board.Now->EndTime = board.Before->EndTime;
        board.Now->CalculationEndTime = board.Before->CalculationEndTime;
        board.Now->ResultsEndTime = board.Before->ResultsEndTime;
    } else if (!isBack)
        board.Now = std::move(board.Before);
}

void Join(Played<PlayerEvents> played) {
    PlayerEvents &now = played.Now, &before = played.Before;
    for (PlayerEvent& event : before.Events)
        if (const PlayerEvent* mine = now.FindById(event.Id))
            event = *mine;
    // Has to come before Events is replaced: progress in an event that wasn't there before the
    // leap lives on among the past ones.
    for (const PlayerEvent& event : now.Events)
        if (event.Progress > 0 && !before.FindById(event.Id))
            now.Past.push_back(event);
    std::erase_if(now.Past, [&](const PlayerEvent& past) { return before.FindById(past.Id); });
    now.Events = std::move(before.Events);
    now.OnboardingEvent = before.OnboardingEvent;
}

// The season itself is found among the past ones.
void Join(Played<StarPassState> played) {
    StarPassState &now = played.Now, &before = played.Before;
    if (now.CurrentSeasonId == before.CurrentSeasonId)
        return;
    // What was won since in the season that the leap opened goes to the one it closed: 50 just
    // after and 170 now add 120.
    for (PastSeason& past : now.Past)
        if (past.Id == before.CurrentSeasonId && now.CurrentSeasonId == played.After.CurrentSeasonId)
            past.Progress += std::max(now.Progress - played.After.Progress, 0);
    if (now.LastChanceBought)
        return;
    now.LastChanceSaleItems = before.LastChanceSaleItems;
    now.LastChanceEndTime = before.LastChanceEndTime;
    now.LastChanceSeasonId = before.LastChanceSeasonId;
    now.LastChanceProductId = before.LastChanceProductId;
    now.ShowLastChanceDialog = before.ShowLastChanceDialog;
}

}

// Whoever has just been away doesn't mind if the clock is a little slow.
bool Leaps::Leap::NeverWas(std::int64_t now) const {
    // A leap from hour 100 to hour 180 never was if it is now hour 90 or later, an eighth of its
    // length early, but before 180. A leap back has no such upper end.
    return From - std::abs(To - From) / 8 <= now && (IsBack() || now < To);
}

Leaps::Leaps(const Account& account) : clock(account.Clock), texts(account.Texts) {
    try {
        FromJson(Json::ParseOrThrow(texts.Get(Row, "[]")), leaps);
    } catch (const Error&) { // damaged: then they count
        leaps.clear();
    }
    if (clock.Time == 0) // saved by an older version, which kept the time of the login only
        clock.Time = account.LastLogin();
    std::erase_if(leaps, [&](const Leap& leap) { return leap.To + Day < clock.Time; }); // they were real
}

std::int64_t Leaps::Now(std::int64_t machine) const {
    for (auto leap = leaps.rbegin(); leap != leaps.rend(); ++leap)
        if (leap->NeverWas(machine) && (leap->IsBack() || machine + Least <= clock.Time))
            return std::max(machine, leap->From);
    if (machine + Least > clock.Time)
        return std::max(machine, clock.Time);
    // As wrong as before, or nearly right?
    const std::int64_t sinceThen = machine + clock.Ahead - clock.Time;
    // Ahead 40 hours, with the player's time at 100: a machine at 62 makes 2 hours since then,
    // less than the 38 it lags, so it is 102. A machine at 90 would make 30, more than its lag of
    // 10, so time stands still at 100.
    return clock.Time + (sinceThen < clock.Time - machine ? std::max<std::int64_t>(sinceThen, 0) : 0);
}

void Leaps::TakeBack(Accounts& accounts, Account& account, const Title& title, std::int64_t now) {
    auto first = leaps.end();
    // There is no break: the newest leap that matches counts, and all after it go too.
    for (auto leap = leaps.begin(); leap != leaps.end(); ++leap)
        if (leap->NeverWas(now))
            first = leap;
    if (first == leaps.end()) {
        std::erase_if(leaps, [](const Leap& leap) { return leap.IsBack(); }); // two starts agree
        return;
    }
    OrderedMap<std::string, std::string> untouched;
    std::vector<Change> touched;
    // Newest first, so that a record unwinds step by step: from C to B, then from B to A. A text
    // that differs from what the leap left was changed since, and is merged below instead.
    for (auto leap = leaps.end(); leap-- != first;)
        for (const Change& change : leap->Changes)
            if (untouched.Get(change.Name, texts.Get(change.Name)) == change.After)
                untouched.Set(change.Name, change.Before);
            else
                touched.push_back(change);
    for (const auto& [name, text] : untouched)
        accounts.Storage().Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", account.Id, name, text);
    account = accounts.Load(account.Id, title);

    for (const Change& change : touched)
        try {
            GoOn(account.Player, change, first->IsBack());
        } catch (const Error&) { // damaged: then it stays as it is
        }
    leaps.erase(first, leaps.end());
}

// What the player was in goes on, with what was done in the days that never were.
void Leaps::GoOn(PlayerRecords& player, const Change& change, bool isBack) {
    auto played = [&](auto& record) {
        using Record = std::decay_t<decltype(record)>;
        // Now refers to the account's own record, so a Join writes straight into it. Before and
        // After are fresh copies that it may move from.
        return Played<Record>{record, FromJson<Record>(Json::ParseOrThrow(change.Before)),
                              FromJson<Record>(Json::ParseOrThrow(change.After))};
    };
    if (change.Name == RecordNames::PiggyBank)
        Join(played(player.PiggyBank));
    else if (change.Name == RecordNames::LeaderBoard)
        Join(played(player.LeaderBoard), isBack);
    else if (change.Name == RecordNames::Match3Events)
        Join(played(player.Match3Events));
    else if (change.Name == RecordNames::StarPassState)
        Join(played(player.StarPassState));
    else if (change.Name == RecordNames::DailyBonus)
        player.DailyBonus = played(player.DailyBonus).Before;
}

void Leaps::Remember(Accounts& accounts, Account& account, std::int64_t now) {
    Leap leap{clock.Time, now, {}};
    accounts.Save(account);
    if (std::abs(now - clock.Time) > Least) {
        // The texts are still those from before TakeBack, so a leap back notes what was undone and
        // can be taken back itself.
        for (const auto& [name, text] : account.Texts)
            if (const std::string* before = texts.Find(name); before && *before != text && name != "Clock")
                leap.Changes.push_back({name, *before, text});
        leaps.push_back(std::move(leap));
    }
    constexpr std::size_t most = 4;
    if (leaps.size() > most)
        leaps.erase(leaps.begin());
    // Written even without a new leap, so that those which the constructor or TakeBack dropped are
    // gone from the database too.
    accounts.Storage().Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", account.Id, std::string(Row),
                           ToJson(leaps).Dump());
}

}
