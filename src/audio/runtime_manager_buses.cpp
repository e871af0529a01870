/*
 * Sets volume, mute and pause on FMOD buses and remembers them, because the buses go when their
 * banks are unloaded. InitBankEnv calls RestoreBuses once the banks are in, and that applies what
 * was remembered. A bus volume or mute set before the sound system is valid is only remembered and
 * takes effect then.
 */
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

// FMOD gets the square, so 0.5 sets 0.25. busVolCache keeps the plain 0.5, or RestoreBuses would
// square it again, to 0.0625.
bool ApplyVolume(std::string_view path, float volume)
{
    return BusToSet(path).SetVolume(volume * volume) == SoundResult::OK;
}

/// Allocates only for a new path: a running fade sets a volume in every frame.
template <class T>
void Keep(std::map<std::string, T, std::less<>>& cache, std::string_view path, T value)
{
    if (const auto kept = cache.find(path); kept != cache.end())
        kept->second = value;
    else
        cache.emplace(path, value);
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
    // With a valid system, a volume that couldn't be applied isn't remembered, and the former one
    // stays.
    if (!IsValid() || ApplyVolume(path, volume)) Keep(busVolCache, path, volume);
}

void RuntimeManager::SetBusMute(std::string_view path, bool mute)
{
    if (IsValid()) BusToSet(path).SetMute(mute);
    Keep(busMuteCache, path, mute);
}

void RuntimeManager::RestoreBuses()
{
    for (const auto& [path, mute] : busMuteCache) BusToSet(path).SetMute(mute);
    for (const auto& [path, volume] : busVolCache) ApplyVolume(path, volume);
    // These come last, so that muting everything wins over an entry for the master bus in
    // busMuteCache.
    if (isAllPaused) PauseAllEvents(true);
    if (isAllMuted) MuteAllEvents(true);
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
    // The flag is set inside the call, so without a valid system it keeps its former value.
    if (IsValid()) GetBus(Master).SetPaused(isAllPaused = paused);
}

void RuntimeManager::MuteAllEvents(bool muted)
{
    if (IsValid()) GetBus(Master).SetMute(isAllMuted = muted);
}

}
