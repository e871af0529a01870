#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace MusicianLib
{

/// What all players of music share: a clock in the ticks of `Clock`, and a mute. One thread at a time drives a player.
class MusicPlayer
{
public:
    virtual ~MusicPlayer() = default;

    virtual void Load(std::string_view text) = 0;
    void FromFile(const std::string& file);  // throws when it can't be read

    virtual void Play(int64_t currentTimeTicks);  // ignored while it plays
    virtual void Stop();
    virtual void CommonUpdate(int64_t currentTimeTicks);  // hands over the notes that are due by then
    /// Plays from the position on, without the notes before it.
    virtual void Seek(int64_t currentTimeTicks, int64_t positionTicks);

    bool Playing() const { return playing; }
    virtual int64_t DurationTicks() const = 0;
    int64_t ElapsedTicks() const { return lastUpdateTimeTicks - startTimeTicks; }  // real time, as of the last update

    bool muted = false;

protected:
    int64_t LastUpdateTicks() const { return lastUpdateTimeTicks; }
    void ReplaySilently(int64_t fromTicks, int64_t untilTicks);

private:
    bool playing = false;
    int64_t startTimeTicks = 0, lastUpdateTimeTicks = 0;
};

}
