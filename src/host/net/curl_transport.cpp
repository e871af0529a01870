/*
 * Moves HTTP requests with libcurl on a thread of its own. A CurlTransfer posts its Exchange to
 * the engine, whose thread starts, resumes or drops it according to the state it finds. Curl's
 * callbacks fill the exchange under its lock, and Receive empties it on the caller's side. Both
 * sides share ownership, so either may let go first. The easy handles are used by the thread
 * alone, and Stop must run before the engine is destroyed.
 */
#include "host/net/curl_transport.h"

#include "host/net/url.h"

#include <curl/curl.h>
#include <condition_variable>
#include <csignal>
#include <mutex>
#include <thread>

namespace host
{

namespace
{

constexpr long LongestSilence = 300;     // seconds; phones leave connections behind that never end
constexpr size_t MostUnread = 16 << 20;  // bytes; a transfer pauses until its owner has received them

/// A request and what is known of its answer, between the caller and the thread that moves it.
struct Exchange {
    HttpRequest request;

    // of the moving thread
    CURL* handle = nullptr;
    // Curl doesn't copy this list, so it has to live until the handle is cleaned up.
    curl_slist* requestHeaders = nullptr;
    char errorText[CURL_ERROR_SIZE] = {};

    std::mutex lock;  // for what follows
    std::condition_variable changed;
    std::string arrived;
    std::vector<HttpHeader> headers;
    int status = 0;
    // A length of -1 means that it isn't known, which is also what curl reports when the server
    // doesn't tell.
    int64_t length = -1, sent = 0;
    std::string error;
    bool timedOut = false, isComplete = false, isPaused = false, isAbandoned = false;

    // Takes the lock itself, so the caller must not hold it. An empty text means success.
    void Complete(std::string why)
    {
        const std::lock_guard guard(lock);
        error = std::move(why);
        isComplete = true;
        changed.notify_all();
    }
    // Call it with the lock held, on the moving thread and before the handle is cleaned up.
    void ReadHead()
    {
        long code = 0;
        curl_off_t bytes = -1;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &code);
        curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &bytes);
        status = static_cast<int>(code);
        length = bytes;
    }
};

size_t OnHeader(const char* line, size_t, size_t size, void* data)
{
    auto& exchange = *static_cast<Exchange*>(data);
    const std::string_view text(line, size);
    const std::lock_guard guard(exchange.lock);
    if (text.starts_with("HTTP/")) exchange.headers.clear();  // of the redirection before
    const size_t colon = text.find(':');
    // The status line and the blank line at the end have no colon. They still have to be reported
    // as taken, since any other count than `size` makes curl abort the transfer.
    if (colon == std::string_view::npos) return size;

    std::string_view value = text.substr(colon + 1);
    // From "  12\r\n" this leaves "12\r\n", and the next line "12". If nothing but blanks is
    // there, find_last_not_of gives npos, which plus 1 is 0, and the value is empty.
    value.remove_prefix(std::min(value.find_first_not_of(" \t"), value.size()));
    value = value.substr(0, value.find_last_not_of(" \t\r\n") + 1);
    exchange.headers.push_back({std::string(text.substr(0, colon)), std::string(value)});
    return size;
}

size_t OnBody(const char* bytes, size_t, size_t size, void* data)
{
    auto& exchange = *static_cast<Exchange*>(data);
    const std::lock_guard guard(exchange.lock);
    // Tested before the bytes are added, so the buffer can exceed the limit by one delivery. Curl
    // keeps the refused bytes and hands them over again after the pause.
    exchange.isPaused = exchange.arrived.size() >= MostUnread;
    if (exchange.isPaused) return CURL_WRITEFUNC_PAUSE;
    // With the first bytes of the body the head is complete, so the caller learns the status
    // before the transfer ends. An answer without a body gets it in Finish.
    if (exchange.status == 0) exchange.ReadHead();
    exchange.arrived.append(bytes, size);
    exchange.changed.notify_all();
    return size;
}

