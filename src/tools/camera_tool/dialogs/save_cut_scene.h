#pragma once

#include "host/object/callback.h"
#include "host/scene/component.h"
#include "tools/camera_tool/cut_scene.h"

namespace Draxen::PCCameraTool
{

/// Asks for a shot's name and saves it.
class SaveCutScene : public Component
{
public:
    Callback<void(Held<CutScene>)> OnSave;  // under a new name

    void Show(Held<CutScene> scene);
    void Hide();
    void Save();

    static void Describe(TypeBuilder<SaveCutScene>& t);

protected:
    void Awake() override;

private:
    Held<CutScene> cutScene;
    Ref<Text> state;
    Ref<InputField> inputField;
};

}
