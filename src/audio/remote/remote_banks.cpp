/*
 * Decides which banks have to come from the server, and fetches them. It compares two records by
 * checksum: the server's list, and the device's, which is read from a file, filled by summing up
 * the banks on the device and updated after a download. One of the initializing routines has to
 * get far enough to set `isVersionInfoInited` before any bank counts as due. Long work is spread
 * over frames by routines, and a download reports back through callbacks.
 */
#include "audio/remote/remote_banks.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/lua_manager.h"
#include "audio/local_files.h"
#include "audio/remote/remote_sounds.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/codecs/crypto.h"
#include "host/device/call_stack.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/object/no_case.h"
#include "resources/requests/build_in_file_loader.h"
#include "resources/resources_manager.h"
#include "script/lua_utils.h"
#include "update/download/md5_checker_request.h"
#include "update/dynamic_download_patch_manager.h"

#include <filesystem>

namespace Draxen::Audio
{

namespace fs = std::filesystem;
using Load::BuildInFileLoader;
using Manager::ResourcesManager;
using Utility::PUtil;

namespace
{

/// Banks are looked for there first.
std::string DownloadFolder()
{
    return PUtil::persistentDataPath() + "/patch_res/AssetsExtra/FMODAssets/";
}

std::string DownloadedPath(std::string_view bankName)
{
    return Format("{0}{1}.bank", DownloadFolder(), bankName);
}

std::string DeviceRecordPath()
{
    return DownloadFolder() + "downloadedBankVersion.json";
}

void RemoveLeftover(const std::string& path)
{
    // With an error code the call reports a failure instead of throwing. `OnDownloaded` relies on
    // that in its `catch`, since `onDone` still has to run after it.
    std::error_code wasNotThere;
    fs::remove(path, wasNotThere);
}

/// A bank may lie in several folders. The record has the checksum of the copy that is loaded.
bool IsLoadedCopy(const fs::path& bank)
{
    std::string found;
    ResourcesManager::GetAssetsExtraFilePath("FMODAssets/" + bank.filename().string(), found);
    // Paths are compared as text, so a folder to be examined must be spelled as the resource
    // manager spells it.
    return fs::path(found) == bank;
}

}

bool RemoteBanks::IsEnabled()
{
    // Before the scripts are ready the answer is false but isn't kept, so a later call can still
    // ask them.
    if (!isEnabled && LuaUtils::initialized())
        isEnabled = AppFacade::luaManager->InvokeFunction<bool>("clientUtils.checkEnableRemoteBank");
    return isEnabled.value_or(false);
}

Routine RemoteBanks::InitRemoteBankVersionInfo()
{
    // Sums that aren't saved yet would be overwritten by the older file.
    if (!hasUnsavedSums) LoadDeviceRecord();
    co_await LoadServerRecord();
    // The flag is set before the wait because `checkUpdateLocalResMd5` calls this routine again.
    // That second run finds it set and ends, where it would otherwise go round for ever with a
    // record that stays empty.
    if (!std::exchange(isVersionInfoInited, true) && downloaded.IsEmpty()) co_await checkUpdateLocalResMd5(false);
}

void RemoteBanks::LoadDeviceRecord()
{
    try {
        // A damaged file leaves the record empty, which makes the first initialization sum up the
        // banks.
        if (const std::optional<std::string> text = ReadWholeFile(DeviceRecordPath()))
            return downloaded.DecodeFromJson(DecodeText(*text));
        downloaded.Clear();
        SaveDownloadedBankVersionFile();
    } catch (const std::exception& error) {
        GameLog::DevError("InitRemoteBankVersionInfo load downloaded bank version file exception\n {0}", error.what());
    }
}

Routine RemoteBanks::LoadServerRecord()
{
    std::string path;
    const auto method = ResourcesManager::GetAssetsExtraFilePath("FMODAssets/remoteBankVersion.json", path);
    try {
        if (method == ResourcesManager::LoadMethod::File) {
            // A file that can't be read makes `value` throw, so it ends in the `catch` below and
            // `latest` stays as it was.
            latest.DecodeFromJson(DecodeText(ReadWholeFile(path).value()));
            co_return;
        }
        const auto request = Make<BuildInFileLoader>(path);
        co_await AppFacade::asyncManager->StartRequest(request);
        if (request->state() == BuildInFileLoader::RequestState::Success)
            latest.DecodeFromJson(request->text());
        else
            GameLog::Error("{0}\n{1}", path, request->error);
    } catch (const std::exception& error) {
        GameLog::DevError("InitRemoteBankVersionInfo load remote bank version file exception\n {0}", error.what());
    }
}

void RemoteBanks::SaveDownloadedBankVersionFile() const
{
    try {
        // The folder may not exist before the first download; one that is there already is no
        // error.
        fs::create_directories(DownloadFolder());
        ReplaceFileDurably(DeviceRecordPath(), downloaded.EncodeToJson());
    } catch (const std::exception& error) {
        GameLog::DevError("SaveDownloadedBankVersionFile exception:{0}", error.what());
    }
}

Routine RemoteBanks::checkUpdateLocalResMd5(bool fromAfterInit)
{
    // The sums come first: they are written to the record's file, which
    // `InitRemoteBankVersionInfo` then reads back.
    if (!fromAfterInit || wasPatched) co_await UpdateAllLocalResMd5();
    co_await InitRemoteBankVersionInfo();
}

Routine RemoteBanks::UpdateAllLocalResMd5()
{
    // A bank is summed up from the copy that is loaded, so the order of the folders doesn't decide
    // which of several copies is recorded.
    co_await UpdateLocalResMd5InDir(PUtil::streamingAssetsPath() + "/FMODAssets/", true);
    co_await UpdateLocalResMd5InDir(PUtil::persistentDataPath() + "/res/FMODAssets/", false);
    co_await UpdateLocalResMd5InDir(DownloadFolder(), false);
    SaveDownloadedBankVersionFile();
    hasUnsavedSums = false;
    isVersionInfoInited = true;
}

Routine RemoteBanks::UpdateLocalResMd5InDir(std::string folder, bool readThroughRequest)
{
    if (!PUtil::CheckDirectoryExists(folder)) co_return;
    const int filesPerFrame = RuntimeManager::remoteSounds().filesPerFrame();
    try {
        // The paths are gathered before the first wait, so files that come or go in later frames
        // can't disturb the iteration.
        const std::vector<fs::path> files{fs::directory_iterator(folder), fs::directory_iterator()};
        int examined = 0;
        for (const fs::path& file : files) {
            const std::string bankName = file.stem();
            // A bank without an entry has the time 0 and is therefore summed up. Otherwise only a
            // file written after its entry is: with an entry at 1000, one written at 1500 is read
            // again and one written at 800 is skipped. Both times must be local ticks since 1601.
            if (file.extension() == ".bank" && IsLoadedCopy(file) &&
                downloaded.GetVersionInfoUpdateTime(bankName) < RemoteBankVersionInfo::FileTimeOf(TimesOf(file).written))
                co_await UpdateLocalResMd5(bankName, file, readThroughRequest);
            // Skipped files count too. With 5 files per frame the routine waits after the 5th, the
            // 10th and so on. The number must not be 0, as it is a divisor.
            if (++examined % filesPerFrame == 0) co_await NextFrame{};
        }
    } catch (const std::exception& error) {
        GameLog::DevError("UpdateLocalResMd5InDir fail: {0}, {1}", error.what(), Join(CallStack(), "\n"));
    }
}

// The texts are taken by value because the routine outlives the expressions that its caller
// passes.
Routine RemoteBanks::UpdateLocalResMd5(std::string bankName, std::string path, bool readThroughRequest)
{
    std::string md5;
    if (readThroughRequest) {
        const auto request = Make<BuildInFileLoader>(path);
        co_await AppFacade::asyncManager->StartRequest(request);
        if (request->state() != BuildInFileLoader::RequestState::Success) {
            GameLog::Error("UpdateLocalResMd5InDir cal md5 fail:{0}\n{1}", path, request->error);
            // The old entry stays, so the next pass finds the file newer than it and tries again.
            co_return;
        }
        md5 = Crypto::ToHex(Md5::Of(request->data()));
    } else {
        const auto checker = Make<Request::MD5CheckerRequest>();
        co_await checker->MD5Sum(path);
        md5 = checker->FileMD5;
    }
    // The version is left empty, since a sum doesn't tell it. `CheckRemoteBankNeedDownload`
    // compares checksums alone, so this causes no download.
    downloaded.UpdateVersionInfo(bankName, "", md5);
    hasUnsavedSums = true;
}

bool RemoteBanks::CheckRemoteBankNeedDownload(std::string_view bankName, bool fileExist)
{
    if (!IsEnabled() || !isVersionInfoInited || !HostPaths::StaysBelow(bankName)) return false;
    // A missing file is due whatever the records say. Letter case is ignored, so "AB12" equals
    // "ab12". A bank that is in neither record has two empty checksums and isn't due while its
    // file exists.
    return !fileExist || !NoCase::Equal(latest.GetBankFileMD5(bankName), downloaded.GetBankFileMD5(bankName));
}

void RemoteBanks::Download(const std::string& bankName, Callback<void()> onDone)
{
    // Asked for once and kept until `RefreshUrlPrefix` drops it.
    if (!urlPrefix) urlPrefix = AppFacade::luaManager->InvokeFunction<std::string>("clientUtils.getRemoteBankUrl");
    const auto onFailure = [onDone](std::string url, std::string, std::string error) {
        GameLog::DevError("download remote bank file error, {0}, {1}", url, error);
        onDone();
    };
    // The file is loaded beside its final place, so finishing it takes a rename within one folder.
    // Its ending also keeps an unfinished file out of `UpdateLocalResMd5InDir`, which takes only
    // ".bank".
    const std::string tempPath = DownloadedPath(bankName) + ".tmpBank";
    RemoveLeftover(tempPath);  // the downloader would take it for the new file
    // Bank "Boss" with version "12" is asked for as "Boss_12.bank" below the prefix, but stored as
    // "Boss.bank".
    AppFacade::dynamicPatchManager->AddCustomDownloadTask(
        Format("{0}/{1}_{2}.bank", *urlPrefix, bankName, latest.GetBankFileVersion(bankName)), tempPath,
        latest.GetBankFileMD5(bankName), latest.GetBankFileSize(bankName),
        Call(this, &RemoteBanks::OnDownloaded, bankName, onDone), onFailure);
}

void RemoteBanks::OnDownloaded(const std::string& bankName, const Callback<void()>& onDone, std::string url, std::string tempPath,
                               std::string md5)
{
    try {
        // The downloader checks only the size of such files.
        if (!md5.empty() && !NoCase::Equal(md5, Crypto::ToHex(Md5::OfFile(tempPath))))
            throw std::runtime_error(url + " doesn't have the checksum that is listed for it");
        // The rename comes before the record: if it throws, the record still describes the old
        // copy.
        fs::rename(tempPath, DownloadedPath(bankName));
        if (md5 != downloaded.GetBankFileMD5(bankName)) {
            downloaded.UpdateVersionInfo(bankName, latest.GetBankFileVersion(bankName), md5);
            SaveDownloadedBankVersionFile();
        }
    } catch (const std::exception& error) {
        GameLog::Warn("{0}\n{1}", error.what(), Join(CallStack(), "\n"));
        RemoveLeftover(tempPath);
    }
    // Outside the `try`, so the caller hears of the end after a failure as well.
    onDone();
}

}
