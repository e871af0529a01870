#include "camera/virtual/paths/npc_showup_camera.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void NpcShowupCamera::Configure(Transform* posTarget, Transform* aimTarget, float fov, float traceTime, float stayTime,
                                float returnTime)
{
    _posTarget = posTarget;
    _aimTarget = aimTarget;
    _fov = fov;
    _traceTime = traceTime;
    _stayTime = stayTime;
    _returnTime = returnTime;
}

void NpcShowupCamera::Active()
{
    const CameraState start = syncCertainState();  // it stays there when the first frame outlasts the whole flight
    _state.SetPose(start.position, start.rotation, _fov);
    _state.control = CameraState::All;
    _time = 0;
}

void NpcShowupCamera::Tick()
{
    if (_stayTime < _traceTime || _returnTime < _stayTime || !_posTarget || !_aimTarget) return;
    _time += Time::unscaledDeltaTime;
    ForceTick();
}

void NpcShowupCamera::ForceTick()
{
    if (!_posTarget) return;
    _state.weight = 1;
    if (_time > _returnTime) return;
    const CameraState start = syncCertainState();
    _state.position = Vector3::Lerp(start.position, _posTarget->position(), Nearness());
    _state.rotation = Quaternion::Lerp(start.rotation, _posTarget->rotation(), Nearness());
}

/// 0 at the view's own pose, 1 at the node's.
float NpcShowupCamera::Nearness() const
{
    if (_time > _stayTime) return (_returnTime - _time) / (_returnTime - _stayTime);
    return _time < _traceTime ? _time / _traceTime : 1;
}

void NpcShowupCamera::Describe(TypeBuilder<NpcShowupCamera>& t)
{
    t.Name("Draxen.Game.NpcShowupCamera").Base<SolverCamera>();
    t.Constructor<>();
    t.Method("Configure", &NpcShowupCamera::Configure);
}

static const Registered<NpcShowupCamera> registered;

}
