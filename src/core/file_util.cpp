/*
 * Reads, writes, moves and measures files, and wraps AES with checks of its arguments. Reads go
 * through `Read` and writes through `Attempt`, which turn repeated exceptions into none or false.
 * `MoveFile` and the size queries have no retries and let exceptions reach the caller.
 */
#include "core/file_util.h"

#include "core/game_log.h"
#include "host/codecs/crypto.h"
#include "host/device/whole_file.h"
#include "host/scene/time.h"

#include <filesystem>
#include <stdexcept>

namespace Draxen::Utility
{

namespace fs = std::filesystem;

namespace
{

constexpr int Attempts = 3, PauseMilliseconds = 1000;

/// Tries a write until one attempt raises nothing.
template <class Work>
bool Attempt(const char* what, const std::string& path, Work work)
{
    // Pauses only between attempts, so a write that keeps failing waits twice. Only the last
    // failure is logged.
    for (int attempt = 1;; ++attempt) {
        try {
            work();
            return true;
        } catch (const std::exception& error) {
            if (attempt == Attempts) {
                GameLog::Error("{0} {1} Error! Exception = {2}", what, path, error.what());
                return false;
            }
        }
        Clock::Sleep(PauseMilliseconds);
    }
}

/// Returns the first content that `accepts` likes.
template <class Accepts>
std::optional<std::string> Read(const std::string& path, Accepts accepts)
{
    // With an error code, a path that can't be examined counts as missing instead of raising.
    std::error_code unreachable;
    if (!fs::is_regular_file(path, unreachable)) return std::nullopt;
    for (int attempt = 0; attempt < Attempts; ++attempt) {
        try {
            std::optional<std::string> bytes = ReadWholeFile(path);
            // Refused content is tried again like a failed read, so `ReadFile` waits on an empty
            // file before it gives none.
            if (bytes && accepts(*bytes)) return bytes;
        } catch (const std::exception& error) {
            GameLog::Error("Get FileLength of {0} Error! Exception = {1}", path, error.what());
        }
        Clock::Sleep(PauseMilliseconds);
    }
    return std::nullopt;
}

void NeedArguments(std::string_view rawBytes, std::string_view key, std::string_view iv)
{
    if (rawBytes.empty()) throw std::invalid_argument("RawBytes");
    if (key.empty()) throw std::invalid_argument("Key");
    if (iv.empty()) throw std::invalid_argument("IV");
}

}

std::optional<std::string> FileUtil::ReadFile(const std::string& filePath)
{
    return Read(filePath, [](const std::string& bytes) { return !bytes.empty(); });
}

std::optional<std::string> FileUtil::ReadText(const std::string& filePath)
{
    std::optional<std::string> bytes = Read(filePath, [](const std::string&) { return true; });
    if (bytes) bytes = DecodeText(std::move(*bytes));
    return bytes;
}

bool FileUtil::WriteFile(const std::string& filePath, std::string_view data)
{
    // "save.bin" has no parent folder and is refused at once, while `WriteText` would write it.
    return !GetFullDirectory(filePath).empty() && WriteText(filePath, data);
}

bool FileUtil::WriteText(const std::string& filePath, std::string_view text)
{
    if (filePath.empty()) return false;
    return Attempt("Write File", filePath, [&] {
        // Repeated in each attempt, as the folder may be what failed. `CreateDirectory` has
        // attempts of its own, so a folder that can't be made may block for 3 * 2 + 2 = 8 pauses.
        CreateParentDirectory(filePath);
        ReplaceFileDurably(filePath, text);
    });
}

// Works on the text of the path alone: "a/b.txt" gives "a", and "b.txt" gives an empty text.
std::string FileUtil::GetFullDirectory(const std::string& fullPath)
{
    return fs::path(fullPath).parent_path().string();
}

bool FileUtil::CreateDirectory(const std::string& directory)
{
    std::error_code unreachable;
    if (fs::is_directory(directory, unreachable)) return true;
    return Attempt("Create Directory", directory, [&] { fs::create_directories(directory); });
}

void FileUtil::CreateParentDirectory(const std::string& path)
{
    const std::string directory = GetFullDirectory(path);
    if (!directory.empty()) CreateDirectory(directory);
}

// Does nothing if the source is missing, or if the target exists and may not be overwritten.
void FileUtil::MoveFile(const std::string& fromPath, const std::string& toPath, bool overwrite)
{
    if (!fs::is_regular_file(fromPath)) return;
    const bool exists = fs::exists(toPath);
    // Two names of the same file count as moved already; going on could end in deleting the only
    // copy. `equivalent` is asked only if the target exists, since it needs both files.
    if (exists && (!overwrite || fs::equivalent(fromPath, toPath))) return;
    if (fs::is_directory(toPath)) fs::remove_all(toPath);  // a rename replaces only files

    try {
        return fs::rename(fromPath, toPath);
    } catch (const std::system_error& error) {
        if (error.code() != std::errc::cross_device_link) throw;
    }
    // The copy grows under another name, so the target never holds half a file.
    const std::string beside = toPath + ".moving";  // on the other storage
    try {
        fs::copy_file(fromPath, beside, fs::copy_options::overwrite_existing);
        MoveFileDurably(beside, toPath);
    } catch (const std::exception&) {
        // The error code keeps a failed cleanup from replacing the exception that is passed on.
        std::error_code leftBehind;
        fs::remove(beside, leftBehind);
        throw;
    }
    // Comes last, so the source remains until its copy is in place.
    fs::remove(fromPath);
}

int64_t FileUtil::GetFileSize(const std::string& filePath)
{
    return fs::is_regular_file(filePath) ? static_cast<int64_t>(fs::file_size(filePath)) : 0;
}

int64_t FileUtil::GetDirectoryLength(const std::string& dirPath)
{
    int64_t length = 0;
    if (!fs::is_directory(dirPath)) return length;
    // The iterator doesn't enter folders behind symbolic links, so their contents don't count.
    for (const auto& entry : fs::recursive_directory_iterator(dirPath)) {
        if (entry.is_regular_file()) length += static_cast<int64_t>(entry.file_size());
    }
    return length;
}

std::string FileUtil::AESDecrypt(std::string_view rawBytes, std::string_view Key, std::string_view IV)
{
    NeedArguments(rawBytes, Key, IV);
    return Crypto::AesDecrypt(rawBytes, Key, IV);
}

std::string FileUtil::AESEncrypt(std::string_view rawBytes, std::string_view Key, std::string_view IV)
{
    // Refuses empty input too, although padding would allow it.
    NeedArguments(rawBytes, Key, IV);
    return Crypto::AesEncrypt(rawBytes, Key, IV);
}

}
