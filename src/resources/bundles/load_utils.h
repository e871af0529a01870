#pragma once

#include "core/names.h"

#include <string>
#include <string_view>

namespace Draxen::Load
{

/// Where bundles lie: in the packages, or loose in the folder of patches, which goes before them.
class LoadUtils
{
public:
    static inline std::string PatchBundleRootPath;  // the loose ones; no slash at the end
    static inline std::string BuildBundleRootPath;  // unused
    static inline std::string DzBundleRootPath;     // in the packages
    static inline std::string FileBundleRootPath;   // the loose ones, to put names behind
    static void InitBundleRootPath();

    /// True when the packages serve the bundle, false for a loose file. `path` is the name in lower case.
    static bool GetBundleLoadPath(std::string_view name, std::string& path);
    static bool IsBundleExists(std::string_view name);

    static std::string GetLevelBundleName(std::string_view levelName);
    static std::string GetPanelBundleName(std::string_view panelName);

    // Source assets of a bundle.
    static std::string GetResourcesAssetPath(const std::string& name) { return "Assets/Res/" + name; }
    static std::string GetTempResourcesAssetPath(const std::string& name) { return "Assets/ResTemp/" + name; }
    static std::string GetCharTempResourcesAssetPath(const std::string& name) { return "Assets/ResTempCharacter/" + name; }
    static std::string GetEffectTempResourcesAssetPath(const std::string& name) { return "Assets/ResTempEffect/" + name; }
    static std::string GetEffectWaiBaoResourcesAssetPath(const std::string& name) { return "Assets/ResWaiBaoEffect/" + name; }
};

}
