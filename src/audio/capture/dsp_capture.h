#pragma once

#include "audio/capture/audio_stream_buffer.h"
#include "core/names.h"
#include "host/sound/sound_handles.h"

#include <memory>

namespace Draxen::Audio
{

/// Captures the first channel of a bus as 16-bit samples at the mixer's rate. The mixer's thread writes them into a ring of
/// three seconds, and the main thread reads them.
class DspCapture
{
public:
    static constexpr int CHANNEL_CNT = 1, SAMPLE_SIZE = sizeof(int16_t);

    std::atomic<bool> muteDspOutput = false;  // the bus is silent, and the capture goes on

    static int getSampleRate();
    static int GetBufferSize(float extraTimeWindow);  // bytes for that many seconds, and one more

    void StartCaptureStream();
    void StopCaptureStream();
    bool isCaptureStreaming() const { return isStreaming; }

    AudioStreamBuffer* outputBuffer() const { return buffer.get(); }  // null before the first start
    int PullDspOutputData(std::string& bytes) { return buffer ? buffer->ReadAll(bytes) : 0; }
    bool ClearOutputBuffer();  // these two are refused during a capture
    bool ReleaseOutputBuffer();
    void ReleaseDsp();

protected:
    /// What a capture logs. The patterns have the result as {0} and the bus as {1}.
    struct Failures {
        std::string_view bus, group, noGroup, create, remove, clear, release;
    };

    DspCapture(DspDescription description, const Failures& failures) : description(description), failures(failures) {}
    ~DspCapture() = default;

    /// The body of the description's `read`. `ratio` scales only what is captured; each sample is kept `copies` times.
    SoundResult Capture(const float* in, float* out, int frames, int inChannels, int outChannels, float ratio, int copies);

    std::string busPath;  // empty for the master

private:
    bool Check(SoundResult result, std::string_view failure) const;
    bool FindGroup();
    bool Attach();
    void Detach();

    const DspDescription description;
    const Failures failures;
    Dsp dsp;
    ChannelGroup group;  // that it is attached to
    std::unique_ptr<AudioStreamBuffer> buffer;
    bool isStreaming = false;
};

}