int OnProgress(void* data, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent)
{
    auto& exchange = *static_cast<Exchange*>(data);
    const std::lock_guard guard(exchange.lock);
    if (sent > 0) exchange.sent = sent;  // a redirection may lead to a request without a body
    // Anything but 0 would make curl abort the transfer.
    return 0;
}

/// A line break would let a value add headers of its own.
bool IsOneLine(std::string_view text)
{
    // The length is given because the zero byte counts as well; without it the text would end
    // before that.
    return text.find_first_of(std::string_view("\r\n\0", 3)) == std::string_view::npos;
}

bool IsAcceptable(const HttpRequest& request)
{
    return IsOneLine(request.method) && std::all_of(request.headers.begin(), request.headers.end(), [](const HttpHeader& header) {
               return IsOneLine(header.name) && IsOneLine(header.value);
           });
}

void SetMethod(CURL* handle, const HttpRequest& request)
{
    // As a mere custom method, HEAD would leave curl waiting for a body that never comes.
    if (request.method == "HEAD") {
        curl_easy_setopt(handle, CURLOPT_NOBODY, 1L);
        return;
    }
    if (request.method == "POST" || !request.body.empty()) {
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        // Curl keeps just the pointer, so the request must stay unchanged in its exchange until
        // the handle is gone.
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.body.data());
        if (request.method == "POST") return;  // and a redirection may make it a GET
    } else if (request.method == "GET") {
        return;
    }
    // Setting a body has made curl choose POST; this puts the real method back, such as PUT, or
    // GET with a body. A DELETE without a body comes straight here.
    curl_easy_setopt(handle, CURLOPT_CUSTOMREQUEST, request.method.c_str());
}

curl_slist* HeaderLines(const HttpRequest& request)
{
    curl_slist* lines = nullptr;
    // For curl, a name with a bare colon suppresses the header that it would otherwise add by
    // itself.
    for (const char* unwanted : {"Expect:", "Content-Type:"}) lines = curl_slist_append(lines, unwanted);  // unless given
    for (const HttpHeader& header : request.headers) {
        // A header without a value is written as "Name;", which curl sends as an empty one;
        // "Name:" would remove it.
        lines = curl_slist_append(lines, (header.name + (header.value.empty() ? ";" : ": " + header.value)).c_str());
    }
    return lines;
}

}

/// The thread and what it moves.
class CurlEngine
{
public:
    explicit CurlEngine(std::string authoritiesFile) : authoritiesFile(std::move(authoritiesFile))
    {
        // Runs once for the whole process, however many engines are made; if it failed, each of
        // them throws.
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        if (ready != CURLE_OK) throw std::runtime_error(curl_easy_strerror(ready));
        multi = curl_multi_init();
        curl_multi_setopt(multi, CURLMOPT_MAX_HOST_CONNECTIONS, 50L);
        thread = std::thread([this] { Run(); });
    }
    // Stop has to come first: destroying a thread that wasn't joined ends the process, and the
    // thread still uses `multi`.
    ~CurlEngine() { curl_multi_cleanup(multi); }

    void Stop()
    {
        {
            const std::lock_guard guard(lock);
            // The lock is released before the join, as the thread needs it to see the flag.
            isStopped = true;
        }
        curl_multi_wakeup(multi);
        thread.join();
    }

