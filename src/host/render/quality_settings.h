/*
 * Holds the drawing switches as one set of values for the whole program. They are inline static
 * members, so files that include this share the same variables, and a change is there for the next
 * reader without any call. Nothing checks or clamps a value on the way in, so what was saved can
 * be put back exactly.
 */
#pragma once

#include "host/maths/values.h"

namespace host
{

// Declared only, as Describe takes it by reference; this header need not pull in the description
// code.
template <class T>
class TypeBuilder;

enum class ShadowMode : int { Off, HardOnly, All };
enum class ShadowProjection : int { CloseFit, StableFit };
enum class AnisotropicFiltering : int { Off, PerTexture, Forced };

/// Switches of the drawing, kept exactly as they are set: many callers save and restore them.
struct QualitySettings {
    inline static ShadowMode shadows = ShadowMode::All;
    inline static int shadowResolution = 2;  // 0 low to 3 very high
    inline static ShadowProjection shadowProjection = ShadowProjection::StableFit;
    inline static float shadowDistance = 40;
    inline static int shadowmaskMode = 0;
    inline static float shadowNearPlaneOffset = 2;
    // The allowed numbers are a matter for whoever sets them: a 3 would be stored as it is.
    inline static int shadowCascades = 1;  // 1, 2 or 4
    inline static float shadowCascade2Split = 0.333f;
    // Four cascades have three borders between them, hence a vector where two cascades need one
    // number.
    inline static Vector3 shadowCascade4Split{0.067f, 0.2f, 0.467f};
    inline static bool stableCascades = false;

    inline static int pixelLightCount = 4;
    inline static bool fastPointLights = false, fastPointLightTiles = false;
    inline static AnisotropicFiltering anisotropicFiltering = AnisotropicFiltering::PerTexture;
    inline static int skinWeights = 4;  // bones of a vertex
    inline static int antiAliasing = 0;
    inline static bool softParticles = false;
    inline static bool realtimeReflectionProbes = false;
    inline static int textureLimit = 0;  // largest levels left out
    inline static float lodBias = 1;
    inline static int maximumLodLevel = 0;
    inline static int vSyncCount = 0;
    inline static int asyncUploadTimeSlice = 2, asyncUploadBufferSize = 16;
    inline static bool linearColors = true;
    inline static bool variableRateShading = false;

    inline static bool textureStreaming = false;
    inline static float streamingBudget = 512;  // MB
    inline static int streamingRenderersPerFrame = 512;
    inline static int streamingMaxLevelReduction = 2;
    inline static int streamingMaxRequests = 1024;

    // Ways to draw many equal things at once.
    inline static bool forwardBatcher = false, autoInstancing = false, shadowAutoInstancing = false;

    static void Describe(TypeBuilder<QualitySettings>& t);
};

}
