/*
 * Declares an implementation of the file system's FileIO that adds no fields or methods of its
 * own, so callers work with it entirely through the base interface.
 */
#pragma once

#include "core/file_io.h"

namespace Draxen::Load
{

/// Reads the files of the packages.
class DZFileIO : public VirtualFileSystem::FileIO
{
public:
    bool Exists(const std::string& path) override;
    std::optional<std::string> ReadAllText(const std::string& path) override;
    std::optional<std::string> ReadAllBytes(const std::string& path) override;
    int64_t GetFileSize(const std::string& path) override;
    int64_t CopyFile(const std::string& sourcePath, int64_t sourceOffset, const std::string& targetPath, int64_t targetOffset,
                     int64_t size) override;
};

}
