/*
 * Hangs a particle prefab on a carrier and switches it by its emission rates. `Create` notes the
 * authored rates and silences the systems; `Emit` puts the rates back and `StopEmit` zeroes them.
 * After a failed load `emitters` is empty, so these calls do nothing.
 */
#include "render/environment/trails/trail_effect.h"

#include "core/game_log.h"
#include "host/assets/instantiate.h"
#include "host/particles/particle_system.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/shared_assets.h"

namespace Draxen
{

void TrailEffect::Create(std::string_view path, Transform& carrier)
{
    Destroy();
    prefab = SharedAssets::Load<GameObject>(path);
    if (!prefab) return GameLog::Debug("load flower sea trail effect failed");
    instance = Instantiate(prefab.Get(), Vector3::Zero, Quaternion::Identity, &carrier);
    instance->transform().SetLocalPosition(Vector3::Zero);

    std::vector<Ref<ParticleSystem>> systems;
    instance->Collect(systems, !instance->activeInHierarchy());
    // The rates must be noted before `StopEmit`, or `Emit` would later restore zeros.
    for (const auto& system : systems)
        emitters.push_back({system, system->emission.rateOverTime, system->emission.rateOverDistance});
    StopEmit();
}

void TrailEffect::Destroy()
{
    emitters.clear();
    DestroyOwned(instance);
    SharedAssets::Unload(std::exchange(prefab, nullptr));
}

void TrailEffect::Emit()
{
    for (const auto& [system, rateOverTime, rateOverDistance] : emitters) {
        // A system can be destroyed apart from this list, so each use checks it.
        if (!system) continue;
        system->emission.rateOverTime = rateOverTime;
        system->emission.rateOverDistance = rateOverDistance;
        // Needed after `Stop`, when restored rates alone wouldn't start the system again.
        if (system->state() != ParticleState::Playing) system->Play();
    }
}

void TrailEffect::StopEmit()
{
    for (const Emitter& emitter : emitters) {
        if (emitter.system) emitter.system->emission.rateOverTime = emitter.system->emission.rateOverDistance = 0;
    }
}

void TrailEffect::Stop()
{
    for (const Emitter& emitter : emitters) {
        if (emitter.system && emitter.system->state() == ParticleState::Playing) emitter.system->Stop();
    }
}

}
