/*
 * Plays certain events from single mp3 files that a server offers, and keeps those files in a
 * local folder. Names and limits come from the scripts, and IsRemoteEvent judges a path by them.
 * CreateRemoteEventInstProxy returns a proxy at once, while Provide checks or downloads the file
 * and then answers all proxies that wait for the same address. Checked addresses skip the server
 * as long as their file is still on disk.
 */
#include "audio/remote/remote_sounds.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "audio/local_files.h"
#include "audio/remote/remote_event_inst_proxy.h"
#include "audio/runtime_manager.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/device/call_stack.h"
#include "host/device/whole_file.h"
#include "host/net/http_fetch.h"
#include "host/scene/time.h"
#include "script/lua_table.h"
#include "script/lua_utils.h"
#include "update/dz_manager.h"

#include <filesystem>

namespace Draxen::Audio
{

using Utility::FileUtil;
using Utility::PUtil;

namespace
{

constexpr int HeadTimeoutMs = 5'000, DownloadTimeoutMs = 120'000;  // in which the spoken lines behind it wait

Held<HttpFetch> Send(const char* method, std::string_view url, int timeoutMs)
{
    const auto fetch = Make<HttpFetch>(url);
    fetch->request.method = method;
    fetch->request.timeoutMs = timeoutMs;
    fetch->Send();
    return fetch;
}

// A later server date or a different length marks the kept file as old. A missing date counts as 0
// and a length below 1 is ignored, so a server that sends neither leaves the file in use. With
// 1000 bytes kept, an announced 1200 means outdated.
bool IsOutdated(const std::string& localPath, const HttpFetch& head)
{
    try {
        return head.LastModified().value_or(0) > TimesOf(localPath).written ||
               (head.contentLength >= 1 && head.contentLength != FileUtil::GetFileSize(localPath));
    } catch (const std::system_error&) {
        return true;  // it has gone
    }
}

bool Store(const HttpFetch& download, const std::string& localPath)
{
    try {
        // Both checks come before the disk is touched, so a failed or empty download leaves the
        // kept file as it was.
        if (!download.error.empty()) throw std::runtime_error(download.error);
        if (download.data.empty()) throw std::runtime_error("the answer is empty");
        FileUtil::CreateParentDirectory(localPath);
        ReplaceFileDurably(localPath, download.data);
        return true;
    } catch (const std::exception& error) {
        GameLog::DevError("download remote event file error, {0}, {1}", download.request.url, error.what());
        return false;
    }
}

std::vector<std::string> FilesIn(const std::string& folder)
{
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.is_regular_file()) files.push_back(entry.path());
    }
    return files;
}

}

RemoteSounds::~RemoteSounds()
{
    for (const auto& [url, events] : waiting) {
        for (const auto& event : events) event->OnRemoteResDownloadFinish(false);
    }
}

std::string RemoteSounds::GetLocalResDir()
{
    return PUtil::persistentDataPath() + "/RemoteSound/";
}

bool RemoteSounds::IsEnabled()
{
    // Until the scripts are ready the answer is false but is not stored, so a later call still
    // asks them.
    if (!isEnabled && LuaUtils::initialized())
        isEnabled = AppFacade::luaManager->InvokeFunction<bool>("clientUtils.checkEnableRemoteSound");
    return isEnabled.value_or(false);
}

void RemoteSounds::InitRemoteSoundCfg()
{
    if (!IsEnabled()) return;
    const auto config = AppFacade::luaManager->InvokeFunction<Held<LuaTable>>("clientUtils.getRemoteSoundConfig");
    if (!config) return;
    const auto read = [&](std::string_view key, Names& names) {
        const Held<LuaTable> list = config->GetTable(key);
        // A list that the scripts leave out keeps its earlier names; one that is there replaces
        // them.
        if (!list) return;
        names.clear();
        for (const Value& name : list->ToArray())
            names.insert(name.kind == Kind::Number ? ToText(name.number) : name.OrDefault<std::string>());
    };
    read("banks", REMOTE_SOUND_BANKS);
    read("extPackBanks", REMOTE_EXT_RES_BANKS);
    read("events", REMOTE_SOUND_EVENTS);
    read("persistentList", PERSISTENT_REMOTE_SOUND_EVENTS);
    read("persistentPattern", PERSISTENT_REMOTE_SOUND_PATTERNS);
    // Once a config has been read, missing keys give 1 and 0. The initial 10 and 3 hold only until
    // then.
    DEL_OLD_FILE_PER_FRAME = config->Get("delOldFilePerFrame", 1);
    RES_TIME_LIMIT = config->Get("resTimeLimit", 0);
}

void RemoteSounds::SetFuncResType(int value)
{
    using GameConst::FuncType;
    const auto kind = static_cast<FuncType>(value);
    funcResType = kind >= FuncType::Scene && kind <= FuncType::CutScene ? kind : FuncType::QuestAudio;
    isPackInstalled.reset();
}

bool RemoteSounds::IsFuncResInstalled()
{
    if (!isPackInstalled) isPackInstalled = Update::DzManager::Instance().IsFuncResInstalled(funcResType);
    return *isPackInstalled;
}

