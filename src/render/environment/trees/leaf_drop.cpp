/*
 * Feeds wind and the player's position to a leaf particle system and its material. A second after
 * each enabling, `SetParticleValue` finds the system, fills the material and starts the leaves.
 * From then on `Update` turns the wind level into a rate, passes on the player's position and
 * writes the rate to the system. The force field's vector is shared: its first three components
 * follow the player, the fourth holds the strength.
 */
#include "render/environment/trees/leaf_drop.h"

#include "host/object/describe.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "render/environment/helpers.h"
#include "render/environment/surroundings.h"
#include "render/property_id.h"
#include "weather/weather_context.h"

namespace Draxen
{

static PropertyId ForceField()
{
    return "_ForceFieldPositionForceOnLeaf"_id;  // the player's place, and the strength
}

/// At every showing: hiding the object ends the routine and the leaves.
void LeafDrop::OnEnable()
{
    // Kept so that `StopButtonOn` can end the wait.
    binding = StartRoutine(BindAfterASecond());
}

Routine LeafDrop::BindAfterASecond()
{
    co_await WaitSeconds{1};
    SetParticleValue();
}

void LeafDrop::SetParticleValue()
{
    // Replaces a system that was set before; without one on this object `leafPar` becomes null and
    // `Update` rests.
    leafPar = gameObject().GetComponent<ParticleSystem>();
    if (!leafPar) return;
    const Ref<ParticleRenderer> renderer = gameObject().GetComponent<ParticleRenderer>();
    leafParMaterial = renderer ? renderer->sharedMaterial() : nullptr;
    if (leafParMaterial) {
        const PropertyId rotation = "_LeafRotateRadiusHeightBottom"_id;
        const Vector4 field = leafParMaterial->GetVector(ForceField()), radius = leafParMaterial->GetVector(rotation);
        const Vector3 place = transform().position();
        // Only the strength is new here; the position stays until `SetPlayerPosition` writes it.
        leafParMaterial->SetVector(ForceField(), {field.x, field.y, field.z, windForceOnLeaf});
        leafParMaterial->SetVector(
            rotation, {radius.x, radius.y, static_cast<float>(windForceHeight), static_cast<float>(windForceBottom)});
        leafParMaterial->SetVector("_ParticleSystemPos"_id, AsVector4(place));
        // Holds the ground's height, then the object's x and z; the fourth value is kept.
        leafPar->customData = {planeOffset, place.x, place.z, leafPar->customData.w};
    }
    SetWindType();
    leafPar->Play();
}

void LeafDrop::SetWindType()
{
    // Overwrites the saved `rateOverTime`, so that one lasts only until the first call.
    switch (windType) {
        case WindType::noWind: rateOverTime = 1; break;
        case WindType::smallWind: rateOverTime = 2; break;
        case WindType::bigWind: rateOverTime = 6; break;
    }
}

void LeafDrop::SetPlayerPosition(Vector3 position)
{
    if (!leafParMaterial) SetParticleValue();
    // Reads the strength back from the material, since setting the vector replaces all four
    // components.
    if (leafParMaterial)
        leafParMaterial->SetVector(ForceField(),
                                   {position.x, position.y, position.z, leafParMaterial->GetVector(ForceField()).w});
}

void LeafDrop::Update()
{
    if (!leafPar) return;
    const auto wind = static_cast<WindType>(Weather::WeatherContext::windLevel);
    // A level outside the three known ones keeps the last wind and its rate.
    if (wind >= WindType::noWind && wind <= WindType::bigWind) {
        windType = wind;
        SetWindType();
    }
    if (!thePlayer) thePlayer = MainPlayerBody();
    if (thePlayer) SetPlayerPosition(thePlayer->position());
    // Checked again because `SetPlayerPosition` may bind anew and leave `leafPar` null.
    if (leafPar) leafPar->emission.rateOverTime = rateOverTime;
}

void LeafDrop::StopButtonOn()
{
    // A binding still waiting would otherwise play the leaves after this stop.
    StopRoutine(binding);
    if (leafPar) leafPar->Stop();
}

void LeafDrop::DoEmit()
{
    if (leafPar && rateOverTime > 0) leafPar->Play();
}

void LeafDrop::Describe(TypeBuilder<LeafDrop>& t)
{
    t.Name("LeafDrop").Base<Component>();
    t.Saved("windForceOnLeaf", &LeafDrop::windForceOnLeaf);
    t.Saved("windType", &LeafDrop::windType);
    t.Saved("windForceHeight", &LeafDrop::windForceHeight);
    t.Saved("windForceBottom", &LeafDrop::windForceBottom);
    t.Saved("planeOffset", &LeafDrop::planeOffset);
    t.Saved("rateOverTime", &LeafDrop::rateOverTime);
    t.Saved("leafPar", &LeafDrop::leafPar);
    t.Method<Access::None>("PlayButtonOn", &LeafDrop::PlayButtonOn);
    t.Method<Access::None>("StopButtonOn", &LeafDrop::StopButtonOn);
    t.Method<Access::None>("DoEmit", &LeafDrop::DoEmit);
}

static const Registered<LeafDrop> registered;

}
