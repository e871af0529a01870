/*
 * Bakes gradients, curves and noise into textures for sampling on the graphics processor, and
 * names their saved fields. A ramp's `Setup` drops the old texture and bakes a new one, while its
 * `Update` refills the texture it has. The noise's `Setup` keeps an existing texture and only
 * rewrites its pixels.
 */
#include "effects/gpu_particles/ramps.h"

#include "effects/gpu_particles/perlin.h"
#include "host/object/describe.h"
#include "host/scene/time_phase.h"

namespace QXV3::UniversalParticleSystem
{

static Ref<Texture2D> InitTexture(int width, int height, TextureFormat format)
{
    const auto texture = New<Texture2D>(width, height, format, false);
    texture->filterMode = FilterMode::Bilinear;
    // Clamping keeps the bilinear filter from mixing the last pixel of a ramp into its first.
    texture->wrapMode = TextureWrap::Clamp;
    return texture;
}

void RampBase::Setup()
{
    // `Update` alone would keep the old texture, and with it the old `Format`.
    Release();
    Update();
}

void RampBase::Update()
{
    if (!texture) texture = InitTexture(Width, 1, Format);
    std::vector<Color> pixels;
    pixels.reserve(Width);
    // Pixel 512 holds the value at 0.5, and the last one that at 1023/1024, just short of 1.
    for (int i = 0; i < Width; ++i) pixels.push_back(Evaluate(static_cast<float>(i) / Width));
    texture->SetPixels(pixels);
    texture->Apply();
}

void RampBase::Release()
{
    DestroyLater(std::exchange(texture, nullptr).Get());
}

void NoiseTexture::Setup()
{
    if (!texture) texture = InitTexture(textureWidth, textureHeight, TextureFormat::RGBAFloat);
    // The noise repeats after `Period` units, so moving the offset by whole periods doesn't change
    // the picture.
    const float offsetX = NoiseOffset.x + TimePhase(NoiseOffsetSpeed.x, Perlin::Period);
    const float offsetY = NoiseOffset.y + TimePhase(NoiseOffsetSpeed.y, Perlin::Period);
    std::vector<Color> pixels;
    pixels.reserve(textureWidth * textureHeight);
    for (int row = 0; row < textureHeight; ++row) {
        // Rows run along the noise's x and columns along its y. With a scale of 4, row 512 lies 2
        // units past the offset.
        const float x = static_cast<float>(row) / textureHeight * NoiseScale.x + offsetX;
        for (int column = 0; column < textureWidth; ++column) {
            const float noise = Perlin::Noise(x, static_cast<float>(column) / textureWidth * NoiseScale.y + offsetY);
            // Negative noise is stored as it is, which the float format allows.
            pixels.emplace_back(noise, noise, noise);
        }
    }
    texture->SetPixels(pixels);
    texture->Apply();
}

void NoiseTexture::Release()
{
    DestroyLater(std::exchange(texture, nullptr).Get());
}

void ColorRamp::Describe(TypeBuilder<ColorRamp>& t)
{
    t.Name("QXV3.UniversalParticleSystem.ColorRamp").Alias("Draxen.GpuParticleSystem.Utility.ColorRamp");
    t.Saved("Enable", &RampBase::Enable);
    t.Saved("Gradient", &ColorRamp::Gradient);
}

void ColorRampRange::Describe(TypeBuilder<ColorRampRange>& t)
{
    t.Name("QXV3.UniversalParticleSystem.ColorRampRange")
        .Base<ColorRamp>()
        .Alias("Draxen.GpuParticleSystem.Utility.ColorRampRange");
    t.Saved("Range", &ColorRampRange::Range);
}

void CurveRamp::Describe(TypeBuilder<CurveRamp>& t)
{
    t.Name("QXV3.UniversalParticleSystem.CurveRamp").Alias("Draxen.GpuParticleSystem.Utility.CurveRamp");
    // `Format` isn't saved, so it comes from the constructor: `RFloat` here, as only red carries
    // the value.
    t.Saved("Enable", &RampBase::Enable);
    t.Saved("Curve", &CurveRamp::Curve);
}

void NoiseTexture::Describe(TypeBuilder<NoiseTexture>& t)
{
    t.Name("QXV3.UniversalParticleSystem.NoiseTexture").Alias("Draxen.GpuParticleSystem.Utility.NoiseTexture");
    t.Saved("Enable", &NoiseTexture::Enable);
    t.Saved("NoiseAmplitude", &NoiseTexture::NoiseAmplitude);
    t.Saved("NoiseScale", &NoiseTexture::NoiseScale);
    t.Saved("NoiseOffset", &NoiseTexture::NoiseOffset);
    t.Saved("NoiseOffsetSpeed", &NoiseTexture::NoiseOffsetSpeed);
}

static const Registered<ColorRamp, ColorRampRange, CurveRamp, NoiseTexture> registered;

}
