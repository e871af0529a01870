#pragma once

namespace host
{

struct PhysicsSettings {
    inline static bool autoSimulation = true;  // false: fixed steps move no colliders and find no contacts
};

}
