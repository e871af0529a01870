/*
 * Places particles of one effect instance by hand, at a given position and yaw. The constructor
 * lists the particle systems together with their authored settings, and the other methods mostly
 * walk that list, skipping systems that have been destroyed. Emitting and activating change those
 * settings, so Unload restores them before the effect goes back to its cache.
 */
#include "character/animation/step_emitter_item.h"

#include "core/engine/transform_ex.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"
#include "resources/caches/effect_cache.h"

namespace Draxen::Manager
{

// Gives a rotation only for billboards and shapes aligned to the world or to themselves; otherwise
// EmitParticle leaves the particle with its plain angle. A billboard turns the other way: 90
// degrees aligned to the world becomes (0, -90, 0).
static std::optional<Vector3> Rotation3D(const ParticleRenderer& renderer, float degrees)
{
    if (renderer.renderMode == ParticleRenderer::Billboard)
        degrees = -degrees;
    else if (renderer.renderMode != ParticleRenderer::Shape)
        return std::nullopt;

    if (renderer.alignment == ParticleRenderer::World) return Vector3{0, degrees, 0};
    if (renderer.alignment != ParticleRenderer::Local) return std::nullopt;
    // The world's up is brought into the renderer's space, so the turn stays about the vertical
    // even when the effect is tilted.
    return Quaternion::AngleAxis(degrees, renderer.transform().InverseTransformDirection(Vector3::Up)).EulerAngles();
}

static void EmitParticle(ParticleSystem& system, Vector3 position, float yaw)
{
    const float degrees = system.main.flipRotation == 1 ? -yaw : yaw;
    // The emission shape turns along with the particle, because applyShapeToPosition lets it shift
    // the position.
    system.shape.rotation.z = degrees;

    EmitParams params;
    params.position = position;
    params.rotation = degrees;
    params.applyShapeToPosition = true;
    if (const auto renderer = system.gameObject().GetComponent<ParticleRenderer>())
        params.rotation3D = Rotation3D(*renderer, degrees);
    // Bursts serve only as counts here, each at its highest value; a system without bursts emits
    // nothing.
    for (const ParticleBurst& burst : system.emission.bursts) system.Emit(params, Mathx::ToInt(burst.count.Highest()));
}

StepEmitterItem::StepEmitterItem(std::string path, Held<Load::EffectItem> effect)
    : assetPath(std::move(path)), effectItem(std::move(effect))
{
    std::vector<Ref<ParticleSystem>> systems;
    effectItem->targetObj->Collect(systems);
    for (const Ref<ParticleSystem>& system : systems)
        emitterUnits.push_back(
            {system, system->transform().localPosition(), system->main.ringBufferMode, system->shape.rotation.z});
    // The root stands at the emitted position itself, so it has no offset.
    if (const auto ofRoot = effectItem->targetObj->GetComponent<ParticleSystem>())
        emitterUnits.push_back({ofRoot, {}, ofRoot->main.ringBufferMode, ofRoot->shape.rotation.z});
}

// Defined here because the header only declares EffectItem. Restoring and returning the effect is
// left to Unload, which the owner has to call.
StepEmitterItem::~StepEmitterItem() = default;

void StepEmitterItem::SetActive(bool active)
{
    // Route effects keep the ring buffer mode they were authored with.
    if (routeEff) return;
    for (const EmitterUnit& unit : emitterUnits) {
        if (unit.ps) unit.ps->main.ringBufferMode = active ? RingBufferMode::PauseUntilReplaced : RingBufferMode::Disabled;
    }
}

void StepEmitterItem::SetLayer(int layer)
{
    TransformEx::ChangeLayersRecursively(*effectItem->target, layer);
}

void StepEmitterItem::SetVisible(bool visible)
{
    for (const EmitterUnit& unit : emitterUnits) {
        if (!unit.ps) continue;
        if (const auto renderer = unit.ps->gameObject().GetComponent<ParticleRenderer>()) renderer->SetEnabled(visible);
    }
}

void StepEmitterItem::Emit(Vector3 position, float yaw)
{
    const Quaternion heading = Quaternion::Euler(0, yaw, 0);
    for (const EmitterUnit& unit : emitterUnits) {
        // The offset turns with the yaw, which keeps the parts of the effect in place relative to
        // each other.
        if (unit.ps) EmitParticle(*unit.ps, position + heading * unit.posOffset, yaw);
    }
}

void StepEmitterItem::Clear(bool stop)
{
    for (const EmitterUnit& unit : emitterUnits) {
        if (unit.ps) stop ? unit.ps->Stop() : unit.ps->Clear();
    }
}

int StepEmitterItem::GetParticleCount() const
{
    int count = 0;
    for (const EmitterUnit& unit : emitterUnits) count += unit.ps ? unit.ps->particleCount() : 0;
    return count;
}

void StepEmitterItem::Unload()
{
    Clear(true);
    // Emptying the list first makes a second call harmless to the settings. They are restored
    // before Return, since the cache may hand the instance to another user.
    for (const EmitterUnit& unit : std::exchange(emitterUnits, {})) {
        if (!unit.ps) continue;
        unit.ps->main.ringBufferMode = unit.ringBufferMode;
        unit.ps->shape.rotation.z = unit.shapeRotation;
    }
    if (effectItem && Load::EffectCache::HasInstance()) Load::EffectCache::Instance().Return(effectItem);
    effectItem = nullptr;
}

}
