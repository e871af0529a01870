/*
 * Checks that the quality manager's calls take effect in the services behind it: the render
 * target, the post-process layer, shader keywords and static settings of other systems. Many calls
 * go through Apply as script text, so the script binding is tested along with the manager, and the
 * outcome is read on the native side. Further tests cover missing services, bad values, shadow
 * modes, restarts and the on-screen quality panel. The steps of a test share the manager's current
 * settings, so their order matters.
 */
#include "activities/home/open_fast_point_light.h"
#include "activities/home/terrain/home_terrain_manager.h"
#include "camera/camera_manager.h"
#include "character/animation/manager/playable_manager.h"
#include "character/face/separable_sss.h"
#include "effects/components/ui/gaussian_blur.h"
#include "host/animation/animator_lod.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/kits/java.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/render/render_settings.h"
#include "host/scene/time.h"
#include "host/ui/debug_gui.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/environment/grass/grass_manager.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/pipeline/scene_render_target.h"
#include "render/pipeline/static_render.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_quality.h"
#include "render/quality/frame_rate/frc_controller.h"
#include "render/quality/quality_manager.h"
#include "render/quality/show_quality_info.h"
#include "render/quality/special_scene_quality.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "ui/effects/panels/halo_array.h"
#include "ui/effects/panels/ui_bkg_capture.h"
#include "ui/effects/panels/ui_drape_fabric.h"
#include "ui/effects/panels/ui_godray_render.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"
#include "world/boids/boids_group.h"
#include "world/lightmaps/lightmap_utils.h"
#include "world/streaming/load_system.h"
#include "world/streaming/position_system.h"
#include "world/streaming/stream_utils.h"

using namespace Draxen;
using namespace Draxen::Quality;
using PostProcessing::Antialiasing;
using PostProcessing::DynamicResolutionMode;
using Switches = PostProcessing::PostProcessQuality;

namespace
{

// The accessors look the service or component up on every call and keep nothing, because tests
// swap services for null, clear the world camera and restart the game. They dereference what they
// find, so camera(), target() and layer() may not be used while no world camera is set.
class Appliers : public SampleGame
{
protected:
    static QualityManager& quality() { return *AppFacade::qualityManager; }
    static void Apply(const std::string& call) { Run("Draxen.AppFacade.qualityManager:" + call); }
    static Camera& camera() { return *Manager::CameraManager::worldCamera(); }
    static Camera& uiCamera() { return *AppFacade::uiManager->uiCamera(); }
    static auto& target() { return *camera().gameObject().GetComponent<RenderPipeline::SceneRenderTarget>(); }
    static auto& layer() { return *camera().gameObject().GetComponent<PostProcessing::PostProcessLayer>(); }
    static bool Keyword(const char* name) { return ShaderGlobals::IsKeywordEnabled(name); }

    // The mode is on just while the scale is read, so that one mode's request can't hide the next
    // one's: with saving power's 0.5 left on, the effect's 0.6 would not show, as the smaller one
    // wins.
    static float ScaleIn(DynamicResolutionMode mode)
    {
        auto& resolution = PostProcessing::DynamicResolutionManager::Instance();
        resolution.EnableDynamicResolutionMode(mode, true);
        const float scale = resolution.CurrentResolution();
        resolution.EnableDynamicResolutionMode(mode, false);
        return scale;
    }
    // Reads one end of the lerp range: 0 gives the maximum and 1 the minimum, so after 0.7 and 0.4
    // have been applied the two calls return just those.
    static float ScaleBetweenMaxAndMin(float lerp)
    {
        auto& resolution = PostProcessing::DynamicResolutionManager::Instance();
        resolution.EnableLerpMode(true, lerp);
        const float scale = resolution.CurrentResolution();
        resolution.EnableLerpMode(false, lerp);
        return scale;
    }

