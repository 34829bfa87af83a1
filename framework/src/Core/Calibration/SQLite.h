#pragma once

#include "Foundation/System/ProcessorTimeLimit.h"

#include <cstdint>
#include <memory>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace Vyk
{

/// Values never stand in the text: each "?" takes the next parameter.
struct SqlStatement
{
    using Parameter = std::variant<int, double, std::string>;

    std::string text;
    std::vector<Parameter> parameters = {};
};

/// One connection to a database file, and the result of its last statement. For one thread at a time.
class SQLite
{
public:
    enum class OpenMode : std::int32_t
    {
        ReadOnly = 0,
        ReadWriteCreate = 1,
    };
    using Row = std::vector<std::string>;

    /// A failure is logged here, once; every statement then fails.
    SQLite(const std::string& path, OpenMode mode);
    SQLite(const SQLite&) = delete;
    SQLite& operator=(const SQLite&) = delete;

    /// Replaces the result, which is empty after a failure.
    bool Execute(const SqlStatement& statement);

    /// The names of the columns; empty when no row came back.
    const Row& GetResultHead() const { return head_; }

    /// NULL comes as the empty text.
    const std::vector<Row>& GetResults() const { return results_; }

private:
    int GetOpenFlags() const;

    /// Null, or what went wrong.
    const char* CollectRows(sqlite3_stmt* statement);

    std::string path_;
    ProcessorTimeLimit timeLimit_;  ///< of the statement that runs; the connection points to it
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> connection_;
    OpenMode mode_;
    Row head_;
    std::vector<Row> results_;
};

}  // namespace Vyk
