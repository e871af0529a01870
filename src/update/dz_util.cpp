/*
 * Locates, checks and removes resource files held in mounted packages or lying loose on disk, puts
 * the update's questions to the player, and clears update data for a repair. Package lookups go
 * through the id in DzManager, and -1 there turns them off and leaves the loose files. The
 * routines that ask a question suspend until it is answered; a refusal comes back as `Break` in
 * DzManager's currentRoutineState, so a caller has to read that after awaiting them. A repair has
 * two halves: StartRepairClient stops transfers and stores a flag in the preferences, while
 * ClearLocalDzFiles deletes the data or, in its lighter form, has BackupPatchRes move the patched
 * files aside.
 */
#include "update/dz_util.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "audio/runtime_manager.h"
#include "core/binary.h"
#include "core/device/disk_utils.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/codecs/crypto.h"
#include "host/device/system_info.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "update/config/update_config.h"
#include "update/download/async_md5_checker.h"
#include "update/download/download_proxy.h"
#include "update/dz_manager.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"
#include "update/launcher/update_confirm.h"

#include <filesystem>
#include <unordered_set>

namespace Draxen::Update
{

namespace fs = std::filesystem;
using DZ::Utils::GameLog;
using DZ::Utils::Utils;
using InitScene::MessageBoxProxy;
using Utility::FileUtil;
using Utility::PrefsKey;
using Utility::PrefsUtil;
using Utility::PUtil;

namespace
{

/// Names of the pack files that lie directly in the writable folder.
std::vector<std::string> PackFileNames(std::string_view prefix)
{
    // The listing doesn't descend into subfolders and returns bare names, so callers put the
    // folder in front again. An empty prefix matches every ".dz" file. The iterator throws if the
    // writable folder doesn't exist.
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(PUtil::persistentDataPath())) {
        const std::string name = entry.path().filename().string();
        if (entry.is_regular_file() && name.starts_with(prefix) && name.ends_with(".dz")) names.push_back(name);
    }
    return names;
}

// Used before local files are cleared, so that neither a download nor a checksum run is still
// working on them.
void StopTransfers()
{
    DownloadProxy::Instance().StopDownload();
    Request::AsyncMD5Checker::StopCheck();
}

}

int DzUtil::CheckResTypeDzVersion(std::string_view resType)
{
    return KwolFileUtil::CheckFileSystemVersion(GetDzBasePath(resType));
}

// Despite its name this doesn't halt anything: it logs and returns false, and the caller must
// branch on the result. An id of -1 means that the package isn't mounted.
bool DzUtil::AssertUpdateDzId()
{
    const bool isMounted = DzManager::Instance().UpdateDzId != -1;
    if (!isMounted) GameLog::Error("IsPatchFileExists update dz not loaded");
    return isMounted;
}

// The index is a 32-bit count followed by records of two 16-byte digests, path first and content
// second; two records thus take 4 + 2 * 32 = 68 bytes. Both digests become hex text. Fewer than
// four bytes, as for a package without an index, give an empty map.
NoCaseMap<std::string> DzUtil::ReadDzIndex(int id)
{
    constexpr size_t DigestSize = 16;
    NoCaseMap<std::string> sums;
    const std::string bytes = KwolFileUtil::GetIdHashBytes(id);
    if (bytes.size() < sizeof(uint32_t)) return sums;
    BinaryReader reader(bytes);
    for (auto left = reader.Read<uint32_t>(); left > 0; --left) {
        std::string pathId = Crypto::ToHex(reader.Take(DigestSize));
        sums[std::move(pathId)] = Crypto::ToHex(reader.Take(DigestSize));
    }
    GameLog::Debug("ReadDzIndex {0} items", sums.size());
    return sums;
}

// A missing list file reads as empty text and so gives no paths. Lines that fail IsPathBelowFolder
// are left out, because callers use the results as paths relative to a resource folder.
std::vector<std::string> DzUtil::ReadFileList(std::string_view resType)
{
    std::vector<std::string> paths;
    for (const std::string& line : Split(FileUtil::ReadText(GetResTypeIndexPath(resType, "file_list")).value_or(""), '\n')) {
        if (IsPathBelowFolder(Trim(line))) paths.emplace_back(Trim(line));
    }
    return paths;
}

