/*
 * Keeps the marks for resource packs and fashion models that are to go, and carries out the
 * removal on a later run. The marking methods save names only. ProcessResPackUninstall reads them
 * back, compares the fashion marks with the set saved by the last finished run, and hands each
 * marked pack to RemoveResPack. FinishUninstalls must follow once that work has succeeded, since
 * it clears the pack marks that let a broken run start again.
 */
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <algorithm>
#include <filesystem>

namespace Draxen::Update
{

using DZ::Utils::Utils;
using InitScene::UpdaterStage;
using Utility::PUtil;

namespace
{

constexpr std::string_view CharacterBundles = "bundles/character/";
constexpr int BodyTypes[] = {10004, 10005, 10006};

DzErrorCode Logged(bool isChanged, std::string_view what, const std::string& name)
{
    if (isChanged) GameLog::RLog(Format("{0} {1}", what, name));
    return DzErrorCode::Ok;
}

/// By their whole names, since the prefix of "base" also begins the parts of "base_1".
std::vector<std::string> PartsOfPackage(std::string_view resType)
{
    const std::string prefix = DzUtil::GetDzPrefix(resType);
    std::vector<std::string> paths;
    for (const auto& entry : std::filesystem::directory_iterator(PUtil::persistentDataPath())) {
        const std::string stem = entry.path().stem().string();
        // The size test is needed because an empty rest has no non-digit either. With a prefix
        // "base_", the stem "base_12" passes and "base_1_0" fails at its second underscore.
        const bool isNumbered = stem.size() > prefix.size() && stem.find_first_not_of("0123456789", prefix.size()) == stem.npos;
        if (entry.path().extension() == ".dz" && stem.starts_with(prefix) && isNumbered) paths.push_back(entry.path().string());
    }
    return paths;
}

}

DzErrorCode DzManager::UninstallResPack(const std::string& resType)
{
    if (resType.empty()) return DzErrorCode::InvalidResType;
    if (VersionManager::Instance().IsBuiltinResType(resType)) return DzErrorCode::BuiltinResPack;
    RespackInstallCache.Remove(resType);  // else the next start would fetch it again
    return Logged(RespackUninstallCache.Add(resType), "UninstallResPack resType", resType);
}

DzErrorCode DzManager::CancelResPackUninstall(const std::string& resType)
{
    return Logged(RespackUninstallCache.Remove(resType), "CancelResPackUninstall resType", resType);
}

DzErrorCode DzManager::MarkInstallResPack(const std::string& resType)
{
    if (resType.empty()) return DzErrorCode::InvalidResType;
    if (resType == ResType::BASE_RES) return DzErrorCode::BuiltinResPack;
    return Logged(RespackInstallCache.Add(resType), "InstallResPack resType", resType);
}

DzErrorCode DzManager::UninstallFashion(const std::string& modelId)
{
    if (modelId.empty()) return DzErrorCode::InvalidResType;
    return Logged(FashionUninstallCache.Add(modelId), "UninstallFashion modelId", modelId);
}

DzErrorCode DzManager::CancelFashionUninstall(const std::string& modelId)
{
    return Logged(FashionUninstallCache.Remove(modelId), "CancelFashionUninstall modelId", modelId);
}

// The saved set tells which models are already gone, the other which ones are marked now. Marked
// but not yet saved means waiting for removal; saved but no longer marked means waiting for
// download. Where both agree, the state is settled.
DzManager::FashionState DzManager::GetFashionState(std::string_view modelId) const
{
    const bool isGone = FashionUninstallSaveCache.Contains(modelId);
    if (FashionUninstallCache.Contains(modelId)) return isGone ? FashionState::Undownloaded : FashionState::UninstallWait;
    return isGone ? FashionState::DownloadWait : FashionState::Downloaded;
}

// Compares as sets, so the order of marking is ignored. A model that has to come back outweighs
// new removals: saved {a, b} against marked {b, c} gives -1, because a is no longer marked. 1
// means that marks were only added.
int DzManager::IsFashionUninstallCacheChanged() const
{
    if (!FashionUninstallSaveCache.IsSubsetOf(FashionUninstallCache)) return -1;
    return FashionUninstallCache.IsSubsetOf(FashionUninstallSaveCache) ? 0 : 1;
}

void DzManager::GenerateFashionBlackList()
{
    resBlackList.clear();
    for (const std::string& modelId : FashionUninstallCache.names()) {
        // One folder prefix per body type, such as "bundles/character/10004/models/body/12/" for
        // model 12. The closing slash keeps it from also matching model 123.
        for (const int body : BodyTypes)
            resBlackList.push_back(Format("{0}{1}/models/body/{2}/", CharacterBundles, body, modelId));
    }
}

bool DzManager::IsInResBlackList(std::string_view path) const
{
    return path.starts_with(CharacterBundles) &&
           std::ranges::any_of(resBlackList, [&](const std::string& prefix) { return path.starts_with(prefix); });
}

Routine DzManager::ProcessResPackUninstall(bool fromRepair)
{
    FashionUninstallSaveCache.Load();
    FashionUninstallCache.Load();
    GenerateFashionBlackList();
    if (const int change = IsFashionUninstallCacheChanged()) {
        (change < 0 ? ForceResUpdate : ForceRemoveUnusedFiles) = true;
        GameLog::Debug("fashion uninstall cache changed, {0}", change < 0 ? "forceResUpdate" : "forceRemoveUnusedFiles");
    }

    if (!fromRepair) RespackUninstallCache.Load();
    // A copy, so the loop keeps its own list while this routine is suspended. The fashion marks
    // above are handled even when no pack is marked.
    const ResTypes resTypes = fromRepair ? resTypeToUninstall : RespackUninstallCache.names();
    if (resTypes.empty()) co_return;
    GameLog::Debug("ProcessResPackUninstall start {0}", Join(resTypes, ","));
    ShowStage(fromRepair ? UpdaterStage::ProcessResPackUninstallFromRepair : UpdaterStage::ProcessResPackUninstall);
    co_await NextFrame{};
    co_await LoadLocalFileIndex(false, true);
    if (!IsBroken()) co_await LoadLocalResPackFileIndex(false);
    if (IsBroken()) co_return;

    for (const std::string& resType : resTypes) {
        // The name becomes part of paths that are deleted, so one that fails this test is passed
        // over and the others still get their turn.
        if (DzUtil::IsPlainName(resType) && resType != ResType::UPDATE_RES_DZ) co_await RemoveResPack(resType);
        // Leaves the loop but not the routine: packs removed so far still need the two flags set
        // below.
        if (IsBroken()) break;
    }
    GameLog::Debug("ProcessResPackUninstall finish");
    ForceResUpdate = ForceRemoveUnusedFiles = true;
}

/// Each step may have been done by a start that ended before the marks were cleared.
Routine DzManager::RemoveResPack(std::string resType)
{
    GameLog::Debug("ProcessResPackUninstall clear file index {0}", resType);
    if (PUtil::CheckFileExists(DzUtil::GetResTypeIndexPath(resType, "file_index"))) co_await ClearResPackFileIndex(resType);
    if (IsBroken()) {  // the index is damaged; the next update's clean-up forgets its files
        GameLog::Error("ProcessResPackUninstall clear file index error");
        ClearLastError();
        currentRoutineState = UpdateRoutineState::Continue;
    }

    GameLog::Debug("ProcessResPackUninstall clear res pack res {0}", resType);
    ClearResPackFileRes(resType);

    GameLog::Debug("ProcessResPackUninstall remove res pack file index & file list {0}", resType);
    try {
        for (const char* name : {"file_index", "file_list"}) Utils::DeletePath(DzUtil::GetResTypeIndexPath(resType, name));
    } catch (const std::exception& error) {
        GameLog::Error("ProcessResPackUninstall error, remove {0} file_index and file_list {1}", resType, error.what());
    }

    GameLog::Debug("ProcessResPackUninstall remove dz version {0}", resType);
    // Comes before the packages are deleted, so a failure here leaves them and the version entry
    // in place.
    if (!RemoveLocalDzListItem(resType)) co_return Fail(DzErrorCode::SpaceNotEnough);

    GameLog::Debug("ProcessResPackUninstall remove dz {0}", resType);
    // A mounted package is taken out of use before its parts are deleted from disk.
    if (const auto mounted = addedDz.find(resType); mounted != addedDz.end()) RemoveFileSystem(mounted->second);
    for (const std::string& path : PartsOfPackage(resType)) {
        GameLog::Debug("ProcessResPackUninstall, remove dz {0}", path);
        Utils::DeletePathEx(path);
    }

    GameLog::Debug("ProcessResPackUninstall remove version {0}", resType);
    VersionManager::Instance().RemoveResTypeVersion(resType);
    co_await NextFrame{};
}

void DzManager::FinishUninstalls()
{
    RespackUninstallCache.Replace({});
    // Makes both fashion sets equal, so the next comparison gives 0 and the marked models count as
    // undownloaded.
    FashionUninstallSaveCache.Replace(FashionUninstallCache.names());
}

}
