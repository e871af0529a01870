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
    if (const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>()) ownMaterial = renderer->sharedMaterial();
}

void FoceanCulling::OnEnable()
{
    if (ownMaterial) current.Join(this);
}

void FoceanCulling::ChangeOceanRend()
{
    if (const Ref<Material> material = current ? current->ownMaterial : nullptr)
        FastOcean::SetOceanPasses(*material, cullFront || UnderWaterSpace::UnderWaterSet::isUnderWater);
}

void FoceanCulling::OnDisable()
{
    if (ownMaterial) {
        ownMaterial->SetShaderPassEnabled("Always", true);
        ownMaterial->SetShaderPassEnabled("ForwardBase", true);
    }
    current.Leave(this);
}

void FoceanCulling::Describe(TypeBuilder<FoceanCulling>& t)
{
    t.Name("FoceanCulling").Base<Component>();
}

static const Registered<FoceanCulling> registered;

}
