/*
 * Adds a whale and two effects to the base's flight. Configure loads the whale's assets before the
 * base builds its rig, because OnRigBuilt makes two whales from them. At each sample one whale
 * only measures where the clip puts its biped beside the player's copy, and the other is shown at
 * the mirrored place beside the real player, with the running effects on the same spot. Dispose
 * destroys these objects before it releases their assets, and then disposes the base.
 */
#include "camera/virtual/clips/fly_show_virtual_camera.h"

#include "app/app_facade.h"
#include "camera/virtual/clips/animation_virtual_camera.h"
#include "core/engine/animation_clip_ex.h"
#include "core/engine/transform_ex.h"
#include "host/animation/animation_clip.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

static constexpr int NoSession = Manager::LoadSessionKey::InvalidKey;

static void Discard(Ref<GameObject>& object)
{
    // The reference is emptied at once, though the object goes later, so tests for null already
    // see it as gone.
    DestroyLater(std::exchange(object, nullptr).Get());
}

void FlyShowVirtualCamera::Configure(AnimationClip* clip, int modelId, std::string_view animName)
{
    // The whale's prefab stands for the whole set. If it is missing, whatever else an earlier call
    // loaded is released before all four are loaded again.
    if (!whalePrefab) {
        ReleaseWhale();
        Manager::ResourcesManager& resources = *AppFacade::resManager;
        whalePrefab = resources.LoadAsset<GameObject>("Character/20019/prefabs/20019_skeleton.prefab", NoSession);
        whaleClip =
            resources.LoadAsset<AnimationClip>("Character/20019/ani/20019_p_script_fly.fbx", "20019_p_script_fly", NoSession);
        whaleTailPrefab = resources.LoadAsset<GameObject>("effect/prefabs/npc/ef_10004_p_script_fly_02.prefab", NoSession);
        whaleEffPrefab = resources.LoadAsset<GameObject>("effect/prefabs/npc/ef_10004_p_script_fly_03.prefab", NoSession);
    }
    FlyShowBaseVirtualCamera::Configure(clip, modelId, animName);
}

void FlyShowVirtualCamera::ReleaseWhale()
{
    if (!AppFacade::resManager) return;
    AppFacade::resManager->UnloadAsset(whaleClip, NoSession);
    // Pointers hand over the members themselves; a list of references would hold copies.
    for (Ref<GameObject>* source : {&whalePrefab, &whaleTailPrefab, &whaleEffPrefab})
        AppFacade::resManager->UnloadAsset(*source, NoSession);
}

// The base version is not called, so no load of the character's clip starts here.
void FlyShowVirtualCamera::OnRigBuilt()
{
    whaleSub = CreateHiddenObject("FlyShowWhaleSub");
    HangUnderPlayer(whaleSub->transform());
    // The bipeds then stay null, and OnSampled stops before it places anything.
    if (!whalePrefab) return;
    whaleSub2 = Instantiate(whalePrefab.Get());
    whaleSub2->SetActive(false);  // only its pose counts
    whaleObj = Instantiate(whalePrefab.Get());
    whaleObj->SetActive(false);  // until it has its place
    whaleSub2Biped = TransformEx::FindRecursive(&whaleSub2->transform(), "biped");
    whaleObjBiped = TransformEx::FindRecursive(&whaleObj->transform(), "biped");
}

bool FlyShowVirtualCamera::FindClips()
{
    // Looked up at each sample, so a clip that enters or leaves the cache counts from the next
    // one.
    FindCachedClip2();
    return clip && clip2 && whaleClip;
}

void FlyShowVirtualCamera::OnSampled(const Transform& player)
{
    AnimationClipEx::SampleAnimationEx(whaleClip.Get(), whaleSub2.Get(), time);
    // Sampling gives the shown whale its other bones too. It must come before the placing below,
    // as it would overwrite the biped's pose.
    AnimationClipEx::SampleAnimationEx(whaleClip.Get(), whaleObj.Get(), time);
    if (!whaleSub || !whaleSub2Biped || !whaleObjBiped) return;
    whaleObj->SetActive(true);

    Transform& place = whaleSub->transform();
    Mirror(*whaleSub2Biped, place, player);
    whaleObjBiped->SetPositionAndRotation(place.position(), place.rotation());
    for (const Ref<GameObject>& effect : {whaleTail, whaleEff}) {
        if (effect) effect->transform().SetPositionAndRotation(place.position(), place.rotation());
    }
    // Counted in game time, not in the clip's: a tail started at 10 goes at the first sample after
    // 16.3. The other effect stays until it is restarted or the camera is disposed.
    if (Time::time - tailStartTime > TAIL_TOTAL_TIME) Discard(whaleTail);
}

void FlyShowVirtualCamera::PlayWhaleEffect(int effectId)
{
    if (effectId == 0) {
        Restart(whaleTail, whaleTailPrefab);
        tailStartTime = Time::time;
    } else if (effectId == 1) {
        Restart(whaleEff, whaleEffPrefab);
    }
}

void FlyShowVirtualCamera::Restart(Ref<GameObject>& effect, const Ref<GameObject>& source) const
{
    // The old effect goes even when no new one can be made.
    Discard(effect);
    if (source && whaleObjBiped) effect = Instantiate(source.Get(), whaleObjBiped->position(), whaleObjBiped->rotation());
}

void FlyShowVirtualCamera::Dispose()
{
    for (Ref<GameObject>* object : {&whaleSub, &whaleSub2, &whaleObj, &whaleTail, &whaleEff}) Discard(*object);
    whaleSub2Biped = whaleObjBiped = nullptr;
    ReleaseWhale();
    FlyShowBaseVirtualCamera::Dispose();
}

}
