/*
 * Turns the voice kit's JSON events into calls of Lua functions. A message goes to the general
 * script callback as raw text, then its key is looked up in a table that names a function of its
 * own for the event. Exceptions on the way are logged here and don't reach the kit's caller. Audio
 * frames take a separate path to AudioFrameObserver, which the voice manager can switch off.
 */
#include "platform/voice/kallix_sdk_callback_message.h"

#include "app/app_facade.h"
#include "audio/voice/kallix_sdk_manager.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "platform/voice/audio_frame_observer.h"

namespace KallixSdk
{

namespace
{

// One row of the table: the key is what the kit sends, the function is what the scripts define,
// and the handler only names the event in the log.
struct VoiceEvent {
    std::string_view key, handler, function;
    // Set where the scripts' function takes the result alone, so that data in the message is not
    // passed to it.
    bool isResultOnly = false;
};

// Keys are compared as whole strings, so each must match the kit's spelling. A new event needs
// only a row here, since Deliver has no cases of its own.
constexpr VoiceEvent events[] = {
    {"callback_type_kallix_join_channel", "OnJoinChannel", "dz.cmd.onKallixSdkJoinChannel"},
    {"callback_type_kallix_leave_channel", "OnLeaveChannel", "dz.cmd.onKallixSdkLeaveChannel"},
    {"callback_type_kallix_on_client_role_change", "OnClientRoleChange", "dz.cmd.onKallixSdkClientRoleChange"},
    {"callback_type_kallix_on_disconnect", "OnDisconnect", "dz.cmd.onKallixSdkDisconnect"},
    {"callback_type_kallix_on_user_audio_start", "OnUserAudioStart", "dz.cmd.onKallixSdkUserAudioStart"},
    {"callback_type_kallix_on_user_audio_stop", "OnUserAudioStop", "dz.cmd.onKallixSdkUserAudioStop"},
    {"callback_type_kallix_on_user_joined", "OnUserJoined", "dz.cmd.onKallixSdkUserJoined"},
    {"callback_type_kallix_on_user_leave", "OnUserLeave", "dz.cmd.onKallixSdkUserLeave"},
    {"callback_type_kallix_on_audio_device_changed", "OnAudioDeviceChanged", "dz.cmd.onKallixSdkAudioDeviceChanged"},
    {"callback_type_kallix_on_audio_device_state_change", "OnAudioDeviceStateChange", "dz.cmd.onKallixSdkAudioDeviceStateChange"},
    {"callback_type_kallix_on_audio_mixing_timestamp_update", "OnAudioMixingTimestampUpdate",
     "dz.cmd.onKallixSdkAudioMixingTimestampUpdate"},
    {"callback_type_kallix_on_connection_state_changed", "OnConnectionStateChanged", "dz.cmd.onKallixSdkConnectionStateChanged"},
    {"callback_type_kallix_on_connection_type_changed", "OnConnectionTypeChanged", "dz.cmd.onKallixSdkConnectionTypeChanged"},
    {"callback_type_kallix_on_error", "OnError", "dz.cmd.onKallixSdkError"},
    {"callback_type_kallix_on_local_audio_volume_indication", "OnLocalAudioVolumeIndication",
     "dz.cmd.onKallixSdkLocalAudioVolumeIndication"},
    {"callback_type_kallix_on_reconnecting_start", "OnReconnectingStart", "dz.cmd.onKallixSdkReconnectingStart", true},
    {"callback_type_kallix_on_rejoin_channel", "OnRejoinChannel", "dz.cmd.onKallixSdkRejoinChannel"},
    {"callback_type_kallix_on_user_audio_mute", "OnUserAudioMute", "dz.cmd.onKallixSdkUserAudioMute"},
    {"callback_type_kallix_on_warning", "OnWarning", "dz.cmd.onKallixSdkWarning"},
    {"callback_type_kallix_audio_has_howling", "OnAudioHasHowling", "dz.cmd.onKallixSdkAudioHasHowling", true},
    {"callback_type_kallix_remote_audio_volume_indication", "OnRemoteAudioVolumeIndication",
     "dz.cmd.onKallixSdkRemoteAudioVolumeIndication"},
};

// For example, the key "callback_type_kallix_on_error" with result 5 and some data first sends the
// raw text to the general callback, then logs OnError as failed and calls dz.cmd.onKallixSdkError
// with 5 and the data written as JSON.
void Deliver(std::string_view text)
{
    const Json message = Json::Parse(text);
    if (!message.Find("key")) return;
    const std::string& key = message["key"].AsText();
    // A missing result counts as 0, which is success, so nothing is logged for it.
    const int result = message.Find("result") ? message["result"].AsInt() : 0;
    // This comes before the lookup so that the scripts also hear of events that the table doesn't
    // have.
    AppFacade::instance().CallLuaFunc("dz.cmd.onKallixSdkCallback", text);

    const VoiceEvent* event = std::ranges::find(events, key, &VoiceEvent::key);
    if (event == std::end(events)) return;
    if (result != 0) GameLog::Error("KallixSdkManager.{0}返回失败", event->handler);
    // A failed event is still delivered, as the scripts need its code. Missing or null data leaves
    // out the second argument and doesn't send an empty one.
    if (const Json* data = message.Find("data"); data && !data->IsNull() && !event->isResultOnly)
        AppFacade::instance().CallLuaFunc(event->function, result, data->Write());
    else
        AppFacade::instance().CallLuaFunc(event->function, result);
}

}

void KallixSdkCallbackMessage::OnChatRoomSDKCallBack(std::string_view jsonstr)
{
    GameLog::Debug("KallixSdkCallbackMessage.OnChatRoomSDKCallBack, jsonstr: {0}", jsonstr);
    try {
        Deliver(jsonstr);
    } catch (const std::exception& error) {
        // When the general callback throws, the event's own function is not called either, because
        // both calls are in the same try block.
        GameLog::Error("KallixSdkManager.OnChatRoomSDKCallBack调用异常, {0}", error.what());
    }
}

void KallixSdkCallbackMessage::OnFrameCallback(std::string_view key, const AudioFrameInfo& frame, int64_t syncTimeStamp)
{
    if (AppFacade::kallixSdkManager->enableFrameCallback()) AudioFrameObserver::OnFrame(key, frame, syncTimeStamp);
}

void KallixSdkCallbackMessage::Describe(TypeBuilder<KallixSdkCallbackMessage>& t)
{
    t.Name("KallixSdk.KallixSdkCallbackMessage").Base<Component>();
    t.Method<Access::None>("OnChatRoomSDKCallBack", &KallixSdkCallbackMessage::OnChatRoomSDKCallBack);
}

static const Registered<KallixSdkCallbackMessage> registered;

}
