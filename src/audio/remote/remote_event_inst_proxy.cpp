/*
 * Answers the calls of an event instance for a sound that is a downloaded file, played by
 * `FMODPlayer`. What is set is kept in fields, passed to the channel if there is one, and used
 * again whenever playing starts. `start` and the end of the download may come in either order, and
 * the later one begins the sound. The playback state isn't stored but worked out from the fields
 * and the channel.
 */
#include "audio/remote/remote_event_inst_proxy.h"

#include "audio/fmod_player.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"

namespace Draxen::Audio
{

namespace
{

// In FMOD the lower number is the more important one.
constexpr int CHANNEL_HIGH_PRIORITY = 0, CHANNEL_LOW_PRIORITY = 5;

struct Route {
    std::string_view bus;
    int priority;
};

Route RouteOf(std::string_view eventPath)
{
    // The first match wins, so a path with both "Music" and "Voice" goes to the music bus. Case
    // matters: "dialog" isn't found and goes to the sound bus.
    const auto has = [eventPath](std::string_view word) { return eventPath.find(word) != eventPath.npos; };
    if (has("Music") || has("music")) return {"bus:/Music", CHANNEL_HIGH_PRIORITY};
    if (has("Dialog") || has("Voice") || has("0330UE")) return {"bus:/Dialog", CHANNEL_HIGH_PRIORITY};
    return {"bus:/Sound", CHANNEL_LOW_PRIORITY};
}

}

RemoteEventInstProxy::RemoteEventInstProxy(std::string_view path, std::string localResPath)
    : EventInstanceProxy(std::string(path)), localResPath(std::move(localResPath))
{}

void RemoteEventInstProxy::OnRemoteResDownloadFinish(bool success)
{
    file = success ? File::Ready : File::Failed;
    // A `stop` during the download has cleared `isStarted`, so the file then stays silent until
    // the next `start`.
    if (success && isStarted) PlayLocalSound();
}

void RemoteEventInstProxy::PlayLocalSound()
{
    FMODPlayer& player = FMODPlayer::Inst();
    // The handle is cleared along with the stop. If no new channel comes about, the check below
    // must not take the old one for it.
    player.StopPlay(std::exchange(channel, {}));
    const Route route = RouteOf(path);
    if (RuntimeManager::IsValid()) {
        ChannelGroup group;
        if (RuntimeManager::GetBus(route.bus).GetChannelGroup(group) != SoundResult::OK)
            RuntimeManager::CoreSystem()->GetMasterChannelGroup(group);
        // Place, volume and position may have been set long before the file was there; they take
        // effect here.
        channel = player.StartPlay(localResPath, place, volume, static_cast<uint32_t>(position), group,
                                   RuntimeManager::GetEventIs3D(path), !RuntimeManager::GetEventIsOneShot(path));
    }
    if (!channel.HasHandle()) {
        file = File::Failed;  // or it would be starting for ever
        return;
    }
    channel.SetPriority(route.priority);
    // The pause isn't among the arguments of `StartPlay`, so it is applied afterwards.
    if (isPaused) player.SetPaused(channel, true);
}

SoundResult RemoteEventInstProxy::start()
{
    isStarted = true;
    if (file == File::Ready) PlayLocalSound();
    return Later;
}

SoundResult RemoteEventInstProxy::stop(StopMode)
{
    isStarted = false;
    // The handle is kept, so `State` can report STOPPING while the channel still sounds.
    FMODPlayer::Inst().StopPlay(channel);
    return Later;
}

PlaybackState RemoteEventInstProxy::State() const
{
    // The order of the checks matters. A failed file is stopped whatever else is set, and a pause
    // hides whether the channel sounds. A started event without a handle is still waiting for its
    // file, while one whose channel has gone silent has played to its end.
    if (file == File::Failed) return PlaybackState::STOPPED;
    const bool sounds = FMODPlayer::Inst().GetPlaybackState(channel);
    if (!isStarted) return sounds ? PlaybackState::STOPPING : PlaybackState::STOPPED;
    if (isPaused) return PlaybackState::SUSTAINING;
    if (sounds) return PlaybackState::PLAYING;
    return channel.HasHandle() ? PlaybackState::STOPPED : PlaybackState::STARTING;
}

SoundResult RemoteEventInstProxy::getPlaybackState(PlaybackState& state) const
{
    state = State();
    return Later;
}

SoundResult RemoteEventInstProxy::setVolume(float value)
{
    volume = value;
    return channel.HasHandle() ? FMODPlayer::Inst().SetVolume(channel, value) : Later;
}

SoundResult RemoteEventInstProxy::get3DAttributes(Attributes3D& attributes) const
{
    attributes = place;
    return Later;
}

SoundResult RemoteEventInstProxy::set3DAttributes(const Attributes3D& attributes)
{
    place = attributes;
    return channel.HasHandle() ? channel.Set3DAttributes(place.position, place.velocity) : Later;
}

SoundResult RemoteEventInstProxy::getPaused(bool& paused) const
{
    paused = isPaused;
    return Later;
}

SoundResult RemoteEventInstProxy::setPaused(bool paused)
{
    isPaused = paused;
    FMODPlayer::Inst().SetPaused(channel, paused);
    return Later;
}

SoundResult RemoteEventInstProxy::getTimelinePosition(int& milliseconds) const
{
    milliseconds = position;
    return Later;
}

SoundResult RemoteEventInstProxy::setTimelinePosition(int milliseconds)
{
    // Also the place from which later starts begin: after 2000, `start` plays from the second
    // second on each time.
    position = milliseconds;
    return channel.HasHandle() ? channel.SetPosition(static_cast<uint32_t>(milliseconds)) : Later;
}

SoundResult RemoteEventInstProxy::getDescription(EventDescription& description) const
{
    // There is no FMOD event behind this instance, so the description is an empty handle.
    description = {};
    return Later;
}

void RemoteEventInstProxy::InitInstance(EventInstance)
{
    GameLog::DevError("Try to call InitInstance on remote event.");
}

}
