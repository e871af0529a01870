#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace QXV3::UniversalParticleSystem
{

/// Improved Perlin noise, from about -1 to 1 and 0 at whole numbers. `Mathx::Perlin` is another noise.
class Perlin
{
public:
    static constexpr int Period = 256;  // along each axis

    static float Noise(float x);
    static float Noise(float x, float y);
    static float Noise(float x, float y, float z);
    static float Noise(Vector2 at) { return Noise(at.x, at.y); }
    static float Noise(Vector3 at) { return Noise(at.x, at.y, at.z); }

    /// Each octave is twice as fine and half as strong as the one before it.
    template <class Coordinates>
    static float Fbm(Coordinates at, int octaves)
    {
        float sum = 0, weight = 0.5f;
        for (int i = 0; i < octaves; ++i, at *= 2, weight /= 2) sum += weight * Noise(at);
        return sum;
    }
};

}
