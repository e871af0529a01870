/*
 * Holds the float helpers for easing, moving towards a target, angles in degrees, repeating ranges
 * and noise. The angle functions rest on DeltaAngle, which in turn folds its difference with
 * Repeat. Nothing is kept between calls; SmoothDamp leaves its velocity with the caller, who must
 * pass the same one each step.
 */
#include "host/maths/mathx.h"

#include <algorithm>

namespace host
{

namespace
{

float GradientAt(int cellX, int cellY, float x, float y)
{
    uint32_t hash = static_cast<uint32_t>(cellX) * 0x8da6b343u ^ static_cast<uint32_t>(cellY) * 0xd8163841u;
    hash = (hash ^ hash >> 15) * 0x2c1b3c6du;
    hash ^= hash >> 13;
    // Three bits of the hash pick one of eight gradients: which axis weighs fully, and the two
    // signs.
    const float u = hash & 1 ? x : y, v = hash & 1 ? y : x;
    return (hash & 2 ? -u : u) + (hash & 4 ? -v : v) * 0.5f;
}

constexpr float Fade(float t)
{
    // Its first and second derivatives are zero at 0 and 1, so neighbouring cells join without a
    // crease.
    return t * t * t * (t * (t * 6 - 15) + 10);
}

}

float Mathx::InverseLerp(float a, float b, float value)
{
    return a == b ? 0 : Clamp01((value - a) / (b - a));
}

float Mathx::LerpAngle(float a, float b, float t)
{
    // The result isn't wrapped: halfway from 350 to 10 is 360.
    return a + DeltaAngle(a, b) * Clamp01(t);
}

float Mathx::SmoothStep(float from, float to, float t)
{
    t = Clamp01(t);
    t = t * t * (3 - 2 * t);
    return to * t + from * (1 - t);
}

float Mathx::MoveTowards(float current, float target, float maxDelta)
{
    return std::abs(target - current) <= maxDelta ? target : current + Sign(target - current) * maxDelta;
}

float Mathx::MoveTowardsAngle(float current, float target, float maxDelta)
{
    const float delta = DeltaAngle(current, target);
    // Within reach it returns the target as given, otherwise a step along the short way: from 350
    // towards 10 by 5 gives 355.
    return -maxDelta < delta && delta < maxDelta ? target : MoveTowards(current, current + delta, maxDelta);
}

float Mathx::SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime)
{
    // Keeps the division by this time in Spring finite.
    smoothTime = std::max(0.0001f, smoothTime);
    const float change = Clamp(current - target, -maxSpeed * smoothTime, maxSpeed * smoothTime);
    const float next = Spring(current, change, velocity, smoothTime, deltaTime);
    // True while the step stays on its side of the target.
    if ((target > current) != (next > target)) return next;
    // A step of no time mustn't stop a value that is just moving through its target.
    if (deltaTime > 0) velocity = 0;
    return target;  // it would have passed it
}

float Mathx::DeltaAngle(float from, float to)
{
    const float delta = Repeat(to - from, 360);
    return delta > 180 ? delta - 360 : delta;
}

float Mathx::Repeat(float value, float length)
{
    // -1 with length 3 gives 2. Rounding can carry a tiny negative value up to the length itself.
    return Clamp(value - std::floor(value / length) * length, 0, length);
}

float Mathx::PingPong(float value, float length)
{
    return length - std::abs(Repeat(value, length * 2) - length);
}

bool Mathx::Approximately(float a, float b)
{
    // Without this floor two zeros would fail the strict comparison.
    constexpr float nearZero = 1.1e-44f;
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), nearZero);
}

float Mathx::Perlin(float x, float y)
{
    const float floorX = std::floor(x), floorY = std::floor(y);
    const int cellX = ToInt(floorX), cellY = ToInt(floorY);
    // Added as unsigned, so the largest cell wraps around instead of overflowing.
    const int nextX = static_cast<int>(cellX + 1u), nextY = static_cast<int>(cellY + 1u);
    x -= floorX, y -= floorY;
    const float low = LerpUnclamped(GradientAt(cellX, cellY, x, y), GradientAt(nextX, cellY, x - 1, y), Fade(x));
    const float high = LerpUnclamped(GradientAt(cellX, nextY, x, y - 1), GradientAt(nextX, nextY, x - 1, y - 1), Fade(x));
    return 0.5f + LerpUnclamped(low, high, Fade(y)) * 0.66f;
}

int Mathx::NextPowerOfTwo(int value)
{
    // 5 gives 8, and anything up to 1 gives 1. Doubling stops at 2^30, since the next power
    // doesn't fit an int.
    int power = 1;
    while (power < value && power < 1 << 30) power <<= 1;
    return power;
}

}
