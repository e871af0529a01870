#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace host
{

/// None for a missing file. Throws `std::system_error` when the file can't be read.
std::optional<std::string> ReadWholeFile(const std::string& path);

/// Writes beside the file and renames, so that a failure leaves the old content. Throws `std::system_error`.
void ReplaceFile(const std::string& path, std::string_view bytes);

/// The same for what must survive a power cut: the content is on the disk before its name, and both are on return.
void ReplaceFileDurably(const std::string& path, std::string_view bytes);

/// Moves a finished file as safely, within one storage.
void MoveFileDurably(const std::string& from, const std::string& to);

/// Waits until a file's content, or the names in a folder, are on the disk. Throws `std::system_error`.
void SyncToDisk(const std::string& path);

/// The same for all that was written to the disk of a folder; many files take no longer than one. Returns whether it is there.
bool SyncDiskOf(const std::string& folder);

/// Replaces a file piece by piece. Without `Commit` the old content stays. Throws `std::system_error`.
class FileReplacement
{
public:
    explicit FileReplacement(std::string path);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;

    void Write(std::string_view bytes);
    void Commit();
    void CommitDurably();

    /// Removes what processes that were killed in the middle of a replacement left below the folder.
    static void RemoveLeftovers(const std::string& folder);

private:
    const std::string path, beside;
    const int descriptor;
    bool isCommitted = false;
};

/// Writes inside an ordinary file, which it makes when it is missing. Returns the number of bytes written.
size_t WriteInto(const std::string& path, uint64_t offset, std::string_view bytes);

}
