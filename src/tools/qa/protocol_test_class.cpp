#include "tools/qa/protocol_test_class.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/device/system_info.h"
#include "host/jobs/main_thread.h"
#include "host/net/web_socket.h"
#include "host/object/json.h"

#include <condition_variable>
#include <mutex>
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

/// An open web socket with its heartbeat. They end together.
class ProtocolTestClass::Connection
{
public:
    WebSocket socket;

    Connection(const std::string& url, WebSocket::Received received) : socket(url, std::move(received)) {}

    void StartHeartbeat()
    {
        heartbeat = std::jthread([this](const std::stop_token& stop) { Beat(stop); });
    }

private:
    void Beat(const std::stop_token& stop)
    {
        std::mutex lock;
        std::unique_lock guard(lock);
        std::condition_variable_any sleep;
        try {
            while (!stop.stop_requested()) {
                socket.Send("2");
                socket.Send(EventFrame("/reved/heartbeat/send", R"("OK")"));
                sleep.wait_for(guard, stop, std::chrono::seconds(10), [] { return false; });
            }
        } catch (const std::runtime_error&) {}  // the next message finds the connection lost, and makes another
    }

    std::jthread heartbeat;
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
    connection.reset();
    const auto handOver = [this, ownSession = session](const std::string& text) {
        MainThread::Post([this, ownSession, text] {
            if (session == ownSession) ReceiveMessageProcess(text);
        });
    };
    try {
        connection = std::make_unique<Connection>(webUrl, handOver);
    } catch (const std::runtime_error& error) {
        return Note("Connection Exception {0}", error.what());
    }
    SendInitMessage();
    connection->StartHeartbeat();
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
    TrySend(EventFrame("/reved/init", json));
}

void ProtocolTestClass::SendMessageByJson(bool isClient, std::string_view funcName, std::string_view funcParams)
{
    const std::string json = Json::Object({{"isClient", isClient}, {"funcName", funcName}, {"funcParams", funcParams}}).Write();
    Note("Send Message: {0}. socketId: {1}", json, originalSid);
    const std::string frame = EventFrame("/reved/send", json);
    if (TrySend(frame) || userDestroy) return;
    Connect();
    TrySend(frame);
}

bool ProtocolTestClass::TrySend(std::string_view frame)
{
    try {
        if (!connection) throw std::runtime_error("the web socket is not open");
        connection->socket.Send(frame);
        return true;
    } catch (const std::runtime_error& error) {
        Log::Write(LogType::Message, error.what());
        return false;
    }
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