    /// Has the thread look at the exchange: it begins, was abandoned, or may go on after a pause.
    void Post(std::shared_ptr<Exchange> exchange)
    {
        const std::lock_guard guard(lock);
        // Nobody reads the list any more, so the exchange is completed here; otherwise its caller
        // would wait for an end that never comes.
        if (isStopped) return exchange->Complete("the network is closed");
        posted.push_back(std::move(exchange));
        curl_multi_wakeup(multi);
    }

private:
    void Run()
    {
        sigset_t brokenPipe;  // a server that hangs up is no reason to end the process
        sigemptyset(&brokenPipe);
        sigaddset(&brokenPipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);

        while (TakePosted()) {
            int running = 0, left = 0;
            curl_multi_perform(multi, &running);
            while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
                if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
            }
            // Returns when a socket is ready, on a wakeup, or after a second at the latest.
            curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
        }
        while (!moving.empty()) {
            // A copy, as Remove takes the element out of the list while the exchange is still
            // needed.
            const std::shared_ptr<Exchange> exchange = moving.back();
            Remove(exchange);
            exchange->Complete("the network is closed");
        }
    }

    bool TakePosted()
    {
        std::vector<std::shared_ptr<Exchange>> taken;
        {
            const std::lock_guard guard(lock);
            taken.swap(posted);
            if (isStopped) {
                // Here the exchange's lock is taken while the engine's is held. Nobody may
                // therefore call Post while holding an exchange's lock, or the two threads could
                // block each other.
                for (const auto& exchange : taken) exchange->Complete("the network is closed");
                return false;
            }
        }
        for (const auto& exchange : taken) {
            bool isAbandoned;
            {
                const std::lock_guard guard(exchange->lock);
                isAbandoned = exchange->isAbandoned;
                // It may have finished after it was posted to go on. Without this test its missing
                // handle would make it look new, and the request would be sent twice.
                if (exchange->isComplete) continue;
            }
            // An exchange that is dropped before it began is in the list twice; both times it is
            // seen as abandoned, and it never starts.
            if (isAbandoned)
                Remove(exchange);
            else if (exchange->handle)
                curl_easy_pause(exchange->handle, CURLPAUSE_CONT);
            else
                Begin(exchange);
        }
        return true;
    }

    void Begin(const std::shared_ptr<Exchange>& exchange)
    {
        const HttpRequest& request = exchange->request;
        CURL* handle = exchange->handle = curl_easy_init();
        exchange->requestHeaders = HeaderLines(request);
        curl_easy_setopt(handle, CURLOPT_PRIVATE, exchange.get());
        curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, exchange->errorText);
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        // Curl copies strings such as this one, so the temporary may go at once.
        curl_easy_setopt(handle, CURLOPT_URL, Url::Escape(request.url).c_str());
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        // With a limit of 0, the redirection itself is handed to the caller as the answer.
        curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, request.redirectLimit > 0 ? 1L : 0L);
        curl_easy_setopt(handle, CURLOPT_MAXREDIRS, static_cast<long>(request.redirectLimit));
        // Together with the next line: less than 1 byte per second over the whole span ends the
        // transfer as timed out.
        curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, LongestSilence);
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, exchange->requestHeaders);
        curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, &OnHeader);
        curl_easy_setopt(handle, CURLOPT_HEADERDATA, exchange.get());
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &OnBody);
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, exchange.get());
        // Curl has progress reports switched off by default; without this OnProgress would not be
        // called.
        curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, &OnProgress);
        curl_easy_setopt(handle, CURLOPT_XFERINFODATA, exchange.get());
        // An empty proxy also overrules those that the environment variables name.
        if (!request.usesProxy) curl_easy_setopt(handle, CURLOPT_PROXY, "");
        if (!authoritiesFile.empty()) curl_easy_setopt(handle, CURLOPT_CAINFO, authoritiesFile.c_str());
        SetMethod(handle, request);
        moving.push_back(exchange);
        curl_multi_add_handle(multi, handle);
    }

    void Finish(CURL* handle, CURLcode result)
    {
        // Always found: a handle joins `moving` before curl gets it, and Remove takes it out of
        // both.
        const auto found =
            std::find_if(moving.begin(), moving.end(), [handle](const auto& exchange) { return exchange->handle == handle; });
        const std::shared_ptr<Exchange> exchange = *found;
        {
            const std::lock_guard guard(exchange->lock);
            // Has to come before Remove, which cleans up the handle that this reads from.
            exchange->ReadHead();
            exchange->timedOut = result == CURLE_OPERATION_TIMEDOUT;
        }
        std::string error;
        if (result != CURLE_OK) error = exchange->errorText[0] ? exchange->errorText : curl_easy_strerror(result);
        Remove(exchange);
        exchange->Complete(std::move(error));
    }

    void Remove(const std::shared_ptr<Exchange>& exchange)
    {
        if (!exchange->handle) return;  // it never began
        // Curl wants the handle out of the multi handle before it is cleaned up, and the header
        // list freed after that.
        curl_multi_remove_handle(multi, exchange->handle);
        curl_easy_cleanup(std::exchange(exchange->handle, nullptr));
        curl_slist_free_all(exchange->requestHeaders);
        // The argument must not be a reference into `moving`, whose elements shift here; the
        // callers pass a pointer of their own.
        std::erase(moving, exchange);
    }

    const std::string authoritiesFile;
    CURLM* multi;
    std::vector<std::shared_ptr<Exchange>> moving;  // of the thread

    std::mutex lock;
    std::vector<std::shared_ptr<Exchange>> posted;
    bool isStopped = false;
    std::thread thread;
};

