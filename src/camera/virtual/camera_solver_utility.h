#pragma once

#include "camera/virtual/camera_state.h"

namespace Draxen::Game
{

/// Interpolates camera states, and places a camera so that its subjects appear where they are wanted. Angles are degrees.
class CameraSolverUtility
{
public:
    /// Drives what either side drives; a component that only one drives keeps that one's value. `interval` is clamped.
    static CameraState Lerp(CameraState s1, CameraState s2, float interval);
    static void FixUncontrol(CameraState& s1, CameraState& s2);  // each takes from the other what it doesn't drive

    // On a sphere around the pivot, looking at it. The caller sets the field of view.
    static CameraState Lookat(Vector3 pivot, Vector3 forward, float distance, float yaw, float pitch);
    static CameraState LookatWithRotation(Vector3 pivot, const Quaternion& rotation, float distance, float yaw, float pitch);

    // Looking along `yaw` and `pitch`, with the target `composition` half screens left of the centre and above it.
    static CameraState LookComposition(Vector3 target, Vector2 composition, float distance, float yaw, float pitch, float fov,
                                       float aspect);
    static CameraState LookCompositionWithRotation(Vector3 target, const Quaternion& targetRotation, Vector2 composition,
                                                   float distance, float yaw, float pitch, float fov, float aspect);

    /// Over the shoulder: the target in the centre, the look point `composition` half screens to the side, where `height`
    /// fills half of the screen.
    static CameraState SLookThrough(Vector3 lookPos, Vector3 targetPos, float height, float composition, float fov, float aspect);
    static CameraState SLookThrough(Vector3 frontTarget, Vector3 target, float height, float composit1, float composit2,
                                    float fov, float aspect);
    /// `zoom` holds the screen places of the front and the back subject (0.5 is the centre) and the angle of the swing.
    static CameraState LookThrough(CameraState s, Vector3 ftPosition, Vector3 btPosition, Vector3 zoom, float aspect);
    static CameraState LookTarget(CameraState s, Vector3 target, Vector3 direction, float distance);
    static CameraState Composer() { return {}; }

    static Vector3 GetPolarPosition(Vector3 pivot, Vector3 point);  // pitch and yaw in (-180, 180], and the distance
    /// From the gyroscope's right-handed frame to the world's.
    static Quaternion ConvertRotation(const Quaternion& q) { return {q.x, q.y, -q.z, -q.w}; }
    static int CheckSign(float v1, float v2) { return v1 * v2 < 0 ? -1 : 1; }
    static float SolveQuadratic(float a, float b, float c, bool positive);
};

}
