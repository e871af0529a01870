#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Draxen::Load::AssetBundles
{

/// The client's own record of which bundles need which others. It comes with each version of the content.
class AssetBundleManifestUtil
{
public:
    static void Load();
    static bool IsReady();
    /// All the way down, the nearest first.
    static std::vector<std::string> GetAllDeps(std::string_view assetBundleName);
    static void Clear();
};

}