    // Looks for 3, 4096, 5, 7, false and 8 from the OnApplyCacheSize case; the numbers differ so
    // that swapped arguments show up. The texture limit is passed in megabytes and kept in bytes:
    // 4096 << 20 is 2 to the 32nd, which overflows a 32-bit int and needs the long long.
    static bool CachesHaveTheirLimits()
    {
        using Load::AssetBundles::AssetBundleManager;
        const auto& resources = *AppFacade::resManager;
        return resources.textureCache->maxCacheSize == 4096ll << 20 && resources.meshCache->maxCacheSize == 3 &&
               JobStream::StreamUtils::lruCapacity == 5 && AssetBundleManager::MaxAssetBundleCache == 7 &&
               !AssetBundleManager::cacheTexureBundle && Manager::PlayableManager::CACHE_FREE_SIZE == 8;
    }

    // Loads a lightmap onto a wall made for the purpose and follows the index it was given to its
    // entry. A negative index would become a huge size_t, and at() throws instead of reading
    // outside the list.
    static Ref<Texture> DirectionOfALightmap()
    {
        const char* path = "Level/valley/valley/Daytime/Lightmap-0_comp_light.png";
        const auto wall = GameObject::Create("Wall")->AddComponent<MeshRenderer>();
        const auto use = LightmapUtils::LoadAndApplyLightmapNoStream(wall.Get(), path);
        return LightmapSettings::lightmaps.at(static_cast<size_t>(use->lightmapIndex())).direction;
    }
};

}

