/*
 * Controls how an entity is drawn: its shadows, darkening, fading, outline and materials. Most
 * calls go to the shader view and are dropped when there is none, with nothing stored to repeat
 * them later. The outline differs: its mode, colour and offset stay in the entity, and
 * UpdateOutlineParam applies them again whenever one changes or a skeleton has loaded. Shadow
 * settings are split between the model view and the shadow manager.
 */
#include "app/app_facade.h"
#include "app/const/entities.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "entities/entity.h"
#include "host/render/renderer.h"
#include "host/scene/transform.h"
#include "render/shadows/shadow_manager.h"
#include "render/utility/render_with_outline.h"

namespace Draxen::Entites
{

using Game::ShaderView;
using Utility::RenderWithOutline;

// ---- Shadows

void Entity::SetShadowCastingOn(bool on)
{
    if (modelView) modelView->SetShadowCasting(on);
}

void Entity::SetForceRealTimeShadow(bool enable)
{
    forceRealTimeShadow = enable;
    // The shadow manager knows models by instance id, and 0 is passed while there is no model.
    const int model = modelView ? modelView->instanceId() : 0;
    if (AppFacade::shadowManager) AppFacade::shadowManager->SetForceRealTimeShadow(model, enable, true);
    // Casting follows the same switch, so ending the forced shadow also turns casting off.
    SetShadowCastingOn(enable);
}

void Entity::SetEnableLowShadow(bool enable)
{
    useLowShadow = enable;
    if (modelView) modelView->SetLowShadow(enable);
}

void Entity::OpenSelfShadowCaster(bool npcLayer)
{
    const auto view = shaderView();
    // The shadow needs the manager, a renderer from the shader view and the neck bone from the
    // skeleton, so it waits for none of them and simply does not open. A shader view comes only
    // from a model view, which is why the model view needs no check of its own below.
    if (!AppFacade::shadowManager || !view || !skeletonView()) return;
    AppFacade::shadowManager->InitCharacterCustomShadow(modelView->instanceId(), view->GetRenderer(),
                                                        GetBone(Game::SkeletonView::NECK_BONE_NAME).Get(), modelView->physiqueId,
                                                        npcLayer);
}

void Entity::CloseSelfShadowCaster()
{
    // Takes no entity, so it ends the manager's character shadow whichever entity makes the call.
    if (AppFacade::shadowManager) AppFacade::shadowManager->DestroyCharacterCustomShadow();
}

// ---- The darkened world

void Entity::SetBlindnessBool()
{
    // Blindness, timeline and skill each pass a separate reason to the shader view. A call that
    // sets one has to be paired with the restore call of the same reason.
    if (const auto view = shaderView()) view->SetDarkWorldAffectEntity(ShaderView::BLINDNESS, true);
}

void Entity::RestoreBlindnessBool()
{
    if (const auto view = shaderView()) view->SetDarkWorldAffectEntity(ShaderView::BLINDNESS, false);
}

void Entity::SetDarkWorldAffectedEntity()
{
    if (const auto view = shaderView()) view->SetDarkWorldAffectEntity(ShaderView::TIMELINE, true);
}

void Entity::RestoreDarkWorldAffectedEntity()
{
    if (const auto view = shaderView()) view->SetDarkWorldAffectEntity(ShaderView::TIMELINE, false);
}

void Entity::SetDarkWorldAffectedEntityWithSkill()
{
    if (const auto view = shaderView()) view->SetDarkWorldAffectEntity(ShaderView::SKILL, true);
}

void Entity::RestoreDarkWorldAffectedEntityWithSkill()
{
    if (const auto view = shaderView()) view->SetDarkWorldAffectEntity(ShaderView::SKILL, false);
}

// ---- Ghosts and fading

void Entity::ChangerModeToGhostColors(const Color& eyeColor, const Color& eyelashColor, const Color& skinColor,
                                      const Color& bodyColor, const Color& hairColor)
{
    if (const auto view = shaderView()) view->SetGhostMode(true, eyeColor, eyelashColor, skinColor, bodyColor, hairColor);
}

void Entity::SetGhostMode(bool on, const Color& color)
{
    if (const auto view = shaderView()) view->SetGhostMode(on, color);
}

// The low shadow goes with the fade: it is switched on as soon as the fade in starts, and
// ChangerModeAlphaToZeroWithTime switches it off at the start of the fade out, not at its end.
// Without a shader view the shadow setting stays as it was too.
void Entity::ChangerModeAlphaToOneWithTime(float time)
{
    const auto view = shaderView();
    if (!view) return;
    view->PlayerTransparentFade0To1(time);
    SetEnableLowShadow(true);
}

void Entity::ChangerModeAlphaToZeroWithTime(float time)
{
    const auto view = shaderView();
    if (!view) return;
    view->PlayerTransparentFade1To0(time);
    SetEnableLowShadow(false);
}

// Changes the alpha alone and leaves the low shadow as it is, unlike the timed fades.
void Entity::SetModeAlphaImmediately(float alpha)
{
    if (const auto view = shaderView()) view->SetTransparentAlpha(alpha);
}

// ---- Outline

void Entity::EnterOutlineMode(int mode, const Color& color, float intensity, float offset)
{
    // The old outline must go before the new mode is stored, since ExitOutlineMode resets the mode
    // to off. Entering the same mode again skips this and only refreshes colour and offset.
    if (mode != outlineMode) CheckExitOutlineMode();
    outlineMode = mode;
    // The alpha channel carries the intensity and the alpha of the given colour is dropped: (1,
    // 0.5, 0, 1) with an intensity of 2 is stored as (1, 0.5, 0, 2).
    outlineColor = {color.r, color.g, color.b, intensity};
    outlineOffset = offset;
    UpdateOutlineParam();
}

void Entity::UpdateOutlineIntensity(float intensity)
{
    outlineColor.a = intensity;
    // With the outline off this draws nothing, and the next EnterOutlineMode overwrites the stored
    // intensity.
    UpdateOutlineParam();
}

void Entity::UpdateOutlineParam()
{
    // The character outline is drawn by the shader view and does not use the offset. The object
    // outline is a component on the game object, added on first use and reused after that.
    if (outlineMode == GameConst::MODEL_OUTLINE_CHARACTER) {
        if (const auto view = shaderView()) view->EnableOutline(outlineColor);
    } else if (outlineMode == GameConst::MODEL_OUTLINE_OBJECT && gameObject) {
        const auto outline = GameObjectEx::GetOrAddComponent<RenderWithOutline>(*gameObject);
        outline->SetColor(outlineColor);
        outline->SetOffset(outlineOffset);
    }
}

// Clears both kinds of outline whatever the mode is, so it also works when the stored mode and the
// scene object do not agree.
void Entity::ExitOutlineMode()
{
    // At once: an outline that is entered again in this frame needs a component that stays.
    if (const auto outline = gameObject ? gameObject->GetComponent<RenderWithOutline>() : nullptr) DestroyNow(outline.Get());
    if (const auto view = shaderView()) view->DisableOutline();
    outlineMode = GameConst::MODEL_OUTLINE_OFF;
}

void Entity::CheckExitOutlineMode()
{
    // Spares the component lookup and the call to the shader view when there is no outline to
    // leave.
    if (outlineMode != GameConst::MODEL_OUTLINE_OFF) ExitOutlineMode();
}

// ---- Materials

void Entity::SetReplacementMaterial(std::string_view materialPath)
{
    if (const auto view = shaderView()) view->SetReplacementMaterial(materialPath);
}

void Entity::DirectSetMaterial(Material* mat, bool needRecover)
{
    if (const auto view = shaderView()) view->SetRefMaterial(mat, needRecover);
}

void Entity::RecoverMaterial()
{
    if (const auto view = shaderView()) view->RecoverMaterial();
}

void Entity::DirectReplaceMaterial(std::string_view target, std::string_view materialPath, int submesh)
{
    // The target names a node of the skeleton. Nothing happens unless that node exists and carries
    // a renderer itself, as its children are not searched.
    const auto view = shaderView();
    const auto renderer = FindBoneRenderer(target);
    if (view && renderer) view->DirectReplaceMaterial(renderer.Get(), materialPath, submesh);
}

void Entity::RecoverDirectReplaceMaterial(std::string_view target, int submesh)
{
    // Finds the renderer by name again, so it takes the same target and submesh as the replacement
    // it undoes.
    const auto view = shaderView();
    const auto renderer = FindBoneRenderer(target);
    if (view && renderer) view->RecoverDirectReplaceMaterial(renderer.Get(), submesh);
}

Ref<Renderer> Entity::FindBoneRenderer(std::string_view bone) const
{
    const auto skeleton = skeletonView();
    // Uses GetNode of the skeleton, while Entity::GetBone uses its GetBone.
    const Ref<Transform> found = skeleton ? skeleton->GetNode(bone) : nullptr;
    return found ? found->gameObject().GetComponent<Renderer>() : nullptr;
}

}
