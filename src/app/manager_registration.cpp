/*
 * Builds the set of managers that AppFacade holds. Each entry of SetupManager names a class and a
 * tick interval, and keeps the returned manager in a pointer through which other code reaches it,
 * AppFacade::textureManager for example. Classes go through AddManager or AddMonoManager; when the
 * list is complete the holder gets its GlobalUpdater and SetupDAG runs. The templates need the
 * complete classes, hence the long list of headers, while code that merely refers to a manager can
 * do with the forward declarations of app/managers.h.
 */
#include "app/app_facade.h"

#include "activities/dance/dancer_manager.h"
#include "activities/strategy/slg_manager.h"
#include "app/async_request_manager.h"
#include "app/coroutine_manager.h"
#include "app/game_manager.h"
#include "app/global_updater.h"
#include "app/locale_manager.h"
#include "app/logic_update_mono_behaviour_manager.h"
#include "app/lua_manager.h"
#include "app/mem_gc_manager.h"
#include "app/tick_manager.h"
#include "audio/audio_manager.h"
#include "audio/bgm_manager.h"
#include "audio/music/musician_manager.h"
#include "audio/music/singing/singer_manager.h"
#include "audio/runtime_manager.h"
#include "audio/voice/kallix_sdk_manager.h"
#include "audio/voice/kr_voice_manager.h"
#include "audio/voice/tarn_voice_manager.h"
#include "camera/camera_manager.h"
#include "character/animation/footsteps_manager.h"
#include "character/animation/lookat_manager.h"
#include "character/animation/manager/playable_manager.h"
#include "character/animation/physics/dynamic_physic_manager.h"
#include "character/facial/facial_animation_manager.h"
#include "character/instancing/anim_instancing_mgr.h"
#include "character/lighting/light_manager.h"
#include "character/physique/character_component_manager.h"
#include "character/render/entity_shader_manager.h"
#include "cutscene/cutscene_manager.h"
#include "effects/manager/camera_effect_manager.h"
#include "effects/manager/effect_manager.h"
#include "effects/manager/screen_effect_manager.h"
#include "entities/managers/drop_item_manager.h"
#include "entities/managers/entity_cache_manager.h"
#include "entities/managers/entity_component_manager.h"
#include "entities/managers/entity_lod_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/managers/filter_manager.h"
#include "entities/managers/instance_sort_manager.h"
#include "entities/managers/mechanism_manager.h"
#include "entities/managers/nav_manager.h"
#include "entities/managers/performance_manager.h"
#include "entities/managers/simple_entity_manager.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "movement/areas/area_manager.h"
#include "movement/freewalk/free_walk_manager.h"
#include "net/http_manager.h"
#include "net/pictures/mobile_camera_manager.h"
#include "net/pictures/pic_edit_manager.h"
#include "net/pictures/qr_code_manager.h"
#include "net/pictures/texture_manager.h"
#include "platform/device/acc_kit_manager.h"
#include "platform/device/location_manager.h"
#include "platform/device/notification_push_manager.h"
#include "platform/device/uni_web_manager.h"
#include "platform/device/user_permission_manager.h"
#include "platform/device/vibrate_manager.h"
#include "platform/hub_sdk_manager.h"
#include "platform/live/tarn_live_manager.h"
#include "platform/review/env_manager.h"
#include "platform/screenrecord/screen_recording_manager.h"
#include "platform/screenrecord/screen_shot_manager.h"
#include "platform/videoplayer/tarn_video_manager.h"
#include "render/environment/reflection/screen_space_reflection_manager.h"
#include "render/pipeline/mow_manager.h"
#include "render/pipeline/static_render_manager.h"
#include "render/pipeline/top_view_mask_manager.h"
#include "render/quality/quality_manager.h"
#include "render/shadows/cascade_shadow_manager.h"
#include "render/shadows/shadow_manager.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/iphone_shader_binary_manager.h"
#include "resources/resources_manager.h"
#include "script/logic/core_manager.h"
#include "script/voxels/voxel_manager.h"
#include "tools/console/socket_manager.h"
#include "tools/log/text_mesh_pro_manager.h"
#include "tools/log/tolvane_log_manager.h"
#include "tools/profiling/game_profiler_manager.h"
#include "tools/profiling/timer_profiler_manager.h"
#include "tools/qa/qa_protocol_manager.h"
#include "tools/qa/quillon_manager.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/screen_ori_manager.h"
#include "ui/framework/ui_avatar_manager.h"
#include "ui/framework/ui_effect_manager.h"
#include "ui/framework/ui_hud_custom_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/damage/damage_number_manager.h"
#include "ui/hud/minimap/ui_mini_map_manager.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "update/dynamic_download_patch_manager.h"
#include "world/props/extra_class_manager.h"
#include "world/streaming/stream_manager.h"

