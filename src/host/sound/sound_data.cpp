/*
 * Decodes sound files held in memory to interleaved 16-bit samples of at most two channels. Short
 * sounds are unpacked in full; long ones keep the file and its decoder, and hold a window of
 * samples that slides on with the calls of From. Either way the caller gets a plain pointer into
 * one buffer. Since the window changes inside const methods, a long sound serves one reader, and
 * going back costs a seek and renewed decoding.
 */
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

/// Files are read as floats: the decoder's own conversion of floating-point files doesn't scale them.
int16_t ToSample(float level)
{
    // Full scale is lopsided: -1.0 fits as -32768, but 1.0 gives 32768 and is cut to 32767.
    // Without the clamp the cast would turn that peak into its opposite.
    return static_cast<int16_t>(std::clamp(Mathx::RoundToInt(level * 32768), -32768, 32767));
}

}

/// A file in memory and its decoder.
class SoundData::File
{
public:
    explicit File(std::string content) : content(std::move(content))
    {
        static constexpr SF_VIRTUAL_IO io{Length, Seek, Read, Write, Tell};
        // The decoder keeps `this` for its callbacks, so a File must stay at its address; Open
        // moves only the pointer to it.
        sound.reset(sf_open_virtual(const_cast<SF_VIRTUAL_IO*>(&io), SFM_READ, &info, this));
    }

    bool IsSound() const
    {
        constexpr int HighestRate = 768000;
        return sound && info.channels >= 1 && info.samplerate >= 1 && info.samplerate <= HighestRate && info.frames >= 1;
    }
    bool IsLong() const
    {
        constexpr int LongestWhole = 1 << 17;         // about three seconds, which take a few milliseconds
        constexpr int LongestSeconds = 24 * 60 * 60;  // an unknown length is stated as a far greater one
        // The division needs a rate above 0, so IsSound is asked first. A stated length of a day
        // or more counts as not long, and the frames really read then decide.
        return info.frames > LongestWhole && info.frames / info.samplerate < LongestSeconds;
    }
    int keptChannels() const { return std::min(info.channels, 2); }

    /// Adds the next frames. False at the end, which may come earlier than the header says.
    bool ReadInto(std::vector<int16_t>& samples)
    {
        // About 32768 values a piece, whatever the channels: 6 of them give 5461 frames.
        const int step = std::max(32768 / info.channels, 1);
        block.resize(static_cast<size_t>(step) * info.channels);
        const sf_count_t count = sf_readf_float(sound.get(), block.data(), step);
        for (sf_count_t i = 0; i < count; ++i) {
            for (int c = 0; c < keptChannels(); ++c) samples.push_back(ToSample(block[i * info.channels + c]));
        }
        return count > 0;
    }
    void GoTo(int64_t frame) { sf_seek(sound.get(), frame, SEEK_SET); }

    SF_INFO info{};

private:
    static File& Of(void* data) { return *static_cast<File*>(data); }
    static sf_count_t Length(void* data) { return static_cast<sf_count_t>(Of(data).content.size()); }
    static sf_count_t Seek(sf_count_t offset, int from, void* data)
    {
        File& file = Of(data);
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? file.position : Length(data);
        // Kept within the content, so that Read never finds a negative rest.
        return file.position = std::clamp<sf_count_t>(start + offset, 0, Length(data));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* data)
    {
        File& file = Of(data);
        count = std::min(count, Length(data) - file.position);
        std::memcpy(to, file.content.data() + file.position, count);
        file.position += count;
        return count;
    }
    static sf_count_t Write(const void*, sf_count_t, void*) { return 0; }
    static sf_count_t Tell(void* data) { return Of(data).position; }

    const std::string content;
    sf_count_t position = 0;
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sound{nullptr, sf_close};
    std::vector<float> block;
};

