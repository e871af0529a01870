#include "update/database/sqlite_utils.h"

#include "core/putil.h"
#include "update/config/update_config.h"

namespace Draxen
{

using Update::UpdateConfig;
using Utility::PUtil;

bool SqliteUtils::CheckIsSqliteDevMode()
{
    return !disableSqlite && UpdateConfig::Instance().GetSqliteOpenMode().value_or("dev") == "dev";
}

bool SqliteUtils::CheckIsSqliteProductionMode()
{
    return !disableSqlite && UpdateConfig::Instance().GetSqliteOpenMode() == "production";
}

std::string SqliteUtils::GetCommonDBRootDir()
{
    PUtil::CreateDirectory(PUtil::persistentDataPath());
    return PUtil::persistentDataPath();
}

const char* SqliteUtils::NameOf(paramType type)
{
    constexpr const char* Names[] = {"TEXT", "NULL", "INTEGER", "REAL", "BLOB", "DATE", "TIME", "BOOLEAN"};
    return Names[static_cast<size_t>(type)];
}

const SqliteValue& SqliteUtils::ValueIn(const SqliteRow& row, std::string_view name)
{
    static const SqliteValue missing;
    for (const auto& [column, value] : row) {
        if (NoCase::Equal(column, name)) return value;
    }
    return missing;
}

}
