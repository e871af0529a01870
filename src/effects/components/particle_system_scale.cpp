/*
 * On enabling, this gathers the particle renderers whose shader is in the supported list. Each
 * frame it then hands them the z scale that its own object has in the world.
 */
#include "effects/components/particle_system_scale.h"

#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen
{

static const PropertyKey GLOBAL_SCALE_Z_ID("_GlobalScaleZ");

void ParticleSystemScale::OnEnable()
{
    gameObject().Collect(rendererList);
    // The filter runs only here, so a material that is swapped later counts from the next
    // enabling. The order of the tests matters: the shader's name is read last, once material and
    // shader are known to exist.
    std::erase_if(rendererList, [](const Ref<Renderer>& renderer) {
        const Ref<Material> material = renderer->sharedMaterial();
        return !renderer->gameObject().GetComponent<ParticleSystem>() || !material || !material->shader() ||
               std::ranges::count(supportedShaders, material->shader()->name) == 0;
    });
}

void ParticleSystemScale::Update()
{
    const float globalScaleZ = transform().worldScale().z;
    for (const Ref<Renderer>& renderer : rendererList) {
        if (renderer) renderer->EditBlock().SetFloat(GLOBAL_SCALE_Z_ID, globalScaleZ);
    }
}

void ParticleSystemScale::Describe(TypeBuilder<ParticleSystemScale>& t)
{
    t.Name("ParticleSystemScale").Base<Component>();
}

static const Registered<ParticleSystemScale> registered;

}
