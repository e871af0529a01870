/*
 * Shows, swaps and unloads the entity's model and adds or removes materials on it. Each call copes
 * with a missing model, which is the normal state between UnloadModel and the next load. Materials
 * with an animation go through the model's effect view, extra materials through the shader view.
 */
#include "entities/combat/combat_entity.h"

#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_view.h"
#include "entities/records/view_info_entity.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void CombatEntity::SetModelVisible(bool visible)
{
    MovableEntity::SetModelVisible(visible);
    // The base has shown the model by now, so the speed is restored on a visible body. Hiding
    // leaves it alone.
    if (const auto view = animatorView(); view && visible) view->RestoreAnimSpeed();
}

void CombatEntity::SetGPUSkinning(bool enabled) {}  // every model is skinned on the processor

void CombatEntity::ChangeAnimator(ViewInfoEntity* info)
{
    if (modelView) modelView->ChangeAnimator(info, this);
}

bool CombatEntity::ResetReplaceClipInfo(bool loadAll, bool noResetBake)
{
    const auto view = animatorView();
    return view && view->ResetReplaceClipInfo(&viewInfo->animClipInfo, loadAll, noResetBake);
}

void CombatEntity::UnloadModel()
{
    // The effects go first, while the model they belong to still exists. The object itself is
    // destroyed later, but the references are dropped at once.
    DestroyEffectGenerator(true);
    if (!modelView) return;
    modelView->DestroyAllModel(true);
    DestroyLater(&modelView->gameObject());
    modelView = nullptr;
    modelRoot = nullptr;  // a load in this frame must not build on the dying one
}

// ---- Materials

void CombatEntity::AddMatAndAnim(int matId, std::string_view bone, std::string_view mat, std::string_view anim, int submeshId)
{
    if (!modelView) return;
    // The effect view is made on first use. RemoveMatAndAnim doesn't create one, since without it
    // there is nothing to remove.
    modelView->CheckCreateEffectView();
    modelView->effectView->AddMatAndAnim(matId, bone, shaderView().Get(), mat, anim, submeshId);
}

void CombatEntity::RemoveMatAndAnim(int matId, std::string_view bone, std::string_view mat, int submeshId)
{
    if (modelView && modelView->effectView)
        modelView->effectView->RemoveMatAndAnim(matId, bone, shaderView().Get(), mat, submeshId);
}

void CombatEntity::AddExtraMat(std::string_view target, std::string_view mat, int submeshId, float fadeIn)
{
    const Ref<Renderer> renderer = FindBoneRenderer(target);
    // An unknown target yields no renderer, and the call is then ignored.
    if (renderer && shaderView()) shaderView()->AddMaterialToRenderer(renderer.Get(), mat, submeshId, fadeIn);
}

void CombatEntity::RemoveExtraMat(std::string_view target, std::string_view mat, int submeshId, float fadeOut)
{
    const Ref<Renderer> renderer = FindBoneRenderer(target);
    if (renderer && shaderView()) shaderView()->RemoveMaterialFromRenderer(renderer.Get(), mat, submeshId, fadeOut);
}

}
