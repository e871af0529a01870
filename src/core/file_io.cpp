/*
 * Serves plain files from disk by passing each request on to the whole-file functions and
 * `FileUtil`. Reads are single attempts, without the retries of `FileUtil`.
 */
#include "core/file_io.h"

#include "core/file_util.h"
#include "core/text.h"
#include "host/device/whole_file.h"

#include <filesystem>

namespace Draxen::VirtualFileSystem
{

bool UniversalFileIO::Exists(const std::string& path)
{
    return std::filesystem::is_regular_file(path);
}

std::optional<std::string> UniversalFileIO::ReadAllText(const std::string& path)
{
    std::optional<std::string> bytes = ReadWholeFile(path);
    // A missing result stays none; only bytes that were read are decoded.
    if (bytes) bytes = DecodeText(std::move(*bytes));
    return bytes;
}

std::optional<std::string> UniversalFileIO::ReadAllBytes(const std::string& path)
{
    return ReadWholeFile(path);
}

int64_t UniversalFileIO::GetFileSize(const std::string& path)
{
    return Utility::FileUtil::GetFileSize(path);
}

int64_t UniversalFileIO::CopyFile(const std::string& sourcePath, int64_t sourceOffset, const std::string& targetPath,
                                  int64_t targetOffset, int64_t size)
{
    const std::optional<std::string> bytes = ReadWholeFile(sourcePath);
    // The signs are tested first, as the casts would turn negative numbers into huge ones.
    if (!bytes || sourceOffset < 0 || targetOffset < 0 || size <= 0 || static_cast<uint64_t>(sourceOffset) >= bytes->size())
        return 0;
    // `substr` cuts the range at the end of the source: 5 bytes from offset 8 of 10 give 2.
    const std::string_view range = std::string_view(*bytes).substr(static_cast<size_t>(sourceOffset), static_cast<size_t>(size));
    return static_cast<int64_t>(WriteInto(targetPath, static_cast<uint64_t>(targetOffset), range));
}

}
