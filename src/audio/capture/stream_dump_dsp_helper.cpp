/*
 * Supplies the general capture with its unit's name, its log patterns and the read callback. The
 * callback is a static function without an object of its own, so it finds the single instance
 * through Inst() and passes the frames on with the current settings.
 */
#include "audio/capture/stream_dump_dsp_helper.h"

namespace Draxen::Audio
{

StreamDumpDspHelper& StreamDumpDspHelper::Inst()
{
    static auto& instance = *new StreamDumpDspHelper;  // the mixer may still run while the process ends
    return instance;
}

StreamDumpDspHelper::StreamDumpDspHelper()
    : DspCapture({"streamDumpDsp", &Read}, {.bus = "get {1} bus fail, result {0}",
                                            .group = "get {1} channel group fail, result {0}",
                                            .noGroup = "get channel group fail",
                                            .create = "create dump dsp fail, result {0}",
                                            .remove = "remove dsp from {1} fail, result {0}",
                                            .clear = "the buffer of the sound capture is in use",
                                            .release = "the buffer of the sound capture is in use"})
{}

SoundResult StreamDumpDspHelper::Read(const float* in, float* out, int frames, int inChannels, int outChannels)
{
    StreamDumpDspHelper& self = Inst();
    // Both settings are read anew for each block, so a change takes effect during a capture. Two
    // copies turn samples a, b into a, a, b, b, which makes 48000 a second from a mixer at 24000.
    return self.Capture(in, out, frames, inChannels, outChannels, self.dumpStreamVolRatio, forceDoubleSampleRateOutput ? 2 : 1);
}

}
