/*
 * Turns calls from scripts and the game into HTTP tasks and hands back an id for each. Plain
 * requests end in `Request` and downloads and uploads in `Transfer`; both take the next id, wrap a
 * connection in a task and put it into their own queue, so long transfers don't hold up short
 * requests. `CommonUpdate` has to be called steadily, as it moves both queues on and thereby
 * delivers the results. The ids come from one counter, which lets `BreakRequest` look in both
 * queues.
 */
#include "net/http_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "app/managers.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "host/net/url.h"
#include "host/object/describe.h"
#include "net/http/connections.h"
#include "net/save_file.h"
#include "script/lua_table.h"
#include "update/config/update_config.h"

#include <algorithm>

namespace Draxen::Manager
{

using namespace DraXen::Http;

namespace
{

constexpr int DefaultTimeout = 10000;
// Indexed by the value of `HTTPMethods`, so the two must keep the same order.
constexpr const char* MethodNames[] = {"GET", "HEAD", "POST", "PUT", "DELETE", "PATCH", "MERGE", "OPTIONS"};

std::string WithQuery(std::string url, const HttpManager::Pairs& parameters)
{
    char separator = '?';
    // The first pair gets the question mark and later ones an ampersand: "u" with a=1 and b=2
    // becomes "u?a=1&b=2". Names and values go in as they are, so the caller has to escape them,
    // and the address must not have a query yet.
    for (const auto& [name, value] : parameters) url += std::exchange(separator, '&') + name + '=' + value;
    return url;
}

HttpManager::Pairs PairsOf(const Held<LuaTable>& table)
{
    HttpManager::Pairs pairs;
    if (!table) return pairs;
    for (const auto& [key, value] : table->ToDictTable()) pairs.push_back({key.As<std::string>(), value.As<std::string>()});
    return pairs;
}

std::string FileStore()
{
    return Update::UpdateConfig::Instance().GetUrl(Update::UpdateConfig::UrlType::FileStore);
}

/// Letters beyond ASCII count as letters.
bool IsMadeOfWordsAnd(std::string_view text, std::string_view others)
{
    // The character is taken as unsigned because `std::isalnum` is undefined for negative values,
    // and the test against 0x80 needs it too.
    return std::ranges::all_of(text, [=](unsigned char c) {
        return std::isalnum(c) || c >= 0x80 || c == '_' || others.find(static_cast<char>(c)) != others.npos;
    });
}

/// http or https, a host of two or more labels, no port, and a path of plain characters.
bool IsPlainWebAddress(std::string_view url)
{
    if (!url.starts_with("http://") && !url.starts_with("https://")) return false;
    url.remove_prefix(url.find("//") + 2);
    const std::string_view host = url.substr(0, url.find('/'));
    const std::vector<std::string> labels = Split(host, '.');
    const auto isLabel = [](const std::string& label) { return !label.empty() && IsMadeOfWordsAnd(label, "-"); };
    return labels.size() >= 2 && std::ranges::all_of(labels, isLabel) && IsMadeOfWordsAnd(url.substr(host.size()), "- ./?%&=");
}

}

std::vector<const Type*> HttpManager::GetDeps()
{
    // `CheckUseEngineWebRequest` reads the game manager, and connections driven by the engine
    // start their routine on the coroutine manager.
    return {&typeOf<GameManager>, &typeOf<CoroutineManager>};
}

void HttpManager::Init()
{
    taskKey = FirstTaskId;
    // The other queue keeps its default of five tasks at a time.
    textureDownLoadQueue.MaxTaskNum = 4;
}

void HttpManager::Destroy()
{
    // Tasks that wait or run are dropped without a callback, so nobody should count on hearing
    // about them after this.
    httpRequestQueue.Cleanup();
    textureDownLoadQueue.Cleanup();
}

void HttpManager::CommonUpdate()
{
    // An error from a result callback leaves here at once, and the transfers then have to wait for
    // the next call.
    httpRequestQueue.Run();
    textureDownLoadQueue.Run();
}

bool HttpManager::CheckUseEngineWebRequest()
{
    // Without a game manager the answer is no, which leaves the blocking client in charge.
    return AppFacade::gameManager &&
           AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_HTTP_MANAGER_USE_ENGINE_WEB_REQUEST);
}

int HttpManager::Request(HttpRequest request, ResultCallback callback, bool isSync, bool keepAlive, bool byEngine)
{
    // The id is taken before the task is queued, because queuing can run callbacks that send
    // requests of their own and take further ids.
    const int taskId = taskKey++;
    request.largestBody = LargestData;
    // Both constructors throw for a text that is no address. The caller then gets the exception,
    // nothing is queued and the id is simply skipped. `keepAlive` has no effect on a request by
    // the engine.
    std::shared_ptr<ConnectionBase> connection;
    if (byEngine)
        connection = std::make_shared<EngineHttpConnection>(std::move(request), isSync);
    else
        connection = std::make_shared<HttpConnection>(std::move(request), isSync, keepAlive);
    httpRequestQueue.EnterQueue(std::make_shared<Task>(taskId, connection, std::move(callback), nullptr));
    return taskId;
}

