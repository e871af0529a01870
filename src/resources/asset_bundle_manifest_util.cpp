#include "resources/asset_bundle_manifest_util.h"

namespace Draxen::Load::AssetBundles
{

void AssetBundleManifestUtil::Load() {}

bool AssetBundleManifestUtil::IsReady()
{
    return false;  // no version of the content has such a record yet
}

std::vector<std::string> AssetBundleManifestUtil::GetAllDeps(std::string_view)
{
    return {};
}

void AssetBundleManifestUtil::Clear() {}

}
