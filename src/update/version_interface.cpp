/*
 * Gives scripts access to versions, resource packs, patches and the file index. Longer work is
 * started through Begin(), which keeps a reference in Begun() so that EndAll() can stop it;
 * results reach the script later through CallLuaFunc() or ReportInstall(). Installs and downloads
 * take turns in InstallInTurn(), and update checks in AskServer(), each under its own flag.
 * Describe() and its three helpers bind the methods to the names scripts use, with enums as plain
 * numbers.
 */
#include "update/version_interface.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/object/describe.h"
#include "host/object/finally.h"
#include "resources/bundles/asset_bundle_manifest_util.h"
#include "resources/resources_manager.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy.h"
#include "update/download/zentro_bridge.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

namespace Draxen::Update
{

using CheckUpdateResult = VersionInterface::CheckUpdateResult;
using CheckNextPatchResult = VersionInterface::CheckNextPatchResult;

namespace
{

DzManager& Packs()
{
    return DzManager::Instance();
}

UpdateConfig& Config()
{
    return UpdateConfig::Instance();
}

/// The routines that scripts have started. They would go on through a restart, so `EndAll` stops them.
std::vector<RoutineRef>& Begun()
{
    // Allocated once and never destroyed, so the list stays usable while other static objects are
    // torn down at exit.
    static auto& routines = *new std::vector<RoutineRef>;
    return routines;
}

// Success says only that the routine was started, not how it ends. Finished entries are dropped on
// each call, which keeps the list from growing for as long as the game runs.
StartInstallResult Begin(Routine routine)
{
    std::erase_if(Begun(), [](const RoutineRef& begun) { return begun.finished(); });
    const RoutineRef begun = AppFacade::coroutineManager->BeginCoroutine(std::move(routine));
    Begun().push_back(begun);
    return StartInstallResult::Success;
}

bool isChecking = false, isInstalling = false;  // a second one at the same time would stop the first one's downloads

/// Waits for earlier installs. They may have done the work already, and a stop meanwhile ends this one too.
Routine InstallInTurn(std::string resType, Callback<bool()> isInstalled, Routine install)
{
    // The stop flag is looked at here only while waiting; after that, a stop is up to the install
    // itself. Nothing suspends between leaving this loop and setting isInstalling, so when several
    // routines wait, one gets through and the others find the flag set again.
    while (isInstalling) {
        co_await NextFrame{};
        if (Packs().IsStopFlagActive) co_return DzManager::ReportInstall(resType, StartInstallResult::InstallStop);
    }
    if (isInstalled()) co_return;
    isInstalling = true;
    // Clears the flag on return, on an exception and when the coroutine's frame is destroyed.
    // Otherwise one failed install would keep later ones waiting for good.
    const Finally ended([] { isInstalling = false; });
    co_await std::move(install);
}

/// Refreshes the configuration and the remote versions without a box. `judge` is asked when both have come and updates are on.
template <class Result>
Routine AskServer(Callback<Result()> judge, Callback<void(Result)> answer)
{
    // Waits one frame even if no check is running, so the answer never arrives inside the script
    // call that asked for it.
    do {
        co_await NextFrame{};
    } while (isChecking);
    isChecking = true;
    const Finally ended([] { isChecking = false; });
    co_await Config().RefreshUpdateConfig(true);
    if (!Config().LastError.empty()) co_return answer(Result::UpdateConfigError);
    if (!Config().EnableUpdate) co_return answer(Result{});

    VersionManager& versions = VersionManager::Instance();
    co_await versions.GetRemoteVersion();
    // Noted before ClearErrorCode() is called, which keeps this failure from showing up in a later
    // check. judge is asked only after a success, since it relies on the versions just fetched.
    const bool hasFailed = versions.LastErrorCode != VersionManager::ErrorCode::Success;
    versions.ClearErrorCode();
    answer(hasFailed ? Result::NetworkError : judge());
}

// Not a coroutine itself: it returns the one that AskServer() makes. The answer captures by value
// because it is called after this function's parameters are gone. doContinue has no effect on the
// check and is just handed back to the script.
Routine CheckUpdateInternal(std::string callBackFunc, bool doContinue)
{
    return AskServer<CheckUpdateResult>(
        [] { return Packs().CheckResUpdate("", "").empty() ? CheckUpdateResult::Success : CheckUpdateResult::NeedUpdate; },
        [=](CheckUpdateResult result) { AppFacade::instance().CallLuaFunc(callBackFunc, static_cast<int>(result), doContinue); });
}

// The order decides: no usable next version gives None, a patch already downloaded gives
// Downloaded, and only then are the packs checked against that version. With 1.2.0 announced and
// not downloaded, an empty list gives None and a filled one CanDownload.
CheckNextPatchResult JudgeNextVersion()
{
    const std::optional<Version> next = VersionManager::Instance().RemoteNextVersion;
    if (!next || !next->IsValid()) return CheckNextPatchResult::None;
    if (DzManager::IsNextPatchDownload()) return CheckNextPatchResult::Downloaded;
    return Packs().CheckResUpdate("", next->ToString()).empty() ? CheckNextPatchResult::None : CheckNextPatchResult::CanDownload;
}

Routine CheckNextPatchUpdateInternal()
{
    return AskServer<CheckNextPatchResult>(&JudgeNextVersion, [](CheckNextPatchResult result) {
        AppFacade::instance().CallLuaFunc("dz.cmd.nextVersionCheck", static_cast<int>(result));
    });
}

Routine GetPackageDownloadUrlInternal(std::string channel)
{
    // Lives in the coroutine's frame, so the callback can fill it by reference during the wait. If
    // nothing is found it keeps its defaults, and the script is called all the same.
    PackageDownloadUrlItem package;
    co_await Config().GetPackageDownloadInfo(channel, [&](const PackageDownloadUrlItem* found) {
        if (found) package = *found;
    });
    AppFacade::instance().CallLuaFunc("dz.cmd.getPackageDownloadUrl", package.url, package.shopUrl);
}

Routine LoadFileIndexImpl(bool silent, bool needCache)
{
    co_await Packs().LoadLocalFileIndex(silent, needCache);
    AppFacade::instance().CallLuaFunc("dz.cmd.onFileIndexLoad");
}

/// An install records in the indexes what arrives.
Routine ReleaseIndexInTurn()
{
    while (isInstalling) co_await NextFrame{};
    Packs().ReleaseIndex();
}

/// Scripts get codes as plain numbers.
template <auto Operation>
int CodeFor(std::string name)
{
    // With GetFashionState as Operation, this calls GetFashionState(name) on the manager and
    // returns the resulting enum as an int.
    return static_cast<int>((Packs().*Operation)(name));
}

}

// Two types return early: ResBaseVersion goes through GetResVersion(), and ReleaseTestEnabled
// gives "true" or "false" instead of a version. The others share the last line, where an absent
// version is replaced by a default one. Scripts pass the type as an unchecked number, so an
// unknown one ends there too.
std::string VersionInterface::GetVersion(VersionType type)
{
    const VersionManager& versions = VersionManager::Instance();
    std::optional<Version> version;
    switch (type) {
        case VersionType::AppVersion: version = versions.AppVersion; break;
        case VersionType::ResBaseVersion: return GetResVersion(ResType::BASE_RES);
        case VersionType::RemoteVersion: version = versions.GetRemoteVersionItem(); break;
        case VersionType::RemoteNextVersion: version = versions.RemoteNextVersion; break;
        case VersionType::LocalVersion: version = versions.LocalVersion; break;
        case VersionType::ReleaseTestEnabled: return Config().IsReleaseTestEnabled ? "true" : "false";
        default: break;
    }
    return version.value_or(Version()).ToString();
}

// A pack without a version gives the text of a default one, not an error. To learn whether there
// is a version, ask VersionManager, as StartInstallPatch() does.
std::string VersionInterface::GetResVersion(std::string_view resType)
{
    return VersionManager::Instance().GetResVersion(resType).value_or(Version()).ToString();
}

std::string VersionInterface::GetBranchName()
{
    return VersionManager::Instance().LocalBranchName.value_or("");
}

// Does the same check as CheckUpdate(), but answers to another script function and always with
// doContinue false.
void VersionInterface::CheckForceUpdate()
{
    Begin(CheckUpdateInternal(forceUpdateCallbackFunc, false));
}

void VersionInterface::CheckUpdate(bool doContinue)
{
    Begin(CheckUpdateInternal(versionCheckFunc, doContinue));
}

void VersionInterface::CheckNextPatchUpdate()
{
    Begin(CheckNextPatchUpdateInternal());
}

void VersionInterface::GetPackageDownloadUrl(std::string channel)
{
    Begin(GetPackageDownloadUrlInternal(std::move(channel)));
}

// The pack is looked up now and again when its turn comes. If a script asks twice for the same
// absent pack, both calls return Success; once the first has installed it, the second finds it
// there and ends without installing.
StartInstallResult VersionInterface::StartInstallResPack(std::string resType)
{
    if (DzManager::IsResPackExists(resType)) return StartInstallResult::AlreadyExists;
    return Begin(
        InstallInTurn(resType, [resType] { return DzManager::IsResPackExists(resType); }, Packs().StartInstallResPack(resType)));
}

StartInstallResult VersionInterface::StartInstallPatch(std::string resType)
{
    if (!VersionManager::Instance().GetResVersion(resType)) return StartInstallResult::ResPackNotInstalled;
    return Begin(InstallInTurn(resType, {}, Packs().StartInstallPatch(resType)));
}

StartInstallResult VersionInterface::StartRefreshNextPatchList()
{
    if (!Packs().NextPatchListInfo) return Begin(InstallInTurn("", {}, Packs().StartRefreshNextPatchList()));
    // With the list there, nothing is started. The call still returns Success, so the script
    // learns of the existing list from this report, not from the returned number.
    DzManager::ReportInstall(ResType::BASE_RES, StartInstallResult::NextResPackListAlreadyExists);
    return StartInstallResult::Success;
}

StartInstallResult VersionInterface::StartDownloadNextPatch()
{
    if (DzManager::IsNextPatchDownload()) return StartInstallResult::NextPatchDownloaded;
    return Begin(InstallInTurn("", &DzManager::IsNextPatchDownload, Packs().StartDownloadNextPatch()));
}

void VersionInterface::EndAll()
{
    // The list is emptied before the first routine is stopped, so a Begin() during the loop can't
    // change the list being walked. isChecking and isInstalling are not reset here; that is left
    // to the Finally guards in the routines.
    for (const RoutineRef& routine : std::exchange(Begun(), {})) AppFacade::coroutineManager->StopRoutine(routine);
    if (!DzManager::HasInstance()) return;
    Packs().AbandonFlow();
    Packs().SetStopFlag(false);  // left on, it would stop the update that follows
    Packs().ClearFuncResMissingGuard();
}

bool VersionInterface::ConfirmUpdate()
{
    // Set and saved before the reboot is asked for, so that the setting is stored by the time the
    // game starts again.
    Utility::PrefsUtil::SetBool(Utility::PrefsKey::AUTO_PATCH, true);
    Utility::PrefsUtil::Save();
    Utility::PUtil::RebootGame(1000);
    return true;
}

void VersionInterface::LoadFileIndex(bool silent, bool needCache)
{
    Begin(LoadFileIndexImpl(silent, needCache));
}

void VersionInterface::EnableBackgroundDownload(bool enable)
{
    if (!DownloadProxy::Instance().UseWebRequest) ZentroBridge::EnableBackgroundDownload(enable);
}

void VersionInterface::Describe(TypeBuilder<VersionInterface>& t)
{
    t.Name("Draxen.Update.VersionInterface");
    t.Constant("INVALID_VERSION", INVALID_VERSION);
    t.Constant("forceUpdateCallbackFunc", forceUpdateCallbackFunc);
    t.Constant("versionCheckFunc", versionCheckFunc);
    t.Method("GetVersion", [](int type) { return GetVersion(static_cast<VersionType>(type)); });
    t.Method("GetResVersion", &GetResVersion);
    t.Method("GetBranchName", &GetBranchName);
    t.Method("IsDevBranch", &IsDevBranch);
    t.Method("IsReviewMode", [] { return VersionManager::Instance().IsReviewMode(); });

    t.Method("CheckForceUpdate", &CheckForceUpdate);
    t.Method("CheckUpdate", &CheckUpdate);
    t.Method("CheckNextPatchUpdate", &CheckNextPatchUpdate);
    t.Method("GetPackageDownloadUrl", &GetPackageDownloadUrl);
    t.Method("ConfirmUpdate", &ConfirmUpdate);
    t.Method("StartRefreshNextPatchList", [] { return static_cast<int>(StartRefreshNextPatchList()); });
    t.Method("StartDownloadNextPatch", [] { return static_cast<int>(StartDownloadNextPatch()); });

    t.Method("GetAppInstanceCount", &DzUtil::GetAppInstanceCount);
    t.Method("IsMasterInstance", &DzManager::IsMaster);
    // Both names get the same function, which ignores the mutex name and returns NM_OK without
    // waiting or locking.
    for (const char* name : {"WaitNamedMutex", "ReleaseNamedMutex"}) t.Method(name, [](std::string_view) { return int{NM_OK}; });

    DescribeSwitches(t);
    DescribePacks(t);
    DescribeFiles(t);
}

void VersionInterface::DescribeSwitches(TypeBuilder<VersionInterface>& t)
{
    t.Method("EnableReleaseTest", [](bool enable, int seconds) { Config().EnableReleaseTest(enable, seconds); });
    t.Method("IsEnableFastPlay", [] { return Config().IsEnableFastPlay(); });
    t.Method("IsEnableActivationTip", [] { return Config().IsEnableActivationTip(); });
    t.Method("EnableSoftReboot", [] { return Config().EnableSoftReboot(); });
    t.Method("EnableUpdateMutex", [] { return Config().EnableUpdateMutex(); });
    t.Method("CombineUpdateConfirm", [] { return Config().CombineUpateConfirm(); });
    t.Method("GetUpdateConfigContent", [] { return Config().GetUpdateConfigContent(); });
    t.Method("EnableBackgroundDownload", &EnableBackgroundDownload);
    t.Method("SetThreadNum", [](int normalThreadNum, int lowThreadNum) {
        ZentroBridge::NormalThreadNum = normalThreadNum;
        ZentroBridge::LowThreadNum = lowThreadNum;
    });
    t.Method("SetCarrierDownloadEnable", [](bool enable) { Packs().SetCarrierDownloadEnable(enable); });
    // InstallInTurn() watches for a stop, so setting this also ends installs that are still
    // waiting for their turn.
    t.Method("SetStopFlag", [](bool active) { Packs().SetStopFlag(active); });
    // A lambda, so that the field is read at each call and not once at registration.
    t.Method("HasConfirmResPatch", [] { return Packs().HasConfirmResPatch; });

    t.Method("IsResCategorySelected", &DzUtil::IsResCategorySelected);
    t.Method("GetResCategory", [] { return DzUtil::GetResCategory(); });
    t.Method("SetResCategory", &DzUtil::SetResCategory);
    t.Method("ForceSwitchResCategory", &DzUtil::ForceSwitchResCategory);
    t.Method("IsLiteVersion", &DzUtil::IsLiteVersion);
    t.Method("IsResCategoryValid", [](std::string_view category) { return Packs().IsResCategoryValid(category); });
    // A double holds whole numbers exactly up to 2^53, so sizes beyond 32 bits still reach scripts
    // exactly.
    t.Method("GetResPackSize", [](std::string_view category) { return static_cast<double>(Packs().GetResPackSize(category)); });
}

void VersionInterface::DescribePacks(TypeBuilder<VersionInterface>& t)
{
    t.Method("StartInstallResPack", [](std::string resType) { return static_cast<int>(StartInstallResPack(resType)); });
    t.Method("StartInstallPatch", [](std::string resType) { return static_cast<int>(StartInstallPatch(resType)); });
    t.Method("AddDz", [](std::string resType) { Packs().AddDz(resType); });
    t.Method("GetSizeProp", [](int prop, std::string_view resType) {
        return static_cast<double>(Packs().GetSizeProp(static_cast<UpdatePropEnum>(prop), resType));
    });
    t.Method("GetLastDzError", [] { return static_cast<int>(Packs().GetLastError()); });
    t.Method("ClearLastDzError", [] { Packs().ClearLastError(); });
    t.Method("IsBuiltinResType", [](std::string_view resType) { return VersionManager::Instance().IsBuiltinResType(resType); });
    t.Method("IsResTypeValid", &CodeFor<&DzManager::IsResTypeValid>);
    t.Method("IsResPackDebugValid", [](std::string_view) { return true; });
    t.Method("SetResPackAllInstalled", [](bool installed) { Packs().SetResPackAllInstalled(installed); });

    t.Method("UninstallResPack", &CodeFor<&DzManager::UninstallResPack>);
    t.Method("MarkInstallResPack", &CodeFor<&DzManager::MarkInstallResPack>);
    t.Method("CancelResPackUninstall", &CodeFor<&DzManager::CancelResPackUninstall>);
    t.Method("IsResPackUninstalled", [](std::string_view resType) { return Packs().IsResPackUninstalled(resType); });
    t.Method("IsResPackToUninstall", [](std::string_view resType) { return Packs().IsResPackToUninstall(resType); });
    t.Method("UninstallFashion", &CodeFor<&DzManager::UninstallFashion>);
    t.Method("CancelFashionUninstall", &CodeFor<&DzManager::CancelFashionUninstall>);
    t.Method("GetFashionState", &CodeFor<&DzManager::GetFashionState>);
    t.Method("IsFashionToUninstall", [](std::string_view modelId) { return Packs().IsFashionToUninstall(modelId); });
    t.Method("GetFashionUninstallCache",
             [](bool save) { return (save ? Packs().FashionUninstallSaveCache : Packs().FashionUninstallCache).ToText(); });
}

void VersionInterface::DescribeFiles(TypeBuilder<VersionInterface>& t)
{
    t.Method("LoadFileIndex", &LoadFileIndex);
    t.Method("IsFileIndexLoaded", [] { return Packs().FileIndexLoaded(); });
    t.Method("GetResMd5", [](std::string path) {
        // A path without a checksum gives nullopt, which keeps it distinct from an empty text. The
        // text is copied into a string of its own before it leaves.
        const std::optional<SharedText> md5 = Packs().GetFileMd5ByFilePath(path);
        return md5 ? std::optional(md5->ToString()) : std::nullopt;
    });
    t.Method("UpdateFileIndex", [](std::string path, std::string md5) { Packs().UpdateFileIndex(path, md5, false); });
    t.Method("FlushFileIndex", [] { Packs().FlushFileIndex(); });
    // Returns to the script while the release may still be waiting for an install to end. As it
    // goes through Begin(), EndAll() can stop it during that wait.
    t.Method("ReleaseIndex", [] { Begin(ReleaseIndexInTurn()); });
    t.Method("CheckSqliteDataCorrect", [] { Packs().CheckSqliteDataCorrect(); });
    t.Method("RemovePatchFile", [](std::string path) { DzUtil::RemovePatchFile(path, false); });
    t.Method("InvalidateBundleExistCache", &Manager::ResourcesManager::InvalidateBundleExistCache);
    t.Method("LoadAssetBundleManifest", &Load::AssetBundles::AssetBundleManifestUtil::Load);
}

// Kept for its constructor, which runs during static initialization; nothing reads the variable
// itself.
static const Registered<VersionInterface> registered;

}
