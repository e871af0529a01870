#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// A liquid that sloshes along x and z when its container moves or turns, and calms down again.
class Wobble : public Component
{
public:
    float MaxWobble = 0;    // that one frame can add
    float WobbleSpeed = 1;  // cycles a second
    float Recovery = 0;     // the share that is lost in a second

protected:
    struct Motion {
        Vector3 velocity;         // backwards
        Vector3 angularVelocity;  // degrees a frame
    };

    Wobble(float maxWobble, float recovery) : MaxWobble(maxWobble), Recovery(recovery) {}
    Vector2 Advance();               // returns the wobble to show
    Motion Measure(bool feelsLift);  // and adds it to the wobble
    static void Write(PropertyValues& values, Vector2 wobble);
    void OnEnable() override;
    void Start() override { OnEnable(); }  // an effect gets its place after it was enabled

    struct Sway {
        float time = 0.5f;
        Vector2 amplitude;
    } sway;

private:
    Vector3 lastPos, lastRot;
};

/// On the renderer of a liquid, whose waves also grow with the motion.
class VelmaraLiquidWobble : public Wobble
{
public:
    VelmaraLiquidWobble() : Wobble(0.03f, 3) {}

    float DefaultWave = 100, DefaultAmplitude = 0.04f, DefaultSpeed = 3;

    static void Describe(TypeBuilder<VelmaraLiquidWobble>& t);

protected:
    void Awake() override;
    void Update() override;

private:
    struct Agitation {  // at first
        float curMaxSpeed = 0, Addfrequest = 100, Addamplitude = 0.04f, Addspeed = 3;
    } agitation;
    Ref<Renderer> render;
};

/// On a tank whose surfaces have materials of their own.
class WaterInTank : public Wobble
{
public:
    WaterInTank() : Wobble(0.003f, 1) {}

    Ref<Material> upperSurface, sideSurface;

    static void Describe(TypeBuilder<WaterInTank>& t);

protected:
    void Update() override;
    void OnDisable() override;

private:
    void Show(Vector2 wobble) const;
};

}
