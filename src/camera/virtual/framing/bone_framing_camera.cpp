/*
 * Turns drags into offsets and solves the pose that frames a bone. Tick asks the derived class for
 * the angles through Steer and keeps them in shot; ForceTick solves with those, so it can run
 * again after the bone has moved without steering anew.
 */
#include "camera/virtual/framing/bone_framing_camera.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void BoneFramingCamera::Prepare(Transform* targetBone, Vector2 composition, Vector2 angle, float distance, float fov)
{
    target = targetBone;
    this->composition = composition;
    this->angle = angle;
    this->distance = distance;
    pose.fov = fov;
    // Starts the new framing at its own angle. The damping isn't reset here, so with a rate set
    // the view eases over from the old pose.
    drag = Vector2::Zero;
}

void BoneFramingCamera::OnDrag(Vector2 delta)
{
    // Vertical movement goes to pitch and horizontal to yaw, hence the swap.
    drag = Limited(drag + Vector2::Scale(Vector2{delta.y, delta.x} * InputSeconds, moveSpeed));
}

void BoneFramingCamera::Tick()
{
    shot = Steer();
    ForceTick();
}

void BoneFramingCamera::ForceTick()
{
    const Ref<Transform> bone = target.Find();
    if (!bone) return;
    damping.Step(pose,
                 CameraSolverUtility::LookCompositionWithRotation(bone->position(), Frame(*bone), composition, ShotDistance(),
                                                                  shot.yaw, shot.pitch, pose.fov, syncCertainLens().aspect));
}

void BoneFramingCamera::Describe(TypeBuilder<BoneFramingCamera>& t)
{
    t.Name("Draxen.Game.BoneFramingCamera").Base<IVirtualCamera>();
    t.Method("Prepare", &BoneFramingCamera::Prepare);
    t.Method("Damping", &BoneFramingCamera::Damping);
    t.Method("DisableControl", &BoneFramingCamera::DisableControl);
}

static const Registered<BoneFramingCamera> registered;

}
