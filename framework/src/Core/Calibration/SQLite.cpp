/*
 * Runs SQL statements on one database file and keeps the rows as text, under limits on processor
 * time, cell size and result size. The constructor opens and configures the connection and drops
 * it when a check fails; Execute returns false for as long as connection_ is null. Execute
 * prepares the statement, binds its parameters, lets CollectRows fill results_, then reads the
 * column names while the statement still exists. The progress handler holds a pointer to
 * timeLimit_, which Execute restarts for each statement.
 */
#include "Core/Calibration/SQLite.h"

#include "Foundation/Files/FileKind.h"
#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/System/ProcessorTimeLimit.h"

#include <sqlite3.h>

namespace Vyk
{

namespace
{

constexpr int kBusyTimeoutMilliseconds = 1000;

// A small file can ask for endless work, for example with keys that all join each other. These limits leave
// room for well over a hundred thousand modules, each of whose rows becomes dictionaries of ten times its
// size.
constexpr int kMaximumCellSize = 8192;
// 48 MiB, or 50331648 bytes, as CollectRows counts them: the text plus the string and vector
// objects around it.
constexpr std::size_t kMaximumResultSize = 48 << 20;
constexpr std::chrono::seconds kMaximumTime(1);
constexpr int kStepsBetweenChecks = 1000;

int Bind(sqlite3_stmt* statement, int index, int value) { return sqlite3_bind_int(statement, index, value); }

// Without this overload a double would convert to int and lose its fraction.
int Bind(sqlite3_stmt* statement, int index, double value)
{
    return sqlite3_bind_double(statement, index, value);
}

int Bind(sqlite3_stmt* statement, int index, const std::string& text)
{
    // SQLITE_STATIC makes SQLite keep the pointer instead of a copy, so the text must live until
    // the statement has run. It belongs to the caller's SqlStatement, which outlives the prepared
    // one in Execute.
    return sqlite3_bind_text64(statement, index, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
}

bool BindAll(sqlite3_stmt* statement, const std::vector<SqlStatement::Parameter>& parameters)
{
    int index = 0;
    for (const SqlStatement::Parameter& parameter : parameters)
    {
        // SQLite counts parameters from 1, hence the increment before use. One value more than the
        // text has "?" fails with SQLITE_RANGE, while a "?" left without a value stays NULL.
        const auto bind = [&](const auto& value) { return Bind(statement, ++index, value); };
        if (std::visit(bind, parameter) != SQLITE_OK) return false;
    }
    return true;
}

/// One of them can ask for any amount of work in a single step.
bool HasComputedColumns(sqlite3* connection)
{
    constexpr const char* kStatement =
        "SELECT 1 FROM sqlite_schema AS t, pragma_table_xinfo(t.name) AS c WHERE t.type = 'table' AND "
        "c.hidden > 1";
    const auto stop = [](void*, int, char**, char**) { return 1; };
    // The callback returns 1 on the first row, which ends sqlite3_exec with SQLITE_ABORT. That
    // status therefore means that a row was found.
    return sqlite3_exec(connection, kStatement, stop, nullptr, nullptr) == SQLITE_ABORT;
}

std::string CellText(sqlite3_stmt* statement, int column)
{
    // The text must be fetched before its length: this call may convert the value, and
    // sqlite3_column_bytes then counts the converted bytes.
    const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
    return text ? std::string(text, sqlite3_column_bytes(statement, column)) : std::string();
}

}  // namespace

SQLite::SQLite(const std::string& path, OpenMode mode)
    : path_(path), timeLimit_(kMaximumTime), connection_(nullptr, sqlite3_close_v2), mode_(mode)
{
    if (GetFileKind(path) == FileKind::Special)
    {
        LogErrorFmt("{} - '{}' is no regular file", "Vyk::SQLite::SQLite", path);
        return;
    }
    sqlite3* connection = nullptr;
    const int status = sqlite3_open_v2(SystemPath(path).c_str(), &connection, GetOpenFlags(), nullptr);
    // Taken over before the status is checked, because a failed open usually still yields a handle
    // that must be closed. The error message lives in that handle, so it is logged before the
    // reset.
    connection_.reset(connection);
    if (status != SQLITE_OK)
    {
        LogErrorFmt("{} - Can't open database at '{}': {}", "Vyk::SQLite::SQLite", path,
                    sqlite3_errmsg(connection));
        connection_.reset();
        return;
    }
    sqlite3_busy_timeout(connection, kBusyTimeoutMilliseconds);
    // A recursive view would give rows without end.
    sqlite3_db_config(connection, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
    sqlite3_limit(connection, SQLITE_LIMIT_LENGTH, kMaximumCellSize);
    // A result other than 0 makes SQLite stop the running statement with SQLITE_INTERRUPT.
    const auto isOver = [](void* limit) { return int(static_cast<ProcessorTimeLimit*>(limit)->IsReached()); };
    sqlite3_progress_handler(connection, kStepsBetweenChecks, isOver, &timeLimit_);
    // Comes after the progress handler is set, so this query runs under the time limit too.
    if (HasComputedColumns(connection))
    {
        LogErrorFmt("{} - The database at '{}' has computed columns", "Vyk::SQLite::SQLite", path);
        connection_.reset();
    }
}

int SQLite::GetOpenFlags() const
{
    return mode_ == OpenMode::ReadWriteCreate ? SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE
                                              : SQLITE_OPEN_READONLY;
}

bool SQLite::Execute(const SqlStatement& statement)
{
    head_.clear();
    results_.clear();
    if (!connection_) return false;

    const FileLogScope log(path_);
    // Assigning keeps the address of timeLimit_, which the progress handler holds.
    timeLimit_ = ProcessorTimeLimit(kMaximumTime);
    sqlite3_stmt* prepared = nullptr;
    const int status = sqlite3_prepare_v2(connection_.get(), statement.text.c_str(), -1, &prepared, nullptr);
    // Finalizing a null statement does nothing, so a failed prepare needs no special case. When
    // connection_ is reset below, this statement still exists; sqlite3_close_v2 allows that and
    // puts off the real close until it is finalized.
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> owner(prepared, sqlite3_finalize);
    const bool ready = status == SQLITE_OK && BindAll(prepared, statement.parameters);
    if (const char* const error = ready ? CollectRows(prepared) : sqlite3_errmsg(connection_.get()))
    {
        // A new vector gives back the memory of the rows, which clear() would keep.
        results_ = std::vector<Row>();
        FailFmt("Can't exec query {} database: {}", statement.text, error);
        // The next statement would take as long.
        if (sqlite3_errcode(connection_.get()) == SQLITE_INTERRUPT) connection_.reset();
        return false;
    }
    for (int column = 0; !results_.empty() && column < sqlite3_column_count(prepared); ++column)
        head_.emplace_back(sqlite3_column_name(prepared, column));
    return true;
}

const char* SQLite::CollectRows(sqlite3_stmt* statement)
{
    std::size_t size = 0;
    int status = SQLITE_OK;
    while ((status = sqlite3_step(statement)) == SQLITE_ROW)
    {
        Row& row = results_.emplace_back(sqlite3_column_count(statement));
        size += sizeof row;
        for (int column = 0; std::string & cell : row)
        {
            cell = CellText(statement, column++);
            size += sizeof cell + cell.size();
        }
        // Checked after each row, so the total can pass the limit by one row at most. With 24
        // bytes for a vector and 32 for a string, a row of two ten-character cells counts 24 + 2 *
        // 42 = 108.
        if (size > kMaximumResultSize) return "the result is too large";
    }
    return status == SQLITE_DONE ? nullptr : sqlite3_errmsg(connection_.get());
}

}  // namespace Vyk
