/*
 * Loads one character into a model slot and tells when he can be photographed. Show starts the
 * change of model, and two callbacks from the model view complete the set-up, one of them when the
 * skeleton has loaded. The readiness test joins what they leave behind with a count of frames,
 * which the unit's owner has to advance. An action requested before there is an animator is stored
 * and played after the skeleton has loaded.
 */
#include "ui/avatar/capture/avatar_capture_unit.h"

#include "app/const/layer_define.h"
#include "character/animation/view/animator_view.h"
#include "character/face/facial_view.h"
#include "character/model/model_nodes.h"
#include "character/model/model_view.h"
#include "character/model/tasks/task_queued_scheduler.h"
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
    model_ = &modelTranform;
    modelView_ = WireModelSlot(modelTranform, nullptr, nullptr);
    // The callbacks keep this unit's address, so it must not move. The owners hold it through a
    // handle, which lets their vectors grow.
    modelView_->eventFinishTask.Add(this, &AvatarCaptureUnit::onModelLoaded);
    modelView_->eventSkeletonLoaded.Add(this, &AvatarCaptureUnit::OnSkeletonLoaded);
}

void AvatarCaptureUnit::Show(const Held<Entites::ViewInfoEntity>& viewInfo, bool allowClothPhysic)
{
    if (!viewInfo) return DZ::Utils::GameLog::Warn("viewInfo is null");
    if (modelView_->shaderView) modelView_->shaderView->SetSilhouetteMode(false, SilhouetteColor);
    if (const auto effects = modelView_->GetEffectGenerator()) effects->DestroyAllEffect(false);
    // Clearing the flag matters as much as stopping the action, since the new character would
    // otherwise be held back by an action that was meant for the former one.
    if (std::exchange(waitForOuterAction, false) && modelView_->animatorView()) modelView_->animatorView()->StopOuterAction();
    // In an empty slot the stored action was requested ahead for the character who comes now, so
    // it is kept.
    if (isThere()) deferredAction.reset();  // it was for the character who is on the way
    // With the same modelId and modelSubId the skeleton counts as ready at once; otherwise
    // OnSkeletonLoaded has to set the flag. The comparison needs the former record, which is
    // replaced only at the end.
    isSkeletonReady = !CheckSkeletonDifference(*viewInfo);
    modelView_->SetUsePhysic(allowClothPhysic, allowClothPhysic);
    modelView_->ChangeModel(viewInfo.Get());
    curViewInfo = viewInfo;
}

bool AvatarCaptureUnit::CheckSkeletonDifference(const Entites::ViewInfoEntity& newViewInfo) const
{
    return !curViewInfo || curViewInfo->modelId != newViewInfo.modelId || curViewInfo->modelSubId != newViewInfo.modelSubId;
}

void AvatarCaptureUnit::onModelLoaded()
{
    modelView_->SetEyeballLayer(LayerDefine::LAYER_EYEBALL);
    modelView_->shaderView->SetSilhouetteMode(false, SilhouetteColor);  // which leaves out what has come since
    modelView_->shaderView->SetSilhouetteMode(useSilhouette, SilhouetteColor);
}

void AvatarCaptureUnit::OnSkeletonLoaded()
{
    modelView_->DelayUpdateDynamicBoneState(0);
    modelView_->SetAllDynamicBoneGlobalWindEnable(false);
    AnimateEveryFrame(*modelView_);
    isSkeletonReady = true;
    waitAnimFrameCount = 0;

    const std::optional<OuterAction> action = std::exchange(deferredAction, std::nullopt);
    if (action && modelView_->animatorView()) PlayOuterAction(action->path, action->name, action->quitLoop, action->forceLoop);
}

bool AvatarCaptureUnit::isThere() const
{
    // A character counts from the moment his loading tasks are queued, before he has an animator.
    return modelView_ && (modelView_->animatorView() || !modelView_->queue->IsIdle());
}

bool AvatarCaptureUnit::isReady() const
{
    if (!modelView_ || !modelView_->queue->IsIdle() || !isSkeletonReady || waitAnimFrameCount < WAIT_ANIM_FRAME) return false;
    if (!modelView_->facialView || !modelView_->facialView->isFaceAsyncReady) return false;
    // A requested action must have begun, or the picture would show the pose before it.
    return !waitForOuterAction || (modelView_->animatorView() && modelView_->animatorView()->InOuterAction());
}

void AvatarCaptureUnit::PlayOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop)
{
    if (!modelView_) return;
    if (const auto animator = modelView_->animatorView()) {
        animator->PlayOuterAction(path, actionName, quitLoop, forceLoop, 0, false);
        waitForOuterAction = true;
    } else {
        deferredAction = {std::string(path), std::string(actionName), quitLoop, forceLoop};
    }
}

void AvatarCaptureUnit::RefreshRenderUnits()
{
    units.clear();
    for (const Ref<Renderer>& renderer : ComponentsBelow<Renderer>(model_->gameObject(), Search::Active)) {
        for (int slot = 0; renderer->isPicture() && slot < renderer->materialCount(); ++slot) {
            // Empty material slots are skipped but still counted: with materials in slots 0 and 2
            // only, the submesh IDs are 0 and 2.
            if (const Ref<Material>& material = renderer->sharedMaterials()[static_cast<size_t>(slot)])
                units.push_back({renderer, material, slot});
        }
    }
    // Being stable, the sort keeps parts with equal queues in the order they were found: queues
    // 2000, 3000, 2000 become first, third, second.
    std::ranges::stable_sort(units, {}, [](const RenderUnit& unit) { return unit.material->renderQueue(); });
}

void AvatarCaptureUnit::Destroy()
{
    if (modelView_) modelView_->DestroyAllModel(true);
}

}
