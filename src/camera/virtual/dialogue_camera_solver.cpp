/*
 * Turns the speakers' positions, a swing angle and their wished places on the screen into a camera
 * pose. Calculate runs its steps in a fixed order: look points and distance, then the point of
 * focus and the distance from it, then the pose. The steps pass their results on in fields, and
 * the returned transform is the solver's own, moved again by the next call.
 */
#include "camera/virtual/dialogue_camera_solver.h"

#include "cutscene/story_utils.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Tools
{

Ref<Transform> DialogueCameraSolver::Calculate()
{
    // Created before the check, because Valid needs it.
    if (!calcTarget) calcTarget = &GameObject::Create("_DialogueCameraSolver")->transform();
    if (!Valid()) return nullptr;
    CalcConstance();
    CalcClassicCameraPos();
    ApplyCamera();
    return calcTarget;
}

void DialogueCameraSolver::CalcConstance()
{
    ftLookPosition = {ftPosition.x, (forceHorizon ? btPosition.y : ftPosition.y) + ftLookOffset, ftPosition.z};
    btLookPosition = btPosition + Vector3::Up * btLookOffset;
    cAngle = yawAngle + pan;
    tDis = Vector3::Distance(ftLookPosition, btPosition);  // without the back speaker's offset
}

void DialogueCameraSolver::CalcClassicCameraPos()
{
    // Maps a place from 0 to 1 onto 1 to -1. The middle gives 0, which cannot be divided by below.
    const double backSide = 1 - 2.0 * backTargetPos, frontSide = 1 - 2.0 * frontTargetPos;
    if (backSide == 0 || frontSide == 0 || backSide + frontSide == 0) return;

    const double swing = cAngle * Mathx::DegreesToRadians;
    // The divisor is half the view's width at distance 1. With swing and fov at 90, aspect 1 and
    // both places at 0.25, `spread` is 1, `front` and `back` are 2, `focus` is 0.5, and the camera
    // stands `tDis` away.
    const double spread = std::sin(swing) / (std::tan(fov * 0.5 * Mathx::DegreesToRadians) * aspect);
    const double front = std::cos(swing) + spread / frontSide, back = spread / backSide - std::cos(swing);
    const double focus = front / (front + back);
    if (!std::isfinite(focus)) return;
    focusInterval = focus;
    if (focus != 0) cInterval = back * focus * tDis;
}

void DialogueCameraSolver::ApplyCamera()
{
    // Unclamped, as the focus may lie beyond either speaker.
    const Vector3 lookCenter = Vector3::LerpUnclamped(btLookPosition, ftLookPosition, static_cast<float>(focusInterval));
    const Quaternion swing = Quaternion::AngleAxis(direction == Direction::left ? cAngle : -cAngle, Vector3::Up);
    const Vector3 outward = (swing * (ftLookPosition - btLookPosition)).Normalized();
    calcTarget->SetPosition(lookCenter + outward * static_cast<float>(cInterval + dolly));
    // Aims from the position just set, so it comes second.
    calcTarget->LookAt(lookCenter);
}

void DialogueCameraSolver::Dispose()
{
    if (calcTarget) StoryTelling::Utils::DeleteEngineObject(&calcTarget->gameObject());
    calcTarget = nullptr;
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
