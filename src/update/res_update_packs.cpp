/*
 * Runs the resource steps of an update as coroutines: patching, removing unused files, repairing,
 * and installing or uninstalling packs. The work is done by the single DzManager, whose state the
 * steps share: a longer routine shows a step, awaits the manager and tests PacksGoOn() or GoesOn()
 * before it goes further. Flags raised while uninstalling or repairing are taken over into this
 * object, where DoResPatchUpdate() reads them, so those steps affect it only if they run first.
 */
#include "app/app_facade.h"
#include "app/locale_manager.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "host/device/log.h"
#include "platform/device/acc_kit_manager.h"
#include "platform/hub_sdk_manager.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_util.h"
#include "update/launcher/init_ui_view.h"
#include "update/res_update.h"

namespace Draxen::GameState
{

using namespace InitScene;
using namespace Update;
using Step = UpdaterModel::UPDATE_STATE;

namespace
{

/// Empty for a locale without one.
std::string LanguagePackOf(std::string_view locale)
{
    for (const auto& [listed, resType] : ResType::LANGUAGE_BASE_RES) {
        if (listed == locale) return resType;
    }
    return "";
}

// Saved marks win over the locale. Without marks, nothing is wanted if some language pack is there
// already, whatever its language, or if the locale has none; otherwise the list holds just the
// locale's pack.
DzManager::ResTypes WantedLanguagePacks(std::string_view locale)
{
    MarkSet& marked = DzManager::Instance().RespackInstallCache;
    marked.Load();
    if (!marked.names().empty()) {
        GameLog::Debug("DoLanguageResPackInstall with RespackInstallCache");
        return marked.names();
    }
    const bool hasAny = std::ranges::any_of(ResType::LANGUAGE_BASE_RES,
                                            [](const auto& entry) { return DzManager::IsResPackExists(entry.second); });
    if (hasAny || LanguagePackOf(locale).empty()) return {};
    GameLog::Debug("DoLanguageResPackInstall with Language: {0}", locale);
    return {LanguagePackOf(locale)};
}

void ClearInstallMarks()
{
    MarkSet& marked = DzManager::Instance().RespackInstallCache;
    if (!marked.names().empty()) marked.Replace({});
}

}

Routine ResUpdate::DoResPatchUpdate()
{
    DzManager& packs = DzManager::Instance();
    packs.TryUpgradeResVersions();
    // A set forceResUpdate leads to a patch even if CheckResUpdate() finds nothing. With neither,
    // the routine goes on only for a forced removal of unused files, and then without the start
    // report and messages.
    const bool needsPatch = !packs.CheckResUpdate("", "").empty() || forceResUpdate;
    if (needsPatch) {
        Report(UpdateStatus::Start);
        AppFacade::accKitManager->SetGameScene(AccKit::AccKitConst::GAME_UPDATE);
        Audio::RuntimeManager::OnCheckNeedPatch();
        updaterModel->PushMessage(UpdaterMessage::NewResVersion);
        packs.ShowStep(Step::CHECK_VERSION);
    } else if (!forceRemoveUnusedFiles) {
        co_return;
    }

    co_await packs.RefreshResIndex(false, "", false);
    if (!PacksGoOn()) co_return;
    if (needsPatch) Report(UpdateStep::UPDATE_REFRESH_RES_INDEX);
    co_await RemoveUnusedFiles();
    if (needsPatch) {
        // Patches already on the device come before the download. A halt there skips the download,
        // and isResUpdated stays as it was.
        co_await TakeLocalPatches();
        if (GoesOn()) co_await DownloadPatch();
        if (!GoesOn()) co_return;
        isResUpdated = true;
        // Skip ends the routine with isResUpdated already set, but before the packs are
        // defragmented, the uninstalls finished and the downloads cleared.
        if (packs.currentRoutineState == UpdateRoutineState::Skip) co_return;
        if (DzManager::IsOldPatchOfRepair()) DzManager::RemoveOldPatch();
    }
    packs.ShowStep(Step::DEFRAGMENT);
    co_await packs.DefragmentAsync();
    packs.FinishUninstalls();
    packs.ClearDownloads();
}

Routine ResUpdate::RemoveUnusedFiles()
{
    DzManager& packs = DzManager::Instance();
    if (packs.GenerateUnusedFileCount() < 1) co_return;
    packs.ShowStep(Step::REMOVE_UNUSED_FILES);
    co_await packs.RemoveUnusedFiles();
}

Routine ResUpdate::TakeLocalPatches()
{
    DzManager& packs = DzManager::Instance();
    // A next patch is processed only if the remote version is known too. Otherwise
    // ClearNextPatch() runs, even when a next patch is there.
    if (VersionManager::Instance().GetRemoteVersionItem() && DzManager::HasNextPatch()) {
        packs.ShowStep(Step::PROCESS_NEXT_PATCH);
        co_await packs.ProcessNextPatch();
        if (!PacksGoOn()) co_return;
        Report(UpdateStep::UPDATE_PROC_NEXT_PATCH);
    } else {
        DzManager::ClearNextPatch();
    }
    if (!DzManager::HasOldPatch()) co_return;
    packs.ShowStep(Step::PROCESS_OLD_PATCH);
    co_await packs.ProcessOldPatch();
    if (PacksGoOn()) Report(UpdateStep::UPDATE_PROC_OLD_PATCH);
}

Routine ResUpdate::DownloadPatch()
{
    DzManager& packs = DzManager::Instance();
    packs.ShowStep(Step::DOWNLOAD_PATCH);
    initUI->ShowGift(packs.GetPatchReward());
    if (UpdateConfig::Instance().EnableLowRedundancyFullDownload()) packs.GenerateMixedCombineDownloadTasks(false);
    co_await packs.DoResPatch(false, "", false);
    TakeOverBreak();
}

// The flags are merged with OR: a request can be added here but not withdrawn, so a false in the
// manager leaves an earlier true in place.
void ResUpdate::TakeOverFromPacks()
{
    TakeOverBreak();
    forceResUpdate |= DzManager::Instance().ForceResUpdate;
    forceRemoveUnusedFiles |= DzManager::Instance().ForceRemoveUnusedFiles;
}

Routine ResUpdate::ProcessResPackUninstall()
{
    DzManager::Instance().LoadRWFileSystem();
    DzUtil::AssertUpdateDzId();
    co_await DzManager::Instance().ProcessResPackUninstall(false);
    TakeOverFromPacks();
}

/// Whatever comes of it, the game starts.
Routine ResUpdate::InstallMarkedPacks()
{
    DzManager& packs = DzManager::Instance();
    co_await packs.RunGuarded(packs.InstallMarkedPacks());
    // Later steps share this state. Left at Break or Skip by a failed install, it could cut short
    // a routine that tests it next, such as DoResPatchUpdate().
    packs.currentRoutineState = UpdateRoutineState::Continue;
    packs.ClearLastError();
}

/// The small application comes without its base pack.
Routine ResUpdate::DoResPackInstallForMicro()
{
    if (DzManager::IsResPackExists(ResType::BASE_RES)) co_return;
    DzManager& packs = DzManager::Instance();
    GameLog::Debug("DoResPackInstallForMicro start install base res pack");
    packs.ShowStep(Step::CHECK_RES_PACK_VERSION);
    if (UpdateConfig::Instance().CombineUpateConfirm()) co_await packs.RefreshResIndex(false, "", false);
    // Tested even if the refresh was not run, so a halt left in the manager by an earlier step
    // prevents the install as well.
    if (!PacksGoOn()) co_return;
    co_await packs.StartInstallResPackForMicro(ResType::BASE_RES, true);
    if (PacksGoOn()) packs.AddFileSystem(ResType::BASE_RES);  // the patch that follows replaces files in it
    GameLog::Debug("DoResPackInstallForMicro finish install base res pack");
}

Routine ResUpdate::DoDzRepair()
{
    const std::string broken = Utility::PrefsUtil::GetString(Utility::PrefsKey::BROKEN_RES_PACK, "");
    if (broken.empty()) co_return;
    Log::Write(LogType::Message, "DoDzRepair found broken res pack, start repair " + broken);
    DzManager::ResTypes resTypes;
    for (const std::string& resType : Split(broken, '|')) {
        // Keeps a pack only if it is UPDATE_RES_DZ or has a recorded version, and only once. With
        // versions for A and B but not C, "A|C|B|A" becomes A, B.
        const bool isThere = resType == ResType::UPDATE_RES_DZ || VersionManager::Instance().ResVersions.Contains(resType);
        if (isThere && std::ranges::count(resTypes, resType) == 0) resTypes.push_back(resType);
    }
    if (resTypes.empty()) co_return;

    DzManager::Instance().ShowStep(Step::DZ_REPAIR);
    AppFacade::hubSdkManager->GenInstallResPack(broken, KrHubSdk::ConstProp::LogStatus::RepairStart);
    co_await DzManager::Instance().DoDzRepair(resTypes);
    TakeOverFromPacks();
    GameLog::Debug("DoDzRepair finish {0}", NameOf(currentUpdateRoutineState));
}

Routine ResUpdate::DoResOp()
{
    DzManager::Instance().ShowStep(Step::RES_OP);
    co_await DzManager::Instance().DoResOp();
}

Routine ResUpdate::DoLanguageResPackInstall()
{
    DzManager& packs = DzManager::Instance();
    const std::string locale(AppFacade::localeManager->GetCurLocaleName());
    DzManager::ResTypes taken;
    int64_t size = 0;
    for (const std::string& resType : WantedLanguagePacks(locale)) {
        if (DzManager::IsResPackExists(resType)) continue;
        const bool isBuiltin = VersionManager::Instance().IsBuiltinResType(resType);
        // Built-in packs count as valid without a call to IsResTypeValid() and add nothing to the
        // size. With one built-in pack and one whose missing size is 300, taken holds both and
        // size is 300.
        const ResTypeValidState validity = isBuiltin ? ResTypeValidState::Valid : packs.IsResTypeValid(resType);
        if (validity == ResTypeValidState::Valid) {
            if (!isBuiltin) size += packs.GetMissingPackSize(resType);
            taken.push_back(resType);
        } else if (validity == ResTypeValidState::Error) {
            GameLog::Error("DoLanguageResPackInstall install language res pack Error {0}", resType);
            // An error leaves the marks in place, so a later run picks the same packs again.
            co_return Break();
        } else {
            GameLog::Error("DoLanguageResPackInstall install language res pack invalid {0}", resType);
            // An invalid pack ends the install only if it is the current locale's. The marks are
            // then dropped, since they would bring the same pack back. Other invalid packs are
            // passed over.
            if (resType != LanguagePackOf(locale)) continue;
            ClearInstallMarks();
            co_return Break();
        }
    }

    if (!taken.empty()) {
        packs.ShowStage(UpdaterStage::DownloadingLanguageRes);
        packs.ShowStep(Step::CHECK_RES_PACK_VERSION);
        co_await packs.StartInstallLanguageResPack(taken, size);
        if (!PacksGoOn()) co_return;
        GameLog::Debug("DoLanguageResPackInstall finish install language res pack");
    }
    ClearInstallMarks();
}

// Finds the first built-in language pack not yet uninstalled and decides on that one alone. It
// stays if it belongs to the current locale or if the locale has no pack; otherwise it is
// uninstalled. A call therefore removes at most one pack, even if several are built in.
void ResUpdate::CheckNeedUninstallBuiltInLanguageResPack(DzManager::ResTypes& uninstallResTypes)
{
    DzManager& packs = DzManager::Instance();
    const std::string_view locale = AppFacade::localeManager->GetCurLocaleName();
    const std::string target = LanguagePackOf(locale);
    for (const auto& [builtinLocale, resType] : ResType::LANGUAGE_BASE_RES) {
        if (!VersionManager::Instance().IsBuiltinResType(resType) || packs.IsResPackUninstalled(resType)) continue;
        GameLog::Debug("CheckNeedUninstallBuiltInLanguageResPack builtIn {0} {1}, target {2} {3}", builtinLocale, resType, locale,
                       target);
        if (target.empty() || resType == target) return;
        if (std::ranges::count(uninstallResTypes, resType) == 0) uninstallResTypes.push_back(resType);
        packs.UninstallResPack(resType);
        return;
    }
    GameLog::Debug("CheckNeedUninstallBuiltInLanguageResPack builtIn null, target {0} {1}", locale, target);
}

}
