#pragma once

#include <cmath>
#include <cstdint>

namespace host
{

/// Float helpers beyond <cmath>.
struct Mathx {
    static constexpr float Pi = 3.14159265f;
    static constexpr float DegreesToRadians = Pi / 180;
    static constexpr float RadiansToDegrees = 180 / Pi;
    static constexpr float Infinity = __builtin_inff();

    static constexpr float Clamp(float value, float low, float high) { return value < low ? low : value > high ? high : value; }
    static constexpr float Clamp01(float value) { return Clamp(value, 0, 1); }
    static constexpr float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
    static constexpr float LerpUnclamped(float a, float b, float t) { return a + (b - a) * t; }
    static float InverseLerp(float a, float b, float value);  // 0 when a equals b
    static float LerpAngle(float a, float b, float t);        // the short way round
    static float SmoothStep(float from, float to, float t);
    static constexpr float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }

    static float MoveTowards(float current, float target, float maxDelta);
    static float MoveTowardsAngle(float current, float target, float maxDelta);
    static float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime);

    /// One step of a spring that nears its target without passing it, however long the step. `change` leads back from there.
    template <class V>
    static V Spring(V current, V change, V& velocity, float smoothTime, float deltaTime);

    static float DeltaAngle(float from, float to);     // in (-180, 180]
    static float Repeat(float value, float length);    // in [0, length]
    static float PingPong(float value, float length);  // up to length and back
    static bool Approximately(float a, float b);       // relative 1e-6
    static float Perlin(float x, float y);             // about 0 to 1, 0.5 at whole numbers

    /// Drops the fraction. Numbers out of range give the nearest integer, NaN gives 0.
    static constexpr int ToInt(double value)
    {
        if (value >= 2147483647.0) return 2147483647;
        if (value <= -2147483648.0) return -2147483647 - 1;
        return value == value ? static_cast<int>(value) : 0;
    }
    static float Round(float value) { return std::nearbyint(value); }  // halves to even
    static int RoundToInt(float value) { return ToInt(std::nearbyint(value)); }
    static int FloorToInt(float value) { return ToInt(std::floor(value)); }
    static int CeilToInt(float value) { return ToInt(std::ceil(value)); }
    static int NextPowerOfTwo(int value);  // itself when it is one
};

template <class V>
V Mathx::Spring(V current, V change, V& velocity, float smoothTime, float deltaTime)
{
    const float omega = 2 / smoothTime;
    const float x = omega * deltaTime;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const V pull = (velocity + change * omega) * deltaTime;
    velocity = (velocity - pull * omega) * decay;
    return current - change + (change + pull) * decay;
}

}
