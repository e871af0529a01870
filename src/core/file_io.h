/*
 * Separates callers from where files lie: they use `FileIO`, and `UniversalFileIO` answers from
 * the plain file system.
 */
#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <optional>

namespace Draxen::VirtualFileSystem
{

/// Reads plain files, or those of the packed file system.
class FileIO : public Shared
{
public:
    virtual bool Exists(const std::string& path) = 0;
    // The text is decoded, so its length need not match `GetFileSize`.
    virtual std::optional<std::string> ReadAllText(const std::string& path) = 0;
    virtual std::optional<std::string> ReadAllBytes(const std::string& path) = 0;
    virtual int64_t GetFileSize(const std::string& path) = 0;
    /// Returns the number of bytes copied.
    virtual int64_t CopyFile(const std::string& sourcePath, int64_t sourceOffset, const std::string& targetPath,
                             int64_t targetOffset, int64_t size) = 0;
};

// Holds no state of its own; each call opens the path anew.
class UniversalFileIO : public FileIO
{
public:
    bool Exists(const std::string& path) override;
    std::optional<std::string> ReadAllText(const std::string& path) override;
    std::optional<std::string> ReadAllBytes(const std::string& path) override;
    // Gives 0 for a missing file as for an empty one; `Exists` tells them apart.
    int64_t GetFileSize(const std::string& path) override;
    int64_t CopyFile(const std::string& sourcePath, int64_t sourceOffset, const std::string& targetPath, int64_t targetOffset,
                     int64_t size) override;
};

}
