#pragma once

#include "entities/names.h"
#include "host/ui/ui_component.h"

namespace Draxen::GUIs
{

/// Shows a character inside the interface. Its child "ModelRoot", the stage with the model and the camera, is moved to a place
/// of its own in the world.
// TODO(ui/avatar): the shared stage root, render targets, lights, camera settings, input and actions
class UIAvatar : public UiComponent
{
public:
    static bool SupportSeparateAlpha() { return true; }  // TODO(ui/avatar): ask the device for the target's format
    static void ClearStaticAssets() {}                   // TODO(ui/avatar): release what all avatars share

    Ref<Transform> modelRoot() const { return modelRoot_; }
    Ref<Transform> model() const { return model_; }
    Ref<Game::ModelView> modelView() const { return modelView_; }
    Ref<Camera> avatarCamera() const { return avatarCamera_; }
    void Show(Entites::ViewInfoEntity* viewInfo);

    // Between the screen, the widget's rectangle and the pixels of the avatar's camera.
    Vector2 UICameraScreenPositionToAvatarCameraScreenPosition(Vector2 screenPosUI) const;
    Vector2 UIPositionToAvatarCameraScreenPosition(Vector2 rectLocalPosition) const;
    Vector2 AvatarCameraScreenPositionToUIPosition(Vector2 screenPosAvatar) const;

    void RegisterOutlineEffect(Renderer* obj) {}    // TODO(ui/avatar): add it to the outline
    void UnRegisterOutlineEffect(Renderer* obj) {}  // TODO(ui/avatar): remove it from the outline

    static Ref<Game::ModelView> CreateModelView(Transform& slot);
    static void Describe(TypeBuilder<UIAvatar>& t);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    Ref<Transform> modelRoot_, model_;
    Ref<Game::ModelView> modelView_;
    Ref<Camera> avatarCamera_;
    int modelRootIndex = 0;
};

}
