#pragma once

#include "core/containers/ordered_map.h"
#include "core/names.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen
{

/// The file index as a database. Failures are logged and never thrown. While the database is switched off, only the
/// operations on its file do anything.
class SqliteController
{
public:
    using FileIndex = OrderedMap<std::string, std::string>;  // MD5 by path, which compares with its case

    static constexpr char fileIndexDBTableName[] = "file_index";

    static std::string FileIndexDBPath();
    static bool CheckFileIndexDBFileExist();
    static void DeleteFileIndexDBFile();

    static bool FileIndexTableExists();
    static void DropFileIndexTable();  // and deletes the file
    static int GetFileIndexCount();
    static FileIndex ReadAllFileIndexFromDB();

    // All entries or none; both return whether they are written. `overrided` begins a new table.
    static bool FlushAllFileIndexToDB(const FileIndex& index, bool overrided);
    static bool FlushAllDeletedFileIndexToDB(const std::vector<std::string>& paths);

    static std::optional<std::string> SearchFileIndexMD5ByFileName(const std::string& path);
    static void UpdateFileIndexMD5ByFileName(const std::string& path, const std::string& md5);
    static int DeleteFileIndexByFileName(const std::string& path);

    static void Describe(TypeBuilder<SqliteController>& t);

private:
    static bool BulkInsertFileIndex(const FileIndex& index);
    static bool BulkDeleteFileIndex(const std::vector<std::string>& paths);
};

}
