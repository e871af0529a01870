/*
 * Forwards crash reports and their details to a Java kit, and starts and stops the watch for
 * hangs. `Start` sets up the kit with placeholder values, and `SetVersion` supplies the real
 * versions and then begins the watch through `StartCore`. The public methods of `CrashWarden` ask
 * the saved configuration first, so a disabled reporter makes no Java call. `LagWarden` doesn't
 * ask it and keeps only its own flag.
 */
#include "platform/reporting/crash_warden.h"

#include "app/build_settings.h"
#include "core/text.h"
#include "host/kits/java.h"
#include "platform/kit/rer_e3d.h"
#include "platform/reporting/warden_4cs.h"

namespace KrHubSdk
{

static constexpr BuildSetting CRASH_UPLOAD_HOST{"CRASH_UPLOAD_HOST"};

// Fetches the shared kit at the first call and reuses it. The object is never deleted, so no
// destructor calls into Java while the process exits.
static const JavaObject& Kit()
{
    static const auto& kit =
        *new JavaObject(JavaClass("com.kerrow.androidcrashhandler.KRCrashWardenKit").CallStatic<JavaObject>("sharedKit"));
    return kit;
}

// Makes a report file from text in memory: the title `abc` gives `abc.script`, with no path on the
// disk.
static JavaObject TextFile(std::string_view title, std::string_view content)
{
    return Kit().Call<JavaObject>("initWithFile", Format("{0}.script", title), content, nullptr);
}

static JavaObject Attachment(std::optional<std::string_view> path)
{
    // Without a path the result is an empty object, which `PostFileDump` passes on in the
    // attachment's place.
    if (!path) return {};
    // The name is what follows the last slash: `/logs/a.txt` gives `a.txt`. Without a slash, `npos
    // + 1` wraps to 0 and the whole path is the name.
    return Kit().Call<JavaObject>("initWithFile", path->substr(path->rfind('/') + 1), nullptr, *path);
}

void CrashWarden::Start()
{
    if (Warden4CS::Config().disabled) return;
    // Listens to the log first, so errors during the rest of the setup are heard too.
    Warden4CS::Start();
    Kit().Call("init", CurrentActivity());
    // Placeholders until `SetVersion` and, for the user below, `SetUserInfo` bring the real
    // values.
    Kit().Call("setParam", "engine_version", "0.0.0");
    Kit().Call("setParam", "res_version", "0.0.0");
    SetBranch("DZ_RELEASE");
    SetUserInfo("preLogin", "preLogin", "preLogin");
}

void CrashWarden::SetProjectInfo(std::string_view projectID, std::string_view appKey)
{
    if (Warden4CS::Config().disabled) return;
    Kit().Call("setParam", "project", projectID);
    Kit().Call("setParam", "appkey", appKey);
}

void CrashWarden::SetVersion(std::string_view engineVersion, std::string_view resVersion)
{
    if (Warden4CS::Config().disabled) return;
    Kit().Call("setParam", "engine_version", engineVersion);
    Kit().Call("setParam", "res_version", resVersion);
    // Comes last, so that the watch begins with both versions already set.
    StartCore();
}

void CrashWarden::StartCore()
{
    if (Warden4CS::Config().disabled) return;
    // The kit needs its address before it starts to watch, as a crash may follow at once.
    Kit().Call("setUrl", std::string(CRASH_UPLOAD_HOST) + "/upload");
    Kit().Call("startWardingCrash");
}

void CrashWarden::SetBranch(std::string_view branchName)
{
    if (!Warden4CS::Config().disabled) Kit().Call("setBranch", branchName);
}

void CrashWarden::SetUserInfo(std::string_view serverName, std::string_view uid, std::string_view username)
{
    if (Warden4CS::Config().disabled) return;
    Kit().Call("setParam", "server_name", serverName);
    Kit().Call("setParam", "uid", uid);
    Kit().Call("setParam", "username", username);
}

void CrashWarden::PostScriptDump(std::string_view identify, std::string_view content)
{
    if (!Warden4CS::Config().disabled) Kit().Call("postFile", TextFile(identify, content), nullptr, "SCRIPT_ERROR");
}

void CrashWarden::PostMessage(std::string_view title, std::string_view msg)
{
    if (!Warden4CS::Config().disabled) Kit().Call("postFile", TextFile(title, msg), nullptr, "OTHER");
}

void CrashWarden::PostFileDump(std::string_view title, std::optional<std::string_view> associatedFilePath1,
                               std::optional<std::string_view> associatedFilePath2)
{
    if (Warden4CS::Config().disabled) return;
    // The title serves as both the name and the content of the main file. What matters is in the
    // attachments.
    const JavaObject report = TextFile(title, title), first = Attachment(associatedFilePath1),
                     second = Attachment(associatedFilePath2);
    JavaClass("com.kerrow.qz31.PostFileHelper").CallStatic("postFile", Kit(), report, first, second, "OTHER");
}

static JavaClass LagHelper()
{
    return JavaClass("com.kerrow.qz31.LagWardenHelper");
}

void LagWarden::StartLagWarden()
{
    // The flag makes repeated calls harmless: a second start, or a stop without a start, does
    // nothing.
    if (active) return;
    active = true;
    LagHelper().CallStatic("startLagWarden", 0, 1, 0, 10, 80, 40, 80);
}

void LagWarden::StopLagWarden()
{
    if (!active) return;
    LagHelper().CallStatic("stopLagWarden");
    active = false;
}

}
