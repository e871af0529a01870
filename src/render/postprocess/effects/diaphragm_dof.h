#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// A depth of field by compute shaders, whose blur has the shape of a lens's diaphragm.
class DiaphragmDOF : public PostProcessEffectSettings
{
public:
    BoolParameter autoFocus{false};  // the blur follows the lens; else the four distances below
    BoolParameter debugCoC{false};   // shows the circle of confusion
    FloatParameter focusDistance{10};
    IntParameter bladeCount{5};     // 3 to 11
    FloatParameter aperture{16};    // the f-number
    FloatParameter filmHeight{24};  // millimetres
    FloatParameter nearFocusStart{0}, nearFocusEnd{4}, farFocusStart{10}, farFocusEnd{20};
    FloatParameter nearMaxBlur{4}, farMaxBlur{8};
    BoolParameter highQualityFiltering{true};  // kept in profiles, not applied
    Vector2Parameter curvature;                // the f-numbers between which the shape goes from round to cornered
    FloatParameter anamorphism{0};             // -1 to 1
    FloatParameter barrelClipping{0};          // 0 to 1
    IntParameter nearSampleCount{5}, farSampleCount{7};

    bool IsNearLayerActive() const { return nearMaxBlur > 0; }
    bool IsFarLayerActive() const { return farMaxBlur > 0; }

    static void Describe(TypeBuilder<DiaphragmDOF>& t);
};

}
