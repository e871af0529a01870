#include "render/environment/ocean/focean_culling.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/ocean/ocean_material.h"
#include "render/environment/water/under_water_set.h"

namespace Draxen
{

void FoceanCulling::Awake()
{
    if (const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>()) oceanMaterial = renderer->sharedMaterial();
}

void FoceanCulling::ChangeOceanRend()
{
    if (oceanMaterial) FastOcean::SetOceanPasses(*oceanMaterial, cullFront || UnderWaterSpace::UnderWaterSet::isUnderWater);
}

void FoceanCulling::OnDisable()
{
    if (!oceanMaterial) return;
    oceanMaterial->SetShaderPassEnabled("Always", true);
    oceanMaterial->SetShaderPassEnabled("ForwardBase", true);
}

void FoceanCulling::Describe(TypeBuilder<FoceanCulling>& t)
{
    t.Name("FoceanCulling").Base<Component>();
}

static const Registered<FoceanCulling> registered;

}
