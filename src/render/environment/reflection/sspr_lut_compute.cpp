/*
 * Computes a reflection of the screen in a horizontal plane with compute kernels, and publishes
 * the result as a global texture. `Update` records the commands anew in each frame, into a buffer
 * that is attached to the world camera and moves with it when that changes. If the shader can't be
 * loaded or the fallback is chosen, `Stop` switches the keyword off, frees the textures and
 * detaches the buffer, and a later `Update` can build it all up again. The hash map is a texture
 * or a buffer depending on the graphics API, and its creation, keyword and binding have to agree
 * on that.
 */
#include "render/environment/reflection/sspr_lut_compute.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "render/environment/helpers.h"
#include "render/environment/surroundings.h"
#include "render/owned_resources.h"
#include "render/pipeline/scene_render_target.h"
#include "render/property_id.h"
#include "render/quality/scene_settings.h"
#include "render/shared_assets.h"

namespace Draxen::ScreenSpacePlanarReflection
{

static constexpr char Keyword[] = "_SSPR";
static constexpr char ShaderPath[] = "Shader/ComputeShaders/ScreenSpacePlanarReflection/ScreenSpacePlanarReflection.compute";
static constexpr int GroupSide = 8;  // pixels

static void Recreate(Ref<RenderTexture>& texture, int width, int height, RenderTextureFormat format)
{
    if (!texture) texture = New<RenderTexture>();
    // The description of a texture can't change while it is created, so the old memory goes first.
    // The object itself is reused.
    texture->Release();
    texture->description = {.width = width, .height = height, .format = format, .linear = true, .randomWrite = true};
    texture->Create();
}

bool SSPRLutCompute::HashMapUseTexture()
{
    return DeviceCaps::current().api != GraphicsApi::Metal;
}

void SSPRLutCompute::OnEnable()
{
    ResetRollFlags();
    // Enabling the component again allows another attempt to load the shader.
    isShaderMissing = false;
    const auto* quality = SceneQuality();
    if (!quality) return;
    if (!quality->screenSpacePlanarReflection) return EnableSSPR(false);
    if (useGlobalSetting) qualitySizeRatio = quality->ssprRTSize;
}

void SSPRLutCompute::Stop()
{
    ShaderGlobals::DisableKeyword(Keyword);
    ReleaseRT();
    UpdateCmdBuf2Cam(true);
}

void SSPRLutCompute::OnDestroy()
{
    commands.Release();
    DestroyOwned(_SSPRColorRT);
    DestroyOwned(_SSPRHashRT);
    SharedAssets::Unload(std::exchange(_SSPRcs, nullptr));
}

void SSPRLutCompute::Update()
{
    // `Stop` runs in each such frame, so its steps have to bear repetition.
    if (FallBack2Grab || !LoadShader()) return Stop();
    ShaderGlobals::EnableKeyword(Keyword);
    SetShaderKeywords();
    UpdateCmdBuf2Cam(false);
    // `RollFlag` counts only the frames that are recorded, as it isn't called while the camera is
    // inactive.
    if (currentCamera && currentCamera->IsActiveAndEnabled()) BuildCmd(*currentCamera, RollFlag());
}

bool SSPRLutCompute::LoadShader()
{
    // A failure is remembered, or the load would be tried again in each frame.
    if (!isShaderMissing) isShaderMissing = !SharedAssets::LoadOnce(_SSPRcs, ShaderPath);
    return !isShaderMissing;
}

void SSPRLutCompute::SetShaderKeywords() const
{
    const auto set = [&](std::string_view keyword, bool on) { SwitchKeyword(*_SSPRcs, keyword, on); };
    set("_DRAW_STENCIL", EnableStencilOptimize);
    set("_USE_ROLL_FLAG_CLEAR", useRollFlagClear);
    set("_NOUAV", testMsk & NoUav);
    set("_HASHMAP_TYPE_TEXTURE", HashMapUseTexture());
}

void SSPRLutCompute::UpdateCmdBuf2Cam(bool discard)
{
    // Compares with the camera that the previous call found. When the world camera changes from A
    // to B, this call only notes B, and the next one detaches from A and attaches to B.
    if (discard || currentCamera != targetCamera) {
        commands.Detach();
        currentCamera = nullptr;
    }
    targetCamera = Manager::CameraManager::worldCamera();
    if (discard || currentCamera) return;
    currentCamera = targetCamera;
    // It belonged to the previous camera; `BuildCmd` looks it up on the new one.
    srt = nullptr;
    commands.AttachTo(currentCamera.Get());
}

bool SSPRLutCompute::RollFlag()
{
    if (!useRollFlagClear) return true;
    // The flag runs 255, 253 and so on down to 1, and then starts again at 255. Each frame thus
    // has a pair of values of its own, 255 and 254, then 253 and 252, and the hash map needs
    // clearing only in one of 128 frames, when the values begin to repeat.
    waterFlag -= 2;
    if (waterFlag >= 0) return false;
    waterFlag = 255;
    return true;
}

void SSPRLutCompute::PrepareRT(int width, int height)
{
    if (_SSPRColorRT) {
        // The hash map is created and released together with the colour texture and has the same
        // size, so this check stands for both.
        if (_SSPRColorRT->IsCreated() && _SSPRColorRT->width() == width && _SSPRColorRT->height() == height) return;
        ResetRollFlags();
    }
    Recreate(_SSPRColorRT, width, height, RenderTextureFormat::ARGBHalf);
    if (HashMapUseTexture())
        Recreate(_SSPRHashRT, width, height, RenderTextureFormat::RUInt);
    else
        _SSPRHashBuf = Make<ComputeBuffer>(width * height, 4);
}

void SSPRLutCompute::ReleaseRT()
{
    // Only the memory is freed. The objects stay, and `PrepareRT` sees by `IsCreated` that it has
    // to create them again.
    if (_SSPRColorRT) _SSPRColorRT->Release();
    if (_SSPRHashRT) _SSPRHashRT->Release();
    _SSPRHashBuf = nullptr;
}

void SSPRLutCompute::BuildCmd(const Camera& camera, bool doclear)
{
    if (!srt) srt = camera.gameObject().GetComponent<RenderPipeline::SceneRenderTarget>();
    const auto groupsFor = [&](int pixels) {
        // Whole groups, so the texture's sides are multiples of 8. A height of 1080 at ratio 0.5
        // gives 540 pixels, 67 groups and a texture 536 high. The minimum of 2 leaves at least one
        // group when the hole filling halves the count.
        return std::clamp(Mathx::ToInt(qualitySizeRatio * static_cast<float>(pixels)) / GroupSide, 2,
                          DeviceCaps::current().maxTextureSize / GroupSide);
    };
    const Vector2Int groups{groupsFor(camera.pixelWidth()), groupsFor(camera.pixelHeight())};
    const auto width = static_cast<float>(groups.x * GroupSide), height = static_cast<float>(groups.y * GroupSide);

    CommandBuffer& cmd = commands.buffer();
    ComputeShader* const shader = _SSPRcs.Get();
    cmd.Clear();
    cmd.BeginSample("SSPR");
    // Comes before the flags are recorded, because a change of size resets them.
    PrepareRT(groups.x * GroupSide, groups.y * GroupSide);
    if (useRollFlagClear) {
        cmd.SetComputeInt(shader, "_WaterFlag"_id, waterFlag);
        cmd.SetComputeInt(shader, "_ReflectFlag"_id, waterFlag - 1);
    }
    // The height of this object is the height of the mirroring plane.
    cmd.SetComputeFloat(shader, "_HorizontalWaterPlaneHeightWS"_id, transform().position().y);
    cmd.SetComputeVector(shader, "_RTTexelSize"_id, {1 / width, 1 / height, width, height});
    cmd.SetComputeFloat(shader, "_ScreenStretchThreshold"_id, ScreenStretchThreshold);
    cmd.SetComputeFloat(shader, "_StretchIntensity"_id, StretchIntensity);
    cmd.SetComputeVector(shader, "_ViewPos"_id, AsVector4(camera.transform().position()));
    RecordKernels(cmd, groups, doclear);
    if (!(testMsk & KeepTarget)) cmd.SetRenderTarget(TargetId::Current);
    cmd.SetGlobalTexture("_SSPR_ColorRT"_id, _SSPRColorRT);
    cmd.EndSample("SSPR");
}

void SSPRLutCompute::RecordKernels(CommandBuffer& cmd, Vector2Int groups, bool doclear) const
{
    using Binding = std::pair<PropertyId, TargetId>;
    const PropertyId depthId = "_CameraDepthTexture"_id;
    const Binding result{"_SSPRColorRT"_id, _SSPRColorRT};
    // A camera without its own scene target falls back to the global depth texture and, for the
    // picture, to the current target.
    const Binding depth{depthId, srt && srt->GetDepthTarget() ? TargetId(srt->GetDepthTarget()) : TargetId(depthId)};
    const Binding picture{"_CameraOpaqueColor"_id,
                          srt && srt->GetColorTarget() ? TargetId(srt->GetColorTarget()) : TargetId(TargetId::Current)};

    ComputeShader* const shader = _SSPRcs.Get();
    const auto run = [&](std::string_view name, std::initializer_list<Binding> textures, Test skip, int groupDivisor = 1) {
        const int kernel = shader->FindKernel(name);
        // Bindings belong to a kernel, so the hash map has to be bound again for each one.
        if (HashMapUseTexture())
            cmd.SetComputeTexture(shader, kernel, "_SSPRHashMap"_id, _SSPRHashRT);
        else
            cmd.SetComputeBuffer(shader, kernel, "_SSPRHashMap"_id, _SSPRHashBuf.Get());
        for (const auto& [id, texture] : textures) cmd.SetComputeTexture(shader, kernel, id, texture);
        if (!(testMsk & skip)) cmd.Dispatch(shader, kernel, groups.x / groupDivisor, groups.y / groupDivisor, 1);
    };
    // The order counts: clearing has to come before the projection fills the map, and the holes
    // are filled in the colours that `ResolveColor` wrote.
    if (doclear) run("ClearHashMap", {result}, SkipClear);
    run("ComputePrjHashMap", {depth}, SkipProjection);
    run("ResolveColor", {picture, result}, SkipResolve);
    // The 3 by 3 variant runs with the full number of groups, the other with half in each
    // direction: 120 by 67 becomes 60 by 33.
    if (FillHolesPass && !(testMsk & SkipFillHoles))
        run(FillHoles3x3 ? "FillHoles3X3" : "FillHoles", {result, picture}, SkipFillHoles, FillHoles3x3 ? 1 : 2);
}

void SSPRLutCompute::Describe(TypeBuilder<SSPRLutCompute>& t)
{
    t.Name("Draxen.ScreenSpacePlanarReflection.SSPRLutCompute").Base<Component>();
    t.Saved<Access::None>("ScreenStretchThreshold", &SSPRLutCompute::ScreenStretchThreshold);
    t.Saved<Access::None>("StretchIntensity", &SSPRLutCompute::StretchIntensity);
    t.Saved<Access::None>("FillHolesPass", &SSPRLutCompute::FillHolesPass);
    // The string is the name the value is saved under, and it can differ from the member's.
    t.Saved<Access::None>("_useRollFlagClear", &SSPRLutCompute::useRollFlagClear);
    t.Saved<Access::None>("_onePassMode", &SSPRLutCompute::onePassMode);
    t.Saved("FillHoles3x3", &SSPRLutCompute::FillHoles3x3);
    t.Saved("EnableStencilOptimize", &SSPRLutCompute::EnableStencilOptimize);
    t.Saved("useGlobalSetting", &SSPRLutCompute::useGlobalSetting);
    t.Saved("qualitySizeRatio", &SSPRLutCompute::qualitySizeRatio);
    t.Field("FallBack2Grab", &FallBack2Grab);
    t.Field("testMsk", &testMsk);
    t.Property("UseRollFlagClear", &SSPRLutCompute::UseRollFlagClear, &SSPRLutCompute::SetUseRollFlagClear);
    t.Property("OnePassMode", &SSPRLutCompute::OnePassMode, &SSPRLutCompute::SetOnePassMode);
    t.Method("EnableSSPR", &EnableSSPR);
}

static const Registered<SSPRLutCompute> registered;

}