int HttpManager::Transfer(HttpRequest request, ResultCallback onComplete, ProgressCallback onProgress)
{
    const int taskId = taskKey++;
    // The method decides the direction: GET is a download and anything else an upload, which
    // changes what the progress means and whether dropping the task stops the transfer.
    const auto connection = std::make_shared<FileConnection>(std::move(request));
    textureDownLoadQueue.EnterQueue(std::make_shared<Task>(taskId, connection, std::move(onComplete), std::move(onProgress)));
    return taskId;
}

int HttpManager::SendRequest(std::string url, HTTPMethods method, ResultCallback callback, bool isSync, bool keepAlive)
{
    return Request({.method = MethodNames[static_cast<int>(method)], .url = std::move(url), .timeoutMs = DefaultTimeout},
                   std::move(callback), isSync, keepAlive);
}

int HttpManager::SendGetRequest(std::string url, ResultCallback callback, bool isSync, bool keepAlive)
{
    return SendRequest(std::move(url), HTTPMethods::GET, std::move(callback), isSync, keepAlive);
}

int HttpManager::SendGetRequest(std::string url, const Pairs& parameters, ResultCallback callback, bool isSync, bool keepAlive)
{
    return SendGetRequest(WithQuery(std::move(url), parameters), std::move(callback), isSync, keepAlive);
}

int HttpManager::SendGetRequestWithHeaders(std::string url, Pairs headers, ResultCallback callback, bool isSync, bool keepAlive)
{
    return Request({.url = std::move(url), .headers = std::move(headers), .timeoutMs = DefaultTimeout}, std::move(callback),
                   isSync, keepAlive);
}

int HttpManager::SendPostRequest(std::string url, std::string json, ResultCallback callback, bool isSync, bool keepAlive,
                                 int timeout, std::string_view contentType)
{
    return SendPostRequestWithHeaders(std::move(url), {}, std::move(json), std::move(callback), isSync, keepAlive, timeout,
                                      contentType);
}

int HttpManager::SendPostParamsRequest(std::string url, const Pairs& parameters, ResultCallback callback, bool isSync,
                                       bool keepAlive, int timeout)
{
    // The parameters travel in the address and the body stays empty, so no content type is set.
    // The last argument rules out the engine's request, whatever the game's configuration says.
    return Request({.method = "POST", .url = WithQuery(std::move(url), parameters), .timeoutMs = timeout}, std::move(callback),
                   isSync, keepAlive, false);
}

int HttpManager::SendPostRequestWithHeaders(std::string url, Pairs headers, std::string json, ResultCallback callback,
                                            bool isSync, bool keepAlive, int timeout, std::string_view contentType)
{
    HttpRequest request{
        .method = "POST", .url = std::move(url), .headers = std::move(headers), .body = std::move(json), .timeoutMs = timeout};
    // A content type among the caller's headers wins over the argument, and an empty body gets
    // none at all.
    if (!request.body.empty() && !request.FindHeader("Content-Type")) request.SetHeader("Content-Type", contentType);
    return Request(std::move(request), std::move(callback), isSync, keepAlive);
}

int HttpManager::AsyncDownloadData(std::string url, ResultCallback onDownloadComplete, ProgressCallback onProgress)
{
    // No method is named, so this relies on GET being the default of `HttpRequest`; with another,
    // the connection would take it for an upload.
    return Transfer({.url = std::move(url), .largestBody = LargestData}, std::move(onDownloadComplete), std::move(onProgress));
}

int HttpManager::AsyncDownloadText(std::string url, Callback<void(const std::string&)> onComplete, ProgressCallback onProgress)
{
    // A refused address calls back before this returns, so the caller can't have the id yet at
    // that time.
    if (!IsPlainWebAddress(url)) {
        onComplete("");
        return -1;
    }
    // A failed download leaves `result` unset and passes an empty text, which the receiver can't
    // tell from an empty file.
    const auto passText = [onComplete](Held<WebResultBase> result) { onComplete(result->result.value_or("")); };
    return AsyncDownloadData(std::move(url), passText, std::move(onProgress));
}

int HttpManager::AsyncDownloadDataAndSave(std::string url, std::string localPath, ResultCallback onRequestFinished)
{
    // Captures copies, since it runs long after this method has returned.
    const auto save = [=](Held<WebResultBase> result) {
        if (result->isSuccess) {
            // Set to false first: if saving throws, `Guarded` catches it and the assignment never
            // happens, so the failure stands. The receiver thus sees success only when the file
            // has been both loaded and saved.
            result->isSuccess = false;
            Guarded("", [&] { result->isSuccess = SaveFileToLocal(localPath, *result->result); });
            if (!result->isSuccess) result->errorMessage = "could not save " + localPath;
        } else {
            GameLog::DevError("download remote file error, {0}, {1}", Url::WithoutQuery(url), result->errorMessage.value_or(""));
        }
        onRequestFinished(result);
    };
    return Transfer({.url = url}, save, {});
}

