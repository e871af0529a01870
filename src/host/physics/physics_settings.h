#pragma once

#include "host/maths/values.h"

namespace host
{

struct PhysicsSettings {
    inline static bool autoSimulation = true;  // false: fixed steps move no colliders and find no contacts
    inline static Vector3 gravity{0, -9.81f, 0};
};

}
