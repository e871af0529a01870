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
        if (state == PlaybackState::STOPPED) return true;  // one that waits for its bank is starting, and stays

        event->set3DAttributes(RuntimeUtils::To3DAttributes(*object, attached.rigidBody.Get()));
        return false;
    });
}

}
