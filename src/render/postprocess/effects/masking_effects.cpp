/*
 * Prepares the outline, the dissolve transition and the stencil mask. The first two draw nothing
 * themselves: they switch on a keyword and fill properties of the shared uber sheet, and the
 * picture changes when that sheet is drawn. The stencil bypasses the sheet and passes its request
 * straight to the layer on the main camera. Animation models can replace the settings of the
 * outline and the stencil.
 */
#include "render/postprocess/effects/masking_effects.h"

#include "host/scene/game_object.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

// ---- Outline

static void RenderOutline(Outline& settings, PostProcessRenderContext& context)
{
    // Written into the settings themselves, so a type loaded from a profile lasts only until the
    // first render.
    settings.type.value = OutlineType::NORMAL;
    PropertySheet& uber = *context.uberSheet;
    uber.EnableKeyword("OUTLINE_EFFECT");
    uber.properties.SetColor("_EdgeColor"_id, settings.edgeColor);
    uber.properties.SetColor("_NonEdgeColor"_id, settings.nonEdgeColor);
    uber.properties.SetFloat("_SampleRange"_id, settings.sampleRange);
    uber.properties.SetFloat("_DepthThreshold"_id, settings.depthThreshold);
    uber.properties.SetFloat("_DepthArea"_id, settings.depthArea);
}

void Outline::OverrideWithAnimation(const PostProcessAnimationAdapter::OutlineModel& model)
{
    // The model covers everything but the type, which rendering sets anyway.
    enabled.Override(model.enabled);
    edgeColor.Override(model.edgeColor);
    nonEdgeColor.Override(model.nonEdgeColor);
    sampleRange.Override(model.sampleRange);
    depthThreshold.Override(model.depthThreshold);
    depthArea.Override(model.depthArea);
}

void Outline::Describe(TypeBuilder<Outline>& t)
{
    DescribeEffect<StatelessRenderer<Outline, RenderOutline, DepthTexture>>(t, "Host.PostProcessing.Outline", "Outline");
    t.Saved("type", &Outline::type);
    t.Saved("edgeColor", &Outline::edgeColor);
    t.Saved("nonEdgeColor", &Outline::nonEdgeColor);
    t.Saved("sampleRange", &Outline::sampleRange);
    t.Saved("depthThreshold", &Outline::depthThreshold);
    t.Saved("depthArea", &Outline::depthArea);
}

// ---- DissolveConvert

static void RenderDissolveConvert(DissolveConvert& settings, PostProcessRenderContext& context)
{
    PropertySheet& uber = *context.uberSheet;
    uber.EnableKeyword("DISSOLVE_CONVERT");
    // Without a noise texture the property is left untouched instead of being set to null.
    if (settings.maskNoise.value) uber.properties.SetTexture("_DissolveConvertNoiseTex"_id, settings.maskNoise.value.Get());
    uber.properties.SetFloat("_DissolveConvertDepthOn"_id, settings.depthOn);
    uber.properties.SetVector("_ObjectPosition"_id, settings.position);
    uber.properties.SetColor("_DissolveConvertEdgeColor"_id, settings.edgeColor);
    // Four scalars share one vector, so their order is part of the agreement with the shader:
    // scale, progress, edge, strength.
    uber.properties.SetVector("_DissolveConvertParams"_id,
                              {settings.maskUV, settings.masklength, settings.maskedge, settings.maskedgeStrength});
}

void DissolveConvert::Describe(TypeBuilder<DissolveConvert>& t)
{
    DescribeEffect<StatelessRenderer<DissolveConvert, RenderDissolveConvert>>(t, "Host.PostProcessing.DissolveConvert",
                                                                              "DissolveConvert");
    t.Saved("depthOn", &DissolveConvert::depthOn);
    t.Saved("edgeColor", &DissolveConvert::edgeColor);
    t.Saved("maskNoise", &DissolveConvert::maskNoise);
    t.Saved("maskUV", &DissolveConvert::maskUV);
    t.Saved("masklength", &DissolveConvert::masklength);
    t.Saved("maskedge", &DissolveConvert::maskedge);
    t.Saved("maskedgeStrength", &DissolveConvert::maskedgeStrength);
    t.Saved("position", &DissolveConvert::position);
}

// ---- Stencil

static void RenderStencil(Stencil&, PostProcessRenderContext&) {}

Ref<PostProcessLayer> Stencil::postProcessLayer()
{
    // A failed search is not remembered: with no main camera, or no layer on it, the result is
    // null and the next call tries again. Once found, the layer is kept, even if another camera
    // becomes the main one.
    if (!layer && Camera::Main()) layer = Camera::Main()->gameObject().GetComponent<PostProcessLayer>();
    return layer;
}

void Stencil::OverrideWithAnimation(const PostProcessAnimationAdapter::StencilModel& model)
{
    enabled.Override(model.enabled);
    stencilRef.Override(model.stencilRef);
    stencilReadMask.Override(model.stencilReadMask);
    // The call in the condition fills the member that is used after it. The request carries this
    // object, so the layer can tell who asks.
    if (postProcessLayer()) layer->AskForStencil(this, model);
}

void Stencil::SwitchOff()
{
    // No lookup here: if no layer was ever found, none was asked, and there is nothing to take
    // back. The default model replaces the earlier request.
    if (layer) layer->AskForStencil(this, {});
}

void Stencil::Describe(TypeBuilder<Stencil>& t)
{
    // The renderer template needs a function, hence the empty one.
    DescribeEffect<StatelessRenderer<Stencil, RenderStencil>>(t, "Host.PostProcessing.Stencil", "Stencil");
    t.Saved("stencilRef", &Stencil::stencilRef);
    t.Saved("stencilReadMask", &Stencil::stencilReadMask);
}

// Has to stand before the registration below, which uses the name: a specialisation must be
// declared before its first use.
template <>
constexpr const char* parameterName<OutlineTypeParameter> = "Host.PostProcessing.OutlineTypeParameter";

static const Registered<Outline, DissolveConvert, Stencil, OutlineTypeParameter> registered;

}
