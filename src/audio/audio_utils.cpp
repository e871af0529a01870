/*
 * Puts the sound runtime behind small helpers that take either an event's name or an instance. The
 * queries fill a local that already holds a fallback, so an instance that can't answer still
 * yields a usable value. The footstep, jump and fall names share one formatter but each has its
 * own static cache, so a name is built once per key and then handed out by reference.
 */
#include "audio/audio_utils.h"

#include "app/app_facade.h"
#include "audio/runtime_manager.h"
#include "audio/runtime_utils.h"
#include "core/text.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/scene/transform.h"
#include "script/lua_table.h"

namespace Draxen::Audio
{

using EventNames = std::unordered_map<int, std::string>;

// The returned reference outlives later insertions, because an unordered_map keeps its elements in
// place when it rehashes.
static const std::string& GetEventName(int key, EventNames& cache, std::string_view format)
{
    std::string& name = cache[key];
    // An empty string marks a key that operator[] has just inserted. Key 3 with the footstep
    // format becomes "event:/Fx/Character/CharacterFootSteps/ft_3".
    if (name.empty()) name = Format(format, key);
    return name;
}

EventInst AudioUtils::CreateEvent(std::string_view key, Vector3 position)
{
    const EventInst event = RuntimeManager::CreateInstanceProxy(key);
    // The place is set before the caller can start the event, so a 3D sound is heard from there at
    // once.
    if (event && CheckIs3D(key)) event->set3DAttributes(RuntimeUtils::To3DAttributes(position));
    return event;
}

PlaybackState AudioUtils::StateOf(const EventInstanceProxy& event)
{
    // The fallback counts as not playing in IsPlaying.
    PlaybackState state = PlaybackState::STOPPED;
    event.getPlaybackState(state);
    return state;
}

bool AudioUtils::CheckIs3D(std::string_view key)
{
    return RuntimeManager::GetEventIs3D(key);
}

bool AudioUtils::CheckIs3D(EventInstance event)
{
    EventDescription description;
    event.GetDescription(description);
    // Here the fallback is true, while CheckIsSnapshot falls back to false.
    bool is3D = true;
    description.Is3D(is3D);
    return is3D;
}

bool AudioUtils::CheckIsSnapshot(EventInstance event)
{
    EventDescription description;
    event.GetDescription(description);
    bool isSnapshot = false;
    description.IsSnapshot(isSnapshot);
    return isSnapshot;
}

bool AudioUtils::EndsByItself(std::string_view key)
{
    // The prefix test comes first, so a snapshot's name never reaches the one-shot lookup.
    return !CheckIsSnapshot(key) && RuntimeManager::GetEventIsOneShot(key);
}

void AudioUtils::SetParameter(const EventInst& event, const NameMap<float>& params)
{
    if (!event) return;
    for (const auto& [name, value] : params) event->setParameterByName(name, value);
}

NameMap<float> AudioUtils::ConvertParam(const LuaTable* table)
{
    NameMap<float> params;
    if (!table) return params;
    for (const auto& [name, value] : table->ToDictTable()) params[name.As<std::string>()] = value.As<float>();
    return params;
}

void AudioUtils::SetTimeline(const EventInst& event, float seconds)
{
    // The runtime counts in milliseconds: 1.5 seconds become 1500.
    if (IsPlaying(event)) event->setTimelinePosition(Mathx::ToInt(seconds * 1000));
}

float AudioUtils::GetTimeline(const EventInstanceProxy& event)
{
    int milliseconds = 0;
    event.getTimelinePosition(milliseconds);
    return static_cast<float>(milliseconds) / 1000;
}

Transform* AudioUtils::PlaceOfEntity(uint32_t entId)
{
    const auto entity = AppFacade::entityManager ? AppFacade::entityManager->GetEntity(entId) : nullptr;
    return entity ? entity->positionAgent.Get() : nullptr;
}

const std::string& AudioUtils::GetFootstepEventName(int key)
{
    static EventNames names;
    return GetEventName(key, names, "event:/Fx/Character/CharacterFootSteps/ft_{0}");
}

const std::string& AudioUtils::GetJumpEventName(int key)
{
    static EventNames names;
    return GetEventName(key, names, "event:/Fx/Character/CharacterFootSteps/JumpLand/jland_{0}");
}

const std::string& AudioUtils::GetFallEventName(int key)
{
    static EventNames names;
    return GetEventName(key, names, "event:/Fx/Character/CharacterBodyfall/bodyfall_{0}");
}

}
