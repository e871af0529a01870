/*
 * Builds the launcher out of named child objects and takes it down again, holding its view and
 * model between the two calls.
 */
#include "update/init_scene_manager.h"

#include "host/scene/async_operation.h"
#include "host/scene/scenes.h"

namespace Draxen::InitScene
{

void InitSceneManager::ShowInitUI()
{
    const Ref<GameObject> launcher = GameObject::Create("InitUI");
    // `InitUIView` finds its parts by exactly these names, so a renamed one would no longer be
    // shown or hidden.
    for (const char* part : {"DownloadPanel", "NoticeTextMiddle", "ScanCodeArea", "KerrowLogoBkg"}) {
        GameObject::Create(part)->transform().SetParent(&launcher->transform(), false);
    }
    InitUI = launcher->AddComponent<InitUIView>();
    InitUI->ShowDownLoadPanel(false);
    InitUI->ShowHubsdkArea(false);
    InitUI->updaterModel = UpdateUIModel = Make<UpdaterModel>();
}

void InitSceneManager::CloseInitUI()
{
    if (InitUI) DestroyLater(&InitUI->gameObject());
    InitUI = nullptr;
    UpdateUIModel = nullptr;
}

Held<AsyncOperation> InitSceneManager::LoadInitScene()
{
    return Scenes::LoadAsync(InitSceneName, false);
}

}
