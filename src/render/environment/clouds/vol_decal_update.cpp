/*
 * Gives a decal material the matrix from world space to this object's space. It is sent once at
 * the start, and again on each update if `bNeedUpdate` is set, which an object that moves needs.
 */
#include "render/environment/clouds/vol_decal_update.h"

#include "host/object/describe.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "render/property_id.h"

namespace Draxen
{

void VolDecalUpdate::Start()
{
    const Ref<ParticleRenderer> renderer = gameObject().GetComponent<ParticleRenderer>();
    // Without both particle components the saved `decalMaterial` stays in place, and Update can
    // still send to it.
    if (!renderer || !gameObject().GetComponent<ParticleSystem>()) return;
    decalMaterial = renderer->material();
    SendPlacement();
}

void VolDecalUpdate::Update()
{
    if (bNeedUpdate) SendPlacement();
}

void VolDecalUpdate::SendPlacement() const
{
    if (decalMaterial) decalMaterial->SetMatrix("_W2O"_id, transform().worldToLocal());
}

void VolDecalUpdate::Describe(TypeBuilder<VolDecalUpdate>& t)
{
    t.Name("VolDecalUpdate").Base<Component>();
    t.Saved("decalMaterial", &VolDecalUpdate::decalMaterial);
    t.Saved("bNeedUpdate", &VolDecalUpdate::bNeedUpdate);
}

static const Registered<VolDecalUpdate> registered;

}
