/*
 * Ties the entity to others: a partner in a paired action, an add-on object, and a biter who
 * carries a copy of its body. During a paired action this entity leads, and
 * UpdateInteractiveAction places the partner on it until StopDoubleInteractiveAction lets go. A
 * bite loads the copy asynchronously and hides the original meanwhile shown by it, which
 * StopBitten reverses. OnDestroyEntity ends both, because their traces lie on other objects.
 */
#include "entities/combat/combat_entity.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "core/engine/transform_ex.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Entites
{

using Game::AnimatorView;

constexpr int BITE_LAYER_CONTROL = 2;  // under this id the camera hides the main player's layer

// ---- Paired actions

void CombatEntity::StartDoubleInteractiveAction(CombatEntity* ent, bool needMoveAnim)
{
    if (!ent || !ent->positionAgent || ent->id == id) return;
    // A former partner has to be released first, or he would stay barred from position updates.
    if (interactiveActionEnt && interactiveActionEnt.Get() != ent) StopDoubleInteractiveAction();
    interactiveActionEnt = ent;
    interactiveActionMoveAnim = needMoveAnim;
    // The flag makes NeedKeepAnimSpeed true on both sides, so their ground clips play at speed 1
    // and stay in step.
    if (needMoveAnim) inInteractiveAction = ent->inInteractiveAction = true;
    ent->ForbidPosSync(true);
}

void CombatEntity::StopDoubleInteractiveAction()
{
    inInteractiveAction = false;
    // The tie is cut before the partner is called, so nothing he triggers finds it still in place.
    // One destroyed in the meantime is left out by Live.
    if (const auto partner = Live(std::exchange(interactiveActionEnt, nullptr))) {
        partner->ForbidPosSync(false);
        partner->inInteractiveAction = false;
        if (interactiveActionMoveAnim) partner->ResumeOwnMoveAnim();
    }
}

void CombatEntity::UpdateInteractiveAction()
{
    const Ref<CombatEntity> partner = Live(interactiveActionEnt);
    if (!positionAgent || !partner || !partner->positionAgent) return;
    partner->SetAgentPositionAndRotation(positionAgent->position(), positionAgent->rotation());
    const auto view = animatorView();
    // If this entity stands still, the partner must too. In flight that is judged by
    // isFlyMoveAnimOn, otherwise by the view's isRunning.
    if (interactiveActionMoveAnim && view && !(isFly() ? isFlyMoveAnimOn : view->isRunning)) partner->StopMoveAnim();
}

void CombatEntity::ProcessInteractiveEntMove()
{
    if (interactiveActionMoveAnim && Live(interactiveActionEnt)) StartMoveAnimOf(*interactiveActionEnt);
}

void CombatEntity::StopFlyMoveWithAll()
{
    StopFlyMove();
    if (Live(interactiveActionEnt)) interactiveActionEnt->StopMoveAnim();
}

void CombatEntity::ResetToAnimPos()
{
    const auto view = animatorView();
    if (!view) return;
    Vector4 body = view->GetAnimPosAndRot();
    // The height stays that of the agent; only the horizontal place and the rotation come from the
    // animation.
    body.y = positionAgent->position().y;
    SetAgentPositionAndRotation(body);
}

// ---- The interactive add-on

void CombatEntity::SkipInteractiveAddonStart()
{
    // The add-on may not have been created yet. The wish is then kept in addonSkip, and
    // OnInitAddon carries it out.
    if (addonController)
        addonController->SetTrigger(AnimatorView::ANIM_MOVE_HASH);
    else
        addonSkip = true;
}

void CombatEntity::OnInitAddon()
{
    // The wish is cleared even without a controller, so it can't skip the start of a later add-on.
    if (std::exchange(addonSkip, false) && addonController) addonController->SetTrigger(AnimatorView::ANIM_MOVE_HASH);
}

void CombatEntity::PlayInteractiveAddonEnding()
{
    if (addonController) addonController->SetTrigger(AnimatorView::CLOSE_HASH);
}

void CombatEntity::SetInteractiveAddonInt(std::string_view paramName, int value)
{
    if (addonController) addonController->SetInteger(paramName, value);
}

void CombatEntity::PlayInteractiveAddonOuterClip(std::string_view path, std::string_view clipName, bool quitLoop, bool forceLoop)
{
    if (addonController) addonController->PlayOuterClip(path, clipName, quitLoop, forceLoop, 0.2f);
}

// ---- Bites

void CombatEntity::StartBitten(CombatEntity* other, std::string_view boneName)
{
    if (!other || isTornDown()) return;
    const Ref<Transform> jaw = other->GetBone(boneName);
    const Ref<Transform> root = TransformEx::FindRecursive(transform.Get(), "ModelRoot");
    if (!jaw || !root) return;
    // A copy still being loaded for an earlier bite is called off, so that two can't arrive.
    AppFacade::resManager->StopResInstantiateAsync(nullptr, biteTaskId, Id());
    if (biteTaskId != 0 && !isMainPlayer()) StopBitten();  // a copy of the hidden body would be hidden too

    // The load ends later, when either entity may be gone, so both are held as references that can
    // be tested. The bone's name is copied because the text behind a string_view may not live that
    // long.
    const auto onCopied = [self = Ref<CombatEntity>(this), biter = Ref(other),
                           bone = std::string(boneName)](Ref<GameObject> copy) {
        const Ref<Transform> jaw = Live(biter) ? biter->GetBone(bone) : nullptr;
        if (!self || !copy || !jaw) return DestroyLater(copy.Get());  // the biter has gone or lost his body meanwhile
        copy->transform().SetParent(jaw.Get(), false);                // not before: that body may be another's by now
        self->OnInstantiateBiteBody(copy, bone);
    };
    biteTaskId = AppFacade::resManager->ResInstantiateAsync(nullptr, &root->gameObject(), nullptr, false, onCopied, Id());
}

void CombatEntity::OnInstantiateBiteBody(Ref<GameObject> copy, std::string_view boneName)
{
    DestroyLater(std::exchange(bodyCopy, copy).Get());  // that of an earlier bite would stay in its jaw for good
    Transform& body = copy->transform();
    const Ref<Transform> ownBone = GetBone(boneName);
    // Shifts the copy by the distance from the bone to the agent. With the agent at height 0 and
    // the bone at 1.5, the y offset is -1.5. Without such a bone the copy sits at the jaw's
    // origin.
    body.SetLocalPosition(ownBone ? positionAgent->position() - ownBone->position() : Vector3::Zero);
    body.SetLocalRotation(Quaternion{});
    // On this layer the copy stays visible while the main player's layer is hidden from the
    // camera.
    TransformEx::ChangeLayersRecursively(body, LayerDefine::LAYER_NPC);
    if (!isMainPlayer()) {
        SetModelVisible(false);
        return;
    }
    // A child of the copy, so it follows the jaw and is destroyed along with the copy.
    Transform& cameraTarget = GameObject::Create("BiteTarget")->transform();
    cameraTarget.SetParent(&body, false);
    AppFacade::cameraManager->HideLayer(LayerDefine::LAYER_MAIN_PLAYER, BITE_LAYER_CONTROL);
    AppFacade::cameraManager->StartBite(&cameraTarget);
}

void CombatEntity::OnDestroyEntity()
{
    // The body copy hangs on the biter and would outlive its entity.
    if (bodyCopy || biteTaskId != 0) StopBitten();
    StopDoubleInteractiveAction();  // the partner would stay frozen
    if (AppFacade::audioManager) {  // looped sounds would play on
        StopFlySound();
        StopRideSound();
    }
    // Comes last, as the steps above still work with the entity's own model and partner.
    MovableEntity::OnDestroyEntity();
}

Vector3 CombatEntity::StopBitten()
{
    // A copy that arrived later would hide the entity for good.
    AppFacade::resManager->StopResInstantiateAsync(nullptr, std::exchange(biteTaskId, 0), Id());

    Vector3 position;
    if (const Ref<GameObject> copy = std::exchange(bodyCopy, nullptr)) {
        // Read before the copy is destroyed, so the caller learns where the body was last carried.
        position = copy->transform().position();
        DestroyLater(copy.Get());
    }
    if (isMainPlayer()) {
        // Needs the same id as the HideLayer call in OnInstantiateBiteBody, since the layer was
        // hidden under it. Other entities had their model hidden instead.
        AppFacade::cameraManager->ShowLayer(LayerDefine::LAYER_MAIN_PLAYER, BITE_LAYER_CONTROL);
        AppFacade::cameraManager->StopBite();
    } else {
        SetModelVisible(true);
    }
    return position;
}

}
