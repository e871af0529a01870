#pragma once

#include "update/database/sqlite_utils.h"

#include <functional>
#include <optional>

struct sqlite3;

namespace Draxen
{

/// One open database. Parameters are named with their "@". A statement that fails is logged, and nothing is thrown.
class SqliteDBHelper
{
public:
    explicit SqliteDBHelper(std::string dbName);  // opens it, making the file where there is none
    ~SqliteDBHelper() { CloseDB(); }
    SqliteDBHelper(const SqliteDBHelper&) = delete;

    void OpenDB();
    void CloseDB();
    std::string GetDBFullPath() const;

    /// The action returns true, or throws, to have its work taken back. Returns whether the work was committed.
    bool Transaction(const std::function<bool()>& action);

    int ExecuteSqlNonQuery(const std::string& sql, const SqliteRow& parameters = {});  // the changed rows, or -1
    std::optional<SqliteRows> ExecuteSqlReader(const std::string& sql, const SqliteRow& parameters = {});

    // One transaction, which the first failure takes back unless errors are ignored. The one statement is prepared once.
    bool ExecuteMultipulSqlNonQuery(const std::string& sql, const SqliteRows& parameterList, bool ignoreError);
    bool ExecuteMultipulSqlNonQueryBySqlList(const std::vector<std::string>& sqlList, bool ignoreError);

private:
    const std::string dbName;
    sqlite3* connection = nullptr;
};

}
