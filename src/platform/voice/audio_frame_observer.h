#pragma once

#include "core/names.h"

namespace KallixSdk
{
using namespace ClientNames;

struct AudioFrameInfo {
    int audioType, channels, sampleRate, bytesPerSample, samplesPerChannel;
    void* dataPtr;  // the kit's own samples; null when their address can't be read
};

/// Mixes into the frames in place. It is called on the kit's thread, where `AppFacade`, `Ref` and `Held` are out of bounds.
class IAudioFrameMix
{
public:
    virtual void onAudioFrameDidRecord(const AudioFrameInfo& frame) = 0;
    virtual void onAudioFrameWillPlayback(const AudioFrameInfo& frame) = 0;

protected:
    ~IAudioFrameMix() = default;
};

/// Hears each frame that the voice kit is about to send or to play.
class AudioFrameObserver
{
public:
    static const JavaObject& Proxy();

    /// The same for a kit that sends its frames by name: "onAudioFrameDidRecord" or "onAudioFrameWillPlayback".
    static void OnFrame(std::string_view handler, const AudioFrameInfo& frame, int64_t syncTimeStamp);

    /// Null withdraws it. It waits for a frame that is being mixed, so the old mix may be destroyed afterwards.
    static void SetMix(IAudioFrameMix* mix);
};

}
