#include "update/database/sqlite_controller.h"

#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "script/lua_table.h"
#include "update/database/sqlite_db_helper.h"
#include "update/database/sqlite_table_helper.h"

namespace Draxen
{

using Utility::PUtil;

namespace
{

constexpr char ByFileName[] = "fileName = @fileName";

SqliteTableHelper Table()
{
    return {SqliteController::fileIndexDBTableName, SqliteUtils::commonDBName};
}

template <class Work>
void IfEnabled(Work work)
{
    if (!SqliteUtils::CheckDisableSqlite()) Guarded("sqlite error", work);
}

/// The same, and logs the seconds that it took.
template <class Work>
void Timed(const char* message, size_t count, Work work)
{
    if (SqliteUtils::CheckDisableSqlite()) return;
    const double start = Time::realtimeSinceStartup();
    IfEnabled(work);
    GameLog::Debug(message, static_cast<float>(Time::realtimeSinceStartup() - start), count);
}

const std::string& TextIn(const SqliteRow& row, std::string_view column)
{
    return std::get<std::string>(SqliteUtils::ValueIn(row, column));
}

// Scripts give a table of MD5s by path, and get a list of {path, MD5}.
bool FlushForScripts(const LuaTable& table, bool overrided)
{
    SqliteController::FileIndex index;
    for (const auto& [path, md5] : table.ToDictTable()) index.Set(path.As<std::string>(), md5.As<std::string>());
    return SqliteController::FlushAllFileIndexToDB(index, overrided);
}

std::vector<std::vector<std::string>> ReadForScripts()
{
    std::vector<std::vector<std::string>> entries;
    for (const auto& [path, md5] : SqliteController::ReadAllFileIndexFromDB()) entries.push_back({path, md5});
    return entries;
}

}

std::string SqliteController::FileIndexDBPath()
{
    return SqliteUtils::GetCommonDBRootDir() + "/" + SqliteUtils::commonDBName;
}

bool SqliteController::CheckFileIndexDBFileExist()
{
    bool exists = false;
    Guarded("sqlite error", [&] { exists = PUtil::CheckFileExists(FileIndexDBPath()); });
    return exists;
}

void SqliteController::DeleteFileIndexDBFile()
{
    Guarded("sqlite error", [] {
        PUtil::DeleteFile(FileIndexDBPath());
        PUtil::DeleteFile(FileIndexDBPath() + "-journal");
    });
}

bool SqliteController::FileIndexTableExists()
{
    bool exists = false;
    IfEnabled([&] { exists = Table().TableExists(); });
    return exists;
}

void SqliteController::DropFileIndexTable()
{
    IfEnabled([] {
        Table().DropTable();
        DeleteFileIndexDBFile();
        GameLog::Debug("清理fileindex数据");
    });
}

int SqliteController::GetFileIndexCount()
{
    int count = 0;
    IfEnabled([&] { count = Table().RowsOfTable(); });
    return count;
}

SqliteController::FileIndex SqliteController::ReadAllFileIndexFromDB()
{
    FileIndex index;
    bool isWhole = false;
    Timed("fileindex读取全部数据时间：{0}", 0, [&] {
        for (const SqliteRow& row : Table().SelectDictionary()) index.Add(TextIn(row, "fileName"), TextIn(row, "md5"));
        isWhole = true;
    });
    if (!isWhole) index.Clear();
    return index;
}

bool SqliteController::FlushAllFileIndexToDB(const FileIndex& index, bool overrided)
{
    bool isWritten = false;
    Timed("fileindex写入数据库时间：{0}，数量：{1}", static_cast<size_t>(index.Count()), [&] {
        if (overrided) {
            using enum SqliteUtils::paramType;
            Table().DropTable();
            Table().CreateTableIfNotExists({{"md5", TEXT}, {"fileName", TEXT, "UNIQUE"}});
        }
        isWritten = BulkInsertFileIndex(index);
    });
    return isWritten;
}

bool SqliteController::FlushAllDeletedFileIndexToDB(const std::vector<std::string>& paths)
{
    bool isWritten = false;
    Timed("fileindex批量删除数据时间：{0}，数量：{1}", paths.size(), [&] { isWritten = BulkDeleteFileIndex(paths); });
    return isWritten;
}

bool SqliteController::BulkInsertFileIndex(const FileIndex& index)
{
    SqliteRows rows;
    for (const auto& [path, md5] : index) rows.push_back({{"@fileName", path}, {"@md5", md5}});
    const std::string sql = Format("INSERT OR REPLACE INTO {0} (filename, md5) VALUES (@fileName, @md5)", fileIndexDBTableName);
    return SqliteDBHelper(SqliteUtils::commonDBName).ExecuteMultipulSqlNonQuery(sql, rows, false);
}

bool SqliteController::BulkDeleteFileIndex(const std::vector<std::string>& paths)
{
    SqliteRows rows;
    for (const std::string& path : paths) rows.push_back({{"@fileName", path}});
    const std::string sql = Format("DELETE FROM {0} WHERE filename = @fileName", fileIndexDBTableName);
    return SqliteDBHelper(SqliteUtils::commonDBName).ExecuteMultipulSqlNonQuery(sql, rows, false);
}

std::optional<std::string> SqliteController::SearchFileIndexMD5ByFileName(const std::string& path)
{
    std::optional<std::string> md5;
    IfEnabled([&] {
        const SqliteRows rows = Table().SelectDictionary(ByFileName, {"md5"}, {{"@fileName", path}});
        if (rows.size() == 1) md5 = TextIn(rows.front(), "md5");
    });
    return md5;
}

void SqliteController::UpdateFileIndexMD5ByFileName(const std::string& path, const std::string& md5)
{
    IfEnabled([&] { Table().InsertOrUpdateValueByUniqueKey({{"md5", md5}, {"fileName", path}}); });
}

int SqliteController::DeleteFileIndexByFileName(const std::string& path)
{
    int deleted = 0;
    IfEnabled([&] { deleted = Table().DeleteValue(ByFileName, {{"@fileName", path}}); });
    return deleted;
}

void SqliteController::Describe(TypeBuilder<SqliteController>& t)
{
    t.Name("SqliteController");
    t.Method("CheckFileIndexDBFileExist", &CheckFileIndexDBFileExist);
    t.Method("DeleteFileIndexDBFile", &DeleteFileIndexDBFile);
    t.Method("FileIndexTableExists", &FileIndexTableExists);
    t.Method("DropFileIndexTable", &DropFileIndexTable);
    t.Method("GetFileIndexCount", &GetFileIndexCount);
    t.Method("ReadAllFileIndexFromDB", &ReadForScripts);
    t.Method("FlushAllFileIndexToDB", &FlushForScripts);
    t.Method("FlushAllDeletedFileIndexToDB", &FlushAllDeletedFileIndexToDB);
    t.Method("SearchFileIndexMD5ByFileName", &SearchFileIndexMD5ByFileName);
    t.Method("UpdateFileIndexMD5ByFileName", &UpdateFileIndexMD5ByFileName);
    t.Method("DeleteFileIndexByFileName", &DeleteFileIndexByFileName);
}

static const Registered<SqliteController> registered;

}
