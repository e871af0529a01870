#include "app/app_facade.h"

#include "app/const/scene_objects.h"
#include "app/dag.h"
#include "app/lua_manager.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/string_util.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "ui/framework/window_size_manager.h"

#include <stdexcept>

namespace Draxen
{

using DZ::Core::IManager;
using DZ::Core::ManagerInfo;
using DZ::Utils::GameLog;

Ref<Entites::EntityMainPlayer> AppFacade::me()
{
    return entityManager ? Entites::Live(entityManager->me()) : nullptr;
}

bool AppFacade::CreateManagerHolder()
{
    if (mgrHolder) return false;
    mgrHolder = GameObject::Find(GameConst::MANAGER_HOLDER_NAME);
    if (mgrHolder) return false;
    mgrHolder = GameObject::Create(GameConst::MANAGER_HOLDER_NAME);
    Scenes::KeepAcrossLoads(mgrHolder.Get());
    return true;
}

Ref<Component> AppFacade::AddToHolder(const Type& managerClass)
{
    return mgrHolder->AddComponent(managerClass);
}

void AppFacade::Register(IManager* manager, const Type& managerClass, float tickInterval)
{
    ManagerInfo& info = mgrInfos.emplace_back(manager, tickInterval);
    manager->SetInfo(&info);
    if (!mgrDict.emplace(&managerClass, &info).second) {
        throw std::invalid_argument(std::string(info.managerName()) + " is already registered");
    }
}

void AppFacade::RegisterWinSizeManager(Manager::WindowSizeManager* winSizeMgr)
{
    winSizeManager = winSizeMgr;
}

IManager* AppFacade::GetManager(const Type& managerClass) const
{
    const auto found = mgrDict.find(&managerClass);
    return found == mgrDict.end() ? nullptr : found->second->manager();
}

void AppFacade::SetupDAG()
{
    DAG<ManagerInfo*> dag;
    for (ManagerInfo& info : mgrInfos) {
        dag.AddNode(&info);  // also one whose dependencies are all missing
        for (const Type* needed : info.manager()->GetDeps()) {
            const auto dependency = mgrDict.find(needed);
            if (dependency != mgrDict.end())
                dag.AddEdge(&info, dependency->second);
            else
                GameLog::DevError("SetupDAG error, depMgr null {0}", needed->Built().ShortName());
        }
    }

    const std::vector<ManagerInfo*> cycle = dag.FindCyclePath();
    if (cycle.empty()) {
        dagList = dag.TopologicalSort();
        return;
    }
    std::string path;
    for (const ManagerInfo* info : cycle) path.append(path.empty() ? "" : " -> ").append(info->managerName());
    GameLog::DevError("SetupDAG error, has cylce {0}", path);
}

template <void (IManager::*operation)()>
static void Call(const ManagerInfo& info, const char* failure)
{
    if (IManager* manager = info.manager()) Guarded(failure, [manager] { (manager->*operation)(); });
}

void AppFacade::InitAllManager()
{
    for (size_t i = dagList.size(); i-- > 0;) Call<&IManager::Init>(*dagList[i], "InitAllManager Error ");
    isInited = true;
}

void AppFacade::DestroyAllManager()
{
    for (ManagerInfo* info : dagList) Call<&IManager::Destroy>(*info, "DestroyAllManager Error ");
    isInited = false;
}

void AppFacade::UpdateAllManager()
{
    if (!isInited) return;
    const double now = Time::unscaledTime;
    for (ManagerInfo& info : mgrInfos) {
        const float diff = now - info.lastTick;
        info.active = diff >= info.interval;
        if (!info.active) continue;
        info.lastTick = now;
        info.deltaTime = diff;
    }
    for (ManagerInfo& info : mgrInfos) {
        if (info.active) Call<&IManager::CommonUpdate>(info, "UpdateAllManager Error ");
    }
}

void AppFacade::LateUpdateAllManager()
{
    if (!isInited) return;
    for (ManagerInfo& info : mgrInfos) {
        if (!info.active) continue;
        const bool isSampled = SampleUtil::SampleOn();
        if (isSampled) SampleUtil::BeginSample(info.managerName());
        Call<&IManager::CommonLateUpdate>(info, "LateUpdateAllManager Error ");
        if (isSampled) SampleUtil::EndSample();
    }
}

void AppFacade::ChangeScene(int sceneId)
{
    CallLuaFunc("dz.cmd.changeScene", sceneId);
}

Value AppFacade::CallScripts(std::string_view func, std::span<const Value> args)
{
    return luaManager->Call(func, args);
}

void AppFacade::Describe(TypeBuilder<AppFacade>& t)
{
    t.Name("Draxen.AppFacade");
    t.Property<Access::Read>("instance", &AppFacade::instance, nullptr);
    t.Field<Access::Read>("luaManager", &AppFacade::luaManager);
    t.Field<Access::Read>("coreManager", &AppFacade::coreManager);
    t.Field<Access::Read>("asyncManager", &AppFacade::asyncManager);
    t.Field<Access::Read>("assetBundleManager", &AppFacade::assetBundleManager);
    t.Field<Access::Read>("uiManager", &AppFacade::uiManager);
    t.Field<Access::Read>("inputManager", &AppFacade::inputManager);
    t.Field<Access::Read>("entityManager", &AppFacade::entityManager);
    t.Field<Access::Read>("simpleEntityManager", &AppFacade::simpleEntityManager);
    t.Field<Access::Read>("shadowManager", &AppFacade::shadowManager);
    t.Field<Access::Read>("cascadeShadowManager", &AppFacade::cascadeShadowManager);
    t.Field<Access::Read>("effectManager", &AppFacade::effectManager);
    t.Field<Access::Read>("filterManager", &AppFacade::filterManager);
    t.Field<Access::Read>("socketManager", &AppFacade::socketManager);
    t.Field<Access::Read>("cutsceneManager", &AppFacade::cutsceneManager);
    t.Field<Access::Read>("areaManager", &AppFacade::areaManager);
    t.Field<Access::Read>("perfManager", &AppFacade::perfManager);
    t.Field<Access::Read>("audioManager", &AppFacade::audioManager);
    t.Field<Access::Read>("bgmManager", &AppFacade::bgmManager);
    t.Field<Access::Read>("footstepsManager", &AppFacade::footstepsManager);
    t.Field<Access::Read>("dropItemManager", &AppFacade::dropItemManager);
    t.Field<Access::Read>("envManager", &AppFacade::envManager);
    t.Field<Access::Read>("tarnVoiceManager", &AppFacade::tarnVoiceManager);
    t.Field<Access::Read>("playableManager", &AppFacade::playableManager);
    t.Field<Access::Read>("uniWebManager", &AppFacade::uniWebManager);
    t.Field<Access::Read>("entityCacheManager", &AppFacade::entityCacheManager);
    t.Field<Access::Read>("qualityManager", &AppFacade::qualityManager);
    t.Field<Access::Read>("jobStreamManager", &AppFacade::jobStreamManager);
    t.Field<Access::Read>("notificationPushManager", &AppFacade::notificationPushManager);
    t.Field<Access::Read>("animInstancingManager", &AppFacade::animInstancingManager);
    t.Field<Access::Read>("toplogoManager", &AppFacade::toplogoManager);
    t.Field<Access::Read>("gProfilerManager", &AppFacade::gProfilerManager);
    t.Field<Access::Read>("localeManager", &AppFacade::localeManager);
    t.Field<Access::Read>("freewalkManager", &AppFacade::freewalkManager);
    t.Field<Access::Read>("voxelManager", &AppFacade::voxelManager);
    t.Field<Access::Read>("extraClassManager", &AppFacade::extraClassManager);
    t.Field<Access::Read>("cameraManager", &AppFacade::cameraManager);
    t.Field<Access::Read>("screenEffectManager", &AppFacade::screenEffectManager);
    t.Field<Access::Read>("uiEffectManager", &AppFacade::uiEffectManager);
    t.Field<Access::Read>("facialAnimationManager", &AppFacade::facialAnimationManager);
    t.Field<Access::Read>("lookatManager", &AppFacade::lookatManager);
    t.Field<Access::Read>("lightManager", &AppFacade::lightManager);
    t.Field<Access::Read>("cameraEffectManager", &AppFacade::cameraEffectManager);
    t.Field<Access::Read>("httpManager", &AppFacade::httpManager);
    t.Field<Access::Read>("textureManager", &AppFacade::textureManager);
    t.Field<Access::Read>("musicianManager", &AppFacade::musicianManager);
    t.Field<Access::Read>("singerManager", &AppFacade::singerManager);
    t.Field<Access::Read>("mechanismManager", &AppFacade::mechanismManager);
    t.Field<Access::Read>("entityLodMgr", &AppFacade::entityLodMgr);
    t.Field<Access::Read>("entityShaderMgr", &AppFacade::entityShaderMgr);
    t.Field<Access::Read>("staticRenderMgr", &AppFacade::staticRenderMgr);
    t.Field<Access::Read>("uiMiniMapManager", &AppFacade::uiMiniMapManager);
    t.Field<Access::Read>("uiHudCustomManager", &AppFacade::uiHudCustomManager);
    t.Field<Access::Read>("memGCManager", &AppFacade::memGCManager);
    t.Field<Access::Read>("navManager", &AppFacade::navManager);
    t.Field("tarnliveManager", &AppFacade::tarnliveManager);
    t.Field("tarnVideoManager", &AppFacade::tarnVideoManager);
    t.Field<Access::Read>("tickManager", &AppFacade::tickManager);
    t.Field<Access::Read>("dancerManager", &AppFacade::dancerManager);
    t.Field<Access::Read>("qrCodeManager", &AppFacade::qrCodeManager);
    t.Field<Access::Read>("locationManager", &AppFacade::locationManager);
    t.Field<Access::Read>("animationUpdateBehaviourManager", &AppFacade::animationUpdateBehaviourManager);
    t.Field<Access::Read>("entityComponentManager", &AppFacade::entityComponentManager);
    t.Field<Access::Read>("characterComponentManager", &AppFacade::characterComponentManager);
    t.Field<Access::Read>("tolvaneLogManager", &AppFacade::tolvaneLogManager);
    t.Field<Access::Read>("accKitManager", &AppFacade::accKitManager);
    t.Field<Access::Read>("quillonManager", &AppFacade::quillonManager);
    t.Field<Access::Read>("iphoneShaderBinaryManager", &AppFacade::iphoneShaderBinaryManager);
    t.Field<Access::Read>("vibrateManager", &AppFacade::vibrateManager);
    t.Field<Access::Read>("topViewMaskManager", &AppFacade::topViewMaskManager);
    t.Field<Access::Read>("damageNumberManager", &AppFacade::damageNumberManager);
    t.Field<Access::Read>("dynamicPatchManager", &AppFacade::dynamicPatchManager);
    t.Field<Access::Read>("screenRecordingManager", &AppFacade::screenRecordingManager);
    t.Field<Access::Read>("screenShotManager", &AppFacade::screenShotManager);
    t.Field<Access::Read>("mowManager", &AppFacade::mowManager);
    t.Field<Access::Read>("slgManager", &AppFacade::slgManager);
    t.Field<Access::Read>("resManager", &AppFacade::resManager);
    t.Field<Access::Read>("gameManager", &AppFacade::gameManager);
    t.Field<Access::Read>("hubSdkManager", &AppFacade::hubSdkManager);
    t.Field<Access::Read>("kallixSdkManager", &AppFacade::kallixSdkManager);
    t.Field<Access::Read>("mobileCameraManager", &AppFacade::mobileCameraManager);
    t.Field<Access::Read>("krVoiceManager", &AppFacade::krVoiceManager);
    t.Field<Access::Read>("picEditManager", &AppFacade::picEditManager);
    t.Field<Access::Read>("userPermissionManager", &AppFacade::userPermissionManager);
    t.Field<Access::Read>("qaProtocolManager", &AppFacade::qaProtocolManager);
    t.Field<Access::Read>("fmodManager", &AppFacade::fmodManager);
    t.Field<Access::Read>("textMeshProManager", &AppFacade::textMeshProManager);
    t.Field<Access::Read>("timerProfilerManager", &AppFacade::timerProfilerManager);
    t.Field<Access::Read>("winSizeManager", &AppFacade::winSizeManager);
}

static const Registered<AppFacade> registered;

}
