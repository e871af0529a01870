#pragma once

#include "app/base_manager.h"
#include "app/managers.h"
#include "core/singleton.h"
#include "host/object/value.h"

#include <deque>
#include <span>
#include <unordered_map>

namespace Draxen::Entites
{
class EntityMainPlayer;
}

namespace Draxen
{

/// Creates, orders, ticks and tears down every manager, and is the way to each of them.
class AppFacade : public Utility::Singleton<AppFacade>
{
public:
    using IManager = DZ::Core::IManager;
    using ManagerInfo = DZ::Core::ManagerInfo;

    // Reading one that isn't there yet gives none; using it throws `MissingObject`.
    inline static Ref<Manager::LuaManager> luaManager;
    inline static Ref<Core::CoreManager> coreManager;
    inline static Ref<Manager::AsyncRequestManager> asyncManager;
    inline static Ref<Load::AssetBundles::AssetBundleManager> assetBundleManager;
    inline static Ref<Manager::UIManager> uiManager;
    inline static Ref<Manager::InputManager> inputManager;
    inline static Ref<Manager::EntityManager> entityManager;
    inline static Ref<Manager::SimpleEntityManager> simpleEntityManager;
    inline static Ref<Manager::ShadowManager> shadowManager;
    inline static Ref<Manager::CascadeShadowManager> cascadeShadowManager;
    inline static Ref<Manager::InstanceSortManager> instanceSortManager;
    inline static Ref<Manager::DynamicPhysicManager> dynamicPhysicManager;
    inline static Ref<Manager::EffectManager> effectManager;
    inline static Ref<Manager::FilterManager> filterManager;
    inline static Ref<Manager::SocketManager> socketManager;
    inline static Ref<Manager::CutsceneManager> cutsceneManager;
    inline static Ref<Manager::AreaManager> areaManager;
    inline static Ref<Manager::PerformanceManager> perfManager;
    inline static Ref<Audio::AudioManager> audioManager;
    inline static Ref<Audio::BgmManager> bgmManager;
    inline static Ref<Manager::FootstepsManager> footstepsManager;
    inline static Ref<Manager::DropItemManager> dropItemManager;
    inline static Ref<Manager::EnvManager> envManager;
    inline static Ref<Manager::TarnVoiceManager> tarnVoiceManager;
    inline static Ref<Manager::PlayableManager> playableManager;
    inline static Ref<Manager::UniWebManager> uniWebManager;
    inline static Ref<Manager::EntityCacheManager> entityCacheManager;
    inline static Ref<Quality::QualityManager> qualityManager;
    inline static Ref<JobStream::StreamManager> jobStreamManager;
    inline static Ref<Manager::NotificationPushManager> notificationPushManager;
    inline static Ref<AnimationInstancing::AnimInstancingMgr> animInstancingManager;
    inline static Ref<TopLogos::TopLogoManager> toplogoManager;
    inline static Ref<Manager::GameProfilerManager> gProfilerManager;
    inline static Ref<Manager::UIAvatarManager> uiAvatarManager;
    inline static Ref<Manager::LocaleManager> localeManager;
    inline static Ref<FreeWalk::FreeWalkManager> freewalkManager;
    inline static Ref<VoxelManager> voxelManager;
    inline static Ref<ExtraClassManager> extraClassManager;
    inline static Ref<Manager::CameraManager> cameraManager;
    inline static Ref<ScreenEffectManager> screenEffectManager;
    inline static Ref<Manager::UIEffectManager> uiEffectManager;
    inline static Ref<Manager::FacialAnimationManager> facialAnimationManager;
    inline static Ref<Manager::LookatManager> lookatManager;
    inline static Ref<LightSystem::LightManager> lightManager;
    inline static Ref<CameraEffectManager> cameraEffectManager;
    inline static Ref<Manager::HttpManager> httpManager;
    inline static Ref<Manager::TextureManager> textureManager;
    inline static Ref<Manager::MusicianManager> musicianManager;
    inline static Ref<Manager::SingerManager> singerManager;
    inline static Ref<Manager::MechanismManager> mechanismManager;
    inline static Ref<Manager::EntityLodManager> entityLodMgr;
    inline static Ref<Manager::EntityShaderManager> entityShaderMgr;
    inline static Ref<StaticScene::StaticRenderManager> staticRenderMgr;
    inline static Ref<UIMiniMap::UIMiniMapManager> uiMiniMapManager;
    inline static Ref<Manager::UIHudCustomManager> uiHudCustomManager;
    inline static Ref<Manager::MemGCManager> memGCManager;
    inline static Ref<Manager::NavManager> navManager;
    inline static Ref<Manager::TarnLiveManager> tarnliveManager;
    inline static Ref<Manager::TarnVideoManager> tarnVideoManager;
    inline static Ref<Manager::TickManager> tickManager;
    inline static Ref<Manager::DancerManager> dancerManager;
    inline static Ref<Manager::QRCodeManager> qrCodeManager;
    inline static Ref<Manager::LocationManager> locationManager;
    inline static Ref<Manager::LogicUpdateMonoBehaviourManager> animationUpdateBehaviourManager;
    inline static Ref<ScreenSpaceReflection::ScreenSpaceReflectionManager> ssrManager;
    inline static Ref<Manager::EntityComponentManager> entityComponentManager;
    inline static Ref<Manager::CharacterComponentManager> characterComponentManager;
    inline static Ref<Manager::TolvaneLogManager> tolvaneLogManager;
    inline static Ref<AccKit::AccKitManager> accKitManager;
    inline static Ref<Manager::QuillonManager> quillonManager;
    inline static Ref<Manager::IphoneShaderBinaryManager> iphoneShaderBinaryManager;
    inline static Ref<Vibrate::VibrateManager> vibrateManager;
    inline static Ref<Manager::TopViewMaskManager> topViewMaskManager;
    inline static Ref<DamageNumberManager> damageNumberManager;
    inline static Ref<Manager::DynamicDownloadPatchManager> dynamicPatchManager;
    inline static Ref<Manager::ScreenRecordingManager> screenRecordingManager;
    inline static Ref<Manager::ScreenShotManager> screenShotManager;
    inline static Ref<Manager::ScreenOriManager> screenOriManager;
    inline static Ref<Manager::MowManager> mowManager;
    inline static Ref<Slg::SlgManager> slgManager;
    inline static Ref<Manager::CoroutineManager> coroutineManager;
    inline static Ref<Manager::ResourcesManager> resManager;
    inline static Ref<Manager::GameManager> gameManager;
    inline static Ref<HubSdkManager> hubSdkManager;
    inline static Ref<Manager::KallixSdkManager> kallixSdkManager;
    inline static Ref<MobileCameraManager> mobileCameraManager;
    inline static Ref<Manager::KrVoiceManager> krVoiceManager;
    inline static Ref<Manager::PicEditManager> picEditManager;
    inline static Ref<Manager::UserPermissionManager> userPermissionManager;
    inline static Ref<QAProtocolManager> qaProtocolManager;
    inline static Ref<Audio::RuntimeManager> fmodManager;
    inline static Ref<Manager::TextMeshProManager> textMeshProManager;
    inline static Ref<Manager::TimerProfilerManager> timerProfilerManager;
    inline static Ref<Manager::WindowSizeManager> winSizeManager;

