/*
 * Owns the parts of a character's model and the views that work on them, and passes visibility and
 * teardown on to them. `CreateDependencyView` makes the shared queue, shader and skeleton views
 * that the pieces use, and `Initialize` connects the body loader. `DestroyAllModel` strips the
 * model but keeps the queue and the shared views, so it can be dressed again; `OnDestroy` ends
 * those too. Visibility changes run through `RefreshModelVisible`, which asks `IsVisible` and
 * tells the loaders.
 */
#include "character/model/model_view.h"

#include "app/app_facade.h"
#include "character/animation/doll_follower_view.h"
#include "character/animation/ik/grounder_view.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/physics/dynamic_physic_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/appearance/character_util.h"
#include "character/face/facial_view.h"
#include "character/model/attachments/addon_model_loader.h"
#include "character/model/attachments/decoration_model_loader.h"
#include "character/model/attachments/fox_part_model_loader.h"
#include "character/model/attachments/instrument_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/attachments/vehicle_model_loader.h"
#include "character/model/attachments/weapon_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_view.h"
#include "character/model/skeleton_view.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "character/physique/body_modify_view.h"
#include "character/physique/character_component_manager.h"
#include "character/pose/custom_pose_view.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "effects/manager/effect_view.h"
#include "entities/managers/entity_component_manager.h"
#include "entities/managers/entity_lod_manager.h"
#include "entities/managers/entity_utility.h"
#include "entities/managers/instance_sort_manager.h"
#include "host/scene/game_object.h"
#include "render/shadows/shadow_manager.h"
#include "ui/framework/ui_avatar_manager.h"

