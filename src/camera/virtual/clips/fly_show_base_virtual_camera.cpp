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
    if (_camera) return;
    _camera = CreateHiddenObject(RigName())->AddComponent<Camera>();
    _camera->kind = CameraKind::Preview;
    _camera->SetEnabled(false);
    _sub = &CreateHiddenObject("FlyShowVirtualCameraSub")->transform();
    HangUnderPlayer(*_sub);
    CopyPlayer();

    clip2Path = Format(GameConst::FLY_SHOW_ANIM_PATH, modelId, animName);
    clip2Name = animName;
    OnRigBuilt();
}

void FlyShowBaseVirtualCamera::HangUnderPlayer(Transform& place)
{
    if (!PlayerAnimator()) return;
    place.SetParent(AppFacade::me()->positionAgent.Get(), false);
    TransformEx::ResetValue(place);
}

void FlyShowBaseVirtualCamera::CopyPlayer()
{
    const Ref<Animator> animator = PlayerAnimator();
    if (!animator) return;
    _target2 = Instantiate(&animator->gameObject());
    _target2->SetActive(false);
    _target2->GetComponent<Animator>()->applyRootMotion = true;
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
    if (clip2 || _loadOuterClipAsyncTaskId) return;
    FindCachedClip2();
    if (clip2) return;
    AppFacade::resManager->LoadAssetAsync(clip2Path, clip2Name, TypeOf<AnimationClip>(), _loadOuterClipAsyncTaskId,
                                          Call(this, &FlyShowBaseVirtualCamera::OnClip2Loaded), LoadSessionKey::InvalidKey);
}

void FlyShowBaseVirtualCamera::OnClip2Loaded(Ref<Object> asset)
{
    _loadOuterClipAsyncTaskId = 0;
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
    if (!_camera || !_sub || !me) return;
    if (!FindClips() || !_target2) {
        _state.weight = 0;
        return;
    }
    _time += step;
    AnimationClipEx::SampleAnimationEx(clip.Get(), &_camera->gameObject(), _time);
    AnimationClipEx::SampleAnimationEx(clip2.Get(), _target2.Get(), _time);
    if (_time > clip->length()) TellEnd();
    if (!_camera || !_sub || !me || !me->positionAgent) return;  // the scripts have ended the show

    Mirror(_camera->transform(), *_sub, *me->positionAgent);
    _state = {_sub->position(), _sub->rotation(), _camera->fieldOfView, CameraState::All, 1};
    OnSampled(*me->positionAgent);
}

void FlyShowBaseVirtualCamera::TellEnd()
{
    const auto me = AppFacade::me();
    if (!std::exchange(animEnd, true) && me) me->actionFlyShowCameraEnd();
}

void FlyShowBaseVirtualCamera::Mirror(const Transform& node, Transform& place, const Transform& player) const
{
    place.SetPosition(player.position() + player.rotation() * (node.position() - _target2->transform().position()));
    place.SetLocalRotation(node.rotation());
}

void FlyShowBaseVirtualCamera::Dispose()
{
    if (_sub) DestroyLater(&_sub->gameObject());
    if (_camera) DestroyLater(&_camera->gameObject());
    DestroyLater(_target2.Get());
    _sub = nullptr;
    _camera = nullptr;
    _target2 = nullptr;

    if (AppFacade::resManager) {
        if (_loadOuterClipAsyncTaskId) AppFacade::resManager->CancelAssetAsyncTask(_loadOuterClipAsyncTaskId);
        AppFacade::resManager->UnloadAsset(loadedClip2, LoadSessionKey::InvalidKey);
    }
    _loadOuterClipAsyncTaskId = 0;
    clip = clip2 = nullptr;
    clip2Path.clear();
    clip2Name.clear();
}

}
