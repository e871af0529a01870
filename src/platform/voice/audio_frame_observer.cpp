/*
 * Hands the voice kit's recorded and playback frames to the one registered mix. Frames come in
 * either as Java objects through the proxy, which are converted and checked first, or under a
 * handler's name through OnFrame, and both ways meet in Mix. Mix and SetMix share one lock, so the
 * mix can't be swapped while it works on a frame.
 */
#include "platform/voice/audio_frame_observer.h"

#include "core/game_log.h"
#include "host/kits/java.h"

#include <mutex>

namespace KallixSdk
{

namespace
{

// Guards currentMix and stays locked while a mix runs. The mutex isn't recursive, so a mix must
// not call SetMix from its own handler.
std::mutex mixLock;
IAudioFrameMix* currentMix = nullptr;

// A Java failure while the address is read becomes null and doesn't end the frame, so a mix can
// get good counts without samples and has to check dataPtr.
void* AddressOf(const JavaObject& frame)
{
    try {
        return reinterpret_cast<void*>(frame.Call<JavaObject>("getData").Get<int64_t>("address"));
    } catch (const JavaException&) {
        return nullptr;
    }
}

AudioFrameInfo AndroidObjectToAudioFrameInfo(const JavaObject& frame)
{
    const auto format = frame.Call<JavaObject>("getFormat");
    return {format.Call<JavaObject>("getType").Call<int>("ordinal"),
            format.Call<int>("getChannels"),
            format.Call<int>("getSampleRate"),
            format.Call<int>("getBytesPerSample"),
            format.Call<int>("getSamplesPerChannel"),
            AddressOf(frame)};
}

constexpr struct Handler {
    std::string_view name;
    void (IAudioFrameMix::*mix)(const AudioFrameInfo&);
} DidRecord{"onAudioFrameDidRecord", &IAudioFrameMix::onAudioFrameDidRecord},
    WillPlayback{"onAudioFrameWillPlayback", &IAudioFrameMix::onAudioFrameWillPlayback};

void Mix(const Handler& handler, const AudioFrameInfo& info, int64_t syncTimeStamp)
{
    try {
        const std::lock_guard guard(mixLock);
        if (currentMix) (currentMix->*handler.mix)(info);
    } catch (const std::exception& error) {
        GameLog::Error(
            "{0} exception, audioType:{1}, channels:{2}, sampleRate:{3}, bytePerSample:{4}, samplePerChannle:{5}, "
            "dataPtr:{6}, syncTimeStamp:{7}, exception:{8}",
            handler.name, info.audioType, info.channels, info.sampleRate, info.bytesPerSample, info.samplesPerChannel,
            reinterpret_cast<uint64_t>(info.dataPtr), syncTimeStamp, error.what());
    }
}

void MixAndroidFrame(const Handler& handler, const JavaObject& frame, const char* method)
{
    const AudioFrameInfo info = AndroidObjectToAudioFrameInfo(frame);
    // One negative count drops the frame, but zeros pass. With 2 channels, a rate of 48000, 2
    // bytes and 480 samples the minimum is 2 and the frame is mixed; with -1 channels it is logged
    // and goes no further.
    if (std::min({info.channels, info.sampleRate, info.bytesPerSample, info.samplesPerChannel}) < 0)
        GameLog::Error("KallixSdkAndroid.{0}调用失败 the frame's format has a negative count", method);
    else
        Mix(handler, info, 0);
}

JavaProxy NewProxy()
{
    using Frame = const JavaObject&;
    JavaProxy proxy("com.kerrow.lumex.kallix.sdk.audio.KALLIXAudioFrameObserver");
    proxy.On("onRecordFrame", [](Frame frame) { MixAndroidFrame(DidRecord, frame, "onRecordFrame"); });
    proxy.On("onPlaybackFrame", [](Frame frame) { MixAndroidFrame(WillPlayback, frame, "onPlaybackFrame"); });
    // These frames are accepted and left as they are. The same name stands here twice because its
    // two forms differ in their last argument.
    proxy.On("onPlaybackAudioFrameBeforeMixingWithUserID", [](int64_t, Frame) {});
    proxy.On("onPlaybackAudioFrameBeforeMixingWithUserID", [](int64_t, Frame, int64_t) {});
    proxy.On("onMixedAudioFrame", [](Frame) {});
    proxy.On("onRecordSubStreamAudioFrame", [](Frame) {});
    proxy.On("onPlaybackSubStreamAudioFrameBeforeMixingWithUserID", [](int64_t, Frame, int64_t) {});
    return proxy;
}

}

const JavaObject& AudioFrameObserver::Proxy()
{
    static const auto& proxy = *new JavaProxy(NewProxy());  // the kit may call it while the process ends
    return proxy;
}

void AudioFrameObserver::OnFrame(std::string_view handler, const AudioFrameInfo& frame, int64_t syncTimeStamp)
{
    // A name that matches neither handler exactly drops the frame without a log line.
    for (const Handler& known : {DidRecord, WillPlayback}) {
        if (known.name == handler) Mix(known, frame, syncTimeStamp);
    }
}

void AudioFrameObserver::SetMix(IAudioFrameMix* mix)
{
    const std::lock_guard guard(mixLock);
    currentMix = mix;
}

}
