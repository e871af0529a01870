#include "tools/console/socket_manager.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/net/tcp_listener.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "tools/console/console_line.h"
#include "tools/log/client_log.h"
#include "tools/tool_settings.h"
#include "update/inject_fix_telnet.h"

namespace Draxen::Manager
{

SocketManager::SocketManager() = default;
SocketManager::~SocketManager() = default;

void SocketManager::Init()
{
    Log::received().Add(this, &SocketManager::HandleLog);
    Enable(false);
    if (AppFacade::gameManager) AppFacade::gameManager->CheckInnerNetPermission();
}

void SocketManager::Destroy()
{
    Enable(false);
    Log::received().Remove(this);
}

void SocketManager::Enable(bool enabled)
{
    if (enabled == IsEnabled()) return;
    if (!enabled) return line.reset();
    line = std::make_unique<ConsoleLine>(ownPort, AddressRanges(ToolSettings::DEBUG_CONSOLE_PEERS));
    if (port() != 0) ownPort = port();
}

int SocketManager::port() const
{
    return line ? line->port() : 0;
}

void SocketManager::CommonUpdate()
{
    if (!line) return;
    if (const auto patch = line->TakePatch()) Update::InjectFixTelnet::LoadPatch(*patch);
    if (line->TakeConnected()) AppFacade::instance().CallLuaFunc("dz.cmd.onSocketConnected");
    if (!line) return;  // the scripts have switched it off
    if (const auto message = line->TakeMessage()) Deliver(*message);
}

void SocketManager::Deliver(std::string_view message)
{
    if (message[0] == '\0' || message[0] == '\n') {
        line->DropMessages();
        if (message[0] == '\n') SendString(">");
        return;
    }
    std::string text = ToUtf8(ToUtf16(message));
    text.append(ConsoleLine::BUFF_SIZE - message.size(), '\0');  // the scripts expect the whole receive buffer
    AppFacade::instance().CallLuaFunc("dz.cmd.onSocketData", text);
}

void SocketManager::SendString(std::string_view str)
{
    if (line) line->Send(str);
}

void SocketManager::HandleLog(std::string_view logString, std::string_view stackString, LogType)
{
    if (!logTrace || !line) return;
    std::string text(logString);
    if (stackTrace) text += "\n\t" + Replace(stackString, "\n", "\n\t");
    SendString(Replace(text, "\n", "\r\n") + "\r\n");
}

void SocketManager::SendFullLog()
{
    const std::string& path = Game::ClientLog::Instance().GetLogFileName();
    const std::optional<std::string> log = ReadWholeFile(path);
    if (!log) return SendString("Log File Not Exists.\r\n");
    ReplaceFile(path + ".dump", *log);
    logTrace = false;

    std::string lines = Replace(Replace(DecodeText(*log), "\r\n", "\n"), "\r", "\n");
    if (!lines.empty() && lines.back() != '\n') lines += '\n';
    SendString(Replace(lines, "\n", "\r\n"));
}

std::string SocketManager::GetIPAddress()
{
    std::string lines;
    for (const std::string& address : TcpListener::LocalAddresses()) lines += address + '\n';
    return lines;
}

void SocketManager::Describe(TypeBuilder<SocketManager>& t)
{
    t.Name("Draxen.Manager.SocketManager").Base<DZ::Core::BaseManager>();
    t.Field("logTrace", &SocketManager::logTrace);
    t.Field("stackTrace", &SocketManager::stackTrace);
    t.Method("SendString", &SocketManager::SendString);
    t.Method("Enable", &SocketManager::Enable);
    t.Method("SendFullLog", &SocketManager::SendFullLog);
    t.Method("GetIPAddress", &SocketManager::GetIPAddress);
}

static const Registered<SocketManager> registered;

}
