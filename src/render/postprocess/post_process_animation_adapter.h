/*
 * Defines value records that start with their effect off: `enabled` is false in each of them. Two
 * of the records also refer to a texture, which they hold by `Ref`. `BloomModel` alone has
 * functions, which give a linear view of thresholds that are stored as gamma values.
 */
#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/ref.h"

/// The values of effects as plain records, which clips and timelines can animate. `OverrideWithAnimation` of the effect's
/// settings takes them. A new record has the default settings.
namespace Draxen::PostProcessing::PostProcessAnimationAdapter
{

struct DepthOfFieldModel {
    bool enabled = false, exEffect = false, viewCOC = false;
    float focusDistance = 10;
    int aperture = 3;
    float focalLength = 50;
    float nearFieldDensity = 1, farFieldDensity = 1;
    float blurStrength = 2;
};

struct OutlineModel {
    bool enabled = false;
    Color edgeColor = Color::White, nonEdgeColor = Color::Black;
    float sampleRange = 100, depthThreshold = 0.4f, depthArea = 0;
};

struct WaveModel {
    bool enabled = false;
    float distanceFactor = 30, timeFactor = 30, totalFactor = 0.5f;
    float waveWidth = 0.5f, waveSpeed = 0.5f, progress = 0;
};

struct RadialBlurModel {
    bool enabled = false;
    float blurStrength = 2, sampleDistance = 0.25f, colorImpact = 1, radiusMask = 0;
    Vector2 movingCenter{0.5f, 0.5f};
};

struct ChromaticAberrationModel {
    bool enabled = false;
    float progress = 0, strength = 1;
    Vector4 rgbOffset{0.001f, 0.001f, 0.001f, 0.001f};
    float offsetR = 1, offsetG = 0;
};

struct LutModel {
    bool enabled = false;
    // Starts empty, so a record that is switched on without a texture has none to give to the
    // effect.
    Ref<Texture> userLut;
    float blend = 1;
};

struct StencilModel {
    bool enabled = false;
    // In a stencil test the mask is applied to both sides, so a read mask of 0 compares 0 with 0
    // whatever `stencilRef` is. The two have to be set together.
    int stencilRef = 0, stencilReadMask = 0;
};

struct BloomModel {
    bool enabled = false, fastMode = false;
    float intensity = 0.5f;
    // Both are gamma values; the functions below read and set them as linear ones.
    float threshold = 1.1f, thresholdFar = 1.1f;
    float startMultiBloom = 100, thresholdFarScale = 10;
    float softKnee = 0.5f, radius = 4;
    bool antiFlicker = false;
    float hackBrightness = 1, hackRadius = 1;

    float thresholdLinear() const;
    void SetThresholdLinear(float value);
    float thresholdLinearFar() const;
    void SetThresholdLinearFar(float value);
};

struct SunShaftsModel {
    bool enabled = false;
    // White here, while the `sunColor` of `SunShafts` itself starts at 0.97, 0.95, 0.78. An
    // animation that is switched on without a colour of its own therefore changes the tint of the
    // rays.
    Color sunColor = Color::White, sunThreshold = Color::White;
    float sunShaftBlurRadius = 7.5f, sunShaftIntensity = 0.9f, maxRadius = 0.15f;
};

struct ColorFilterModel {
    bool enabled = false;
    Color color = Color::Gray;
    float brightness = 1, contrast = 1, saturation = 1, strength = 1;
};

struct DissolveConvertModel {
    bool enabled = false;
    Color edgeColor = Color::White;
    Ref<Texture> edgeNoiseTex;
    float maskUV = 1, masklength = 0, maskledge = 0, maskedgeStrength = 1;
    Vector4 position;
};

struct ScreenCrushModel {
    bool enabled = false;
};

}
