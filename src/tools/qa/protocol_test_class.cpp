#include "tools/qa/protocol_test_class.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/device/system_info.h"
#include "host/jobs/main_thread.h"
#include "host/net/web_socket.h"
#include "host/object/json.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

namespace ProtocolTestDll
{

namespace
{

template <class... A>
void Note(std::string_view pattern, const A&... values)
{
    Log::Write(LogType::Message, Format(pattern, values...));
}

std::string EventFrame(std::string_view name, std::string_view json)
{
    return Format(R"(42["{0}",{1}])", name, json);
}

std::string OptionalText(const Json& record, std::string_view name)
{
    const Json* member = record.Find(name);
    return member && !member->IsNull() ? member->AsText() : std::string();
}

}

/// A connection on a thread of its own, since a server may take long to answer. Ending it waits for nobody.
class ProtocolTestClass::Connection
{
public:
    struct Frame {
        std::string text;
        bool isCall = false;  // so it is worth another connection
    };
    using Texts = std::vector<std::string>;
    using Lost = std::function<void(const std::string& reason, const Texts& unsentCalls)>;  // on the main thread

    Connection(const std::string& url, const WebSocket::Received& received, const Lost& lost)
    {
        std::thread([line = line, url, received, lost] {
            if (const std::optional<std::string> reason = line->Run(url, received))
                MainThread::Post([line, lost, reason = *reason] { lost(reason, line->UnsentCalls()); });
        }).detach();
    }
    ~Connection()
    {
        const std::lock_guard guard(line->lock);
        line->hasEnded = true;
        line->changed.notify_all();
    }
    void Send(Frame frame)
    {
        const std::lock_guard guard(line->lock);
        line->frames.push_back(std::move(frame));
        line->changed.notify_all();
    }

private:
    struct Line {
        std::mutex lock;
        std::condition_variable changed;
        std::deque<Frame> frames;  // one that is being sent is still the first
        bool hasEnded = false;
        std::chrono::steady_clock::time_point nextBeat = std::chrono::steady_clock::now();

        /// Until the connection's end. The reason when it was lost.
        std::optional<std::string> Run(const std::string& url, const WebSocket::Received& received)
        {
            try {
                WebSocket socket(url, received);
                while (const std::optional<std::string> text = Next()) {
                    socket.Send(*text);
                    const std::lock_guard guard(lock);
                    frames.pop_front();
                }
                return std::nullopt;
            } catch (const std::runtime_error& error) {
                return error.what();
            }
        }

        Texts UnsentCalls()
        {
            Texts calls;
            const std::lock_guard guard(lock);
            for (const Frame& frame : frames) {
                if (frame.isCall) calls.push_back(frame.text);
            }
            return calls;
        }

        /// Waits for the next frame, or else for the next heartbeat. None at the connection's end.
        std::optional<std::string> Next()
        {
            std::unique_lock guard(lock);
            if (!changed.wait_until(guard, nextBeat, [this] { return hasEnded || !frames.empty(); })) {
                frames = {{"2"}, {EventFrame("/reved/heartbeat/send", R"("OK")")}};
                nextBeat = std::chrono::steady_clock::now() + std::chrono::seconds(10);
            }
            return hasEnded ? std::nullopt : std::optional(frames.front().text);
        }
    };
    const std::shared_ptr<Line> line = std::make_shared<Line>();
};

ProtocolTestClass::ProtocolTestClass() = default;
ProtocolTestClass::~ProtocolTestClass() = default;

ProtocolTestClass& ProtocolTestClass::GetInstance()
{
    static ProtocolTestClass& instance = *new ProtocolTestClass;
    return instance;
}

void ProtocolTestClass::Init(std::string projectId, ReceiveMessageHandler onReceiveMessage, std::string version,
                             std::string serverUrl, std::string entityId, std::string url)
{
    this->projectId = std::move(projectId);
    this->onReceiveMessage = std::move(onReceiveMessage);
    this->version = std::move(version);
    this->serverUrl = std::move(serverUrl);
    this->entityId = std::move(entityId);
    deviceId = SystemInfo::current().uniqueId;
    webUrl = std::move(url);
    userDestroy = false;
    Connect();
}

void ProtocolTestClass::Connect()
{
    Note("Init. [url] {0}; [projectId] {1};", webUrl, projectId);
    const auto handOver = [this, ownSession = session](const std::string& text) {
        MainThread::Post([this, ownSession, text] {
            if (session == ownSession) ReceiveMessageProcess(text);
        });
    };
    const auto onLost = [this, ownSession = session](const std::string& reason, const Connection::Texts& unsentCalls) {
        if (session == ownSession) OnLost(reason, unsentCalls);
    };
    connection = std::make_unique<Connection>(webUrl, handOver, onLost);
    SendInitMessage();
}

void ProtocolTestClass::OnLost(const std::string& reason, const std::vector<std::string>& unsentCalls)
{
    Note("Connection Exception {0}", reason);
    connection.reset();
    if (unsentCalls.empty()) return;
    Connect();
    for (const std::string& call : unsentCalls) connection->Send({call});  // once more, and no further time
}

void ProtocolTestClass::SendInitMessage()
{
    const std::string json = Json::Object({{"projectId", projectId},
                                           {"version", version},
                                           {"deviceId", deviceId},
                                           {"originalSid", originalSid},
                                           {"serverUrl", serverUrl},
                                           {"entityId", entityId}})
                                 .Write();
    Note("INIT MESSAGE:{0}", json);
    connection->Send({EventFrame("/reved/init", json)});
}

void ProtocolTestClass::SendMessageByJson(bool isClient, std::string_view funcName, std::string_view funcParams)
{
    const std::string json = Json::Object({{"isClient", isClient}, {"funcName", funcName}, {"funcParams", funcParams}}).Write();
    Note("Send Message: {0}. socketId: {1}", json, originalSid);
    if (!connection && !userDestroy) Connect();
    if (connection) connection->Send({EventFrame("/reved/send", json), true});
}

void ProtocolTestClass::ReceiveMessageProcess(std::string_view data)
{
    try {
        if (data.starts_with('0')) {
            originalSid = Json::Parse(data.substr(1)).Text("sid");
            Log::Write(LogType::Message, originalSid);
        } else if (data.starts_with("42")) {
            ReceiveCall(data);
        }
    } catch (const JsonError& error) {
        Note("Dropped a frame of the QA server: {0}", error.what());
    }
}

/// `42["name",{"funcName":"...","funcParams":"..."}]`
void ProtocolTestClass::ReceiveCall(std::string_view event)
{
    if (event.ends_with('\n')) event.remove_suffix(1);
    const size_t open = event.find('['), comma = event.find(',', open);
    if (comma == event.npos || !event.ends_with(']')) return;
    const std::string_view data = event.substr(comma + 1, event.size() - comma - 2);
    Note("INTERFACE:{0}\nDATA:{1}", event.substr(open + 1, comma - open - 1), data);

    const Json call = Json::Parse(data);
    if (call.kind() != Json::Kind::Object) Json::ThrowOther(call.kind(), "an object");
    const std::string funcName = OptionalText(call, "funcName"), funcParams = OptionalText(call, "funcParams");
    Note("{0} {1}", funcName, funcParams);
    onReceiveMessage(funcName, funcParams);
}

void ProtocolTestClass::Destroy()
{
    Note("Destroy Protocol Test Websocket");
    userDestroy = true;
    ++session;
    connection.reset();
}

}
