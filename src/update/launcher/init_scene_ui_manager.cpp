/*
 * Builds the launcher's interface from a template and takes it down again. Templates are looked
 * for first in a bundle on disk, then in the application's built-in content, so a patch can
 * replace them one by one. The open bundle is shared by all loads until UnloadRes drops it.
 */
#include "update/launcher/init_scene_ui_manager.h"

#include "core/putil.h"
#include "core/text.h"
#include "host/assets/asset_bundle.h"
#include "host/assets/builtin_content.h"
#include "update/config/update_config.h"
#include "update/dz_manager.h"
#include "update/launcher/init_ui_view.h"
#include "update/launcher/launcher_window.h"

namespace Draxen::InitScene
{

static Ref<AssetBundle> launchBundle;

Ref<InitUIView> InitSceneUIManager::OpenUI()
{
    LauncherWindow window;
    initUI = window.Open(LoadResWithBundle("InitScene/Prefabs/InitUI")) ? window.go : GameObject::Create("InitUI");
    // A bare object made for want of a template has no view yet, and a template may lack one too.
    Ref<InitUIView> view = initUI->GetComponent<InitUIView>();
    if (!view) view = initUI->AddComponent<InitUIView>();
    view->OnCreate();
    return view;
}

void InitSceneUIManager::CloseUI()
{
    if (initUI) DestroyLater(initUI.Get());
    UnloadRes();
}

Ref<GameObject> InitSceneUIManager::LoadResWithBundle(std::string_view resPath)
{
    if (!launchBundle) {
        const std::string path = Update::UpdateConfig::SandboxPath(
            Format("{0}/{1}/{2}", Update::DzManager::LOCAL_BIN_PATCH_DIR, LAUNCH_BUNDLE_FOLDER, LAUNCH_BUNDLE_FILE_NAME));
        // A missing file isn't remembered, so the next load looks again.
        if (Utility::PUtil::CheckFileExists(path)) launchBundle = AssetBundle::LoadFromFile(path);
    }
    if (launchBundle) {
        // Lower-cased for the bundle: "InitScene/Prefabs/InitUI" becomes
        // "assets/resources/initscene/prefabs/initui.prefab".
        const std::string name = Format("assets/resources/{0}.prefab", NoCase::Lower(resPath));
        if (const auto patched = launchBundle->LoadAsset(name, TypeOf<GameObject>()).As<GameObject>()) return patched;
    }
    return BuiltinContent::Load<GameObject>(resPath);
}

void InitSceneUIManager::UnloadRes()
{
    if (launchBundle) std::exchange(launchBundle, nullptr)->Unload(true);
}

}