SoundData::SoundData(double rate, int channels, std::vector<int16_t> all)
    : rate(rate), channels(channels), frames(static_cast<int64_t>(all.size()) / channels), samples(std::move(all))
{
    samples.reserve(samples.size() + channels);
    // Stereo L0 R0 L1 R1 gets another L0 R0, so interpolation behind the last frame runs into the
    // first. `frames` doesn't count it.
    for (int c = 0; c < channels; ++c) samples.push_back(samples[c]);
    const int64_t now = bytes += static_cast<int64_t>(samples.size() * sizeof(int16_t));
    // A failed exchange loads the present peak into `peak`, so the loop ends once another thread
    // has stored one as high.
    for (int64_t peak = peakBytes; peak < now && !peakBytes.compare_exchange_weak(peak, now);) {}
}

SoundData::SoundData(std::unique_ptr<File> longFile)
    : rate(longFile->info.samplerate), channels(longFile->keptChannels()), frames(longFile->info.frames),
      file(std::move(longFile))
{}

SoundData::~SoundData()
{
    if (!file) bytes -= static_cast<int64_t>(samples.size() * sizeof(int16_t));
}

std::shared_ptr<const SoundData> SoundData::Decode(std::string_view content)
{
    File file{std::string(content)};
    return Whole(file);
}

std::shared_ptr<const SoundData> SoundData::Open(std::string content)
{
    auto file = std::make_unique<File>(std::move(content));
    if (!file->IsSound() || !file->IsLong()) return Whole(*file);
    return std::shared_ptr<const SoundData>(new SoundData(std::move(file)));
}

std::shared_ptr<const SoundData> SoundData::Whole(File& file)
{
    constexpr size_t MostSamples = 1 << 28;  // a small file may unpack to any number
    std::vector<int16_t> samples;
    // The limit is tested before each piece, so the last may go a little past it.
    while (file.IsSound() && samples.size() < MostSamples && file.ReadInto(samples)) {}
    if (samples.empty()) return nullptr;
    samples.shrink_to_fit();
    return std::shared_ptr<const SoundData>(new SoundData(file.info.samplerate, file.keptChannels(), std::move(samples)));
}

// For a long sound the pointer holds until the next call. For a whole one nothing is checked:
// frame + count must not exceed `frames`.
const int16_t* SoundData::From(int64_t frame, int64_t count) const
{
    if (file) Reach(frame, static_cast<size_t>((count + 1) * channels));
    return samples.data() + (frame - start) * channels;
}

/// Goes on from where it is, or from another place. Behind the end, the first frame comes again.
void SoundData::Reach(int64_t frame, size_t count) const
{
    constexpr int64_t Lead = 32768;  // a decoder that begins close before the end may give other samples
    // A frame inside the window or just behind it needs no seek. A jump to frame 100000 decodes
    // from 67232 and drops 32768 frames below.
    if (frame < start || frame > start + std::ssize(samples) / channels) {
        samples.clear();
        start = std::max<int64_t>(frame - Lead, 0);
        file->GoTo(start);
    }
    const int64_t passed = (frame - start) * channels;
    count += passed;
    while (samples.size() < count && file->ReadInto(samples)) {}
    // The upper bound matters in later calls, when the window also holds repeated frames: they
    // must not lengthen the sound again.
    if (samples.size() < count) frames = std::clamp<int64_t>(start + std::ssize(samples) / channels, 1, frames);  // a cut file
    if (start == 0) opening.assign(samples.begin(), samples.begin() + std::min<ptrdiff_t>(channels, std::ssize(samples)));
    opening.resize(channels);
    while (samples.size() < count) samples.push_back(opening[samples.size() % channels]);
    // Comes last, as the steps above reckon from the old start.
    samples.erase(samples.begin(), samples.begin() + passed);
    start = frame;
}

const std::shared_ptr<const SoundData>& SoundData::Sine()
{
    static const std::shared_ptr<const SoundData> sine = [] {
        constexpr int Length = 2048;
        std::vector<int16_t> samples(Length);
        for (int i = 0; i < Length; ++i) {
            samples[i] = static_cast<int16_t>(std::lrint(32767 * std::sin(2 * std::numbers::pi * i / Length)));
        }
        // With the rate equal to the length, the period lasts one second.
        return std::shared_ptr<const SoundData>(new SoundData(Length, 1, std::move(samples)));
    }();
    return sine;
}

}
