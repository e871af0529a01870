#include "app/global_updater.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "audio/audio_manager.h"
#include "audio/voice/tarn_voice_manager.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "entities/managers/performance_manager.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "host/scene/scenes.h"
#include "platform/device/acc_kit_manager.h"
#include "platform/device/notification_push_manager.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/collect/asset_uploader.h"
#include "tools/log/client_log.h"
#include "ui/framework/ui_manager.h"
#include "update/dz_manager.h"
#include "update/reboot_util.h"

namespace Draxen
{

/// Calls a manager if there is one. Its failure doesn't keep the others from being called.
template <class T, class C, class... A>
static void Tell(const char* failure, const Ref<T>& manager, void (C::*notice)(A...), A... args)
{
    if (manager) Guarded(failure, [&] { (*manager.*notice)(args...); });
}

void GlobalUpdater::Start()
{
    Scenes::KeepAcrossLoads(&gameObject());
}

void GlobalUpdater::Update()
{
    AppFacade::instance().UpdateAllManager();
}

void GlobalUpdater::LateUpdate()
{
    AppFacade::instance().LateUpdateAllManager();
}

void GlobalUpdater::OnApplicationPause(bool pause)
{
    static constexpr const char* failure = "OnApplicationPause Error ";
    Tell(failure, AppFacade::luaManager, &Manager::LuaManager::OnAppPause, pause);
    Tell(failure, AppFacade::accKitManager, &AccKit::AccKitManager::OnAppPause, pause);
    Tell(failure, AppFacade::perfManager, &Manager::PerformanceManager::OnPause, pause);
    Tell(failure, AppFacade::notificationPushManager, &Manager::NotificationPushManager::OnPause, pause);
    Tell(failure, AppFacade::uiManager, &Manager::UIManager::OnPause, pause);
}

void GlobalUpdater::OnApplicationFocus(bool focus)
{
    static constexpr const char* failure = "OnApplicationFocus Error ";
    Tell(failure, AppFacade::perfManager, &Manager::PerformanceManager::OnFocus, focus);
    Tell(failure, AppFacade::uiManager, &Manager::UIManager::OnFocus, focus);
    Tell(failure, AppFacade::audioManager, &Audio::AudioManager::OnFocus, focus);
    Tell(failure, AppFacade::tarnVoiceManager, &Manager::TarnVoiceManager::OnFocus, focus);
    Tell(failure, AppFacade::luaManager, &Manager::LuaManager::OnFocus, focus);
}

void GlobalUpdater::InitQuitAction()
{
    Application::quitting.Add(&OnQuit);
}

void GlobalUpdater::OnQuit()
{
    static constexpr const char* failure = "OnQuit Error ";
    Guarded(failure, [] {
        if (Update::DzManager::HasInstance()) Update::DzManager::Instance().OnQuit();
    });
    Tell(failure, AppFacade::luaManager, &Manager::LuaManager::OnQuitGame);
    Tell(failure, AppFacade::notificationPushManager, &Manager::NotificationPushManager::OnQuit);
    Guarded(failure, [] {
        if (DZ::AssetCollect::AssetUploader::HasInstance()) DZ::AssetCollect::AssetUploader::Instance().Stop();
    });
    Guarded(failure, [] {
        if (DZ::AssetCollect::AssetResLevelUploader::HasInstance()) DZ::AssetCollect::AssetResLevelUploader::Instance().Stop();
    });
    Guarded(failure, [] { AppFacade::instance().DestroyAllManager(); });
    Guarded(failure, [] { Game::ClientLog::Instance().Close(); });
    Guarded(failure, [] { Load::AssetBundles::AssetBundleManager::UnInitialize(); });
    Guarded(failure, [] {
        if (Utility::PUtil::RebootFlag) Update::RebootUtil::Reboot(2000, false);
    });
}

void GlobalUpdater::Describe(TypeBuilder<GlobalUpdater>& t)
{
    t.Name("Draxen.GlobalUpdater").Base<Component>();
}

static const Registered<GlobalUpdater> registered;

}
