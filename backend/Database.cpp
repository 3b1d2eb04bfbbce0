#include "backend/Database.h"

#include "backend/DatabaseCopy.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

namespace ORVO {

void Database::Close::operator()(sqlite3* connection) const { sqlite3_close_v2(connection); }
void Database::Rows::Finalize::operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }

Database::Database(const std::string& path) : path(path) { Open(); }

void Database::Open() {
    connection.reset();
    DatabaseCopy::MakeFolder(path);
    // SQLite gives its other files the same rights as this one.
    int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0)
        throw LockedDatabase("SAVED_GAME/READ_ONLY", "The saved game can't be opened for writing");
    close(file);

    sqlite3* opened = nullptr;
    int result = sqlite3_open(path.c_str(), &opened);
    connection.reset(opened);
    if (result != SQLITE_OK)
        Fail();
    sqlite3_busy_timeout(opened, 5000);
    // After each commit this one file has everything, and no log that could be damaged or left behind.
    if (Rows mode = Query("PRAGMA journal_mode = TRUNCATE"); mode.Next() && mode.Text(0) != "truncate")
        throw DatabaseError("The saved game is in use by another program");
    Run("PRAGMA synchronous = FULL"); // what has been answered outlives a power cut, too
    if (std::string damage = Damage(); !damage.empty())
        throw DamagedDatabase("The saved game is damaged: " + damage);
}

std::string Database::Damage() {
    try {
        Rows check = Query("PRAGMA quick_check(1)");
        return check.Next() && check.Text(0) != "ok" ? check.Text(0) : "";
    } catch (const DatabaseError& error) {
        return error.what();
    }
}

// Reports carry these texts, so they don't say where the player's files lie.
void Database::Fail() const {
    int code = connection ? sqlite3_errcode(connection.get()) : SQLITE_NOMEM;
    if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB)
        throw DamagedDatabase(std::string("The saved game is damaged: ") + sqlite3_errstr(code));
    throw DatabaseError(std::string("The saved game can't be used: ") + sqlite3_errstr(code));
}

Database::Rows Database::Prepare(const char* sql) {
    Rows rows;
    rows.database = this;
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(connection.get(), sql, -1, &statement, nullptr) != SQLITE_OK)
        Fail();
    rows.statement.reset(statement);
    return rows;
}

void Database::Rows::Bind(int index, const std::string& text) {
    if (sqlite3_bind_text64(statement.get(), index, text.data(), text.size(), SQLITE_TRANSIENT,
                            SQLITE_UTF8) != SQLITE_OK)
        database->Fail();
}

void Database::Rows::Bind(int index, std::int64_t number) {
    if (sqlite3_bind_int64(statement.get(), index, number) != SQLITE_OK)
        database->Fail();
}

bool Database::Rows::Next() {
    int result = sqlite3_step(statement.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        database->Fail();
    return result == SQLITE_ROW;
}

std::string Database::Rows::Text(int column) const {
    auto text = reinterpret_cast<const char*>(sqlite3_column_text(statement.get(), column));
    return text ? std::string(text, std::size_t(sqlite3_column_bytes(statement.get(), column))) : "";
}

std::int64_t Database::Rows::Number(int column) const {
    return sqlite3_column_int64(statement.get(), column);
}

// SQLite doesn't look at the disk for what it still knows. So it would neither notice what happens to the
// file while the game runs, nor that the copies take it over.
Database::Transaction::Transaction(Database& database) : database(database) {
    bool isBack = !database.bytes.empty() && DatabaseCopy::PutBack(database.path, database.bytes);
    if (isBack || !database.connection)
        database.Open();
    database.Run("BEGIN IMMEDIATE");
}

Database::Transaction::~Transaction() {
    if (open)
        sqlite3_exec(database.connection.get(), "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Transaction::Commit() {
    database.Run("COMMIT");
    open = false;
    bool isChecked = database.commits++ % 20 == 0 && database.Damage().empty();
    database.bytes = DatabaseCopy::Write(database.path, isChecked);
}

}
