/*
 * Lets a character dance by a timeline that this class creates and advances by hand, either for an
 * entity in the world or for an avatar in the interface. Both Create functions take the model
 * first and then add the director and, where needed, an origin object. A failed one returns a
 * controller already marked as destroyed. A bindEntityId of 0 stands for the avatar, and
 * OnSkeletonLoaded and Destroy use it to choose what to register or undo.
 */
#include "activities/dance/dance_controller.h"

#include "activities/dance/dance_ribbon_offset_controller.h"
#include "app/app_facade.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "effects/manager/effect_generator.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animator.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/object/describe.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "script/lua_table.h"
#include "ui/avatar/ui_avatar.h"

namespace Draxen::Dancer
{

DanceController::DanceController() = default;
DanceController::~DanceController() = default;

Held<DanceController> DanceController::Create(uint32_t entId)
{
    const auto dance = Make<DanceController>();
    dance->bindEntityId = entId;
    const Ref<Entites::Entity> entity = AppFacade::entityManager->GetEntity(entId);
    // TakeModel comes last because it alone changes anything. If an earlier test fails, no handler
    // has been added, and Destroy, which returns at once for such a controller, has nothing to
    // undo.
    dance->isDestroyed = !entity || !entity->gameObject || !dance->TakeModel(entity->modelView);
    if (dance->isDestroyed) return dance;

    dance->CreateDirector(*entity->gameObject);
    dance->director->endMode = EndMode::Loop;
    dance->CopyCollider(*entity);
    dance->targetGenerator = entity->GetEffectGenerator();
    // The controller itself is the key of the override, and Destroy ends it by passing null with
    // the same key.
    if (dance->targetGenerator) dance->targetGenerator->SetOverridePosSync(dance, dance->targetTransform.Get());
    return dance;
}

Held<DanceController> DanceController::Create(GUIs::UIAvatar* avatar, bool cameraFollow)
{
    const auto dance = Make<DanceController>();
    dance->isDestroyed = !avatar || !dance->TakeModel(avatar->modelView());
    if (dance->isDestroyed) return dance;

    dance->CreateDirector(avatar->model()->gameObject());
    if (cameraFollow) {
        dance->followingCamera = avatar->avatarCamera();
        // The offset runs from the dancer to the camera, so adding it to the dancer's position
        // gives the camera's place again.
        dance->cameraOffset = dance->followingCamera->transform().position() - dance->targetTransform->position();
    }
    dance->CreateOrigin(avatar->modelRoot().Get());
    // TakeModel called OnSkeletonLoaded before the origin existed, so the first registration
    // happens here. Later skeletons are registered there.
    dance->modelView->skeletonView->RegisterSkeleton(dance->dancerOrigin.Get());
    return dance;
}

bool DanceController::TakeModel(Ref<Game::ModelView> model)
{
    // A model that lacks either animator is refused before any member is set or any event
    // subscribed.
    if (!model || !model->animator() || !model->animatorView()) return false;
    modelView = model;
    targetAnimator = model->animator();
    targetTransform = &targetAnimator->transform();
    ribbonOffsetController = Make<DanceRibbonOffsetController>();
    // The ribbon controller's Destroy runs whenever the skeleton is unloaded and once more from
    // this class, so it must bear repeated calls. The next skeleton initialises the same object
    // again.
    model->physiqueModel->eventSkeletonUnload.Add(ribbonOffsetController.Get(), &DanceRibbonOffsetController::Destroy);
    model->eventSkeletonLoaded.Add(this, &DanceController::OnSkeletonLoaded);
    // The skeleton is already there, so its event won't come for it and the handler is called by
    // hand.
    OnSkeletonLoaded();
    return true;
}

void DanceController::CreateDirector(GameObject& owner)
{
    director = owner.AddComponent<TimelineDirector>();
    // The director and this class share the timeline. The class keeps its own reference because
    // Destroy deletes the timeline separately, after the director and the tracks.
    director->asset = timeline = New<TimelineAsset>();
    director->timeMode = DirectorTime::Manual;  // the music's
    CreateTracks();
}

void DanceController::CreateOrigin(Transform* modelRoot)
{
    dancerOrigin = &GameObject::Create("DancerOrigin")->transform();
    dancerOrigin->SetParent(modelRoot, false);
}

/// The entity's own collider stays at its root, so the dancer gets a second one.
void DanceController::CopyCollider(Entites::Entity& entity)
{
    const auto own = entity.positionAgent ? entity.positionAgent->gameObject().GetComponent<CapsuleCollider>() : nullptr;
    // Without a capsule there is no origin either, so for entities dancerOrigin may stay null and
    // has to be tested.
    if (!own) return;
    CreateOrigin(entity.modelRoot.Get());
    GameObject& origin = dancerOrigin->gameObject();
    // On the entity's own layer, the copy is filtered by layer just as the entity is.
    origin.layer = entity.gameObject->layer;
    const auto copy = origin.AddComponent<CapsuleCollider>();
    copy->SetCenter(own->center());
    copy->SetHeight(own->height());
    copy->SetDirection(own->direction());
    copy->SetRadius(own->radius());
    // The registration names the entity's id and this object, and Destroy needs the same pair to
    // take it back.
    AppFacade::entityManager->RegisterAdditionalCollider(bindEntityId, &origin);
}

void DanceController::OnSkeletonLoaded()
{
    if (modelView->dynamicBoneView) modelView->dynamicBoneView->SetEnableLinkCollision(true);
    if (const Ref<Animator> body = modelView->animator()) {  // the ribbons are measured as he stands without a dance
        const AnimatorCulling culling = std::exchange(body->culling, AnimatorCulling::AlwaysAnimate);  // he may be out of sight
        modelView->ManualUpdateAnimator();
        body->culling = culling;
    }
    // This has to follow the update above, which puts the bones in the pose to be measured. The
    // old culling is already back by then.
    ribbonOffsetController->InitDanceRibbonOffset(modelView->physiqueId, *modelView->skeletonView);
    // An avatar's origin is registered again for each new skeleton. An entity's origin is known to
    // the entity manager instead, which a new skeleton doesn't affect.
    if (bindEntityId == 0) modelView->skeletonView->RegisterSkeleton(dancerOrigin.Get());
}

void DanceController::RegistEventTrackProxy(LuaTable* proxy)
{
    eventTrackProxy = proxy;
}

/// Only the first call counts: by a second one, another controller may have the model.
void DanceController::Destroy()
{
    if (std::exchange(isDestroyed, true)) return;
    // Only a dance that is playing or paused has to be left, and this must happen while the
    // director still exists.
    if (director && (playingLastFrame || isPaused)) LeaveDance();
    SetRibbonsActive(false);
    // The handler goes before the ribbon controller does, because OnSkeletonLoaded uses that
    // without a test and would fail on a skeleton loaded later.
    if (modelView) modelView->eventSkeletonLoaded.Remove(this);
    // No null test is needed: a controller that gets past the first line went through TakeModel,
    // which made this object.
    std::exchange(ribbonOffsetController, nullptr)->Destroy();

    // The director stops and goes before the tracks and the timeline that it plays.
    if (director) director->Stop();
    playingLastFrame = false;
    DestroyOwned(director);
    DeleteTracks();
    DestroyOwned(timeline);
    place.GiveBack();

    if (dancerOrigin) {
        if (bindEntityId == 0 && modelView)
            modelView->skeletonView->UnregisterSkeleton(dancerOrigin.Get());
        else if (bindEntityId != 0 && AppFacade::entityManager)
            AppFacade::entityManager->UnregisterAdditionalCollider(bindEntityId, &dancerOrigin->gameObject());
        // Both ways of unregistering need the object, so it is given up only after them. The
        // exchange clears the member in the same step.
        DestroyLater(&std::exchange(dancerOrigin, nullptr)->gameObject());
    }
    if (targetGenerator) targetGenerator->SetOverridePosSync(this, nullptr);
    EndLoadTrack();

    eventTrackProxy = nullptr;
    // Letting go of the callbacks frees what they hold and keeps them from being called on a
    // destroyed controller.
    actionPlay = actionPause = actionStop = nullptr;
    actionUpdate = nullptr;
}

void DanceController::Describe(TypeBuilder<DanceController>& t)
{
    using D = DanceController;
    t.Name("Draxen.Dancer.DanceController").Base<Shared>();
    // Both Create functions appear to scripts as New, and the casts pick the overload. Neither
    // returns null on failure, so a script has to look at isDestroyed.
    t.Method("New", static_cast<Held<D> (*)(uint32_t)>(&Create));
    t.Method("New", static_cast<Held<D> (*)(GUIs::UIAvatar*, bool)>(&Create));
    t.Method("AddClip", &D::AddClip);
    t.Method("ClearTrack", &D::ClearTrack);
    t.Method("StartLoadTrack", &D::StartLoadTrack);
    t.Method("Play", &D::Play);
    t.Method("Pause", &D::Pause);
    t.Method("Stop", &D::Stop);
    t.Method("Seek", &D::Seek);
    t.Method("EvaluateOffset", &D::EvaluateOffset);
    t.Method("RegistEventTrackProxy", &D::RegistEventTrackProxy);
    t.Method("Destroy", &D::Destroy);

    // A null setter makes the property read-only.
    t.Property("isPlaying", &D::isPlaying, nullptr);
    t.Property("duration", &D::duration, nullptr);
    t.Property("modelTransform", &D::modelTransform, nullptr);
    t.Field<Access::Read>("isPaused", &D::isPaused);
    t.Field<Access::Read>("isDestroyed", &D::isDestroyed);
    t.Field<Access::Read>("playedTime", &D::playedTime);
    t.Field<Access::Read>("modelView", &D::modelView);
    t.Field<Access::Read>("eventTrackProxy", &D::eventTrackProxy);
    t.Field("physique", &D::physique);
    t.Field("offsetList", &D::offsetList);
    // Scripts may set the callbacks but not read them back.
    t.Field<Access::Write>("stopCallback", &D::stopCallback);
    t.Field<Access::Write>("actionPlay", &D::actionPlay);
    t.Field<Access::Write>("actionPause", &D::actionPause);
    t.Field<Access::Write>("actionStop", &D::actionStop);
    t.Field<Access::Write>("actionUpdate", &D::actionUpdate);
}

// This object is constructed during static initialisation, whose order between source files isn't
// fixed, so registering must not rely on another file's statics.
static const Registered<DanceController> registered;

}
