/*
 * Simulates ripples around a swimmer on small textures. Update runs first in a frame: it switches
 * the simulation on or off, rotates the three wave states, and hands the material the weights, the
 * window's shift and the swimmer's mark. RecordStep then draws the new state and a blurred copy,
 * and publishes that copy with the state before it through shader globals; it relies on the
 * texture order and the position that Update left. While the waves are off, the globals hold black
 * textures instead.
 */
#include "render/utility/swim_wave.h"

#include "app/app_facade.h"
#include "app/const/res_const.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/environment/passes/offscreen_render_manager.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"

namespace Draxen::GraphicUtility::SwimWave
{

namespace
{

constexpr char WAVE_TRANSMIT_SHADER_NAME[] = "Hidden/Velmara Shaders/Util/Wave Transmit";

Ref<RenderTexture> NewWaveTexture(std::string_view role)
{
    const Ref<RenderTexture> texture =
        New<RenderTexture>(SwimWave::resolution, SwimWave::resolution, 0, RenderTextureFormat::ARGB32, true);
    texture->name = Format("SwimWave {0} RT ARGB32 {1}x{2}", role, texture->width(), texture->height());
    texture->wrapMode = TextureWrap::Clamp;
    // The first steps read states that nothing has drawn yet, so each texture must start with
    // known content.
    texture->Clear(Color::Clear);
    return texture;
}

}

SwimWave::SwimWave(Transform* mainEntity) : transform(mainEntity)
{
    if (!transform && AppFacade::me()) transform = AppFacade::me()->positionAgent;
    Initialize();
}

Held<SwimWave> SwimWave::GetInstanceOrCreate(Transform* mainEntity)
{
    // mainEntity counts only for the call that creates the instance; later calls get the existing
    // one.
    if (!instance) instance = Make<SwimWave>(mainEntity);
    return instance;
}

bool SwimWave::isWaveEnabled()
{
    return AppFacade::qualityManager && AppFacade::qualityManager->settings().sceneMat.swimWaveOn;
}

bool SwimWave::isGrabDepthEnabled()
{
    return AppFacade::qualityManager &&
           AppFacade::qualityManager->settings().sceneMat.waterMatLevel < Quality::WaterMatLevel::LV_3_DETPH;
}

bool SwimWave::isSwimming()
{
    constexpr float Shallow = 0.5f;  // metres: who dives no deeper stirs the surface, too
    const auto me = AppFacade::me();
    return me && (me->isSwimming() || (me->isInDiving() && me->GetCurrentWaterSurface() - me->GetPositionVec3().y < Shallow));
}

void SwimWave::Initialize()
{
    // Stays false on each early return below, and CheckWaveUpdating then tries again in the next
    // frame that allows waves.
    initialized = false;
    if (!isWaveEnabled()) return;
    const Ref<Shader> shader = Manager::ResourcesManager::LoadShader(WAVE_TRANSMIT_SHADER_NAME);
    if (!maskTexture) maskTexture = SharedAssets::Load<Texture2D>(ResSceneConst::SCENE_BLACK_BORDER_MASK_PATH);
    if (!shader || !maskTexture) return;

    DestroyOwned(waveTransmitMaterial);
    waveTransmitMaterial = New<Material>(shader.Get());
    if (!data) data = SharedAssets::Load<SwimWaveData>(ResSceneConst::SCENE_SWIM_WAVE_DATA_PATH);
    LoadData();
    DestroyTextures();
    prevRT = NewWaveTexture("Prev");
    lastRT = NewWaveTexture("Last");
    currentRT = NewWaveTexture("Current");
    blurRT = NewWaveTexture("Blur");
    UpdateTransmitParams();
    initialized = true;
}

void SwimWave::Destroy()
{
    DestroyOwned(waveTransmitMaterial);
    SharedAssets::Unload(std::exchange(maskTexture, nullptr));
    SharedAssets::Unload(std::exchange(data, nullptr));
    DestroyTextures();
    SetDefaultTextures();
    initialized = false;
    // Recorded commands still name the textures destroyed above, so they must be recorded anew.
    if (std::exchange(updating, false)) OffscreenRenderManager::GetInstance().setAllGrabCommandBufferDirty();
    // Last, because dropping the static hold may end this object's life.
    if (instance == this) instance = nullptr;
}

void SwimWave::DestroyTextures()
{
    for (Ref<RenderTexture>* texture : {&prevRT, &lastRT, &currentRT, &blurRT}) DestroyOwned(*texture);
}

void SwimWave::SetDefaultTextures()
{
    ShaderGlobals::SetTexture("_WaveTex"_id, Texture2D::black().Get());
    ShaderGlobals::SetTexture("_LastWaveTex"_id, Texture2D::black().Get());
}

void SwimWave::LoadData()
{
    if (data) settings = *data;
}

bool SwimWave::CheckDataChange() const
{
    return data && settings != static_cast<const SwimWaveSettings&>(*data);
}

/// The weights of one explicit step of the damped wave equation: of a texel now, one step ago, and of its neighbours.
void SwimWave::UpdateTransmitParams()
{
    constexpr float texel = 1.0f / resolution;
    const float step = Time::fixedDeltaTime;
    const float damping = settings.waveViscosity * step + 2;
    const float speed = settings.waveSpeed * texel / (2 * step) * std::sqrt(damping);
    // Step and texel cancel out: spread is waveSpeed squared times damping over 4. With the
    // default speed of 0.8 and a step of 0.02 s, damping is 2.003 and spread about 0.32, which
    // gives the weights 0.717, -0.997 and 0.32. With the last one counted for four neighbours they
    // add up to 1, so these weights alone keep level water level.
    const float spread = step * step * speed * speed / (texel * texel);
    waveTransmitParams = {(4 - 8 * spread) / damping, (settings.waveViscosity * step - 2) / damping, 2 * spread / damping, texel};
}

void SwimWave::Update()
{
    // The frame in which the waves stop needs a new recording as well, so that the step can drop
    // out of it.
    const bool wasUpdating = updating;
    CheckWaveUpdating();
    // The recorded step names the textures, which change places in every frame.
    if (updating || wasUpdating) OffscreenRenderManager::GetInstance().setAllGrabCommandBufferDirty();
    if (!updating) return SetDefaultTextures();

    // With A, B, C as prev, last, current this leaves B, C, A: the newest state becomes the last
    // one, and the oldest texture is free to be drawn over.
    currentRT = std::exchange(prevRT, std::exchange(lastRT, currentRT));
    if (std::exchange(updateParams, false)) UpdateTransmitParams();
    UpdateWaveMarkParams();
    waveTransmitMaterial->SetVector("_WaveTransmitParams"_id, waveTransmitParams);
    waveTransmitMaterial->SetFloat("_WaveAtten"_id, settings.waveAtten);
    waveTransmitMaterial->SetTexture("_PrevWaveTex"_id, prevRT.Get());
    waveTransmitMaterial->SetTexture("_MaskTex"_id, maskTexture.Get());
}

void SwimWave::CheckWaveUpdating()
{
    const bool isAllowed = transform && isWaveEnabled() && isGrabDepthEnabled();
    if (isAllowed && !initialized) Initialize();
    if (!isAllowed || !initialized) {
        updating = false;
    } else if (isSwimming()) {
        delayStopTimer = 0;
        updating = true;
    } else if ((delayStopTimer += Time::deltaTime) > settings.delayStopTime) {
        delayStopTimer = 0;
        updating = false;
    }
}

void SwimWave::UpdateWaveMarkParams()
{
    const Vector3 position = transform->position();
    const Vector3 center = GetWaveTexWorldCenter(position), lastCenter = GetWaveTexWorldCenter(lastFramePos);
    // Kept because the state two steps back lies behind by this shift and the new one together.
    const Vector2 lastUVOffset = uvOffset;
    const bool isMoving = position != lastFramePos;
    bool marks = isSwimming();
    if (isMoving) {
        // The window's shift as a fraction of its side: one texel along x is 10/128 m of 10 m,
        // which gives 1/128, and a move inside the same texel gives 0.
        uvOffset = Vector2{0.5f, 0.5f} - WorldPosToUV(lastCenter, center);
        idleTimer = 0;
    } else {
        uvOffset = {};
        idleTimer += Time::deltaTime;
        // A swimmer at rest leaves a mark only once idleWaveInterval has passed, while a moving
        // one leaves one in every frame.
        marks = marks && idleTimer > settings.idleWaveInterval;
        if (marks) idleTimer = 0;
    }

    const Vector2 mark = WorldPosToUV(position, isMoving ? lastCenter : center);
    const Vector2 twoFrames = uvOffset + lastUVOffset;
    waveTransmitMaterial->SetVector("_WaveMarkParams1"_id, {uvOffset.x, uvOffset.y, twoFrames.x, twoFrames.y});
    waveTransmitMaterial->SetVector(
        "_WaveMarkParams2"_id,
        marks ? Vector4{settings.waveRadius * settings.waveRadius, settings.waveHeight, mark.x, mark.y} : Vector4::Zero);
    lastFramePos = position;
}

void SwimWave::RecordStep(CommandBuffer& cmd) const
{
    enum Pass { Step, Blur };
    cmd.SetRenderTarget(currentRT, LoadAction::DontCare, StoreAction::Store);
    cmd.Blit(lastRT, currentRT, waveTransmitMaterial.Get(), Step);
    // The blur goes to a texture of its own: the next step starts from the sharp currentRT, so
    // blurring doesn't build up from step to step.
    cmd.Blit(currentRT, blurRT, waveTransmitMaterial.Get(), Blur);
    cmd.SetGlobalTexture("_WaveTex"_id, blurRT);
    cmd.SetGlobalTexture("_LastWaveTex"_id, lastRT);
    const Vector3 center = GetWaveTexWorldCenter(lastFramePos);  // told only now: the sea, drawn before, has the last waves
    cmd.SetGlobalVector("_SwimWaveSampleParams"_id, {center.x, center.z, settings.areaLength, 0});
}

Vector3 SwimWave::GetWaveTexWorldCenter(Vector3 position) const
{
    const float cell = settings.areaLength / resolution;
    // With cells of 10/128 = 0.078125 m, x = 1 lies in cell 12 and yields about 0.977. Shifts are
    // thus whole texels, and old waves need no blending between texels. Unlike truncation, floor
    // keeps the cells even across zero.
    return {cell * (std::floor(position.x / cell) + 0.5f), position.y, cell * (std::floor(position.z / cell) + 0.5f)};
}

Vector2 SwimWave::WorldPosToUV(Vector3 worldPos, Vector3 center) const
{
    // A point 2.5 m along x from the centre of a 10 m window gets u = 0.75. Nothing is clamped, so
    // points outside the window leave the range 0 to 1.
    return (worldPos - center).XZ() / settings.areaLength + Vector2{0.5f, 0.5f};
}

void SwimWaveData::Describe(TypeBuilder<SwimWaveData>& t)
{
    t.Name("Draxen.GraphicUtility.SwimWave.SwimWaveData").Base<DataAsset>();
    // A field added to SwimWaveSettings needs a line here as well to belong to the saved data.
    t.Saved("waveRadius", &SwimWaveSettings::waveRadius);
    t.Saved("waveSpeed", &SwimWaveSettings::waveSpeed);
    t.Saved("waveViscosity", &SwimWaveSettings::waveViscosity);
    t.Saved("waveAtten", &SwimWaveSettings::waveAtten);
    t.Saved("waveHeight", &SwimWaveSettings::waveHeight);
    t.Saved("areaLength", &SwimWaveSettings::areaLength);
    t.Saved("idleWaveInterval", &SwimWaveSettings::idleWaveInterval);
    t.Saved("delayStopTime", &SwimWaveSettings::delayStopTime);
}

static const Registered<SwimWaveData> registered;

}
