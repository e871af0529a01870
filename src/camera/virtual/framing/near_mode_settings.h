#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen::Game
{

/// Stands on the root of the close-up framings. Its children are named by body type, and theirs are the framings in order.
class NearModeSetting : public Component
{
public:
    AnimationCurve cameraLerpCurve;  // the share of the way that a frame covers, by the time since the change

    static void Describe(TypeBuilder<NearModeSetting>& t);
};

/// One close-up framing of the main player.
class NearModeDisplayCameraSetting : public Component
{
public:
    float fov = 30;
    float dis = 10;
    Vector3 lookAtOffset;
    Quaternion rotation;
    Vector3 posDelta;  // added to the player's forward direction, in its own frame, to give the side seen from

    static void Describe(TypeBuilder<NearModeDisplayCameraSetting>& t);
};

}
