#pragma once

#include "base/Error.h"

#include <cstdint>
#include <memory>
#include <string>

struct sqlite3;
struct sqlite3_stmt;

namespace ORVO {

struct DatabaseError : Error {
    using Error::Error;
};

struct DamagedDatabase : DatabaseError {
    using DatabaseError::DatabaseError;
};

// It is whole, but can't be played here and now.
struct LockedDatabase : DatabaseError {
    LockedDatabase(const char* term, const char* text) : DatabaseError(text), Term(term) {}
    const char* Term; // of the game's texts, which say the same
};

// One SQLite file, with a copy beside it as of the last commit. Values go in through parameters only, never
// as part of a statement's text.
class Database {
public:
    // The file, and its folder, are made when they are missing; only the user can read them.
    explicit Database(const std::string& path);

    // The rows that a statement gives, one after the other:
    //
    //     for (auto rows = database.Query("SELECT name FROM players WHERE id = ?", id); rows.Next();)
    //         rows.Text(0);
    class Rows {
    public:
        bool Next();
        std::string Text(int column) const;
        std::int64_t Number(int column) const;

    private:
        friend class Database;
        struct Finalize {
            void operator()(sqlite3_stmt* statement) const;
        };
        void Bind(int index, const std::string& text);
        void Bind(int index, std::int64_t number);
        std::unique_ptr<sqlite3_stmt, Finalize> statement;
        Database* database = nullptr;
    };

    template<class... Values> Rows Query(const char* sql, const Values&... values) {
        Rows rows = Prepare(sql);
        int index = 0;
        (rows.Bind(++index, values), ...);
        return rows;
    }
    template<class... Values> void Run(const char* sql, const Values&... values) {
        Query(sql, values...).Next();
    }

    // Undoes everything since its beginning unless it is committed.
    class Transaction {
    public:
        explicit Transaction(Database& database);
        ~Transaction();
        Transaction(const Transaction&) = delete;
        void Commit();

    private:
        Database& database;
        bool open = true;
    };

private:
    struct Close {
        void operator()(sqlite3* connection) const;
    };
    void Open();
    std::string Damage(); // that SQLite sees; "" for none
    Rows Prepare(const char* sql);
    [[noreturn]] void Fail() const;

    std::string path;
    std::string bytes; // of the file, as of the last commit
    int commits = 0;
    std::unique_ptr<sqlite3, Close> connection;
};

}
