/*
 * Plays a sound file on the core sound system through the channel group of a bus. Taking a path
 * checks the file and creates the sound, `Play` makes a channel from it, and the later calls act
 * on that channel while it plays. The wishes of the caller are kept in the settings too, so they
 * can be made while nothing plays and take effect at the next `Play`. A static list holds the
 * players that have started, since a player's destructor stops its sound.
 */
#include "audio/raw_type_audio_player.h"

#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/object/describe.h"

namespace Draxen::Audio
{

static bool CheckSound(SoundResult result)
{
    if (result != SoundResult::OK) GameLog::Warn("RawTypeAudioPlayer error! ({0}) {1}", ResultName(result), ResultText(result));
    return result == SoundResult::OK;
}

void RawTypeAudioPlayer::DoSetResPath(std::string_view path)
{
    settings.resPath = path;
    settings.isResValid = Utility::PUtil::CheckFileExists(settings.resPath);
    // A sound that can't be created yet does no harm here, since `Play` prepares it again.
    PrepareFmodSound();
}

bool RawTypeAudioPlayer::SetNewResPath(std::string_view path)
{
    // This must come first: it releases the old sound and resets the settings, so afterwards it
    // would wipe the new path.
    Kill();
    DoSetResPath(path);
    return settings.isResValid;
}

bool RawTypeAudioPlayer::PrepareFmodSound()
{
    if (!RuntimeManager::IsValid() || !settings.isResValid) return false;
    uint32_t length;
    // The length isn't used; asking for it shows whether the handle still works.
    if (sound.GetLength(length) == SoundResult::OK) return true;  // else the sound system that made it has ended
    const uint32_t mode = Sound::ACCURATETIME | (settings.isStreaming ? Sound::CREATESTREAM : Sound::CREATESAMPLE);
    return CheckSound(RuntimeManager::CoreSystem()->CreateSound(settings.resPath, mode, sound));
}

bool RawTypeAudioPlayer::FindGroup(ChannelGroup& group) const
{
    Bus bus = busName.empty() ? Bus() : RuntimeManager::GetBus(busName);
    // An empty name, or one for which no bus is found, ends up at the music bus.
    if (!bus.HasHandle()) bus = RuntimeManager::GetBus("bus:/Music");
    return CheckSound(bus.GetChannelGroup(group));
}

bool RawTypeAudioPlayer::Play()
{
    ChannelGroup group;
    if (isPlaying() || !PrepareFmodSound() || !FindGroup(group)) return false;
    // With a pause set beforehand the channel starts paused. Failures in the calls after this one
    // are logged, but `Play` still returns true.
    if (!CheckSound(RuntimeManager::CoreSystem()->PlaySound(sound, group, settings.isPaused, channel))) return false;
    if (settings.virtualPriority >= 0) CheckSound(channel.SetPriority(settings.virtualPriority));
    CheckSound(channel.SetVolume(settings.volume));
    CheckSound(channel.SetMute(settings.isMute));
    KeepWhilePlaying();
    return true;
}

/// Those that have begun to play; some may have ended since.
std::vector<Held<RawTypeAudioPlayer>>& RawTypeAudioPlayer::playerList()
{
    static auto& players = *new std::vector<Held<RawTypeAudioPlayer>>;  // must not end after the sound system
    return players;
}

void RawTypeAudioPlayer::KeepWhilePlaying()
{
    // The erase below also drops this player's older entry, which may be the last reference to it,
    // so one is held until the new entry is in.
    const Held<RawTypeAudioPlayer> self = this;
    std::erase_if(playerList(), [this](const auto& player) { return player == this || !player->isPlaying(); });
    playerList().push_back(self);
}

void RawTypeAudioPlayer::StopAll()
{
    // The list is emptied before the first stop, so a change to it meanwhile can't disturb the
    // loop. Players that nobody else holds end with the loop.
    for (const Held<RawTypeAudioPlayer>& player : std::exchange(playerList(), {})) player->Stop();
}

bool RawTypeAudioPlayer::Stop()
{
    // Stopping a player that doesn't play counts as success.
    return !isPlaying() || CheckSound(channel.Stop());
}

void RawTypeAudioPlayer::Kill()
{
    Stop();
    if (sound.HasHandle() && RuntimeManager::StudioSystem()) CheckSound(sound.Release());
    // This also clears `isResValid`, so `Play` returns false until a new path is set. The bus name
    // isn't among the settings and stays.
    settings = {};
    sound = {};
    channel = {};
}

bool RawTypeAudioPlayer::SetPause(bool isPause)
{
    settings.isPaused = isPause;
    if (isPlaying()) CheckSound(channel.SetPaused(isPause));
    return true;
}

bool RawTypeAudioPlayer::Seek(float seconds)
{
    // Seconds become whole milliseconds, so 1.5 gives 1500. The position isn't kept, so seeking
    // before `Play` returns false and changes nothing.
    return isPlaying() && CheckSound(channel.SetPosition(static_cast<uint32_t>(Mathx::ToInt(seconds * 1000))));
}

void RawTypeAudioPlayer::SetVolume(float volume)
{
    settings.volume = volume;
    if (isPlaying()) CheckSound(channel.SetVolume(volume));
}

void RawTypeAudioPlayer::SetMute(bool isMute)
{
    settings.isMute = isMute;
    if (isPlaying()) CheckSound(channel.SetMute(isMute));
}

bool RawTypeAudioPlayer::isPlaying() const
{
    bool playing = false;
    // Not passed through `CheckSound`, which would log a warning for each channel that has simply
    // ended.
    channel.IsPlaying(playing);  // fails for a channel that has ended
    return playing;
}

float RawTypeAudioPlayer::playedTime() const
{
    uint32_t milliseconds;
    return isPlaying() && CheckSound(channel.GetPosition(milliseconds)) ? static_cast<float>(milliseconds) / 1000 : -1;
}

float RawTypeAudioPlayer::duration() const
{
    uint32_t milliseconds;
    // Needs the sound but no channel, so the length can be read before `Play`.
    return sound.HasHandle() && CheckSound(sound.GetLength(milliseconds)) ? static_cast<float>(milliseconds) / 1000 : -1;
}

void RawTypeAudioPlayer::Describe(TypeBuilder<RawTypeAudioPlayer>& t)
{
    t.Name("Host.Sound.RawTypeAudioPlayer").Base<Shared>();
    t.Constructor<std::string_view>();
    t.Method("Play", &RawTypeAudioPlayer::Play);
    t.Method("Stop", &RawTypeAudioPlayer::Stop);
    t.Method("SetPause", &RawTypeAudioPlayer::SetPause);
    t.Method("Seek", &RawTypeAudioPlayer::Seek);
    t.Method("SetNewResPath", &RawTypeAudioPlayer::SetNewResPath);
    t.Method("Kill", &RawTypeAudioPlayer::Kill);
    t.Method("SetVolume", &RawTypeAudioPlayer::SetVolume);
    t.Method("SetMute", &RawTypeAudioPlayer::SetMute);
    t.Method("SetBus", &RawTypeAudioPlayer::SetBus);
    t.Property("playedTime", &RawTypeAudioPlayer::playedTime, nullptr);
    t.Property("isPlaying", &RawTypeAudioPlayer::isPlaying, nullptr);
    t.Property("duration", &RawTypeAudioPlayer::duration, nullptr);
}

static const Registered<RawTypeAudioPlayer> registered;

}
