/*
 * Holds the voice kit commands that need more than a plain forward: range checks before numbers
 * reach Java, the activity for the start, and the hookup of the frame observer. Numbers that don't
 * fit end in an exception before the kit is called.
 */
#include "platform/voice/kallix_sdk_wrapper.h"

#include "core/game_log.h"
#include "platform/kit/rer_e3d.h"
#include "platform/voice/audio_frame_observer.h"
#include "platform/voice/kallix_sdk_define.h"

namespace KallixSdk
{

// A plain cast would turn 3000000000 into -1294967296, which the kit would take for a real count.
// 2147483647 is the largest that passes.
int KallixSdkWrapper::Signed(uint32_t count)
{
    if (!std::in_range<int>(count)) throw std::overflow_error(Format("{0} is too large for the voice kit", count));
    return static_cast<int>(count);
}

int KallixSdkWrapper::GetPlatformLogLevel(int logLevel)
{
    const auto& levels = KallixSdkDefine::KALLIX_LOG_LEVEL_LIST_ANDROID;
    if (logLevel < 0 || logLevel >= std::ssize(levels)) throw std::out_of_range(Format("{0} is no log level", logLevel));
    return levels[logLevel];
}

int KallixSdkWrapper::Init(std::string_view appKey, int platformLogLevel)
{
    return Ask("kallix_init", KrHubSdk::CurrentActivity(), appKey, platformLogLevel);
}

void KallixSdkWrapper::SetFrameCallbackModule(std::string_view)
{
    // The object name is ignored, since the frames go to the proxy. A code other than 0 is only
    // logged, so the caller doesn't learn of it.
    if (const int code = Ask("kallix_setAudioFrameObserver", AudioFrameObserver::Proxy()))
        GameLog::DevError("KallixSdkManager.SetFrameCallbackModule on android调用失败 {0}", code);
}

int KallixSdkWrapper::PushExternalSubStreamAudioFrame(int, uint32_t channels, uint32_t sampleRate, uint32_t,
                                                      uint32_t samplesPerChannel, void*, std::string_view byteData,
                                                      int64_t syncTimestamp)
{
    // The kit wants the sample rate before the channels, the reverse of this method's own
    // parameters. Only byteData carries the samples; the type, the bytes per sample and the
    // pointer are not passed on.
    return Ask("kallix_pushExternalSubStreamAudioFrame", byteData, Signed(sampleRate), Signed(channels),
               Signed(samplesPerChannel), syncTimestamp);
}

}
