/*
 * Adds the captured performance to the voice kit's audio frames. Feed writes the same samples to
 * the buffers of both lanes, and each frame callback reads from its own lane and mixes the block
 * into the frame in place. Start creates the buffers, so samples fed before it are dropped. Mix
 * and CatchUp expect their caller to hold the lock.
 */
#include "audio/music/singing/singer_frame_mix.h"

#include "audio/capture/audio_stream_utils.h"
#include "audio/capture/dsp_capture.h"
#include "core/game_log.h"
#include "host/scene/time.h"

namespace Draxen::Musician
{

using Audio::DspCapture;

void SingerFrameMix::SetEnabled(Way way, bool enable)
{
    const std::lock_guard guard(lock);
    lanes[way].isEnabled = enable;
}

void SingerFrameMix::SetRatios(Way way, float srcRatio, float destRatio)
{
    const std::lock_guard guard(lock);
    lanes[way].srcRatio = srcRatio;
    lanes[way].destRatio = destRatio;
}

void SingerFrameMix::Start(int64_t delay)
{
    const std::lock_guard guard(lock);
    captureRate = DspCapture::getSampleRate();
    for (Lane& lane : lanes) {
        // The record lane gets 2 seconds more because nothing is read from it until recordFrom,
        // while Feed already writes to it. New buffers also drop what an earlier run left.
        lane.buffer = std::make_unique<Audio::AudioStreamBuffer>(DspCapture::GetBufferSize(lane.extraSeconds));
        lane.backlog = {};
    }
    isOn_ = true;
    recordFrom = Clock::Now() + delay;
    recordUntil = INT64_MAX;
}

void SingerFrameMix::Stop(int64_t delay)
{
    const std::lock_guard guard(lock);
    // Only the first stop after a start sets the end; a repeated one would otherwise move it
    // further out.
    if (std::exchange(isOn_, false)) recordUntil = Clock::Now() + delay;
}

void SingerFrameMix::Feed(std::string_view samples)
{
    const std::lock_guard guard(lock);
    for (Lane& lane : lanes) {
        if (lane.buffer) lane.buffer->WriteByteArr(samples);
    }
}

void SingerFrameMix::ReleaseBuffers()
{
    const std::lock_guard guard(lock);
    for (Lane& lane : lanes) lane.buffer = nullptr;
}

void SingerFrameMix::onAudioFrameDidRecord(const KallixSdk::AudioFrameInfo& frame)
{
    const int64_t now = Clock::Now();
    const std::lock_guard guard(lock);
    if (now >= recordFrom && now < recordUntil) Mix(lanes[Record], frame);
}

void SingerFrameMix::onAudioFrameWillPlayback(const KallixSdk::AudioFrameInfo& frame)
{
    const std::lock_guard guard(lock);
    if (isOn_) Mix(lanes[Playback], frame);
}

/// Once a second it drops what has been left over all that time, beyond what was left in the first second.
void SingerFrameMix::CatchUp(Lane& lane, int samples) const
{
    Backlog& backlog = lane.backlog;
    // This is what will remain after the read that Mix does next.
    backlog.least = std::min(backlog.least, lane.buffer->GetContentLen() - samples * DspCapture::SAMPLE_SIZE);
    backlog.sinceCheck += samples;
    if (backlog.sinceCheck < captureRate) return;
    // The margin is a twentieth of a second, 2400 samples at a rate of 48000. Smaller growth is
    // left alone.
    const int margin = captureRate / 20 * DspCapture::SAMPLE_SIZE;
    if (backlog.usual < 0)
        backlog.usual = backlog.least;
    else if (backlog.least > backlog.usual + margin)
        lane.buffer->ReadByteArr(lane.block, backlog.least - backlog.usual);
    backlog = {.usual = backlog.usual};
}

/// Changes nothing while too little of the performance is buffered. A disabled lane reads and drops the performance, which would
/// otherwise lag behind later.
void SingerFrameMix::Mix(Lane& lane, const KallixSdk::AudioFrameInfo& frame) const
{
    if (!lane.buffer || frame.samplesPerChannel <= 0 || frame.sampleRate <= 0 || frame.bytesPerSample != DspCapture::SAMPLE_SIZE)
        return;
    // Rounds up to whole samples of the capture: 512 samples at 48000 last as long as 470.4 at
    // 44100, so 471 are taken.
    const int64_t needed = (int64_t{captureRate} * frame.samplesPerChannel + frame.sampleRate - 1) / frame.sampleRate;
    if (lane.buffer->GetContentLen() < needed * DspCapture::SAMPLE_SIZE) return;

    const int samples = static_cast<int>(needed);
    CatchUp(lane, samples);
    lane.buffer->ReadByteArr(lane.block, samples * DspCapture::SAMPLE_SIZE);
    if (!lane.isEnabled) return;
    // The block has been read by now, so even a frame without data moves the performance on.
    if (!frame.dataPtr) return GameLog::DevError(lane.noDataMessage, false, true);
    Audio::AudioStreamUtils::MixAudioStreamByteArr(lane.block.data(), samples, captureRate, DspCapture::CHANNEL_CNT,
                                                   frame.dataPtr, frame.samplesPerChannel, frame.sampleRate, frame.channels,
                                                   lane.srcRatio, lane.destRatio);
}

}
