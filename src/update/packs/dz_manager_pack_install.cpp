/*
 * Installs resource packs by running the restore, download, check, deploy and index steps in order
 * and testing the routine state after them. There are two ways in: StartInstallResPack serves an
 * install in play, reports its progress to the scripts and goes on to the patch, while
 * StartInstallResPackForMicro may ask the player and records failures for analytics. A type counts
 * as installed once its version is saved, which PostInstallResPack does after recording the files.
 * InstallMarkedPacks and StartInstallLanguageResPack handle several types and ask about their
 * total size first.
 */
#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/const/services.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/utils.h"
#include "host/object/finally.h"
#include "platform/device/acc_kit_manager.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"
#include "update/launcher/update_confirm.h"

namespace Draxen::Update
{

using KrHubSdk::ConstProp;
using Installing = ConstProp::RES_PACK_MICRO_STEP;
using Step = InitScene::UpdaterModel::UPDATE_STATE;

namespace
{

void Record(std::string_view resType, int status)  // for analytics
{
    AppFacade::hubSdkManager->GenInstallResPack(resType, status);
}

/// The update's combined question names these two, since the scripts fetch them in any case.
bool IsConfirmedBefore(std::string_view resType)
{
    return UpdateConfig::Instance().CombineUpateConfirm() && (resType == ResType::BASE_1 || resType == ResType::EXT_0);
}

}

// Goes by the recorded version alone and doesn't look at the files. A type without one gets a
// default version, which has to be invalid for this to work.
bool DzManager::IsResPackExists(std::string_view resType)
{
    return VersionManager::Instance().GetResVersion(resType).value_or(Version()).IsValid();
}

void DzManager::BeginInstall()
{
    if (AppFacade::accKitManager) AppFacade::accKitManager->SetGameScene(AccKit::AccKitConst::GAME_UPDATE);
    // Clears a break left by an earlier routine, which would otherwise end this install at its
    // first test.
    currentRoutineState = UpdateRoutineState::Continue;
}

/// The pack may still be marked by an uninstall that no update has followed. Who marks it from now on means this install.
void DzManager::BeginPackInstall(const std::string& resType)
{
    BeginInstall();
    Record(resType, ConstProp::LogStatus::Start);
    // Guarded, so that failing to update the list of marks doesn't stop the install.
    Guarded("BeginPackInstall error", [&] { RespackUninstallCache.Remove(resType); });
}

void DzManager::ReportInstall(std::string_view resType, StartInstallResult code)
{
    AppFacade::instance().CallLuaFunc("clientUtils.onStartInstallResult", resType, static_cast<int>(code));
}

/// After a step of an install in play. Otherwise the scripts are told why it ends.
bool DzManager::GoesOn(std::string_view resType, StartInstallResult failure)
{
    // The flag is taken and cleared in one go, so one stop request ends one install. It is tested
    // first, and therefore a stop is reported as InstallStop even if the step failed too.
    const bool isStopped = std::exchange(IsStopFlagActive, false);
    if (!isStopped && !IsBroken()) return true;
    ReportInstall(resType, isStopped ? StartInstallResult::InstallStop : failure);
    return false;
}

// The types that scripts install during play come through here, so nothing is asked and every way
// out before the patch reports a code. The steps run guarded, and GoesOn decides after the longer
// ones whether the install continues.
Routine DzManager::StartInstallResPack(std::string resType)
{
    using Code = StartInstallResult;
    BeginPackInstall(resType);
    if (!CanInstallResPack(resType)) co_return ReportInstall(resType, Code::InvalidResType);
    // Before the download, so that packages already deployed are reused instead of fetched again.
    TryRestoreResPackFilesAsync(resType);
    if (IsBroken()) co_return ReportInstall(resType, Code::ResPackDeployError);

    ShowStep(Step::DOWNLOAD_RES_PACK);
    ReportInstall(resType, Code::StartDownloadResPack);
    // The first true makes it silent, which skips ConfirmResPack with its disk check and
    // questions.
    co_await RunGuarded(TryDownloadResPackFilesAsync(resType, true, true));
    if (!GoesOn(resType, Code::ResPackDownloadError)) co_return;
    ReportInstall(resType, Code::FinishDownloadResPack);
    co_await NextFrame{};

    ShowStep(Step::CHECK_RES_PACK_MD5);
    ReportInstall(resType, Code::StartCheckResPackMD5);
    co_await RunGuarded(TryCheckResPackFilesAsync(resType));
    if (!GoesOn(resType, Code::ResPackMD5CheckError)) co_return;
    ReportInstall(resType, Code::FinishCheckResPackMD5);
    co_await NextFrame{};

    ShowStep(Step::DEPLOY_RES_PACK);
    ReportInstall(resType, Code::StartDeployResPack);
    co_await RunGuarded(DeployResPackFiles(resType));
    if (!GoesOn(resType, Code::ResPackDeployError)) co_return;
    // The index can only take in files that are in place, so this follows the deploy. A failure
    // has its own code and a stop request isn't looked at here.
    co_await RunGuarded(UpdateResTypeFileIndex(resType, true));
    if (IsBroken()) co_return ReportInstall(resType, Code::ResPackRegisterError);
    ReportInstall(resType, Code::FinishDeployResPack);

    // The pack alone may be older than the newest patch, so the patch for this type follows at
    // once.
    co_await StartInstallPatch(resType);
}

// Can also run by itself for a type that is already installed, which is why it sets the state to
// Continue again and tests for the pack. The patch list is refreshed first, since DoResPatch works
// from it.
Routine DzManager::StartInstallPatch(std::string resType)
{
    using Code = StartInstallResult;
    BeginInstall();
    if (!IsResPackExists(resType)) co_return ReportInstall(resType, Code::ResPackNotInstalled);
    co_await RunGuarded(RefreshResIndex(false, resType, true));
    if (!GoesOn(resType, Code::RefreshPatchListError)) co_return;

    ReportInstall(resType, Code::StartDownloadPatch);
    co_await RunGuarded(DoResPatch(false, resType, true));
    // When this is false, GoesOn has already reported the stop or the failure, so nothing more is
    // sent.
    if (GoesOn(resType, Code::PatchDownloadError)) ReportInstall(resType, Code::FinishDownloadPatch);
}

Routine DzManager::StartInstallResPackForMicro(std::string resType, bool downloadConfirm)
{
    BeginPackInstall(resType);
    // A built-in type is copied from the application and needs no download, so downloadConfirm
    // matters only for the others.
    if (VersionManager::Instance().IsBuiltinResType(resType))
        co_await StartInstallResPackForMicroBuiltin(resType, false);
    else
        co_await StartInstallResPackForMicroExt(resType, downloadConfirm);
    Record(resType, Installing::INSTALL_RES_PACK_MIRCO_SUCCESS);
}

Routine DzManager::StartInstallResPackForMicroBuiltin(std::string resType, bool silent)
{
    ShowStep(Step::DEPLOY_RES_PACK);
    co_await CopyBuiltinFilesFromAppToSandbox(resType);
    if (IsBroken()) co_return Record(resType, Installing::ERR_DEPOLY_RES_PACK_FILES);
    co_await UpdateResTypeFileIndex(resType, silent);
    if (IsBroken()) Record(resType, Installing::ERR_UPDATE_RES_TYPE_FILE_INDEX);
}

// Runs the same steps as StartInstallResPack, but not silently: the download checks the disk and
// may ask the player. Failures go to analytics instead of the scripts, and the routine stays
// broken for the caller to see.
Routine DzManager::StartInstallResPackForMicroExt(std::string resType, bool downloadConfirm)
{
    if (!CanInstallResPack(resType)) {
        Record(resType, Installing::ERR_CAN_INSTALL_RES_PACK);
        co_await InitScene::MessageBoxProxy::Instance().Ask(
            {.content = Language::DZ_LIST_DOWNLOAD_ERROR, .rightBtnLabel = Language::BTN_OK, .enableRepairBtn = true});
        // Set after the player has closed the box, so that the caller sees a break although no
        // step has run.
        currentRoutineState = UpdateRoutineState::Break;
        co_return;
    }
    TryRestoreResPackFilesAsync(resType);
    if (IsBroken()) co_return Record(resType, Installing::ERR_RESTORE_RES_PACK_FILES);

    ShowStep(Step::DOWNLOAD_RES_PACK);
    co_await TryDownloadResPackFilesAsync(resType, false, downloadConfirm);
    if (IsBroken()) co_return Record(resType, Installing::ERR_DOWNLOAD_RES_PACK_FILES);
    co_await NextFrame{};

    ShowStep(Step::CHECK_RES_PACK_MD5);
    co_await TryCheckResPackFilesAsync(resType);
    if (IsBroken()) co_return Record(resType, Installing::ERR_CHECK_RES_PACK_FILES);
    co_await NextFrame{};

    ShowStep(Step::DEPLOY_RES_PACK);
    co_await DeployResPackFiles(resType);
    if (IsBroken()) co_return Record(resType, Installing::ERR_DEPOLY_RES_PACK_FILES);
    co_await UpdateResTypeFileIndex(resType, false);
    if (IsBroken()) Record(resType, Installing::ERR_UPDATE_RES_TYPE_FILE_INDEX);
}

/// The version makes the type installed, so it is written last of the records.
void DzManager::PostInstallResPack(const std::string& resType)
{
    VersionManager& versions = VersionManager::Instance();
    const bool isBuiltin = versions.IsBuiltinResType(resType);
    // Nothing was deployed, so there is no file to take a version from and the type's record stays
    // as it was.
    if (!isBuiltin && deployedFiles.empty()) return;
    if (!isBuiltin && !SaveLocalDzList(deployedFiles, false)) return Fail(DzErrorCode::SpaceNotEnough);

    versions.UpdateResVersion(resType,
                              isBuiltin ? versions.GetAppBaseResPackVersion() : Version::Create(deployedFiles[0].version));
    if (!versions.SaveVersion()) {
        // Takes the version back out of memory. Otherwise IsResPackExists would call the type
        // installed until the next start, although nothing was saved.
        versions.RemoveResVersion(resType);
        return Fail(DzErrorCode::SpaceNotEnough);
    }
    Guarded("PostInstallResPack error", [&] { RespackInstallCache.Remove(resType); });
    if (isBuiltin) return;
    for (const DownloadResFileItem& file : deployedFiles) {
        // Only after the version is saved. If saving fails, the archives stay at their checked
        // path and a new attempt can deploy them without a download.
        if (file.fileType == FileType::ZIP_FILE) DZ::Utils::Utils::DeletePathEx(file.CheckedPath());
    }
}

Routine DzManager::StartInstallLanguageResPack(ResTypes resTypes, int64_t langPackSize)
{
    int64_t base1 = 0, patch = 0, ext0 = 0, total = langPackSize;
    // HasConfirmResPatch is set by the confirm button of UpdateConfirm. If the player has agreed
    // there, only the language packs are counted here.
    if (UpdateConfig::Instance().CombineUpateConfirm() && !HasConfirmResPatch) {
        // Has to come first, because it provides the totalDownloadSize and patchResIndex that are
        // read below.
        co_await RefreshResIndex(false, "", false);
        if (IsBroken()) co_return;
        patch = totalDownloadSize;
        for (const auto& [path, entry] : patchResIndex->entries) {
            const ListedFile file = ListedFile::Of(entry);
            // Adds the patch files of the types about to be installed to those that the refresh
            // has counted.
            if (std::ranges::count(resTypes, file.resType) > 0) patch += file.size;
        }
        base1 = GetMissingPackSize(ResType::BASE_1);
        ext0 = GetMissingPackSize(ResType::EXT_0);
        // With language packs of 50, a BASE_1 of 40, an EXT_0 of 20 and a patch of 10, the total
        // is 120. The disk check and the question both use it.
        total += base1 + ext0 + patch;
        GameLog::Debug(
            "StartInstallLanguageResPack totalDownloadSize:{0}, patchSize:{1}, base1Size:{2}, ext0Szie:{3}, "
            "langPackSize:{4}",
            total, patch, base1, ext0, langPackSize);
    }

    if (total > 0) {
        FlowState = ResFlowState::None;
        co_await DzUtil::CheckDiskFreeSpace(total);
        if (IsBroken()) co_return SetLastError(DzErrorCode::SpaceNotEnough);
        co_await DzUtil::RequestConfirmDownload(total, 0, DzUtil::FormatCombineUpdateSize(base1, patch, ext0, langPackSize));
        if (IsBroken()) co_return SetLastError(DzErrorCode::DisableDownload);
    }
    for (const std::string& resType : resTypes) {
        GameLog::Debug("StartInstallLanguageResPack start install language res pack {0}", resType);
        // The false leaves out the question about the size, which has been answered above. The
        // disk check and the question about mobile data can still come up for a type.
        co_await StartInstallResPackForMicro(resType, false);
    }
}

/// Those that scripts have marked for this start. One question covers all, and another one mobile data: who says no to the first
/// doesn't want them. A pack that can't be had now stays marked.
Routine DzManager::InstallMarkedPacks()
{
    RespackInstallCache.Load();
    ResTypes missing;
    int64_t size = 0;
    // Loops over a copy of the names, since Remove changes the list of marks on the way.
    for (const std::string& resType : ResTypes(RespackInstallCache.names())) {
        if (IsResPackExists(resType)) {
            RespackInstallCache.Remove(resType);
        } else if (CanInstallResPack(resType)) {
            missing.push_back(resType);
            size += GetMissingPackSize(resType);
        }
    }
    if (missing.empty()) co_return;
    // Tested before the question, so the player isn't asked about packs that wouldn't fit. The
    // marks stay, and a later start tries again.
    if (!DzUtil::HasDiskSpaceFor(size)) co_return GameLog::Warn("InstallMarkedPacks, no space for {0} bytes", size);

    // The question is left out if nothing has to be downloaded or if the combined question has
    // covered every missing type. A single other type brings it back, with the size of them all.
    if (size > 0 && !std::ranges::all_of(missing, IsConfirmedBefore)) {
        const auto answer = InitScene::UpdateConfirm::Instance().Show(size, 0, "");
        co_await AppFacade::asyncManager->StartRequest(answer);
        // The left button cancels. This clears the whole list, including the types that couldn't
        // be installed at this start.
        if (answer->isLeftButtonClicked) co_return RespackInstallCache.Replace({});
    }
    const auto carrier = KeepValue(IsCarrierDownloadEnable);
    if (size > 0 && !IsCarrierDownloadEnable && DzUtil::CheckNetwork()) {
        co_await DzUtil::RequestConfirmNetwork();
        // Declining mobile data leaves the marks in place, unlike a no to the first question.
        if (IsBroken()) co_return;
        IsCarrierDownloadEnable = true;
    }

    UnloadAllDzs();  // the server's operations may have left only the application's own packages
    LoadRWFileSystem();
    Audio::RuntimeManager::OnCheckNeedPatch();
    for (const std::string& resType : missing) {
        co_await StartInstallResPack(resType);
        // The recorded version decides, not the routine state: a pack whose patch failed
        // afterwards is still installed.
        if (IsResPackExists(resType)) continue;
        GameLog::Warn("InstallMarkedPacks, {0} has to wait, error {1}", resType, static_cast<int>(GetLastError()));
        if (GetLastError() == DzErrorCode::DisableCellarDownload) break;  // one refusal of mobile data is enough
    }
}

bool DzManager::IsFuncResInstalled(GameConst::FuncType funcType)
{
    return AppFacade::instance().InvokeLua<bool>("dz.cmd.isFuncResInstalled", static_cast<int>(funcType));
}

void DzManager::OnFuncResMissing(GameConst::FuncType funcType)
{
    const int number = static_cast<int>(funcType);
    // The insert succeeds only for a number not yet in the set, so the scripts hear of a missing
    // function once and not at every call.
    if (funcResMissingGuard.insert(number).second) AppFacade::instance().CallLuaFunc("dz.cmd.onFuncResMissing", number);
}

}
