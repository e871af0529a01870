#pragma once

#include "core/names.h"
#include "host/object/object.h"
#include "host/sound/sound_handles.h"

#include <string>

namespace Draxen::Audio
{

/// Plays one local sound file through a bus. A sound that has begun plays to its end, also when nobody holds its player.
class RawTypeAudioPlayer : public Shared
{
public:
    explicit RawTypeAudioPlayer(std::string_view path) { DoSetResPath(path); }
    ~RawTypeAudioPlayer() override { Kill(); }

    bool Play();  // false while it plays
    bool Stop();
    bool SetPause(bool isPause);
    bool Seek(float seconds);
    bool SetNewResPath(std::string_view path);  // resets all settings but the bus; returns whether the file exists
    void Kill();
    static void StopAll();

    void SetVolume(float volume);
    void SetMute(bool isMute);
    void SetIsStreaming(bool isStreaming) { settings.isStreaming = isStreaming; }  // for the next file
    void SetBus(std::string_view name) { busName = name; }                         // these two for the next `Play`
    void SetVirtualChannelPriority(int priority) { settings.virtualPriority = priority; }

    bool isPlaying() const;
    bool isResValid() const { return settings.isResValid; }
    float playedTime() const;  // seconds; -1 while it doesn't play
    float duration() const;    // seconds; -1 without a sound

    static void Describe(TypeBuilder<RawTypeAudioPlayer>& t);

private:
    struct Settings {
        std::string resPath;
        bool isResValid = false;
        float volume = 1;
        bool isMute = false, isStreaming = true, isPaused = false;
        int virtualPriority = 0;  // a negative one isn't applied
    };

    void DoSetResPath(std::string_view path);
    bool PrepareFmodSound();
    bool FindGroup(ChannelGroup& group) const;
    static std::vector<Held<RawTypeAudioPlayer>>& playerList();
    void KeepWhilePlaying();

    Settings settings;
    std::string busName;
    Sound sound;
    Channel channel;  // of the last `Play`; it may have ended
};

}
