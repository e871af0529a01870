#include "update/database/sqlite_table_helper.h"

#include "core/text.h"
#include "update/database/sqlite_db_helper.h"

namespace Draxen
{

namespace
{

/// The pattern for each column of the row, with its name as {0}.
std::string ListColumns(const SqliteRow& row, std::string_view pattern)
{
    std::vector<std::string> items;
    for (const auto& [column, value] : row) items.push_back(Format(pattern, column));
    return Join(items, ", ");
}

std::string Where(std::string_view condition)
{
    return condition.empty() ? "" : Format(" WHERE {0}", condition);
}

}

bool SqliteTableHelper::TableExists() const
{
    return Count(Format("SELECT COUNT(*) AS cnt FROM sqlite_master WHERE type = 'table' AND name = '{0}'", table)) > 0;
}

void SqliteTableHelper::CreateTableIfNotExists(const std::vector<Column>& columns) const
{
    std::vector<std::string> definitions;
    for (const auto& [name, type, constraint] : columns) {
        definitions.push_back(name + " " + SqliteUtils::NameOf(type) + (constraint.empty() ? "" : " " + constraint));
    }
    CustomExcuteSql(Format("CREATE TABLE IF NOT EXISTS {0} ({1})", table, Join(definitions, ", ")));
}

void SqliteTableHelper::DropTable() const
{
    CustomExcuteSql("DROP TABLE IF EXISTS " + table);
}

int SqliteTableHelper::RowsOfTable() const
{
    return Count("SELECT COUNT(*) AS cnt FROM " + table);
}

int SqliteTableHelper::InsertValue(const SqliteRow& row) const
{
    return CustomExcuteSql(InsertSql("INSERT", row), BuildValueFlag2ValueDic(row));
}

int SqliteTableHelper::InsertOrUpdateValueByUniqueKey(const SqliteRow& row) const
{
    return CustomExcuteSql(InsertSql("INSERT OR REPLACE", row), BuildValueFlag2ValueDic(row));
}

int SqliteTableHelper::UpdateValue(const SqliteRow& row, std::string_view condition) const
{
    return CustomExcuteSql(UpdateSql(row, condition), BuildValueFlag2ValueDic(row));
}

int SqliteTableHelper::InsertOrUpdateValueByCondition(const SqliteRow& row, std::string_view condition) const
{
    const int updated = UpdateValue(row, condition);
    return updated == 0 ? InsertValue(row) : updated;
}

int SqliteTableHelper::DeleteValue(std::string_view condition, const SqliteRow& parameters) const
{
    return CustomExcuteSql("DELETE FROM " + table + Where(condition), parameters);
}

void SqliteTableHelper::InsertValueList(const SqliteRows& rows) const
{
    if (!rows.empty()) RunForAll(InsertSql("INSERT", rows.front()), rows);
}

void SqliteTableHelper::InsertOrUpdateValueListByUniqueKey(const SqliteRows& rows) const
{
    if (!rows.empty()) RunForAll(InsertSql("INSERT OR REPLACE", rows.front()), rows);
}

void SqliteTableHelper::UpdateValueList(const SqliteRows& rows, std::string_view condition) const
{
    if (!rows.empty()) RunForAll(UpdateSql(rows.front(), condition), rows);
}

std::optional<SqliteRows> SqliteTableHelper::Select(std::string_view condition, const std::vector<std::string>& columns,
                                                    const SqliteRow& parameters) const
{
    const std::string wanted = columns.empty() || columns.front() == "*" ? "*" : Join(columns, ", ");
    return SqliteDBHelper(dbName).ExecuteSqlReader(Format("SELECT {0} FROM {1}{2}", wanted, table, Where(condition)), parameters);
}

SqliteRows SqliteTableHelper::SelectDictionary(std::string_view condition, const std::vector<std::string>& columns,
                                               const SqliteRow& parameters) const
{
    return Select(condition, columns, parameters).value_or(SqliteRows());
}

int SqliteTableHelper::CustomExcuteSql(const std::string& sql, const SqliteRow& parameters) const
{
    return SqliteDBHelper(dbName).ExecuteSqlNonQuery(sql, parameters);
}

void SqliteTableHelper::CustomExcuteMultiSql(const std::vector<std::string>& sqlList, bool ignoreError) const
{
    SqliteDBHelper(dbName).ExecuteMultipulSqlNonQueryBySqlList(sqlList, ignoreError);
}

SqliteRow SqliteTableHelper::BuildValueFlag2ValueDic(SqliteRow row)
{
    for (auto& [column, value] : row) column = BuildValueFlagByKey(column);
    return row;
}

std::string SqliteTableHelper::InsertSql(std::string_view verb, const SqliteRow& row) const
{
    return Format("{0} INTO {1} ({2}) VALUES ({3})", verb, table, ListColumns(row, "{0}"), ListColumns(row, "@{0}"));
}

std::string SqliteTableHelper::UpdateSql(const SqliteRow& row, std::string_view condition) const
{
    return Format("UPDATE {0} SET {1} WHERE {2}", table, ListColumns(row, "{0} = @{0}"), condition);
}

void SqliteTableHelper::RunForAll(const std::string& sql, const SqliteRows& rows) const
{
    SqliteRows parameterList;
    for (const SqliteRow& row : rows) parameterList.push_back(BuildValueFlag2ValueDic(row));
    SqliteDBHelper(dbName).ExecuteMultipulSqlNonQuery(sql, parameterList, false);
}

int SqliteTableHelper::Count(const std::string& sql) const
{
    const auto rows = SqliteDBHelper(dbName).ExecuteSqlReader(sql);
    return rows ? static_cast<int>(std::get<int64_t>(SqliteUtils::ValueIn(rows->front(), "cnt"))) : 0;
}

}
