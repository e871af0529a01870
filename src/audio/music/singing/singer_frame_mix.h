#pragma once

#include "audio/capture/audio_stream_buffer.h"
#include "platform/voice/audio_frame_observer.h"

#include <memory>
#include <mutex>

namespace Draxen::Musician
{

/// Mixes the captured performance into the voice kit's frames: into those that are sent, after a delay, and into those that
/// are played. The main thread feeds it and the kit's thread mixes; one lock keeps the buffers whole for both.
class SingerFrameMix final : public KallixSdk::IAudioFrameMix
{
public:
    enum Way { Record, Playback };

    void SetEnabled(Way way, bool enable);
    void SetRatios(Way way, float srcRatio, float destRatio);  // of the performance and of the frame

    // The delays are those of the frames that are sent, in ticks. These go on for that long after the stop.
    void Start(int64_t delay);
    void Stop(int64_t delay);
    bool isOn() const { return isOn_; }
    void Feed(std::string_view samples);
    void ReleaseBuffers();

    void onAudioFrameDidRecord(const KallixSdk::AudioFrameInfo& frame) override;
    void onAudioFrameWillPlayback(const KallixSdk::AudioFrameInfo& frame) override;

private:
    /// Bytes left after a read. A freeze of the game leaves more, and the sound lags by that much.
    struct Backlog {
        int usual = -1, least = INT32_MAX;  // at the start; of the last second
        int64_t sinceCheck = 0;             // samples
    };
    struct Lane {
        float extraSeconds;  // that its buffer holds
        std::string_view noDataMessage;
        bool isEnabled = true;
        float srcRatio = 1, destRatio = 1;
        std::unique_ptr<Audio::AudioStreamBuffer> buffer;
        std::string block;  // what one frame takes
        Backlog backlog;
    };

    void Mix(Lane& lane, const KallixSdk::AudioFrameInfo& frame) const;
    void CatchUp(Lane& lane, int samples) const;

    std::mutex lock;
    Lane lanes[2] = {
        {2, "singerMgr onAudioFrameDidRecord error dataPtr, byteArrForRecordPtr is null:{0}, data is null:{1}"},
        {0, "singerMgr onAudioFrameWillPlayback error dataPtr, byteArrForPlaybackPtr is null:{0}, data is null:{1}"}};
    bool isOn_ = false;
    int captureRate = 0;
    int64_t recordFrom = 0, recordUntil = 0;  // ticks of `Clock`
};

}
