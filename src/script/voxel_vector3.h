/*
 * Holds a voxel position as three 32-bit integers and converts it to and from world coordinates
 * relative to a minimum corner. The conversions work on one axis and are repeated for all three.
 * Sums, differences and products are formed in 64 bits and then clamped, so a coordinate that
 * grows too large stays at the limit instead of wrapping.
 */
#pragma once

#include "host/maths/values.h"

#include <string>

namespace VoxelRuntime
{

/// A place in the voxel world: hundredths of a world unit from the scene's minimum corner.
struct VoxelVector3 {
    int32_t x = 0, y = 0, z = 0;

    constexpr VoxelVector3() = default;
    constexpr VoxelVector3(int32_t x, int32_t y, int32_t z) : x(x), y(y), z(z) {}
    // Takes the components as they are, without the factor 100 or the minimum; `FromWorld` applies
    // both.
    explicit constexpr VoxelVector3(host::Vector3 v)
        : x(host::Mathx::ToInt(v.x)), y(host::Mathx::ToInt(v.y)), z(host::Mathx::ToInt(v.z))
    {}

    /// What lies below the minimum counts as on it.
    static constexpr int32_t FromWorld(float value, float minimum)
    {
        // With a minimum of 10, 12.5 becomes 250 and `ToWorld` gives 12.5 again; 9 would be -100
        // and becomes 0.
        const int32_t voxel = host::Mathx::ToInt((value - minimum) * 100);
        return voxel < 0 ? 0 : voxel;
    }
    static constexpr float ToWorld(int32_t voxel, float minimum) { return static_cast<float>(voxel) / 100 + minimum; }
    static constexpr VoxelVector3 FromWorld(host::Vector3 v, host::Vector3 minimum)
    {
        return {FromWorld(v.x, minimum.x), FromWorld(v.y, minimum.y), FromWorld(v.z, minimum.z)};
    }
    constexpr host::Vector3 ToWorld(host::Vector3 minimum) const
    {
        return {ToWorld(x, minimum.x), ToWorld(y, minimum.y), ToWorld(z, minimum.z)};
    }

    friend constexpr VoxelVector3 operator*(VoxelVector3 a, int32_t f)
    {
        return {Fit(int64_t(a.x) * f), Fit(int64_t(a.y) * f), Fit(int64_t(a.z) * f)};
    }
    friend constexpr VoxelVector3 operator+(VoxelVector3 a, VoxelVector3 b)
    {
        return {Fit(int64_t(a.x) + b.x), Fit(int64_t(a.y) + b.y), Fit(int64_t(a.z) + b.z)};
    }
    friend constexpr VoxelVector3 operator-(VoxelVector3 a, VoxelVector3 b)
    {
        return {Fit(int64_t(a.x) - b.x), Fit(int64_t(a.y) - b.y), Fit(int64_t(a.z) - b.z)};
    }
    friend constexpr bool operator==(VoxelVector3, VoxelVector3) = default;

    host::Vector3 GetDirection() const { return host::Vector3{float(x), float(y), float(z)}.Normalized(); }
    float GetMagnitude() const;
    std::string ToString() const;

private:
    // The largest product of two 32-bit values is 2^62, so the 64-bit input can't overflow.
    // 2000000000 + 2000000000 comes out as 2147483647.
    static constexpr int32_t Fit(int64_t v)
    {
        return static_cast<int32_t>(v > INT32_MAX ? INT32_MAX : v < INT32_MIN ? INT32_MIN : v);
    }
};

}