void DzUtil::DropFilesMissingFromPack(int id, std::string_view resType, Md5ByPath& sums)
{
    const NoCaseMap<std::string> packed = ReadDzIndex(id);
    std::unordered_set<std::string, NoCase, NoCase> loose;
    // Each loose file is entered with and without the extra-assets prefix, since `sums` may name
    // it either way. Loose files are accepted by name alone; their checksum isn't compared here.
    for (const std::string& line : ReadFileList(resType)) loose.insert({line, DzManager::ASSETS_EXTRA_DIR + line});
    for (const auto& [path, md5] : sums) {
        if (loose.contains(path)) continue;
        // The index has no readable paths, so the path has to be lower-cased and hashed in the
        // same way as the index keys before it can be found.
        const auto found = packed.find(Utils::GetMD5(NoCase::Lower(path)));
        if (found != packed.end() && found->second == md5) continue;
        if (found != packed.end())
            GameLog::Debug("ProcessRepairCheck_CheckDzV2 resType {0} dz hash {1} != file hash{2}", path, found->second, md5);
        sums.Remove(path);
    }
}

// The package is asked first and the loose file second. With no update package mounted, the loose
// file alone decides.
bool DzUtil::IsPatchFileExists(const std::string& path)
{
    if (AssertUpdateDzId() && KwolFileUtil::ExistV2(DzManager::Instance().UpdateDzId, path)) return true;
    return PUtil::CheckFileExists(GetLoosePatchPath(path));
}

// The two copies are independent: the packed one is removed when the update package is mounted,
// the loose one unless `dzOnly` is set. The path check keeps the deletion inside the patch folder.
void DzUtil::RemovePatchFile(const std::string& path, bool dzOnly)
{
    if (AssertUpdateDzId()) KwolFileUtil::RemoveFile(VFSConst::FS_ALL_PKG, path);
    if (!dzOnly && IsPathBelowFolder(path)) Utils::DeletePathEx(GetLoosePatchPath(path));
}

void DzUtil::RemoveInstalledFile(const std::string& path)
{
    const std::string relative = Replace(path, DzManager::ASSETS_EXTRA_DIR, "");
    // The check matters most for an empty remainder: without it the path would be the resource
    // folder itself, and the whole folder would be deleted.
    if (IsPathBelowFolder(relative)) Utils::DeletePathEx(UpdateConfig::SandboxPath(DzManager::LOCAL_RES_DIR + ("/" + relative)));
}

// The result is kept in IsStreamingAssetsV1, which is false until this has run, so call it before
// anything that depends on the layout.
void DzUtil::CheckStreamingAssetsV1()
{
    IsStreamingAssetsV1 = PUtil::CheckFileExists(PUtil::streamingAssetsPath() + "/" + UpdateConfig::FILE_INDEX_FILE_NAME);
    GameLog::Debug("CheckStreamingAssetsV1 {0}", IsStreamingAssetsV1 ? "v1" : "v2");
}

bool DzUtil::CheckNetwork()
{
    return SystemInfo::current().reachability == Reachability::MobileData;
}

Routine DzUtil::RequestConfirmNetwork()
{
    const auto answer = MessageBoxProxy::Instance().Ask({.content = Language::NEW_RES_VER_CARRIER,
                                                         .leftBtnLabel = Language::BTN_CANCEL,
                                                         .rightBtnLabel = Language::BTN_CONTINUE,
                                                         .hideWifiNotice = false,
                                                         .enableRepairBtn = true});
    co_await answer;
    if (answer->isLeftButtonClicked) DzManager::Instance().currentRoutineState = UpdateRoutineState::Break;
}

// The division drops the remainder and the strict comparison makes up for it: 10.5 MB counts as
// 10, so at least 11 MB must be free.
bool DzUtil::HasDiskSpaceFor(int64_t downloadSize)
{
    return Plugin::DiskUtils::GetPersistentDiskFreeSpace(true) > downloadSize / PUtil::MEGA_BYTES;
}

// Returns without a box when there is room. The text names the full download size, not the amount
// that is lacking.
Routine DzUtil::CheckDiskFreeSpace(int64_t totalDownloadSize)
{
    if (HasDiskSpaceFor(totalDownloadSize)) co_return;
    const std::string text = Format(Language::INSUFFICIENT_DISK_SPACE, PUtil::FormatByteSize(totalDownloadSize));
    const auto answer =
        MessageBoxProxy::Instance().Ask({.content = text, .rightBtnLabel = Language::BTN_OK, .enableRepairBtn = true});
    co_await answer;
    if (!answer->isRightButtonClicked) co_return;
    PUtil::QuitGame();
    DzManager::Instance().currentRoutineState = UpdateRoutineState::Break;
}

