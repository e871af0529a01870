#pragma once

#include "core/singleton.h"
#include "update/launcher/init_scene_ui_manager.h"
#include "update/launcher/init_ui_view.h"
#include "update/launcher/updater_model.h"

namespace host
{
class AsyncOperation;
}

namespace Draxen::InitScene
{

/// Opens and closes the launcher of the first scene.
class InitSceneManager : public Utility::TSingleton<InitSceneManager>
{
public:
    static constexpr std::string_view InitSceneName = "Resources/InitScene/Init";

    Ref<InitUIView> InitUI;
    Held<UpdaterUIModel> UpdateUIModel;

    void ShowInitUI();
    void CloseInitUI();
    bool IsInitUIValid() const { return initSceneUIManager && InitUI && UpdateUIModel; }

    Held<AsyncOperation> LoadInitScene();  // in place of all open scenes

    // On a restart, around the work.
    void ShowLoading() {}
    void CloseLoading() {}

private:
    Held<InitSceneUIManager> initSceneUIManager;
};

/// Marks the launcher's scene.
class InitSceneEntry : public DZ::Core::DZBehaviour
{
public:
    static void Describe(TypeBuilder<InitSceneEntry>& t);
};

}
