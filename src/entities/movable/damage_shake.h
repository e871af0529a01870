#pragma once

#include "entities/names.h"
#include "host/maths/vectors.h"

#include <optional>

namespace Draxen::Entites
{

/// The jolt of a model that has been hit, along the curves of the main player's configuration.
struct DamageShake {
    int curveId = 0;  // from 1; 0 while none runs
    float ratio = 0;
    double startTime = 0;
    float duration = 0;
    bool knockDown = false;  // up and down, by a curve of its own
    Vector3 right, forward;  // the attacker's

    bool IsRunning() const { return curveId != 0; }
    bool IsOver() const;
    std::optional<Vector3> Displacement(const MainPlayerConfig& config) const;  // now; none without such a curve
};

}
