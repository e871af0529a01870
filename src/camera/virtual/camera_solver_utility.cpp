/*
 * Mixes camera states and works out where a camera must stand to frame one or two subjects. The
 * placing functions reduce a screen place to lengths through the tangent of half the field of
 * view, then build the pose with `Facing` or `LookPast`. Those that begin with `Facing` return a
 * state that drives everything at weight 1, while `LookThrough` and `LookTarget` alter the
 * position and rotation of the state passed in and keep the rest.
 */
#include "camera/virtual/camera_solver_utility.h"

#include "camera/camera_math.h"

namespace Draxen::Game
{

static float TanOfHalf(float fov)
{
    return std::tan(fov * 0.5f * Mathx::DegreesToRadians);
}

static CameraState Facing(Vector3 position, Vector3 point, float fov, Vector3 up = Vector3::Up)
{
    CameraState state = CameraState::Default;
    state.SetPose(position, Quaternion::LookRotation(point - position, up), fov);
    return state;
}

/// Where to look so that the target stands at its place on the screen.
static Vector3 ComposedPivot(Vector3 target, Vector2 composition, float distance, float yaw, float pitch, float fov, float aspect)
{
    if (composition == Vector2::Zero) return target;
    // Half the height of the picture at this distance. At 90 degrees, distance 4 and aspect 2 it
    // is 4, and half the width is 8. A `composition.x` of 0.5 then moves the pivot 4 to the right,
    // which leaves the target half a half-width left of the centre.
    const float halfHeight = TanOfHalf(fov) * distance;
    return target +
           Quaternion::Euler(pitch, yaw, 0) * Vector3{composition.x * halfHeight * aspect, -composition.y * halfHeight, 0};
}

/// Looks at `centre` from where `subject` is `depth` ahead and `sideways` off the line of sight.
static CameraState LookPast(Vector3 subject, Vector3 centre, float depth, float sideways, float fov)
{
    const float distance = Vector3::Distance(subject, centre);
    // The distance is the long side of a right triangle with `sideways` and `along` as the others.
    // For a distance of 5 and 3 sideways, `along` is 4, so at a depth of 10 the camera stands 14
    // from the centre. If `sideways` is too long for a triangle, `along` becomes 0 and the swing a
    // right angle.
    const float along = distance > std::abs(sideways) ? std::sqrt(distance * distance - sideways * sideways) : 0;
    const Quaternion swing = Quaternion::AngleAxis(std::atan2(sideways, along) * Mathx::RadiansToDegrees, Vector3::Up);
    return Facing(centre + swing * (subject - centre).Normalized() * (depth + along), centre, fov);
}

static void TakeUncontrolled(CameraState& state, const CameraState& from)
{
    if (!state.controlPosition()) state.position = from.position;
    if (!state.controlRotation()) state.rotation = from.rotation;
    if (!state.controlFov()) state.fov = from.fov;
}

void CameraSolverUtility::FixUncontrol(CameraState& s1, CameraState& s2)
{
    // The order matters only for a component that neither drives: `s1` takes the value of `s2`,
    // and the second call hands the same value back. The control bits stay as they are.
    TakeUncontrolled(s1, s2);
    TakeUncontrolled(s2, s1);
}

CameraState CameraSolverUtility::Lerp(CameraState s1, CameraState s2, float interval)
{
    FixUncontrol(s1, s2);
    // From here the bits of `s1` cover both sides. A component driven by one side has equal values
    // by now, so interpolating it changes nothing but rounding.
    s1.control |= s2.control & CameraState::All;
    if (s1.controlPosition()) s1.position = Vector3::Lerp(s1.position, s2.position, interval);
    if (s1.controlRotation()) s1.rotation = Quaternion::Lerp(s1.rotation, s2.rotation, interval);
    if (s1.controlFov()) s1.fov = Mathx::Lerp(s1.fov, s2.fov, interval);
    s1.weight = Mathx::Lerp(s1.weight, s2.weight, interval);
    return s1;
}

CameraState CameraSolverUtility::Lookat(Vector3 pivot, Vector3 forward, float distance, float yaw, float pitch)
{
    return Facing(pivot + Quaternion::Euler(pitch, yaw, 0) * forward * distance, pivot, 0);
}

CameraState CameraSolverUtility::LookatWithRotation(Vector3 pivot, const Quaternion& rotation, float distance, float yaw,
                                                    float pitch)
{
    // The yaw and pitch are applied before `rotation`, so they count from the target's own axes.
    // The result points from the pivot to the camera, against the line of sight.
    const Vector3 outward = rotation * Quaternion::Euler(pitch, yaw, 0) * Vector3::Forward;
    return Facing(pivot + outward * distance, pivot, 0, rotation * Vector3::Up);
}

CameraState CameraSolverUtility::LookComposition(Vector3 target, Vector2 composition, float distance, float yaw, float pitch,
                                                 float fov, float aspect)
{
    return LookCompositionWithRotation(target, Quaternion::Identity, composition, distance, yaw, pitch, fov, aspect);
}

CameraState CameraSolverUtility::LookCompositionWithRotation(Vector3 target, const Quaternion& targetRotation,
                                                             Vector2 composition, float distance, float yaw, float pitch,
                                                             float fov, float aspect)
{
    const Vector3 pivot = ComposedPivot(target, composition, distance, yaw, pitch, fov, aspect);
    // The callee wants the direction out to the camera, the opposite of the view. Looking along
    // yaw 30 and pitch 20 means standing at yaw 210 and pitch -20.
    CameraState state = LookatWithRotation(pivot, targetRotation, distance, yaw + 180, -pitch);
    state.fov = fov;
    return state;
}

CameraState CameraSolverUtility::SLookThrough(Vector3 lookPos, Vector3 targetPos, float height, float composition, float fov,
                                              float aspect)
{
    const float slope = TanOfHalf(fov);
    // At this depth half the picture is exactly `height` high. Without a field of view it is 0,
    // which puts the camera at `lookPos`.
    const float depth = slope != 0 ? height / slope : 0;
    return LookPast(lookPos, targetPos, std::abs(depth), depth * (slope * aspect * composition), fov);
}

CameraState CameraSolverUtility::SLookThrough(Vector3 frontTarget, Vector3 target, float height, float composit1, float composit2,
                                              float fov, float aspect)
{
    const float slope = TanOfHalf(fov);
    // Either zero would make the depth useless as a divisor below, so the camera looks from the
    // front subject at the other.
    if (slope == 0 || height == 0) return Facing(frontTarget, target, fov);
    const float depth = height / slope;
    const auto sign = static_cast<float>(CheckSign(composit1, composit2));

    const float frontOffset = depth * (slope * aspect * composit1);
    const float backOffset = depth * (slope * aspect * composit2) * sign;  // at the depth of the front subject
    const float backSlope = backOffset / depth;
    const float gap = frontOffset - sign * backOffset;
    // Solves for how much deeper the back subject lies, given the distance between the two and the
    // sideways gap, which changes with depth. At 90 degrees, aspect 1, height 2, places 0.5 and
    // -0.5 and subjects 4 apart, the front offset is 1 and the result 2.4. The back subject is
    // then 2.2 off on the other side, and `share` is 1 / 3.2 = 0.3125.
    const float depthBetween = SolveQuadratic(backSlope * backSlope + 1, -2 * sign * backSlope * gap,
                                              gap * gap - (frontTarget - target).SquaredLength(), true);

    // Where the line through both subjects crosses the line of sight. Subjects that can't be framed so give none.
    const float share = frontOffset / (frontOffset - sign * (backOffset + depthBetween * backSlope));
    // A negative root in the quadratic arrives here as NaN. A share of 0 means that the front
    // subject is itself on the line of sight, so the target serves as the second point.
    const Vector3 centre = std::isfinite(share) && share != 0 ? frontTarget + (target - frontTarget) * share : target;
    return LookPast(frontTarget, centre, depth, frontOffset, fov);
}

CameraState CameraSolverUtility::LookThrough(CameraState s, Vector3 ftPosition, Vector3 btPosition, Vector3 zoom, float aspect)
{
    const float swing = zoom.z * Mathx::DegreesToRadians;
    const double spread = std::sin(std::abs(swing)) / (TanOfHalf(s.fov) * aspect), cosine = std::cos(swing);
    const double front = cosine + spread / (1 - 2.0 * zoom.x), back = spread / (1 - 2.0 * zoom.y) - cosine;
    // Measured in gaps between the subjects, the camera's distance from the centre is `(1 - focus)
    // * front` by the front subject and `focus * back` by the other. Equating the two gives this
    // share, 0.5 when `front` equals `back`.
    const double focus = front / (front + back);
    const double distance = Vector3::Distance(btPosition, ftPosition) * focus * back;
    // A subject placed at 0.5 or a swing of 0 leads to a division by zero, and the state comes
    // back unchanged.
    if (!std::isfinite(distance)) return s;

    const Vector3 centre = Vector3::LerpUnclamped(btPosition, ftPosition, static_cast<float>(focus));
    const Vector3 outward = (Quaternion::AngleAxis(zoom.z, Vector3::Up) * (ftPosition - btPosition)).Normalized();
    s.position = centre + outward * static_cast<float>(distance);
    s.rotation = Quaternion::LookRotation(centre - s.position);
    return s;
}

CameraState CameraSolverUtility::LookTarget(CameraState s, Vector3 target, Vector3 direction, float distance)
{
    // `distance` is in lengths of `direction`, so it holds as given only for a unit vector.
    s.position = target - direction * distance;
    s.rotation = Quaternion::LookRotation(direction);
    return s;
}

Vector3 CameraSolverUtility::GetPolarPosition(Vector3 pivot, Vector3 point)
{
    const Vector3 euler = Quaternion::LookRotation(point - pivot).EulerAngles();
    return {SignedDegrees(euler.x), SignedDegrees(euler.y), Vector3::Distance(point, pivot)};
}

float CameraSolverUtility::SolveQuadratic(float a, float b, float c, bool positive)
{
    // Without a real root the result is NaN, which `SLookThrough` relies on. For 1, -3 and 2 the
    // positive choice gives 2, the other 1.
    const float root = std::sqrt(b * b - 4 * a * c);
    return ((positive ? root : -root) - b) * 0.5f / a;
}

}
