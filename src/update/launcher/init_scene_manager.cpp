/*
 * Creates the launcher's interface and its model together and lets go of them together. ShowInitUI
 * gives the view and the public field the same model, so what the updater writes there is what the
 * view draws.
 */
#include "update/launcher/init_scene_manager.h"

#include "host/object/describe.h"
#include "host/scene/async_operation.h"
#include "host/scene/scenes.h"

namespace Draxen::InitScene
{

void InitSceneManager::ShowInitUI()
{
    initSceneUIManager = Make<InitSceneUIManager>();
    InitUI = initSceneUIManager->OpenUI();
    InitUI->updaterModel = UpdateUIModel = Make<UpdaterUIModel>();
    UpdateUIModel->initSceneUIManager = initSceneUIManager;
}

void InitSceneManager::CloseInitUI()
{
    if (!initSceneUIManager) return;
    // The member is cleared before CloseUI runs, so a second call returns at the check above.
    std::exchange(initSceneUIManager, nullptr)->CloseUI();
    InitUI = nullptr;
    UpdateUIModel = nullptr;
}

Held<AsyncOperation> InitSceneManager::LoadInitScene()
{
    return Scenes::LoadAsync(InitSceneName, false);
}

void InitSceneEntry::Describe(TypeBuilder<InitSceneEntry>& t)
{
    t.Name("Draxen.InitScene.InitSceneEntry").Base<DZBehaviour>();
}

static const Registered<InitSceneEntry> registered;

}
