#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <string_view>

namespace KrHubSdk
{

/// Receives the platform kit's messages and passes each to the part of the game that it concerns, or else to the scripts. The
/// kit addresses it by the name of its scene object.
class RerE3dCallbackMessage : public Component
{
public:
    // ---- what the kit calls on Android. A message that can't be read throws `JsonError`.
    void OnSdkMsgCallback(std::string_view jsonstr);      // {"callbackType", "code", "data"}
    void OnExtendFuncCallback(std::string_view jsonstr);  // the answer to a command, named by its "methodId"

    // ---- handlers of single messages
    static void OnFinishInit(int code, std::string_view msg);
    static void OnLoginDone(int code, std::string_view msg);
    static void OnLogoutDone(int code, std::string_view msg);
    static void OnOrderCheck(int code, const Json& jsonOrder);
    static void OnExtendFuncCall(int code, const Json& json);
    static void OnGMBridgeExtendFuncCall(const Json& json);
    static void OnAntiAdditionCall(int code, const Json& json);
    static void OnQuillonFuncCall(int code, const Json& json);
    static void OnRequestGMToken();

    // These only log, and no message leads to them.
    static void OnQueryFriendList(int code, const Json& list);
    static void OnQueryAvailablesInvitees(int code, const Json& list);
    static void OnQueryRank(int code, const Json& list);
    static void OnApplyFriend(int code, bool result);
    static void OnReceivedNotification(int code, bool result);

    // ---- what the kit's Windows library calls
    static constexpr char dllName[] = "HubSDKWrapperWin";
    static void onInitFinshed(int code);
    static void onLoginFinish(int code);
    static void onLogoutFinish(int code);
    static void OnPCExtendFuncCallback(std::string_view jsonstr);
    static void onCheckOrderCallback(int status, std::string_view reason);
    static void onDownloadProgressCallback(std::string_view json);
    static void onDownloadFinishCallback(std::string_view json, std::string_view data);

    static void Describe(TypeBuilder<RerE3dCallbackMessage>& t);

private:
    static constexpr char Tag[] = "[sdk] ";  // starts the lines that developers look for
};

}
