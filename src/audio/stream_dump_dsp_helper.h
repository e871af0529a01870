#pragma once

#include "audio/audio_stream_buffer.h"
#include "core/names.h"
#include "host/sound/sound_handles.h"

#include <memory>

namespace Draxen::Audio
{

/// Captures the first channel of the game's mixed sound, or of one bus, as 16-bit samples.
class StreamDumpDspHelper
{
public:
    static StreamDumpDspHelper& Inst();

    // The mixer's thread reads these.
    static inline std::atomic<bool> forceDoubleSampleRateOutput = false;  // each sample is captured twice
    std::atomic<bool> muteDspOutput = false;                              // the capture goes on
    std::atomic<float> dumpStreamVolRatio = 1;                            // of the capture only

    static int getSampleRate();
    static int GetBufferSize(float extraTimeWindow);  // bytes for that many seconds, and one more

    void SetBus(std::string_view path) { busPath = path; }  // from the next start on; empty for the master
    void StartCaptureStream();
    void StopCaptureStream();
    bool isCaptureStreaming() const { return isStreaming; }

    AudioStreamBuffer* outputBuffer() const { return buffer.get(); }  // null before the first start
    int PullDspOutputData(std::string& bytes) { return buffer ? buffer->ReadAll(bytes) : 0; }
    bool ClearOutputBuffer();  // these two are refused during a capture
    bool ReleaseOutputBuffer();
    void ReleaseDsp();

private:
    static SoundResult Capture(const float* in, float* out, int frames, int inChannels, int outChannels);
    bool FindGroup();
    bool Attach();
    void Detach();

    Dsp dsp;
    ChannelGroup group;  // that it is attached to
    std::unique_ptr<AudioStreamBuffer> buffer;
    std::string busPath;
    bool isStreaming = false;
};

}
