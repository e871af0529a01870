#pragma once

#include "core/names.h"
#include "host/maths/quaternion.h"
#include "host/scene/component.h"

#include <optional>
#include <vector>

namespace Draxen::Game
{

/// Lets a component work at most 30 times a second.
class PlatformTick
{
public:
    float Take();  // the seconds gathered when a tick is due, else 0; call it once a frame

private:
    float tickPassed = 0;
};

/// Makes a set piece seem to travel: it stays where it is, while the scenery takes the inverse of an animated motion.
class MovablePlatform : public Component
{
public:
    static inline Quaternion platformRotation, platformInvRotation;  // identity while no platform runs

    Ref<Transform> aniRoot;              // its local motion is the platform's
    Ref<Transform> loopRoot, loopRoot2;  // the scenery, and optionally its continuation
    Ref<Transform> distantRoot;          // optional; it only turns
    bool autoCameraRotation = true;      // the camera turns with the platform, else by `cameraRotation`
    Vector3 cameraRotation;
    bool active = false;
    float speed = 1;        // of the animation
    float windFactor = 15;  // wind on dynamic bones for each unit moved in a tick

    static void Describe(TypeBuilder<MovablePlatform>& t);

protected:
    void Start() override;
    void LateUpdate() override;
    void OnDisable() override;

private:
    void ApplySpeed();
    void Publish(Vector3 displacement);
    void Blow(Vector3 displacement);

    Ref<Animator> animator;
    Ref<ClipPlayer> clipPlayer;
    Vector3 startPosition;
    std::optional<Vector3> lastDisplacement = Vector3();  // none after it was hidden
    Quaternion startRotationInv;
    Vector3 loopOffset;  // from `loopRoot` to `loopRoot2`
    PlatformTick tick;
};

/// Keeps an object turned against the running platform.
class RotateWithPlatform : public Component
{
public:
    static void Describe(TypeBuilder<RotateWithPlatform>& t);

protected:
    void LateUpdate() override;

private:
    PlatformTick tick;
};

/// Scrolls a column of copies of a template along its local y, wrapping around.
class MovablePipe : public Component
{
public:
    Ref<GameObject> prefab;
    float pipeLength = 0;
    float pipeCount = 0;  // a fraction rounds up
    float moveSpeed = 0;

    static void Describe(TypeBuilder<MovablePipe>& t);

protected:
    void Start() override;
    void Update() override;

private:
    std::vector<Ref<Transform>> pipes;
    PlatformTick tick;
};

}
