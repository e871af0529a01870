/*
 * Turns a stage node into a place for one character, and takes it down again. `WireModelSlot` gets
 * or adds the model view, gives it its effect generator, initializes it and only then sets up its
 * shaders; a ride handler selects the interface variant. `CloseModelSlot` removes the models first
 * and then the effects, which it finds by the generator id in the model view.
 */
#include "ui/avatar/model_slot.h"

#include "app/app_facade.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "entities/lod_types.h"
#include "entities/managers/entity_utility.h"
#include "host/animation/animator.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Game
{

Ref<ModelView> WireModelSlot(Transform& slot, Transform* effectParent, IRideChange* rideHandler)
{
    const Ref<ModelView> modelView = ComponentEx::GetOrAddComponent<ModelView>(slot);
    const bool inInterface = rideHandler != nullptr;
    if (inInterface) {
        modelView->forceSyncLoad = true;
        modelView->SetShowInUI(true, rideHandler);
    }
    modelView->CreateDependencyView(&slot, 0, false);
    // The absolute value comes first, so the sign of the instance id doesn't matter: 12 and -12
    // both give -12.
    const int ownerId = -std::abs(modelView->instanceId());  // apart from the ids of entities
    Utility::EntityUtility::CreateEffectGenerator(modelView.Get(), ownerId)->Setup(&slot, effectParent);
    modelView->Initialize(&slot);

    ShaderView& shaders = *modelView->shaderView;
    shaders.InitShaderView(inInterface ? modelView.Get() : nullptr);
    shaders.SetProbeActive(false, false);
    shaders.SetReciveShadowActive(false);
    shaders.ResetDarkWorldAffectEntity();

    if (inInterface) {
        // Without a quality manager the slot falls back to the `UIAvatar` level.
        const bool hdHair = AppFacade::qualityManager && AppFacade::qualityManager->GetUIAvatarHDHairEnable();
        modelView->SetupLod(hdHair ? LODType::HDLod : LODType::UIAvatar);
    }
    return modelView;
}

void CloseModelSlot(ModelView* modelView)
{
    if (!modelView) return;
    modelView->DestroyAllModel(true);
    if (AppFacade::effectManager) AppFacade::effectManager->OnOwnerDestroy(modelView->effectGeneratorId, true);
}

void AnimateEveryFrame(const ModelView& modelView)
{
    if (const auto animator = modelView.animatorView()) animator->SetAnimatorSkipFrameMode(SkipFrameMode::NotSkip);
}

}
