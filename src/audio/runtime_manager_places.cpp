/*
 * Places listeners and events in the world by the transforms of scene objects.
 * AttachInstanceToGameObject only adds to a list; UpdateAttachedInstances moves each event to its
 * object and has to be called regularly for the sound to follow. It also drops entries whose event
 * has stopped or whose object has gone.
 */
#include "audio/runtime_manager.h"
#include "audio/runtime_utils.h"
#include "host/physics/body.h"
#include "host/scene/transform.h"

namespace Draxen::Audio
{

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
    // An event attached twice has two entries, and DetachInstanceFromGameObject removes the first
    // of them.
    Instance()->attachedInstances.push_back({event, transform, rigidBody});
}

void RuntimeManager::DetachInstanceFromGameObject(const EventInst& event)
{
    std::vector<AttachedInstance>& all = Instance()->attachedInstances;
    const auto found = std::find_if(all.begin(), all.end(), [&](const AttachedInstance& a) { return a.instance == event; });
    if (found != all.end()) all.erase(found);
}

/// For what is heard at a place and never ends by itself.
static bool EndsWithItsObject(const EventInstanceProxy& event)
{
    if (const std::string& path = event.eventPath(); !path.empty())
        return RuntimeManager::GetEventIs3D(path) && !RuntimeManager::GetEventIsOneShot(path);
    EventDescription description;
    event.getDescription(description);
    // If FMOD can't answer, both stay false and the event isn't stopped.
    bool is3D = false, isOneShot = false;
    description.Is3D(is3D);
    description.IsOneShot(isOneShot);
    return is3D && !isOneShot;
}

void RuntimeManager::UpdateAttachedInstances()
{
    std::erase_if(attachedInstances, [](const AttachedInstance& attached) {
        EventInstanceProxy* const event = attached.instance.get();
        const Transform* const object = attached.transform.Get();
        // A looping 3D sound would play on at its last place, so it is faded out. Other events
        // lose their entry but play to their end.
        if (event && !object && EndsWithItsObject(*event)) event->stop(StopMode::ALLOWFADEOUT);
        if (!event || !object) return true;
        // A query that fails without setting the state also counts as stopped, and the entry goes.
        PlaybackState state = PlaybackState::STOPPED;
        event->getPlaybackState(state);
        if (state == PlaybackState::STOPPED) return true;  // one that waits for its bank is starting, and stays

        event->set3DAttributes(RuntimeUtils::To3DAttributes(*object, attached.rigidBody.Get()));
        return false;
    });
}

}
