/*
 * Reports the object's place to the sound system as one numbered listener, at once when enabled
 * and then in every fifth Update, with the main camera's rotation.
 */
#include "audio/studio_listener.h"

#include "audio/runtime_manager.h"
#include "host/object/describe.h"
#include "host/physics/body.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"

namespace Draxen::Audio
{

void StudioListener::OnEnable()
{
    // The clamped number is kept in heardAs, so OnDisable clears the same flag even if
    // ListenerNumber has changed since.
    heardAs = ListenerNumber = std::clamp(ListenerNumber, 0, SoundSystem::MostListeners - 1);
    rigidBody = gameObject().GetComponent<Body>();
    RuntimeManager::HasListener[heardAs] = true;
    RuntimeManager::SetListenerLocation(transform(), rigidBody.Get(), heardAs);
}

void StudioListener::OnDisable()
{
    RuntimeManager::HasListener[heardAs] = false;
}

void StudioListener::Update()
{
    // The count starts at -1, so the very first Update passes, then the sixth.
    if (++updateCount % UPDATE_INTERVAL) return;
    if (!mainCamera) mainCamera = Camera::Main();
    if (mainCamera) transform().SetRotation(mainCamera->transform().rotation());
    RuntimeManager::SetListenerLocation(transform(), rigidBody.Get(), heardAs);
}

void StudioListener::Describe(TypeBuilder<StudioListener>& t)
{
    t.Name("Host.Sound.StudioListener").Base<Component>();
    t.Saved("ListenerNumber", &StudioListener::ListenerNumber);
}

static const Registered<StudioListener> registered;

}
