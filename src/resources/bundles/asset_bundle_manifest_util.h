#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Draxen::Load::AssetBundles
{

/// The client's own record of which bundles need which others. Each version of the content brings it compressed; the first
/// start with that version unpacks it into the data folder.
class AssetBundleManifestUtil
{
public:
    static constexpr char AssetBundleManifestBinFileName[] = "bundles.mbin";
    static constexpr char AssetBundleManifestCompressBinFileName[] = "bundles.cmbin";
    static constexpr int MinCompressFileSize = 33;

    static void Load();  // what fails is logged, and leaves the bundles known so far
    static bool IsReady();
    /// All the way down, the nearest first. The bundle itself isn't among them.
    static std::vector<std::string> GetAllDeps(std::string_view assetBundleName);
    static void Clear();
    static std::string GetBinFilePath();

    /// Writes both files for bundles and what each of them needs directly. Throws when it can't.
    static void GenerateManifest(const std::string& targetDir, const std::map<std::string, std::vector<std::string>>& resDeps);
};

}