// Parts appear in the order of the table, which differs from that of the parameters, and sizes of
// zero or less are left out. With only language, patch and ext_0 sizes set, the language text is
// joined with the patch text, and that result with the ext_0 text. If no size is positive the text
// is empty.
std::string DzUtil::FormatCombineUpdateSize(int64_t baseSize, int64_t patchSize, int64_t ext0Size, int64_t langPackSize)
{
    const std::pair<LanguageText, int64_t> parts[] = {{Language::BASE_RES_SIZE_CONTENT, baseSize},
                                                      {Language::LANG_PACK_SIZE_CONTENT, langPackSize},
                                                      {Language::PATCH_RES_SIZE_CONTENT, patchSize},
                                                      {Language::EXT_0_RES_SIZE_CONTENT, ext0Size}};
    std::string text;
    for (const auto& [pattern, size] : parts) {
        if (size <= 0) continue;
        const std::string part = Format(pattern, PUtil::FormatByteSize(size));
        text = text.empty() ? part : Format(Language::RES_SIZE_JOIN_FMT, text, part);
    }
    return text;
}

Routine DzUtil::RequestConfirmDownload(int64_t totalDownloadSize, int reward, std::string confirmContent)
{
    // With combined confirmation, one earlier consent covers this download too, so the player
    // isn't asked twice.
    if (UpdateConfig::Instance().CombineUpateConfirm() && DzManager::Instance().HasConfirmResPatch) co_return;
    const auto answer = InitScene::UpdateConfirm::Instance().Show(totalDownloadSize, reward, confirmContent);
    co_await AppFacade::asyncManager->StartRequest(answer);
    if (answer->isLeftButtonClicked) DzManager::Instance().currentRoutineState = UpdateRoutineState::Break;
}

// The message is taken by value so that it lives in the coroutine while the box is open; the
// wrappers below pass temporaries that are gone by then.
Routine DzUtil::ShowWaitMessage(std::string message)
{
    const auto answer = MessageBoxProxy::Instance().Ask({.content = message, .rightBtnLabel = Language::BTN_OK});
    co_await answer;
}

Routine DzUtil::ConfirmSlaveInstanceType(int instanceCount)
{
    return ShowWaitMessage(
        std::string(instanceCount > 1 ? Language::WIN_SLAVE_MULTI_INSTANCE : Language::WIN_SLAVE_SINGLE_INSTANCE));
}

Routine DzUtil::ConfirmCloseAppInstance()
{
    return ShowWaitMessage(std::string(Language::WIN_UPDATE_APP_INSTANCE_CHECK));
}

Routine DzUtil::ConfirmUpdateMutex()
{
    return ShowWaitMessage(std::string(Language::WIN_UPDATE_MUTEX_CHECK));
}

Routine DzUtil::ShowForceRepair()
{
    GameLog::DevError("ShowForceRepair");
    co_await QuitForRepair();
}

// The answer isn't examined: once the box closes, the fast repair is noted and the game quits. The
// note must come before the quit, as the next start relies on it.
Routine DzUtil::QuitForRepair()
{
    const auto answer = MessageBoxProxy::Instance().Ask({.title = Language::TITLE_ERROR,
                                                         .content = Language::LOCAL_DZ_CHECK_FAILURE,
                                                         .leftBtnLabel = Language::BTN_OK,
                                                         .enableRepairBtn = true});
    co_await answer;
    StartRepairClient(false);
    PUtil::QuitGame();
}

// Deletes no packages and doesn't quit; it leaves a flag for the full or the fast repair and saves
// it at once. A caller that wants the repair to begin has to end the game itself, as QuitForRepair
// does.
void DzUtil::StartRepairClient(bool full)
{
    if (AppFacade::hubSdkManager) AppFacade::hubSdkManager->GenLog(KrHubSdk::ConstProp::LogType::CleanupSandbox);
    StopTransfers();
    ClearBinaryPatch();
    PrefsUtil::SetIntImmediately(PrefsKey::LUA_DATA_MODE, 0);
    PrefsUtil::SetBoolImmediately(full ? PrefsKey::REPAIR_CLIENT_FULL : PrefsKey::REPAIR_CLIENT_FAST, true);
    PrefsUtil::Save();
}

