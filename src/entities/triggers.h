#pragma once

#include "entities/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// A volume that follows a transform of an entity. The entity manager tests the main player's position against it.
class TriggerBase : public Shared
{
public:
    virtual bool CheckIntersect(Vector3 point) const = 0;  // the surface is inside
    virtual bool IsValid() const { return static_cast<bool>(posProvider); }

    static void Describe(TypeBuilder<TriggerBase>& t);

    const int ownerObject;  // the owner's `Id()`: another entity may take over its `id`
    uint32_t ownerId;
    int userData;          // the type that the owner chose; reported with enter and exit
    bool inRange = false;  // at the last test
    bool active = true;    // an inactive one counts as left

    Ref<Transform> posProvider;
    Vector3 offset;

protected:
    TriggerBase(const Entites::Entity& owner, Transform* posProvider, int userData, Vector3 offset);

    Vector3 center() const;  // the offset is along the world's axes
};

class SphereTrigger : public TriggerBase
{
public:
    static constexpr float MIN_RADIUS = 0.1f;

    SphereTrigger(const Entites::Entity& owner, Transform* posProvider, int userData, float radius, Vector3 offset);

    using TriggerBase::center;
    bool CheckIntersect(Vector3 point) const override;
    void ResizeTrigger(float newRadius);

    static void Describe(TypeBuilder<SphereTrigger>& t);

    float radius = 0;
};

/// Turns and scales with its transform. Of the offset only the height counts.
class BoxTrigger : public TriggerBase
{
public:
    BoxTrigger(const Entites::Entity& owner, Transform* posProvider, int userData, Vector3 size, Vector3 offset);

    bool CheckIntersect(Vector3 point) const override;

    static void Describe(TypeBuilder<BoxTrigger>& t);

    Vector3 halfSize;
};

/// Always upright.
class CapsuleTrigger : public TriggerBase
{
public:
    CapsuleTrigger(const Entites::Entity& owner, Transform* posProvider, int userData, float radius, float height,
                   Vector3 offset);

    using TriggerBase::center;
    Vector3 top() const { return center() + Vector3::Up * halfLen; }
    Vector3 bottom() const { return center() - Vector3::Up * halfLen; }
    bool CheckIntersect(Vector3 point) const override;

    static void Describe(TypeBuilder<CapsuleTrigger>& t);

    float radius;
    float sqrRadius;  // compared with squared distances
    float halfLen;    // of the axis
};

}