TEST_ALONE(Appliers, ShowAtTheirFarEnds)
{
    using Clouds = CloudRenderPipeline;
    quality().current->resolutionScreen.superResolution = true;
    // With water reflections off in the settings, the OnApplyScreenSpaceReflectionLevel case
    // expects _SSR to be gone again, although the case before it switched that keyword on.
    quality().current->sceneMat.waterSSROn = false;
    // Each call is paired with a check made right after it, and state carries over from case to
    // case. SetPPIScale(0.5), for one, halves 650 to 325 and still counts further down, where
    // 500.9 becomes 250.45 and the height 250. SetFreeWalkQuality(7, 0) isn't taken as given but
    // ends at levels 2 and 1, whereas (3, 5) is. The lambdas capture nothing, which lets them
    // convert to plain function pointers.
    const std::pair<const char*, bool (*)()> cases[] = {
        {"ResetResolutionLevel(264)", [] { return target().height == 712; }},
        {"SetCharacterScreenResolution()", [] { return target().height == 784; }},
        {"ResetResolutionLevel(100)", [] { return target().height == 650; }},
        {"SetPPIScale(0.5)", [] { return target().height == 325; }},
        {"SetSuperScreenResolution(1.25)",
         [] {
             AppFacade::winSizeManager->onWindowSizeChanged.Raise();  // as when the device is turned
             return target().height == 325;
         }},
        {"InitResolutionLevel()", [] { return target().height == 325; }},
        {"SetSuperScreenResolution(1)", [] { return target().height == 650; }},
        {"OnApplyResolutionLevel(500.9)", [] { return target().height == 250; }},
        {"OnApplyResolutionLevel()", [] { return target().height == 325; }},
        {"SetScreenDPI(123)", [] { return quality().GetScreenDPI() == 123; }},
        {"OnApplySavingPowerDynamicResolutionQuality(0.5)", [] { return ScaleIn(DynamicResolutionMode::SavingPower) == 0.5f; }},
        {"OnApplyEffectDynamicResolutionQuality(0.6)", [] { return ScaleIn(DynamicResolutionMode::Effect) == 0.6f; }},
        {"OnApplyEffectMaxDynamicResolutionQuality(0.7)", [] { return ScaleBetweenMaxAndMin(0) == 0.7f; }},
        {"OnApplyEffectMinDynamicResolutionQuality(0.4)", [] { return ScaleBetweenMaxAndMin(1) == 0.4f; }},
        {"SetSR(true)", [] { return layer().GetHuaweiSRState(); }},
        {"OnApplyStaticRenderQuality(0.25)", [] { return StaticScene::StaticRender::renderRTScale == 0.25f; }},
        {"OnGUIFullScreenEnter()", [] { return !camera().enabled() && uiCamera().clearFlags == CameraClear::SolidColor; }},
        {"OnGUIFullScreenExit()", [] { return camera().enabled() && uiCamera().clearFlags == CameraClear::Depth; }},
        {"OnApplyAAQuality(1)", [] { return layer().fastApproximateAntialiasing.rangeOffset == 0.25f; }},
        {"OnApplyAAQuality(5)", [] { return layer().fastApproximateAntialiasing.rangeOffset == 0; }},
        {"OnApplyAAQuality(4)", [] { return layer().antialiasingMode == Antialiasing::SubpixelMorphologicalAntiAliasing; }},
        {"OnApplyAAQuality(7)", [] { return quality().current->aaQuality == AAQualityLevel{7}; }},
        {"OnApplyBloomQuality(3, false)", [] { return Switches::BloomModel::fastMode && !Switches::BloomModel::avaliable; }},
        {"OnApplyBloomQuality(4, true)", [] { return Switches::BloomModel::scaleSize == 1 && Switches::BloomModel::avaliable; }},
        {"OnApplyAOQuality(3)", [] { return Switches::GTAOModel::gtaoLevel == PostProcessing::GTAOQualityLevel::High; }},
        {"OnApplyScreenSpaceGI(2)", [] { return Switches::ScreenSpaceGI::ssgiLevel == PostProcessing::ssgiQualityLevel::PC; }},
        {"OnApplySunShafts(false, 2)", [] { return !Switches::SunShaftsModel::avaliable; }},
        {"OnApplyRadialBlur(false)", [] { return !Switches::RadialBlurModel::avaliable; }},
        {"OnApplyDepthOfField(false)", [] { return !Switches::DepthOfFieldModel::avaliable; }},
        {"OnApplyGaussianBlur(false)", [] { return !Utility::GaussianBlur::ENABLE_GAUSSIAN_BLUR; }},
        {"OnApplySeparableSSS(2)", [] { return Face::SeparableSSS::mode() == SSSQualityLevel::Off; }},
        {"OnApplySeparableSSSScale(2)", [] { return Face::SeparableSSS::Scaler == 2; }},
        {"OnApplySeparableSSSParams(Vector3(1, 2, 3), Vector3(4, 5, 6))", [] { return Face::SeparableSSS::Falloff.y == 5; }},
        {"OnApplySeparableSSSInGame(false)", [] { return !Face::SeparableSSS::inGame; }},
        {"OnApplyUIBkgBlur(true)", [] { return UIBkgCapture::uiBkgBlurEnabled; }},
        {"OnApplyUIGodray(true)", [] { return UIGodrayRender::uiGodrayEnabled; }},
        {"OnApplyUIHalo(true)", [] { return HaloArray::uiHaloEnabled; }},
        {"OnApplyUIFabric(true)", [] { return UIDrapFabricSwitch::uiFabricEnabled; }},
        {"OnApplyFallbackDepthResolve(true)", [] { return (target().fallbackDepthResolveForced() & 1) == 1; }},
        {"OnApplyFallbackDepthResolve(false)", [] { return (target().fallbackDepthResolveForced() & 1) == 0; }},
        {"OnApplyWaterSSR(true)", [] { return Keyword("_SSR"); }},
        {"OnApplyScreenSpaceReflectionLevel(true)", [] { return Keyword("_SSRFLOOR") && !Keyword("_SSR"); }},
        {"OnApplyVRS(true)", [] { return QualitySettings::variableRateShading; }},
        {"OnApplyWaterMat(4)", [] { return Keyword("_NO_GRAB_DEPTH") && !Keyword("_NO_GRAB"); }},
        {"OnApplyWaterMat(7)", [] { return Keyword("_NO_GRAB_DEPTH"); }},
        {"OnApplyCloudscapeQualityLevel(-2147483648)", [] { return Clouds::disableDraw; }},
        {"OnApplyCloudscapeQualityLevel(0)", [] { return Clouds::overrideDownScale == 0.5f && !Clouds::disableDraw; }},
        {"OnApplyCloudscapeQualityLevel(4129768)",
         [] { return Clouds::overrideViewDistance == 1000 && !*Clouds::overrideSampleDetail; }},
        {"OnApplyLoadDirectionalTexture(false)", [] { return DirectionOfALightmap() == Texture2D::white(); }},
        {"OnApplyFlowmap(true)", [] { return FlowmapComponent::flowmapOn; }},
        {"OnApplyVolumetricLightmap(true, false, true)",
         [] { return !VolumetricLightmap::VolumetricLightmapRuntime::enableVsm(); }},
        {"OnApplyGrassQuality(1, 0.5, 2)",
         [] { return Gazon::GrassManager::runtimeQualityParameters == Vector4(1, 0.5f, 2, 1); }},
        {"OnApplyTerrainPixelErrorLevel(3)", [] { return Home::TerrainEdit::HomeTerrainManager::pixelError == 3; }},
        {"EnableCustomPointLight(false)", [] { return !Home::OpenFastPointLight::homePointLightEnable; }},
        {"OnApplySceneViewScale(0.5)", [] { return JobStream::PositionSystem::totalScale == 0.5f; }},
        {"OnApplyExtraLoadObjectCount(9)", [] { return JobStream::LoadSystem::NON_BASE_SYNC_LOAD_LIMIT == 9; }},
        {"OnApplyInstantiateLimit(4, 0, 2)", [] { return Game::InstantiateQueueMultiFrame::TOTAL_PER_FRAME == 4; }},
        {"OnApplyDynamicBoneQuality(0)", [] { return !DynamicBoneBuiltin::moduleEnabled; }},
        {"OnApplyDynamicBoneQuality(1)", [] { return !DynamicBoneBuiltin::moduleEnabled; }},
        {"OnApplyCacheSize(1, 2, 3, 4096, 5, 6, 7, false, 8)", CachesHaveTheirLimits},
        {"UpdateFpsLimit()", [] { return Lua<int>("notedCalls['clientQualityUtils.onApplyFpsLimit'].times") > 0; }},
        {"EnableCustomShadow(true)", [] { return Lua<bool>("notedCalls['clientQualityUtils.enableCustomShadow'].isOn"); }},
        {"SetFreeWalkQuality(7, 0)", [] { return quality().curPlatformLevel == 2 && quality().curQualityLevel == 1; }},
        {"SetFreeWalkQuality(3, 5)", [] { return quality().curPlatformLevel == 3 && quality().curQualityLevel == 5; }},
        {"InitQuality()", [] { return quality().curPlatformLevel == 2 && quality().curQualityLevel == 3; }},
        {"OnApplyRayTracingQuality(true)",
         [] { return CapturedLog::Count(LogType::Message, "OnApplyRayTracingQuality True") == 1; }},
    };
    // EXPECT lets the table run on after a failed case. Since state carries over, one failure can
    // bring down later cases too, so look at the first one first.
    for (const auto& [call, hasArrived] : cases) {
        Apply(call);
        EXPECT_TRUE(hasArrived()) << call;
    }
    Run("Draxen.AppFacade.qualityManager.FRCMaxParticleCount = 9");
    EXPECT_EQ(FRCController::maxParticleCount, 9);

    // On Direct3D 11 with platform level 0, quality 4 means 4 MSAA samples, where the table above
    // expects SMAA from the same number. InitAAQuality then has to take the samples back to 1 as
    // well as choose the temporal mode.
    quality().curPlatformLevel = 0;
    DeviceCaps::current().api = GraphicsApi::Direct3D11;
    Apply("OnApplyAAQuality(4)");
    EXPECT_EQ(target().msaa, 4);
    Apply("OnApplyAAQuality(5)");
    quality().OnApplyAAQuality(AAQualityLevel::CLOSE);
    EXPECT_EQ(layer().antialiasingMode, Antialiasing::None);
    Apply("InitAAQuality()");
    EXPECT_EQ(std::pair(layer().antialiasingMode, target().msaa), std::pair(Antialiasing::TemporalAntialiasing, 1));

    // The distance is stored squared, so 20 arrives as 400 and can be compared without a square
    // root.
    quality().current->charAnim.animatorLodLevel = AnimatorLodLevel::SkipFrameAndLerp;
    quality().current->charAnim.animatorLod3SkipFrameDisatnce = 20;
    Apply("RefreshApplyAnimatorLOD()");
    EXPECT_TRUE(AnimatorLod::enabled && AnimatorLod::maxSkipFrames == 1 && AnimatorLod::levels[1].squaredDistance == 400);

    const auto flock = GameObject::Create("Flock")->AddComponent<Boids::BoidsGroup>();
    quality().current->sceneCount.fishCountScale = 0.25f;
    Apply("OnApplyFishCountQualityChanged()");
    EXPECT_EQ(flock->count, 250);
    flock->SetEnabled(false);
}

