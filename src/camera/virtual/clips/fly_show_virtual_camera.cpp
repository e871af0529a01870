#include "camera/virtual/clips/fly_show_virtual_camera.h"

#include "app/app_facade.h"
#include "camera/virtual/clips/animation_virtual_camera.h"
#include "core/engine/animation_clip_ex.h"
#include "core/engine/transform_ex.h"
#include "host/animation/animation_clip.h"
#include "host/object/hide_flags.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

static constexpr int NoSession = Manager::LoadSessionKey::InvalidKey;

static void Discard(Ref<GameObject>& object)
{
    DestroyLater(std::exchange(object, nullptr).Get());
}

void FlyShowVirtualCamera::Configure(AnimationClip* clip, int modelId, std::string_view animName)
{
    if (!whalePrefab) LoadWhale();
    FlyShowBaseVirtualCamera::Configure(clip, modelId, animName);
}

void FlyShowVirtualCamera::LoadWhale()
{
    ReleaseWhale();
    Manager::ResourcesManager& resources = *AppFacade::resManager;
    whalePrefab = resources.LoadAsset<GameObject>("Character/20019/prefabs/20019_skeleton.prefab", NoSession);
    whaleClip = resources.LoadAsset<AnimationClip>("Character/20019/ani/20019_p_script_fly.fbx", "20019_p_script_fly", NoSession);
    whaleTailPrefab = resources.LoadAsset<GameObject>("effect/prefabs/npc/ef_10004_p_script_fly_02.prefab", NoSession);
    whaleEffPrefab = resources.LoadAsset<GameObject>("effect/prefabs/npc/ef_10004_p_script_fly_03.prefab", NoSession);
}

void FlyShowVirtualCamera::ReleaseWhale()
{
    if (!AppFacade::resManager) return;
    AppFacade::resManager->UnloadAsset(whaleClip, NoSession);
    for (Ref<GameObject>* source : {&whalePrefab, &whaleTailPrefab, &whaleEffPrefab})
        AppFacade::resManager->UnloadAsset(*source, NoSession);
}

void FlyShowVirtualCamera::OnRigBuilt()
{
    _whaleSub = CreateHiddenObject("FlyShowWhaleSub");
    HangUnderPlayer(_whaleSub->transform());
    if (!whalePrefab) return;
    _whaleSub2 = Instantiate(whalePrefab.Get());
    _whaleSub2->hideFlags = HideFlags::HiddenAndNotSaved;
    _whaleObj = Instantiate(whalePrefab.Get());
    _whaleSub2Biped = TransformEx::FindRecursive(&_whaleSub2->transform(), "biped");
    _whaleObjBiped = TransformEx::FindRecursive(&_whaleObj->transform(), "biped");
}

bool FlyShowVirtualCamera::FindClips()
{
    FindCachedClip2();
    return clip && clip2 && whaleClip;
}

void FlyShowVirtualCamera::OnSampled(const Transform& player)
{
    AnimationClipEx::SampleAnimationEx(whaleClip.Get(), _whaleSub2.Get(), _time);
    AnimationClipEx::SampleAnimationEx(whaleClip.Get(), _whaleObj.Get(), _time);
    if (!_whaleSub || !_whaleSub2Biped || !_whaleObjBiped) return;

    Transform& place = _whaleSub->transform();
    Mirror(*_whaleSub2Biped, place, player);
    _whaleObjBiped->SetPositionAndRotation(place.position(), place.rotation());
    for (const Ref<GameObject>& effect : {_whaleTail, _whaleEff}) {
        if (effect) effect->transform().SetPositionAndRotation(place.position(), place.rotation());
    }
    if (Time::time - tailStartTime > TAIL_TOTAL_TIME) Discard(_whaleTail);
}

void FlyShowVirtualCamera::PlayWhaleEffect(int effectId)
{
    if (effectId == 0) {
        Restart(_whaleTail, whaleTailPrefab);
        tailStartTime = Time::time;
    } else if (effectId == 1) {
        Restart(_whaleEff, whaleEffPrefab);
    }
}

void FlyShowVirtualCamera::Restart(Ref<GameObject>& effect, const Ref<GameObject>& source) const
{
    Discard(effect);
    if (source && _whaleObjBiped) effect = Instantiate(source.Get(), _whaleObjBiped->position(), _whaleObjBiped->rotation());
}

void FlyShowVirtualCamera::Dispose()
{
    for (Ref<GameObject>* object : {&_whaleSub, &_whaleSub2, &_whaleObj, &_whaleTail, &_whaleEff}) Discard(*object);
    _whaleSub2Biped = _whaleObjBiped = nullptr;
    ReleaseWhale();
    FlyShowBaseVirtualCamera::Dispose();
}

}
