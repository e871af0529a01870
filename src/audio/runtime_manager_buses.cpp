#include "audio/runtime_manager.h"
#include "audio/runtime_utils.h"
#include "core/game_log.h"
#include "host/physics/body.h"
#include "host/scene/game_object.h"

namespace Draxen::Audio
{

namespace
{

constexpr char Master[] = "bus:/";

}

void RuntimeManager::SetListenerLocation(const Transform& object, const Body* rigidBody, int listener)
{
    if (IsValid()) StudioSystem()->SetListenerAttributes(listener, RuntimeUtils::To3DAttributes(object, rigidBody));
}

SoundResult RuntimeManager::GetListenerLocation(int listener, Attributes3D& attributes)
{
    SoundSystem* const system = StudioSystem();
    return system ? system->GetListenerAttributes(listener, attributes) : SoundResult::ERR_UNINITIALIZED;
}

void RuntimeManager::AttachInstanceToGameObject(const EventInst& event, Transform* transform, Body* rigidBody)
{
    Instance()->attachedInstances.push_back({event, transform, rigidBody});
}

void RuntimeManager::DetachInstanceFromGameObject(const EventInst& event)
{
    std::vector<AttachedInstance>& all = Instance()->attachedInstances;
    const auto found = std::find_if(all.begin(), all.end(), [&](const AttachedInstance& a) { return a.instance == event; });
    if (found != all.end()) all.erase(found);
}

int RuntimeManager::AttachedInstCount()
{
    return static_cast<int>(Instance()->attachedInstances.size());
}

void RuntimeManager::UpdateAttachedInstances()
{
    std::erase_if(attachedInstances, [](const AttachedInstance& attached) {
        EventInstanceProxy* const event = attached.instance.get();
        const Transform* const object = attached.transform.Get();
        if (!event || !object) return true;
        PlaybackState state = PlaybackState::STOPPED;
        event->getPlaybackState(state);
        if (state == PlaybackState::STOPPED) return true;
        // While its bank is loading the event waits there, and is to begin where its object has come to.
        const bool waits = !event->InstIsValid() && !event->IsRemoteEvent() && attached.instance.use_count() > 1;
        if (!waits && !event->isValid()) return true;

        event->set3DAttributes(RuntimeUtils::To3DAttributes(*object, attached.rigidBody.Get()));
        return false;
    });
}

Bus RuntimeManager::GetBus(std::string_view path)
{
    Bus bus;
    SoundSystem* const system = StudioSystem();
    if (!system || system->GetBus(path, bus) != SoundResult::OK) GameLog::DevError("FMOD Studio bus not found '{0}'", path);
    return bus;
}

Vca RuntimeManager::GetVCA(std::string_view path)
{
    Vca vca;
    SoundSystem* const system = StudioSystem();
    if (!system || system->GetVca(path, vca) != SoundResult::OK) GameLog::Error("FMOD Studio VCA not found '{0}'", path);
    return vca;
}

void RuntimeManager::SetBusVolume(std::string_view path, float volume)
{
    if (IsValid())
        ApplyBusVolume(path, volume);
    else
        busVolCache[std::string(path)] = volume;
}

void RuntimeManager::SetBusMute(std::string_view path, bool mute)
{
    if (IsValid()) ApplyBusMute(path, mute);
    busMuteCache[std::string(path)] = mute;
}

void RuntimeManager::ApplyBusVolume(std::string_view path, float volume)
{
    const Bus bus = GetBus(path);
    if (bus.HasHandle())
        bus.SetVolume(volume * volume);
    else if (GameLog::DevErrorEnabled())
        GameLog::LogDevError("FMOD", Format("Can't found bus: {0}", path));
}

void RuntimeManager::ApplyBusMute(std::string_view path, bool mute)
{
    const Bus bus = GetBus(path);
    if (bus.HasHandle())
        bus.SetMute(mute);
    else if (GameLog::DevErrorEnabled())
        GameLog::LogDevError("FMOD", Format("Can't found bus: {0}", path));
}

/// Mutes are kept: the next start applies them again.
void RuntimeManager::ApplyBusMuteCache()
{
    for (const auto& [path, mute] : busMuteCache) ApplyBusMute(path, mute);
}

void RuntimeManager::ApplyBusVolCache()
{
    for (const auto& [path, volume] : busVolCache) ApplyBusVolume(path, volume);
    busVolCache.clear();
}

/// Their channel groups exist from now on, even while nothing plays on them.
void RuntimeManager::LockImportantBus()
{
    for (const char* path : {"bus:/Music", "bus:/Sound", "bus:/Dialog", "bus:/PlayMusic"}) {
        if (const Bus bus = GetBus(path); bus.HasHandle()) bus.LockChannelGroup();
    }
}

void RuntimeManager::PauseAllEvents(bool paused)
{
    if (!IsValid()) return;
    if (const Bus master = GetBus(Master); master.IsValid()) master.SetPaused(paused);
}

void RuntimeManager::MuteAllEvents(bool muted)
{
    if (!IsValid()) return;
    if (const Bus master = GetBus(Master); master.IsValid()) master.SetMute(muted);
}

}
