#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"

#include <algorithm>

namespace Draxen::Update
{

using Utility::FileUtil;

namespace
{

constexpr char AllResTypes[] = "all";

std::string DownloadedResList()
{
    return UpdateConfig::SandboxPath(Format("{0}/{1}", DzManager::DOWNLOAD_DIR, UpdateConfig::Res_List_File_Name));
}

std::string TargetPackVersion()
{
    const VersionManager& versions = VersionManager::Instance();
    const auto& review = versions.RemoteReviewResPackVersion;
    return TextOf(versions.IsReviewMode() && review && review->IsValid() ? review : versions.RemoteResPackVersion);
}

bool HasResType(const ResVersionItem& item, std::string_view resType)
{
    return std::ranges::any_of(item.res_pack_files, [&](const ResItem& file) { return NoCase::Equal(file.res_type, resType); });
}

bool IsOlder(const std::optional<Version>& local, const Version& target)
{
    return local.value_or(Version()).GetVersionState(target) != Version::VersionState::Latest;
}

void CheckNames(const std::vector<ResVersionItem>& versions)
{
    for (const ResVersionItem& version : versions) version.CheckNames();
}

}

Routine DzManager::TryRefreshResPackListAsync(bool silent)
{
    FileUtil::CreateParentDirectory(DownloadedResList());
    DZ::Utils::Utils::DeletePathEx(UpdateConfig::Instance().SandboxResListFile);
    co_await DownloadFile(DownloadType::List, DzUtil::FormatResListFileUrl(), DownloadedResList(), "", 0, silent,
                          std::string(Language::DZ_LIST_DOWNLOAD_ERROR), Call(this, &DzManager::OnResListDownloaded));
    if (currentRoutineState != UpdateRoutineState::Continue) co_return;

    ResTypeMapping.clear();
    for (const auto& item : CurrentResPackListInfo->res_type_mapping) ResTypeMapping[item.res_type] = item.mapping_res_type;
}

bool DzManager::OnResListDownloaded(UpdateRoutineState state)
{
    currentRoutineState = state;
    if (state != UpdateRoutineState::Continue) return false;
    CurrentResPackListInfo.reset();
    Guarded("TryRefreshResPackListAsync error", [&] {
        auto list = ParseRecord<ResListInfo>(ReadWholeFile(DownloadedResList()).value_or(""));
        if (!list) return;
        CheckNames(list->version_list);
        for (const auto& category : list->category_versions) CheckNames(category.version_list);
        MoveFileDurably(DownloadedResList(), UpdateConfig::Instance().SandboxResListFile);
        CurrentResPackListInfo = std::move(list);
    });
    return CurrentResPackListInfo && FindCurrentResVersionItem();  // it may not have the version yet
}

const std::vector<ResVersionItem>& DzManager::GetResPackVersionList() const
{
    static const std::vector<ResVersionItem> none;
    if (!CurrentResPackListInfo) return none;
    const std::string& category = DzUtil::GetResCategory();
    if (category == ResCategory::Main) return CurrentResPackListInfo->version_list;

    const auto& categories = CurrentResPackListInfo->category_versions;
    if (categories.empty()) GameLog::Error("DzManager.GetResPackVersionList error, category_versions is null or empty");
    const auto found = std::ranges::find(categories, category, &CategoryResVersionItem::category);
    return found == categories.end() ? none : found->version_list;
}

const ResVersionItem* DzManager::FindResVersionItem(std::string_view version) const
{
    for (const ResVersionItem& item : GetResPackVersionList()) {
        if (NoCase::Equal(item.version, version)) return &item;
    }
    return nullptr;
}

bool DzManager::HasResPackVersions(const char* caller) const
{
    const VersionManager& versions = VersionManager::Instance();
    if (CurrentResPackListInfo && versions.RemoteResPackVersion && versions.RemoteReviewResPackVersion) return true;
    GameLog::DevError("{0} error, CurrentResPackListInfo is null", caller);
    return false;
}

bool DzManager::FindCurrentResVersionItem()
{
    if (!HasResPackVersions("FindCurrentResVersionItem")) return false;
    const std::string target = TargetPackVersion();
    std::string version = GetCachedResTypeVersion();
    if (version.empty() || !FindResVersionItem(version)) version = target;

    const auto copyOf = [](const ResVersionItem* item) { return item ? std::optional(*item) : std::nullopt; };
    LatestResPackVersionItem = copyOf(FindResVersionItem(target));
    CurrentResPackVersionItem = copyOf(FindResVersionItem(version));
    SaveResTypeVersion(version);
    return LatestResPackVersionItem && CurrentResPackVersionItem;
}

bool DzManager::RefreshResPackVersionInfo()
{
    CurrentResPackVersionItem.reset();
    LatestResPackVersionItem.reset();
    return FindCurrentResVersionItem();
}

ResTypeVersionCache& DzManager::VersionCache()
{
    if (resTypeVersionCache) return *resTypeVersionCache;
    const std::string path = UpdateConfig::SandboxPath(UpdateConfig::RES_TYPE_VERSION_CACHE_FILE_NAME);
    try {
        resTypeVersionCache = ParseRecord<ResTypeVersionCache>(ReadWholeFile(path).value_or(""));
    } catch (const std::exception& error) {
        GameLog::DevError("GetTargetResVersionItem error, json decode error {0}", error.what());
        DZ::Utils::Utils::DeletePath(path);
    }
    return resTypeVersionCache ? *resTypeVersionCache : resTypeVersionCache.emplace();
}

std::string DzManager::GetCachedResTypeVersion()
{
    const auto& items = VersionCache().items;
    return items.empty() ? "" : items.front().version;
}

void DzManager::SaveResTypeVersion(const std::string& version)
{
    ResTypeVersionCache& cache = VersionCache();
    bool isListed = false;
    for (ResTypeVersion& item : cache.items) {
        if (!NoCase::Equal(item.resType, AllResTypes)) continue;
        item.version = version;
        isListed = true;
    }
    if (!isListed) cache.items.push_back({AllResTypes, version});
    try {
        ReplaceFileDurably(UpdateConfig::SandboxPath(UpdateConfig::RES_TYPE_VERSION_CACHE_FILE_NAME),
                           JsonFields::Write(cache).Write());
    } catch (const std::exception& error) {
        GameLog::DevError("SaveResTypeVersion error, json encode error {0}", error.what());
    }
}

DzManager::ResTypes DzManager::GetResPackVersionResTypes(const ResVersionItem& item)
{
    ResTypes resTypes;
    for (const ResItem& file : item.res_pack_files) {
        if (std::ranges::count(resTypes, file.res_type) == 0) resTypes.push_back(file.res_type);
    }
    return resTypes;
}

std::optional<DzManager::ResTypes> DzManager::GetVersionValidResTypes(std::string_view version, bool includeBuiltin) const
{
    const ResVersionItem* item = FindResVersionItem(version);
    if (!item) return std::nullopt;
    ResTypes resTypes = GetResPackVersionResTypes(*item);
    if (!includeBuiltin)
        std::erase_if(resTypes, [](const auto& type) { return VersionManager::Instance().IsBuiltinResType(type); });
    return resTypes;
}

std::optional<DzManager::ResTypes> DzManager::GetValidResTypes(bool includeBuiltin)
{
    if (!HasResPackVersions("GetValidResTypes")) return std::nullopt;
    const std::string cached = GetCachedResTypeVersion();
    return GetVersionValidResTypes(!cached.empty() && FindResVersionItem(cached) ? cached : TargetPackVersion(), includeBuiltin);
}

ResTypeValidState DzManager::IsResTypeValid(std::string_view resType) const
{
    using enum ResTypeValidState;
    if (!CurrentResPackVersionItem || CurrentResPackVersionItem->res_pack_files.empty()) return Error;
    if (HasResType(*CurrentResPackVersionItem, resType)) return Valid;
    if (ResTypeMapping.contains(resType)) return Invalid;
    return LatestResPackVersionItem && HasResType(*LatestResPackVersionItem, resType) ? Valid : Invalid;
}

bool DzManager::IsResCategoryValid(std::string_view category) const
{
    if (category == ResCategory::Main) return true;
    return CurrentResPackListInfo &&
           std::ranges::count(CurrentResPackListInfo->category_versions, category, &CategoryResVersionItem::category) > 0;
}

int64_t DzManager::GetResPackSize(std::string_view category) const
{
    if (!CurrentResPackListInfo) return 0;
    const std::string target = TargetPackVersion();
    int64_t size = 0;
    const auto takeLastMatch = [&](const std::vector<ResVersionItem>& items) {
        for (const ResVersionItem& item : items) {
            if (item.version != target) continue;
            size = 0;
            for (const ResItem& file : item.res_pack_files) size += file.size;
        }
    };
    if (category == ResCategory::Main) {
        takeLastMatch(CurrentResPackListInfo->version_list);
        return size;
    }
    for (const CategoryResVersionItem& entry : CurrentResPackListInfo->category_versions) {
        if (entry.category == category) takeLastMatch(entry.version_list);
    }
    return size;
}

int64_t DzManager::GetTotalSize(const PackFiles& files)
{
    int64_t size = 0;
    for (const DownloadResFileItem& file : files) size += file.size;
    return size;
}

/// Whether "ext_2" is left out of what concerns this type, or all types when it is empty.
static bool LeavesOutData(std::string_view resType)
{
    return resType.empty() && Utility::PrefsUtil::GetInt(Utility::PrefsKey::LUA_DATA_MODE, 0) != 1;
}

void DzManager::FilterDataPatch(std::string_view resType)
{
    dataPatchFilterEnable = LeavesOutData(resType);
}

std::string DzManager::CheckResUpdate(std::string_view resType, std::string_view version) const
{
    const VersionManager& versions = VersionManager::Instance();
    const bool leavesOutData = LeavesOutData(resType);  // an install that runs meanwhile keeps its own filter
    const std::optional<Version> remoteApp = versions.GetRemoteAppVersionItem();
    if (resType.empty() && remoteApp && IsOlder(Version::Create(versions.GetLocalBinaryVersion()), *remoteApp))
        return ResType::BIN_PATCH;

    const std::optional<Version> target = version.empty() ? versions.GetRemoteVersionItem() : Version::Create(version);
    if (!target) return version.empty() ? "" : ResType::BASE_RES;
    for (const auto& [installed, local] : versions.ResVersions) {
        if (!resType.empty() && installed != resType) continue;
        if (leavesOutData && installed == ResType::EXT_2)
            GameLog::Debug("CheckResUpdate skip, data patch filter enable ");
        else if (IsOlder(local, *target))
            return installed;
    }
    return "";
}

void DzManager::UpdateResTypeVersionToLatest(std::string_view targetResType)
{
    VersionManager& versions = VersionManager::Instance();
    const std::optional<Version> remote = versions.GetRemoteVersionItem();
    if (!remote) {
        GameLog::Error("UpdateResTypeVersionToLatest Error, remote version is null");
        return;
    }
    std::optional<Version> latest;
    if (const auto& list = CurrentPatchListInfo) {
        const std::string& text = (versions.UseTempVersion ? list->temp_latest_version_info : list->latest_version_info).version;
        if (!text.empty()) latest = Version::Create(text);
    }
    if (!latest) {
        GameLog::Error("DzManager.UpdateResTypeVersionToLatest error, invalid CurrentPatchListInfo");
        return;
    }
    for (const Version& offered : {*remote, Version::OrInvalid(targetVersion)}) {  // the server may have switched meanwhile
        if (offered.IsValid() && offered.Compare(*latest) < 0) latest = offered;
    }

    for (const auto& [resType, local] : versions.ResVersions) {
        if (!targetResType.empty() && resType != targetResType) continue;
        if (IsFilteredOut(resType)) {
            GameLog::Debug("UpdateResTypeVersionToLatest skip, data patch filter enable ");
        } else if (local.value_or(Version()).Compare(*latest) < 0) {
            GameLog::Debug("UpdateResTypeVersionToLatest force set to latest version {0}={1} -> {2}", resType, TextOf(local),
                           TextOf(latest));
            versions.UpdateResVersion(resType, latest);
        }
    }
    if (!versions.SaveVersion()) Fail(DzErrorCode::SpaceNotEnough);
}

DzManager::ResTypes DzManager::GenerateResTypeMapping() const
{
    if (!CurrentResPackVersionItem || !LatestResPackVersionItem || !CurrentResPackListInfo) {
        GameLog::Debug("GenerateResTypeMapping error, CurrentResPackVersionItem or CurrentResPackListInfo is null");
        return {};
    }
    if (CurrentResPackVersionItem->version == LatestResPackVersionItem->version) {
        GameLog::Debug("GenerateResTypeMapping current version == latest version, no need mapping");
        return {};
    }
    const ResTypes current = GetResPackVersionResTypes(*CurrentResPackVersionItem);
    ResTypes mapped = GetResPackVersionResTypes(*LatestResPackVersionItem);
    std::erase_if(mapped,
                  [&](const auto& type) { return std::ranges::count(current, type) > 0 || !ResTypeMapping.contains(type); });
    if (!mapped.empty()) GameLog::Debug("GenerateResTypeMapping mapping {0}|", Join(mapped, "|"));
    return mapped;
}

void DzManager::TryUpgradeResVersions()
{
    VersionManager& versions = VersionManager::Instance();
    bool isChanged = false;
    for (const std::string& resType : GenerateResTypeMapping()) {
        if (versions.GetResVersion(resType)) continue;
        versions.UpdateResVersion(resType, Version::Create(Version::MIN_VERSION));
        isChanged = true;
    }
    if (isChanged) versions.SaveVersion();
}

}