TEST_ALONE(Appliers, SkipMissingServicesAndNeedSettings)
{
    // Takes a service away for one call and puts it back. EXPECT_NO_THROW catches what the call
    // throws, so the service returns after a failure too and the next line doesn't suffer from it.
    const auto without = [](auto& accessor, const char* call) {
        const auto service = std::exchange(accessor, nullptr);
        EXPECT_NO_THROW(Apply(call)) << call;
        accessor = service;
    };
    without(AppFacade::winSizeManager, "InitResolutionLevel()");
    without(AppFacade::cameraEffectManager, "SetSR(true)");
    without(AppFacade::entityManager, "OnApplyInstantiateLimit(1, 1, 1)");
    without(AppFacade::uiManager, "OnGUIFullScreenExit()");
    without(AppFacade::jobStreamManager, "OnApplySceneViewScale(1)");
    without(AppFacade::playableManager, "OnApplyAnimationQuality(1)");
    without(AppFacade::entityCacheManager, "OnApplyCacheSize(60, 60, 80, 100, 200, 80, 200, true, 250)");

    const Ref<Camera> world = &camera();
    world->gameObject().SetActive(false);
    Manager::CameraManager::SetWorldCamera(nullptr);
    for (const char* call : {"OnApplyAAQuality(1)", "OnDepthSamplingStateChanged()", "OnApplyFallbackDepthResolve(true)",
                             "OnApplyWaterMat(1)", "OnGUIFullScreenEnter()", "OnApplyResolutionLevel()"})
        EXPECT_NO_THROW(Apply(call)) << call;
    world->gameObject().SetActive(true);

    // Zero, negative and NaN are refused. NaN needs its own care, as it is false in every ordered
    // comparison: a check such as value <= 0 lets it through. The scale still being 1 afterwards
    // shows that no odd value was stored before the refusal.
    for (const float odd : {0.f, -1.f, NAN}) {
        EXPECT_THROW(quality().SetPPIScale(odd), std::invalid_argument);
        EXPECT_THROW(quality().OnApplyResolutionLevel(odd), std::invalid_argument);
    }
    EXPECT_EQ(quality().settings().ppiScale, 1);
    // Without current settings a setter must fail loudly, while the shadow distance update has to
    // get by without them. The settings go back at the end, since the exchange left the manager
    // with none.
    const auto applied = std::exchange(quality().current, nullptr);
    EXPECT_THROW(quality().SetPPIScale(1), MissingObject);
    EXPECT_NO_THROW(quality().UpdateShadowDistanceWithCameraDistance(1, 0, 2));
    quality().current = applied;
}

