#pragma once

#include "host/object/callback.h"
#include "host/scene/component.h"
#include "tools/camera_tool/cut_scene.h"

#include <map>

namespace Draxen::PCCameraTool
{

/// Lists the saved shots. It reads their folder when it is first shown; an item then keeps its shot, with all later edits, until
/// that is saved under another name.
class SelectCutScene : public Component
{
public:
    Callback<void(Held<CutScene>)> OnSelectCutScene;

    void Show();
    void Hide();
    void AddCutScene(const Held<CutScene>& scene);  // that has just been saved under a new name

    static void Describe(TypeBuilder<SelectCutScene>& t);

private:
    void InitCutSceneData();
    void AddItem(const std::string& path);
    Held<CutScene> ShotOf(const std::string& path);  // none for a file that is no shot, which is logged
    void OnSelectCutSceneData(const std::string& path);

    Ref<GameObject> cutSceneItem;                 // the template; null before the first showing
    std::map<std::string, Held<CutScene>> shots;  // by path
};

}
