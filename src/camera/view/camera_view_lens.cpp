/*
 * Decides the camera's field of view and its projection. Scripts set a base value, which is also
 * the key at distance 0 of a curve over distance, and UpdateDefaultFOV reads that curve in each
 * frame unless a boost, a shake or another mode has the lens. While a shot stands, new values are
 * also kept in fovAfterShot for the time after it. FOVCurveOrigin has to point at the base key
 * whenever keys are added or removed.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/camera_skill_curve.h"
#include "host/render/camera.h"
#include "script/lua_table.h"

namespace Draxen::Game
{

void CameraView::SetCameraFov(float fov)
{
    SetOwnFov(fov);
    pose.SetFov(fov);
}

// A shot that stands keeps its lens.
void CameraView::SetOwnFov(float fov)
{
    // A positive fovAfterShot means that a shot stands. The value is then stored and the pose left
    // alone.
    if (fovAfterShot <= 0) return pose.SetFov(fov);
    fovAfterShot = fov;
    cameraWillMoving = true;
}

void CameraView::SetSceneCameraFov(float fov)
{
    // Anything not above zero becomes -1, which stands for no value of the scene's own.
    luaSceneFov = fov > 0 ? fov : -1;
    targetFOV = GetLuaFov() > 0 ? GetLuaFov() : pose.fov();
    SetCameraFov(targetFOV);
}

void CameraView::ResetCameraFov()
{
    if (GetLuaFov() > 0) SetCameraFov(GetLuaFov());
}

// A negative one keeps what the camera has.
void CameraView::SetLuaFov(float fov)
{
    luaInitFOV = fov;
    targetFOV = GetLuaFov() < 0 ? pose.fov() : GetLuaFov();
    if (GetLuaFov() < 0) return;
    // The old base key goes before the new one comes, and the index is stored again because keys
    // are addressed by position.
    FOVCurve.RemoveKey(CheckedFovOrigin());
    FOVCurveOrigin = FOVCurve.AddKey(0, targetFOV);
}

void CameraView::SetIsOrthograhicCamera(bool orthographic, float size)
{
    if (!targetCamera) return;
    isOrthographic = orthographic;
    if (orthographic) ownOrthographicSize = size;
    ShowOwnProjection();
}

void CameraView::ShowProjection(bool orthographic, float size)
{
    if (!targetCamera) return;
    targetCamera->orthographic = orthographic;
    if (orthographic) targetCamera->orthographicSize = size;
}

void CameraView::InitFOVCurve()
{
    FOVCurve = {};
    FOVCurveOrigin = FOVCurve.AddKey(0, targetFOV);
    ApplyFOVCurveParam(AppFacade::instance().InvokeLua<Held<LuaTable>>("clientUtils.getFOVCurve").Get(), true);
}

// The table maps distances to fields of view. A malformed one leaves the curve as it was.
void CameraView::ApplyFOVCurveParam(const LuaTable* table, bool isInit)
{
    // The work is done on a copy, so a value that fails to convert leaves both members untouched.
    // A later table starts from the base key alone, which then has index 0.
    AnimationCurve curve = isInit ? FOVCurve : AnimationCurve{FOVCurve[CheckedFovOrigin()]};
    int origin = isInit ? FOVCurveOrigin : 0;
    if (table) {
        for (const auto& [distance, fov] : table->ToDictTable()) {
            const int added = curve.AddKey(distance.As<float>(), fov.As<float>());
            // A key put in at or before the base key pushes it up by one: with the base at 0, a
            // key at distance -1 takes index 0 and the base moves to 1. A negative result means no
            // key was added.
            if (added >= 0 && added <= origin) ++origin;
        }
    }
    FOVCurve = std::move(curve);
    FOVCurveOrigin = origin;
    cameraWillMoving = true;
}

int CameraView::CheckedFovOrigin() const
{
    if (FOVCurveOrigin < 0 || FOVCurveOrigin >= FOVCurve.length())
        throw std::out_of_range("FOVCurveOrigin is no key of FOVCurve");
    return FOVCurveOrigin;
}

void CameraView::StartFovShake(int curveId, float time)
{
    if (!shakeCurve) return;
    shakeCurve->PlaySkillFov(curveId, time);
    fovShaking = shakeCurve->fovShaking;  // it may have refused
}

void CameraView::StopFovShake()
{
    if (shakeCurve) shakeCurve->StopSkillFov();
    fovShaking = false;
    SetCameraFov(targetFOV);
}

void CameraView::UpdateDefaultFOV()
{
    // Each of these has the field of view to itself, and writing here would undo its work.
    if (isInPhotographMode || inNearMode || enterFOVLerp || exitFOVLerp || forceDistanceMode) return;
    if (fovShaking && shakeCurve) {
        if (!shakeCurve->UpdateSkillFov(targetCamera.Get(), targetFOV)) StopFovShake();
    } else if (evaluateFovByDistanceOn && enterFOVTime == 0 && FOVCurve.length() > 0) {
        // The target follows the distance as well, so that the end of a shake returns to the value
        // that fits it.
        targetFOV = FOVCurve.Evaluate(currentDistance);
        SetCameraFov(targetFOV);
    }
}

}
