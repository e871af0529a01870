/*
 * Forwards voice commands to static methods of one Java class. Almost each call goes through Ask,
 * which returns what Java returns, or through Tell, which stands in for commands that have no
 * result. The class keeps no state of its own, so the order of the calls matters only to the kit.
 * Java methods are named by strings, so the compiler can't notice a wrong name or a wrong
 * argument, and a change on either side has to be made on both.
 */
#pragma once

#include "core/names.h"
#include "host/kits/java.h"

namespace KallixSdk
{
using namespace ClientNames;

/// The commands of the real-time voice kit. They return its codes, 0 for success, and let its exceptions through.
class KallixSdkWrapper
{
    // The result type is int unless the caller names another, as the yes-or-no queries do with
    // bool. It has to agree with what the Java method returns.
    template <class R = int, class... A>
    static R Ask(std::string_view method, const A&... args)
    {
        return JavaClass("com.kerrow.Morrin.chatroom.ChatRoomSDK").CallStatic<R>(method, args...);
    }
    // The 0 says only that no exception came back. Such a command has no other way to report a
    // failure, so callers should not read more into it.
    template <class... A>
    static int Tell(std::string_view method, const A&... args)  // for those without a result
    {
        Ask<void>(method, args...);
        return 0;
    }
    // Used for counts that arrive unsigned, because Java's int is signed.
    static int Signed(uint32_t count);  // throws when it doesn't fit

public:
    static int GetPlatformLogLevel(int logLevel);  // throws outside 0 to 7
    // The level is passed on unchanged, so the caller has to translate a level of the game with
    // GetPlatformLogLevel first.
    static int Init(std::string_view appKey, int platformLogLevel);
    static void Release() { Tell("kallix_release"); }
    // The name is that of the object which is to receive the kit's events. Nothing here checks
    // that such an object exists.
    static void SetCallbackModule(std::string_view objectName) { Tell("kallix_setCallbackModule", objectName); }
    static void SetFrameCallbackModule(std::string_view objectName);  // has the frames sent to `AudioFrameObserver`

    static int JoinChannel(std::string_view token, std::string_view channelName, int64_t uid)
    {
        return Ask("kallix_joinChannel", token, channelName, uid);
    }
    static int LeaveChannel() { return Ask("kallix_leaveChannel"); }
    // Both arguments are plain ints, so swapping them compiles and only the kit could notice.
    static int SetAudioProfile(int profile, int scenario) { return Ask("kallix_setAudioProfile", profile, scenario); }
    static int EnableLocalAudio(bool enabled) { return Ask("kallix_enableLocalAudio", enabled); }
    static int SetRecordDeviceMute(bool mute) { return Ask("kallix_setRecordDeviceMute", mute); }
    static int SetPlayoutDeviceMute(bool mute) { return Ask("kallix_setPlayoutDeviceMute", mute); }
    // The bool queries have no room for an error code. A failure shows only as an exception, and
    // false is an ordinary answer.
    static bool IsRecordDeviceMute() { return Ask<bool>("kallix_isRecordDeviceMute"); }
    static bool IsPlayoutDeviceMute() { return Ask<bool>("kallix_isPlayoutDeviceMute"); }
    static int SetSpeakerphoneOn(bool on) { return Ask("kallix_setSeakerphoneOn", on); }
    static int AdjustRecordingSignalVolume(int volume) { return Ask("kallix_adjustRecordingSignalVolume", volume); }
    // The last argument is fixed at 100, so callers choose only whether it is on.
    static int EnableEarback(bool enabled) { return Ask("kallix_enableEarback", enabled, 100); }
    static int EnableAudioVolumeIndication(bool enabled, int interval)
    {
        return Ask("kallix_enableAudioVolumeIndication", enabled, interval);
    }
    static int SetBoolParameter(std::string_view key, bool value) { return Tell("kallix_setBooleanParameter", key, value); }
    static int SetIntParameter(std::string_view key, int value) { return Tell("kallix_setIntParameter", key, value); }
    static int SetStringParameter(std::string_view key, std::string_view value)
    {
        return Tell("kallix_setStringParameter", key, value);
    }
    static int SetChannelProfile(int channelProfile) { return Ask("kallix_setChannelProfile", channelProfile); }
    static int SetClientRole(int role) { return Ask("kallix_setClientRole", role); }
    static int GetConnectionState() { return Ask("kallix_getConnectionState"); }
    static int AdjustPlaybackSignalVolume(int volume) { return Ask("kallix_adjustPlaybackSignalVolume", volume); }
    static int MuteLocalAudioStream(bool mute) { return Ask("kallix_muteLocalAudioStream", mute); }
    static int SubscribeRemoteAudioStream(int64_t uid, bool subscribe)
    {
        return Ask("kallix_subscribeRemoteAudioStream", uid, subscribe);
    }
    static int SubscribeAllRemoteAudioStreams(bool subscribe) { return Ask("kallix_subscribeAllRemoteAudioStreams", subscribe); }
    static bool IsSpeakerphoneOn() { return Ask<bool>("kallix_isSpeakerphoneOn"); }
    static int SetEarbackVolume(int volume) { return Ask("kallix_setEarbackVolume", volume); }
    // Here the sample rate comes before the channels, while the methods for recording and playback
    // parameters take the channels first. With ints the compiler can't tell them apart.
    static int SetExternalAudioSource(bool enabled, int sampleRate, int channels)
    {
        return Ask("kallix_setExternalAudioSource", enabled, sampleRate, channels);
    }
    static int UploadSdkInfo() { return Tell("kallix_uploadSdkInfo"); }
    static int StartAudioDump() { return Ask("kallix_startAudioDump"); }
    static int StopAudioDump() { return Ask("kallix_stopAudioDump"); }
    static int SetExternalSubStreamAudioSource(bool enabled, int sampleRate, int channels)
    {
        return Ask("kallix_setExternalSubStreamAudioSource", enabled, sampleRate, channels);
    }
    static int EnableLocalSubStreamAudio(bool enabled) { return Ask("kallix_enableLocalSubStreamAudio", enabled); }
    static int SetAudioEffectPreset(int effectType) { return Ask("kallix_setAudioEffectPreset", effectType); }
    static int SetVoiceBeautifierPreset(int effectType) { return Ask("kallix_setVoiceBeautifierPreset", effectType); }
    // Both counts are converted before the kit is called, so one that is too large throws and
    // leaves the kit's settings as they were.
    static int SetRecordingAudioFrameParameters(uint32_t channels, uint32_t sampleRate, int mode)
    {
        return Ask("kallix_setRecordingAudioFrameParameters", Signed(channels), Signed(sampleRate), mode);
    }
    static int ResetRecordingAudioFrameParameters() { return Ask("kallix_resetRecordingAudioFrameParameters"); }
    static int SetPlaybackAudioFrameParameters(uint32_t channels, uint32_t sampleRate, int mode)
    {
        return Ask("kallix_setPlaybackAudioFrameParameters", Signed(channels), Signed(sampleRate), mode);
    }
    static int ResetPlaybackAudioFrameParameters() { return Ask("kallix_resetPlaybackAudioFrameParameters"); }
    static int PushExternalSubStreamAudioFrame(int audioType, uint32_t channels, uint32_t sampleRate, uint32_t bytesPerSample,
                                               uint32_t samplesPerChannel, void* data, std::string_view byteData,
                                               int64_t syncTimestamp);
};

}
