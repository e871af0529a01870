/*
 * Gives the voice kit's static wrapper an object with a life cycle that the scripts can hold. The
 * operations written out here pass their arguments straight to the wrapper, and the code that
 * comes back goes through Checked on its way to the caller. Questions about state return the
 * wrapper's answer untouched. Besides callBack the object keeps just two flags, so the room, the
 * devices and the volumes have no copy here that could differ from the kit's.
 */
#pragma once

#include "app/base_manager.h"
#include "platform/voice/kallix_sdk_wrapper.h"

#include <atomic>
#include <optional>

namespace KallixSdk
{
class KallixSdkCallbackMessage;
}

namespace Draxen::Manager
{

/// Joins real-time voice rooms. Operations return the kit's code, and log it unless it is 0; the kit's events reach the scripts
/// through `callBack`.
class KallixSdkManager : public DZ::Core::BaseMonoManager
{
    using Sdk = KallixSdk::KallixSdkWrapper;

public:
    Ref<KallixSdk::KallixSdkCallbackMessage> callBack;  // on this object

    void InitSDK(std::optional<std::string> appKey, int logLevel);  // without a key, the build's own
    void OnInit(int result);
    void Release();
    // Release is also open to callers, so it can run by hand and then once more from here; it has
    // to bear a second call.
    void Destroy() override { Release(); }

    void InitFrameCallbackModule();                                    // the singers' mix gets the kit's frames from now on
    bool enableFrameCallback() const { return enableFrameCallback_; }  // for frames that are sent to an object by name
    // Sets the flag and nothing else: the kit isn't told, so whoever handles frames has to ask
    // enableFrameCallback().
    void SetEnableFrameCallback(bool enable) { enableFrameCallback_ = enable; }

    // ---- the room
    int JoinChannel(std::string_view token, std::string_view channelName, int64_t uid)
    {
        return Checked(Sdk::JoinChannel(token, channelName, uid));
    }
    int LeaveChannel() { return Checked(Sdk::LeaveChannel()); }
    // Bypasses Checked because this is a state and not a result: a state other than 0 would be
    // logged as a failure.
    int GetConnectionState() const { return Sdk::GetConnectionState(); }
    int SetChannelProfile(int channelProfile) { return Checked(Sdk::SetChannelProfile(channelProfile)); }
    int SetClientRole(int role) { return Checked(Sdk::SetClientRole(role)); }
    int SubscribeRemoteAudioStream(int64_t uid, bool on) { return Checked(Sdk::SubscribeRemoteAudioStream(uid, on)); }
    int SubscribeAllRemoteAudioStreams(bool on) { return Checked(Sdk::SubscribeAllRemoteAudioStreams(on)); }
    int EnableAudioVolumeIndication(bool on, int interval) { return Checked(Sdk::EnableAudioVolumeIndication(on, interval)); }

    // ---- microphone and speaker
    int EnableLocalAudio(bool enabled) { return Checked(Sdk::EnableLocalAudio(enabled)); }
    int MuteLocalAudioStream(bool mute) { return Checked(Sdk::MuteLocalAudioStream(mute)); }
    int SetRecordDeviceMute(bool mute) { return Checked(Sdk::SetRecordDeviceMute(mute)); }
    int SetPlayoutDeviceMute(bool mute) { return Checked(Sdk::SetPlayoutDeviceMute(mute)); }
    int SetSpeakerphoneOn(bool on) { return Checked(Sdk::SetSpeakerphoneOn(on)); }
    bool IsRecordDeviceMute() const { return Sdk::IsRecordDeviceMute(); }
    bool IsPlayoutDeviceMute() const { return Sdk::IsPlayoutDeviceMute(); }
    bool IsSpeakerphoneOn() const { return Sdk::IsSpeakerphoneOn(); }
    int AdjustRecordingSignalVolume(int volume);  // these two 0 to 400
    int AdjustPlaybackSignalVolume(int volume);
    int EnableEarback(bool enabled) { return Checked(Sdk::EnableEarback(enabled)); }
    int SetEarbackVolume(int volume);  // 0 to 100

    // ---- the sound
    int SetAudioProfile(int profile, int scenario) { return Checked(Sdk::SetAudioProfile(profile, scenario)); }
    int SetAudioEffectPreset(int effectType) { return Checked(Sdk::SetAudioEffectPreset(effectType)); }
    int SetVoiceBeautifierPreset(int effectType) { return Checked(Sdk::SetVoiceBeautifierPreset(effectType)); }
    int ResetRecordingAudioFrameParameters() { return Checked(Sdk::ResetRecordingAudioFrameParameters()); }
    int ResetPlaybackAudioFrameParameters() { return Checked(Sdk::ResetPlaybackAudioFrameParameters()); }

    // ---- sound that the game supplies
    int SetExternalAudioSource(bool on, int rate, int channels)
    {
        return Checked(Sdk::SetExternalAudioSource(on, rate, channels));
    }
    int SetExternalSubStreamAudioSource(bool enabled, int sampleRate, int channels);
    // The second number is the channel count here but the rate in the overload above: (true, 2)
    // means two channels, (true, 48000, 2) gives both.
    int SetExternalSubStreamAudioSource(bool enabled, int channels);  // at the rate of the performances' capture
    int EnableLocalSubStreamAudio(bool enabled) { return Checked(Sdk::EnableLocalSubStreamAudio(enabled)); }
    // Channels come before the rate here, the reverse of SetExternalSubStreamAudioSource. Both are
    // plain integers, so swapped arguments still compile.
    int PushExternalSubStreamAudioFrame(uint32_t channels, uint32_t sampleRate, uint32_t bytesPerSample,
                                        uint32_t samplesPerChannel, void* data, std::string_view byteData, int64_t syncTimestamp);

    // ---- settings by key, and diagnosis
    int SetBoolParameter(std::string_view key, bool value) { return Checked(Sdk::SetBoolParameter(key, value)); }
    int SetIntParameter(std::string_view key, int value) { return Checked(Sdk::SetIntParameter(key, value)); }
    int SetStringParameter(std::string_view key, std::string_view value) { return Checked(Sdk::SetStringParameter(key, value)); }
    int UploadSdkInfo() { return Checked(Sdk::UploadSdkInfo()); }
    int StartAudioDump() { return Checked(Sdk::StartAudioDump()); }
    int StopAudioDump() { return Checked(Sdk::StopAudioDump()); }

    static void Describe(TypeBuilder<KallixSdkManager>& t);

private:
    // The default argument is evaluated at the call, so it holds the calling function's name: a
    // failure in JoinChannel is logged as "JoinChannel". Call it directly from the operation, as a
    // helper in between would put its own name in the log.
    static int Checked(int code, const char* operation = __builtin_FUNCTION());
    void SetCallbackModule();

    // Not atomic, so one thread must not write it while another reads it.
    bool isInited = false;
    // Atomic, so it can be switched on one thread while frames are handled on another. It orders
    // no other data.
    std::atomic<bool> enableFrameCallback_ = false;
};

}
