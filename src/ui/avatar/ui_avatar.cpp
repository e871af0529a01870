#include "ui/avatar/ui_avatar.h"

#include "app/app_facade.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "entities/lod_types.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "ui/framework/ui_avatar_manager.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::GUIs
{

Ref<Game::ModelView> UIAvatar::CreateModelView(Transform& slot)
{
    // TODO(ui/avatar): the ride-change handler, effects, probes and the quality's level of detail
    const auto view = slot.gameObject().AddComponent<Game::ModelView>();
    view->forceSyncLoad = true;
    view->SetShowInUI(true, nullptr);
    view->CreateDependencyView(&slot, 0, false);
    view->Initialize(&slot);
    view->shaderView->InitShaderView(view.Get());
    view->SetupLod(LODType::UIAvatar);
    return view;
}

void UIAvatar::Awake()
{
    modelRoot_ = transform().Find("ModelRoot");
    if (!modelRoot_) return;
    modelRootIndex = AppFacade::uiAvatarManager->AssignModelRootIndex();
    modelRoot_->SetParent(nullptr, false);
    modelRoot_->SetPosition(AppFacade::uiAvatarManager->GenModelPosition(modelRootIndex));
    model_ = modelRoot_->Find("Model/Body");
    modelView_ = CreateModelView(*model_);
    avatarCamera_ = modelRoot_->Find("Camera")->gameObject().GetComponent<Camera>();
    avatarCamera_->SetEnabled(false);
}

void UIAvatar::OnDestroy()
{
    if (modelView_) modelView_->DestroyAllModel(true);
    if (!modelRoot_) return;
    DestroyLater(&modelRoot_->gameObject());
    if (AppFacade::uiAvatarManager) AppFacade::uiAvatarManager->RemoveModelRootIndex(modelRootIndex);
}

void UIAvatar::Show(Entites::ViewInfoEntity* viewInfo)
{
    modelView_->ChangeModel(viewInfo);
}

Vector2 UIAvatar::UICameraScreenPositionToAvatarCameraScreenPosition(Vector2 screenPosUI) const
{
    return UIPositionToAvatarCameraScreenPosition(AppFacade::uiManager->ScreenPointToLocalPoint(rectTransform(), screenPosUI));
}

// TODO(ui/avatar): both go by the part of the render target that the image shows
Vector2 UIAvatar::UIPositionToAvatarCameraScreenPosition(Vector2 rectLocalPosition) const
{
    const Rect rect = rectTransform().rect();
    return Vector2::Scale({rectLocalPosition.x / rect.width + 0.5f, rectLocalPosition.y / rect.height + 0.5f},
                          avatarCamera_->pixelRect().size());
}

Vector2 UIAvatar::AvatarCameraScreenPositionToUIPosition(Vector2 screenPosAvatar) const
{
    const Rect pixels = avatarCamera_->pixelRect();
    return Vector2::Scale({screenPosAvatar.x / pixels.width - 0.5f, screenPosAvatar.y / pixels.height - 0.5f},
                          rectTransform().rect().size());
}

void UIAvatar::Describe(TypeBuilder<UIAvatar>& t)
{
    t.Name("Host.UI.UIAvatar").Base<UiComponent>();
    t.Property("model", &UIAvatar::model, nullptr);
    t.Property("modelView", &UIAvatar::modelView, nullptr);
    t.Property("avatarCamera", &UIAvatar::avatarCamera, nullptr);
    t.Method("Show", &UIAvatar::Show);
}

static const Registered<UIAvatar> registered;

}
