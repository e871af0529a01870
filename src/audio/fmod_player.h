#pragma once

#include "core/names.h"
#include "host/sound/sound_handles.h"

#include <mutex>

namespace Draxen::Audio
{

/// Streams single sound files, and releases each sound after its channel has ended. A channel without a handle stands for
/// none: operations on it do nothing and return 0 or false.
class FMODPlayer
{
public:
    static FMODPlayer& Inst();

    // Times are milliseconds.
    Channel StartPlay(std::string_view path, const Attributes3D& place, float volume, uint32_t offset, ChannelGroup group,
                      bool is3D, bool isLoop);
    void StopPlay(Channel channel);
    void SetPaused(Channel channel, bool paused);
    bool GetPlaybackState(Channel channel) const;  // whether it plays
    SoundResult SetVolume(Channel channel, float volume);
    float GetVolume(Channel channel) const;
    uint32_t GetLength(Channel channel) const;
    uint32_t GetPlaybackPosition(Channel channel) const;

private:
    FMODPlayer();

    static SoundResult OnChannelEvent(int controlType, int type, Channel channel);  // may come on the sound system's thread
    void ClearUselessSound();

    std::mutex lock;
    std::vector<Sound> uselessSounds;
};

}
