/*
 * Draws rain over the world camera's picture with a full-screen quad, whose material can read two
 * blurred copies of the scene. In every frame the drawing instance records a command buffer anew:
 * a chain of blits down to smaller textures, a chain back up, then the quad. Quality settings
 * limit the length of the chains and may swap the drip keyword of the material.
 * ScreenSpaceRainAnim works on that same material, reading its values when enabled and writing its
 * own fields back in each Update.
 */
#include "effects/components/screen/screen_space_rain.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "render/pipeline/scene_render_target.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen
{

using Quality::MaterialQuality;

namespace
{

constexpr int MostIterations = 6, PcLevel = 0;
constexpr char Drip[] = "_ENABLE_DRIP", MobileDrip[] = "_ENABLE_MOBILE_DRIP";
constexpr int DownPass = 0, UpPass = 1;

const PropertyKey screenRainTextureID("_ScreenRainTexture"), screenBlurRainTextureID("_ScreenBlurRainTexture");
const PropertyKey kawaseOffsetID("_Offset"), RainAlpha("_RainAlpha");
const PropertyKey downSampleRT[MostIterations] = {"DownSample0", "DownSample1", "DownSample2",
                                                  "DownSample3", "DownSample4", "DownSample5"};
const PropertyKey upSampleRT[MostIterations] = {"UpSample0", "UpSample1", "UpSample2", "UpSample3", "UpSample4", "UpSample5"};

bool CheckForceMobileDripEnable(const Quality::QualityManager& quality)
{
    // Every platform level but the PC's gets the mobile drip, and so does a PC at low effect
    // quality.
    return quality.curPlatformLevel != PcLevel || quality.settings().effect.effectMatQuality == MaterialQuality::Low;
}

// Low, Mobile and Normal allow 1, 3 and 6 levels on a PC, and 1, 2 and 3 elsewhere. No result may
// exceed MostIterations, because it bounds the indices into the texture key arrays.
int CheckMaxIteration()
{
    const auto quality = AppFacade::qualityManager;
    if (!quality) return MostIterations;
    const bool isPc = quality->curPlatformLevel == PcLevel;
    switch (quality->settings().effect.effectMatQuality) {
        case MaterialQuality::Low: return 1;
        case MaterialQuality::Mobile: return isPc ? 3 : 2;
        case MaterialQuality::Normal: return isPc ? 6 : 3;
    }
    return MostIterations;
}

Ref<Material> NewMaterial(std::string_view shader)
{
    return New<Material>(Manager::ResourcesManager::LoadShader(shader).Get());
}

}

Ref<Material> ScreenSpaceRain::screenSpaceRainMaterial()
{
    // An authored material takes precedence. Otherwise one is made at the first request, which may
    // come from OnEnable here or from ScreenSpaceRainAnim, and is then kept.
    if (!authoredMaterial && !ownMaterial) ownMaterial = NewMaterial("Effect/ScreenSpaceRain");
    return authoredMaterial ? authoredMaterial : ownMaterial;
}

void ScreenSpaceRain::SetupCamera(Camera* camera)
{
    // The commands are attached to the former camera, so they are released before it is forgotten.
    if (cam.Get() != camera) commands.Release();
    cam = camera;
}

void ScreenSpaceRain::OnEnable()
{
    SetupCamera(Manager::CameraManager::worldCamera().Get());
    // An instance that finds the place taken records nothing in Update; OnDisable frees the place.
    if (!drawing) drawing = this;

    const auto quality = AppFacade::qualityManager;
    if (!quality) return;
    Material& rain = *screenSpaceRainMaterial();
    // A material without the drip keyword is left alone, so the mobile variant never adds drips
    // where there were none.
    if (!CheckForceMobileDripEnable(*quality) || !rain.IsKeywordEnabled(Drip)) return;
    rain.DisableKeyword(Drip);
    rain.EnableKeyword(MobileDrip);
    // Remembered so that OnDisable can undo the swap on this very material, which may be an
    // authored one.
    lowered = &rain;
}

void ScreenSpaceRain::Update()
{
    if (drawing.Get() != this || !cam) return;
    commands.Detach();  // attached again below, so that it runs after the camera's other buffers
    commands.Clear();
    // Record needs at least one level, as it binds the first texture of the chain. With none, the
    // emptied buffer is attached and no rain is drawn.
    if (Iteration > 0) Record(commands.buffer());
    commands.AttachTo(cam.Get());
}

void ScreenSpaceRain::Record(CommandBuffer& buffer)
{
    if (!blurMaterial) blurMaterial = NewMaterial("Hidden/PostProcessing/DualBlur");
    blurMaterial->SetFloat(kawaseOffsetID, BlurRadius);
    const auto srt = cam->gameObject().GetComponent<RenderPipeline::SceneRenderTarget>();
    const Ref<RenderTexture> color = srt ? srt->GetColorTarget() : nullptr, depth = srt ? srt->GetDepthTarget() : nullptr;

    // An Iteration of 5 at Normal quality becomes 3 on a phone and stays 5 on a PC.
    const int levels = std::min(Iteration, CheckMaxIteration());
    TargetId source = color ? TargetId(color) : TargetId::CameraTarget;
    RenderTextureDesc size{.width = cam->pixelWidth(), .height = cam->pixelHeight()};
    // The first level has the full size and each further one half of it: 1920x1080 with three
    // levels gives 1920x1080, 960x540 and 480x270. The lower bound of 1 keeps a long chain on a
    // small view from reaching a size of zero.
    for (int i = 0; i < levels; ++i) {
        buffer.GetTemporary(downSampleRT[i], size, FilterMode::Bilinear);
        buffer.GetTemporary(upSampleRT[i], size, FilterMode::Bilinear);
        // The exchange passes the former source to the blit and makes this level the source of the
        // next.
        buffer.Blit(std::exchange(source, downSampleRT[i].id), downSampleRT[i].id, blurMaterial.Get(), DownPass);
        size.width = std::max(size.width / 2, 1);
        size.height = std::max(size.height / 2, 1);
    }
    // With three levels this goes from down 2 to up 1 and on to up 0. With a single level it
    // doesn't run, and both textures bound below are the same one.
    for (int i = levels - 2; i >= 0; --i)
        buffer.Blit(std::exchange(source, upSampleRT[i].id), upSampleRT[i].id, blurMaterial.Get(), UpPass);
    buffer.SetGlobalTexture(screenRainTextureID, downSampleRT[0].id);
    buffer.SetGlobalTexture(screenBlurRainTextureID, source);

    // The blits have changed the render target, so the scene's own is set again before the quad is
    // drawn. It takes both colour and depth; if either is missing, the camera's target is used.
    if (color && depth)
        buffer.SetRenderTarget(color, TargetId(depth));
    else
        buffer.SetRenderTarget(TargetId::CameraTarget);
    buffer.DrawMesh(Game::FullScreenQuad(), Matrix4::Identity, screenSpaceRainMaterial().Get());
    // Released only after the draw, since the quad's material can still read them through the
    // global textures.
    for (int i = 0; i < levels; ++i) {
        buffer.ReleaseTemporary(downSampleRT[i]);
        buffer.ReleaseTemporary(upSampleRT[i]);
    }
}

void ScreenSpaceRain::OnDisable()
{
    commands.Release();
    if (drawing.Get() == this) drawing = nullptr;
    const Ref<Material> rain = std::exchange(lowered, nullptr);
    if (!rain) return;
    rain->DisableKeyword(MobileDrip);
    rain->EnableKeyword(Drip);
}

void ScreenSpaceRain::OnDestroy()
{
    // Only what was created here is destroyed; an authored material isn't this component's to end.
    DestroyLater(ownMaterial.Get());
    DestroyLater(blurMaterial.Get());
}

void ScreenSpaceRain::Describe(TypeBuilder<ScreenSpaceRain>& t)
{
    t.Name("ScreenSpaceRain").Base<Component>();
    t.Saved("Iteration", &ScreenSpaceRain::Iteration);
    t.Saved("BlurRadius", &ScreenSpaceRain::BlurRadius);
    t.Saved("_screenSpaceRainMaterial", &ScreenSpaceRain::authoredMaterial);
}

// ---- The animated values

static const struct {
    const char* name;
    float ScreenSpaceRainAnim::* field;
    PropertyKey vector;
    // Index into the shader vector, counted from 0, so 3 is its last component.
    int component;
} animatedValues[] = {
    {"Position", &ScreenSpaceRainAnim::Position, "_RainMaskParams", 1},
    {"Range", &ScreenSpaceRainAnim::Range, "_RainMaskParams", 2},
    {"Contrast", &ScreenSpaceRainAnim::Contrast, "_RainMaskParams", 3},
    {"staticColorInt", &ScreenSpaceRainAnim::staticColorInt, "_RaindropParams", 1},
    {"dynamicColorInt", &ScreenSpaceRainAnim::dynamicColorInt, "_RaindropParams", 2},
    {"dripTopColorInt", &ScreenSpaceRainAnim::dripTopColorInt, "_DripParams2", 3},
    {"dripTrailColorInt", &ScreenSpaceRainAnim::dripTrailColorInt, "_DripParams3", 3},
    {"fogTrailColorInt", &ScreenSpaceRainAnim::fogTrailColorInt, "_DripParams3", 2},
    {"mobileDripColorInt", &ScreenSpaceRainAnim::mobileDripColorInt, "_MobileDripParams", 3},
};

void ScreenSpaceRainAnim::OnEnable()
{
    const auto rain = gameObject().GetComponent<ScreenSpaceRain>();
    // Without a ScreenSpaceRain on the same object there is no material, and the other methods
    // here return at once.
    material = rain ? rain->screenSpaceRainMaterial() : nullptr;
    GetInitValues();
}

void ScreenSpaceRainAnim::GetInitValues()
{
    if (!material) return;
    // Starting from the material's values means that a field no clip animates writes back what was
    // already there.
    for (const auto& value : animatedValues) this->*value.field = material->GetVector(value.vector)[value.component];
    rainAlpha = material->GetFloat(RainAlpha);
}

void ScreenSpaceRainAnim::Update()
{
    if (!material) return;
    for (const auto& value : animatedValues) {
        // Several rows share a vector, such as the three in _RainMaskParams. Reading it afresh for
        // each row keeps the components that the rows before it wrote, and those that no row
        // names.
        Vector4 vector = material->GetVector(value.vector);
        vector[value.component] = this->*value.field;
        material->SetVector(value.vector, vector);
    }
    material->SetFloat(RainAlpha, rainAlpha);
}

void ScreenSpaceRainAnim::Describe(TypeBuilder<ScreenSpaceRainAnim>& t)
{
    t.Name("ScreenSpaceRainAnim").Base<Component>();
    // The same table serves reading, writing and saving, so a new row takes part in all three.
    for (const auto& value : animatedValues) t.Saved(value.name, value.field);
    t.Saved("rainAlpha", &ScreenSpaceRainAnim::rainAlpha);
}

static const Registered<ScreenSpaceRain, ScreenSpaceRainAnim> registered;

}
