/*
 * Smooths edges over time: the projection shifts a little in each frame, and a solver blends the
 * picture with a stored history. `GetJitteredProjectionMatrix` has to run before `Render` in a
 * frame, because it leaves the offset in `jitter`, which the solver and its weights read. Two
 * history textures swap roles, one being read while the other is written for the next frame. A
 * reset fills both from the current picture, so that earlier frames no longer count.
 */
#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/device_caps.h"
#include "render/owned_resources.h"
#include "render/postprocess/antialiasing/antialiasing.h"
#include "render/postprocess/drawing/post_process_render_context.h"

namespace Draxen::PostProcessing
{

/// The digits of `index` in that base, mirrored to behind the radix point: evenly spread numbers from 0 to 1.
static float Halton(int index, int base)
{
    // For 6 in base 2, binary 110, the digits from the last are 0, 1 and 1: 0 / 2 + 1 / 4 + 1 / 8
    // = 0.375.
    float result = 0, fraction = 1;
    for (; index > 0; index /= base) {
        fraction /= static_cast<float>(base);
        result += static_cast<float>(index % base) * fraction;
    }
    return result;
}

bool TemporalAntialiasing::IsSupported(const PostProcessRenderContext& context)
{
    const DeviceCaps& caps = DeviceCaps::current();
    // `Render` writes the picture and the history in one draw, hence the two targets.
    return caps.maxRenderTargets >= 2 && caps.motionVectors && caps.api != GraphicsApi::OpenGLES2 && context.HasScreenSize();
}

int TemporalAntialiasing::GetCameraFlags()
{
    return MotionVectorTexture;
}

Matrix4 TemporalAntialiasing::GetJitteredProjectionMatrix(Camera& camera, int frameIndex)
{
    // Counts from 1 to 8 and starts over, leaving out 0, for which `Halton` gives 0 in both bases.
    // At the default spread, frame 0 has n = 1 and the offset (0.5 - 0.5, 0.333 - 0.5) * 0.75 =
    // (0, -0.125) pixels.
    const int n = frameIndex % kMaxSampleCount + 1;
    const Vector2 pixels = Vector2{Halton(n, 2) - 0.5f, Halton(n, 3) - 0.5f} * jitterSpread;
    jitter = {pixels.x / static_cast<float>(camera.pixelWidth()), pixels.y / static_cast<float>(camera.pixelHeight())};
    if (jitteredMatrixFunc) return jitteredMatrixFunc(&camera, pixels);
    return camera.orthographic ? RuntimeUtilities::GetJitteredOrthographicProjectionMatrix(camera, pixels)
                               : RuntimeUtilities::GetJitteredPerspectiveProjectionMatrix(camera, pixels);
}

Ref<RenderTexture> TemporalAntialiasing::CheckHistory(size_t id, PostProcessRenderContext& context)
{
    Ref<RenderTexture>& history = historyTextures[id];
    if (resetHistory || (history && !history->IsCreated())) ReturnToPool(history);
    const ScreenTemporary wanted{.format = RenderTextureFormat::ARGBHalf, .dynamicScale = true};
    if (history && history->description == context.GetDescriptor(wanted)) return history;

    const Ref<RenderTexture> fresh = context.GetScreenSpaceTemporaryRT(wanted);
    fresh->name = Format("Temporal Anti-aliasing History id #{0}", id);
    // After a change of size or scaling the old history is stretched into the new texture, so the
    // accumulated picture survives; with none to take over, the current picture is the start.
    context.Copy(history ? TargetId(history) : context.source, fresh);
    ReturnToPool(history);
    return history = fresh;
}

/// Of the 3 x 3 neighbours, row by row.
std::array<float, 9> TemporalAntialiasing::SampleWeights() const
{
    std::array<float, 9> weights;
    float sum = 0;
    for (int i = 0; i < 9; ++i) {
        const Vector2 offset = ToVector({i % 3 - 1, i / 3 - 1});
        sum += weights[static_cast<size_t>(i)] = std::exp(-2.29f * (offset - jitter).SquaredLength());
    }
    // Makes the sum 1, so the filter keeps the brightness. Without jitter the raw weights are 1 in
    // the middle, 0.101 at a side and 0.010 at a corner; divided by their sum of 1.446, the middle
    // gets about 0.69.
    for (float& weight : weights) weight /= sum;
    return weights;
}

void TemporalAntialiasing::Render(PostProcessRenderContext& context)
{
    enum Pass { SolverDilate, SolverNoDilate };
    PropertySheet& sheet = context.Sheet(PostProcessResources::temporalAntialiasing);
    const ScopedSample sample(context, "TemporalAntialiasing");
    const Ref<RenderTexture> read = CheckHistory(1 - historyPingPong, context);
    const Ref<RenderTexture> written = CheckHistory(historyPingPong, context);
    historyPingPong = 1 - historyPingPong;

    sheet.properties.SetFloatArray("_SampleWeights"_id, SampleWeights());
    sheet.properties.SetVector("_Jitter"_id, {jitter.x, jitter.y, 0, 0});
    sheet.properties.SetFloat("_Sharpness"_id, sharpness);
    sheet.properties.SetVector("_FinalBlendParameters"_id, {stationaryBlending, motionBlending, 6000, 0});
    sheet.properties.SetVector("_TemporalClipBounding"_id, {stationaryAABBScale, motionAABBScale, 3000, 0});
    sheet.properties.SetTexture("_HistoryTex"_id, read.Get());

    const TargetId targets[] = {context.destination, written};
    RuntimeUtilities::BlitFullscreenTriangle(*context.command, context.source, targets, {}, sheet,
                                             context.camera().orthographic ? SolverNoDilate : SolverDilate);
    // Cleared after both `CheckHistory` calls, as each slot has to see the reset.
    resetHistory = false;
}

void TemporalAntialiasing::Release()
{
    for (Ref<RenderTexture>& history : historyTextures) ReturnToPool(history);
    historyPingPong = 0;
    ResetHistory();
}

void TemporalAntialiasing::Describe(TypeBuilder<TemporalAntialiasing>& t)
{
    using T = TemporalAntialiasing;
    t.Name("Host.PostProcessing.TemporalAntialiasing");
    t.Saved("jitterSpread", &T::jitterSpread);
    t.Saved("sharpness", &T::sharpness);
    t.Saved("stationaryBlending", &T::stationaryBlending);
    t.Saved("motionBlending", &T::motionBlending);
    t.Saved("stationaryAABBScale", &T::stationaryAABBScale);
    t.Saved("motionAABBScale", &T::motionAABBScale);
}

static const Registered<TemporalAntialiasing> registered;

}
