#pragma once

#include "host/object/callback.h"
#include "host/scene/component.h"
#include "tools/camera_tool/cut_scene.h"

namespace Draxen::PCCameraTool
{

/// Lists the saved shots. It reads their folder when it is first shown; an item then keeps its shot, with all later edits.
class SelectCutScene : public Component
{
public:
    Callback<void(Held<CutScene>)> OnSelectCutScene;

    void Show();
    void Hide();
    void AddCutScene(const CutScene& scene);  // that has just been saved

    static void Describe(TypeBuilder<SelectCutScene>& t);

private:
    void InitCutSceneData();
    void AddItem(const std::string& path);  // a file that is no shot is logged and left out
    void OnSelectCutSceneData(const Held<CutScene>& scene);

    Ref<GameObject> cutSceneItem;  // the template; null before the first showing
};

}
