/*
 * Feeds five screen effects into the shared uber shader: each one switches on its keyword and
 * fills in its shader values, and draws nothing itself. Effects without state of their own are
 * plain functions wrapped in StatelessRenderer, while the radial blur and the underwater effect
 * have renderer classes, as they have something to undo or let go when switched off. Animation can
 * write its values into the settings of three of them, which the render functions then read like
 * values from a profile. The Describe methods tie settings, renderer and saved names together.
 */
#include "render/postprocess/effects/distortion_effects.h"

#include "host/render/camera.h"
#include "host/render/graphics.h"
#include "host/scene/transform.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/settings/describe_effect.h"
#include "render/shader_values.h"

namespace Draxen::PostProcessing
{

// ---- ChromaticAberration

static void RenderChromaticAberration(ChromaticAberration& settings, PostProcessRenderContext& context)
{
    PropertySheet& uber = *context.uberSheet;
    // Progress scales the strength, so the shift disappears at a progress of 0. A progress of 0.5
    // and a strength of 4 give 0.002, which goes to the shader once with each sign.
    const float shift = 0.001f * settings.progress * settings.strength;
    uber.EnableKeyword("CHROMATIC_ABERRATION");
    uber.properties.SetVector("_RGBOffset"_id, {shift, shift, -shift, -shift});
    uber.properties.SetVector("_RGBValueOffset"_id, {settings.offsetR, settings.offsetG, 0, 0});
}

// Leaves offsetR and offsetG alone, so these two keep the profile's values during an animation.
void ChromaticAberration::OverrideWithAnimation(const PostProcessAnimationAdapter::ChromaticAberrationModel& model)
{
    enabled.Override(model.enabled);
    progress.Override(model.progress);
    strength.Override(model.strength);
    rgbOffset.Override(model.rgbOffset);
}

void ChromaticAberration::Describe(TypeBuilder<ChromaticAberration>& t)
{
    // The render function is a template argument, so the renderer type is bound to it at compile
    // time and needs no class of its own.
    DescribeEffect<StatelessRenderer<ChromaticAberration, RenderChromaticAberration>>(
        t, "Host.PostProcessing.ChromaticAberration", "Chromatic Aberration");
    t.Saved("progress", &ChromaticAberration::progress);
    t.Saved("strength", &ChromaticAberration::strength);
    t.Saved("rgbOffset", &ChromaticAberration::rgbOffset);
    t.Saved("offsetR", &ChromaticAberration::offsetR);
    t.Saved("offsetG", &ChromaticAberration::offsetG);
}

// ---- RadialBlur

namespace
{

// Needs a class because the blur also switches a mode of the dynamic resolution, which has to be
// switched off again when the effect ends.
class RadialBlurRenderer final : public EffectRenderer<RadialBlur>
{
public:
    using EffectRenderer::EffectRenderer;

    // Runs whether or not Render ever switched the mode on, as the renderer does not remember
    // that.
    void OnDisable() override { LowerResolution(false); }

