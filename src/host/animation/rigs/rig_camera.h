#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace host
{

class RigAxisProvider;
class RigCamera;

/// Where a rig camera stands and how it looks.
struct RigCameraState {
    Vector3 rawPosition, positionCorrection;
    Quaternion rawOrientation, orientationCorrection;
    Vector3 referenceUp = Vector3::Up;
    float fieldOfView = 60, aspect = 1, nearClip = 0.1f, farClip = 5000;
    float shotQuality = -1;  // not set

    Vector3 position() const { return rawPosition + positionCorrection; }
    Quaternion orientation() const { return rawOrientation * orientationCorrection; }
    static RigCameraState Lerp(const RigCameraState& a, const RigCameraState& b, float t);
};

/// A step of working out a rig camera's state. It stands on the camera's object.
class RigStage : public Component
{
public:
    enum Turn : int { Body, Aim, Noise, Finalize };

    virtual bool IsValid() const { return enabled(); }
    virtual int Stage() const = 0;
    virtual void PrePipelineMutateCameraState(RigCameraState& state, float deltaTime) {}
    virtual void MutateCameraState(RigCameraState& state, float deltaTime) = 0;
    RigCamera* camera() const;

    static void Describe(TypeBuilder<RigStage>& t);
};

/// A camera that a `RigBrain` may choose.
class RigCamera : public Component
{
public:
    int priority = 10;
    Ref<Transform> follow, lookAt;
    float fieldOfView = 60;
    float shotQuality = 0;  // handed on with its state

    /// A negative time step: at once, without damping.
    RigCameraState State(float deltaTime, float aspect) const;
    bool IsLive() const;
    Ref<RigAxisProvider> axisProvider() const;

    /// The one of the highest priority; among equal ones that which came last.
    static RigCamera* Best();

    static void Describe(TypeBuilder<RigCamera>& t);

protected:
    void OnEnable() override { all.push_back(this); }
    void OnDisable() override { std::erase(all, this); }

private:
    mutable std::vector<Ref<RigStage>> stages;  // as they were last found
    inline static std::vector<RigCamera*> all;
};

}
