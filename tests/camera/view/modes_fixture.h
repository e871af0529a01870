#pragma once

#include "camera/view/view_test.h"
#include "camera/virtual/virtual_camera_base.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "host/animation/animation_clip.h"
#include "host/animation/rigs/rig_camera.h"
#include "host/device/system_info.h"

/// What takes the follow camera's place, with short ways to begin it.
class ModesTest : public ViewTest
{
protected:
    using Orbit = Manager::CameraManager::Orbit;

    /// A clip of one second in which a node moves from `from` to `to`.
    Ref<AnimationClip> Clip(const char* path, Vector3 from, Vector3 to)
    {
        clip = New<AnimationClip>();
        clip->name = "move";
        for (int axis = 0; axis < 3; ++axis)
            clip->SetCurve(path, "Host.Transform", Format("localPosition.{0}", std::string(1, "xyz"[axis])),
                           AnimationCurve::Linear(0, from[axis], 1, to[axis]));
        return clip;
    }
    struct Shot {
        Vector3 place, angles;
        float fov = 45;
        float seconds = 0;  // until the camera is there
    };
    void ShowQuest(const Shot& shot)
    {
        const auto& [at, angles, fov, seconds] = shot;
        view->InitQuestCameraParams(fov, at.x, at.y, at.z, angles.x, angles.y, angles.z, seconds);
    }
    void ShowQte(const Shot& shot, bool quit = false)
    {
        const auto& [at, angles, fov, seconds] = shot;
        view->InitQteClipParam(quit, fov, at.x, at.y, at.z, angles.x, angles.y, angles.z, seconds);
    }
    Held<VirtualCameraBase> Push(Vector3 position, float blendTime)
    {
        const auto vcam = Make<VirtualCameraBase>();
        vcam->UpdateCameraState(position, Quaternion::Identity, 30, 1);
        cameras->PushVirtualCamera(vcam.Get(), blendTime, Orbit::Linear, Utility::Easing::Linear);
        return vcam;
    }
    /// It blends in and out for two seconds.
    Ref<RigCamera> AddRig(Vector3 position)
    {
        cameras->InitRigEnv();
        cameras->RefreshRigBlendTime(2);
        const auto rig = scenery.emplace_back(GameObject::Create("Rig"))->AddComponent<RigCamera>();
        rig->transform().SetPosition(position);
        return rig;
    }
    ~ModesTest() override
    {
        SystemInfo::current().hasGyroscope = false;
        DestroyLater(clip.Get());
        cameras->ClearVirtualCamera();
        Frames(3);  // running blends belong to the whole process
    }

    Ref<AnimationClip> clip;
};
