#pragma once

#include "core/names.h"

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

namespace Draxen
{

using SqliteValue = std::variant<std::monostate, int64_t, double, std::string>;  // the first is SQL's NULL

/// Values by name, in order: the columns of a row, or the parameters of a statement.
using SqliteRow = std::vector<std::pair<std::string, SqliteValue>>;
using SqliteRows = std::vector<SqliteRow>;

/// Whether the database is used, and where it lies.
class SqliteUtils
{
public:
    enum class paramType { TEXT, Null, INTEGER, REAL, BLOB, DATE, TIME, BOOLEAN };

    static constexpr char commonDBName[] = "file_index.db";
    static inline bool disableSqlite = true;  // the switch of the build

    static bool CheckDisableSqlite() { return disableSqlite; }
    static bool CheckIsSqliteDevMode();
    static bool CheckIsSqliteProductionMode();
    static std::string GetCommonDBRootDir();

    static const char* NameOf(paramType type);
    static const SqliteValue& ValueIn(const SqliteRow& row, std::string_view name);  // NULL for a missing column
};

}
