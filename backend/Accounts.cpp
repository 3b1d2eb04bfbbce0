/*
 * Stores accounts in one SQLite database: links lead from a device or a login to an account, and
 * each part of an account is a JSON text in a row of records. Load turns these rows into an
 * Account and keeps their texts in it, so that Save can write just the records that differ. What
 * time alone has changed is provisional: the table before holds the old values until TakeBackTime
 * puts them back, or a deed of the player makes the new ones final. Answers and purchases are kept
 * so that a repeated one is recognised.
 */
#include "backend/Accounts.h"

#include "backend/Chance.h"
#include "backend/Title.h"
#include "base/Contains.h"
#include "base/Salvage.h"

#include <filesystem>
#include <random>

namespace ORVO {

namespace {

constexpr int Version = 2;
constexpr std::string_view TermsRecord = "Terms";

// The counters of a player as they are stored.
struct Goods {
    int CN = 0, DM = 0, LI = 0;
    std::int64_t NextLifeTime = 0;
    std::array<int, 3> Boosters{}, Powers{};

    template<class Archive> void Fields(Archive& a) {
        a("CN", CN)("DM", DM)("LI", LI)("NextLifeTime", NextLifeTime)("Boosters", Boosters)("Powers", Powers);
    }
};

// One list serves both directions: Load passes a callback that fills each record, Save one that
// dumps it. The names are the keys of the rows, so a value stored under an old name is no longer
// found after a renaming.
template<class Archive> void Records(Archive&& a, Account& account, Goods& goods) {
    PlayerRecords& player = account.Player;
    a(RecordNames::Progress, static_cast<Progress&>(player));
    a(RecordNames::StoryProgress, player.Story);
    a(RecordNames::WorldState, player.WorldState);
    a(RecordNames::StarPassState, player.StarPassState);
    a(RecordNames::Buffs, player.Buffs);
    a(RecordNames::DailyBonus, player.DailyBonus);
    a(RecordNames::UpgradeCatalog, player.UnlockedUpgrades);
    a(RecordNames::Match3Events, player.Match3Events);
    a(RecordNames::PiggyBank, player.PiggyBank);
    a(RecordNames::LeaderBoard, player.LeaderBoard);
    a(RecordNames::GuestbookState, player.GuestBook);
    a(RecordNames::Email, account.Email);
    a(TermsRecord.data(), account.Terms);
    a("DailyBonusDay", account.DailyBonusDay);
    a(RecordNames::News, account.News);
    a("Language", account.Language);
    a("Friends", account.Friends);
    a("GuestHistory", account.GuestHistory);
    a("Goods", goods);
    a("Clock", account.Clock);
    a("Profile", account.Profile);
    a("Purchases", account.Purchases);
    a("WonScenes", account.WonScenes);
    a("OffersBought", account.OffersBought);
    a("Level", account.Level);
    a("UserData", account.UserData);
}

}

// Create draws account ids through this pointer, so another source can be put in its place;
// RandomToken goes straight to the random device.
std::uint32_t (*Chance)() = [] { return std::uint32_t(std::random_device()()); };

// Takes milliseconds and drops the day that has only begun: 172,799,999 is still day 1,
// 172,800,000 is day 2.
int DayOf(std::int64_t now) { return int(now / (24 * 60 * 60000)); }

// The lowest four bits come first and zeros are kept, so the text always has eight digits: 0x12
// becomes "21000000".
static std::string Digits(std::uint32_t bits) {
    std::string digits;
    for (int i = 0; i < 8; ++i, bits >>= 4)
        digits += "0123456789abcdef"[bits & 15];
    return digits;
}

std::string RandomToken() {
    std::random_device random;
    std::string token;
    for (int i = 0; i < 4; ++i)
        token += Digits(random());
    return token;
}

// Members are initialised in the order of their declaration, so Repair is done with the file
// before database opens it; notice must stay declared first. All changes to the tables share one
// transaction, committed at the end.
Accounts::Accounts(const std::string& path) : notice(DatabaseCopy::Repair(path)), database(path) {
    Database::Transaction transaction(database);
    std::int64_t version = 0;
    for (auto rows = database.Query("PRAGMA user_version"); rows.Next();)
        version = rows.Number(0);
    // SQLite reports version 0 for a database that was never numbered. If a device-id file lies
    // beside such a new one, there was a game here before. A notice from Repair takes precedence.
    if (version == 0 && notice.Term.empty() &&
        std::filesystem::exists(std::filesystem::path(path).replace_filename("device-id")))
        notice = {"SAVED_GAME/GONE"};
    // Checked before any table is created or changed.
    if (version > Version)
        throw LockedDatabase("SAVED_GAME/TOO_NEW", "The saved game was made by a newer version of the game");
    database.Run(
        "CREATE TABLE IF NOT EXISTS links (kind TEXT, id TEXT, account TEXT, PRIMARY KEY (kind, id))");
    database.Run("CREATE TABLE IF NOT EXISTS records "
                 "(account TEXT, name TEXT, value TEXT, PRIMARY KEY (account, name)) WITHOUT ROWID");
    // The old table has to give up its name before the new one can be created. Its rows are then
    // copied in the order of their requests, because SQLite numbers arrival as they come in.
    // Version 0 has nothing to copy.
    if (version == 1)
        database.Run("ALTER TABLE answers RENAME TO old_answers");
    if (version < 2)
        database.Run("CREATE TABLE answers (arrival INTEGER PRIMARY KEY, account TEXT, function TEXT, "
                     "request INTEGER, answer TEXT, UNIQUE (account, request, function))");
    if (version == 1) {
        database.Run("INSERT INTO answers (account, function, request, answer) "
                     "SELECT account, function, request, answer FROM old_answers ORDER BY request");
        database.Run("DROP TABLE old_answers");
    }
    database.Run("CREATE TABLE IF NOT EXISTS purchases "
                 "(id TEXT PRIMARY KEY, account TEXT, product TEXT, time INTEGER)");
    database.Run("CREATE TABLE IF NOT EXISTS before "
                 "(account TEXT, name TEXT, value TEXT, PRIMARY KEY (account, name)) WITHOUT ROWID");
    database.Run("CREATE TABLE IF NOT EXISTS visits (account TEXT, time INTEGER, machine INTEGER, "
                 "lasts INTEGER, PRIMARY KEY (account, machine)) WITHOUT ROWID"); // since the last deed
    if (version < Version)
        database.Run("PRAGMA user_version = 2");
    transaction.Commit();
}

std::string Accounts::Find(const std::string& kind, const std::string& id) {
    auto rows = database.Query("SELECT account FROM links WHERE kind = ? AND id = ?", kind, id);
    return rows.Next() ? rows.Text(0) : "";
}

std::string Accounts::FindLink(const std::string& kind, const std::string& account) {
    auto rows = database.Query("SELECT id FROM links WHERE kind = ? AND account = ?", kind, account);
    return rows.Next() ? rows.Text(0) : "";
}

std::string Accounts::LastDevice() {
    // INSERT OR REPLACE in Link gives the row a new rowid, so a device that is linked again counts
    // as the last one. For this, links must not become a table WITHOUT ROWID.
    auto rows =
        database.Query("SELECT id FROM links WHERE kind = ? ORDER BY rowid DESC", std::string(Device));
    return rows.Next() ? rows.Text(0) : "";
}

void Accounts::Unlink(const std::string& kind, const std::string& account) {
    database.Run("DELETE FROM links WHERE kind = ? AND account = ?", kind, account);
}

void Accounts::Link(const std::string& kind, const std::string& id, const std::string& account) {
    // An id of one kind leads to one account: linking it again moves it to the new one. An account
    // may have several ids.
    database.Run("INSERT OR REPLACE INTO links VALUES (?, ?, ?)", kind, id, account);
}

std::string Accounts::Create(const Title& title, std::int64_t now) {
    Account account;
    account.Id = Digits(Chance()) + Digits(Chance());
    account.Profile.Created = account.Clock.Time = account.Clock.Login = now;
    PlayerRecords& player = account.Player;
    for (const auto& [code, amount] : title.NewPlayer.Currencies)
        Rules::AddVirtualCurrency(player, code, amount, true);
    player.WorldState.WorldCharacters = title.NewPlayer.WorldCharacters;
    player.DailyBonus.Claimed = true;
    account.DailyBonusDay = DayOf(now); // there is enough to see on the first one
    Save(account);
    return account.Id;
}

// An id without records gives an account of default values, not an error.
Account Accounts::Load(const std::string& id, const Title& title) {
    Account account;
    account.Id = id;
    for (auto rows = database.Query("SELECT name, value FROM records WHERE account = ?", id); rows.Next();)
        account.Texts.Set(rows.Text(0), rows.Text(1));
    account.Resting = title.Resting;
    Goods goods;
    Records(
        [&](const char* name, auto& record) {
            const std::string* text = account.Texts.Find(name);
            if (!text || Contains(account.Resting, name))
                return;
            // What can't be read begins anew, and costs nothing else. Somebody may still make sense of it.
            auto fresh = record;
            std::vector<std::string> problems;
            try {
                problems = ReadWhatFits(Json::ParseOrThrow(*text), Cost::Value, [&](const Json& json) {
                    // Each run starts from the untouched copy, so an attempt that fails halfway
                    // leaves no fields behind.
                    record = fresh;
                    FromJson(json, record);
                });
            } catch (const Error& error) {
                record = fresh;
                problems = {error.what()};
            }
            if (problems.empty())
                return;
            for (const std::string& problem : problems)
                Unreadable.push_back(std::string(name) + ": " + problem);
            // The whole text is put aside under a second name, such as "Friends (unreadable)",
            // before a later Save can overwrite it.
            database.Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", id,
                         std::string(name) + " (unreadable)", *text);
            account.Texts.Remove(name);
        },
        account, goods);

