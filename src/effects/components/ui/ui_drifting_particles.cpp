/*
 * Rewrites the velocity and rotation of each particle in LateUpdate, reading all of them into a
 * buffer and writing them back at the end. Without a wind field the push is 0 and the flakes just
 * fall.
 */
#include "effects/components/ui/ui_drifting_particles.h"

#include "effects/components/ui/ui_wind_field.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void UIDriftingParticles::Start()
{
    if (const Transform* parent = transform().parent()) field = parent->gameObject().InChildren<UIWindField>();
}

void UIDriftingParticles::LateUpdate()
{
    const auto system = gameObject().GetComponent<ParticleSystem>();
    if (!system) return;
    flakes.resize(static_cast<size_t>(system->particleCount()));
    system->ReadParticles(flakes);
    for (Particle& flake : flakes) {
        // The field is sampled by world x, so particles in local space are transformed first.
        const Vector3 place = system->main.worldSpace ? flake.position : transform().TransformPoint(flake.position);
        Drift(flake, field ? field->Sample(place.x, field->ratio) * wind : 0);
    }
    system->WriteParticles(flakes);
}

void UIDriftingParticles::Drift(Particle& flake, float push) const
{
    const Vector2 velocity{flake.velocity.x + push, flake.velocity.y - gravity};
    const float angle = flake.rotation.z * Mathx::DegreesToRadians, cosine = std::cos(angle), sine = std::sin(angle);
    // Splits the speed along and across the tilted flake, brakes each part by itself and turns the
    // sum back. With friction 1 and 0.5, a fall of 2 stays 2 for a flake on edge, drops to 1 for a
    // flat one, and at 45 degrees becomes 1.5 down and 0.5 sideways.
    const float along = friction.x * (velocity.x * cosine - velocity.y * sine);
    const float across = friction.y * (velocity.x * sine + velocity.y * cosine);
    flake.velocity = {cosine * along + sine * across, cosine * across - sine * along, 0};
    flake.angularVelocity.z = along * spin.x + across * spin.y + flake.angularVelocity.z * friction.z;
    flake.rotation.z += flake.angularVelocity.z;
}

void UIDriftingParticles::Describe(TypeBuilder<UIDriftingParticles>& t)
{
    t.Name("UIDriftingParticles").Base<Component>();
    t.Saved("friction", &UIDriftingParticles::friction);
    t.Saved("spin", &UIDriftingParticles::spin);
    t.Saved("gravity", &UIDriftingParticles::gravity);
    t.Saved("wind", &UIDriftingParticles::wind);
}

static const Registered<UIDriftingParticles> registered;

}
