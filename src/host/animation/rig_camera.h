#pragma once

#include "host/object/callback.h"
#include "host/object/values.h"
#include "host/scene/component.h"

#include <string>
#include <vector>

namespace host
{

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

/// Gives the axes of a rig camera their input by number.
class RigAxisProvider
{
public:
    virtual ~RigAxisProvider() = default;
    virtual float AxisValue(int axis) = 0;
};

/// A value that input moves.
struct RigAxis {
    float value = 0;
    float minimum = 0, maximum = 1;
    bool wraps = false, inverts = false;
    float maxSpeed = 1;  // by the second, at full input
    float accelerationTime = 0, decelerationTime = 0;
    std::string input;  // asked of `getInput`, unless there is a provider

    Ref<RigAxisProvider> provider;
    int providerAxis = 0;

    /// Who answers for an axis by its name.
    inline static Callback<float(std::string_view)> getInput;

    bool Update(float deltaTime);  // whether input moved it
    void Validate();               // brings senseless settings in order
    float Limited(float value) const;

    float speed = 0;  // just now

    static void Describe(TypeBuilder<RigAxis>& t);
};

/// Leads an axis back once it has been left alone.
struct RigRecentering {
    bool enabled = false;
    float waitTime = 1, recenteringTime = 2;

    void Cancel() { idle = 0; }
    void Run(RigAxis& axis, float deltaTime, float center);
    void Validate();

    float idle = 0, velocity = 0;  // since input moved the axis

    static void Describe(TypeBuilder<RigRecentering>& t);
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
