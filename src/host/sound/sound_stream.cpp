/*
 * Queues 16-bit stereo sound that arrives during playback and adds it to the mixer's float output,
 * resampled and with a smoothed gain. Callers fill and steer a stream from outside, while the
 * mixer calls `AddAll` for the registered ones; both sides share the queue and the position under
 * `Core::mutex`. `Set` and `Add` first let the mixer catch up, so time already past is heard with
 * the old state.
 */
#include "host/sound/sound_stream.h"

#include "host/sound/sound_core.h"

#include <algorithm>

namespace host
{

using Core = SoundCore;

static std::vector<SoundStream*> streams;  // below the mixer's lock

SoundStream::SoundStream()
{
    const std::lock_guard lock(Core::mutex);
    streams.push_back(this);
}

SoundStream::~SoundStream()
{
    const std::lock_guard lock(Core::mutex);
    std::erase(streams, this);
}

bool SoundStream::HasOutput()
{
    const std::lock_guard lock(Core::mutex);
    return Core::current != nullptr;
}

void SoundStream::Set(float newVolume, float newSpeed)
{
    const std::lock_guard lock(Core::mutex);
    if (newVolume == volume && newSpeed == speed) return;
    if (Core::current) Core::current->MixToNow();
    volume = newVolume;
    speed = newSpeed;
}

void SoundStream::Add(std::span<const int16_t> more)
{
    const std::lock_guard lock(Core::mutex);
    if (Core::current) Core::current->MixToNow();
    const auto heard = static_cast<size_t>(position);
    // Drops the whole frames already played and keeps the fraction: at position 100.25, 200
    // samples go and 0.25 remains.
    samples.erase(samples.begin(), samples.begin() + static_cast<ptrdiff_t>(heard * Channels));
    position -= static_cast<double>(heard);
    samples.insert(samples.end(), more.begin(), more.end());
}

void SoundStream::Clear()
{
    const std::lock_guard lock(Core::mutex);
    samples.clear();
    position = 0;
}

double SoundStream::Left() const
{
    return std::max(static_cast<double>(samples.size() / Channels) - 1 - position, 0.0);  // the last one is a neighbour
}

double SoundStream::waiting() const
{
    const std::lock_guard lock(Core::mutex);
    if (Core::current) Core::current->MixToNow();
    return Left() / Rate;
}

void SoundStream::AddAll(float* out, int frames, int rate)
{
    for (SoundStream* const stream : streams) stream->AddTo(out, frames, rate);
}

void SoundStream::AddTo(float* out, int frames, int rate)
{
    const bool isPaused = !(speed > 0);
    if (isPaused && heard.value_or(0) == 0) return;
    // Ramps from the last block's gain to the new one, so that a change or a pause doesn't click.
    // A pause thus plays one more block that fades out, without moving the position.
    const float to = isPaused ? 0 : volume / 32768, from = heard.value_or(to);
    heard = to;
    const double step = (isPaused ? 1.0 : speed) * Rate / rate;
    // Rounded up, yet the last frame read still has its neighbour: 10 frames at position 3.5 leave
    // 5.5, so 6 steps of 1 end at 8.5, between frames 8 and 9.
    const int count = static_cast<int>(std::min<double>(frames, std::ceil(Left() / step)));
    if (SoundOptions::render && (from > 0 || to > 0)) {
        for (int i = 0; i < count; ++i) {
            const float gain = std::lerp(from, to, static_cast<float>(i) / static_cast<float>(count));
            const double at = position + i * step;
            const int16_t* const sample = &samples[static_cast<size_t>(at) * Channels];
            const float part = static_cast<float>(at - std::floor(at));
            for (int c = 0; c < Channels; ++c) {
                const float here = sample[c], next = sample[c + Channels];
                out[i * Channels + c] += (here + (next - here) * part) * gain;
            }
        }
    }
    // Held at the last frame, 9 in that example rather than 9.5, so that sound added later joins
    // on to it.
    if (!isPaused) position = std::min(position + count * step, position + Left());
}

}
