/*
 * Draws its numbers from one shared xorshift state of four words, so an extra draw anywhere shifts
 * all results that follow.
 */
#include "host/scene/random.h"

namespace host
{

namespace
{

struct Generator {
    uint32_t state[4];

    explicit Generator(uint32_t seed)
    {
        for (uint32_t& word : state) {
            word = seed;
            // The `+ 1` keeps seed 0 from filling the state with zeros, which the generator could
            // never leave: its words begin 0, 1.
            seed = seed * 1812433253u + 1;
        }
    }

    uint32_t Next()
    {
        const uint32_t t = state[0] ^ state[0] << 11;
        state[0] = state[1], state[1] = state[2], state[2] = state[3];
        return state[3] ^= state[3] >> 19 ^ t ^ t >> 8;
    }
};

Generator generator(0);

}

void Random::Seed(int seed)
{
    generator = Generator(static_cast<uint32_t>(seed));
}

float Random::Value()
{
    return static_cast<float>(generator.Next() & 0xffffff) / 0xffffff;
}

int Random::Range(int low, int high)
{
    if (low == high) return low;
    const uint32_t from = static_cast<uint32_t>(low), to = static_cast<uint32_t>(high);
    // Unsigned arithmetic holds spans wider than `int`. Downwards, (5, 2) has the span 3 and gives
    // 5, 4 or 3.
    const uint32_t step = generator.Next() % (low < high ? to - from : from - to);
    return static_cast<int>(low < high ? from + step : from - step);
}

float Random::Range(float low, float high)
{
    const float t = Value();
    return low * (1 - t) + high * t;
}

Vector3 Random::InsideUnitSphere()
{
    const float height = Range(-1.0f, 1.0f);
    const float angle = Range(0.0f, 2 * Mathx::Pi);
    // The cube root spreads the points evenly over the volume; a plain `Value()` would crowd them
    // at the centre.
    const float radius = std::cbrt(Value());
    const float ring = std::sqrt(1 - height * height);
    return Vector3{ring * std::cos(angle), ring * std::sin(angle), height} * radius;
}

Quaternion Random::Rotation()
{
    const float share = Value();
    const float a = Range(0.0f, 2 * Mathx::Pi), b = Range(0.0f, 2 * Mathx::Pi);
    // The squares of `r` and `s` add up to 1, so the quaternion has unit length.
    const float r = std::sqrt(1 - share), s = std::sqrt(share);
    return {r * std::sin(a), r * std::cos(a), s * std::sin(b), s * std::cos(b)};
}

}
