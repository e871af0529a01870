/*
 * Registers the first scene, which is built in code, and the hooks around its loading, then starts
 * the application with it.
 */
#include "app/boot/launch.h"

#include "app/boot/global_generator.h"
#include "app/global_updater.h"
#include "app/locale_setting.h"
#include "host/assets/builtin_content.h"
#include "host/scene/application.h"
#include "host/scene/scenes.h"
#include "tools/qa/legacy_ui.h"
#include "update/launcher/init_scene_manager.h"

namespace Draxen
{

// Builds the scene from nothing: one object that starts the game and one that holds the feedback
// prefab.
static void MakeFirstScene(Scene&, std::vector<GameObject*>& roots)
{
    roots.push_back(GameObject::Blank("GlobalGenerator"));
    roots.back()->AddComponent<GlobalGenerator>();
    roots.push_back(GameObject::Blank("QAProtocolPrefabHolder"));
    roots.back()->AddComponent<QAProtocolPrefabHolder>()->feedbackPrefab = BuiltinContent::Load<GameObject>("Prefabs/QAFeedBack");
}

void Launch()
{
    // The scene and both hooks must be registered before Start, which looks the scene up by this
    // name.
    Scenes::AddBuiltIn(InitScene::InitSceneManager::InitSceneName, &MakeFirstScene);
    Application::beforeFirstScene.Add(&LocaleSetting::BeforeSceneLoad);
    Application::afterFirstScene.Add(&GlobalUpdater::InitQuitAction);
    Application::Start(InitScene::InitSceneManager::InitSceneName);
}

}