    void Render(PostProcessRenderContext& context) override
    {
        if (context.dynamicResolution) LowerResolution(true);  // each time, as another camera's blur may have ended
        PropertySheet& uber = *context.uberSheet;
        uber.EnableKeyword("RADIAL_BLUR");
        uber.properties.SetFloat("_Strength"_id, settings.blurStrength);
        uber.properties.SetFloat("_SampleDist"_id, settings.sampleDistance);
        uber.properties.SetFloat("_ColorImpact"_id, settings.colorImpact);
        uber.properties.SetFloat("_RadiusMask"_id, settings.radiusMask);
        // The centre is a single vector parameter, so its components have to be reached through
        // value, unlike the plain numbers above.
        uber.properties.SetVector("_MovingCenter"_id, {settings.movingCenter.value.x, settings.movingCenter.value.y, 0, 0});
    }

private:
    static void LowerResolution(bool lower)
    {
        // The manager is one shared instance, so the mode is common to all cameras: one renderer's
        // OnDisable ends it for the others too, until their next Render.
        DynamicResolutionManager::Instance().EnableEffectMode(DynamicResolutionEffectMode::RadialBlur, lower);
    }
};

}

bool RadialBlur::IsEnabledAndSupported(const PostProcessRenderContext&) const
{
    // The quality level has the last word: where it rules the blur out, a profile or an animation
    // that enables the effect changes nothing.
    return enabled && PostProcessQuality::RadialBlurModel::avaliable;
}

// Covers each value that Describe saves, so during an animation none of them is left to the
// profile.
void RadialBlur::OverrideWithAnimation(const PostProcessAnimationAdapter::RadialBlurModel& model)
{
    enabled.Override(model.enabled);
    blurStrength.Override(model.blurStrength);
    sampleDistance.Override(model.sampleDistance);
    colorImpact.Override(model.colorImpact);
    radiusMask.Override(model.radiusMask);
    movingCenter.Override(model.movingCenter);
}

void RadialBlur::Describe(TypeBuilder<RadialBlur>& t)
{
    DescribeEffect<RadialBlurRenderer>(t, "Host.PostProcessing.RadialBlur", "RadialBlur");
    t.Saved("blurStrength", &RadialBlur::blurStrength);
    t.Saved("sampleDistance", &RadialBlur::sampleDistance);
    t.Saved("colorImpact", &RadialBlur::colorImpact);
    t.Saved("radiusMask", &RadialBlur::radiusMask);
    t.Saved("movingCenter", &RadialBlur::movingCenter);
}

// ---- Wave

static void RenderWave(Wave& settings, PostProcessRenderContext& context)
{
    PropertySheet& uber = *context.uberSheet;
    uber.EnableKeyword("SCREEN_EFFECT");
    // The fourth component is unused padding, since the shader value is a vector.
    uber.properties.SetVector("_TotalFactor"_id, {settings.distanceFactor, settings.timeFactor, settings.totalFactor, 0});
    // The wave moves with progress and not with a clock read here, so whoever sets progress
    // decides its pace: a progress of 0.5 at a speed of 2 gives 1.
    uber.properties.SetVector("_WaveFactor"_id, {settings.waveWidth, settings.progress * settings.waveSpeed, 1, 0});
}

void Wave::OverrideWithAnimation(const PostProcessAnimationAdapter::WaveModel& model)
{
    enabled.Override(model.enabled);
    distanceFactor.Override(model.distanceFactor);
    timeFactor.Override(model.timeFactor);
    totalFactor.Override(model.totalFactor);
    waveWidth.Override(model.waveWidth);
    waveSpeed.Override(model.waveSpeed);
    progress.Override(model.progress);
}

void Wave::Describe(TypeBuilder<Wave>& t)
{
    DescribeEffect<StatelessRenderer<Wave, RenderWave>>(t, "Host.PostProcessing.Wave", "WaveEffect");
    t.Saved("distanceFactor", &Wave::distanceFactor);
    t.Saved("timeFactor", &Wave::timeFactor);
    t.Saved("totalFactor", &Wave::totalFactor);
    t.Saved("waveWidth", &Wave::waveWidth);
    t.Saved("waveSpeed", &Wave::waveSpeed);
    t.Saved("progress", &Wave::progress);
}

// ---- Glitch

static void RenderGlitch(Glitch& settings, PostProcessRenderContext& context)
{
    PropertySheet& uber = *context.uberSheet;
    uber.EnableKeyword("GLITCH_EFFECT");
    // Speed comes before intensity here, the reverse of the order in Describe; the shader reads
    // the values by position.
    uber.properties.SetVector("_GlitchParams"_id,
                              {settings.speed, settings.intensity, settings.blockLayerU, settings.blockLayerV});
}

void Glitch::Describe(TypeBuilder<Glitch>& t)
{
    DescribeEffect<StatelessRenderer<Glitch, RenderGlitch>>(t, "Host.PostProcessing.Glitch", "Glitch");
    t.Saved("intensity", &Glitch::intensity);
    t.Saved("speed", &Glitch::speed);
    t.Saved("blockLayerU", &Glitch::blockLayerU);
    t.Saved("blockLayerV", &Glitch::blockLayerV);
}

// ---- UnderWater

namespace
{

// Keeps a fallback noise texture for profiles that name none, and hands the shader what it needs
// to find world positions behind the pixels.
class UnderWaterRender final : public EffectRenderer<UnderWater>
{
public:
    using EffectRenderer::EffectRenderer;

    int GetCameraFlags() const override { return DepthTexture; }
    // Drops the reference, so that the fallback is not held while the effect is off.
    void OnDisable() override { defaultNoise = nullptr; }

    void Render(PostProcessRenderContext& context) override
    {
        // The fallback goes into the settings themselves, so the lookup is skipped for as long as
        // they keep it, and the line that binds the texture needs no second case.
        if (!settings.fogNoise.value) settings.fogNoise.Override(DefaultNoise(context));
        const Camera& camera = context.camera();
        PropertySheet& uber = *context.uberSheet;
        uber.EnableKeyword("UNDER_WATER");
        uber.properties.SetTexture("_UnderWaterNoise"_id, settings.fogNoise.value.Get());
        uber.properties.SetFloat("_UnderWaterNoiseAmount"_id, settings.NoiseAmount);
        uber.properties.SetVector("_UnderWaterNoiseSpeed"_id, {settings.NoiseXSpeed, settings.NoiseYSpeed, 0, 0});
        uber.properties.SetVector("_CameraPosition"_id, AsVector4(camera.transform().position()));
        // Leads from clip space back to the world. The view matrix applies first and the
        // projection second, and the inverse undoes both in one step. GpuProjection adapts the
        // projection to the device's conventions, which the depth values follow as well.
        uber.properties.SetMatrix("_ViewProjInv"_id,
                                  (Graphics::GpuProjection(camera.projectionMatrix(), false) * camera.worldToCamera()).Inverse());
    }

private:
    /// Looked up once each time the effect is switched on. Black stands in for a missing texture.
    Ref<Texture> DefaultNoise(PostProcessRenderContext& context)
    {
        if (!defaultNoise)
            defaultNoise = context.resources->GetResources<Texture2D>(PostProcessResources::SCENE_UNDERWATER_TEXTURE);
        // Black is cached like a texture that was found, so a failed lookup is not repeated in
        // each frame.
        if (!defaultNoise) defaultNoise = Texture2D::black();
        return defaultNoise;
    }

    // Empty until a profile without a noise texture is first rendered, and again after OnDisable.
    Ref<Texture> defaultNoise;
};

}

void UnderWater::Describe(TypeBuilder<UnderWater>& t)
{
    DescribeEffect<UnderWaterRender>(t, "Host.PostProcessing.UnderWater", "UnderWater");
    t.Saved("fogNoise", &UnderWater::fogNoise);
    t.Saved("NoiseAmount", &UnderWater::NoiseAmount);
    t.Saved("NoiseXSpeed", &UnderWater::NoiseXSpeed);
    t.Saved("NoiseYSpeed", &UnderWater::NoiseYSpeed);
}

// One object registers the whole list, so another effect in this file needs its type added here
// besides its own Describe.
static const Registered<ChromaticAberration, RadialBlur, Wave, Glitch, UnderWater> registered;

}
