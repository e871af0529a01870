#pragma once

#include <string>
#include <string_view>

namespace DZ::AssetCollect
{

/// Where the records of asset use lie, and how their uploads prove themselves.
class CollectorUtil
{
public:
    static std::string GetSerializeFileFolder();
    static std::string GetAssetResLevelFileFolder();
    static std::string GenerateAuthToken(std::string_view accessSecret, std::string_view fileName);
};

}
