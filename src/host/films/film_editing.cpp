/*
 * Cuts, joins and mixes films by decoding them with `FilmReader` and encoding them again with
 * `FilmEncoder`. `Copy` carries pictures and sound across and moves their times. `WriteFilm`
 * surrounds every new film: it is made under another name and takes its place only once it is
 * finished, so a source may also be the output. `SaveCover` needs no encoder and writes a single
 * image.
 */
#include "host/films/film_editing.h"

#include "host/device/whole_file.h"
#include "host/films/film_encoder.h"
#include "host/films/film_reader.h"
#include "host/maths/mathx.h"
#include "host/render/textures/image_codec.h"
#include "host/render/textures/pixel_image.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <stdexcept>

namespace host
{

namespace
{

// All sound here has this form, with the channels interleaved, so an index into samples is a
// frame's number times `Channels`.
constexpr int Rate = FilmReader::SoundRate, Channels = FilmReader::SoundChannels;

/// Writes beside the new film's place, which may be that of its source.
template <class F>
void WriteFilm(const std::string& output, const FilmReader& shape, F&& write)
{
    const std::string beside = output + ".part";
    try {
        FilmEncoder film(beside, shape.width(), shape.height());
        write(film);
        // Closes the file as well, so what is renamed next is complete.
        film.Finish();
        std::filesystem::rename(beside, output);
    } catch (const std::exception&) {
        // Takes the error so that a failed removal can't replace the exception that is passed on.
        std::error_code error;
        std::filesystem::remove(beside, error);
        throw;
    }
}

void CheckPictures(const FilmReader& film, const std::string& path)
{
    if (film.width() == 0) throw std::runtime_error(path + ": no pictures");
}

/// Copies a part of a film to a place in the new one.
void Copy(FilmReader& source, double from, double to, FilmEncoder& film, double place)
{
    // Reading goes on for a second past `to`, because a part that belongs before it may still
    // follow one that lies after it.
    constexpr double MostApart = 1, Rounding = 0.001;  // pictures and sound lie in turns
    if (from > 0) source.Seek(from);
    PixelImage picture(TextureFormat::RGBA32, source.width(), source.height());
    for (auto part = source.Next(); part != FilmReader::Part::End && source.time() < to + MostApart; part = source.Next()) {
        const double time = source.time();
        if (part == FilmReader::Part::Picture) {
            // For a cut from 2 to 5, a picture at 1.9995 is kept and one at 4.9995 is left to the
            // next cut. Two cuts that meet thus neither share a picture nor lose one.
            if (time < from - Rounding || time >= to - Rounding) continue;
            source.Draw(picture);
            film.AddPicture(picture, place + time - from);
        } else {
            const auto count = static_cast<int64_t>(source.samples().size()) / Channels;
            // The frame within this part at which a limit falls. At 48000 frames a second, a part
            // that starts at 1.9 is entered at frame 4800 for a limit of 2. The clamp gives 0 for
            // a limit before the part and `count` for one behind it.
            const auto at = [&](double limit) { return std::clamp<int64_t>(std::llround((limit - time) * Rate), 0, count); };
            const auto first = static_cast<size_t>(at(from) * Channels), last = static_cast<size_t>(at(to) * Channels);
            // Sound carries no time: the encoder puts it right after what it already has.
            if (first < last) film.AddSound(source.samples().subspan(first, last - first), Rate, Channels);
        }
    }
}

std::vector<int16_t> SoundOf(const std::string& path)
{
    FilmReader reader(path, FilmReader::Sound);
    std::vector<int16_t> samples;
    while (reader.Next() == FilmReader::Part::Sound)
        samples.insert(samples.end(), reader.samples().begin(), reader.samples().end());
    return samples;
}

}

void FilmEditing::Trim(const std::string& film, const std::string& output, double from, double to)
{
    FilmReader source(film);
    CheckPictures(source, film);
    // Must come before `length()` is used. `Copy` doesn't seek when it starts at 0, so it counts
    // on the reader standing at its beginning afterwards.
    source.MeasureLength();
    from = std::max(from, 0.0);
    to = std::min(to, source.length());
    // Of a film of 10 seconds, 8 to 15 becomes 8 to 10, but 12 to 15 becomes 12 to 10 and ends
    // here.
    if (from >= to) throw std::runtime_error(film + ": nothing is left of it");
    WriteFilm(output, source, [&](FilmEncoder& made) { Copy(source, from, to, made, 0); });
}

void FilmEditing::Join(const std::vector<std::string>& films, const std::string& output, const std::string& reference)
{
    if (films.empty()) throw std::runtime_error(output + ": no films to join");
    const std::string& shape = reference.empty() ? films.front() : reference;
    const FilmReader first(shape);
    CheckPictures(first, shape);
    // The encoder fits pictures of another shape into this size, with black beside them. Each film
    // starts where the lengths before it end: after films of 4 and 6 seconds, the third starts at
    // 10.
    WriteFilm(output, first, [&](FilmEncoder& made) {
        double place = 0;
        for (const std::string& film : films) {
            FilmReader source(film);
            CheckPictures(source, film);
            source.MeasureLength();
            Copy(source, 0, source.length(), made, place);
            place += source.length();
        }
    });
}

void FilmEditing::AddSound(const std::string& film, const std::string& sound, const std::string& output, const Mix& mix)
{
    // Opened without its sound, or `Copy` would add that a second time, after the mix.
    FilmReader source(film, FilmReader::Pictures);
    CheckPictures(source, film);
    source.MeasureLength();  // else silence as long as a header may claim
    const std::vector<int16_t> added = SoundOf(sound);
    if (added.empty()) throw std::runtime_error(sound + ": no sound");
    std::vector<int16_t> samples;
    if (mix.filmVolume > 0) samples = SoundOf(film);

    // Cut to whole frames before the channels are multiplied in, so that the index never falls
    // between two channels. `sampleAt` does the same.
    const auto whole = static_cast<size_t>(source.length() * Rate) * Channels;
    // Fills up with silence, which is all there is when the film's own sound isn't wanted.
    samples.resize(whole);
    const auto sampleAt = [&](double seconds) {
        return static_cast<size_t>(std::clamp(seconds, 0.0, source.length()) * Rate) * Channels;
    };
    const size_t first = sampleAt(mix.from), last = mix.to > 0 ? sampleAt(mix.to) : whole;
    for (size_t i = 0; i < whole; ++i) {
        double sum = samples[i] * mix.filmVolume;
        // With 100 added samples that start at 40, a loop takes number (150 - 40) % 100 = 10 for
        // sample 150; without it they end at 139.
        if (i >= first && i < last && (mix.loop || i - first < added.size()))
            sum += added[(i - first) % added.size()] * mix.soundVolume;
        // Two loud sounds can add up to more than 16 bits hold: 40000 becomes 32767 instead of
        // wrapping round to a negative value.
        samples[i] = static_cast<int16_t>(std::clamp(sum, -32768.0, 32767.0));
    }
    WriteFilm(output, source, [&](FilmEncoder& made) {
        // Goes in before the pictures. Otherwise the encoder would fill the time up to them with
        // silence, and this sound would follow late.
        made.AddSound(samples, Rate, Channels);
        Copy(source, 0, source.length(), made, 0);
    });
}

void FilmEditing::SaveCover(const std::string& film, const std::string& image, float scale)
{
    FilmReader source(film, FilmReader::Pictures);
    CheckPictures(source, film);
    // Between one pixel and four times the film's size, whatever the scale: 1080 times 10 becomes
    // 4320.
    const auto scaled = [&](int size) { return std::clamp(Mathx::RoundToInt(static_cast<float>(size) * scale), 1, 4 * size); };
    PixelImage picture(TextureFormat::RGB24, scaled(source.width()), scaled(source.height()));
    if (source.Next() != FilmReader::Part::Picture) throw std::runtime_error(film + ": no picture can be read");
    source.Draw(picture);
    const DecodedImage cover{picture.width, picture.height, 3, std::move(picture.bytes)};
    const bool isPng = std::filesystem::path(image).extension() == ".png";
    const std::vector<std::byte> bytes = isPng ? ImageCodec::EncodePng(cover) : ImageCodec::EncodeJpg(cover, 90);
    ReplaceFile(image, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

}