    PlayerRecords& player = account.Player;
    player.Coins = DisplayInt(goods.CN);
    player.Diamonds = DisplayInt(goods.DM);
    // This has to wait until Records is through: the maximum depends on StarPassState, which is
    // read there.
    player.Lives = Lives(goods.LI, Rules::MaximumLives(player.StarPassState, title, title.LivesWithStarPass));
    player.Lives.NextLifeTime = goods.NextLifeTime;
    player.Lives.RechargeMinutes = ParseInt(title.Globals.LifeRechargeTime);
    player.BoosterAmount = goods.Boosters;
    player.PowerAmount = goods.Powers;
    // The game before this one didn't tell, and its second present for flowers came at 8.
    if (account.Clock.Login == 0) {
        account.Clock.Login = account.Clock.Time;
        for (PlayerEvent& event : player.Match3Events.Events)
            if (event.Onboarding && event.Progress == 7)
                event.TiersPaid = 1;
    }
    return account;
}

std::vector<std::string> Accounts::Save(Account& account, By by) {
    const PlayerRecords& player = account.Player;
    Goods goods{player.Coins.GetRealValue(), player.Diamonds.GetRealValue(), player.Lives.GetRealValue(),
                player.Lives.NextLifeTime,   player.BoosterAmount,           player.PowerAmount};
    std::vector<std::string> changed;
    Records(
        [&](const char* name, auto& record) {
            std::string text = ToJson(record).Dump();
            // Load has skipped the resting records, so their members hold nothing but defaults;
            // writing them would wipe what is stored.
            if (account.Texts.Get(name) == text || Contains(account.Resting, name))
                return;
            // Copies the stored row before it is replaced. IGNORE keeps the first copy: if time
            // turns a value from A to B and then to C, the table still holds A. Terms are left
            // out, so TakeBackTime can't undo them.
            if (by == By::Time && name != TermsRecord)
                database.Run("INSERT OR IGNORE INTO before "
                             "SELECT * FROM records WHERE account = ? AND name = ?",
                             account.Id, std::string(name));
            database.Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", account.Id, std::string(name),
                         text);
            account.Texts.Set(name, text);
            changed.push_back(name);
        },
        account, goods);
    // The player has built on what time brought, so the old values and the visits are dropped. If
    // no record has changed, both stay.
    if (by == By::Player && !changed.empty()) {
        database.Run("DELETE FROM before WHERE account = ?", account.Id);
        database.Run("DELETE FROM visits WHERE account = ?", account.Id);
    }
    return changed;
}

