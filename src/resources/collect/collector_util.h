#pragma once

#include <string>
#include <string_view>

namespace DZ::AssetCollect
{

/// The records of asset use: the way in, their folders, and how their uploads prove themselves.
class CollectorUtil
{
public:
    static void Collect(std::string_view path);
    /// For assets that aren't loaded through the resources manager: tells whichever collections are on.
    static void CollectUse(std::string_view owner, std::string_view path);
    static void CollectResLevel(std::string_view path);
    static void SetUploaderEnable(bool enable);
    static void Login(std::string_view udid, std::string_view account, std::string_view server, int level);

    static std::string GetSerializeFileFolder();
    static std::string GetAssetResLevelFileFolder();
    static std::string GenerateAuthToken(std::string_view accessSecret, std::string_view fileName);
};

}
