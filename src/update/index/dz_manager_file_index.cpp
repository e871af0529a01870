#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/database/sqlite_controller.h"
#include "update/database/sqlite_utils.h"
#include "update/download/md5_checker_request.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

namespace Draxen::Update
{

using Utility::PUtil;

namespace
{

constexpr int RowsPerFrame = 1000;

std::string IndexFile()
{
    return UpdateConfig::SandboxPath(UpdateConfig::FILE_INDEX_FILE_NAME);
}

bool UsesDatabase()
{
    return SqliteUtils::CheckIsSqliteDevMode() || SqliteUtils::CheckIsSqliteProductionMode();
}

/// A table without rows may be one whose filling was interrupted.
bool IsTableFilled()
{
    return SqliteController::FileIndexTableExists() && SqliteController::GetFileIndexCount() > 0;
}

Md5ByPath ReadTable()
{
    Md5ByPath sums;
    for (const auto& [path, md5] : SqliteController::ReadAllFileIndexFromDB()) {
        if (DzUtil::IsPathBelowFolder(path)) sums.Set(path, md5);
    }
    return sums;
}

}

Routine DzManager::InitLocalFileIndex(bool silent)
{
    fileIndex->Clear();
    bool isDamaged = false;
    for (const std::string& resType : VersionManager::Instance().GetBuiltinResTypes()) {
        co_await fileIndex->Read(DzUtil::GetResTypeIndexPath(resType, "file_index"), Md5Index::EmptySums::Skip);
        if (fileIndex->readError.empty()) continue;
        GameLog::Error("FileIndex Base Load Error, {0}", fileIndex->readError);
        isDamaged = true;
    }
    if (isDamaged) {
        co_await FailLocalIndex(silent, "LoadLocalFileIndex index file read error");
        co_return;
    }
    fileIndex->isDirty = fileIndex->isLoaded = true;
    FlushFileIndex();
    if (UsesDatabase()) WriteFileIndexToDB();
    GameLog::Debug("InitLocalFileIndex {0} files ", fileIndex->entries.Count());
}

Routine DzManager::LoadLocalFileIndex(bool silent, bool needCache)
{
    while (fileIndex->isBeingRead) co_await NextFrame{};  // a second read would undo updates that follow the first
    if (fileIndex->isLoaded) co_return;
    if (!CheckFileIndexValid()) {
        co_await FailLocalIndex(silent, "LoadLocalFileIndex index file not exists");
        co_return;
    }
    if (SqliteUtils::CheckIsSqliteProductionMode() && IsTableFilled()) {
        if (needCache) LoadFileIndexFromDB();
        PUtil::DeleteFile(IndexFile());
        co_return;
    }
    if (!PUtil::CheckFileExists(IndexFile())) {
        LoadFileIndexFromDB();
        fileIndex->isDirty = true;
        if (FlushFileIndex() && !SqliteUtils::CheckIsSqliteDevMode()) SqliteController::DropFileIndexTable();
        co_return;
    }

    co_await fileIndex->Read(IndexFile(), Md5Index::EmptySums::Keep);
    if (!fileIndex->readError.empty()) {
        GameLog::Error("FileIndex Load Error, {0}", fileIndex->readError);
        co_await FailLocalIndex(silent, "LoadLocalFileIndex index file read error");
        co_return;
    }
    fileIndex->isDirty = false;
    fileIndex->isLoaded = true;
    if (!UsesDatabase()) TakeLateSums();
    GameLog::Debug("LoadLocalFileIndex {0} files ", fileIndex->entries.Count());
    UpdateFileIndexWhenIndexLoadedFromFile(needCache);
}

void DzManager::LoadFileIndexFromDB()
{
    fileIndex->entries = ReadTable();
    fileIndex->isLoaded = true;
}

bool DzManager::WriteFileIndexToDB() const
{
    SqliteController::FileIndex rows;
    for (const auto& [path, md5] : fileIndex->entries) rows.Set(path.ToString(), md5.ToString());
    return SqliteController::FlushAllFileIndexToDB(rows, true);
}

void DzManager::UpdateFileIndexWhenIndexLoadedFromFile(bool needCache)
{
    if (!UsesDatabase()) {
        if (SqliteController::FileIndexTableExists()) SqliteController::DropFileIndexTable();
        return;
    }
    if (!IsTableFilled()) WriteFileIndexToDB();
    if (!SqliteUtils::CheckIsSqliteProductionMode() || !IsTableFilled()) return;
    if (!needCache) ClearFileIndexCache();
    PUtil::DeleteFile(IndexFile());
}

void DzManager::UpdateFileIndexWhenUpdateConfigRecv()
{
    if (!fileIndex->isLoaded) return;
    if (!SqliteUtils::CheckIsSqliteProductionMode() && !PUtil::CheckFileExists(IndexFile())) {
        fileIndex->isDirty = true;
        if (!FlushFileIndex()) return;  // the table is still the only copy
    }
    UpdateFileIndexWhenIndexLoadedFromFile(true);
}

void DzManager::UpdateFileIndex(const SharedText& path, const SharedText& md5, bool flush)
{
    if (UsesDatabase() || !fileIndex->isLoaded) toUpdateFileIndex.Set(path.ToString(), md5.ToString());
    if (flush) FlushToUpdatedFileIndexToDB();
    if (fileIndex->isLoaded) fileIndex->Set(path, md5);
}

/// Those that came while the index wasn't loaded, or was being read: nobody else would write them down.
void DzManager::TakeLateSums()
{
    if (toUpdateFileIndex.IsEmpty()) return;
    for (const auto& [path, md5] : toUpdateFileIndex) fileIndex->Set(path, md5);
    toUpdateFileIndex.Clear();
    FlushFileIndex();
}

void DzManager::UpdateMultiFileIndex(const Md5ByPath& sums)
{
    for (const auto& [path, md5] : sums) UpdateFileIndex(path, md5, false);
    FlushToUpdatedFileIndexToDB();
}

void DzManager::RemoveFromFileIndex(const std::vector<std::string>& paths)
{
    for (const std::string& path : paths) {
        fileIndex->entries.Remove(path);
        toUpdateFileIndex.Remove(path);
    }
    if (UsesDatabase()) SqliteController::FlushAllDeletedFileIndexToDB(paths);
    fileIndex->isDirty = true;
}

bool DzManager::FlushFileIndex()
{
    const bool isOnlyInTable = SqliteUtils::CheckIsSqliteProductionMode();
    if (isOnlyInTable && fileIndex->isLoaded && PUtil::CheckFileExists(IndexFile()))  // the table had no rows yet
        UpdateFileIndexWhenIndexLoadedFromFile(true);
    const bool isInTable = FlushToUpdatedFileIndexToDB();
    if (isOnlyInTable) return isInTable;
    if (!fileIndex->isLoaded && (fileIndex->isBeingRead || toUpdateFileIndex.IsEmpty())) {
        GameLog::DevError("DzManager.UpdateFileIndex error, load file index first");
        return false;
    }
    try {
        if (!fileIndex->isLoaded)
            AddToIndexFile();
        else if (fileIndex->isDirty)
            fileIndex->Write(IndexFile(), Md5Index::EmptySums::Keep);
        return true;
    } catch (const std::exception& error) {
        GameLog::Error("FileIndex Write Error, {0}", error.what());
        return false;
    }
}

/// Records a few sums without keeping the index in memory.
void DzManager::AddToIndexFile()
{
    Md5Index index;
    index.ReadBytes(ReadWholeFile(IndexFile()).value_or(""));
    for (const auto& [path, md5] : toUpdateFileIndex) index.Set(path, md5);
    index.Write(IndexFile(), Md5Index::EmptySums::Keep);
    toUpdateFileIndex.Clear();
}

bool DzManager::FlushToUpdatedFileIndexToDB()
{
    if (!UsesDatabase()) return true;
    if (IsInFlushingFileIndexToDB) {
        GameLog::Error("sqlite error: FlushToUpdatedFileIndexToDB when flushing");
        return false;
    }
    if (!toUpdateFileIndex.IsEmpty() && !SqliteController::FlushAllFileIndexToDB(toUpdateFileIndex, false)) return false;
    toUpdateFileIndex.Clear();
    return true;
}

std::vector<DzManager::PendingSums> DzManager::SplitToUpdateFileIndex()
{
    std::vector<PendingSums> chunks;
    chunks.reserve(toUpdateFileIndex.Count() / RowsPerFrame + 1);
    for (const auto& [path, md5] : toUpdateFileIndex) {
        if (chunks.empty() || chunks.back().Count() == RowsPerFrame) chunks.emplace_back();
        chunks.back().Set(path, md5);
    }
    toUpdateFileIndex.Clear();
    return chunks;
}

Routine DzManager::FlushToUpdateFileIndexToDBFrameByFrame()
{
    if (IsInFlushingFileIndexToDB) {
        GameLog::Error("sqlite error: FlushToUpdateFileIndexToDBFrameByFrame when flushing");
        co_return;
    }
    if (!UsesDatabase() || toUpdateFileIndex.IsEmpty()) co_return;
    GameLog::Debug("FlushToUpdateFileIndexToDBFrameByFrame, count:{0}", toUpdateFileIndex.Count());
    IsInFlushingFileIndexToDB = true;
    for (const PendingSums& chunk : SplitToUpdateFileIndex()) {
        if (!SqliteController::FlushAllFileIndexToDB(chunk, false)) {
            for (const auto& [path, md5] : chunk) toUpdateFileIndex.TryAdd(path, md5);
        }
        co_await NextFrame{};
    }
    IsInFlushingFileIndexToDB = false;
    FlushToUpdatedFileIndexToDB();
}

std::optional<SharedText> DzManager::GetFileMd5ByFilePath(const SharedText& path) const
{
    if (fileIndex->isLoaded) {
        const SharedText* md5 = fileIndex->entries.Find(path);
        return md5 ? std::optional(*md5) : std::nullopt;
    }
    if (IsInFlushingFileIndexToDB) GameLog::Error("sqlite error:请勿在写入fileindex期间搜索数据，请使用缓存");
    if (const std::string* pending = toUpdateFileIndex.Find(path.ToString())) return *pending;
    if (!UsesDatabase()) return std::nullopt;
    return SqliteController::SearchFileIndexMD5ByFileName(path.ToString());
}

int DzManager::GetFileIndexCount()
{
    if (fileIndex->isLoaded) return fileIndex->entries.Count();
    if (!UsesDatabase()) return 0;
    FlushToUpdatedFileIndexToDB();
    return SqliteController::GetFileIndexCount();
}

Md5ByPath DzManager::GetAllFileIndex()
{
    if (fileIndex->isLoaded || !UsesDatabase()) return fileIndex->entries;
    FlushToUpdatedFileIndexToDB();
    return ReadTable();
}

bool DzManager::CheckFileIndexValid()
{
    return PUtil::CheckFileExists(IndexFile()) || IsTableFilled();
}

bool DzManager::CheckFileIndexExist()
{
    return PUtil::CheckFileExists(IndexFile()) || SqliteController::CheckFileIndexDBFileExist();
}

void DzManager::CheckSqliteDataCorrect() const
{
    if (!fileIndex->isLoaded || !SqliteController::FileIndexTableExists()) return;
    const SqliteController::FileIndex rows = SqliteController::ReadAllFileIndexFromDB();
    bool isFaulty = rows.Count() != fileIndex->entries.Count();
    if (isFaulty) GameLog::Error("fileindex数量不一致：{0},{1}", rows.Count(), fileIndex->entries.Count());
    for (const auto& [path, md5] : rows) {
        const SharedText* known = fileIndex->entries.Find(path);
        if (known && *known == md5) continue;
        isFaulty = true;
        if (known)
            GameLog::Debug("{0}存在问题,db({1}):file({2})", path, md5, *known);
        else
            GameLog::Debug("{0}存在问题,原始文件不存在该数据", path);
    }
    for (const auto& [path, md5] : fileIndex->entries) {
        if (rows.Contains(path.ToString())) continue;
        isFaulty = true;
        GameLog::Debug("{0}存在问题,DB文件不存在该数据", path);
    }
    GameLog::Error("{0}", isFaulty ? "sqlite数据存在问题" : "sqlite数据正确");
}

void DzManager::ReleaseIndex()
{
    GameLog::Debug("ReleaseIndex");
    if (!fileIndex->isBeingRead) fileIndex->Clear();
    for (const auto& table : {packageResIndex, patchResIndex, combineResIndex}) table->Clear();
    downloadTasks.Clear();
    filesToDelete.clear();
    FlushToUpdatedFileIndexToDB();
    md5Checker->Dispose();
}

void DzManager::ForgetLocalRecords()
{
    toUpdateFileIndex.Clear();
    ReleaseIndex();
    resPackFileIndex->Clear();
    resTypeVersionCache.reset();
}

void DzManager::ClearLocalIndex()
{
    for (const char* name :
         {UpdateConfig::NEXT_PACKAGE_RES_INDEX_VERSION_FILE_NAME, UpdateConfig::PACKAGE_RES_INDEX_VERSION_FILE_NAME,
          UpdateConfig::NEXT_PACKAGE_RES_INDEX_FILE_NAME, UpdateConfig::PACKAGE_RES_INDEX_FILE_NAME,
          UpdateConfig::PATCH_RES_INDEX_FILE_NAME, UpdateConfig::NEXT_PATCH_RES_INDEX_FILE_NAME})
        DZ::Utils::Utils::DeletePath(UpdateConfig::SandboxPath(name));
}

}
