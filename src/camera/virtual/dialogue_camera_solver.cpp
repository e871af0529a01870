#include "camera/virtual/dialogue_camera_solver.h"

#include "cutscene/story_utils.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Tools
{

Ref<Transform> DialogueCameraSolver::Calculate()
{
    if (!_calcTarget) _calcTarget = &GameObject::Create("_DialogueCameraSolver")->transform();
    if (!Valid()) return nullptr;
    CalcConstance();
    CalcClassicCameraPos();
    ApplyCamera();
    return _calcTarget;
}

void DialogueCameraSolver::CalcConstance()
{
    _ftLookPosition = {ftPosition.x, (forceHorizon ? btPosition.y : ftPosition.y) + ftLookOffset, ftPosition.z};
    _btLookPosition = btPosition + Vector3::Up * btLookOffset;
    _cAngle = yawAngle + pan;
    _tDis = Vector3::Distance(_ftLookPosition, btPosition);  // without the back speaker's offset
}

void DialogueCameraSolver::CalcClassicCameraPos()
{
    const double backSide = 1 - 2.0 * backTargetPos, frontSide = 1 - 2.0 * frontTargetPos;
    if (backSide == 0 || frontSide == 0 || backSide + frontSide == 0) return;

    const double swing = _cAngle * Mathx::DegreesToRadians;
    const double spread = std::sin(swing) / (std::tan(fov * 0.5 * Mathx::DegreesToRadians) * aspect);
    const double front = std::cos(swing) + spread / frontSide, back = spread / backSide - std::cos(swing);
    const double focus = front / (front + back);
    if (!std::isfinite(focus)) return;
    focusInterval = focus;
    if (focus != 0) cInterval = back * focus * _tDis;
}

void DialogueCameraSolver::ApplyCamera()
{
    const Vector3 lookCenter = Vector3::LerpUnclamped(_btLookPosition, _ftLookPosition, static_cast<float>(focusInterval));
    const Quaternion swing = Quaternion::AngleAxis(direction == Direction::left ? _cAngle : -_cAngle, Vector3::Up);
    const Vector3 outward = (swing * (_ftLookPosition - _btLookPosition)).Normalized();
    _calcTarget->SetPosition(lookCenter + outward * static_cast<float>(cInterval + dolly));
    _calcTarget->LookAt(lookCenter);
}

void DialogueCameraSolver::Dispose()
{
    if (_calcTarget) StoryTelling::Utils::DeleteEngineObject(&_calcTarget->gameObject());
    _calcTarget = nullptr;
}

void DialogueCameraSolver::Describe(TypeBuilder<DialogueCameraSolver>& t)
{
    t.Name("Draxen.Tools.DialogueCameraSolver").Base<Shared>();
    t.Constructor<>();
    t.Field("aspect", &DialogueCameraSolver::aspect);
    t.Field("fov", &DialogueCameraSolver::fov);
    t.Field("direction", &DialogueCameraSolver::direction);
    t.Method("Dispose", &DialogueCameraSolver::Dispose);
}

static const Registered<DialogueCameraSolver> registered;

}
