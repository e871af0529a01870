/*
 * Notes each path before opening it, so failed opens are listed too.
 */
#include "core/engine/asset_bundle_ex.h"

namespace Draxen
{

Ref<AssetBundle> AssetBundleEx::LoadFromFile(std::string_view path)
{
    syncLoadPathSet.emplace(path);
    return AssetBundle::LoadFromFile(path);
}

}
