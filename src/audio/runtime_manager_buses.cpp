#include "audio/runtime_manager.h"
#include "core/game_log.h"

namespace Draxen::Audio
{

namespace
{

constexpr char Master[] = "bus:/";

/// A missing bus is logged, and setting something on it has no effect.
Bus BusToSet(std::string_view path)
{
    const Bus bus = RuntimeManager::GetBus(path);
    if (!bus.HasHandle() && GameLog::DevErrorEnabled()) GameLog::LogDevError("FMOD", Format("Can't found bus: {0}", path));
    return bus;
}

void ApplyVolume(std::string_view path, float volume)
{
    BusToSet(path).SetVolume(volume * volume);
}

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
        ApplyVolume(path, volume);
    else
        busVolCache[std::string(path)] = volume;
}

void RuntimeManager::SetBusMute(std::string_view path, bool mute)
{
    if (IsValid()) BusToSet(path).SetMute(mute);
    busMuteCache[std::string(path)] = mute;
}

/// Mutes are kept: the next start applies them again.
void RuntimeManager::ApplyBusMuteCache()
{
    for (const auto& [path, mute] : busMuteCache) BusToSet(path).SetMute(mute);
}

void RuntimeManager::ApplyBusVolCache()
{
    for (const auto& [path, volume] : busVolCache) ApplyVolume(path, volume);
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
