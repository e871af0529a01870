/*
 * Wraps the voice SDK: it keeps track of whether the SDK is initialised, limits volumes to the
 * allowed range and logs failed calls. InitSDK names the callback object before it starts the SDK,
 * and OnInit can withdraw the success later, after which InitSDK may be tried again. The other
 * calls shown here go to the SDK without looking at isInited, so the caller must initialise first.
 */
#include "audio/voice/kallix_sdk_manager.h"

#include "app/build_settings.h"
#include "audio/capture/dsp_capture.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "platform/voice/kallix_sdk_callback_message.h"
#include "platform/voice/kallix_sdk_define.h"

namespace Draxen::Manager
{

using namespace KallixSdk::KallixSdkDefine;

constexpr BuildSetting DefaultAppKey{"KALLIX_APP_KEY"};

// Hands the code back unchanged, so a caller can log and return it in one expression. Zero is
// success.
int KallixSdkManager::Checked(int code, const char* operation)
{
    if (code != 0) GameLog::DevError("KallixSdkManager.{0}调用失败 {1}", operation, code);
    return code;
}

void KallixSdkManager::InitSDK(std::optional<std::string> appKey, int logLevel)
{
    GameLog::Debug("Init Kallix SDK {0} {1}", logLevel, isInited);
    // A second call changes nothing, even with another key or log level; Release has to come
    // first.
    if (isInited) return;
    SetCallbackModule();
    // Only a missing key selects the default one. An empty string counts as given and is passed
    // on.
    const std::string_view key = appKey ? std::string_view(*appKey) : std::string_view(DefaultAppKey);
    isInited = Checked(Sdk::Init(key, Sdk::GetPlatformLogLevel(logLevel))) == 0;
}

void KallixSdkManager::SetCallbackModule()
{
    // A component that is there already is reused, so repeated attempts at InitSDK do not pile up
    // receivers.
    callBack = gameObject().GetComponent<KallixSdk::KallixSdkCallbackMessage>();
    if (!callBack) callBack = gameObject().AddComponent<KallixSdk::KallixSdkCallbackMessage>();
    Sdk::SetCallbackModule(name());
}

void KallixSdkManager::OnInit(int result)
{
    // Success needs no action, as InitSDK has set the flag already. After a failure Release does
    // nothing, because the flag is down.
    if (result != 0) isInited = false;
}

void KallixSdkManager::Release()
{
    // The flag is cleared in the same step as it is read, so a second Release does not reach the
    // SDK.
    if (std::exchange(isInited, false)) Sdk::Release();
}

// InitSDK does not do this, so whoever wants frame callbacks must call it separately.
void KallixSdkManager::InitFrameCallbackModule()
{
    Sdk::SetFrameCallbackModule(name());
}

int KallixSdkManager::AdjustRecordingSignalVolume(int volume)
{
    // A volume outside the limits is moved to the nearest one, and the returned code does not tell
    // the caller.
    return Checked(Sdk::AdjustRecordingSignalVolume(std::clamp<int>(volume, KALLIX_SIGNAL_VOLUME_MIN, KALLIX_SIGNAL_VOLUME_MAX)));
}

int KallixSdkManager::AdjustPlaybackSignalVolume(int volume)
{
    return Checked(Sdk::AdjustPlaybackSignalVolume(std::clamp<int>(volume, KALLIX_SIGNAL_VOLUME_MIN, KALLIX_SIGNAL_VOLUME_MAX)));
}

int KallixSdkManager::SetEarbackVolume(int volume)
{
    return Checked(Sdk::SetEarbackVolume(std::clamp<int>(volume, KALLIX_AUDIO_VOLUME_MIN, KALLIX_AUDIO_VOLUME_MAX)));
}

int KallixSdkManager::SetExternalSubStreamAudioSource(bool enabled, int sampleRate, int channels)
{
    return Checked(Sdk::SetExternalSubStreamAudioSource(enabled, sampleRate, channels));
}

int KallixSdkManager::SetExternalSubStreamAudioSource(bool enabled, int channels)
{
    // Takes the rate of the capture as it is now, so the announced rate fits the captured samples.
    // A later change of rate needs another call.
    return SetExternalSubStreamAudioSource(enabled, Audio::DspCapture::getSampleRate(), channels);
}

// The format is fixed to 16-bit PCM, so a sample has 2 bytes. The caller must keep the sizes
// consistent: 480 samples per channel in one channel make 960 bytes.
int KallixSdkManager::PushExternalSubStreamAudioFrame(uint32_t channels, uint32_t sampleRate, uint32_t bytesPerSample,
                                                      uint32_t samplesPerChannel, void* data, std::string_view byteData,
                                                      int64_t syncTimestamp)
{
    return Checked(Sdk::PushExternalSubStreamAudioFrame(KALLIX_AUDIO_STREAM_TYPE_PCM16, channels, sampleRate, bytesPerSample,
                                                        samplesPerChannel, data, byteData, syncTimestamp));
}

void KallixSdkManager::Describe(TypeBuilder<KallixSdkManager>& t)
{
    t.Name("Draxen.Manager.KallixSdkManager").Base<DZ::Core::BaseMonoManager>();
    // Called without arguments, it gets no key, which selects DefaultAppKey, and the debug log
    // level.
    t.Method("InitSDK", &KallixSdkManager::InitSDK, {Value(), Value::Of<int>(KALLIX_LOG_LEVEL_DEBUG)});
    t.Method("SetExternalSubStreamAudioSource", Overload<int(bool, int)>(&KallixSdkManager::SetExternalSubStreamAudioSource));
    t.Method("InitFrameCallbackModule", &KallixSdkManager::InitFrameCallbackModule);
    t.Method("JoinChannel", &KallixSdkManager::JoinChannel);
    t.Method("LeaveChannel", &KallixSdkManager::LeaveChannel);
    t.Method("SetAudioProfile", &KallixSdkManager::SetAudioProfile);
    t.Method("AdjustRecordingSignalVolume", &KallixSdkManager::AdjustRecordingSignalVolume);
    t.Method("EnableEarback", &KallixSdkManager::EnableEarback);
    t.Method("EnableAudioVolumeIndication", &KallixSdkManager::EnableAudioVolumeIndication);
    t.Method("SetClientRole", &KallixSdkManager::SetClientRole);
    t.Method("AdjustPlaybackSignalVolume", &KallixSdkManager::AdjustPlaybackSignalVolume);
    t.Method("MuteLocalAudioStream", &KallixSdkManager::MuteLocalAudioStream);
    t.Method("SetAudioEffectPreset", &KallixSdkManager::SetAudioEffectPreset);
    t.Method("SetVoiceBeautifierPreset", &KallixSdkManager::SetVoiceBeautifierPreset);
    t.Method("EnableLocalSubStreamAudio", &KallixSdkManager::EnableLocalSubStreamAudio);
    t.Method("ResetRecordingAudioFrameParameters", &KallixSdkManager::ResetRecordingAudioFrameParameters);
    t.Method("ResetPlaybackAudioFrameParameters", &KallixSdkManager::ResetPlaybackAudioFrameParameters);
    t.Method("SetEnableFrameCallback", &KallixSdkManager::SetEnableFrameCallback);
}

static const Registered<KallixSdkManager> registered;

}
