/*
 * Carries out the calls on sounds and channels, whose state lives in the core. Setters leave
 * values that PlayChannel picks up with the next block, and PlayChannel in turn moves the position
 * and marks the end. Stop is the one call here that runs the game's callback itself.
 */
#include "host/sound/sound_core.h"
#include "host/sound/sound_data.h"

#include <cmath>

namespace host
{

using Core = SoundCore;

SoundResult Sound::GetLength(uint32_t& milliseconds) const
{
    milliseconds = 0;
    return Core::Read(*this, [&](Core&, SoundState& s) { milliseconds = static_cast<uint32_t>(s.data->Milliseconds()); });
}

SoundResult Sound::Release() const
{
    return Core::Change(*this, [&](Core& core, SoundState&) {
        // The channels go first, for they play from this sound's data; their callbacks aren't
        // called.
        core.channels.ForEach([&](uint64_t handle, ChannelState& channel) {
            if (channel.sound == raw) core.Cut(channel), core.channels.Remove(handle);
        });
        core.sounds.Remove(raw);
    });
}

SoundResult Channel::Stop() const
{
    ChannelCallback callback = nullptr;
    const SoundResult result = Core::Change(*this, [&](Core& core, ChannelState& c) {
        core.Cut(c);
        c.hasEnded = true;
        // Taken out of the channel, so that a Stop from within the callback doesn't call it again.
        callback = std::exchange(c.callback, nullptr);
    });
    if (result != SoundResult::OK) return result;
    if (callback) callback(0, 0, *this);
    // The callback ran before the channel was removed, so it could still ask about it. It may have
    // changed anything, so the core is looked up anew and the channel removed by its handle.
    const std::lock_guard lock(Core::mutex);
    if (Core::current) Core::current->channels.Remove(raw);
    return SoundResult::OK;
}

SoundResult Channel::IsPlaying(bool& playing) const
{
    playing = false;
    // A paused channel still counts as playing.
    return Core::Read(*this, [&](Core&, ChannelState& c) { playing = !c.hasEnded; });
}

SoundResult Channel::GetVolume(float& volume) const
{
    volume = 0;
    return Core::Read(*this, [&](Core&, ChannelState& c) { volume = c.volume; });
}

SoundResult Channel::SetVolume(float volume) const
{
    if (!std::isfinite(volume)) return SoundResult::ERR_INVALID_PARAM;
    return Core::Change(*this, [&](Core&, ChannelState& c) { c.volume = volume; });
}

SoundResult Channel::SetPaused(bool paused) const
{
    return Core::Change(*this, [&](Core&, ChannelState& c) { c.paused = paused; });
}

SoundResult Channel::SetMute(bool mute) const
{
    return Core::Change(*this, [&](Core&, ChannelState& c) { c.mute = mute; });
}

SoundResult Channel::SetPriority(int priority) const
{
    return Core::Read(*this, [&](Core&, ChannelState& c) { c.priority = priority; });
}

SoundResult Channel::GetPosition(uint32_t& milliseconds) const
{
    milliseconds = 0;
    return Core::Read(*this, [&](Core&, ChannelState& c) {
        constexpr double Short = 0.001;  // the sum of many steps may miss the full millisecond by a hair
        // At a rate of 44100, position 44099.9999999 would be cut to 999 without the addition and
        // is 1000 with it.
        milliseconds = static_cast<uint32_t>(c.position * 1000 / c.data->rate + Short);
    });
}

SoundResult Channel::SetPosition(uint32_t milliseconds) const
{
    return Core::Change(*this, [&](Core& core, ChannelState& c) {
        if (milliseconds > c.data->Milliseconds()) return SoundResult::ERR_INVALID_PARAM;
        // Cut needs the old position, so it comes before the move. The new one is a whole frame: 1
        // ms at 44100 is 44.1 and becomes 44.
        core.Cut(c);
        c.position = std::floor(milliseconds / 1000.0 * c.data->rate);
        return SoundResult::OK;
    });
}

SoundResult Channel::Set3DAttributes(Vector3 position, Vector3 velocity) const
{
    return Core::Change(*this, [&](Core&, ChannelState& c) {
        c.place.position = position;
        c.place.velocity = velocity;
    });
}

SoundResult Channel::SetCallback(ChannelCallback callback) const
{
    return Core::Read(*this, [&](Core&, ChannelState& c) { c.callback = callback; });
}

SoundResult Channel::GetCurrentSound(Sound& sound) const
{
    sound = {};
    return Core::Read(*this, [&](Core&, ChannelState& c) { sound.raw = c.sound; });
}

}
