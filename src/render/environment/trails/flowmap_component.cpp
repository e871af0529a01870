/*
 * Keeps the trail that the player leaves in a field and feeds it to the shaders.
 * GetInstanceOrCreate builds the single instance with its material and textures; Update then
 * decides each frame whether a trail is wanted, and Step passes the positions on to the flowmap
 * material and the shader globals. The static area flag can change without an instance, and Update
 * picks it up. Each update also marks the offscreen manager's command buffers dirty.
 */
#include "render/environment/trails/flowmap_component.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/const/res_const.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collision_scene.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "movement/checks/move_util.h"
#include "render/environment/passes/offscreen_render_manager.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "weather/weather_context.h"

namespace Draxen
{

using Weather::WeatherContext;

static void ShowTrail(const Ref<Texture>& texture)
{
    ShaderGlobals::SetTexture("_FlowMapTex"_id, texture.Get());
}

Held<FlowmapComponent> FlowmapComponent::GetInstanceOrCreate(Transform* mainEntity)
{
    // The entity counts only for the call that creates the instance; later calls get the existing
    // one, whatever they pass.
    if (instance) return instance;
    instance = Make<FlowmapComponent>();
    instance->useCustomEntity = mainEntity != nullptr;
    instance->LoadSettings();
    instance->InitializeFlowmap();
    if (mainEntity)
        instance->Track(*mainEntity);
    else
        instance->FindPlayer();
    return instance;
}

void FlowmapComponent::LoadSettings()
{
    const auto settings = SharedAssets::Load<NightTrailGrassSeaData>(ResSceneConst::SCENE_FLOWER_SEA_NIGHT_TRAIL_DATA);
    if (!settings) return GameLog::Log("加载花海夜晚拖尾配置失败, 使用默认值");
    // Assigns just the TrailSettings part, leaving the component's running state alone. Without
    // the asset the defaults stay.
    TrailSettings::operator=(*settings);
    effectOn = effectOn && flowmapOn;
    SharedAssets::Unload(settings);
}

void FlowmapComponent::InitializeFlowmap()
{
    // Written as a negation so that a NaN length is refused too; SendValues divides by it. After
    // an early return there is no material, which makes Update try again.
    if (!flowmapOn || flowmapResolution < 1 || flowmapResolution > DeviceCaps::current().maxTextureSize || !(coverAreaLength > 0))
        return;
    const Ref<Shader> shader = Manager::ResourcesManager::LoadShader(FLOWMAP_SHADER_NAME);
    if (!shader) return;
    flowmapMaterial = New<Material>(shader.Get());
    ChangeFlowmapResolution();
    OffscreenRenderManager::GetInstance().setAllGrabCommandBufferDirty();
}

void FlowmapComponent::ChangeFlowmapResolution()
{
    for (size_t i = 0; i < flowmapRTs.size(); ++i) {
        DestroyOwned(flowmapRTs[i]);
        flowmapRTs[i] = New<RenderTexture>(flowmapResolution, flowmapResolution, 0, RenderTextureFormat::ARGB32, true);
        flowmapRTs[i]->name = Format("Flowmap RT{0}", i);
        flowmapRTs[i]->wrapMode = TextureWrap::Clamp;
        // A new texture's content is undefined, so it is cleared before it can show up as a trail.
        flowmapRTs[i]->Clear(Color::Clear);
    }
    rtIndexCurrentFrame = 0;
}

void FlowmapComponent::Track(Transform& target)
{
    transform = &target;
    effect.Create(effectPath, target);
}

void FlowmapComponent::FindPlayer()
{
    if (const auto me = AppFacade::me(); me && me->positionAgent) Track(*me->positionAgent);
}

void FlowmapComponent::OnDestroy()
{
    // Black takes the place of the trail before its textures are destroyed, so the global doesn't
    // go on naming one of them.
    ShowTrail(Texture2D::black());
    calculateFlowmap = false;
    effect.Destroy();
    for (Ref<RenderTexture>& texture : flowmapRTs) DestroyOwned(texture);
    DestroyOwned(flowmapMaterial);
    OffscreenRenderManager::GetInstance().setAllGrabCommandBufferDirty();
    if (useCustomEntity) isInGrassSea = false;  // no area had set it
    // Another instance may have taken the place by now, and it must stay registered.
    if (instance == this) instance = nullptr;
}

void FlowmapComponent::OnLeaveGrassArea()
{
    isInGrassSea = false;
    if (instance) instance->effect.StopEmit();
}

void FlowmapComponent::Update()
{
    if (instance != this) return;
    if (!transform && !useCustomEntity) FindPlayer();  // he may not have stood yet
    if (!flowmapMaterial) InitializeFlowmap();
    const bool isWanted = flowmapOn && isInGrassSea;
    ShaderGlobals::SetFloat("_InFlowmapArea"_id, isWanted);
    // The player can be missing for a while, so the transform is checked again each frame before
    // Step follows it.
    calculateFlowmap = isWanted && flowmapMaterial && transform;
    if (calculateFlowmap) {
        Step();
    } else {
        ShowTrail(Texture2D::black());
        effect.StopEmit();
    }
    OffscreenRenderManager::GetInstance().setAllGrabCommandBufferDirty();
}

void FlowmapComponent::Step()
{
    playerPositionCurrentFrame = transform->position();
    rtIndexCurrentFrame = (rtIndexCurrentFrame + 1) % flowmapRTs.size();
    rayTestFrameCount = (rayTestFrameCount + 1) % RAY_TEST_INTERVAL;
    // Rays are cast only at every RAY_TEST_INTERVAL-th step, and only if he moved; in between, the
    // last answers stay in force.
    if (rayTestFrameCount == 0 && hasMoved()) CheckValidHeightAndTouchGrass();
    UpdateEffects();
    SendValues();

    const float now = Time::sinceSceneLoad();
    // While time stands still and he doesn't move, no footprint is added. None would grow old
    // then, and the history would grow with every frame.
    const bool isPaused = !hasMoved() && !playerPositionInOneSecond.empty() && playerPositionInOneSecond.back().time == now;
    if (!isPaused) playerPositionInOneSecond.push_back({playerPositionCurrentFrame, now});
    // Comes after SendValues, which still needs both older positions. With A, B and now C, the
    // last becomes C and the one before it B.
    playerPositionBeforeLastFrame = std::exchange(playerPositionLastFrame, playerPositionCurrentFrame);
    isFirstFrame = false;
}

void FlowmapComponent::CheckValidHeightAndTouchGrass()
{
    constexpr float Lift = 0.1f;  // on a slope his feet may be some centimetres below the ground
    const Vector3 start = playerPositionCurrentFrame + Vector3::Up * Lift;
    RayHit hit;
    if (useCustomEntity) {
        // The ray starts higher by Lift and is longer by as much, so its reach below the feet
        // stays validHeight: for 0.5 it is 0.6 long.
        isInVaildHeight = CollisionScene::CastRay({start, Vector3::Down}, hit, validHeight + Lift,
                                                  LayerDefine::MaskOf(LayerDefine::LAYER_GROUND));
    } else {
        const auto me = AppFacade::me();
        isInVaildHeight = me && Utility::MoveUtil::CheckDownRayCast(me.Get(), start, hit, validHeight + Lift);
    }
    // A miss never reaches IsGrassAt, so the hit is filled in there.
    if (effectDependOnTerrainEnabled) isTouchingGrass = isInVaildHeight && IsGrassAt(hit);
}

bool FlowmapComponent::IsGrassAt(const RayHit& hit)
{
    // The map comes from the first ground hit that has one and serves the later hits as well.
    if (!pathMap && hit.collider) {
        const Ref<MeshRenderer> ground = hit.collider->gameObject().GetComponent<MeshRenderer>();
        if (ground && ground->sharedMaterial()) pathMap = ground->sharedMaterial()->GetTexture("_Control"_id).As<Texture2D>();
    }
    // Without a map whose pixels can be read, the ground counts as grass, so the effect isn't held
    // back.
    if (!pathMap || !pathMap->isReadable()) return true;
    // On a map of 512 by 512, UV (0.25, 0.5) is texel (128, 256); green below 0.2 there means
    // grass.
    const Vector2 texel = Vector2::Scale(hit.uv, {static_cast<float>(pathMap->width()), static_cast<float>(pathMap->height())});
    return pathMap->GetPixel(Mathx::ToInt(texel.x), Mathx::ToInt(texel.y)).g < 0.2f;
}

void FlowmapComponent::UpdateEffects()
{
    if (!effectOn) return effect.Stop();
    // The sign of night doesn't matter: 0.3 and -0.3 both pass, 0.1 doesn't.
    const bool isValidTime = std::abs(WeatherContext::night) > 0.2, isValidWeather = !WeatherContext::coverSnow();
    if (isValidTime && isValidWeather && isInVaildHeight && hasMoved() && (isTouchingGrass || !effectDependOnTerrainEnabled))
        effect.Emit();
    else
        effect.StopEmit();
}

/// The oldest footprint within a second and two units, which becomes the first of the history.
Vector3 FlowmapComponent::TrailPeak()
{
    auto& history = playerPositionInOneSecond;
    const auto isFresh = [&](const Footprint& step) {
        return Time::sinceSceneLoad() - step.time <= 1 && Vector3::Distance(step.position, playerPositionCurrentFrame) <= 2;
    };
    // Drops everything before the first fresh footprint, or the whole history if none is fresh.
    // With nearby steps 1.4, 0.9 and 0.3 seconds old, the first goes and the second becomes the
    // peak.
    history.erase(history.begin(), std::ranges::find_if(history, isFresh));
    return history.empty() ? playerPositionCurrentFrame : history.front().position;
}

Vector3 FlowmapComponent::GetFlowmapCenter(Vector3 position) const
{
    // Snaps to the middle of a texel, so the covered area moves by whole texels. For a length of
    // 32 and a resolution of 256 a cell is 0.125, and x = 1.3 becomes 1.3125.
    const float cell = coverAreaLength / static_cast<float>(flowmapResolution);
    return {cell * (std::floor(position.x / cell) + 0.5f), position.y, cell * (std::floor(position.z / cell) + 0.5f)};
}

void FlowmapComponent::SendValues()
{
    // The shaders that show the trail get the centre from two steps back, while the material below
    // works with the current one; the two aren't interchangeable.
    const Vector3 shownAt = GetFlowmapCenter(playerPositionBeforeLastFrame);
    ShaderGlobals::SetVector("_FlowmapCoverArea"_id, {shownAt.x, shownAt.y, shownAt.z, coverAreaLength});
    ShaderGlobals::SetFloat("_FlowmapTrailBrightness"_id, trailBrightness);
    ShowTrail(flowmapUsedInGPU());

    const Vector3 center = GetFlowmapCenter(playerPositionCurrentFrame);
    // The first step has no earlier centre to shift from.
    const Vector2 shift =
        isFirstFrame ? Vector2::Zero : WorldPositionToUVOffset(center, GetFlowmapCenter(playerPositionLastFrame));
    // Half the trail's width as a fraction of the covered side, sent squared below. A width of 0.8
    // over 32 gives 0.0125.
    const float radius = trailWidth / (2 * coverAreaLength);
    const auto uvOf = [&](Vector3 position) {
        // The centre lies at UV (0.5, 0.5). It is snapped from the player's own position, so he is
        // never more than half a texel from it on either axis.
        const Vector2 offset = WorldPositionToUVOffset(center, position);
        return Vector4{0.5f - offset.x, 0.5f - offset.y, 0, 0};
    };
    flowmapMaterial->SetVector("_FlowmapParams0"_id, {shift.x, shift.y, hasMoved() ? 1.0f : 0, isInVaildHeight ? 1.0f : 0});
    // Snow weakens the night's share: night 0.8 under a snow cover of 0.25 gives 0.6.
    flowmapMaterial->SetVector("_FlowmapParams1"_id, {static_cast<float>(flowmapResolution / 2), radius * radius, trailStrength,
                                                      WeatherContext::night * (1 - WeatherContext::snowCoverAmount)});
    flowmapMaterial->SetVector("_FlowmapPeakUV"_id, uvOf(TrailPeak()));
    flowmapMaterial->SetVector("_FlowmapPlayerUV"_id, uvOf(playerPositionCurrentFrame));
}

}
