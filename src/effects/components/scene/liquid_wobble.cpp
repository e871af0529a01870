/*
 * Tilts a liquid's surface by the motion of its object, as a decaying sine written to shader
 * properties. Each frame, Advance ages the sway and returns the present tilt; Measure then adds
 * the latest movement to the amplitude, which shows from the next frame on. VelmaraLiquidWobble
 * also stirs up waves and writes to a renderer's block, whereas WaterInTank writes to its two
 * surfaces.
 */
#include "effects/components/scene/liquid_wobble.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/property_id.h"

namespace Draxen
{

/// The share of a value that is left after this frame.
static float Remaining(float recovery)
{
    // The clamp keeps a long frame from turning the value's sign. With a recovery of 1, a frame of
    // 0.02 seconds leaves 0.98, and one of a second or more leaves nothing.
    return 1 - Mathx::Clamp01(Time::deltaTime * recovery);
}

/// Measures from here on: appearing in the scene doesn't count as a movement.
void Wobble::OnEnable()
{
    lastPos = transform().position();
    lastRot = transform().eulerAngles();
}

Vector2 Wobble::Advance()
{
    sway.time += Time::deltaTime;
    sway.amplitude *= Remaining(Recovery);
    return sway.amplitude * std::sin(2 * Mathx::Pi * WobbleSpeed * sway.time);
}

Wobble::Motion Wobble::Measure(bool feelsLift)
{
    // Avoids a division by zero. The last pose isn't updated, so movement during such a frame
    // counts in the next one that takes time.
    if (Time::deltaTime == 0) return {};
    const Vector3 position = transform().position(), angles = transform().eulerAngles();
    // The velocity is old minus new, so it points against the movement. The turn is new minus old
    // and isn't divided by time.
    const Motion motion{(std::exchange(lastPos, position) - position) / Time::deltaTime, angles - std::exchange(lastRot, angles)};
    const auto push = [&](int along, int about) {
        // Limits one push, not the sum over several frames. With a `MaxWobble` of 0.03, a velocity
        // of 0.5 and a turn of 1 give 0.03 * 0.7 = 0.021.
        return Mathx::Clamp(MaxWobble * (motion.velocity[along] + 0.2f * motion.angularVelocity[about]), -MaxWobble, MaxWobble);
    };
    const float lift = feelsLift ? push(1, 1) : 0;
    // Each tilt joins the movement along its own axis with the turn about the other horizontal
    // one.
    sway.amplitude += {push(0, 2) + lift, push(2, 0) + lift};
    return motion;
}

void Wobble::Write(PropertyValues& values, Vector2 wobble)
{
    values.SetFloat("_WobbleX"_id, wobble.x);
    values.SetFloat("_WobbleZ"_id, wobble.y);
}

void VelmaraLiquidWobble::Awake()
{
    render = gameObject().GetComponent<Renderer>();
}

void VelmaraLiquidWobble::Update()
{
    if (!render) return;
    // These are references into `agitation`, bound in the order of its fields, so changes last
    // beyond this frame.
    auto& [curMaxSpeed, Addfrequest, Addamplitude, Addspeed] = agitation;
    for (float* value : {&curMaxSpeed, &Addfrequest, &Addamplitude}) *value *= Remaining(Recovery);
    Addspeed *= Remaining(Recovery / 5);

    PropertyValues& block = render->EditBlock();
    Write(block, Advance());
    block.SetFloat("_Wave"_id, DefaultWave + Addfrequest);
    block.SetFloat("_Swing"_id, DefaultAmplitude + Addamplitude);
    block.SetFloat("_Speed"_id, DefaultSpeed + Addspeed);

    const Motion motion = Measure(true);
    const float speed = (motion.angularVelocity + 50 * motion.velocity).Length();
    // After a jolt, slower movement adds nothing until the decaying peak has sunk below it. A
    // speed of 30 that passes adds 2 to the wave, 0.01 to the swing and 0.015 to the speed.
    if (speed <= curMaxSpeed) return;
    curMaxSpeed = speed;
    Addfrequest += speed / 15;
    Addamplitude += speed / 3000;
    Addspeed += speed / 2000;
}

void WaterInTank::Show(Vector2 wobble) const
{
    if (upperSurface) Write(*upperSurface, wobble);
    if (sideSurface) Write(*sideSurface, wobble);
}

void WaterInTank::Update()
{
    Show(Advance());
    // A tank ignores movement up and down and turns about the upright axis.
    Measure(false);
}

void WaterInTank::OnDisable()
{
    // Writes a tilt of zero, as no further update will replace the last one.
    if (upperSurface && sideSurface) Show({});
}

void VelmaraLiquidWobble::Describe(TypeBuilder<VelmaraLiquidWobble>& t)
{
    t.Name("VelmaraLiquidWobble").Base<Component>();
    t.Saved("MaxWobble", &VelmaraLiquidWobble::MaxWobble);
    t.Saved("WobbleSpeed", &VelmaraLiquidWobble::WobbleSpeed);
    t.Saved("Recovery", &VelmaraLiquidWobble::Recovery);
    t.Saved("DefaultWave", &VelmaraLiquidWobble::DefaultWave);
    t.Saved("DefaultAmplitude", &VelmaraLiquidWobble::DefaultAmplitude);
    t.Saved("DefaultSpeed", &VelmaraLiquidWobble::DefaultSpeed);
    // A pooled copy starts its next use at rest. The last pose needs no reset because OnEnable
    // takes it anew.
    t.Method<Access::None>("OnShelved", [](VelmaraLiquidWobble& liquid) { liquid.sway = {}, liquid.agitation = {}; });
}

void WaterInTank::Describe(TypeBuilder<WaterInTank>& t)
{
    t.Name("WaterInTank").Base<Component>();
    t.Saved("MaxWobble", &WaterInTank::MaxWobble);
    t.Saved("WobbleSpeed", &WaterInTank::WobbleSpeed);
    t.Saved("Recovery", &WaterInTank::Recovery);
    t.Saved("upperSurface", &WaterInTank::upperSurface);
    t.Saved("sideSurface", &WaterInTank::sideSurface);
    t.Method<Access::None>("OnShelved", [](WaterInTank& tank) { tank.sway = {}; });
}

static const Registered<VelmaraLiquidWobble, WaterInTank> registered;

}
