/*
 * Builds the displayed character, finishes its setup once loading is done, and then passes
 * requests for face, weapons, actions and gaze on to its views. CreateOnlineModel subscribes
 * OnModelLoaded, which applies what depends on the loaded model: eye layer, physique, lights and a
 * pending hide. Weapons and idle pose follow the current camera framing, and are left alone in
 * offline mode. `modelView` and the views below it may be absent, so the small forwarding methods
 * test for them and otherwise do nothing.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/display/display_controller.h"
#include "camera/display/display_light_transfer.h"
#include "character/animation/lookat_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/face/facial_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/text.h"
#include "effects/manager/effect_generator.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/animation/animator.h"
#include "host/render/camera.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/quality/quality_manager.h"

namespace Draxen
{

// Framing 3 therefore hides the weapons and sets "isStayIdle", while framing 4 shows them and
// clears it.
static constexpr int FirstWholeFigureFraming = 4;  // from here on the character moves and carries its weapons
static constexpr float FadeTime = 0.2f;

Held<Entites::ViewInfoEntity> DisplayController::viewInfo() const
{
    return viewInfo_;
}

Ref<Game::AnimatorView> DisplayController::animatorView() const
{
    return modelView ? modelView->animatorView() : nullptr;
}

Game::ShaderView* DisplayController::shaderView() const
{
    return modelView ? modelView->shaderView.Get() : nullptr;
}

// `modelView` must already exist. The shader view is used without a test further down, so it has
// to be there once Initialize has returned.
void DisplayController::CreateOnlineModel()
{
    Transform* const root = avatarTransform.Get();
    // Set ahead of CreateDependencyView, so that the flag is in place before any view is created.
    modelView->forceSyncLoad = true;
    modelView->CreateDependencyView(root, 0, false);
    Utility::EntityUtility::CreateEffectGenerator(modelView.Get(), Id())->Setup(root, root);
    modelView->Initialize(root);
    modelView->SetFacialMode();
    modelView->CreateFacialView();

    Game::ShaderView& shaders = *modelView->shaderView;
    shaders.InitShaderView(nullptr);
    shaders.SetProbeActive(false, false);
    shaders.SetReciveShadowActive(true);
    shaders.ResetDarkWorldAffectEntity();
    shaders.SetHairUltraMode();

    modelView->SetSSSStencilPassEnabled(true);
    modelView->SetupLod(LODType::HDLod);
    modelView->eventFinishTask.Add(this, &DisplayController::OnModelLoaded);
    if (useUILayersForCharacter) modelView->gameObject().layer = LayerDefine::LAYER_UI_3D_MODEL;
}

void DisplayController::OnModelLoaded()
{
    AppFacade::instance().CallLuaFunc("dz.cmd.hideLoadingPanel");
    modelView->SetEyeballLayer(useUILayersForCharacter ? LayerDefine::LAYER_UI_3D_MODEL_EYE : LayerDefine::LAYER_EYEBALL);
    if (const auto animator = animatorView()) animator->SetAnimatorSkipFrameMode(SkipFrameMode::NotSkip);
    modelView->SetAllDynamicBoneGlobalWindEnable(false);
    // The physique id is taken from the model at this point; it selects the light groups, the
    // camera data and the look-at name.
    ReInitCameAndLight(modelView->physiqueId);
    if (lightTransfer) lightTransfer->SetActive(true);
    // SetModelVisible reaches just the renderers that exist when it is called, so a hide requested
    // during loading has to be repeated here.
    if (isModelHidden) SetModelVisible(false);
}

void DisplayController::DestroyModel()
{
    if (modelView) modelView->DestroyAllModel(true);
    // Cleared so that the next model does not inherit the hidden state in OnModelLoaded.
    isModelHidden = false;
    if (AppFacade::qualityManager) AppFacade::qualityManager->UpdateFpsLimit();
}

void DisplayController::RefreshFace()
{
    if (!modelView || !modelView->facialView) return;
    // The counter delays the update: set to 2, it falls to 1, then 0, and the third call applies
    // the change. It then rests at -2, so nothing is applied again until somebody sets it anew.
    // Without a facial view the count stands still.
    if (isRefreshFacialTexCounter == 0) modelView->facialView->ApplyColorAndTextureChange();
    isRefreshFacialTexCounter = std::max(isRefreshFacialTexCounter - 1, -2);
}

void DisplayController::SetModelVisible(bool visible)
{
    isModelHidden = !visible;
    std::vector<Ref<Renderer>> renderers;
    gameObject().Collect(renderers, true);
    for (const Ref<Renderer>& renderer : renderers) {
        // Renderers with "RayCast" in their name keep their own state, whether the model is being
        // hidden or shown.
        if (!renderer->NameContains("RayCast")) renderer->SetEnabled(visible);
    }
}

void DisplayController::SetWeaponVisible(bool state)
{
    if (!modelView) return;
    modelView->SetWeaponVisible(0, state);
    modelView->SetWeaponVisible(1, state);
}

void DisplayController::RefreshWeaponState()
{
    if (!isOfflineMode) SetWeaponVisible(GetCurCamIndex() >= FirstWholeFigureFraming);
}

void DisplayController::RefreshAnimatorState()
{
    const auto animator = animatorView();
    if (animator && !isOfflineMode) animator->SetBool("isStayIdle", GetCurCamIndex() < FirstWholeFigureFraming);
}

void DisplayController::PlayGameFacial(std::string_view name)
{
    if (modelView) modelView->PlayGameFacial(name, false);
}

bool DisplayController::ResetReplaceClipInfo()
{
    const auto animator = animatorView();
    // The animator is tested first, so `viewInfo_` is touched only when there is one; from then on
    // the record must be set. The clip info is passed by address, not as a copy.
    return animator && animator->ResetReplaceClipInfo(&viewInfo_->animClipInfo, false, true);
}

void DisplayController::PlayOuterAction(std::string_view path, std::string_view actionName, bool quitLoop)
{
    if (const auto animator = animatorView()) animator->PlayOuterAction(path, actionName, quitLoop, false, FadeTime, false);
}

void DisplayController::SetOuterActionFade(float fadeTime)
{
    if (const auto animator = animatorView()) animator->SetOuterActionFade(fadeTime);
}

std::string DisplayController::LookatName() const
{
    // Physique 3 gives "zovi/Lookat_3", so the name is right only after ReInitCameAndLight has
    // stored the id.
    return Format("zovi/Lookat_{0}", curPhysiqueID);
}

void DisplayController::InitLookat()
{
    if (!modelView) return;
    // An existing view makes this null, which skips the block below. Repeated calls thus create no
    // second view and do not subscribe the eyeball handler twice.
    const auto lookat = modelView->lookAtView ? nullptr : AppFacade::lookatManager->CreateLookatView(modelView.Get());
    if (lookat) {
        lookat->Initialize(modelView->modelRoot.Get(), modelView.Get(), LookatName());
        lookat->SetLookAtCamera(&displayCamera->transform());
        lookat->onLookAtStateChanged.Add(modelView.Get(), &Game::ModelView::DisableEyeballZWrite);
        AppFacade::lookatManager->SetLookatEyeballRandomEnable(modelView.Get(), true);
    }
    modelView->SetZhayanAnimation(FadeTime);
}

void DisplayController::OpenLookat()
{
    InitLookat();
    if (!modelView || !modelView->lookAtView) return;
    IK::ILookatView& lookat = *modelView->lookAtView;
    // Initialised again even if InitLookat has just done so, because a view kept from earlier may
    // carry the name of another physique.
    lookat.Initialize(modelView->modelRoot.Get(), modelView.Get(), LookatName());
    lookat.lookCamera = true;
    lookat.SetLookAtCamera(&displayCamera->transform());
    lookat.EnableLookat();
}

void DisplayController::CloseLookat()
{
    if (modelView && modelView->lookAtView) modelView->lookAtView->DisableLookat(0);
}

}