    static AppFacade& instance() { return Instance(); }
    static Ref<Entites::EntityMainPlayer> me();  // none while there is no main player

    bool CreateManagerHolder();  // true when it made a new one
    void SetupManager();         // once
    void InitAllManager();
    void DestroyAllManager();
    void UpdateAllManager();
    void LateUpdateAllManager();
    void RegisterWinSizeManager(Manager::WindowSizeManager* winSizeMgr);

    template <class T>
    Ref<T> AddManager(float tickInterval)
    {
        const Held<T> manager = Make<T>();
        Register(manager.Get(), typeOf<T>, tickInterval);
        return manager;
    }
    /// Without an instance it becomes a new component of the holder.
    template <class T>
    Ref<T> AddMonoManager(float tickInterval, Ref<T> instance = {})
    {
        if (!instance) instance = AddToHolder(TypeOf<T>()).template As<T>();
        Register(instance.Get(), typeOf<T>, tickInterval);
        return instance;
    }
    void SetupDAG();  // orders all that are registered

    IManager* GetManager(const Type& managerClass) const;
    const std::deque<ManagerInfo>& managers() const { return mgrInfos; }          // in the order of registration
    const std::vector<ManagerInfo*>& dependencyOrder() const { return dagList; }  // each before those it depends on
    bool IsInited() const { return isInited; }

    /// Calls a function of the scripts by its path, such as "dz.cmd.changeScene". A missing one and an error are logged.
    template <class... A>
    void CallLuaFunc(std::string_view func, const A&... args)
    {
        const Value values[sizeof...(A) + 1] = {Value::Of(args)...};
        CallScripts(func, {values, sizeof...(A)});
    }
    /// The same with its first result, or the default where there is none.
    template <class R, class... A>
    R InvokeLua(std::string_view func, const A&... args)
    {
        const Value values[sizeof...(A) + 1] = {Value::Of(args)...};
        return CallScripts(func, {values, sizeof...(A)}).template OrDefault<R>();
    }
    void ChangeScene(int sceneId);

    static void Describe(TypeBuilder<AppFacade>& t);

private:
    Ref<Component> AddToHolder(const Type& managerClass);
    void Register(IManager* manager, const Type& managerClass, float tickInterval);
    static Value CallScripts(std::string_view func, std::span<const Value> args);

    Ref<GameObject> mgrHolder;
    std::deque<ManagerInfo> mgrInfos;
    std::unordered_map<const Type*, ManagerInfo*> mgrDict;
    std::vector<ManagerInfo*> dagList;
    bool isInited = false;
};

}
