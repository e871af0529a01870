#pragma once

#include "host/object/callback.h"
#include "host/object/object.h"

#include <string>

namespace host
{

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

    /// Returns the input of an axis by its name.
    inline static Callback<float(std::string_view)> getInput;

    bool Update(float deltaTime);  // whether input moved it
    void Validate();               // corrects settings that make no sense
    float Limited(float value) const;

    float speed = 0;  // at the moment

    static void Describe(TypeBuilder<RigAxis>& t);
};

/// Leads an axis back once it has been left alone.
struct RigRecentering {
    bool enabled = false;
    float waitTime = 1, recenteringTime = 2;

    void Cancel() { idle = 0; }
    void Run(RigAxis& axis, float deltaTime, float center);
    void Validate();

    float idle = 0;  // seconds since input moved the axis
    float velocity = 0;

    static void Describe(TypeBuilder<RigRecentering>& t);
};

}