namespace Draxen::Game
{

// The body loader exists from the start, which is why the code below uses it without a null check,
// unlike the other loaders.
ModelView::ModelView() : physiqueModel(Make<PhysiqueModelLoader>()) {}

// Call this before `Initialize`, which registers the view with the avatar manager only if
// `showInUI` is already set.
void ModelView::SetShowInUI(bool show, IRideChange* rideChangeHandler)
{
    showInUI = show;
    RideChangeHandler = rideChangeHandler;
}

// Must come before anything is worn: `ModelPiece` uses the queue, the shader view and the skeleton
// view without checking them.
void ModelView::CreateDependencyView(Transform* root, uint32_t ownerId, bool lowShadow)
{
    entityId = ownerId;
    useLowShadow = lowShadow;
    queue = Make<TaskQueuedScheduler>();
    AppFacade::entityComponentManager->RegisterScheduler(queue.Get());
    shaderView = Make<ShaderView>();
    skeletonView = Make<SkeletonView>(root);
    lodView = Make<LODView>();
}

void ModelView::Initialize(Transform* root)
{
    modelRoot = root;
    physiqueModel->Initialize(this);
    // Removing first keeps a single handler when `Initialize` runs again; with two, the skeleton's
    // arrival would be handled twice.
    physiqueModel->eventSkeletonLoaded.Remove(this);
    physiqueModel->eventSkeletonLoaded.Add(this, &ModelView::EventSkeletonLoaded);
    physiqueModel->animatorLoader->onAnimatorChanged = Call(this, &ModelView::OnAnimatorChanged);
    if (showInUI && AppFacade::uiAvatarManager) AppFacade::uiAvatarManager->RegistModelView(this);
}

// The order matters. World registrations and effects go first, then mounts and attachments, then
// the views of the body, and the body last. A `ModelPiece` unseats its rider through
// `physiqueModel` when it is released, so the body loader must still have him then.
void ModelView::DestroyAllModel(bool destroyAllEffects)
{
    if (customPoseView) customPoseView->OnSkeletonChange();  // while it has the posed bones
    hands = {};
    LeaveWorld();
    if (std::exchange(npcCombineView, nullptr) && !shaderView->IsSetSkinColorMarker()) SetSkinColorInner(Color::White, -1);
    CharacterUtil::RemoveAllCharacterAssetByID(instanceId());
    DestroyFacialConstraintView();
    // A full teardown destroys all effects; otherwise the generator decides which ones have to go
    // for a change of shape.
    if (const auto generator = GetEffectGenerator()) {
        if (destroyAllEffects)
            generator->DestroyAllEffect(true);
        else
            generator->RemoveEffectsWhenDeform();
    }
    if (rideFlyModel) rideFlyModel->DestroyAllModel();
    DestroyGrounderQuadView();
    isMounted = isInVehicle = false;
    DestroyAttachments();
    if (instrumentModel) instrumentModel->DestroyAllModel();
    DestroyBodyViews();
    for (AvatarPartModelLoader* part : partLoaders()) {
        if (part) part->Destroy();
    }
    physiqueModel->Destroy();
    headboneTransform = nullptr;
    changeCloth_ = nullptr;
    // The queue is stopped but kept for the next model. It is null if `CreateDependencyView`
    // hasn't run or `OnDestroy` has.
    if (queue) queue->StopAllTask();
    facialAnimationComponent = nullptr;
    DestoryDollFollowerView();
}

// Runs from `DestroyAllModel` and again from `OnDestroy`, so it has to bear a second call. The
// managers are checked because they may not exist, for example while the program shuts down.
void ModelView::LeaveWorld()
{
    const int id = instanceId();
    if (showInUI && AppFacade::uiAvatarManager) AppFacade::uiAvatarManager->UnregistModelView(this);
    DestroyDynamicBoneView();
    if (AppFacade::instanceSortManager) AppFacade::instanceSortManager->UnregistSortData(id);
    if (AppFacade::dynamicPhysicManager) AppFacade::dynamicPhysicManager->UnRegistAll(id);
    if (const auto shadows = AppFacade::shadowManager) {
        shadows->UnregisteShadowModel(id);
        shadows->EndCustomShadowOf(id);
    }
    if (const auto components = AppFacade::characterComponentManager) {
        components->UnregistSkeletonScale(id);
        components->UnregistSSSModel(id);
    }
}

// `rideFlyModel` and `instrumentModel` aren't among these; `DestroyAllModel` ends them itself,
// before and after this call.
void ModelView::DestroyAttachments()
{
    if (weaponModel) weaponModel->DestroyAllModel();
    if (vehicleModel) vehicleModel->DestroyAllModel();
    if (grounderView) grounderView->DestroyView();
    if (addonModel) addonModel->DestroyAllModel();
    if (decorationModel) decorationModel->DestroyAllModel();
    if (foxEarModel) foxEarModel->DestroyAllModel();
    if (foxTailModel) foxTailModel->DestroyAllModel();
}

void ModelView::DestroyBodyViews()
{
    // The member is cleared before the view is torn down, so code that runs during the teardown no
    // longer finds it.
    if (const auto face = std::exchange(facialView, nullptr)) {
        face->OnDestroyView();
        face->UnregisterFaceBoneChange(Call(this, &ModelView::OnFaceBoneChange));
    }
    if (const auto body = std::exchange(bodyModifyView, nullptr)) body->DestroyView();
    if (const auto lookAt = std::exchange(lookAtView, nullptr)) lookAt->OnDestroyView();
}

// Ends registrations, tasks and views, but doesn't unload the parts; that is the work of
// `DestroyAllModel`.
void ModelView::OnDestroy()
{
    LeaveWorld();
    // `GetEffectGenerator` looks up by this id, so from here on it no longer asks for the
    // generator used so far.
    effectGeneratorId = 0;
    if (AppFacade::entityLodMgr) AppFacade::entityLodMgr->UnregisterEntity(this);
    // Taken out of the member first, so nothing can push to it through this view while its tasks
    // are stopped.
    if (const auto stopped = std::exchange(queue, nullptr)) {
        if (AppFacade::entityComponentManager) AppFacade::entityComponentManager->UnregisterScheduler(stopped.Get());
        stopped->StopAllTask();
    }
    if (shaderView) shaderView->OnDestroy();
    if (const auto view = animatorView()) view->OnDestroy();
    // Drops the handlers, so these events no longer reach their listeners once the view is gone.
    for (Event<>* event : {&eventSkeletonLoaded, &eventFinishTask, &eventBodyLoaded, &eventFaceLoaded, &eventHairLoaded,
                           &eventEyeballLoaded, &eventAddonLoaded})
        event->Clear();
    DZBehaviour::OnDestroy();
}

// ---- What it has

int ModelView::modelRootLayer() const
{
    // Needs `modelRoot`, which `Initialize` sets; before that there is nothing to read the layer
    // from.
    return modelRoot->gameObject().layer;
}

Ref<Animator> ModelView::animator() const
{
    return physiqueModel->animator();
}

Ref<AnimatorView> ModelView::animatorView() const
{
    return physiqueModel->animatorView();
}

Ref<AnimatorEventView> ModelView::animatorEventView() const
{
    return physiqueModel->animatorEventView();
}

const std::vector<Ref<Renderer>>& ModelView::physiqueRenderers() const
{
    return physiqueModel->renderers();
}

// Looked up by id at each call instead of being kept. The result may be null, and callers have to
// test it.
Held<EffectGenerator> ModelView::GetEffectGenerator() const
{
    return AppFacade::effectManager ? AppFacade::effectManager->GetGenerator(effectGeneratorId) : nullptr;
}

Ref<Entites::MovableEntity> ModelView::entity() const
{
    return Utility::EntityUtility::GetWearer(*this);
}

// Entries may be null, as a model needn't have all parts. The pointers are borrowed and last no
// longer than the members that hold them.
std::array<AvatarPartModelLoader*, 5> ModelView::partLoaders() const
{
    return {bodyPartModel.Get(), facePartModel.Get(), hairPartModel.Get(), eyeballPartModel.Get(), beardPartModel.Get()};
}

void ModelView::CheckCreateEffectView()
{
    // Made on first use and bound to the present `skeletonView`, so `CreateDependencyView` has to
    // come first.
    if (!effectView) effectView = Make<EffectView>(skeletonView.Get());
}

Ref<DollFollowerView> ModelView::CreateDollFollowerModelView(uint32_t ownerId)
{
    dollFollowerView = Make<DollFollowerView>();
    dollFollowerView->ownerId = ownerId;
    // The argument names the owner, while this view's own entity is the follower; `entityId` must
    // be set by then.
    dollFollowerView->dollFollowerId = entityId;
    return dollFollowerView;
}

void ModelView::DestoryDollFollowerView()
{
    if (const auto view = std::exchange(dollFollowerView, nullptr)) view->Destory();
}

Ref<CustomPoseView> ModelView::GetCustomPoseView()
{
    // Made on first use and kept when the model is destroyed. `DestroyAllModel` just tells it that
    // the skeleton changes.
    if (!customPoseView) customPoseView = Make<CustomPoseView>(this);
    return customPoseView;
}

// ---- Visibility

void ModelView::SetModelVisible(bool visible)
{
    isCustomVisible = visible;
    // Hiding the model this way hides its effects too, whereas `SetShowOnlyRideFly` leaves running
    // effects alone.
    RefreshModelVisible(true);
}

void ModelView::SetShowOnlyRideFly(bool only)
{
    showOnlyRideFly = only;
    RefreshModelVisible(false);
}

// Tells the body and its parts first, then everything carried or ridden. Listeners, the low shadow
// and the outline follow once the loaders have the new state.
void ModelView::RefreshModelVisible(bool allowHideEffects)
{
    const bool visible = IsVisible(false);
    physiqueModel->SetModelVisible(visible);
    for (AvatarPartModelLoader* part : partLoaders()) {
        if (part) part->SetModelVisible(visible);
    }
    RefreshNoneBodyModelVisible(allowHideEffects);
    eventRefreshModelVisible();
    RefreshLowShadow();
    if (shaderView) shaderView->HideOutline(!visible);
}

void ModelView::RefreshNoneBodyModelVisible(bool allowHideEffects)
{
    const bool visible = IsVisible(false);
    if (weaponModel) weaponModel->SetModelVisible(visible);
    RefreshRideFlyVisible();
    if (vehicleModel) vehicleModel->SetModelVisible(visible);
    if (addonModel) addonModel->SetModelVisible(visible);
    if (decorationModel) decorationModel->SetModelVisible(visible);
    if (instrumentModel) instrumentModel->SetModelVisible(visible);
    if (foxEarModel) foxEarModel->SetModelVisible(visible);
    if (foxTailModel) foxTailModel->SetModelVisible(visible);

    const auto generator = GetEffectGenerator();
    if (!generator) return;
    // There are three outcomes: show, hide or leave as they are. If the model is visible but
    // `isEffectVisible` is false, the effects are hidden with `allowHideEffects` and untouched
    // without it.
    if (isVisible() && isEffectVisible)
        generator->ShowAllEffects();
    else if (allowHideEffects)
        generator->HideAllEffects();
}

void ModelView::RefreshRideFlyVisible()
{
    // `IsVisible(true)` answers for the mount, apart from the body's `IsVisible(false)`, so the
    // two can differ.
    if (rideFlyModel) rideFlyModel->SetModelVisible(IsVisible(true));
    if (addonModel) addonModel->RefreshVisible();  // with what hangs on it
    if (decorationModel) decorationModel->RefreshVisible();
}

void ModelView::SetRideFlyVisible(bool visible)
{
    if (!rideFlyModel) return;
    // Set before the refresh so that the loader already has it when its visibility is worked out.
    // Without a loader the wish isn't remembered.
    rideFlyModel->vehicleVisible = visible;
    RefreshRideFlyVisible();
}

}
