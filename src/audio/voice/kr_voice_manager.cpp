/*
 * Connects the scripts' voice messages with the platform's kit. A command goes out as JSON
 * composed by the scripts, with the clip's path filled in where it is needed, and the result comes
 * back later through one of the on...FinishedExtend methods. Those pack it into a KrInfo and pass
 * it to Deliver, which picks the one route to the scripts. A successful recording or download also
 * sets the folder against which later clip names are resolved, so the order of results matters to
 * playback, upload and writing.
 */
#include "audio/voice/kr_voice_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "app/lua_manager.h"
#include "audio/local_files.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "net/http_manager.h"
#include "platform/device/user_permission_manager.h"
#include "platform/kit/kr_info.h"
#include "platform/kit/rer_e3d.h"

#include <filesystem>

namespace Draxen::Manager
{

namespace
{

constexpr int NoSuchClip = -1;
constexpr char OutsideFolder[] = "the clip's name leads out of its folder";

// The scripts get the last segment of the path, not the folder. Fields that only one kind of
// result has, such as duration or message, are added by the caller.
Held<KrInfo> InfoOf(int errorCode, std::string_view errorMsg, std::string_view key, std::string_view voicePath)
{
    const auto info = Make<KrInfo>();
    info->status = errorCode;
    info->errorMsg = errorMsg;
    info->key = key;
    info->fileName = Audio::LastSegment(voicePath);
    return info;
}

// The switch is read for each result, so a change takes effect at the next one. A result goes to
// the action or to the named script function, never to both.
void Deliver(const KrVoiceManager::ResultAction& action, std::string_view function, std::string name, const Held<KrInfo>& info)
{
    if (AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_SHARED_MEMORY))
        action(std::move(name), info);
    else
        AppFacade::luaManager->CallFunction(function, name, info);
}

}

// From here until a recording or download succeeds there is no folder of clips.
void KrVoiceManager::Init()
{
    filePath.clear();
    filePathWithoutFileName.clear();
}

// A relative name is looked up below the folder. An absolute one is normalised and made relative
// first, so both pass the same check in FileBelow: with the folder /v/12, "/v/12/x/../a.amr"
// becomes "a.amr", while "/v/9/a.amr" becomes "../9/a.amr".
std::optional<std::string> KrVoiceManager::GetFilePathByFileName(std::string_view fileName) const
{
    namespace fs = std::filesystem;
    const std::string& folder = filePathWithoutFileName;
    if (!fileName.starts_with('/')) return Audio::FileBelow(folder, fileName);
    // Nothing can be made relative to an unknown folder, so the path stays as given.
    if (folder.empty()) return std::string(fileName);
    return Audio::FileBelow(folder, fs::path(fileName).lexically_normal().lexically_relative(folder).string());
}

// Returns false only when there is no path, and then nothing is sent. True means that the kit has
// been given the command, not that it succeeded.
static bool SendWithClip(std::string_view jsonFormat, const std::optional<std::string>& path)
{
    if (!path) return false;
    // Writing the path as JSON escapes its quotes and backslashes. The outer quotes are cut off
    // again because the scripts' format already has its own around {0}.
    const std::string quoted = Json(*path).Write(), escaped = quoted.substr(1, quoted.size() - 2);
    // Scripts send two kinds of format. {{"path":"{0}"}} is written for Format, which makes single
    // braces of the doubled ones; {"path":"{0}"} is plain JSON, whose braces Format would take for
    // placeholders, so only {0} is replaced. Both end as {"path":"/v/12/a.amr"}.
    const bool hasDoubledBraces = Trim(jsonFormat).starts_with("{{");
    KrHubSdk::RerE3d::krExtendFunc(hasDoubledBraces ? Format(jsonFormat, escaped) : Replace(jsonFormat, "{0}", escaped));
    return true;
}

void KrVoiceManager::StartRecord(std::string_view fileName, std::string_view startRecordJson)
{
    // The kit's result carries no clip name, so it is kept here for the callback. A second
    // recording started before the first result replaces it. The JSON itself goes out unchanged.
    recordName = fileName;
    KrHubSdk::RerE3d::krExtendFunc(startRecordJson);
}

void KrVoiceManager::StartPlayback(std::string_view fileName, std::string_view startPlayJsonFormat)
{
    playName = fileName;  // a full path may lie anywhere: it is only listened to
    const auto path = fileName.starts_with('/') ? std::optional(std::string(fileName)) : GetFilePathByFileName(fileName);
    // The failure is reported before this method returns, and onPlayFinishedExtend reads playName,
    // so the name has to be set first.
    if (!SendWithClip(startPlayJsonFormat, path)) onPlayFinishedExtend(false, NoSuchClip, {}, OutsideFolder);
}

void KrVoiceManager::UploadVoiceFile(std::string_view fileName, std::string_view uploadJsonFormat)
{
    // A refused name reaches the scripts like a failed upload, with status -1 and no key, so they
    // need no second way of handling errors.
    if (!SendWithClip(uploadJsonFormat, GetFilePathByFileName(fileName)))
        onUploadFinishedExtend(false, NoSuchClip, {}, {}, OutsideFolder);
}

int KrVoiceManager::UploadVoiceFileToFp(std::string_view fileName, std::string token,
                                        DraXen::Http::ResultCallback uploadCompleted)
{
    // A refused name becomes an empty path and the request is still made, so the caller gets its
    // return value from the file service as usual.
    const std::string path = GetFilePathByFileName(fileName).value_or("");
    if (GameLog::DebugEnabled()) GameLog::Warn("KrVoiceManager UploadVoiceFileToFp {0}", path);
    return AppFacade::httpManager->UploadFileToS3(path, std::move(token), std::move(uploadCompleted));
}