TEST_ALONE(Appliers, ShadowsFollowModeAndCamera)
{
    SetResolutionShadow& shadow = quality().current->resolutionShadow;
    shadow.dialogueShadowResolution = ShadowQualityLevel::LEVEL_4_256;
    shadow.zoviShadowResolution = ShadowQualityLevel::LEVEL_0_4096;
    // ZOVI mode goes before dialogue mode while both are on, and leaving it returns to the
    // dialogue's 256. Leaving dialogue mode doesn't change the size by itself: it stays 256 until
    // OnApplyShadowQuality brings the ordinary 1024.
    const std::pair<const char*, int> steps[] = {{"SetInDialogueShadow(true)", 256},  {"SetInZOVIShadow(true)", 4096},
                                                 {"OnApplyShadowQuality()", 4096},    {"SetInZOVIShadow(false)", 256},
                                                 {"SetInDialogueShadow(false)", 256}, {"OnApplyShadowQuality()", 1024}};
    for (const auto& [call, size] : steps) {
        Apply(call);
        EXPECT_EQ(RenderSettings::sun->customShadowResolution, size) << call;
    }

    shadow.shadowDistanceMin = 10;
    shadow.shadowDistanceMax = 15;
    // The reach goes from 10 to 15 as the camera distance goes from 2 to `max`. At 4 of 6 it is (4
    // - 2) / (6 - 2) = 0.5 of the way, so 12.5. The frame number matters because the reach isn't
    // worked out on every frame: 1500, 1515 and 1530 are multiples of 15, whereas 1501 keeps the
    // old 12.5 though the camera is at 9.
    const auto reachAt = [](int frame, float distance, float max) {
        Time::frameCount = frame;
        quality().UpdateShadowDistanceWithCameraDistance(distance, 2, max);
        return QualitySettings::shadowDistance;
    };
    EXPECT_EQ(reachAt(1500, 4, 6), 12.5f);
    EXPECT_EQ(reachAt(1501, 9, 6), 12.5f);
    // An empty span, with both ends at 2, must give the minimum of 10 and not a division by zero.
    EXPECT_EQ(reachAt(1515, 9, 2), 10);
    Apply("SetShadowDistanceMul(2)");
    // At 9 the camera is beyond 6, so the share stops at 1 and the reach at 15, which the
    // multiplier doubles to 30.
    EXPECT_EQ(reachAt(1530, 9, 6), 30);
}

