/*
 * Prepares the materials and records the passes that draw the active volume. A depth pass and two
 * cone tracing passes fill a small texture, which is bound for the main pass that draws the clouds
 * into the current target. The main pass uses the volume's own material and the others use copies,
 * which are rebuilt when the volume or its material changes. The values that move each frame go
 * into a property block on the renderer, and the matrices of this frame are kept for the next one.
 */
#include "render/environment/clouds/cloud_render_pipeline.h"

#include "core/game_log.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/clouds/cloud_controller.h"
#include "render/environment/helpers.h"
#include "render/owned_resources.h"
#include "render/pipeline/scene_render_target.h"
#include "render/property_id.h"
#include "weather/weather_system.h"

namespace Draxen
{

namespace
{

enum Cull : int { CullNone, CullFront, CullBack };
// These numbers go to the material as they are, so they must stay the ones its render state
// expects.
enum DepthTest : int { Equal = 3, LessOrEqual = 4 };

constexpr int MainPass = 0, DepthPass = 1;
constexpr Color NothingHit{16384, 0, 0, 0};

// Gives a pass its own cull mode and depth test without changing the volume's material. `Equal`
// also selects the distance field keyword, so the test can't be changed on its own.
Ref<Material> PassCopy(const Material& cloud, Cull cull, DepthTest test)
{
    const Ref<Material> copy = New<Material>(cloud);
    if (test == Equal) copy->EnableKeyword("_DISTANCE_FIELD_TEST_ON");  // the two passes that trace cones
    copy->SetInt("_Cull"_id, cull);
    copy->SetInt("_ZTest"_id, test);
    return copy;
}

bool HasLight(const Color& color)
{
    // Alpha doesn't count: black with an alpha of 1 has no light, {0, 0, 0.1, 1} has.
    return color.r > 0 || color.g > 0 || color.b > 0;
}

}

void CloudRenderPipeline::DestroyPassCopies()
{
    for (Ref<Material>* copy : {&passDepth, &passConeTracingBack, &passConeTracing}) DestroyOwned(*copy);
    // Only forgotten, as it belongs to the volume. Being null, it makes the next
    // RefreshRenderingState start afresh.
    passMain = nullptr;
}

void CloudRenderPipeline::RefreshRenderingState(const CloudController& cloud)
{
    if (!cloud.cloudMaterial) return GameLog::Error("CloudRenderPipeline.RefreshRenderingState controller.cloudMaterial is null");
    // Compares the materials, not the volumes: a fade that swaps in a temporary material also
    // leads to new copies.
    if (passMain != cloud.cloudMaterial) {
        // Set before the copies are made so that they begin with it too. Later values arrive
        // through the property block.
        cloud.cloudMaterial->SetVector("_ShapeTranslation"_id, AsVector4(cloud.shapeTranslation));
        DestroyPassCopies();
        passMain = cloud.cloudMaterial;
    }
    if (!passDepth) passDepth = PassCopy(*passMain, CullNone, LessOrEqual);
    if (!passConeTracingBack) passConeTracingBack = PassCopy(*passMain, CullFront, Equal);
    if (!passConeTracing) passConeTracing = PassCopy(*passMain, CullBack, Equal);

    // Unset leaves the keyword as the material has it. Setting it changes the volume's own
    // material, not a copy.
    if (overrideSampleDetail == true) passMain->EnableKeyword("_SAMPLE_DETAIL_MAP_ON");
    if (overrideSampleDetail == false) passMain->DisableKeyword("_SAMPLE_DETAIL_MAP_ON");
}

void CloudRenderPipeline::SetTemporalValues(CommandBuffer& cmd, const CloudController& cloud)
{
    // The matrices sent here are those stored by the previous call; only afterwards are they
    // replaced with this frame's. Turning the order round would make the history look as if
    // nothing had moved.
    cmd.SetGlobalInt("_TemporalHistoryFrames"_id, historicalFrames);
    cmd.SetGlobalMatrix("_TemporalCloudVPMatrix"_id, previousViewProjectionMatrix);
    cmd.SetGlobalMatrix("_TemporalViewDirParams"_id, previousCameraViewParams);

    const Camera& camera = *targetCamera_;
    const Transform& eye = camera.transform();
    const float tangent = std::tan(camera.fieldOfView * Mathx::DegreesToRadians);  // the shaders expect the whole angle
    // The translation stands on the right and so applies to a point before view and projection:
    // the matrix follows the drift of the shape as well as the camera.
    previousViewProjectionMatrix = Graphics::GpuProjection(camera.projectionMatrix(), true) * camera.worldToCamera() *
                                   Matrix4::Translate(cloud.shapeTranslation);
    // After transposing, each vector is a column. With a field of view of 60 degrees and an aspect
    // of 2, `right` is scaled by about 3.46 and `up` by 1.73.
    previousCameraViewParams =
        MatrixOfRows({eye.forward(), eye.right() * (tangent * camera.aspect()), eye.up() * tangent, eye.position()}).Transposed();
}

void CloudRenderPipeline::SetupPipeline(CommandBuffer& cmd, const CloudController& cloud)
{
    const Vector3 lightDir = Weather::WeatherSystem::ready() ? Weather::WeatherSystem::context().lightDir : Vector3::Zero;
    cmd.SetGlobalVector("_WorldSpaceLightPos0"_id, AsVector4(-lightDir));

    // The scene's own depth is bound under the name the shaders read. Without it the camera is
    // asked for a depth texture, in addition to the modes it already has.
    const auto srt = targetCamera_->gameObject().GetComponent<RenderPipeline::SceneRenderTarget>();
    if (srt && srt->GetDepthTargetForShaders())
        cmd.SetGlobalTexture("_CameraDepthTexture"_id, srt->GetDepthTargetForShaders());
    else
        targetCamera_->depthTextureMode |= DepthTexture;
    ReportMissingPieces(cloud);

    // A missing material skips its draw; ReportMissingPieces has logged it by then.
    const auto draw = [&](const Ref<Material>& material, int pass) {
        if (material) cmd.DrawRenderer(cloud.renderer.Get(), material.Get(), 0, pass);
    };
    cmd.SetRenderTarget(coneTracingTexture, LoadAction::DontCare, StoreAction::Store);
    cmd.ClearRenderTarget(true, true, NothingHit);
    cmd.SetGlobalTexture("_ConeTracingTex"_id, coneTracingTexture);
    // Has to come first: the cone passes test for equal depth and would otherwise meet only the
    // cleared value. It culls nothing, while the next two draw back faces and front faces, so
    // together they cover what it wrote.
    draw(passDepth, DepthPass);
    draw(passConeTracingBack, MainPass);
    draw(passConeTracing, MainPass);

    cmd.SetRenderTarget(circularRenderTexture[currentRenderTextureIndex], LoadAction::DontCare, StoreAction::Store);
    cmd.ClearRenderTarget(true, true, Color::White.WithAlpha(0));
    draw(passMain, MainPass);
    // Puts the scene's target back, or what the camera draws next would land in the cloud texture.
    cmd.SetRenderTarget(srt && srt->GetColorTarget() ? TargetId(srt->GetColorTarget()) : TargetId(TargetId::CameraTarget));
}

void CloudRenderPipeline::ReportMissingPieces(const CloudController& cloud) const
{
    // The log names a piece only by its place in this list: " 1=null" means the cone tracing
    // texture.
    const Ref<Object> pieces[] = {cloud.renderer, coneTracingTexture, passDepth, passConeTracingBack, passConeTracing, passMain};
    if (std::ranges::all_of(pieces, [](const Ref<Object>& piece) { return static_cast<bool>(piece); })) return;
    std::string message = "CloudRenderPipeline.SetupPipeline";
    for (size_t i = 0; i < std::size(pieces); ++i) message += Format(" {0}={1}", i, pieces[i] ? "notnull" : "null");
    GameLog::Error(message);
}

void CloudRenderPipeline::FillPropertyBlock(const CloudController& cloud)
{
    // Drops values that are set conditionally, such as "_ViewDistance", once their override has
    // ended.
    mpb.Clear();
    mpb.SetVector("_ShapeTranslation"_id, AsVector4(cloud.shapeTranslation));
    mpb.SetVector("_DetailTranslation"_id, AsVector4(cloud.detailTranslation));
    mpb.SetVector("_DetailSecondaryTranslation"_id, AsVector4(cloud.detailSecondaryTranslation));
    mpb.SetVector("_DetailTertiaryTranslation"_id, AsVector4(cloud.detailTertiaryTranslation));
    if (!hasHDR) mpb.SetFloat("_AOScale"_id, 0);

    if (const Material* const material = cloud.cloudMaterial.Get()) {
        // One lit colour replaces both: with a scatter override and a black ambient, the ambient
        // light becomes black and not the material's.
        const bool overrides = HasLight(overrideScatterColor) || HasLight(overrideAmbientColor);
        mpb.SetColor("_ScatterColor"_id, overrides ? overrideScatterColor : material->GetColor("_ScatterColor"_id));
        mpb.SetColor("_AmbientColor"_id, overrides ? overrideAmbientColor : material->GetColor("_AmbientColor"_id));
        // The override can only shorten the view: 200 against the material's 300 gives 200, 500
        // gives 300.
        if (overrideViewDistance > 0)
            mpb.SetFloat("_ViewDistance"_id, std::min(overrideViewDistance, material->GetFloat("_ViewDistance"_id)));
    }
    cloud.renderer->SetPropertyBlock(&mpb);
}

}
