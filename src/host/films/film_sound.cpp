/*
 * Keeps a sound stream filled a little ahead of the pictures. Each call of Follow works out which
 * moment of the film is being heard, from how far the stream was filled less what still waits in
 * it. If that is too far from the pictures' time, it clears the stream and starts again there.
 */
#include "host/films/film_sound.h"

#include <algorithm>
#include <cmath>

namespace host
{

void FilmSound::Follow(double time, float speed, float volume)
{
    constexpr double MostApart = 0.1, Ahead = 0.5;  // seconds
    if (!SoundStream::HasOutput()) return;
    stream.Set(volume, speed);
    if (speed <= 0) return;

    const double heard = end - stream.waiting();
    // Once the film's sound has run out, a later time is no reason to restart.
    const bool isOver = hasEnded && time >= heard;
    if (!isOver && std::abs(time - heard) > MostApart) Restart(time);
    while (!hasEnded && stream.waiting() < Ahead * speed) hasEnded = !AddNext();
}

void FilmSound::Restart(double time)
{
    stream.Clear();
    film.Seek(time);
    end = time;
    isAligned = hasEnded = false;
}

/// The first part after a restart may begin before the wanted time, or after it. False at the film's end.
bool FilmSound::AddNext()
{
    constexpr int Rate = FilmReader::SoundRate, Channels = FilmReader::SoundChannels, LongestSilence = 10 * Rate;
    if (film.Next() != FilmReader::Part::Sound) return false;
    std::span<const int16_t> samples = film.samples();
    const auto add = [&](std::span<const int16_t> more) {
        stream.Add(more);
        end += static_cast<double>(more.size() / Channels) / Rate;
    };
    if (!isAligned) {
        // With 10 wanted, a part from 9.99 gives -480, so 480 samples of each channel are cut; one
        // from 10.5 gets 24,000 of silence before it. A part that is cut away whole leaves the
        // next one to be aligned.
        const auto late = static_cast<int>(std::clamp(std::round((film.time() - end) * Rate), -1e9, double{LongestSilence}));
        if (late > 0) add(std::vector<int16_t>(static_cast<size_t>(late) * Channels));
        samples = samples.subspan(std::min(samples.size(), static_cast<size_t>(std::max(-late, 0)) * Channels));
        isAligned = !samples.empty();
    }
    add(samples);
    return true;
}

}