namespace
{

class CurlTransfer : public HttpTransfer
{
public:
    CurlTransfer(const std::shared_ptr<CurlEngine>& engine, const HttpRequest& request)
        : engine(engine), exchange(std::make_shared<Exchange>())
    {
        exchange->request = request;
        if (IsAcceptable(request))
            engine->Post(exchange);
        else
            exchange->Complete("a header with a line break");
    }
    ~CurlTransfer() override
    {
        {
            const std::lock_guard guard(exchange->lock);
            // The thread has already let go of a completed exchange, so there is nothing to drop.
            if (exchange->isComplete) return;
            exchange->isAbandoned = true;
        }
        engine->Post(exchange);
    }

    bool Receive(std::string& bytes) override
    {
        std::unique_lock guard(exchange->lock);
        bytes += std::exchange(exchange->arrived, {});
        sent = exchange->sent;
        status = exchange->status;
        length = exchange->length;
        // The status is set once the last head is in, so headers of a redirection on the way
        // aren't taken.
        if (status != 0 && headers.empty()) headers = exchange->headers;
        error = exchange->error;
        timedOut = exchange->timedOut;
        // Read under the same lock as the bytes: when this call returns false, the caller has the
        // last of them.
        const bool isComplete = exchange->isComplete;
        const bool wasPaused = std::exchange(exchange->isPaused, false);
        guard.unlock();
        // The buffer has just been emptied, so the transfer may go on. The lock is released
        // before, as Post takes the engine's.
        if (wasPaused && !isComplete) engine->Post(exchange);
        return !isComplete;
    }

    void Wait() override
    {
        std::unique_lock guard(exchange->lock);
        // Bytes that already wait end this at once; otherwise the caller gets control back after
        // 100 ms at most, even if nothing came.
        exchange->changed.wait_for(guard, std::chrono::milliseconds(100),
                                   [this] { return exchange->isComplete || !exchange->arrived.empty(); });
    }

private:
    // Shared, so a transfer may outlive the transport: its later posts meet a stopped engine and
    // are merely completed.
    const std::shared_ptr<CurlEngine> engine;
    const std::shared_ptr<Exchange> exchange;
};

}

CurlTransport::CurlTransport(std::string authoritiesFile) : engine(std::make_shared<CurlEngine>(std::move(authoritiesFile))) {}

CurlTransport::~CurlTransport()
{
    // Ends the transfers that still run with an error, so their owners don't wait on.
    engine->Stop();
}

std::unique_ptr<HttpTransfer> CurlTransport::Start(const HttpRequest& request)
{
    return std::make_unique<CurlTransfer>(engine, request);
}

}
