/*
 * Describes the trail's settings to the host as a data asset, giving each field the name it is
 * saved under.
 */
#include "render/environment/trails/night_trail_grass_sea_data.h"

#include "host/object/describe.h"

namespace Draxen
{

void NightTrailGrassSeaData::Describe(TypeBuilder<NightTrailGrassSeaData>& t)
{
    t.Name("NightTrailGrassSeaData").Base<DataAsset>();
    // The fields belong to `TrailSettings`, which `FlowmapComponent` inherits too, so a setting
    // added there also needs a line here to be saved.
    t.Saved("flowmapResolution", &TrailSettings::flowmapResolution);
    t.Saved("trailWidth", &TrailSettings::trailWidth);
    t.Saved("coverAreaLength", &TrailSettings::coverAreaLength);
    t.Saved("validHeight", &TrailSettings::validHeight);
    t.Saved("colorForTrailMixed", &TrailSettings::colorForTrailMixed);
    t.Saved("trailStrength", &TrailSettings::trailStrength);
    t.Saved("trailBrightness", &TrailSettings::trailBrightness);
    t.Saved("effectOn", &TrailSettings::effectOn);
    t.Saved("effectDependOnTerrainEnabled", &TrailSettings::effectDependOnTerrainEnabled);
    t.Saved("effectPath", &TrailSettings::effectPath);
}

static const Registered<NightTrailGrassSeaData> registered;

}
