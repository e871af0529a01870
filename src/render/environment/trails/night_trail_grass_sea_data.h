#pragma once

#include "app/const/res_const.h"
#include "core/names.h"
#include "host/maths/color.h"
#include "host/object/data_asset.h"

namespace Draxen
{

/// How the trail in the grass looks. Lengths are in world units.
struct TrailSettings {
    int flowmapResolution = 128;  // texels a side
    float trailWidth = 1;
    float coverAreaLength = 20;  // side of the square that the texture covers
    float validHeight = 0.5f;    // higher above the ground the player leaves no trail
    Color colorForTrailMixed = Color::Black;
    float trailStrength = 1, trailBrightness = 1;
    bool effectOn = false;
    bool effectDependOnTerrainEnabled = false;  // its particles rise only from grass
    std::string effectPath = ResEffectConst::EFFECT_NIGHT_TRAIL;
};

class NightTrailGrassSeaData : public DataAsset, public TrailSettings
{
public:
    static void Describe(TypeBuilder<NightTrailGrassSeaData>& t);
};

}
