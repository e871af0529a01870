/*
 * Listens to the log and sends errors to `CrashWarden` with details of the device, the player and
 * the scripts. `HandleLog` is the single path: it drops warnings and messages, computes an
 * identity for the error, asks `IsNew`, and then applies the limit on reports. Two optional
 * coroutines support `IsNew`, one forgetting recent identities and one watching for floods. Their
 * handles double as switches, so a check applies only while its coroutine is held. The
 * configuration is a JSON file that is read once per run.
 */
#include "platform/reporting/warden_4cs.h"

#include "app/app_facade.h"
#include "app/boot/root.h"
#include "core/device/log_process_util.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/text.h"
#include "core/utils.h"
#include "host/device/call_stack.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/object/event.h"
#include "host/object/json.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "platform/reporting/crash_warden.h"
#include "tools/log/client_log.h"

namespace KrHubSdk
{

using Draxen::GameState::Root;
using Draxen::Utility::FileUtil;
using Draxen::Utility::PUtil;
using DZ::Utils::Utils;

namespace
{

/// Errors with the same message from the same two places of the scripts are the same.
std::string IdentityOf(std::string_view logMessage, std::string_view stackTrace)
{
    const std::vector<std::string> lines = Split(stackTrace, '\n');
    std::string identity;
    int taken = 0;
    for (size_t i = 1; i < lines.size() && taken < 2; ++i) {
        if (lines[i].find("LuaInterface.") != std::string::npos) continue;
        identity += lines[i];
        ++taken;
    }
    identity += logMessage;
    return Utils::GetMD5(Trim(identity));
}

/// "A::B::F(int)" as the reporter's service reads a frame: "A.B:F(int) (at :0)". File and line are unknown at run time.
std::string TraceLine(std::string_view function)
{
    // Without a parenthesis `open` is the full length, so the whole text is the name and the part
    // after it is empty.
    const size_t open = std::min(function.find('('), function.size());
    std::string name = Replace(function.substr(0, open), "::", ".");
    if (const size_t dot = name.rfind('.'); dot != name.npos) name[dot] = ':';
    return Format("{0}{1} (at :0)", name, function.substr(open));
}

std::string ConfigPath()
{
    return PUtil::persistentDataPath() + "/cwConfig.json";
}

}

void Warden4CS::Start()
{
    // The guard keeps a second call from adding the handler twice, which would handle each error
    // twice.
    if (!listener) listener = Log::received().Add(&HandleLog);
}

void Warden4CS::Stop()
{
    // Zeroing the handle lets `Start` add the listener again.
    Log::received().Remove(std::exchange(listener, 0));
    for (RoutineRef* routine : {&filterCleaner, &highFreqCleaner}) {
        // Emptying the handle also switches off the matching check in `IsNew`.
        if (*routine) Root::Instance().StopCoroutineJob(std::exchange(*routine, {}));
    }
}

void Warden4CS::StartCrashWarden()
{
    CrashWarden::StartCore();
}

void Warden4CS::UploadUserLog(std::string_view errType, bool isUploadLogFile)
{
    if (!isUploadLogFile) return CrashWarden::PostFileDump(errType, std::nullopt, std::nullopt);
    const auto& log = Draxen::Game::ClientLog::Instance();
    // Attaches the log of this run and the one before it.
    CrashWarden::PostFileDump(errType, log.GetLogFileName(), log.GetPreLogFileName());
}

void Warden4CS::PostSilentErrorLog(std::string_view error)
{
    if (!GameLog::ErrorEnabled()) return;
    std::string trace;
    // Builds a trace of native frames in the form of a script trace, one line each, so that
    // `IdentityOf` can split it.
    for (const std::string& function : CallStack()) trace += TraceLine(function) + '\n';
    // Goes to the handler directly, so it works without the listener. The filters and the limit
    // still apply.
    HandleLog(error, trace, LogType::Error);
}

void Warden4CS::ProduceException()
{
    Ref<GameObject>()->SetActive(true);
}

// Changes the counters as it decides, so it must be asked once per error.
bool Warden4CS::IsNew(const std::string& identity)
{
    // An identity passes once per cleaning cycle, and in at most `maxSameMd5Count` cycles. With 3,
    // it is reported in three cycles and rejected in the fourth. The count rises only when the
    // insertion succeeds, so repeats within a cycle don't use it up.
    if (filterCleaner && (!logFilter.insert(identity).second || ++sameMd5Dictionary[identity] > maxSameMd5Count)) return false;
    if (highFreqCleaner) {
        // During a flood everything is rejected and nothing is counted, so the count is still zero
        // when the pause ends.
        if (isHighFreq) return false;
        ++highFreqCount;
    }
    return true;
}

void Warden4CS::HandleLog(std::string_view logMessage, std::string_view stackTrace, LogType type)
{
    if (type == LogType::Warning || type == LogType::Message) return;
    if (!DZ::LogProcessUtil::CheckLogFreq(logMessage, stackTrace, type)) return;
    const std::string identity = IdentityOf(logMessage, stackTrace);
    // `IsNew` stands first, so its counters move on even after the limit on reports is reached.
    if (!IsNew(identity) || maxCount > Config().numLimit) return;
    ++maxCount;

    // Errors can come before the scripts are running. The report then goes out with this part
    // empty.
    const std::string extra =
        AppFacade::luaManager ? AppFacade::instance().InvokeLua<std::string>("clientUtils.getDumpExtrInfo") : "";
    const SystemInfo& device = SystemInfo::current();
    // The identity becomes the file's name, so equal errors arrive under equal names.
    CrashWarden::PostScriptDump(
        identity,
        Format("[dev]\n{0} | {1}\n[os]\n{2}\n[ver]\n{3}\n[player]\n{4}\n{5}\n[log]\n{6}\n\n[traceback]\n{7}", device.deviceModel,
               device.deviceName, device.operatingSystem, Application::version, playerInfo, extra, logMessage, stackTrace));
}

// Until this is called, repeated errors aren't filtered. Call it once before each `Stop`, since
// only the latest handle is kept.
void Warden4CS::StartLogFilter()
{
    filterCleaner = Root::Instance().StartCoroutineJob(ClearLogFilter());
}

void Warden4CS::StartHighFreqCheck()
{
    highFreqCleaner = Root::Instance().StartCoroutineJob(CheckHighFreq());
}

Routine Warden4CS::ClearLogFilter()
{
    for (;;) {
        logFilter.clear();
        // The set was emptied just before, so an error that keeps coming can be reported again
        // after each wait, by default 30 seconds.
        co_await WaitRealSeconds{clearCycle_.value_or(30)};
    }
}

// Looks at the count every second. With a limit of 50, the 51st error raises the flag at the next
// look. The count is then zeroed and the routine sleeps for an hour, during which `IsNew` rejects
// everything. On waking, the zero count lowers the flag.
Routine Warden4CS::CheckHighFreq()
{
    for (;;) {
        isHighFreq = highFreqCount > maxFreqCount;
        if (isHighFreq) {
            highFreqCount = 0;
            co_await WaitRealSeconds{3600};
            continue;
        }
        // Starts a new window for counting: with `maxCountSeconds` at 60, the 61st pass resets
        // both numbers. Slow errors thus don't add up to a flood.
        if (++countSeconds > maxCountSeconds) highFreqCount = countSeconds = 0;
        co_await WaitRealSeconds{1};
    }
}

const Warden4CS::CrashWardenConfig& Warden4CS::Config()
{
    // Runs at the first use and keeps its result for the process. Settings saved later take effect
    // at the next start of the game.
    static const CrashWardenConfig config = [] {
        CrashWardenConfig saved;
        try {
            const auto text = FileUtil::ReadText(ConfigPath());
            if (!text) return saved;
            const Json json = Json::Parse(*text);
            saved.disabled = json.Bool("disabled");
            // A missing entry keeps the default limit.
            saved.numLimit = json.Int("numLimit", saved.numLimit);
        } catch (const JsonError&) {  // a damaged file counts as none
        }
        return saved;
    }();
    return config;
}

void Warden4CS::SetCrashWardenEnabled(bool enabled)
{
    // Only the switch changes; the limit written is the one this run loaded.
    SaveConfig({!enabled, Config().numLimit});
}

void Warden4CS::SetCrashWardenConfig(bool enabled, int numLimit)
{
    SaveConfig({!enabled, numLimit});
}

void Warden4CS::SaveConfig(const CrashWardenConfig& config)
{
    // Replaces the whole file, so both values must be given each time.
    FileUtil::WriteText(ConfigPath(), Json::Object({{"disabled", config.disabled}, {"numLimit", config.numLimit}}).Write());
}

void Warden4CS::Describe(TypeBuilder<Warden4CS>& t)
{
    t.Name("KrHubSdk.Warden4CS");
    t.Method("UploadUserLog", &UploadUserLog);
    t.Method("PostSilentErrorLog", &PostSilentErrorLog);
}

static const Registered<Warden4CS> registered;

}
