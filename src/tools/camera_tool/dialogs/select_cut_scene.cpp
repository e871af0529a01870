/*
 * Lists the shots in the tool's folder and hands the chosen one to OnSelectCutScene. The first
 * Show sets up the template item and reads the folder; later ones only open the dialog. Items and
 * the shots map are tied by file path, so a click looks up the shot that currently belongs to the
 * path.
 */
#include "tools/camera_tool/dialogs/select_cut_scene.h"

#include "core/game_log.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/ui/text/text.h"
#include "tools/camera_tool/const.h"
#include "tools/camera_tool/controls.h"
#include "tools/camera_tool/utils.h"
#include "tools/child_lookup.h"
#include "ui/widgets/ui_button.h"

#include <filesystem>
#include <set>

namespace Draxen::PCCameraTool
{

void SelectCutScene::Show()
{
    if (!cutSceneItem) {
        const Ref<UIButton> closeButton = RequiredChild<UIButton>(transform(), "close");
        closeButton->actionClick = Call(this, &SelectCutScene::Hide);
        SetBtn(*closeButton, "关闭");
        cutSceneItem = &RequiredChild(transform(), "Viewport/Content/CutSceneItem");
        cutSceneItem->SetActive(false);
        InitCutSceneData();
    }
    gameObject().SetActive(true);
}

void SelectCutScene::Hide()
{
    gameObject().SetActive(false);
}

void SelectCutScene::InitCutSceneData()
{
    // A directory iterator gives entries in no fixed order, so the set sorts the paths. With the
    // error code, a folder that can't be opened gives an empty list instead of an exception.
    std::set<std::string> paths;
    std::error_code noFolder;
    for (const auto& entry : std::filesystem::directory_iterator(Const::QZ31_CUTSCENE_PATH(), noFolder)) {
        if (entry.is_regular_file()) paths.insert(entry.path());
    }
    for (const std::string& path : paths) AddItem(path);
}

void SelectCutScene::AddCutScene(const Held<CutScene>& scene)
{
    const std::string path = Utils::PathOf(*scene);
    const Held<CutScene> listed = std::exchange(shots[path], scene);
    // Before the first showing no item is made, since the folder will be read then. If the path
    // already held a shot, its item stays and now opens the new one.
    if (cutSceneItem && !listed) AddItem(path);
}

void SelectCutScene::AddItem(const std::string& path)
{
    const Held<CutScene> scene = ShotOf(path);
    if (!scene) return;
    const GameObject& item = AddCopy(*cutSceneItem, *cutSceneItem->transform().parent());
    item.GetComponent<UIButton>()->actionClick = Call(this, &SelectCutScene::OnSelectCutSceneData, path);
    RequiredChild<Text>(item.transform(), "Text")->SetText(scene->Name);
}

Held<CutScene> SelectCutScene::ShotOf(const std::string& path)
{
    Held<CutScene>& shot = shots[path];
    // A shot loaded from file A and then saved as B still sits under A, but its path is now B. The
    // check notices this and reads A again, so the item for A doesn't open the renamed shot.
    if (shot && Utils::PathOf(*shot) == path) return shot;
    shot = Make<CutScene>();
    try {
        shot->FromJson(Json::Parse(ReadWholeFile(path).value_or("")));
    } catch (const std::exception& error) {
        shot = nullptr;
        GameLog::Error("{0} is no camera shot: {1}", path, error.what());
    }
    return shot;
}

void SelectCutScene::OnSelectCutSceneData(const std::string& path)
{
    // An unreadable shot is not passed on, but the dialog closes all the same.
    if (const Held<CutScene> scene = ShotOf(path)) OnSelectCutScene(scene);
    Hide();
}

void SelectCutScene::Describe(TypeBuilder<SelectCutScene>& t)
{
    t.Name("Draxen.PCCameraTool.SelectCutScene").Base<Component>();
}

static const Registered<SelectCutScene> registered;

}
