/*
 * Plays animation clips through virtual cameras and takes each camera away once its clip's time is
 * up. Playing loads the clip, pushes a camera and files both under the clip's path; stopping
 * removes that entry, pops and disposes the camera and returns the clip. UpdateAutoAnimationVcam
 * ends overdue entries through the same stop path. Fly shows share the map, under a path made by
 * FlyShowPath.
 */
#include "app/app_facade.h"
#include "app/const/assets.h"
#include "camera/camera_manager.h"
#include "camera/virtual/clips/animation_virtual_camera.h"
#include "camera/virtual/clips/fly_show_virtual_camera.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "core/text.h"
#include "host/animation/animation_clip.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

static std::string FlyShowPath(std::string_view cameraClip)
{
    return Format(GameConst::CAMERA_SHAKE_ANIM_PATH, cameraClip);
}

static Ref<AnimationClip> LoadClip(std::string_view path)
{
    return AppFacade::resManager->LoadAsset<AnimationClip>(path, LoadSessionKey::InvalidKey);
}

void CameraManager::PlayVirtualCameraAnimation(std::string_view clip, float second, Vector3 relayOnPosition, Vector3 relayOnEuler,
                                               int priority)
{
    const std::string key(clip);
    // A clip that is already playing runs on, and the new arguments are ignored. Checking before
    // the load keeps one load to each entry, matching the one unload when it stops.
    if (autoAnimationVCamMap.Contains(key)) return;
    const Ref<AnimationClip> asset = LoadClip(key);
    if (!asset) return;

    const auto vcam = Make<Game::AnimationVirtualCamera>(asset.Get());
    vcam->RelayOn(relayOnPosition, relayOnEuler);
    const int id = vcProcessor().PushVirtualCamera(vcam.Get(), second);
    vcProcessor().ImproveImportanceOfVirtualCamera(id, priority);
    // The end is reckoned from here in game time: a clip of 3 s pushed at 20 s is retired in the
    // first update after 23 s.
    autoAnimationVCamMap.Add(key, {vcam, asset, Time::time, asset->length()});
}

void CameraManager::PlayVirtualCameraFlyShow(int modelId, std::string_view cameraClip, std::string_view entityClip,
                                             bool needWhale)
{
    const std::string key = FlyShowPath(cameraClip);
    if (autoAnimationVCamMap.Contains(key)) return;
    const Ref<AnimationClip> asset = LoadClip(key);
    if (!asset) return;

    using Show = Held<Game::FlyShowBaseVirtualCamera>;
    const Show vcam = needWhale ? Show(Make<Game::FlyShowVirtualCamera>()) : Make<Game::FlyShowBaseVirtualCamera>();
    vcam->Configure(asset.Get(), modelId, entityClip);
    vcProcessor().PushVirtualCamera(vcam.Get(), 0);
    autoAnimationVCamMap.Add(key, {vcam, asset, Time::time, asset->length()});
}

void CameraManager::StopVirtualCameraAnimation(std::string_view clip, float second)
{
    const std::string key(clip);
    AutoAnimationVCam playing = autoAnimationVCamMap.Get(key);
    // The entry was copied out above because this removes it from the map. A path that isn't
    // playing ends here, so nothing is popped or unloaded twice.
    if (!autoAnimationVCamMap.Remove(key)) return;
    vcProcessor().PopVirtualCamera(playing.vcam.Get(), second);
    playing.vcam->Dispose();
    if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(playing.clip, LoadSessionKey::InvalidKey);
}

void CameraManager::StopVirtualCameraFlyShow(int modelId, std::string_view cameraClip, float second)
{
    StopVirtualCameraAnimation(FlyShowPath(cameraClip), second);
}

void CameraManager::FlyShowWhaleEffect(std::string_view cameraClip, int effectId)
{
    // Only a show started with needWhale has this type; for a plain one the cast gives null and no
    // effect plays.
    const auto whaleShow = autoAnimationVCamMap.Get(FlyShowPath(cameraClip)).vcam.As<Game::FlyShowVirtualCamera>();
    if (whaleShow) whaleShow->PlayWhaleEffect(effectId);
}

void CameraManager::UpdateAutoAnimationVcam()
{
    for (const auto& [key, playing] : autoAnimationVCamMap) {
        if (Time::time - playing.stamp <= playing.duration) continue;
        // A show whose second clip loaded late hasn't reported its end yet. The report may have scripts stop it or start another.
        if (const auto show = playing.vcam.As<Game::FlyShowBaseVirtualCamera>()) show->TellEnd();
        // The path alone doesn't prove that this is still the same show, so the cameras are
        // compared; a show restarted under the same path during TellEnd is left running.
        if (autoAnimationVCamMap.Get(key).vcam == playing.vcam) StopVirtualCameraAnimation(key, 0);
        // The map may have changed during this pass. A second overdue clip waits for the next
        // frame.
        return;  // one in a frame
    }
}

void CameraManager::ClearAnimationVirtualCamera()
{
    for (const auto& [key, playing] : autoAnimationVCamMap) StopVirtualCameraAnimation(key, 0);
}

void CameraManager::ClearVirtualCamera()
{
    // The clip cameras go first, through the stop path, so that their map entries and loaded clips
    // are released as well as their places on the stack.
    ClearAnimationVirtualCamera();
    vcProcessor().ClearStack();
}

}
