/*
 * Plays sound files as streams and frees them once their channels end. `StartPlay` creates a sound
 * for each call and hands out only the channel; when that ends, the callback puts its sound on a
 * list that a repeating tick empties. `lock` guards this list, as callback and tick may run on
 * different threads. Errors are logged, but stopping, pausing and asking for the state or volume
 * pass over those that only say that the channel has ended.
 */
#include "audio/fmod_player.h"

#include "app/tick_manager.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"

namespace Draxen::Audio
{

namespace
{

bool Check(SoundResult result)
{
    if (result != SoundResult::OK) GameLog::Warn("FMODPlayer error! ({0}) {1}", ResultName(result), ResultText(result));
    return result == SoundResult::OK;
}

void CheckUnlessEnded(SoundResult result)
{
    if (result != SoundResult::ERR_INVALID_HANDLE && result != SoundResult::ERR_CHANNEL_STOLEN) Check(result);
}

}

FMODPlayer& FMODPlayer::Inst()
{
    static auto& player = *new FMODPlayer;  // channels may still end while the process does
    return player;
}

FMODPlayer::FMODPlayer()
{
    constexpr uint32_t ClearInterval = 1000;  // ms
    // The first use of `Inst()` starts the clearing, which then runs about once a second.
    Manager::TickManager::Register([] { Inst().ClearUselessSound(); }, ClearInterval, Manager::ETickType::Loop);
}

Channel FMODPlayer::StartPlay(std::string_view path, const Attributes3D& place, float volume, uint32_t offset, ChannelGroup group,
                              bool is3D, bool isLoop)
{
    if (!RuntimeManager::IsValid()) return {};
    SoundSystem& system = *RuntimeManager::CoreSystem();
    const uint32_t mode = Sound::CREATESTREAM | (is3D ? Sound::IS_3D : 0) | (isLoop ? Sound::LOOP_NORMAL : 0);
    Sound sound;
    Channel channel;
    if (!Check(system.CreateSound(path, mode, sound))) return {};
    // Starts paused, so that nothing is heard before place and volume are set. On failure there is
    // no channel whose end could free the sound, so it is released here.
    if (!Check(system.PlaySound(sound, group, true, channel))) {
        sound.Release();
        return {};
    }
    Check(channel.Set3DAttributes(place.position, place.velocity));
    Check(channel.SetVolume(volume));
    Check(channel.SetPaused(false));
    if (offset != 0) Check(channel.SetPosition(offset));
    Check(channel.SetCallback(&OnChannelEvent));
    return channel;
}

SoundResult FMODPlayer::OnChannelEvent(int controlType, int type, Channel channel)
{
    constexpr int OfChannel = 0, End = 0;
    Sound sound;
    // Asks the channel for its sound, as `StartPlay` keeps no record of it.
    if (controlType == OfChannel && type == End && channel.GetCurrentSound(sound) == SoundResult::OK) {
        const std::lock_guard guard(Inst().lock);
        Inst().uselessSounds.push_back(sound);
    }
    return SoundResult::OK;
}

void FMODPlayer::ClearUselessSound()
{
    const std::lock_guard guard(lock);
    for (; !uselessSounds.empty(); uselessSounds.pop_back()) uselessSounds.back().Release();
}

void FMODPlayer::StopPlay(Channel channel)
{
    if (GetPlaybackState(channel)) CheckUnlessEnded(channel.Stop());
}

void FMODPlayer::SetPaused(Channel channel, bool paused)
{
    CheckUnlessEnded(channel.SetPaused(paused));
}

bool FMODPlayer::GetPlaybackState(Channel channel) const
{
    bool isPlaying = false;
    CheckUnlessEnded(channel.IsPlaying(isPlaying));
    return isPlaying;
}

SoundResult FMODPlayer::SetVolume(Channel channel, float volume)
{
    // A missing channel counts as success; the error of an ended one is logged and returned,
    // unlike in `SetPaused`.
    const SoundResult result = channel.HasHandle() ? channel.SetVolume(volume) : SoundResult::OK;
    Check(result);
    return result;
}

float FMODPlayer::GetVolume(Channel channel) const
{
    float volume = 0;
    CheckUnlessEnded(channel.GetVolume(volume));
    return volume;
}

uint32_t FMODPlayer::GetLength(Channel channel) const
{
    Sound sound;
    uint32_t length = 0;
    if (channel.HasHandle() && Check(channel.GetCurrentSound(sound))) Check(sound.GetLength(length));
    return length;
}

uint32_t FMODPlayer::GetPlaybackPosition(Channel channel) const
{
    uint32_t position = 0;
    if (channel.HasHandle()) Check(channel.GetPosition(position));
    return position;
}

}
