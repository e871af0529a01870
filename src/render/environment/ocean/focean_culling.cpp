/*
 * Sets the shader passes of the enabled oceans' materials by whether the view is under water. The
 * static list enabledOnes lets ChangeOceanRend reach them together; code that changes isUnderWater
 * or cullFront has to call it, as nothing here polls them.
 */
#include "render/environment/ocean/focean_culling.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/ocean/ocean_material.h"
#include "render/environment/water/under_water_set.h"

namespace Draxen
{

void FoceanCulling::OnEnable()
{
    if (const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>()) ownMaterial = renderer->sharedMaterial();
    enabledOnes.emplace_back(this);
    ChangeOceanRend();
}

void FoceanCulling::ChangeOceanRend()
{
    for (const auto& ocean : enabledOnes)
        if (ocean->ownMaterial)
            FastOcean::SetOceanPasses(*ocean->ownMaterial, cullFront || UnderWaterSpace::UnderWaterSet::isUnderWater);
}

void FoceanCulling::OnDisable()
{
    if (ownMaterial) {
        ownMaterial->SetShaderPassEnabled("Always", true);
        ownMaterial->SetShaderPassEnabled("ForwardBase", true);
    }
    // This one leaves the list first, or the call below would override the passes just restored.
    std::erase(enabledOnes, this);
    ChangeOceanRend();  // others may share the material
}

void FoceanCulling::Describe(TypeBuilder<FoceanCulling>& t)
{
    t.Name("FoceanCulling").Base<Component>();
}

static const Registered<FoceanCulling> registered;

}
