/*
 * Lets the user name a shot and writes it to its file. Show takes the shot and offers its current
 * name; Save checks the entered name, stores it in the shot, writes the file and closes the
 * dialog. OnSave is called only after a successful write under a changed name.
 */
#include "tools/camera_tool/dialogs/save_cut_scene.h"

#include "host/object/describe.h"
#include "host/ui/controls/input_field.h"
#include "host/ui/text/text.h"
#include "tools/camera_tool/controls.h"
#include "tools/camera_tool/utils.h"
#include "tools/child_lookup.h"
#include "ui/widgets/ui_button.h"

namespace Draxen::PCCameraTool
{

void SaveCutScene::Awake()
{
    state = RequiredChild<Text>(transform(), "state");
    inputField = RequiredChild<InputField>(transform(), "InputField");
    const Ref<UIButton> button = RequiredChild<UIButton>(transform(), "confirm");
    button->actionClick = Call(this, &SaveCutScene::Save);
    SetBtn(*button, "保存");
}

void SaveCutScene::Show(Held<CutScene> scene)
{
    cutScene = std::move(scene);
    gameObject().SetActive(true);
    state->SetText("正在保存...");
    inputField->SetText(cutScene->Name);
}

void SaveCutScene::Hide()
{
    gameObject().SetActive(false);
}

void SaveCutScene::Save()
{
    if (!cutScene) return;
    const std::string& shotName = inputField->text();
    // A refused name leaves the shot unchanged and the dialog open for another try.
    if (!Utils::IsPlainFileName(shotName)) return state->SetText("请输入镜头名称...");
    // The name has to change before the write, because the shot is saved with the name it holds.
    const std::string oldName = std::exchange(cutScene->Name, shotName);
    try {
        Utils::SaveCutScene(cutScene.Get());
    } catch (const std::exception&) {
        cutScene->Name = oldName;  // so that the next attempt counts as a new name too
        throw;
    }
    state->SetText("保存成功...");
    if (shotName != oldName) OnSave(cutScene);
    Hide();
}

void SaveCutScene::Describe(TypeBuilder<SaveCutScene>& t)
{
    t.Name("Draxen.PCCameraTool.SaveCutScene").Base<Component>();
}

static const Registered<SaveCutScene> registered;

}
