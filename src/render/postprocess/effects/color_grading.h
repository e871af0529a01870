#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// All colour corrections, baked into one lookup texture for the uber shader.
class ColorGrading : public PostProcessEffectSettings
{
public:
    TextureParameter ldrLut;  // a strip such as 256 x 16, applied first
    FloatParameter ldrLutContribution{1};
    FloatParameter temperature{0}, tint{0};  // -100 to 100
    ColorParameter colorFilter{Color::White};
    FloatParameter hueShift{0};                   // degrees
    FloatParameter saturation{0}, brightness{0};  // -100 to 100, as is the contrast
    FloatParameter postExposure{0};               // kept in profiles, not applied
    FloatParameter contrast{0};

    // In per cent.
    FloatParameter mixerRedOutRedIn{100}, mixerRedOutGreenIn{0}, mixerRedOutBlueIn{0};
    FloatParameter mixerGreenOutRedIn{0}, mixerGreenOutGreenIn{100}, mixerGreenOutBlueIn{0};
    FloatParameter mixerBlueOutRedIn{0}, mixerBlueOutGreenIn{0}, mixerBlueOutBlueIn{100};

    Vector4Parameter lift{{1, 1, 1, 0}}, gamma{{1, 1, 1, 0}}, gain{{1, 1, 1, 0}};  // a colour and an offset

    SplineParameter masterCurve{Rising()}, redCurve{Rising()}, greenCurve{Rising()}, blueCurve{Rising()};
    SplineParameter hueVsHueCurve{Level(true)}, hueVsSatCurve{Level(true)};
    SplineParameter satVsSatCurve{Level(false)}, lumVsSatCurve{Level(false)};

    static void Describe(TypeBuilder<ColorGrading>& t);

private:
    static Spline Rising() { return {{{0, 0, 1, 1}, {1, 1, 1, 1}}, 0, false, 1}; }
    static Spline Level(bool loop) { return {{}, 0.5f, loop, 1}; }
};

}