namespace Draxen
{

// Registers a manager without a tick interval. It isn't the same as 0, with which
// LogicUpdateMonoBehaviourManager is updated every frame. A manager registered with this that
// gains a CommonUpdate needs its entry below changed to an interval.
static constexpr float Never = DZ::Core::ManagerInfo::NO_TICK_INTERVAL;

// Each pointer is assigned when its own line has run, so code that runs while a manager is being
// added can count only on the pointers of the lines above. A new manager needs its header, a
// pointer in AppFacade and an entry here before SetupDAG.
void AppFacade::SetupManager()
{
    // CommonUpdate does at most one garbage step per tick, so this interval of 0.5 bounds how
    // often steps come: a stepGCInterval of 0.1 can't make them more frequent.
    luaManager = AddManager<Manager::LuaManager>(Manager::LuaManager::UPDATE_INTERVAL);
    // LuaManager::Init calls CoreManager::InitFileSystem as a static function and not through this
    // pointer, so the Lua manager can stand on the line before.
    coreManager = AddManager<Core::CoreManager>(0);
    asyncManager = AddManager<Manager::AsyncRequestManager>(0);
    // The clean-up in MemGCManager empties the bundle cache with a static call, so unlike the
    // textures and resources it doesn't test this pointer first.
    assetBundleManager = AddMonoManager<Load::AssetBundles::AssetBundleManager>(0);
    uiManager = AddManager<Manager::UIManager>(0);
    inputManager = AddManager<Manager::InputManager>(0);
    entityManager = AddManager<Manager::EntityManager>(0);
    simpleEntityManager = AddManager<Manager::SimpleEntityManager>(0);
    shadowManager = AddManager<Manager::ShadowManager>(0);
    cascadeShadowManager = AddManager<Manager::CascadeShadowManager>(0);
    instanceSortManager = AddManager<Manager::InstanceSortManager>(0);
    dynamicPhysicManager = AddManager<Manager::DynamicPhysicManager>(0);
    effectManager = AddManager<Manager::EffectManager>(0);
    filterManager = AddManager<Manager::FilterManager>(0);
    socketManager = AddManager<Manager::SocketManager>(0);
    cutsceneManager = AddManager<Manager::CutsceneManager>(0);
    areaManager = AddManager<Manager::AreaManager>(0.5f);
    perfManager = AddManager<Manager::PerformanceManager>(0);
    audioManager = AddManager<Audio::AudioManager>(0);
    bgmManager = AddManager<Audio::BgmManager>(0);
    footstepsManager = AddManager<Manager::FootstepsManager>(0);
    dropItemManager = AddManager<Manager::DropItemManager>(0);
    envManager = AddManager<Manager::EnvManager>(Never);
    tarnVoiceManager = AddManager<Manager::TarnVoiceManager>(0);
    playableManager = AddManager<Manager::PlayableManager>(0);
    uniWebManager = AddManager<Manager::UniWebManager>(Never);
    entityCacheManager = AddManager<Manager::EntityCacheManager>(Never);
    qualityManager = AddManager<Quality::QualityManager>(Never);
    jobStreamManager = AddManager<JobStream::StreamManager>(0);
    notificationPushManager = AddManager<Manager::NotificationPushManager>(Never);
    animInstancingManager = AddManager<AnimationInstancing::AnimInstancingMgr>(0);
    toplogoManager = AddManager<TopLogos::TopLogoManager>(0);
    gProfilerManager = AddManager<Manager::GameProfilerManager>(0);
    uiAvatarManager = AddManager<Manager::UIAvatarManager>(Never);
    // The language changes through calls such as SetCurLocale, and the class declares no update of
    // its own, so it takes no ticks. It does override GetDeps, which returns the types it depends
    // on.
    localeManager = AddManager<Manager::LocaleManager>(Never);
    freewalkManager = AddManager<FreeWalk::FreeWalkManager>(Never);
    voxelManager = AddManager<VoxelManager>(Never);
    extraClassManager = AddManager<ExtraClassManager>(Never);
    cameraManager = AddManager<Manager::CameraManager>(0);
    screenEffectManager = AddManager<ScreenEffectManager>(Never);
    uiEffectManager = AddManager<Manager::UIEffectManager>(Never);
    facialAnimationManager = AddManager<Manager::FacialAnimationManager>(0);
    lookatManager = AddManager<Manager::LookatManager>(Never);
    lightManager = AddManager<LightSystem::LightManager>(Never);
    cameraEffectManager = AddManager<CameraEffectManager>(0);
    // The interval comes from a constant of the class, as with LuaManager, MemGCManager,
    // QRCodeManager and CoroutineManager; to change the pace, edit it there.
    httpManager = AddManager<Manager::HttpManager>(Manager::HttpManager::UPDATE_INTERVAL);
    // MemGCManager::ClearCache destroys unused textures through this pointer and leaves that step
    // out while it is null.
    textureManager = AddManager<Manager::TextureManager>(Never);
    musicianManager = AddManager<Manager::MusicianManager>(0);
    singerManager = AddManager<Manager::SingerManager>(0);
    mechanismManager = AddManager<Manager::MechanismManager>(Never);
    entityLodMgr = AddManager<Manager::EntityLodManager>(0);
    entityShaderMgr = AddManager<Manager::EntityShaderManager>(0);
    staticRenderMgr = AddManager<StaticScene::StaticRenderManager>(0);
    uiMiniMapManager = AddManager<UIMiniMap::UIMiniMapManager>(0);
    uiHudCustomManager = AddManager<Manager::UIHudCustomManager>(Never);
    // autoMemoryCleanUp is acted on at a tick, so this interval sets how long a requested clean-up
    // can wait, and how soon one put off by ShouldEarlyOut is weighed again.
    memGCManager = AddManager<Manager::MemGCManager>(Manager::MemGCManager::LOW_MEM_GC_INTERVAL);
    navManager = AddManager<Manager::NavManager>(Never);
    tarnliveManager = AddManager<Manager::TarnLiveManager>(Never);
    tarnVideoManager = AddManager<Manager::TarnVideoManager>(Never);
    tickManager = AddManager<Manager::TickManager>(0);
    dancerManager = AddManager<Manager::DancerManager>(0);
    qrCodeManager = AddManager<Manager::QRCodeManager>(Manager::QRCodeManager::QR_UPDATE_INTERVAL);
    locationManager = AddManager<Manager::LocationManager>(Never);
    // The pointer's name speaks of animation, but the class updates whichever components register
    // with it. With 0 they get their updates each frame; a larger number would slow all of them
    // together.
    animationUpdateBehaviourManager = AddManager<Manager::LogicUpdateMonoBehaviourManager>(0);
    ssrManager = AddManager<ScreenSpaceReflection::ScreenSpaceReflectionManager>(Never);
    entityComponentManager = AddManager<Manager::EntityComponentManager>(0);
    characterComponentManager = AddManager<Manager::CharacterComponentManager>(0);
    tolvaneLogManager = AddManager<Manager::TolvaneLogManager>(Never);
    accKitManager = AddManager<AccKit::AccKitManager>(Never);
    quillonManager = AddManager<Manager::QuillonManager>(0);
    iphoneShaderBinaryManager = AddManager<Manager::IphoneShaderBinaryManager>(Never);
    vibrateManager = AddManager<Vibrate::VibrateManager>(Never);
    topViewMaskManager = AddManager<Manager::TopViewMaskManager>(0);
    damageNumberManager = AddManager<DamageNumberManager>(0);
    dynamicPatchManager = AddManager<Manager::DynamicDownloadPatchManager>(0);
    screenRecordingManager = AddManager<Manager::ScreenRecordingManager>(0);
    screenShotManager = AddManager<Manager::ScreenShotManager>(0);
    screenOriManager = AddManager<Manager::ScreenOriManager>(Never);
    mowManager = AddManager<Manager::MowManager>(0);
    slgManager = AddManager<Slg::SlgManager>(0);
    // MemGCManager runs its eight delayed releases as a coroutine of this manager and starts none
    // while the pointer is null.
    coroutineManager = AddMonoManager<Manager::CoroutineManager>(Manager::CoroutineManager::CHECK_TIME);
    resManager = AddMonoManager<Manager::ResourcesManager>(0);
    // LuaManager::StartLooper puts the LuaLooper on this manager's game object and reads the
    // pointer without a test, so LuaStartUp must come after this line.
    gameManager = AddMonoManager<Manager::GameManager>(0);
    hubSdkManager = AddMonoManager<HubSdkManager>(0);
    kallixSdkManager = AddMonoManager<Manager::KallixSdkManager>(0);
    // The use of AddMonoManager is separate from the interval: the entries just above take 0,
    // while those from here to qaProtocolManager take Never.
    mobileCameraManager = AddMonoManager<MobileCameraManager>(Never);
    krVoiceManager = AddMonoManager<Manager::KrVoiceManager>(Never);
    picEditManager = AddMonoManager<Manager::PicEditManager>(Never);
    userPermissionManager = AddMonoManager<Manager::UserPermissionManager>(Never);
    qaProtocolManager = AddMonoManager<QAProtocolManager>(Never);
    // An existing object is handed over here, the one from RuntimeManager::Instance(), while the
    // other AddMonoManager calls give just the interval.
    fmodManager = AddMonoManager<Audio::RuntimeManager>(0, Audio::RuntimeManager::Instance());
    // The longest of the intervals written as plain numbers here, which are 0, 0.5 and 60.
    textMeshProManager = AddManager<Manager::TextMeshProManager>(60);
    timerProfilerManager = AddManager<Manager::TimerProfilerManager>(Never);

    // GlobalUpdater is added after the last manager, so whatever it does on joining the holder
    // finds the pointers above assigned.
    mgrHolder->AddComponent<GlobalUpdater>();
    // Runs when the list is complete, so a dependency named in GetDeps can stand above or below
    // the manager that names it.
    SetupDAG();
}

}
