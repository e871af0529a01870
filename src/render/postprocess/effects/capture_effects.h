#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

// Effects that take the picture for use elsewhere, and leave it as it is.

/// Publishes a blurred copy as "_GrabUI", for panels of frosted glass. Only with fast approximate anti-aliasing.
class FrostGlass : public PostProcessEffectSettings
{
public:
    FloatParameter blurSize{2};                  // kept in profiles, not applied
    IntParameter blurStep{4};                    // 0 to 6
    ColorParameter glassColor{{0, 0, 0, 0.2f}};  // kept in profiles, not applied

    static void Describe(TypeBuilder<FrostGlass>& t);
};

/// Puts one picture onto an object that then shatters, and shows that object.
class ScreenCrush : public PostProcessEffectSettings
{
public:
    TransformParameter screenEffectObjRoot;

    static void Describe(TypeBuilder<ScreenCrush>& t);
};

}
