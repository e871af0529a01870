#include "render/environment/ocean/focean_grid.h"

#include "effects/third_lib_const.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/environment/ocean/ocean_material.h"

namespace FastOcean
{

void FOceanGrid::OnEnable()
{
    gameObject().layer = Draxen::ThirdLibConst::LAYER_WATER;
}

void FOceanGrid::DetermineWavesDir(Material& material) const
{
    const Vector4 tiling = material.GetVector("_FoamTiling"_id);
    const Vector2 drift = Vector2{waterMotion.x, waterMotion.y} * -Time::time;
    material.SetVector("_FoamDirection"_id, {drift.x * tiling.z, drift.y * tiling.z, drift.x * tiling.w, drift.y * tiling.w});
}

void FOceanGrid::DetermineFoam(Material& material) const
{
    const float green = material.GetFloat("_FoamGSpeed"_id) * Time::time, blue = material.GetFloat("_FoamBSpeed"_id) * Time::time;
    const float foam = material.GetVector("_Foam"_id).w;
    const float swell = std::abs(2 * Mathx::Repeat(blue, 1) - 1), counterSwell = std::abs(Mathx::Repeat(blue + 0.5f, 1) - 0.5f);
    material.SetVector("_FoamTime"_id, {green, swell, foam * std::min(swell + 0.25f, 1.0f), foam * counterSwell});
}

void FOceanGrid::Describe(TypeBuilder<FOceanGrid>& t)
{
    t.Name("FastOcean.FOceanGrid").Base<Component>();
    t.Saved("waterMotion", &FOceanGrid::waterMotion);
}

static const Registered<FOceanGrid> registered;

}
