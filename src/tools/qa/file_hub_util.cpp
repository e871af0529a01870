/*
 * Takes a screenshot, stores it on a remote hub over HTTP and messages its link to a list of
 * people. One shared configuration, read from disk at first use, holds the account and the token;
 * an expired token is renewed before an upload and written back. ScreenShotAndSendChirpa starts a
 * coroutine that captures, pauses, uploads and then sends the messages, in that order. Token
 * requests and uploads wait for their reply, while messages go out without a look at the result.
 */
#include "tools/qa/file_hub_util.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/date.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/utils.h"
#include "host/device/host_paths.h"
#include "host/device/private_file.h"
#include "host/device/system_info.h"
#include "host/device/whole_file.h"
#include "host/net/http_client.h"
#include "host/net/http_fetch.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/render/textures/screen_capture.h"
#include "host/scene/time.h"

namespace Draxen::Utility
{

using namespace ToolSettings;

namespace
{

// Already percent-encoded, because it goes unchanged into the path parameter of the upload's
// query.
constexpr char REMOTE_PATH[] = "%2Fgsf%2Fscreenshot%2F";
constexpr char SCREENSHOT_FORMAT[] = "SCREENSHOT_{0}_{1}.png";
constexpr char CHIRPA_IMG_FORMAT[] = "[img]{0}[/img]";
constexpr char FormType[] = "application/x-www-form-urlencoded";

HttpRequest Post(const BuildSetting& service, std::string_view path, std::string contentType, std::string body)
{
    return {.method = "POST",
            .url = std::string(service).append(path),
            .headers = {{"Content-Type", std::move(contentType)}, {"Connection", "close"}},
            .body = std::move(body),
            .timeoutMs = 5000};
}

FileHubConfig LoadConfig()
{
    FileHubConfig config;
    try {
        const std::optional<std::string> text = ReadWholeFile(FileHubUtil::CONFIG_PATH);
        // No file means the defaults without a warning, while text that can't be parsed means the
        // defaults with one. The values below must follow the order of FileHubConfig's fields.
        if (!text) return config;
        const Json saved = Json::Parse(*text);
        return {saved.Text("user", config.user),
                saved.Text("token_v2"),
                saved.Int("expireTime"),
                saved.Text("authkey", config.authkey),
                saved.Text("project", config.project),
                saved.Text("location", config.location)};
    } catch (const std::exception& error) {
        GameLog::Warn("{0} is ignored: {1}", FileHubUtil::CONFIG_PATH, error.what());
        return config;
    }
}

/// The name becomes part of a path and of a query.
std::string SafeInNames(std::string id)
{
    // An unescaped & would end the query parameter, # would cut off the rest and % would start an
    // escape; "a/b&c" becomes "a_b_c".
    std::ranges::replace_if(id, [](char c) { return std::string_view("/\\&#?%").find(c) != std::string_view::npos; }, '_');
    return id;
}

}

FileHubConfig& FileHubUtil::Config()
{
    // Loaded once, at the first call. Later callers share this object, so a renewed token reaches
    // the next upload.
    static FileHubConfig config = LoadConfig();
    return config;
}

void FileHubUtil::SaveConfig(const FileHubConfig& config)
{
    const Json saved = Json::Object({{"user", config.user},
                                     {"token_v2", config.token_v2},
                                     {"expireTime", config.expireTime},
                                     {"project", config.project},
                                     {"location", config.location}});
    WritePrivateFile(CONFIG_PATH, saved.Write());
}

bool FileHubUtil::CheckExpireTime()
{
    // The comparison is strict, so a token counts as expired in the very second of expireTime. The
    // default of 0 is long past, which makes the first upload ask for a token.
    return (Clock::UtcNow() - Clock::UnixEpoch) / Clock::TicksPerSecond < Config().expireTime;
}

std::optional<std::string> FileHubUtil::GetAuthTokenSync()
{
    FileHubConfig& config = Config();
    if (FILE_HUB_AUTH_URL.empty() || config.user.empty() || config.authkey.empty()) return std::nullopt;
    try {
        const std::string body = Format(R"({{"user": "{0}", "key": "{1}"}})", config.user, config.authkey);
        std::string reply = HttpClient::Send(Post(FILE_HUB_AUTH_URL, "/api/v2/tokens", "application/json", body)).body;
        const Json granted = Json::Parse(reply);
        config.token_v2 = granted["token"].AsText();
        config.expireTime = granted["expire"].AsInt();
        // The token is in the shared configuration before the save, so this run can use it without
        // reading the file again.
        Guarded("FileHubUtil.SaveConfig ", [&config] { SaveConfig(config); });
        return reply;
    } catch (const HttpError& error) {
        GameLog::Error("GetAuthTokenSync, WebException{0}", error.what());
    } catch (const std::exception& error) {
        GameLog::Error("GetAuthTokenSync, Exception{0}", error.what());
    }
    return std::nullopt;
}

std::optional<std::string> FileHubUtil::UploadFileSync(std::string_view remotePath, const std::string& localPath)
{
    // A valid token short-circuits the request for a new one; only when both the check and the
    // renewal fail is there nothing to upload with.
    if (FILE_HUB_URL.empty() || (!CheckExpireTime() && !GetAuthTokenSync())) return std::nullopt;
    try {
        std::optional<std::string> bytes = ReadWholeFile(localPath);
        if (!bytes) return "";
        HttpRequest request =
            Post(FILE_HUB_URL, Format("/filehub/api/v1/file?path={0}&force=1", remotePath), FormType, std::move(*bytes));
        request.SetHeader("X-Access-Token", Config().token_v2);
        request.SetHeader("X-Auth-Project", Config().project);
        request.SetHeader("X-Region", Config().location);
        return HttpClient::Send(request).body;
    } catch (const std::exception& error) {
        GameLog::Error("UploadFileSync, {0}", error.what());
        return "";
    }
}

std::string FileHubUtil::GetFullSavedPath(std::string_view resName)
{
    return Format("{0}/{1}", HostPaths::temporaryCachePath(), resName);
}

void FileHubUtil::SendChirpaMsg(std::string_view receiver, std::string_view msg)
{
    using DZ::Utils::Utils;
    if (receiver.empty() || msg.empty() || CHIRPA_URL.empty()) return;
    const auto fetch = Make<HttpFetch>("");
    // Both values are escaped, since an & or = inside the message would otherwise be read as form
    // syntax.
    fetch->request = Post(CHIRPA_URL, "/chirpa_qatool", FormType,
                          Format("receiver={0}&msg={1}", Utils::UrlEncode(receiver), Utils::UrlEncode(msg)));
    fetch->Send();
}

bool FileHubUtil::ScreenShotAndSendChirpa(std::string receivers)
{
    if (FILE_HUB_URL.empty() || FILE_HUB_DOWNLOAD_URL.empty()) return false;
    // True means that the coroutine was handed over, not that anything has arrived.
    AppFacade::coroutineManager->BeginCoroutine(ScreenShotAndSendChirpaCorotine(std::move(receivers)));
    return true;
}

// Takes its string by value, so that it lives in the coroutine's frame across the wait.
Routine FileHubUtil::ScreenShotAndSendChirpaCorotine(std::string receivers)
{
    const std::vector<std::string> ids = Split(receivers, '|');
    // One reading of the clock serves both the file name and the day folder, so the two agree even
    // around midnight.
    const int64_t now = Clock::Now();
    const std::string name = Format(SCREENSHOT_FORMAT, SafeInNames(ids.front()), FormatDate(now, "yyyyMMddHHmmss"));
    const std::string localPath = GetFullSavedPath(name), day = FormatDate(now, "yyyyMMdd");
    ScreenCapture::ToFile(localPath);
    // The upload reads the picture back from disk, so the capture gets half a second to write it.
    co_await WaitRealSeconds{0.5f};

    if (!UploadFileSync(REMOTE_PATH + day + "%2F" + name, localPath)) co_return;
    const std::string message = Format(CHIRPA_IMG_FORMAT, std::string(FILE_HUB_DOWNLOAD_URL) + day + "/" + name);
    if (receivers.empty()) SendChirpaMsg(SystemInfo::current().userName, message);
    // SendChirpaMsg skips an empty id, so with no receivers only the current user is told.
    for (const std::string& id : ids) SendChirpaMsg(id, message);
}

void FileHubUtil::Describe(TypeBuilder<FileHubUtil>& t)
{
    t.Name("Draxen.Utility.FileHubUtil");
    t.Method("ScreenShotAndSendChirpa", &ScreenShotAndSendChirpa);
}

static const Registered<FileHubUtil> registered;

}
