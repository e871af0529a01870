/*
 * Keeps the effect types in one fixed table and turns an effect's type into its position there.
 */
#include "render/postprocess/effects/all_effects.h"

#include "render/postprocess/runtime_utilities.h"

#include <algorithm>

namespace Draxen::PostProcessing
{

template <class... T>
static constexpr std::array<const Type*, sizeof...(T)> typesOf{&typeOf<T>...};

/// A new effect is added here, and to its stage in post_process_layer_stages.cpp.
static constexpr auto effectTypes =
    typesOf<AmbientOcclusion, SunShafts, DepthOfField, Outline, Bloom, ColorGrading, Lut, UnderWater, Blindness,
            ChromaticAberration, DissolveConvert, ClearColorFilter, ColorFilter, FrostGlass, RadialBlur, ScreenCrush, Vignette,
            CinematicDOF, MotionBlur, DiaphragmDOF, SOGBloom, Wave, HBAO, GTAO, SSGI, Glitch, OIT, Stencil>;

std::span<const Type* const> RuntimeUtilities::GetAllEffectTypes()
{
    return effectTypes;
}

// Finds the type by address. The result is the position in `effectTypes`, or -1 if the type is not
// listed; a type inserted at the front moves the index of all the others up by one.
int RuntimeUtilities::EffectIndexOf(const Type& settingsType)
{
    const auto found = std::ranges::find(effectTypes, &settingsType);
    return found == effectTypes.end() ? -1 : static_cast<int>(found - effectTypes.begin());
}

}
