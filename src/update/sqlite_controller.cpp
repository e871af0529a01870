/*
 * Locates the file index database and drops its table by deleting the whole file.
 */
#include "update/sqlite_controller.h"

#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"

namespace Draxen
{

using Utility::PUtil;

std::string SqliteController::FileIndexDBPath()
{
    return PUtil::persistentDataPath() + "/file_index.db";
}

void SqliteController::DropFileIndexTable()
{
    Guarded("sqlite error", [] {
        DeleteFileIndexDBFile();  // the table is all that it holds
        GameLog::Debug("清理fileindex数据");
    });
}

void SqliteController::DeleteFileIndexDBFile()
{
    PUtil::DeleteFile(FileIndexDBPath());
    // SQLite would take a leftover rollback journal for one that belongs to a new database of the
    // same name.
    PUtil::DeleteFile(FileIndexDBPath() + "-journal");
}

}
