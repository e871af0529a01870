#pragma once

#include "core/names.h"
#include "host/object/callback.h"

#include <memory>
#include <string>
#include <vector>

namespace ProtocolTestDll
{

/// The client of the QA server: Socket.IO events over a web socket. It knows nothing of the game, and is for the main thread
/// only.
class ProtocolTestClass
{
public:
    using ReceiveMessageHandler = Callback<void(const std::string& funcName, const std::string& funcParams)>;

    static ProtocolTestClass& GetInstance();

    /// Connects to `url` in the background. `serverUrl` is only reported. A failure is logged.
    void Init(std::string projectId, ReceiveMessageHandler onReceiveMessage, std::string version, std::string serverUrl,
              std::string entityId, std::string url);
    /// When the connection is lost, connects again and sends it once more.
    void SendMessageByJson(bool isClient, std::string_view funcName, std::string_view funcParams);
    void Destroy();  // nothing is received or sent any more

private:
    class Connection;

    ProtocolTestClass();
    ~ProtocolTestClass();

    void Connect();
    void SendInitMessage();
    void OnLost(const std::string& reason, const std::vector<std::string>& unsentCalls);
    void ReceiveMessageProcess(std::string_view data);
    void ReceiveCall(std::string_view event);

    std::unique_ptr<Connection> connection;
    ReceiveMessageHandler onReceiveMessage;
    std::string projectId, version, deviceId, serverUrl, entityId, webUrl;
    std::string originalSid;  // of the server's last open packet
    bool userDestroy = false;
    int session = 0;  // frames that are still on their way from an earlier one are dropped
};

}
