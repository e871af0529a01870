/*
 * Moves a value by input within its bounds and leads it back to a centre after a time without
 * input. `Update` turns input into a speed and the speed into a step; `Run` changes the same
 * value, but only once `idle` has reached the wait. `idle` grows in `Run` alone, so whoever sees
 * input must call `Cancel` to start the wait again.
 */
#include "host/animation/rigs/rig_axis.h"

#include "host/maths/values.h"
#include "host/object/describe.h"

namespace host
{

void RigAxis::Validate()
{
    maximum = std::max(minimum, maximum);
    maxSpeed = std::max(0.0f, maxSpeed);
    accelerationTime = std::max(0.0f, accelerationTime);
    decelerationTime = std::max(0.0f, decelerationTime);
    // Comes last, as it needs the bounds in order.
    value = Limited(value);
}

float RigAxis::Limited(float v) const
{
    const float range = maximum - minimum;
    return wraps && range > 0 ? minimum + Mathx::Repeat(v - minimum, range) : Mathx::Clamp(v, minimum, maximum);
}

bool RigAxis::Update(float deltaTime)
{
    // A provider takes precedence over the named input; with neither, the axis slows down as if
    // let go.
    float wanted = provider ? provider->AxisValue(providerAxis) : input.empty() ? 0 : getInput(input);
    if (inverts) wanted = -wanted;
    const float target = wanted * maxSpeed;
    const float time = std::fabs(target) > std::fabs(speed) ? accelerationTime : decelerationTime;
    speed = time > 0 ? Mathx::MoveTowards(speed, target, maxSpeed / time * std::max(0.0f, deltaTime)) : target;
    // A negative time step counts as zero here, so the value never runs backwards in time.
    value = Limited(value + speed * std::max(0.0f, deltaTime));
    return wanted != 0;
}

void RigRecentering::Validate()
{
    waitTime = std::max(0.0f, waitTime);
    recenteringTime = std::max(0.0f, recenteringTime);
}

void RigRecentering::Run(RigAxis& axis, float deltaTime, float center)
{
    if (!enabled || deltaTime < 0) return;
    // With a wait of 1 and steps of 0.5, the second call already moves the axis.
    idle += deltaTime;
    if (idle < waitTime) {
        velocity = 0;
        return;
    }
    const float range = axis.maximum - axis.minimum;
    float way = center - axis.value;
    if (axis.wraps && range > 0) way -= std::round(way / range) * range;  // the short one
    const float target = axis.value + way;
    // A `recenteringTime` of zero puts the axis on its target at once.
    axis.value =
        axis.Limited(recenteringTime > 0 && deltaTime > 0
                         ? Mathx::SmoothDamp(axis.value, target, velocity, recenteringTime / 3, Mathx::Infinity, deltaTime)
                         : target);
}

void RigAxis::Describe(TypeBuilder<RigAxis>& t)
{
    // The speed, the provider and its axis number aren't saved, so they have to be set while
    // running.
    t.Name("Host.RigAxis");
    t.Saved("value", &RigAxis::value);
    t.Saved("minimum", &RigAxis::minimum);
    t.Saved("maximum", &RigAxis::maximum);
    t.Saved("wraps", &RigAxis::wraps);
    t.Saved("inverts", &RigAxis::inverts);
    t.Saved("maxSpeed", &RigAxis::maxSpeed);
    t.Saved("accelerationTime", &RigAxis::accelerationTime);
    t.Saved("decelerationTime", &RigAxis::decelerationTime);
    t.Saved("input", &RigAxis::input);
}

void RigRecentering::Describe(TypeBuilder<RigRecentering>& t)
{
    t.Name("Host.RigRecentering");
    t.Saved("enabled", &RigRecentering::enabled);
    t.Saved("waitTime", &RigRecentering::waitTime);
    t.Saved("recenteringTime", &RigRecentering::recenteringTime);
}

static const Registered<RigAxis, RigRecentering> registered;

}
