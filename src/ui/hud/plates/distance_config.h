#pragma once

#include "core/names.h"
#include "host/maths/mathx.h"

#include <optional>

namespace Draxen::TopLogos
{

/// How plates shrink, fade and vanish with their distance, in metres. Both reach their target at the visible distance.
struct DistanceConfig {
    float scaleDistance = 0, targetScaleValue = 0;
    float alphaDistance = 0, targetAlphaValue = 0;
    float visibleDistance = 60;

    bool operator==(const DistanceConfig&) const = default;

    /// None for a plate that is hidden. `depth` is in front of the camera.
    std::optional<float> ScaleAt(float depth, float dis2Player, bool visibleInFar, float forceHideDis) const
    {
        const bool isTooFar = (dis2Player >= visibleDistance && !visibleInFar) || (forceHideDis > 0 && dis2Player > forceHideDis);
        if (isTooFar || !(depth > 0)) return std::nullopt;
        return visibleDistance > scaleDistance ? Ramp(depth, scaleDistance, targetScaleValue) : 1;
    }

    float AlphaAt(float dis2Player) const { return Ramp(dis2Player, alphaDistance, targetAlphaValue); }

private:
    float Ramp(float distance, float start, float target) const
    {
        return distance <= start ? 1 : Mathx::Clamp01(Mathx::Lerp(1, target, (distance - start) / (visibleDistance - start)));
    }
};

}
