/*
 * Applies scene, loading and character quality choices, mostly by writing static settings that the
 * systems concerned read or by calling their managers if they exist. Water, clouds, weather and
 * animator LOD have methods of their own because they decode a level or combine several settings;
 * the simpler choices are lambdas. Water, weather and animator LOD work from the stored settings,
 * reached through Applied. DescribeScene registers everything in three groups.
 */
#include "activities/home/open_fast_point_light.h"
#include "activities/home/terrain/home_terrain_manager.h"
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/animation/manager/playable_manager.h"
#include "cutscene/cutscene_manager.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animator_lod.h"
#include "host/object/describe.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/environment/grass/grass_manager.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "render/environment/ocean/fft_ocean_area.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/pipeline/grab_command_buffer.h"
#include "render/quality/quality_manager.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "weather/weather_manager.h"
#include "weather/weather_system.h"
#include "world/boids/boids_manager.h"
#include "world/lightmaps/lightmap_utils.h"
#include "world/streaming/load_system.h"
#include "world/streaming/position_system.h"
#include "world/streaming/stream_manager.h"

namespace Draxen::Quality
{

// Indexed by the water level. The two flags drive shader keywords, and grabRatio goes to the
// camera's GrabCommandBuffer.
static constexpr struct {
    bool noGrab, noGrabDepth;
    float grabRatio;
} waterByLevel[] = {{false, false, 1}, {false, false, 1}, {false, false, 0.5f}, {true, false, 0.001f}, {false, true, 0}};

// The level is stored and the keywords are set before the camera is looked up, so these parts take
// effect even without a world camera. A level outside the table leaves the keywords alone and uses
// a ratio of 0.5.
void QualityManager::OnApplyWaterMat(int level)
{
    Applied("OnApplyWaterMat").sceneMat.waterMatLevel = static_cast<WaterMatLevel>(level);
    float grabRatio = 0.5f;
    if (static_cast<size_t>(level) < std::size(waterByLevel)) {
        const auto& water = waterByLevel[level];
        ShaderGlobals::keywords().Set("_NO_GRAB", water.noGrab);
        ShaderGlobals::keywords().Set("_NO_GRAB_DEPTH", water.noGrabDepth);
        // This method just turns _REFLECTION_ON off; for levels with neither flag the keyword
        // stays as it was.
        if (water.noGrab || water.noGrabDepth) ShaderGlobals::DisableKeyword("_REFLECTION_ON");
        grabRatio = water.grabRatio;
    }
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!camera) return;
    if (const auto grab = camera->gameObject().GetComponent<CommandBuf::GrabCommandBuffer>()) grab->SetActive(grabRatio);
}

/// From the lowest bit up, a level packs: 16 bits of metres, 8 of scale, 1 for the detail and, at the top, 4 that mean "off".
void QualityManager::OnApplyCloudscapeQualityLevel(int level)
{
    // Level 0 stands for the default named here. The unsigned type makes the shifts below bring in
    // zeros even if the top bit is set. For example, 0x7F1388 decodes to a distance of 0x1388 =
    // 5000, a scale of (0x7F + 1) / 256 = 0.5, no detail override and drawing left on.
    const auto bits = static_cast<uint32_t>(level ? level : static_cast<int>(CloudscapeQualityLevel::LV_HALF_RESOLUTION_5000M));
    CloudRenderPipeline::overrideViewDistance = static_cast<float>(bits & 0xffff);
    // Adding 1 maps the byte's 0 to 255 onto 1/256 to 1, so the scale can't be zero.
    CloudRenderPipeline::overrideDownScale = static_cast<float>((bits >> 16 & 0xff) + 1) / 256;
    CloudRenderPipeline::overrideSampleDetail = (bits >> 24 & 1) != 0;
    // Any of the top four bits is enough to stop the drawing.
    CloudRenderPipeline::disableDraw = bits >> 28 != 0;
}

void QualityManager::OnApplyWeatherQuality()
{
    if (!Weather::WeatherSystem::ready()) return;  // it takes the quality when it begins
    Weather::WeatherSystem::instance().ApplyQuality(Applied("OnApplyWeatherQuality").sceneMat.weatherQuality);
}

// Copies the settings into AnimatorLod's static fields at the moment of the call. The cutscene
// state is sampled too, so the method has to run again when a cutscene camera starts or stops, or
// enabled keeps its old value.
void QualityManager::RefreshApplyAnimatorLOD()
{
    const SetCharacterAnim& anim = Applied("RefreshApplyAnimatorLOD").charAnim;
    AnimatorLod::initializesInSteps = anim.animationSperateFrameInit;
    AnimatorLod::maxInitializationMs = anim.animationMaxInitTime;
    const bool isInCutscene = AppFacade::cutsceneManager && AppFacade::cutsceneManager->IsAnimateCamera();
    // Zero skipped frames still counts as enabled; a negative maximum switches the LOD off.
    AnimatorLod::enabled = !isInCutscene && anim.animatorLodLevel != AnimatorLodLevel::NONE && anim.animatorLodMaxSkipFrame >= 0;
    AnimatorLod::budgetMs = anim.animatorLodMaxMSPerFrame;
    // The cap comes before the addition so that the largest int can't overflow: a setting of 4
    // gives 5, and the largest int gives itself.
    AnimatorLod::maxSkipFrames = std::min(anim.animatorLodMaxSkipFrame, std::numeric_limits<int>::max() - 1) + 1;
    // Distances are stored squared, so a setting of 20 becomes 400; anything compared with them
    // has to be squared as well.
    AnimatorLod::levels[0] = {anim.animatorLod2SkipFrameDisatnce * anim.animatorLod2SkipFrameDisatnce, 2};
    AnimatorLod::levels[1] = {anim.animatorLod3SkipFrameDisatnce * anim.animatorLod3SkipFrameDisatnce, 3};
}

