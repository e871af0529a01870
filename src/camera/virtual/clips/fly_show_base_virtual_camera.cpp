/*
 * Samples two clips at one shared time, the camera's on a hidden rig and the character's on an
 * inactive copy of the main player, and carries the offset between them over to the real player.
 * Configure builds the objects once and ends in OnRigBuilt, which looks for the second clip in the
 * cache and otherwise loads it. Sample waits for both clips, reports the end, mirrors the camera
 * into `sub`, writes `pose` and then calls OnSampled, where a subclass can place more objects.
 */
#include "camera/virtual/clips/fly_show_base_virtual_camera.h"

#include "app/app_facade.h"
#include "app/const/assets.h"
#include "camera/virtual/clips/animation_virtual_camera.h"
#include "character/animation/manager/playable_manager.h"
#include "character/model/model_view.h"
#include "core/engine/animation_clip_ex.h"
#include "core/engine/transform_ex.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

using Manager::LoadSessionKey;

/// Null until the main player can be shown.
static Ref<Animator> PlayerAnimator()
{
    const auto me = AppFacade::me();
    return me && me->positionAgent && me->modelView ? me->modelView->animator() : nullptr;
}

void FlyShowBaseVirtualCamera::Configure(AnimationClip* clip, int modelId, std::string_view animName)
{
    this->clip = clip;
    // The camera marks the whole rig as built. If no player could be copied below, later calls do
    // not try again until Dispose has run, and the weight stays 0.
    if (camera) return;
    camera = CreateHiddenObject(RigName())->AddComponent<Camera>();
    camera->kind = CameraKind::Preview;
    camera->SetEnabled(false);
    sub = &CreateHiddenObject("FlyShowVirtualCameraSub")->transform();
    HangUnderPlayer(*sub);
    if (const Ref<Animator> animator = PlayerAnimator()) {
        target2 = Instantiate(&animator->gameObject());
        target2->SetActive(false);
        target2->GetComponent<Animator>()->applyRootMotion = true;
    }
    clip2Path = Format(GameConst::FLY_SHOW_ANIM_PATH, modelId, animName);
    clip2Name = animName;
    // Has to come last, because TryLoadClip2 uses the path and name set above.
    OnRigBuilt();
}

void FlyShowBaseVirtualCamera::HangUnderPlayer(Transform& place)
{
    // An animator also proves that the main player and its positionAgent exist, so both can be
    // used below.
    if (!PlayerAnimator()) return;
    place.SetParent(AppFacade::me()->positionAgent.Get(), false);
    TransformEx::ResetValue(place);
}

void FlyShowBaseVirtualCamera::OnRigBuilt()
{
    clip2 = nullptr;
    TryLoadClip2();
}

void FlyShowBaseVirtualCamera::FindCachedClip2()
{
    clip2 = AppFacade::playableManager ? AppFacade::playableManager->GetClipFromCache(clip2Name) : nullptr;
}

void FlyShowBaseVirtualCamera::TryLoadClip2()
{
    // A nonzero id marks a load in flight, so repeated calls do not start a second one.
    if (clip2 || loadOuterClipAsyncTaskId) return;
    FindCachedClip2();
    if (clip2) return;
    AppFacade::resManager->LoadAssetAsync(clip2Path, clip2Name, TypeOf<AnimationClip>(), loadOuterClipAsyncTaskId,
                                          Call(this, &FlyShowBaseVirtualCamera::OnClip2Loaded), LoadSessionKey::InvalidKey);
}

void FlyShowBaseVirtualCamera::OnClip2Loaded(Ref<Object> asset)
{
    loadOuterClipAsyncTaskId = 0;
    loadedClip2 = asset;
    clip2 = asset.As<AnimationClip>();
}

void FlyShowBaseVirtualCamera::Tick()
{
    Sample(Time::deltaTime);
}

void FlyShowBaseVirtualCamera::Sample(float step)
{
    const auto me = AppFacade::me();
    if (!camera || !sub || !me) return;
    if (!FindClips() || !target2) {
        pose.weight = 0;
        return;
    }
    // The clock moves only once everything is there, so a clip that loads late is still shown from
    // its start.
    time += step;
    AnimationClipEx::SampleAnimationEx(clip.Get(), &camera->gameObject(), time);
    AnimationClipEx::SampleAnimationEx(clip2.Get(), target2.Get(), time);
    // Sampling goes on past the end until the camera is disposed, which may happen inside this
    // call.
    if (time > clip->length()) TellEnd();
    if (!camera || !sub || !me || !me->positionAgent) return;  // the scripts have ended the show

    Mirror(camera->transform(), *sub, *me->positionAgent);
    pose = {sub->position(), sub->rotation(), camera->fieldOfView, CameraState::All, 1};
    OnSampled(*me->positionAgent);
}

void FlyShowBaseVirtualCamera::TellEnd()
{
    const auto me = AppFacade::me();
    // The flag is set before the callback runs, so a callback that leads back here cannot report
    // twice.
    if (!std::exchange(animEnd, true) && me) me->actionFlyShowCameraEnd();
}

void FlyShowBaseVirtualCamera::Mirror(const Transform& node, Transform& place, const Transform& player) const
{
    // With the copy at (10, 0, 0) and the node at (10, 2, -3), the offset is (0, 2, -3). A player
    // at (100, 0, 50), turned by 180 degrees, gets the place (100, 2, 53).
    place.SetPosition(player.position() + player.rotation() * (node.position() - target2->transform().position()));
    // Set as a local rotation, so the player's own turn is added through the parent.
    place.SetLocalRotation(node.rotation());
}

void FlyShowBaseVirtualCamera::Dispose()
{
    if (sub) DestroyLater(&sub->gameObject());
    if (camera) DestroyLater(&camera->gameObject());
    DestroyLater(target2.Get());
    sub = nullptr;
    camera = nullptr;
    target2 = nullptr;

    if (AppFacade::resManager) {
        // The callback is bound to this object, so a load still in flight is cancelled.
        if (loadOuterClipAsyncTaskId) AppFacade::resManager->CancelAssetAsyncTask(loadOuterClipAsyncTaskId);
        AppFacade::resManager->UnloadAsset(loadedClip2, LoadSessionKey::InvalidKey);
    }
    loadOuterClipAsyncTaskId = 0;
    clip = clip2 = nullptr;
    clip2Path.clear();
    clip2Name.clear();
}

}
