#include "app/const/scripts.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/device/host_paths.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <filesystem>

namespace Draxen::Update
{

using Utility::PrefsKey;
using Utility::PrefsUtil;
using Utility::PUtil;

namespace
{

std::string PlatformAndBranch()
{
    return Format("{0}_{1}", PUtil::GetPlatformName(), VersionManager::Instance().LocalBranchName.value_or(""));
}

/// What the names of one version's files have in common. They leave out the category "main".
std::string Release(std::string_view version)
{
    const std::string& category = DzUtil::GetResCategory();
    return Format(category == ResCategory::Main ? "{0}_{1}" : "{0}_{1}_{2}", PlatformAndBranch(), version, category);
}

std::string ListUrl(std::string_view list)
{
    return UpdateConfig::UncachedUrl(UpdateConfig::Instance().ListFileUrl(Format("{0}_{1}.json", list, PlatformAndBranch())));
}

}

std::string DzUtil::GetDzPrefix(std::string_view resType)
{
    return Format("res_{0}_", resType);
}

std::string DzUtil::GetDzRootPath(std::string_view resType)
{
    return VersionManager::Instance().IsBuiltinResType(resType) ? HostPaths::dataPath() + "/assets" : PUtil::persistentDataPath();
}

std::string DzUtil::GetDzBasePath(std::string_view resType)
{
    return GetDzRootPath(resType) + "/" + GetDzPrefix(resType);
}

std::string DzUtil::GetResTypeIndexPath(std::string_view resType, std::string_view name)
{
    return UpdateConfig::SandboxPath(Format("{0}/index/{1}_{2}.txt", DzManager::LOCAL_RES_DIR, resType, name));
}

std::string DzUtil::GetLoosePatchPath(std::string_view path)
{
    return UpdateConfig::SandboxPath(Format("{0}/{1}", DzManager::LOCAL_PATCH_RES_DIR, path));
}

std::string DzUtil::FormatLocalResPackFileName(std::string_view resType, int index, std::string_view fileType)
{
    return Format("res_{0}_{1}.{2}", resType, index, fileType);
}

bool DzUtil::IsDzRes(std::string_view path)
{
    return path.starts_with("bundles") || path.starts_with(LuaConst::luaDzRootDir);
}

bool DzUtil::IsPathBelowFolder(std::string_view path)
{
    const bool climbs = path.starts_with("../") || path.ends_with("/..") || path.find("/../") != path.npos;
    return !climbs && !path.starts_with('/') && path.find('\0') == path.npos && path.find_first_not_of("./") != path.npos;
}

bool DzUtil::IsPlainName(std::string_view name)
{
    return IsPathBelowFolder(name) && name.find_first_of("/\\") == name.npos;
}

std::string DzUtil::FormatResListFileUrl()
{
    return ListUrl("res_list");
}

std::string DzUtil::FormatPatchListFileUrl()
{
    return ListUrl("patch_list");
}

std::string DzUtil::FormatResPreDownloadManifestUrl()
{
    return ListUrl("res_pre_download_manifest");
}

std::string DzUtil::GetPatchUrl(std::string_view fileName)
{
    return UpdateConfig::Instance().PatchRootUrl + std::string(fileName);
}

std::string DzUtil::FormatResIndexFileUrl(std::string_view version, int32_t timestamp, bool v3)
{
    return GetPatchUrl(Format(v3 ? "res_index_v3_{0}_{1}.dat" : "res_index_{0}_{1}.txt", Release(version), timestamp));
}

std::string DzUtil::FormatBinaryResIndexFileUrl(std::string_view version, int32_t timestamp)
{
    return GetPatchUrl(Format("binary_index_{0}_{1}.txt", Release(version), timestamp));
}

std::string DzUtil::FormatPatchDataFileName(std::string_view version, int32_t index, int32_t timestamp)
{
    return Format("patch_{0}_{1}_{2}.data", Release(version), index, timestamp);
}

std::string DzUtil::FormatPatchDataFileUrl(std::string_view version, int32_t index, int32_t timestamp)
{
    return GetPatchUrl(FormatPatchDataFileName(version, index, timestamp));
}

std::string DzUtil::FormatResPackFileName(std::string_view version, std::string_view resType, int32_t index, int32_t timestamp,
                                          std::string_view fileType)
{
    return Format("res_{0}_{1}_{2}_{3}.{4}", Release(version), resType, index, timestamp, fileType);
}

std::string DzUtil::FormatDynamicPatchFileName(const std::string& bundleName, int32_t timestamp)
{
    const std::string stem = std::filesystem::path(bundleName).stem().string();
    if (stem.empty()) return bundleName;
    return NoCase::Lower(Replace(bundleName, stem, Format("{0}_{1}_{2}", stem, PUtil::GetPlatformName(), timestamp)));
}

void DzUtil::ForgetResCategory()
{
    CurrentResCategory.clear();
    PrefsUtil::DeleteKey(PrefsKey::CURRENT_RES_CATEGORY);
    PrefsUtil::Save();
}

const std::string& DzUtil::GetResCategory()
{
    if (CurrentResCategory.empty()) {
        CurrentResCategory = PrefsUtil::GetString(PrefsKey::CURRENT_RES_CATEGORY, ResCategory::None);
        if (CurrentResCategory == ResCategory::None) CurrentResCategory = ResCategory::Main;
    }
    return CurrentResCategory;
}

bool DzUtil::IsResCategorySelected()
{
    return PrefsUtil::GetString(PrefsKey::CURRENT_RES_CATEGORY, ResCategory::None) != ResCategory::None;
}

bool DzUtil::IsLiteVersion()
{
    return GetResCategory() == ResCategory::Lite;
}

void DzUtil::SetResCategory(std::string category)
{
    GameLog::Debug("DzUtil.SetResCategory, {0} -> {1}", GetResCategory(), category);
    const bool isChanged = category != GetResCategory();
    DzManager& packs = DzManager::Instance();
    if (isChanged) {
        packs.ReleaseIndex();
        packs.ClearLocalIndex();
    }
    CurrentResCategory = std::move(category);
    PrefsUtil::SetStringImmediately(PrefsKey::CURRENT_RES_CATEGORY, CurrentResCategory);
    PrefsUtil::Save();  // a start after a crash would apply another category's lists to the installed packs
    if (isChanged) packs.RefreshResPackVersionInfo();
}

}
