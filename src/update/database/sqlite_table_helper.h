#pragma once

#include "update/database/sqlite_utils.h"

#include <optional>

namespace Draxen
{

/// One table of a database, which each operation opens and closes. Names and conditions are written by the program; values
/// from outside go in as parameters. Counts are those of the changed rows, or -1 after a failure.
class SqliteTableHelper
{
public:
    struct Column {
        std::string name;
        SqliteUtils::paramType type;
        std::string constraint;
    };

    SqliteTableHelper(std::string table, std::string dbName) : table(std::move(table)), dbName(std::move(dbName)) {}

    bool TableExists() const;
    void CreateTableIfNotExists(const std::vector<Column>& columns) const;
    void DropTable() const;
    int RowsOfTable() const;

    int InsertValue(const SqliteRow& row) const;
    int InsertOrUpdateValueByUniqueKey(const SqliteRow& row) const;
    int UpdateValue(const SqliteRow& row, std::string_view condition) const;
    int InsertOrUpdateValueByCondition(const SqliteRow& row, std::string_view condition) const;
    int DeleteValue(std::string_view condition, const SqliteRow& parameters) const;

    // All rows or none, with the columns of the first.
    void InsertValueList(const SqliteRows& rows) const;
    void InsertOrUpdateValueListByUniqueKey(const SqliteRows& rows) const;
    void UpdateValueList(const SqliteRows& rows, std::string_view condition) const;

    // Without columns, all of them. After a failure the first gives none and the second no rows.
    std::optional<SqliteRows> Select(std::string_view condition, const std::vector<std::string>& columns,
                                     const SqliteRow& parameters) const;
    SqliteRows SelectDictionary(std::string_view condition = {}, const std::vector<std::string>& columns = {},
                                const SqliteRow& parameters = {}) const;

    int CustomExcuteSql(const std::string& sql, const SqliteRow& parameters = {}) const;
    void CustomExcuteMultiSql(const std::vector<std::string>& sqlList, bool ignoreError) const;
    void Vacuum() const { CustomExcuteSql("VACUUM"); }

    static std::string BuildValueFlagByKey(const std::string& column) { return "@" + column; }
    static SqliteRow BuildValueFlag2ValueDic(SqliteRow row);

private:
    std::string InsertSql(std::string_view verb, const SqliteRow& row) const;
    std::string UpdateSql(const SqliteRow& row, std::string_view condition) const;
    void RunForAll(const std::string& sql, const SqliteRows& rows) const;
    int Count(const std::string& sql) const;

    const std::string table, dbName;
};

}
