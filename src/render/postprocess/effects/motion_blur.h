/*
 * Settings of the motion blur, with the test that decides whether it runs.
 */
#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// Smears what moves, along its motion vectors.
class MotionBlur : public PostProcessEffectSettings
{
public:
    // Divided by 360 to scale the velocities: 270 gives 0.75.
    FloatParameter shutterAngle{270};  // degrees
    IntParameter sampleCount{10};

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;

    static void Describe(TypeBuilder<MotionBlur>& t);
};

}