Routine DzUtil::ClearLocalDzFiles(bool fullClear, bool needUnload)
{
    const std::string sandbox = PUtil::persistentDataPath() + "/";
    // Packages and audio are released and transfers stopped before any file goes, so nothing still
    // holds or writes what is deleted below. Pass false only when none of these are active.
    if (needUnload) {
        KwolFileUtil::ClearFileSystem();
        Audio::RuntimeManager::DestroyRuntimeMgr();
        StopTransfers();
    }
    Plugin::DiskUtils::ClearCacheFolder();

    if (fullClear)
        Utils::DeletePathEx(sandbox + DzManager::LOCAL_PATCH_RES_DIR);
    else
        co_await BackupPatchRes();
    ClearBinaryPatch();
    // The light form ends here: downloads, installed resources and the remaining packs stay in
    // place.
    if (!fullClear) co_return;

    for (const char* name :
         {DzManager::DOWNLOAD_DIR, DzManager::PATCH_DIR, DzManager::LOCAL_RES_DIR, DzManager::LOCAL_DZ_DZ_LIST_FILE_NAME})
        Utils::DeletePathEx(sandbox + name);
    for (const std::string& name : PackFileNames("")) Utils::DeletePathEx(sandbox + name);
}

Routine DzUtil::BackupPatchRes()
{
    GameLog::Debug("BackupPatchRes start ");
    const std::string sandbox = PUtil::persistentDataPath() + "/", from = sandbox + DzManager::LOCAL_PATCH_RES_DIR,
                      to = sandbox + DzManager::LOCAL_PATCH_RES_OLD_DIR;
    const std::vector<std::string> packages = PackFileNames(GetDzPrefix("update"));
    // The mark is set before the first move, so no file is set aside without it. An existing old
    // patch counts too, even if there is nothing new to move.
    if (!packages.empty() || fs::is_directory(from) || DzManager::HasOldPatch()) DzManager::MarkOldPatch();
    for (const std::string& name : packages) {
        FileUtil::MoveFile(sandbox + name, to + "/" + name, true);
        GameLog::Debug("BackupPatchRes dz {0} -> {1}", sandbox + name, to + "/" + name);
    }
    if (!fs::is_directory(from)) co_return;

    // The paths are gathered first because moving files out of a folder while iterating over it
    // may skip or repeat entries.
    std::vector<std::string> files;
    for (const auto& entry : fs::recursive_directory_iterator(from)) {
        if (entry.is_regular_file()) files.push_back(entry.path().string());
    }
    GameLog::Debug("BackupPatchRes patch_res {0}", files.size());
    // Yields about a hundred times in all, whatever the number of files: 1000 files give an
    // interval of 10, and after the tenth the percentage is 10 * 100 / 1000 = 1. Below 200 files
    // the interval is 1, which also avoids a modulo by zero.
    const size_t interval = std::max<size_t>(1, files.size() / 100);
    size_t moved = 0;
    backupPercentage = 0;
    for (size_t i = 0; i < files.size(); ++i) {
        // The part after the source folder is kept, slash included, so the subfolders are rebuilt
        // under the target.
        const std::string target = to + files[i].substr(from.size());
        try {
            FileUtil::CreateParentDirectory(target);
            FileUtil::MoveFile(files[i], target, true);
            ++moved;
        } catch (const std::exception& error) {
            GameLog::DevError("BackupPatchRes error, {0} {1}", target, error.what());
        }
        if (moved % interval != 0) continue;
        backupPercentage = static_cast<int>((i + 1) * 100 / files.size());
        co_await NextFrame{};
    }
    backupPercentage = 100;
    Utils::DeletePathEx(from);
    GameLog::Debug("BackupPatchRes finish {0}", moved);
}

// Removes what an interrupted unpacking leaves behind, in all subfolders. The folder must exist,
// or the iterator throws. Paths are collected before deletion so that the walk isn't disturbed.
void DzUtil::CleanupUnzipCache(const std::string& targetDir)
{
    std::vector<std::string> leftovers;
    for (const auto& entry : fs::recursive_directory_iterator(targetDir)) {
        const std::string path = entry.path().string();
        if (entry.is_regular_file() && (path.ends_with(".tmp") || path.ends_with(".PendingOverwrite"))) leftovers.push_back(path);
    }
    for (const std::string& path : leftovers) {
        GameLog::Debug("CleanupUnzipCache {0}", path);
        Utils::DeletePathEx(path);
    }
}

}
