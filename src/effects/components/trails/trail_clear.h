#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Clears the trail of its object when the object jumps, so that no streak is drawn across the jump.
class TrailClear : public Component
{
public:
    float clipDistance = 10;  // moving further than its square in one frame is a jump; existing assets rely on that

protected:
    void OnEnable() override;
    void Update() override;
    virtual void Clear() = 0;

private:
    Vector3 lastPos;
};

class TrailRendererClear : public TrailClear
{
public:
    static void Describe(TypeBuilder<TrailRendererClear>& t);

protected:
    void Clear() override;
};

class ParticleSystemTrailClear : public TrailClear
{
public:
    static void Describe(TypeBuilder<ParticleSystemTrailClear>& t);

protected:
    void Clear() override;
};

}
