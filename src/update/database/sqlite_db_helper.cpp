#include "update/database/sqlite_db_helper.h"

#include "core/game_log.h"
#include "host/object/finally.h"

#include <sqlite3.h>

namespace Draxen
{

namespace
{

/// A prepared statement, which may run many times. It logs its failures.
class Statement
{
public:
    Statement(sqlite3* connection, const std::string& sql) : connection(connection), sql(sql)
    {
        if (!connection || sqlite3_prepare_v2(connection, sql.c_str(), -1, &statement, nullptr) != SQLITE_OK) LogFailure();
    }
    ~Statement() { sqlite3_finalize(statement); }
    Statement(const Statement&) = delete;

    /// Returns whether it ran to its end.
    bool Run(const SqliteRow& parameters = {}, SqliteRows* results = nullptr)
    {
        if (!statement) return false;
        const bool isBound = std::ranges::all_of(parameters, [&](const auto& pair) { return Bind(pair.first, pair.second); });
        int status = SQLITE_ERROR;
        while (isBound && (status = sqlite3_step(statement)) == SQLITE_ROW) {
            if (results) results->push_back(CurrentRow());
        }
        if (status != SQLITE_DONE) LogFailure();
        sqlite3_reset(statement);
        sqlite3_clear_bindings(statement);
        return status == SQLITE_DONE;
    }

private:
    bool Bind(const std::string& name, const SqliteValue& value)
    {
        const int index = sqlite3_bind_parameter_index(statement, name.c_str());
        if (index == 0) return true;  // the statement doesn't use it
        if (const auto* text = std::get_if<std::string>(&value))
            return sqlite3_bind_text64(statement, index, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8) == SQLITE_OK;
        if (const auto* integer = std::get_if<int64_t>(&value))
            return sqlite3_bind_int64(statement, index, *integer) == SQLITE_OK;
        if (const auto* real = std::get_if<double>(&value)) return sqlite3_bind_double(statement, index, *real) == SQLITE_OK;
        return true;  // what is not bound is NULL
    }

    SqliteRow CurrentRow() const
    {
        SqliteRow row;
        for (int column = 0; column < sqlite3_column_count(statement); ++column) {
            row.emplace_back(sqlite3_column_name(statement, column), ValueAt(column));
        }
        return row;
    }

    SqliteValue ValueAt(int column) const
    {
        switch (sqlite3_column_type(statement, column)) {
            case SQLITE_NULL: return {};
            case SQLITE_INTEGER: return static_cast<int64_t>(sqlite3_column_int64(statement, column));
            case SQLITE_FLOAT: return sqlite3_column_double(statement, column);
            default: {
                const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement, column));
                return bytes ? std::string(bytes, static_cast<size_t>(sqlite3_column_bytes(statement, column))) : std::string();
            }
        }
    }

    void LogFailure() const
    {
        GameLog::Error("sql命令执行错误，命令为：{0}，错误：{1}", sql,
                       connection ? sqlite3_errmsg(connection) : "the database is not open");
    }

    sqlite3* const connection;
    const std::string sql;
    sqlite3_stmt* statement = nullptr;
};

}

SqliteDBHelper::SqliteDBHelper(std::string dbName) : dbName(std::move(dbName))
{
    OpenDB();
}

void SqliteDBHelper::OpenDB()
{
    if (connection) return;
    const std::string path = GetDBFullPath();
    if (sqlite3_open(path.c_str(), &connection) == SQLITE_OK)
        return GameLog::Debug("SqliteDBHelper: Connected to database {0}", path);
    GameLog::Error("SqliteDBHelper: {0}", sqlite3_errmsg(connection));
    CloseDB();
}

void SqliteDBHelper::CloseDB()
{
    sqlite3_close_v2(std::exchange(connection, nullptr));
}

std::string SqliteDBHelper::GetDBFullPath() const
{
    return SqliteUtils::GetCommonDBRootDir() + "/" + dbName;
}

bool SqliteDBHelper::Transaction(const std::function<bool()>& action)
{
    if (!Statement(connection, "BEGIN").Run()) return false;
    const Finally rollBackUnlessEnded([db = connection] {
        if (!sqlite3_get_autocommit(db)) sqlite3_exec(db, "ROLLBACK", nullptr, nullptr, nullptr);
    });
    return !action() && Statement(connection, "COMMIT").Run();
}

int SqliteDBHelper::ExecuteSqlNonQuery(const std::string& sql, const SqliteRow& parameters)
{
    if (sql.empty()) return 0;
    return ExecuteSqlReader(sql, parameters) ? sqlite3_changes(connection) : -1;
}

std::optional<SqliteRows> SqliteDBHelper::ExecuteSqlReader(const std::string& sql, const SqliteRow& parameters)
{
    if (sql.empty()) return std::nullopt;
    GameLog::Debug(sql);
    SqliteRows rows;
    if (!Statement(connection, sql).Run(parameters, &rows)) return std::nullopt;
    return rows;
}

bool SqliteDBHelper::ExecuteMultipulSqlNonQuery(const std::string& sql, const SqliteRows& parameterList, bool ignoreError)
{
    GameLog::Debug(sql);
    return Transaction([&] {
        Statement statement(connection, sql);
        return std::ranges::any_of(parameterList,
                                   [&](const SqliteRow& parameters) { return !statement.Run(parameters) && !ignoreError; });
    });
}

bool SqliteDBHelper::ExecuteMultipulSqlNonQueryBySqlList(const std::vector<std::string>& sqlList, bool ignoreError)
{
    return Transaction([&] {
        return std::ranges::any_of(sqlList,
                                   [&](const std::string& sql) { return ExecuteSqlNonQuery(sql) == -1 && !ignoreError; });
    });
}

}
