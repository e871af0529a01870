#include "ui/avatar/capture/avatar_capture_unit.h"

#include "app/const/layer_define.h"
#include "character/animation/view/animator_view.h"
#include "character/face/facial_view.h"
#include "character/model/model_nodes.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "effects/manager/effect_generator.h"
#include "entities/records/view_info_entity.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "ui/avatar/model_slot.h"

namespace Draxen::Game::AvatarCapture
{

static constexpr Color SilhouetteColor{0, 0, 0, 1};

void AvatarCaptureUnit::Init(Transform& modelTranform)
{
    _model = &modelTranform;
    _modelView = WireModelSlot(modelTranform, nullptr, nullptr);
    _modelView->eventFinishTask.Add(this, &AvatarCaptureUnit::onModelLoaded);
    _modelView->eventSkeletonLoaded.Add(this, &AvatarCaptureUnit::OnSkeletonLoaded);
}

void AvatarCaptureUnit::Show(const Held<Entites::ViewInfoEntity>& viewInfo, bool allowClothPhysic)
{
    if (!viewInfo) return DZ::Utils::GameLog::Warn("viewInfo is null");
    if (_modelView->shaderView) _modelView->shaderView->SetSilhouetteMode(false, SilhouetteColor);
    if (const auto effects = _modelView->GetEffectGenerator()) effects->DestroyAllEffect(false);
    isModelReady = waitForOuterAction = false;
    isSkeletonReady = !CheckSkeletonDifference(*viewInfo);
    _modelView->SetUsePhysic(allowClothPhysic, allowClothPhysic);
    _modelView->ChangeModel(viewInfo.Get());
    curViewInfo = viewInfo;
}

bool AvatarCaptureUnit::CheckSkeletonDifference(const Entites::ViewInfoEntity& newViewInfo) const
{
    return !curViewInfo || curViewInfo->modelId != newViewInfo.modelId || curViewInfo->modelSubId != newViewInfo.modelSubId;
}

void AvatarCaptureUnit::onModelLoaded()
{
    _modelView->SetEyeballLayer(LayerDefine::LAYER_EYEBALL);
    _modelView->shaderView->SetSilhouetteMode(useSilhouette, SilhouetteColor);
    isModelReady = true;
}

void AvatarCaptureUnit::OnSkeletonLoaded()
{
    _modelView->DelayUpdateDynamicBoneState(0);
    _modelView->SetAllDynamicBoneGlobalWindEnable(false);
    AnimateEveryFrame(*_modelView);
    isSkeletonReady = true;
    waitAnimFrameCount = 0;

    const std::optional<OuterAction> action = std::exchange(deferredAction, std::nullopt);
    if (action && _modelView->animatorView()) PlayOuterAction(action->path, action->name, action->quitLoop, action->forceLoop);
}

bool AvatarCaptureUnit::isReady() const
{
    if (!isModelReady || !isSkeletonReady || waitAnimFrameCount < WAIT_ANIM_FRAME) return false;
    if (!_modelView || !_modelView->facialView || !_modelView->facialView->isFaceAsyncReady) return false;
    return !waitForOuterAction || (_modelView->animatorView() && _modelView->animatorView()->InOuterAction());
}

void AvatarCaptureUnit::PlayOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop)
{
    if (!_modelView) return;
    if (const auto animator = _modelView->animatorView()) {
        animator->PlayOuterAction(path, actionName, quitLoop, forceLoop, 0, false);
        waitForOuterAction = true;
    } else {
        deferredAction = {std::string(path), std::string(actionName), quitLoop, forceLoop};
    }
}

void AvatarCaptureUnit::RefreshRenderUnits()
{
    units.clear();
    for (const Ref<Renderer>& renderer : ComponentsBelow<Renderer>(_model->gameObject(), Search::Active)) {
        if (!renderer->enabled()) continue;
        for (int submesh = 0; const Ref<Material>& material : renderer->sharedMaterials()) {
            if (material) units.push_back({renderer, material, submesh});
            ++submesh;
        }
    }
    std::ranges::stable_sort(units, {}, [](const RenderUnit& unit) { return unit.material->renderQueue(); });
}

void AvatarCaptureUnit::Destroy()
{
    EmptyModelSlot(_modelView.Get());
}

}
