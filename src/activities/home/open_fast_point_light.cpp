#include "activities/home/open_fast_point_light.h"

#include "host/object/describe.h"
#include "host/render/quality_settings.h"

namespace Draxen::Home
{

void OpenFastPointLight::Switch(bool on)
{
    QualitySettings::fastPointLights = QualitySettings::fastPointLightTiles = on;
}

void OpenFastPointLight::Describe(TypeBuilder<OpenFastPointLight>& t)
{
    t.Name("Draxen.Home.OpenFastPointLight").Base<Component>();
}

static const Registered<OpenFastPointLight> registered;

}