bool RemoteSounds::IsRemoteEvent(std::string_view path)
{
    if (path.empty() || !IsEnabled() || (EnableLocalRemoteEvent && IsFuncResInstalled())) return false;
    if (path.starts_with("event:/remote") || REMOTE_SOUND_EVENTS.contains(path)) return true;
    const std::string bank = RuntimeManager::GetBankNameOfEvent(path);
    // A bank on both lists is remote while the pack is missing and local once it is installed. A
    // bank on the first list alone stays remote either way.
    return !bank.empty() && REMOTE_SOUND_BANKS.contains(bank) && !(REMOTE_EXT_RES_BANKS.contains(bank) && IsFuncResInstalled());
}

EventInst RemoteSounds::CreateRemoteEventInstProxy(std::string_view path)
{
    constexpr size_t EVENT_PREFIX_LEN = std::string_view("event:").size();
    // "event:/vo/hello" loses its 6 leading characters and gives "hello.mp3", so events with the
    // same last segment share a file. The min keeps substr from throwing on a path shorter than
    // the prefix.
    const std::string fileName = Format("{0}.mp3", LastSegment(path.substr(std::min(EVENT_PREFIX_LEN, path.size()))));
    const std::string localPath = GetLocalResDir() + fileName;
    const auto event = std::make_shared<RemoteEventInstProxy>(path, localPath);
    if (path.empty()) {
        event->OnRemoteResDownloadFinish(false);
        return event;
    }

    if (!urlPrefix) urlPrefix = AppFacade::luaManager->InvokeFunction<std::string>("clientUtils.getRemoteSoundUrl");
    const std::string url = Format("{0}/{1}", *urlPrefix, fileName);
    // The disk is asked too, since the cleanup may have removed a file after its address was
    // checked.
    if (checkedUrls.contains(url) && PUtil::CheckFileExists(localPath)) {
        event->OnRemoteResDownloadFinish(true);
        return event;
    }
    // The proxy is listed before the routine starts, because Provide takes this entry out at its
    // end. Only the first proxy starts a routine; later ones join its wait.
    auto& events = waiting[url];
    events.push_back(event);
    if (events.size() == 1) RuntimeManager::Instance()->StartRoutine(Provide(url, localPath));
    return event;
}

/// The waiting events are told even when the server fails. They then play the kept file, if there is one.
Routine RemoteSounds::Provide(std::string url, std::string localPath)
{
    const bool wasKept = PUtil::CheckFileExists(localPath);
    bool needsDownload = !wasKept;
    if (wasKept) {
        const Held<HttpFetch> head = Send("HEAD", url, HeadTimeoutMs);
        co_await head;
        if (!head->error.empty()) {
            GameLog::DevError("download remote head info error, {0}, {1}", url, head->error);
            // Without an answer a kept file is good enough. It is looked for again because it may
            // have been deleted during the wait.
            needsDownload = !PUtil::CheckFileExists(localPath);
        } else {
            needsDownload = IsOutdated(localPath, *head);
            if (!needsDownload) checkedUrls.insert(url);
        }
    }
    if (needsDownload) {
        const Held<HttpFetch> download = Send("GET", url, DownloadTimeoutMs);
        co_await download;
        if (Store(*download, localPath) && wasKept) checkedUrls.insert(url);
    }

    const bool isThere = PUtil::CheckFileExists(localPath);
    // The entry leaves the map before anyone is told, so a callback that asks for the same address
    // starts a new wait and doesn't change the list being walked.
    const auto told = waiting.extract(url);
    for (const auto& event : told.mapped()) event->OnRemoteResDownloadFinish(isThere);
}

bool RemoteSounds::IsPersistent(std::string_view fileName) const
{
    return PERSISTENT_REMOTE_SOUND_EVENTS.contains(fileName) ||
           std::ranges::any_of(PERSISTENT_REMOTE_SOUND_PATTERNS,
                               [fileName](const std::string& part) { return fileName.find(part) != fileName.npos; });
}

Routine RemoteSounds::ClearOldRemoteSoundRes(bool ignoreTime)
{
    constexpr double TicksPerDay = 86400.0 * Clock::TicksPerSecond;
    if (!PUtil::CheckDirectoryExists(GetLocalResDir())) co_return;
    std::vector<std::string> files;
    try {
        files = FilesIn(GetLocalResDir());
    } catch (const std::exception& error) {
        GameLog::DevError("ClearOldRemoteSoundRes fail: {0}, {1}", error.what(), Join(CallStack(), "\n"));
    }

    const int64_t now = Clock::UtcNow();
    int examined = 0;
    for (const std::string& file : files) {
        try {
            // With a limit of 3, a file last accessed 4 days ago goes and one accessed exactly 3
            // days ago stays.
            const bool isOld = ignoreTime || static_cast<double>(now - TimesOf(file).accessed) / TicksPerDay > RES_TIME_LIMIT;
            if (isOld && !IsPersistent(LastSegment(file))) std::filesystem::remove(file);
        } catch (const std::exception& error) {
            GameLog::Warn("{0}\n{1}", error.what(), Join(CallStack(), "\n"));
        }
        // Kept files count as well, so the work per frame stays bounded. filesPerFrame() is at
        // least 1, which rules out a division by zero.
        if (++examined % filesPerFrame() == 0) co_await NextFrame{};
    }
}

}