static void DescribeEnvironment(TypeBuilder<QualityManager>& t)
{
    using T = QualityManager;
    t.Method("OnApplyWaterMat", &T::OnApplyWaterMat);
    t.Method("OnApplyCloudscapeQualityLevel", &T::OnApplyCloudscapeQualityLevel);
    t.Method("OnApplyWeatherQuality", &T::OnApplyWeatherQuality);
    t.Method("OnApplyFFTOcean", [](T&, bool on) { FFTOceanArea::setFFTQualityOn(on); });
    t.Method("OnApplyFlowmap", [](T&, bool on) { FlowmapComponent::flowmapOn = on; });
    t.Method("OnApplyVolumetricLightmap", [](T&, bool charVlm, bool charVsm, bool sceneVlm) {
        using VolumetricLightmap::VolumetricLightmapRuntime;
        VolumetricLightmapRuntime::SetEnableVlm(charVlm);
        VolumetricLightmapRuntime::SetEnableVsm(charVsm);
        VolumetricLightmapRuntime::SetEnableVLightmap(sceneVlm);
    });
    t.Method("OnApplyGrassQuality", [](T&, float grassMod, float scale, float lodScale) {
        using Gazon::GrassManager;
        // The values are kept statically first, so they are in place even when no GrassManager
        // exists yet; an existing one is told to apply them at once.
        GrassManager::runtimeQualityParameters = {grassMod, scale, lodScale, 1};
        if (GrassManager::instance) GrassManager::instance->ApplyRuntimeQualityParameters();
    });
    t.Method("OnApplyFishCountQualityChanged", [](T&) { Boids::BoidsManager::instance().OnQualityChanged(); });
    t.Method("OnApplyTerrainPixelErrorLevel", [](T&, float error) { Home::TerrainEdit::HomeTerrainManager::pixelError = error; });
    t.Method("EnableCustomPointLight", [](T&, bool on) { Home::OpenFastPointLight::homePointLightEnable = on; });
}

static void DescribeLoading(TypeBuilder<QualityManager>& t)
{
    using T = QualityManager;
    t.Method("OnApplyLoadDirectionalTexture", [](T&, bool load) { LightmapUtils::SetLoadDirectionalTexture(load); });
    t.Method("OnApplySceneViewScale", [](T&, float scale) {
        // The new scale has to be in place before ScaleChanged runs, and the scene assets are
        // refreshed last, after the position system has reacted.
        JobStream::PositionSystem::sceneViewScale = scale;
        JobStream::PositionSystem::ScaleChanged();
        if (AppFacade::jobStreamManager) AppFacade::jobStreamManager->RefreshSceneAsset();
    });
    t.Method("OnApplyExtraLoadObjectCount", [](T&, int count) { JobStream::LoadSystem::NON_BASE_SYNC_LOAD_LIMIT = count; });
    t.Method("OnApplyInstantiateLimit", [](T&, int templateLimit, int nogo, int entityShell) {
        // The template limit is static and takes effect without an entity manager, whereas the
        // shell limit is dropped if there is none.
        Game::InstantiateQueueMultiFrame::TOTAL_PER_FRAME = templateLimit;
        if (AppFacade::entityManager) AppFacade::entityManager->SetShellInstaniateLimit(entityShell);
    });
    t.Method("OnApplyCacheSize", &T::OnApplyCacheSize);
    // These names stay callable but do nothing, so callers that still use them don't fail.
    for (const char* withoutEffect : {"OnApplySceneMoveLoad", "OnApplyStreamHighTick"}) t.Method(withoutEffect, [](T&, bool) {});
}

static void DescribeCharacters(TypeBuilder<QualityManager>& t)
{
    using T = QualityManager;
    t.Method("OnApplyDynamicBoneQuality", [](T&, DynamicBoneQualityLevel level) {
        // Just the two extreme levels move the switch; a level in between leaves dynamic bones on
        // or off as they were.
        if (level == DynamicBoneQualityLevel::LEVEL_2_AllOPEN) DynamicBoneBuiltin::moduleEnabled = true;
        if (level == DynamicBoneQualityLevel::LEVEL_0_NO) DynamicBoneBuiltin::moduleEnabled = false;
    });
    t.Method("OnApplyAnimationQuality", [](T&, QualityLevel level) {
        if (AppFacade::playableManager) AppFacade::playableManager->OnApplyAnimationQuality(level);
    });
    t.Method("OnApplyClothQuality", [](T&) {});  // each body part keeps its cloth
    t.Method("SetClothPhysicEnable", [](T&, bool) {});
    t.Method("RefreshApplyAnimatorLOD", &T::RefreshApplyAnimatorLOD);
}

// Loading and character methods are registered here too, so one call covers all three groups.
void QualityManager::DescribeScene(TypeBuilder<QualityManager>& t)
{
    DescribeEnvironment(t);
    DescribeLoading(t);
    DescribeCharacters(t);
}

}
