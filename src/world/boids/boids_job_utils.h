#pragma once

#include "world/boids/trajectory_path.h"

#include <bit>
#include <span>

// Plain functions for the flocks' jobs.

namespace Draxen::Boids
{

/// The random numbers of one boid: the same index always gives the same ones.
class BoidRandom
{
public:
    explicit BoidRandom(int index) : state(static_cast<uint32_t>(index) * 13131 + 13131) { Step(); }

    float NextFloat()  // from 0 to below 1
    {
        const float value = std::bit_cast<float>(0x3F800000 | state >> 9) - 1;
        Step();
        return value;
    }

    /// Of length 1; a flat one is horizontal.
    Vector3 UnitVector(bool flat)
    {
        const float z = flat ? 0 : 2 * NextFloat() - 1;
        const float angle = 2 * Mathx::Pi * NextFloat();
        if (flat) return {std::cos(angle), 0, std::sin(angle)};
        const float radius = std::sqrt(1 - z * z);
        return {radius * std::cos(angle), radius * std::sin(angle), z};
    }

    /// Evenly in the unit sphere, or flat in the unit disc.
    Vector3 InsideUnit(bool flat)
    {
        const Vector3 direction = UnitVector(flat);
        return direction * (flat ? std::sqrt(NextFloat()) : std::pow(NextFloat(), 1 / 3.0f));
    }

private:
    void Step()
    {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
    }

    uint32_t state;
};

/// A fixed number from 0 to below 1 for each boid, which needs no storage.
inline float Variety(int index, float factor)
{
    const float value = static_cast<float>(index) * factor;
    return value - static_cast<float>(static_cast<int>(value));
}

/// A copy of a path, and the stretch behind its moving point over which the boids' targets are spread.
struct TraceStretch {
    /// A place between the second and the third of four control points.
    struct Place {
        Vector3 a, b, c, d;
        float amount;

        Vector3 position() const { return Utility::TrajectoryPath::EvaluatePosition(a, b, c, d, amount); }
        Vector3 tangent() const { return Utility::TrajectoryPath::EvaluateTangent(a, b, c, d, amount); }
    };

    std::span<const Vector3> points;
    std::span<const float> lengths;  // of the section behind each point
    float totalLength;
    float rangeStart, rangeLength;  // the part of the path that is played
    float tracePos;                 // of the moving point, in that part
    float targetLength;

    static float Wrap(float offset, float length) { return offset - std::floor(offset / length) * length; }

    Place At(float offset) const
    {
        const size_t count = points.size();
        float rest = Wrap(offset, totalLength);
        size_t section = 0;
        while (section < count && rest >= lengths[section]) rest -= lengths[section++];
        if (section == count) section = 0;  // rounding at the very end
        const auto point = [&](size_t ahead) { return points[(section + ahead) % count]; };
        return {point(count - 1), point(0), point(1), point(2), lengths[section] > 0 ? rest / lengths[section] : 0};
    }

    Place Behind(float share) const { return At(rangeStart + Wrap(tracePos - share * targetLength, rangeLength)); }
};

}
