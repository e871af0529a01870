/*
 * Hands one on/off state to both the home's entry in FastPointLights and the tile flag of the
 * quality settings, so that the two stay in step.
 */
#include "activities/home/open_fast_point_light.h"

#include "host/object/describe.h"
#include "host/render/quality_settings.h"
#include "render/quality/fast_point_lights.h"

namespace Draxen::Home
{

void OpenFastPointLight::Switch(bool on)
{
    FastPointLights::Switch(FastPointLights::Home, on);
    QualitySettings::fastPointLightTiles = on;
}

void OpenFastPointLight::Describe(TypeBuilder<OpenFastPointLight>& t)
{
    t.Name("Draxen.Home.OpenFastPointLight").Base<Component>();
}

static const Registered<OpenFastPointLight> registered;

}
