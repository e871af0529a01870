#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Rocks a prop about its x and z axes.
class RandomWaveThings : public Component
{
public:
    float rotateRange = 10, rotateSpeed = 5;  // degrees to each side, and by the second

    static void Describe(TypeBuilder<RandomWaveThings>& t);

protected:
    void Start() override;
    void Update() override;

private:
    float Rock(float angle, bool& isRising) const;

    Vector3 applyAngle;
    bool rx = false, rz = false;  // the angle is rising
};

/// Gives an animal its controller, and its own moment in the cycle.
class RandomDolphin : public Component
{
public:
    std::string dolphinAni;  // the controller's path
    float speed = 1;

    static void Describe(TypeBuilder<RandomDolphin>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<AnimatorController> controller;
};

}
