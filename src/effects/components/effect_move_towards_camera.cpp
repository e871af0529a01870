/*
 * Shifts effects towards the world camera in LateUpdate, after the frame's Update calls. Both
 * components hand the camera and their distance to Shift, which first undoes its own last shift,
 * so that shifts do not add up. They differ in the rest position: the first takes whatever place
 * the object was given, the second can rebuild it from the parent's position and a stored offset.
 */
#include "effects/components/effect_move_towards_camera.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"

namespace Draxen::ParticleEffect
{

using Manager::CameraManager;

// The height is dropped before normalizing, so the shift has its full length on the ground plane:
// from the origin, a camera at (3, 10, 4) gives (0.6, 0, 0.8).
static Vector3 Towards(const Camera& camera, Vector3 from)
{
    const Vector3 way = camera.transform().position() - from;
    return Vector3{way.x, 0, way.z}.Normalized();
}

void ShiftedEffect::Shift(const Camera& camera, float distance)
{
    // If the object still stands where the last shift left it, nobody has moved it and the old
    // rest position holds. Otherwise its present place is the new one. Without this, a distance of
    // 0.5 would carry it 0.5 further in every frame.
    if (transform().localPosition() != shiftedPosition) restPosition = transform().localPosition();
    transform().SetLocalPosition(restPosition);
    const Vector3 base = transform().position();
    transform().SetPosition(base + Towards(camera, base) * distance);
    // Read back rather than computed, so that the comparison in the next frame is with the value
    // the transform really reports. Being local, it is not upset by a parent that moves.
    shiftedPosition = transform().localPosition();
}

void EffectMoveTowardsCamera::Start()
{
    startPosition = transform().position();
}

void EffectMoveTowardsCamera::LateUpdate()
{
    if (const Ref<Camera> camera = CameraManager::worldCamera()) Shift(*camera, distance);
}

void EffectMoveTowardsCamera::OnDestroy()
{
    transform().SetPosition(startPosition);
}

void EffectMoveTowardsCameraNew::InitStartPosition()
{
    // Takes the local position as it is now, so this must run while the object stands unshifted.
    startPositionRelative = isRoot ? Vector3::Zero : transform().localPosition();
    startPositionInited = true;
}

Vector3 EffectMoveTowardsCameraNew::RestPosition() const
{
    const Transform* const parent = transform().parent();
    // Only the parent's position counts: with the parent at (10, 0, 0), an offset of (1, 0, 0)
    // gives (11, 0, 0) however the parent is turned or scaled.
    return (parent ? parent->position() : Vector3::Zero) + startPositionRelative;
}

void EffectMoveTowardsCameraNew::LateUpdate()
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    // An animated object brings its own rest position; any other needs the stored one.
    if (!camera || (!useAnimation && !startPositionInited)) return;
    if (!useAnimation) transform().SetPosition(RestPosition());
    Shift(*camera, distance);
}

void EffectMoveTowardsCameraNew::OnDestroy()
{
    // A root's offset is zero, which would put it right onto its parent, or onto the world's
    // origin.
    if (startPositionInited && !isRoot) transform().SetPosition(RestPosition());
}

void EffectMoveTowardsCamera::Describe(TypeBuilder<EffectMoveTowardsCamera>& t)
{
    t.Name("Draxen.ParticleEffect.EffectMoveTowardsCamera").Base<Component>();
    t.Saved("distance", &EffectMoveTowardsCamera::distance);
    t.Saved("useAnimation", &EffectMoveTowardsCamera::useAnimation);
}

void EffectMoveTowardsCameraNew::Describe(TypeBuilder<EffectMoveTowardsCameraNew>& t)
{
    t.Name("Draxen.ParticleEffect.EffectMoveTowardsCameraNew").Base<Component>();
    t.Saved("distance", &EffectMoveTowardsCameraNew::distance);
    t.Saved("useAnimation", &EffectMoveTowardsCameraNew::useAnimation);
    t.Saved("startPositionInited", &EffectMoveTowardsCameraNew::startPositionInited);
    t.Saved("startPositionRelative", &EffectMoveTowardsCameraNew::startPositionRelative);
    t.Saved("isRoot", &EffectMoveTowardsCameraNew::isRoot);
}

static const Registered<EffectMoveTowardsCamera, EffectMoveTowardsCameraNew> registered;

}
