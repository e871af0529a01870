#pragma once

#include "resources/collect/serializer.h"

#include <iosfwd>
#include <memory>
#include <mutex>

namespace DZ::AssetCollect::Serialize
{

/// Writes sessions and uses of assets to a text file, a line each. The fields aren't quoted. Throws `std::system_error` when
/// it can't write.
class AssetFileSerializer : public ISerializer
{
public:
    explicit AssetFileSerializer(std::string fileNamePrefix);
    ~AssetFileSerializer() override;

    void Open() override;
    void Serialize(const CollectInfo& info) override;
    void Close() override;

private:
    const std::string fileNamePrefix;
    std::mutex mutex;
    std::unique_ptr<std::ofstream> sw;
};

/// Sends sessions and uses of assets to a web service.
class AssetWebSerializer : public ISerializer
{
public:
    explicit AssetWebSerializer(const std::string& apiUrl) : assetUrl(apiUrl + "/asset"), sessionUrl(apiUrl + "/session") {}
    void Serialize(const CollectInfo& info) override;

private:
    const std::string assetUrl, sessionUrl;
};

/// Sends the paths of used assets to a web service.
class AssetPathWebSerializer : public ISerializer
{
public:
    explicit AssetPathWebSerializer(const std::string& apiUrl) : assetUrl(apiUrl + "/asset/item") {}
    void Serialize(const CollectInfo& info) override;

private:
    const std::string assetUrl;
};

}
