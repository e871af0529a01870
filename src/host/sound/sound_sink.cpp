/*
 * Writes the mix to a WAV file through libsndfile. `Begin` opens the file, the `Write` overloads
 * append to it and do nothing before that, and destroying the sink closes it.
 */
#include "host/sound/sound_sink.h"

#include <sndfile.h>
#include <stdexcept>

namespace host
{

struct WavSink::File {
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sound;
};

WavSink::WavSink(std::string path) : path(std::move(path)) {}
// Defined here, where `File` is complete, as `unique_ptr` needs that to delete it.
WavSink::~WavSink() = default;

void WavSink::Begin(int rate, int channels)
{
    SF_INFO info{};
    info.samplerate = rate;
    info.channels = channels;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    file.reset(new File{{sf_open(path.c_str(), SFM_WRITE, &info), sf_close}});
    if (!file->sound) throw std::runtime_error("can't write \"" + path + "\": " + sf_strerror(nullptr));
    // Without this, libsndfile lets floats beyond 1.0 wrap round to the opposite sign.
    sf_command(file->sound.get(), SFC_SET_CLIPPING, nullptr, SF_TRUE);
}

void WavSink::Write(const float* samples, int frames)
{
    if (file) sf_writef_float(file->sound.get(), samples, frames);
}

void WavSink::Write(const int16_t* samples, int frames)
{
    if (file) sf_writef_short(file->sound.get(), samples, frames);
}

void WavSink::Write(std::string_view bytes)
{
    if (file) sf_write_raw(file->sound.get(), bytes.data(), static_cast<sf_count_t>(bytes.size()));
}

}