void KrVoiceManager::WriteVoiceFileToLocal(std::string_view fileName, std::string_view data)
{
    const std::optional<std::string> path = GetFilePathByFileName(fileName);
    // Nothing is written and no callback tells the scripts; the log is the only trace.
    if (!path) return GameLog::Error("KrVoiceManager WriteVoiceFileToLocal {0}: {1}", fileName, OutsideFolder);
    if (GameLog::DebugEnabled()) GameLog::Warn("KrVoiceManager WriteVoiceFileToLocal {0}", *path);
    Utility::FileUtil::WriteFile(*path, data);
}

bool KrVoiceManager::CheckAndRequestPermission()
{
    return AppFacade::userPermissionManager->CheckAndRequestPermission(UserPermissionManager::PermissionKey::RecordAudio);
}

bool KrVoiceManager::CheckHasMic(const Callback<void()>& action)
{
    action();
    return true;
}

// Both fields change together: "/v/12/a.amr" sets the folder to "/v/12". An empty path leaves the
// earlier clip and its folder in place.
void KrVoiceManager::RememberClip(std::string_view voicePath)
{
    if (voicePath.empty()) return;
    filePath = voicePath;
    filePathWithoutFileName = std::filesystem::path(voicePath).parent_path();
}

void KrVoiceManager::onRecordFinishedExtend(bool success, int errorCode, std::string_view voicePath, float duration,
                                            std::string_view errorMsg)
{
    if (success) RememberClip(voicePath);
    // After a failure the path is withheld, so the scripts can't take a file name from it for a
    // finished clip.
    const Held<KrInfo> info = InfoOf(errorCode, errorMsg, {}, success ? voicePath : "");
    info->duration = ToText(duration);
    Deliver(onRecordFinishedCallBackAction, "clientUtils.onRecordFinishedCallBack", recordName, info);
}

void KrVoiceManager::onUploadFinishedExtend(bool success, int errorCode, std::string_view key, std::string_view voicePath,
                                            std::string_view errorMsg)
{
    const Held<KrInfo> info = InfoOf(errorCode, errorMsg, key, success ? voicePath : "");
    Deliver(onUploadFinishedCallBackAction, "clientUtils.onUploadFinishedCallBack", recordName, info);
}

void KrVoiceManager::onDownloadFinishedExtend(bool success, int errorCode, std::string_view key, std::string_view voicePath,
                                              std::string_view errorMsg)
{
    if (success) RememberClip(voicePath);
    const Held<KrInfo> info = InfoOf(errorCode, errorMsg, key, success ? voicePath : "");
    // A download is identified to the scripts by its key, since no clip name was given when it
    // began.
    Deliver(onDownloadFinishedCallBackAction, "clientUtils.onDownloadFinishedCallBack", info->key, info);
}

void KrVoiceManager::onPlayFinishedExtend(bool success, int errorCode, std::string_view voicePath, std::string_view errorMsg)
{
    const Held<KrInfo> info = InfoOf(errorCode, errorMsg, {}, success ? voicePath : "");
    Deliver(onPlayFinishedCallBackAction, "clientUtils.onPlayFinishedCallBack", playName, info);
}

// There is no success flag here; the scripts have to judge by status. No path is passed, and the
// folder of clips stays as it is.
void KrVoiceManager::onTranslateFinishedExtend(int errorCode, std::string_view key, std::string_view translatedText,
                                               std::string_view errorMsg)
{
    const Held<KrInfo> info = InfoOf(errorCode, errorMsg, key, {});
    info->message = translatedText;
    Deliver(onTranslateFinishedCallBackAction, "clientUtils.onTranslateFinishedCallBack", info->key, info);
}

void KrVoiceManager::Describe(TypeBuilder<KrVoiceManager>& t)
{
    t.Name("Draxen.Manager.KrVoiceManager").Base<DZ::Core::BaseMonoManager>();
    t.Field("filePath", &KrVoiceManager::filePath);
    t.Field("filePathWithoutFileName", &KrVoiceManager::filePathWithoutFileName);
    // The scripts can set the actions but not read them back.
    t.Field<Access::Write>("onRecordFinishedCallBackAction", &KrVoiceManager::onRecordFinishedCallBackAction);
    t.Field<Access::Write>("onUploadFinishedCallBackAction", &KrVoiceManager::onUploadFinishedCallBackAction);
    t.Field<Access::Write>("onTranslateFinishedCallBackAction", &KrVoiceManager::onTranslateFinishedCallBackAction);
    t.Field<Access::Write>("onDownloadFinishedCallBackAction", &KrVoiceManager::onDownloadFinishedCallBackAction);
    t.Field<Access::Write>("onPlayFinishedCallBackAction", &KrVoiceManager::onPlayFinishedCallBackAction);
    t.Method("StartRecord", &KrVoiceManager::StartRecord);
    t.Method("StartPlayback", &KrVoiceManager::StartPlayback);
    t.Method("UploadVoiceFile", &KrVoiceManager::UploadVoiceFile);
    t.Method("UploadVoiceFileToFp", &KrVoiceManager::UploadVoiceFileToFp);
    t.Method("WriteVoiceFileToLocal", &KrVoiceManager::WriteVoiceFileToLocal);
    t.Method("CheckAndRequestPermission", &KrVoiceManager::CheckAndRequestPermission);
    t.Method("CheckHasMic", &KrVoiceManager::CheckHasMic, {Value()});
    t.Method("InitWinPath", [](KrVoiceManager&, std::string_view path) {});
}

static const Registered<KrVoiceManager> registered;

}
