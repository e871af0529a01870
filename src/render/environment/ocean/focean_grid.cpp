/*
 * Computes the drift and the pulse of the foam from time and the material's own settings, and
 * writes them back into that material when a caller asks.
 */
#include "render/environment/ocean/focean_grid.h"

#include "effects/third_lib_const.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time_phase.h"
#include "render/environment/ocean/ocean_material.h"

namespace FastOcean
{

static constexpr int WholeTextures = 256;  // after which coordinates may begin anew

void FOceanGrid::OnEnable()
{
    gameObject().layer = Draxen::ThirdLibConst::LAYER_WATER;
}

void FOceanGrid::DetermineWavesDir(Material& material) const
{
    const Vector4 tiling = material.GetVector("_FoamTiling"_id);
    // The result holds two drifts: x and y for the scale tiling.z, z and w for the scale tiling.w.
    const auto drift = [](float motion, float scale) { return TimePhase(-double{motion} * scale, WholeTextures); };
    material.SetVector("_FoamDirection"_id, {drift(waterMotion.x, tiling.z), drift(waterMotion.y, tiling.z),
                                             drift(waterMotion.x, tiling.w), drift(waterMotion.y, tiling.w)});
}

void FOceanGrid::DetermineFoam(Material& material) const
{
    const float green = TimePhase(material.GetFloat("_FoamGSpeed"_id), WholeTextures);
    const float blue = TimePhase(material.GetFloat("_FoamBSpeed"_id), 1);
    const float foam = material.GetVector("_Foam"_id).w;
    // The two pulses oppose each other: at blue 0 swell is 1 and counterSwell 0, at 0.25 they are
    // 0.5 and 0.25, at 0.5 they are 0 and 0.5. The swell's foam strength goes no lower than a
    // quarter of foam.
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
