/*
 * Shows a path to scripts as read-only properties, worked out anew at each read, and lets them
 * delete the file.
 */
#include "net/file_info.h"

#include "core/file_util.h"
#include "host/object/describe.h"

namespace Draxen
{

void FileInfo::Describe(TypeBuilder<FileInfo>& t)
{
    t.Name("System.IO.FileInfo").Base<Shared>();
    t.Property("Name", [](const FileInfo& file) { return file.path.filename().string(); }, nullptr);
    t.Property("FullName", [](const FileInfo& file) { return file.path.string(); }, nullptr);
    // The dot is included, and only the last part counts: "a.tar.gz" gives ".gz".
    t.Property("Extension", [](const FileInfo& file) { return file.path.extension().string(); }, nullptr);
    t.Property("DirectoryName", [](const FileInfo& file) { return file.path.parent_path().string(); }, nullptr);
    t.Property("Exists", [](const FileInfo& file) { return is_regular_file(file.path); }, nullptr);
    t.Property("Length", [](const FileInfo& file) { return Utility::FileUtil::GetFileSize(file.path); }, nullptr);
    // A file that is already gone is no error, but one that can't be removed throws.
    t.Method("Delete", [](const FileInfo& file) { remove(file.path); });
}

static const Registered<FileInfo> registered;

}
