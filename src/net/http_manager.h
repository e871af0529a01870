#pragma once

#include "app/base_manager.h"
#include "host/net/http_transport.h"
#include "net/http/task_queue.h"

namespace DraXen::Http
{
enum class HTTPMethods : int { GET, HEAD, POST, PUT, DELETE, PATCH, MERGE, OPTIONS };
}

namespace Draxen::Manager
{

/// Sends requests, downloads and uploads, a few at a time. Operations return the task's id, counted from 100, and throw
/// `std::invalid_argument` for a text that is no address. A result comes once at most, on the main thread.
class HttpManager : public DZ::Core::BaseManager
{
public:
    using WebResultBase = DraXen::Http::WebResultBase;
    using ResultCallback = DraXen::Http::ResultCallback;
    using ProgressCallback = DraXen::Http::ProgressCallback;
    using Pairs = std::vector<HttpHeader>;

    static constexpr float UPDATE_INTERVAL = 0.1f;
    static constexpr int PostTimeout = 3000;
    static constexpr size_t LargestData = 64 << 20;  // of an answer that isn't saved: a stranger's may have no end
    static constexpr char JsonType[] = "application/json";

    std::vector<const Type*> GetDeps() override;
    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    // ---- Requests. A time-out counts milliseconds, but seconds while the server's switch chooses the engine's requests.
    // Parameters are appended to the address as they are: the caller escapes them.
    int SendRequest(std::string url, DraXen::Http::HTTPMethods method, ResultCallback callback, bool isSync,
                    bool keepAlive = false);
    int SendGetRequest(std::string url, ResultCallback callback, bool isSync, bool keepAlive = false);
    int SendGetRequest(std::string url, const Pairs& parameters, ResultCallback callback, bool isSync, bool keepAlive = false);
    int SendGetRequestWithHeaders(std::string url, Pairs headers, ResultCallback callback, bool isSync, bool keepAlive = false);
    int SendPostRequest(std::string url, std::string json, ResultCallback callback, bool isSync, bool keepAlive = false,
                        int timeout = PostTimeout, std::string_view contentType = JsonType);
    int SendPostParamsRequest(std::string url, const Pairs& parameters, ResultCallback callback, bool isSync,
                              bool keepAlive = false, int timeout = PostTimeout);
    int SendPostRequestWithHeaders(std::string url, Pairs headers, std::string json, ResultCallback callback, bool isSync,
                                   bool keepAlive = false, int timeout = PostTimeout, std::string_view contentType = JsonType);

    // ---- Transfers. The progress is reported at every run of the queue.
    int AsyncDownloadData(std::string url, ResultCallback onDownloadComplete, ProgressCallback onProgress = {});
    /// A failure gives an empty text; an address with a port or unusual characters gives it at once, and -1.
    int AsyncDownloadText(std::string url, Callback<void(const std::string&)> onComplete, ProgressCallback onProgress = {});
    int AsyncDownloadDataAndSave(std::string url, std::string localPath, ResultCallback onRequestFinished);
    int AsyncUploadDate(std::string url, std::string token, std::string bytes, ResultCallback onUploadComplete,
                        ProgressCallback onProgress = {});

    // ---- Uploads to the file store.
    int AsyncUploadTextToS3(std::string token, std::string text, ResultCallback onUploadComplete,
                            ProgressCallback onProgress = {});
    int UploadDataToS3(std::string data, std::string token, ResultCallback uploadCompleted);
    int UploadFileToS3(const std::string& filePath, std::string token, ResultCallback uploadCompleted);  // 0 without the file

    void BreakRequest(int taskId);
    void ResetMaxTaskNum(int max) { textureDownLoadQueue.MaxTaskNum = max; }
    size_t taskCount() const { return httpRequestQueue.size() + textureDownLoadQueue.size(); }

    static void Describe(TypeBuilder<HttpManager>& t);

private:
    static constexpr int FirstTaskId = 100;

    static bool CheckUseEngineWebRequest();
    int Request(HttpRequest request, ResultCallback callback, bool isSync, bool keepAlive,
                bool byEngine = CheckUseEngineWebRequest());
    int Transfer(HttpRequest request, ResultCallback onComplete, ProgressCallback onProgress);

    DraXen::Http::TaskQueue httpRequestQueue, textureDownLoadQueue;
    int taskKey = FirstTaskId;
};

}
