#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

class DepthOfField;

/// A depth of field around a focus plane, with a round blur at half size and, with a texture, sprites for bright spots.
class CinematicDOF : public PostProcessEffectSettings
{
public:
    BoolParameter visualizeFocus{false};
    BoolParameter dilateNearBlur{true};        // the near blur spreads over what is sharp
    FloatParameter focusPlane{20}, range{35};  // metres, as are the falloffs
    FloatParameter nearFalloff{15}, farFalloff{50};
    FloatParameter nearBlurRadius{0.5f}, farBlurRadius{0.5f};  // pixels at 720 lines

    // The sprites.
    TextureParameter texture;
    FloatParameter scale{1}, intensity{50}, threshold{2}, spawnHeuristic{0.15f};

    void OverrideWithDOF(const DepthOfField& mobileSettings);

    static void Describe(TypeBuilder<CinematicDOF>& t);
};

}
