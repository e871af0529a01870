#include "app/game_play.h"

#include "app/app_facade.h"
#include "app/root.h"
#include "audio/runtime_manager.h"
#include "host/object/describe.h"
#include "platform/acc_kit_manager.h"
#include "update/init_scene_manager.h"

namespace Draxen::GameState
{

static constexpr int LoginScene = 6;

void GamePlay::OnEnter()
{
    InitScene::InitSceneManager::Instance().CloseInitUI();
    Root::Instance().StartCoroutineJob(UnloadInitSceneBankAsync());
    AppFacade::instance().ChangeScene(LoginScene);
    AppFacade::accKitManager->OnAppBootCompleted();
}

Routine GamePlay::UnloadInitSceneBankAsync()
{
    co_await WaitSeconds{5};
    Audio::RuntimeManager::UnloadInitSceneBank();
}

void GamePlay::Describe(TypeBuilder<GamePlay>& t)
{
    t.Name("Draxen.GameState.GamePlay").Base<State>();
}

static const Registered<GamePlay> registered;

}