void Accounts::TakeBackTime(const std::string& account) {
    // Old texts that aren't valid JSON are passed over, so that they don't replace a record that
    // can be read.
    database.Run(
        "INSERT OR REPLACE INTO records SELECT * FROM before WHERE account = ? AND json_valid(value)",
        account);
}

std::int64_t Accounts::TimeOf(const Account& account, std::int64_t machine) {
    constexpr std::int64_t hour = 3600000, unknown = hour / 2; // away, when the clock can't tell how long
    const PlayerClock& clock = account.Clock;
    std::int64_t now = std::max(machine, clock.Time);
    // Up to an hour behind, the player's time just stands still. Further behind, the clock was put
    // back, and the time away is measured by the machine's own clock. With Time at 100 h and Ahead
    // at 10 h, the machine stood at 90 h; if it now says 92 h, 2 h have passed and the result is
    // 102 h. If it says 80 h, the difference is negative, and half an hour is added instead.
    if (machine + hour < clock.Time) {
        const std::int64_t away = machine - (clock.Time - clock.Ahead);
        // For a day at most: the clock may be wrong in another way than the last time.
        now = clock.Time + (away < 0 ? unknown : std::min(away, 24 * hour));
    }
    // Time must not fall behind a visit either, counted from its end. Visits that end more than an
    // hour ahead of the machine's clock are left out.
    for (auto rows = database.Query("SELECT time + lasts, machine + lasts FROM visits "
                                    "WHERE account = ? AND machine + lasts <= ?",
                                    account.Id, machine + hour);
         rows.Next();) {
        const std::int64_t away = std::max<std::int64_t>(machine - rows.Number(1), 0);
        // A clock that was put right tells how long, even if it is still behind the last deed.
        const bool isKnown = machine + hour < clock.Time && away <= 24 * hour;
        // If a visit ended at 101 h by both clocks and the machine says 105 h, it yields only
        // 101.5 h, and the 105 h from above stand.
        now = std::max(now, rows.Number(0) + (isKnown ? away : std::min(away, unknown)));
    }
    return now;
}

