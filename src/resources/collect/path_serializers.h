#pragma once

#include "host/object/no_case.h"
#include "resources/collect/serializer.h"

#include <mutex>
#include <optional>

namespace DZ::AssetCollect::Serialize
{

/// Keeps one number for each path. A flush writes them to a new file and hands that over for the upload.
class PathSerializer : public ISerializer
{
public:
    void Serialize(const CollectInfo& info) override;
    void Close() override;

    // on the main thread
    void Clear();
    void Flush(std::string_view server, int level);  // throws `std::system_error` and keeps the paths when it can't write

protected:
    /// `fileStart` is the folder and the beginning of the files' names, `fileNamePrefix` the device's id.
    PathSerializer(std::string fileStart, std::string fileNamePrefix)
        : fileStart(std::move(fileStart)), fileNamePrefix(std::move(fileNamePrefix))
    {}
    void Add(const std::string& path, int value);
    virtual int Merge(int stored, int value) const = 0;

private:
    std::string NewFile() const;

    const std::string fileStart, fileNamePrefix;
    std::mutex mutex;  // for these two
    host::NoCaseMap<int> numbers;
    std::optional<UserCollectInfo> currentUser;
};

/// Counts how often each asset is used.
class AssetPathFileSerializer : public PathSerializer
{
public:
    explicit AssetPathFileSerializer(std::string fileNamePrefix);
    void Serialize(const CollectInfo& info) override;

private:
    int Merge(int stored, int value) const override { return stored + value; }
};

/// Finds the lowest level at which players use each asset.
class AssetPathLevelSerializer : public PathSerializer
{
public:
    explicit AssetPathLevelSerializer(std::string fileNamePrefix);
    void Serialize(const CollectInfo& info) override;

private:
    int Merge(int stored, int value) const override { return std::min(stored, value); }
};

}
