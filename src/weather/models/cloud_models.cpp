/*
 * Lists the settings of both cloud domes once for two jobs: given a type builder, a list records
 * the stored names, and given two records and t, it computes their blend. A field left out of its
 * list is neither stored nor blended. Apart from the direction and the map, values are mixed
 * linearly without clamping t.
 */
#include "weather/models/cloud_models.h"

#include "weather/models/field_list.h"

namespace Draxen::Weather
{

void CloudSettings::Fields(FieldList<CloudSettings>& list)
{
    using S = CloudSettings;
    list.Name("Draxen.Weather.CloudModel.Settings");
    list.Lerp("color", &S::color);
    list.Lerp("shadowColor", &S::shadowColor);
    list.Lerp("cutout", &S::cutout);
    list.Lerp("thick", &S::thick);
    list.Lerp("tiling", &S::tiling);
    list.Lerp("soft", &S::soft);
    list.Lerp("sunColor", &S::sunColor);
    list.Lerp("sunBrightness", &S::sunBrightness);
    list.Lerp("sunRange", &S::sunRange);
    list.Lerp("sunBase", &S::sunBase);
    list.Lerp("sunRange1", &S::sunRange1);
    list.Lerp("sunRange2", &S::sunRange2);
    // From 350 to 10 degrees this turns 20 degrees through 0, where Lerp would swing back through
    // 180.
    list.Angle("moveDir", &S::moveDir);
    list.Lerp("moveSpeed", &S::moveSpeed);
}

void CloudV2Settings::Fields(FieldList<CloudV2Settings>& list)
{
    using S = CloudV2Settings;
    list.Name("Draxen.Weather.CloudV2Model.Settings");
    // The target's map is there even at t = 0, while the colours are still the start's.
    list.Target("cloudMap", &S::cloudMap);
    list.Lerp("ambientColor", &S::ambientColor);
    list.Lerp("lightColor", &S::lightColor);
    list.Lerp("cloudAlpha", &S::cloudAlpha);
    list.Lerp("cloudMask", &S::cloudMask);
    list.Lerp("scatterStep", &S::scatterStep);
    list.Lerp("scatterMultiplier", &S::scatterMultiplier);
    list.Lerp("attenuation", &S::attenuation);
    list.Lerp("rotateSpeed", &S::rotateSpeed);
}

template class WeatherModel<CloudSettings>;
template class WeatherModel<CloudV2Settings>;

static const Registered<CloudSettings, CloudModel, CloudV2Settings, CloudV2Model> registered;

}
