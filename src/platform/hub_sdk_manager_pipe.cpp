// The data pipe between the game and the cloud-gaming host that runs it.

#include "platform/hub_sdk_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/jobs/main_thread.h"
#include "host/kits/native_libraries.h"
#include "host/scene/application.h"

namespace Draxen
{

namespace
{

/// The host's library. It calls back on a thread of its own, with bytes that last only for the call.
struct AliPipeInterface {
    using Receiver = void (*)(const char* bytes, int size);

    static constexpr char Library[] = "AliPipeClient";
    static constexpr NativeFunction<void(Receiver)> InitCSharpLogDelegate{Library, "InitCSharpLogDelegate"};
    static constexpr NativeFunction<void()> GetPipeClient{Library, "GetPipeClient"};
    static constexpr NativeFunction<int()> InitPipeClient{Library, "InitPipeClient"};
    static constexpr NativeFunction<int(const char* pData, int size)> pipeClientSendData{Library, "pipeClientSendData"};
    static constexpr NativeFunction<void(Receiver)> RegisterDataCallBack{Library, "RegisterDataCallBack"};

    // The length comes from size and not from a closing zero, so the bytes may contain zeros. A
    // null pointer or a size of 0 or less gives an empty text.
    static std::string Copy(const char* bytes, int size) { return bytes && size > 0 ? std::string(bytes, size) : std::string(); }

    static void LogMessageFromCpp(const char* bytes, int size)
    {
        // The capture makes the copy while still on the library's thread, and only the finished
        // text crosses to the main thread.
        MainThread::Post([text = Copy(bytes, size)] { GameLog::Debug("AliPipeLog: {0}", text); });
    }
    static void CallbackDataFormPipe(const char* bytes, int size)
    {
        // Posted because OnGetAliPipeData calls into Lua, which then runs on the main thread.
        MainThread::Post([text = Copy(bytes, size)] { AppFacade::hubSdkManager->OnGetAliPipeData(text); });
    }
};

}

int HubSdkManager::InitAliPipe()
{
    // Registered first, so that messages from the steps below can already reach the log.
    AliPipeInterface::InitCSharpLogDelegate(&AliPipeInterface::LogMessageFromCpp);
    AliPipeInterface::GetPipeClient();
    // On a code other than 0 the data callback stays unregistered, and the caller gets the code.
    if (const int code = AliPipeInterface::InitPipeClient()) return code;
    AliPipeInterface::RegisterDataCallBack(&AliPipeInterface::CallbackDataFormPipe);
    return 0;
}

void HubSdkManager::SendDataToAliPipe(const std::string& data)
{
    // The size goes along, so data may hold zero bytes. It has to fit an int.
    AliPipeInterface::pipeClientSendData(data.c_str(), static_cast<int>(data.size()));
}

void HubSdkManager::OnGetAliPipeData(std::string_view data)
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onGetAliPipeData", data);
}

std::string HubSdkManager::GetCommandArg()
{
    std::string joined;
    // The mark also follows the last argument: "game" and "-x" give "game$_$-x$_$", and no
    // arguments give an empty text.
    for (const std::string& argument : Application::arguments) joined += argument + "$_$";
    return joined;
}

}