TEST_ALONE(Appliers, ARestartEndsTheScriptsModes)
{
    // These are left set on purpose, as if the scripts were cut off before undoing them; the
    // checks at the end want each one undone by the restart.
    for (const char* call : {"SetInDialogueShadow(true)", "SetShadowDistanceMul(2)", "SetNeedUpdateShadowDistanceByCamera(false)",
                             "CloseFRCTempForce()"})
        Apply(call);
    const Ref<RenderTexture> portrait = New<RenderTexture>(8, 8, 0);
    GameObject::Create("Portrait")->AddComponent<Camera>()->SetTargetTexture(portrait.Get());
    Apply("OnGUIFullScreenEnter()");
    ASSERT_EQ(uiCamera().clearFlags, CameraClear::SolidColor) << "nobody else clears the screen";
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(5);
    ASSERT_TRUE(PlayUntil("dz.me"));
    EXPECT_EQ(uiCamera().clearFlags, CameraClear::Depth) << "the world is seen behind it";
    // Gives dialogue mode a size of its own: had the mode outlived the restart, applying the
    // shadows would pick LEVEL_4_256 instead of the ordinary quality.
    quality().current->resolutionShadow.dialogueShadowResolution = ShadowQualityLevel::LEVEL_4_256;
    Apply("OnApplyShadowQuality()");
    EXPECT_EQ(quality().curShadowQuality, quality().current->resolutionShadow.shadowQuality);
    EXPECT_EQ(quality().shadowDistanceMul, 1);
    EXPECT_TRUE(quality().isUpdateShadowDistanceByCamera);
    EXPECT_FALSE(FRCController::forceClose);
}