int HttpManager::AsyncUploadDate(std::string url, std::string token, std::string bytes, ResultCallback onUploadComplete,
                                 ProgressCallback onProgress)
{
    // The token becomes the whole value of the header, so a scheme word has to be part of it. A
    // line break in it gets the request refused.
    return Transfer(
        {.method = "POST", .url = std::move(url), .headers = {{"Authorization", std::move(token)}}, .body = std::move(bytes)},
        std::move(onUploadComplete), std::move(onProgress));
}

int HttpManager::AsyncUploadTextToS3(std::string token, std::string text, ResultCallback onUploadComplete,
                                     ProgressCallback onProgress)
{
    // Token and text come in this order here, but `UploadDataToS3` takes the data first. All are
    // strings, so the compiler won't notice a swap.
    return AsyncUploadDate(FileStore(), std::move(token), std::move(text), std::move(onUploadComplete), std::move(onProgress));
}

int HttpManager::UploadDataToS3(std::string data, std::string token, ResultCallback uploadCompleted)
{
    return AsyncUploadDate(FileStore(), std::move(token), std::move(data), std::move(uploadCompleted));
}

int HttpManager::UploadFileToS3(const std::string& filePath, std::string token, ResultCallback uploadCompleted)
{
    if (auto data = Utility::FileUtil::ReadFile(filePath))
        return UploadDataToS3(std::move(*data), std::move(token), std::move(uploadCompleted));
    // A file that can't be read is reported at once, before the return, with a fresh result. No
    // task is made, so the 0 can't be used to break anything off.
    uploadCompleted(Make<WebResultBase>());
    return 0;
}

void HttpManager::BreakRequest(int taskId)
{
    // At most one queue knows the id; the other finds no match and does nothing.
    httpRequestQueue.BreakTask(taskId);
    textureDownLoadQueue.BreakTask(taskId);
}

void HttpManager::Describe(TypeBuilder<HttpManager>& t)
{
    using Table = Held<LuaTable>;
    // Defaults for the last parameters of a method, in their order. With `{no, timeout, json}` a
    // script may leave out `keepAlive`, the time-out and the content type, but must still pass
    // `isSync`.
    const Value no = Value::Of(false), timeout = Value::Of(PostTimeout), json = Value::Of(std::string(JsonType));
    t.Name("Draxen.Manager.HttpManager").Base<DZ::Core::BaseManager>();
    t.Method("SendGetRequest", Overload<int(std::string, ResultCallback, bool, bool)>(&HttpManager::SendGetRequest), {no});
    // Shares its name with the method above and differs by the table before the callback. Scripts
    // pass tables, which `PairsOf` turns into pairs; a null table means no parameters.
    t.Method("SendGetRequest",
             [](HttpManager& self, std::string url, Table parameters, ResultCallback callback, bool isSync, bool keepAlive) {
                 return self.SendGetRequest(url, PairsOf(parameters), callback, isSync, keepAlive);
             },
             {no});
    t.Method("SendGetRequestWithHeaders",
             [](HttpManager& self, std::string url, Table headers, ResultCallback callback, bool isSync, bool keepAlive) {
                 return self.SendGetRequestWithHeaders(url, PairsOf(headers), callback, isSync, keepAlive);
             },
             {no});
    t.Method("SendPostRequest", &HttpManager::SendPostRequest, {no, timeout, json});
    t.Method(
        "SendPostParamsRequest",
        [](HttpManager& self, std::string url, Table parameters, ResultCallback callback, bool isSync, bool keepAlive,
           int timeout) { return self.SendPostParamsRequest(url, PairsOf(parameters), callback, isSync, keepAlive, timeout); },
        {no, timeout});
    t.Method("SendPostRequestWithHeaders",
             [](HttpManager& self, std::string url, Table headers, std::string body, ResultCallback callback, bool isSync,
                bool keepAlive, int timeout, std::string_view type) {
                 return self.SendPostRequestWithHeaders(url, PairsOf(headers), body, callback, isSync, keepAlive, timeout, type);
             },
             {no, timeout, json});
    // The empty value makes the progress callback optional.
    t.Method("AsyncDownloadData", &HttpManager::AsyncDownloadData, {Value()});
    t.Method("AsyncDownloadText", &HttpManager::AsyncDownloadText, {Value()});
    t.Method("AsyncDownloadDataAndSave", &HttpManager::AsyncDownloadDataAndSave);
    t.Method("AsyncUploadTextToS3", &HttpManager::AsyncUploadTextToS3, {Value()});
    t.Method("UploadFileToS3", &HttpManager::UploadFileToS3);
    t.Method("BreakRequest", &HttpManager::BreakRequest);
    // Takes the manager only to be callable as a method; the check needs nothing from it.
    t.Method("IsWellFormedUriString", [](HttpManager&, std::string_view url) { return Url::IsWellFormed(url); });
    t.Method("GetShaderVariant", [](HttpManager&, std::string_view uri) {});
}

static const Registered<HttpManager> registered;

}
