#pragma once

#include "app/base_manager.h"
#include "host/device/log.h"

#include <memory>
#include <string>

namespace Draxen::Manager
{

class ConsoleLine;

/// The developers' console: a TCP port whose texts go to the scripts, one message in a frame. It is off until the scripts switch
/// it on, or the device proves to be inside the developers' own network.
class SocketManager : public DZ::Core::BaseManager
{
public:
    bool logTrace = false;    // the log is mirrored to the developer
    bool stackTrace = false;  // with its stack traces

    SocketManager();
    ~SocketManager() override;
    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    void Enable(bool enabled);  // switching it off forgets the messages that wait
    bool IsEnabled() const { return line != nullptr; }
    int port() const;  // 0 while it doesn't listen

    void SendString(std::string_view str);
    void SendFullLog();                 // ends the mirroring
    static std::string GetIPAddress();  // one on each line

    static void Describe(TypeBuilder<SocketManager>& t);

private:
    void Deliver(std::string_view message);
    void HandleLog(std::string_view logString, std::string_view stackString, LogType type);

    inline static int ownPort = 8890;   // the first that is tried; once it has listened, the one that developers know
    std::unique_ptr<ConsoleLine> line;  // while it is on
};

}
