/*
 * Builds the root paths of bundles, which InitBundleRootPath must set before GetBundleLoadPath
 * joins a name to them, and chooses between the packages and a loose patch file for each name.
 */
#include "resources/bundles/load_utils.h"

#include "core/putil.h"
#include "core/text.h"
#include "host/assets/packed_files.h"
#include "host/device/host_paths.h"
#include "host/object/no_case.h"
#include "update/dz_manager.h"

#include <filesystem>

namespace Draxen::Load
{

using Utility::PUtil;

void LoadUtils::InitBundleRootPath()
{
    PatchBundleRootPath = PUtil::persistentDataPath() + "/patch_res/bundles";
    BuildBundleRootPath.clear();
    DzBundleRootPath = "bundles/";
    FileBundleRootPath = PatchBundleRootPath + "/";
}

bool LoadUtils::GetBundleLoadPath(std::string_view name, std::string& path)
{
    path = NoCase::Lower(name);
    if (!HostPaths::StaysBelow(path)) return true;  // names come from scripts and servers too
    const std::string patchPath = FileBundleRootPath + path;
    Update::DzManager::Instance().TryUseHotfix(path, patchPath);
    std::error_code unreachable;
    // The error code keeps a failed lookup from throwing; it counts as no loose file, so the
    // packages serve the bundle.
    return !std::filesystem::is_regular_file(patchPath, unreachable);
}

bool LoadUtils::IsBundleExists(std::string_view name)
{
    std::string path;
    // A loose file was just found on disk, so only the packed case needs another lookup.
    return !GetBundleLoadPath(name, path) || KwolFileUtil::BundleExist(path);
}

std::string LoadUtils::GetLevelBundleName(std::string_view levelName)
{
    return Format("Level/{0}/{0}.scene", levelName);
}

std::string LoadUtils::GetPanelBundleName(std::string_view panelName)
{
    return Format("GUI/prefabs/{0}.prefab", panelName);
}

}
