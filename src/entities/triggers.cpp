/*
 * Decides whether a point lies inside a sphere, box or capsule that follows a transform. The
 * sphere and capsule compare squared distances, the box compares coordinates in the transform's
 * local space. Points on the boundary count as inside.
 */
#include "entities/triggers.h"

#include "core/math_util.h"
#include "entities/entity.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "script/voxels/voxel_data.h"

#include <algorithm>

namespace Draxen::Game
{

using Entites::Entity;

TriggerBase::TriggerBase(const Entity& owner, Transform* posProvider, int userData, Vector3 offset)
    : ownerObject(owner.Id()), ownerId(owner.id), userData(userData), posProvider(posProvider), offset(offset)
{}

Vector3 TriggerBase::center() const
{
    // The offset is added along the world axes, so turning the transform doesn't swing it round.
    // Without a transform the centre is the origin and the offset is ignored.
    return posProvider ? posProvider->position() + offset : Vector3::Zero;
}

SphereTrigger::SphereTrigger(const Entity& owner, Transform* posProvider, int userData, float radius, Vector3 offset)
    : TriggerBase(owner, posProvider, userData, offset)
{
    // Goes through the resize method so that a radius below MIN_RADIUS is raised at construction
    // too.
    ResizeTrigger(radius);
}

void SphereTrigger::ResizeTrigger(float newRadius)
{
    radius = std::max(MIN_RADIUS, newRadius);
}

bool SphereTrigger::CheckIntersect(Vector3 point) const
{
    return (point - center()).SquaredLength() <= radius * radius;
}

BoxTrigger::BoxTrigger(const Entity& owner, Transform* posProvider, int userData, Vector3 size, Vector3 offset)
    : TriggerBase(owner, posProvider, userData, offset), halfSize(size * 0.5f)
{}

bool BoxTrigger::CheckIntersect(Vector3 point) const
{
    const Vector3 step = Vector3::Up * VoxelRuntime::VoxelDefineData::CellHeight;  // on its floor he may stand that much lower
    // Local space lets the box turn with its transform, which has to be set here.
    const Vector3 local = posProvider->InverseTransformPoint(point), above = posProvider->InverseTransformPoint(point + step);
    // The raised point counts only against the floor, not the ceiling. With halfSize.y 1, offset.y
    // 0 and a step of 0.5 in local units, a point at -1.2 passes because -0.7 is above -1.
    return std::abs(local.x) <= halfSize.x && std::abs(local.z) <= halfSize.z && local.y <= offset.y + halfSize.y &&
           std::max(local.y, above.y) >= offset.y - halfSize.y;
}

// Height 2 with radius 0.5 gives a halfLen of 0.75. A height no greater than the radius gives 0.
CapsuleTrigger::CapsuleTrigger(const Entity& owner, Transform* posProvider, int userData, float radius, float height,
                               Vector3 offset)
    : TriggerBase(owner, posProvider, userData, offset), radius(radius), sqrRadius(radius * radius),
      halfLen(std::max((height - radius) * 0.5f, 0.0f))  // less one radius, not two: the content is tuned to it
{}

bool CapsuleTrigger::CheckIntersect(Vector3 point) const
{
    return Utility::TriggerUtil::SqrDistPoint2Segment(bottom(), top(), point) <= sqrRadius;
}

void TriggerBase::Describe(TypeBuilder<TriggerBase>& t)
{
    t.Name("Draxen.Game.TriggerBase").Base<Shared>();
    t.Field("ownerId", &TriggerBase::ownerId);
    t.Field("userData", &TriggerBase::userData);
    t.Field("inRange", &TriggerBase::inRange);
    t.Field("active", &TriggerBase::active);
}

void SphereTrigger::Describe(TypeBuilder<SphereTrigger>& t)
{
    t.Name("Draxen.Game.SphereTrigger").Base<TriggerBase>();
    t.Field("radius", &SphereTrigger::radius);
    t.Method("ResizeTrigger", &SphereTrigger::ResizeTrigger);
}

void BoxTrigger::Describe(TypeBuilder<BoxTrigger>& t)
{
    t.Name("Draxen.Game.BoxTrigger").Base<TriggerBase>();
}

void CapsuleTrigger::Describe(TypeBuilder<CapsuleTrigger>& t)
{
    t.Name("Draxen.Game.CapsuleTrigger").Base<TriggerBase>();
    t.Field("radius", &CapsuleTrigger::radius);
}

static const Registered<TriggerBase, SphereTrigger, BoxTrigger, CapsuleTrigger> registered;

}
