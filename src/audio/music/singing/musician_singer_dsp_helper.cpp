/*
 * Supplies the single capture of the music bus by handing the base class a DSP name, a read
 * callback and the messages for its failures. The callback is static, so it finds the instance
 * through Inst() and passes the mixer's block on to Capture together with the volume ratio.
 */
#include "audio/music/singing/musician_singer_dsp_helper.h"

namespace Draxen::Musician
{

MusicianSingerDspHelper& MusicianSingerDspHelper::Inst()
{
    static auto& instance = *new MusicianSingerDspHelper;  // the mixer may still run while the process ends
    return instance;
}

MusicianSingerDspHelper::MusicianSingerDspHelper()
    : DspCapture({"zqMusicianDsp", &Read}, {.bus = "get musician bus fail, result {0}",
                                            .group = "get musician channel group fail, result {0}",
                                            .noGroup = "get musician channel group fail, result",
                                            .create = "create musician dsp fail, result {0}",
                                            .remove = "remove dsp fail, result {0}",
                                            .clear = "try clear output buffer before stop capture musician output",
                                            .release = "try release output buffer before stop capture musician output"})
{
    busPath = "bus:/PlayMusic";
}

SoundResult MusicianSingerDspHelper::Read(const float* in, float* out, int frames, int inChannels, int outChannels)
{
    MusicianSingerDspHelper& self = Inst();
    // The ratio is read anew for each block, so a change takes effect with the next one.
    return self.Capture(in, out, frames, inChannels, outChannels, self.pushStreamVolRatio, 1);
}

}