void Accounts::KeepVisit(const std::string& account, const PlayerClock::Visit& visit) {
    // The key is account and machine time, so a visit kept again with the same beginning replaces
    // its row and can grow longer.
    database.Run("INSERT OR REPLACE INTO visits VALUES (?, ?, ?, ?)", account, visit.Time, visit.Machine,
                 visit.Lasts);
}

bool Accounts::KeepPurchase(const Purchase& purchase, std::int64_t now) {
    // The transaction alone is the key, whatever the account, so one that is known is turned down
    // before the INSERT would fail on it.
    if (database.Query("SELECT 1 FROM purchases WHERE id = ?", purchase.Transaction).Next())
        return false;
    database.Run("INSERT INTO purchases VALUES (?, ?, ?, ?)", purchase.Transaction, purchase.Player,
                 purchase.Product, now);
    return true;
}

std::vector<std::string> Accounts::LastTransactions(const std::string& account) {
    std::vector<std::string> transactions;
    // The newest come first, by the order in which they were stored and not by their time.
    for (auto rows = database.Query("SELECT id FROM purchases WHERE account = ? ORDER BY rowid DESC LIMIT 50",
                                    account);
         rows.Next();)
        transactions.push_back(rows.Text(0));
    return transactions;
}

std::optional<std::string> Accounts::FindAnswer(const std::string& account, const std::string& function,
                                                std::int64_t request) {
    auto rows =
        database.Query("SELECT answer FROM answers WHERE account = ? AND request = ? AND function = ?",
                       account, request, function);
    // An empty optional means that nothing was kept, which an empty answer could not tell.
    return rows.Next() ? std::optional(rows.Text(0)) : std::nullopt;
}

void Accounts::KeepAnswer(const std::string& account, const std::string& function, std::int64_t request,
                          const std::string& answer) {
    // A replaced row gets a new arrival and counts as the newest again. The DELETE then leaves the
    // 100 newest of this account: with 101 the oldest goes, with fewer the minimum is the oldest
    // one and nothing does.
    database.Run("INSERT OR REPLACE INTO answers (account, function, request, answer) VALUES (?, ?, ?, ?)",
                 account, function, request, answer);
    // Only the newest can come again: the last one, or a line that has outlived the game. Which that is their
    // numbers can't tell: they begin at the clock, and somebody may have put it back.
    database.Run("DELETE FROM answers WHERE account = ? AND arrival < (SELECT MIN(arrival) FROM "
                 "(SELECT arrival FROM answers WHERE account = ? ORDER BY arrival DESC LIMIT 100))",
                 account, account);
}

void Accounts::ForgetAnswersFrom(const std::string& account, std::int64_t request) {
    // The answer to the given request goes as well, or a new call with the same number and
    // function would get it.
    database.Run("DELETE FROM answers WHERE account = ? AND request >= ?", account, request);
}

}
