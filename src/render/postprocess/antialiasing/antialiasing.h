#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"

#include <array>

namespace Draxen::PostProcessing
{

class PostProcessRenderContext;

/// Multisampling is the work of the camera's targets.
enum class Antialiasing : int {
    None,
    FastApproximateAntialiasing,
    SubpixelMorphologicalAntiAliasing,
    MSAA_4X,
    MSAA_8X,
    TemporalAntialiasing
};

/// The settings of the layer's final pass in this mode.
struct FastApproximateAntialiasing {
    struct QualitySettings {
        float subpixelAliasingRemovalAmount, edgeDetectionThreshold, minimumRequiredLuminance;
    };
    static constexpr QualitySettings FxaaQualitySettings[] = {
        {0, 0.333f, 0.0833f}, {0.25f, 0.25f, 0.0833f}, {0.75f, 0.166f, 0.0833f}, {1, 0.125f, 0.0625f}, {1, 0.063f, 0.0312f}};

    bool highQuality = false, sharpen = false, supportAlpha = false;
    float sharpness = 0, rangeOffset = 0;

    static void Describe(TypeBuilder<FastApproximateAntialiasing>& t);
};

enum class SMAAQualityLevel : int { Low, Medium, High };

/// Finds edges and blends along them, in three passes before the layer's last draw.
class SubpixelMorphologicalAntialiasing
{
public:
    SMAAQualityLevel qualityLevel = SMAAQualityLevel::High;

    static bool IsSupported(const PostProcessRenderContext& context);
    void Render(PostProcessRenderContext& context);

    static void Describe(TypeBuilder<SubpixelMorphologicalAntialiasing>& t);

private:
    Ref<Texture2D> areaTex, searchTex;
};

/// Shifts the projection by a fraction of a pixel in each frame, and blends the picture with the earlier ones.
class TemporalAntialiasing
{
public:
    static constexpr int kMaxSampleCount = 8;

    float jitterSpread = 0.75f;
    float sharpness = 0.25f;
    float stationaryBlending = 0.95f, motionBlending = 0.9f;    // weight of the history
    float stationaryAABBScale = 1.25f, motionAABBScale = 0.5f;  // of the box that the history's colour is clipped to
    Callback<Matrix4(Camera*, Vector2)> jitteredMatrixFunc;     // replaces the built-in projections

    static bool IsSupported(const PostProcessRenderContext& context);
    static int GetCameraFlags();
    Matrix4 GetJitteredProjectionMatrix(Camera& camera, int frameIndex);
    void Render(PostProcessRenderContext& context);
    void ResetHistory() { resetHistory = true; }
    void Release();

    static void Describe(TypeBuilder<TemporalAntialiasing>& t);

private:
    Ref<RenderTexture> CheckHistory(size_t id, PostProcessRenderContext& context);
    std::array<float, 9> SampleWeights() const;

    Vector2 jitter;  // of the last projection, in fractions of the picture
    bool resetHistory = true;
    std::array<Ref<RenderTexture>, 2> historyTextures;
    size_t historyPingPong = 0;  // the one that is written next
};

}
