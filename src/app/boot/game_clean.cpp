#include "app/boot/game_clean.h"

#include "app/app_facade.h"
#include "app/boot/manager_init.h"
#include "app/boot/root.h"
#include "audio/music/musician_config.h"
#include "audio/runtime_manager.h"
#include "character/animation/look_at_view.h"
#include "core/field_notes.h"
#include "effects/manager/scene_effect_manager.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "movement/freewalk/free_walk_manager.h"
#include "platform/videoplayer/video_player_controller.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/caches/effect_cache.h"
#include "resources/caches/instance_cache.h"
#include "resources/caches/preload_manager.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "ui/framework/ui_util.h"
#include "update/launcher/init_scene_manager.h"
#include "update/launcher/message_box_proxy.h"
#include "update/version_interface.h"
#include "weather/weather_system.h"

namespace Draxen::GameState
{

using InitScene::InitSceneManager;

/// What scripts may write, as it was before the first of them ran: in all classes, and in the managers, which outlive a restart.
static FieldNotes& Settings()
{
    static auto& settings = *new FieldNotes;
    return settings;
}

void GameClean::NoteSettings()
{
    using enum FieldNotes::Which;
    for (const Type* type : Type::All()) Settings().AddStatics(*type, ScriptsWrite);
    for (const DZ::Core::ManagerInfo& info : AppFacade::instance().managers())
        Settings().Add(dynamic_cast<Referable*>(info.manager()), ScriptsWrite);
}

void GameClean::OnEnter()
{
    cleaning = Root::Instance().StartCoroutineJob(StartGameClean());
}

void GameClean::OnExit()
{
    Root::Instance().StopCoroutineJob(cleaning);  // when another restart comes before this one is done
    InitSceneManager::Instance().CloseLoading();
}

Routine GameClean::StartGameClean()
{
    if (AppFacade::freewalkManager && AppFacade::freewalkManager->isWalking())
        AppFacade::freewalkManager->SaveLastPosition();  // the scene ends before the manager
    Load::AssetBundles::AssetBundleManager::CancelLevels();
    co_await InitSceneManager::Instance().LoadInitScene();
    InitSceneManager::Instance().ShowLoading();
    co_await DoGameClean();
    Controller->ChangeStateAsync<ManagerInit>(Value::Of(false));
}

Routine GameClean::DoGameClean()
{
    Utility::UIUtil::DestroyLeftStages();  // they give people back the weather's light
    Weather::WeatherSystem::DestroyInstance();
    Weather::WeatherSystem::ForgetScriptsChoices();
    Game::LookAtView::Clear();
    Musician::MusicianConfig::Inst().Clear();
    AppFacade::instance().DestroyAllManager();
    Audio::RuntimeManager::ForgetScriptsChoices();  // the managers ask them until then
    Update::VersionInterface::EndAll();
    InitScene::MessageBoxProxy::Instance().CloseAll();
    InitSceneManager::Instance().CloseInitUI();  // still open when the scripts have only just started
    ResetSingleton();
    Settings().PutBack();
    Time::timeScale = 1;
    VideoPlayerController::MuteBackgroundAudio(false);
    co_await NextFrame{};
}

void GameClean::ResetSingleton()
{
    Load::InstanceCache::TryResetInstance();
    Manager::UISpriteAtlasManager::TryResetInstance();
    Manager::PreloadManager::TryResetInstance();
    Load::EffectCache::TryResetInstance();
    Manager::SceneEffectManager::TryResetInstance();  // the next start may begin in the same scene
}

void GameClean::Describe(TypeBuilder<GameClean>& t)
{
    t.Name("Draxen.GameState.GameClean").Base<State>();
}

static const Registered<GameClean> registered;

}
