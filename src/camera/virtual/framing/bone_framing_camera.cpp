#include "camera/virtual/framing/bone_framing_camera.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void BoneFramingCamera::Prepare(Transform* targetBone, Vector2 composition, Vector2 angle, float distance, float fov)
{
    _target = targetBone;
    _composition = composition;
    _angle = angle;
    _distance = distance;
    _state.fov = fov;
    _drag = Vector2::Zero;
}

void BoneFramingCamera::OnDrag(Vector2 delta)
{
    _drag += Vector2::Scale(Vector2{delta.y, delta.x} * InputSeconds, _moveSpeed);
    LimitDrag();
}

void BoneFramingCamera::Tick()
{
    if (!_target) return;
    shot = Steer();
    ForceTick();
}

void BoneFramingCamera::ForceTick()
{
    if (!_target) return;
    _damping.Step(_state,
                  CameraSolverUtility::LookCompositionWithRotation(_target->position(), Frame(), _composition, ShotDistance(),
                                                                   shot.yaw, shot.pitch, _state.fov, syncCertainLens().aspect));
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
