#pragma once

#include "render/postprocess/post_process_animation_adapter.h"
#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

// Effects of the uber pass that treat parts of the picture differently.

class PostProcessLayer;

enum class OutlineType : int { HIGH, NORMAL };
using OutlineTypeParameter = ParameterOverride<OutlineType>;

/// Draws the edges in the scene's depth.
class Outline : public PostProcessEffectSettings
{
public:
    OutlineTypeParameter type{OutlineType::HIGH};  // kept in profiles: it is always drawn as `NORMAL`
    ColorParameter edgeColor{Color::White}, nonEdgeColor{Color::Black};
    FloatParameter sampleRange{1}, depthThreshold{0.4f}, depthArea{0};

    void OverrideWithAnimation(const PostProcessAnimationAdapter::OutlineModel& model);

    static void Describe(TypeBuilder<Outline>& t);
};

/// A transition that spreads from a point of the world.
class DissolveConvert : public PostProcessEffectSettings
{
public:
    FloatParameter depthOn{1};
    ColorParameter edgeColor{{0.5f, 0.5f, 0.5f, 0}};
    TextureParameter maskNoise;
    FloatParameter maskUV{1};
    FloatParameter masklength{0};  // the progress, 0 to 1
    FloatParameter maskedge{0}, maskedgeStrength{1};
    Vector4Parameter position;

    void OverrideWithAnimation(const PostProcessAnimationAdapter::DissolveConvertModel& model)
    {
        enabled.Override(model.enabled);
    }

    static void Describe(TypeBuilder<DissolveConvert>& t);
};

/// Spares the pixels with a stencil value. It draws nothing and isn't blended: it sets the layer's own switches.
class Stencil : public PostProcessEffectSettings
{
public:
    IntParameter stencilRef{0}, stencilReadMask{0};

    Ref<PostProcessLayer> postProcessLayer();  // of the main camera; looked up once
    void OverrideWithAnimation(const PostProcessAnimationAdapter::StencilModel& model);
    void SwitchOff();

    static void Describe(TypeBuilder<Stencil>& t);

protected:
    void OnEnding() override { SwitchOff(); }

private:
    Ref<PostProcessLayer> layer;
};

}
