#include "host/sound/sound_data.h"

#include "host/maths/mathx.h"

#include <sndfile.h>
#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

namespace host
{

namespace
{

/// A file in memory, as the decoder reads it.
struct Reader {
    std::string_view file;
    sf_count_t position = 0;

    static Reader& Of(void* data) { return *static_cast<Reader*>(data); }
    static sf_count_t Length(void* data) { return static_cast<sf_count_t>(Of(data).file.size()); }
    static sf_count_t Seek(sf_count_t offset, int from, void* data)
    {
        Reader& reader = Of(data);
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? reader.position : Length(data);
        return reader.position = std::clamp<sf_count_t>(start + offset, 0, Length(data));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* data)
    {
        Reader& reader = Of(data);
        count = std::min(count, Length(data) - reader.position);
        std::memcpy(to, reader.file.data() + reader.position, count);
        reader.position += count;
        return count;
    }
    static sf_count_t Write(const void*, sf_count_t, void*) { return 0; }
    static sf_count_t Tell(void* data) { return Of(data).position; }
};

/// Files are read as floats: the decoder's own conversion of floating-point files doesn't scale them.
int16_t ToSample(float level)
{
    return static_cast<int16_t>(std::clamp(Mathx::RoundToInt(level * 32768), -32768, 32767));
}

}

SoundData::SoundData(double rate, int channels, std::vector<int16_t> all)
    : rate(rate), channels(channels), frames(static_cast<int64_t>(all.size()) / channels), samples(std::move(all))
{
    samples.reserve(samples.size() + channels);
    for (int c = 0; c < channels; ++c) samples.push_back(samples[c]);
    const int64_t now = bytes += static_cast<int64_t>(samples.size() * sizeof(int16_t));
    for (int64_t peak = peakBytes; peak < now && !peakBytes.compare_exchange_weak(peak, now);) {}
}

SoundData::~SoundData()
{
    bytes -= static_cast<int64_t>(samples.size() * sizeof(int16_t));
}

std::shared_ptr<const SoundData> SoundData::Decode(std::string_view file)
{
    Reader reader{file};
    SF_VIRTUAL_IO io{Reader::Length, Reader::Seek, Reader::Read, Reader::Write, Reader::Tell};
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sound(sf_open_virtual(&io, SFM_READ, &info, &reader), sf_close);
    if (!sound || info.channels < 1 || info.samplerate < 1) return nullptr;

    // The length in the header may be missing or wrong, so it is read until the end.
    constexpr int Step = 16384;
    const int kept = std::min(info.channels, 2);
    std::vector<int16_t> samples;
    std::vector<float> block(static_cast<size_t>(Step) * info.channels);
    for (sf_count_t count; (count = sf_readf_float(sound.get(), block.data(), Step)) > 0;) {
        for (sf_count_t i = 0; i < count; ++i) {
            for (int c = 0; c < kept; ++c) samples.push_back(ToSample(block[i * info.channels + c]));
        }
    }
    if (samples.empty()) return nullptr;
    samples.shrink_to_fit();
    return std::shared_ptr<const SoundData>(new SoundData(info.samplerate, kept, std::move(samples)));
}

const std::shared_ptr<const SoundData>& SoundData::Sine()
{
    static const std::shared_ptr<const SoundData> sine = [] {
        constexpr int Length = 2048;
        std::vector<int16_t> samples(Length);
        for (int i = 0; i < Length; ++i) {
            samples[i] = static_cast<int16_t>(std::lrint(32767 * std::sin(2 * std::numbers::pi * i / Length)));
        }
        return std::shared_ptr<const SoundData>(new SoundData(Length, 1, std::move(samples)));
    }();
    return sine;
}

}
