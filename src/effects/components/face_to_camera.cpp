/*
 * Turns its object each frame according to the face type. The camera's transform is looked up once
 * and kept; while there is none, Update repeats the lookup and leaves the object as it is.
 */
#include "effects/components/face_to_camera.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"

namespace Draxen::Tools
{

void FaceToCamera::Start()
{
    if (const Ref<Camera> target = Manager::CameraManager::worldCamera()) targetTrans = &target->transform();
}

void FaceToCamera::Update()
{
    if (!targetTrans) Start();
    if (!targetTrans) return;
    const Vector3 way = targetTrans->position() - transform().position();
    switch (faceType) {
        case RenderMode::Billboard: return transform().LookAt(targetTrans->position());
        // Lies flat facing up, wherever the camera is.
        case RenderMode::HorizontalBillboard: return transform().SetForward(Vector3::Up);
        // Leaves out the height, so the object turns towards the camera but stays upright.
        case RenderMode::VerticalBillboard: return transform().SetForward(Vector3{way.x, 0, way.z}.Normalized());
    }
}

void FaceToCamera::Describe(TypeBuilder<FaceToCamera>& t)
{
    t.Name("Draxen.Tools.FaceToCamera").Base<DZ::Core::DZBehaviour>();
    t.Saved("faceType", &FaceToCamera::faceType);
}

static const Registered<FaceToCamera> registered;

}
