#pragma once

#include "core/names.h"

#include <string_view>
#include <vector>

namespace Draxen::Load::AssetBundles
{

class AssetBundleLoadAssetOperation;
class AssetBundleLoadLevelOperation;
class AssetBundleLoadOperation;
class AssetBundleManager;
class LoadedAssetBundle;

// Each is called once, and not at all after a cancellation.
using LoadAssetCallback = Callback<void(Ref<Object> asset)>;  // none when it couldn't be loaded
using LoadAllAssetsCallback = Callback<void(const std::vector<Ref<Object>>& assets)>;
using LoadLevelCallback = Callback<void(std::string_view levelName)>;  // its bundle is open, or was given up

}
