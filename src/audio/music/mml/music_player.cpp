/*
 * Keeps the clock and the playing flag that players share, and reaches a position by replaying the
 * music muted from its start.
 */
#include "audio/music/mml/music_player.h"

#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/scene/time.h"

#include <utility>

namespace MusicianLib
{

void MusicPlayer::FromFile(const std::string& file)
{
    std::optional<std::string> bytes = host::ReadWholeFile(file);
    if (!bytes) throw std::runtime_error("there is no score " + file);
    Load(host::DecodeText(std::move(*bytes)));
}

void MusicPlayer::Play(int64_t currentTimeTicks)
{
    if (!std::exchange(playing, true)) startTimeTicks = lastUpdateTimeTicks = currentTimeTicks;
}

void MusicPlayer::Stop()
{
    playing = false;
    startTimeTicks = lastUpdateTimeTicks = 0;
}

void MusicPlayer::CommonUpdate(int64_t)
{
    // The argument is ignored, so a replay up to some other time still records the real one.
    if (playing) lastUpdateTimeTicks = host::Clock::Now();
}

void MusicPlayer::Seek(int64_t currentTimeTicks, int64_t positionTicks)
{
    ReplaySilently(currentTimeTicks - positionTicks, currentTimeTicks);
}

void MusicPlayer::ReplaySilently(int64_t fromTicks, int64_t untilTicks)
{
    // `Play` does nothing while the player is playing, so it has to be stopped first.
    Stop();
    const bool wasMuted = std::exchange(muted, true);
    Play(fromTicks);
    CommonUpdate(untilTicks);
    // A player that was muted before the replay stays muted.
    muted = wasMuted;
}

}
