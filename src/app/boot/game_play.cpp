/*
 * Hands over from the launcher to the game: it closes the launcher's UI, changes to the login
 * scene and reports that the boot is complete.
 */
#include "app/boot/game_play.h"

#include "app/app_facade.h"
#include "app/boot/root.h"
#include "app/const/entities.h"
#include "audio/runtime_manager.h"
#include "host/object/describe.h"
#include "platform/device/acc_kit_manager.h"
#include "update/launcher/init_scene_manager.h"

namespace Draxen::GameState
{

void GamePlay::OnEnter()
{
    InitScene::InitSceneManager::Instance().CloseInitUI();
    // Runs beside the scene change, so the wait in it does not delay the steps below.
    Root::Instance().StartCoroutineJob(UnloadInitSceneBankAsync());
    AppFacade::instance().ChangeScene(Const::GameConst::SCENE_LOGIN_RENDER_ID);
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
