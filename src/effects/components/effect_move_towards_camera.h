#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen::ParticleEffect
{

/// What is moved back to its own place before each frame's shift.
class ShiftedEffect : public Component
{
protected:
    void Shift(const Camera& camera, float distance);

private:
    Vector3 restPosition, shiftedPosition;  // local. An animation, the owner or another one may have moved it since
};

/// Shifts an effect horizontally towards the world camera, so that it is drawn in front of the body that it belongs to.
class EffectMoveTowardsCamera : public ShiftedEffect
{
public:
    float distance = 0;
    bool useAnimation = false;  // an animation sets its position each frame

    static void Describe(TypeBuilder<EffectMoveTowardsCamera>& t);

protected:
    void Start() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    Vector3 startPosition;
};

/// The same from a rest position beside its parent.
class EffectMoveTowardsCameraNew : public ShiftedEffect
{
public:
    void InitStartPosition();

    float distance = 0;
    bool useAnimation = false;
    bool startPositionInited = false;
    Vector3 startPositionRelative;  // to the parent's position in the world
    bool isRoot = false;

    static void Describe(TypeBuilder<EffectMoveTowardsCameraNew>& t);

protected:
    void LateUpdate() override;
    void OnDestroy() override;

private:
    Vector3 RestPosition() const;
};

}