TEST_ALONE(Appliers, AWindowChangeAppliesTheResolutionOnce)
{
    // Counts the rebuilds from outside: applying the resolution asks the Android activity for its
    // metrics once, so the rise in that count is the number of times it was applied.
    const auto rebuildsByOneChange = [] {
        const int before = JavaHost::Count("android.app.Activity", "getMetrics");
        AppFacade::winSizeManager->TriggerWindowSizeChanged();
        return JavaHost::Count("android.app.Activity", "getMetrics") - before;
    };
    // After the restart further down, one rebuild happens without this call, so the game hooks
    // itself up. Calling it here must not add a second listener, and none may be left over from
    // before the restart; either would make the count 2.
    Apply("InitAction()");
    quality().current->resolutionScreen.resolution = ResolutionLevel::PPI_264;
    EXPECT_EQ(rebuildsByOneChange(), 1);
    EXPECT_EQ(target().height, 712);

    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(5);
    ASSERT_TRUE(PlayUntil("dz.me"));
    EXPECT_EQ(rebuildsByOneChange(), 1);
}

TEST_ALONE(Appliers, ARestartWithFullWaterLoadsNoShaderAtItsEnd)
{
    Apply("OnApplyWaterMat(0)");
    Apply("OnDepthSamplingStateChanged()");
    // The restart is of interest just when shaders read depth from a target other than the one
    // drawn into, so the test stops here if the two calls didn't bring that about.
    ASSERT_TRUE(target().GetDepthTargetForShaders() != target().GetDepthTarget());
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(5);
    EXPECT_TRUE(PlayUntil("dz.me"));
}

TEST_ALONE(Appliers, ThePanelShowsAndChangesTheSettings)
{
    const Ref<GameObject> object = GameObject::Create("Panel");
    const auto panel = object->AddComponent<ShowQualityInfo>();
    object->AddComponent<SpecialSceneQuality>()->pixelLightCount = 7;
    panel->openQualityInfo = true;
    // The rate is measured in real time. At half speed 2.2 seconds count as 1.1 in game time, and
    // dividing by that would report 60 instead of 30.
    Time::timeScale = 0.5f;
    Play(2.2);
    EXPECT_TRUE(DebugGui::shown().front().text.starts_with("FPS: 30")) << "a slow motion isn't a faster device";
    Time::timeScale = 1;
    for (const char* button : {"Advance", "动画信息"}) {
        Play(0.1);
        InputDriver::PressDebug(button);
    }
    panel->DPIDown();
    panel->FPSUp();
    panel->SwitchSharpen();
    Play(0.1);
    for (const char* text : {"机型档位: 高配机", "画质档位: 精致", "分辨率: PPI_390", "FPS限制: fps_35", "deviceType:  Handheld"})
        EXPECT_TRUE(DebugGui::Shows(text)) << text;
    EXPECT_TRUE(
        std::ranges::any_of(DebugGui::shown(), [](auto& element) { return element.text.find(", 跳: 0") != std::string::npos; }));
    EXPECT_EQ(layer().antialiasingMode, Antialiasing::None);

    // Closing must return to the rate in force before, the 35 that was there after FPSUp, and not
    // stay at 60.
    panel->OpenHighFPS();
    EXPECT_EQ(quality().current->fps, FPSType::fps_60);
    panel->CloseHighFPS();
    EXPECT_EQ(quality().current->fps, FPSType::fps_35);

    EXPECT_EQ(QualitySettings::pixelLightCount, 7);
    // Two scenes overlap here, as during a change. The end of the first must not put an old value
    // over the 3 of the second; when the second is gone too, the count goes back to 0.
    const Ref<GameObject> nextScene = GameObject::Create("Next scene");
    nextScene->AddComponent<SpecialSceneQuality>()->pixelLightCount = 3;
    Play(0.1);
    DestroyNow(object.Get());
    EXPECT_EQ(QualitySettings::pixelLightCount, 3);
    DestroyNow(nextScene.Get());
    EXPECT_EQ(QualitySettings::pixelLightCount, 0);
}
