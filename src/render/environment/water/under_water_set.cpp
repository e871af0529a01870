/*
 * Clears the static under-water flag when the component starts, then calls
 * FoceanCulling::ChangeOceanRend, which therefore runs with the flag already false.
 */
#include "render/environment/water/under_water_set.h"

#include "host/object/describe.h"
#include "render/environment/ocean/focean_culling.h"

namespace Draxen::UnderWaterSpace
{

void UnderWaterSet::Start()
{
    isUnderWater = false;
    FoceanCulling::ChangeOceanRend();
}

void UnderWaterSet::Describe(TypeBuilder<UnderWaterSet>& t)
{
    t.Name("Draxen.UnderWaterSpace.UnderWaterSet").Base<Component>();
}

static const Registered<UnderWaterSet> registered;

}
