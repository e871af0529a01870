/*
 * Colour maths without state, for grading and for packed colours. ComputeColorBalance chains the
 * two functions above it: a shifted white becomes cone responses, and daylight divided by these
 * gives the scale.
 */
#include "render/postprocess/effects/color_utilities.h"

namespace Draxen::PostProcessing::ColorUtilities
{

namespace LogC
{
constexpr float cut = 0.011361f, a = 5.555556f, b = 0.047996f, c = 0.244161f, d = 0.386036f, e = 5.301883f, f = 0.092819f;
}

float GammaToLinear(float value)
{
    return Color(value, 0, 0).Linear().r;
}

float LinearToGamma(float value)
{
    return Color(value, 0, 0).Gamma().r;
}

float StandardIlluminantY(float x)
{
    return 2.87f * x - 3 * x * x - 0.275095f;
}

Vector3 CIExyToLMS(float x, float y)
{
    const Vector3 xyz{x / y, 1, (1 - x - y) / y};
    return {Vector3::Dot({0.7328f, 0.4296f, -0.1624f}, xyz), Vector3::Dot({-0.7036f, 1.6975f, 0.0061f}, xyz),
            Vector3::Dot({0.0030f, 0.0136f, 0.9834f}, xyz)};
}

Vector3 ComputeColorBalance(float temperature, float tint)
{
    // The cone responses of the unshifted white, x = 0.31271 and y = 0.32902, so temperature 0 and
    // tint 0 give factors of about 1.
    constexpr Vector3 daylight{0.949237f, 1.03542f, 1.08728f};
    const float warmth = temperature / 60;
    // The two directions differ in reach: a temperature of 60 gives x = 0.26271, and -60 gives
    // 0.41271.
    const float x = 0.31271f - warmth * (warmth < 0 ? 0.1f : 0.05f);
    const Vector3 white = CIExyToLMS(x, StandardIlluminantY(x) + tint / 60 * 0.05f);
    return {daylight.x / white.x, daylight.y / white.y, daylight.z / white.z};
}

Vector3 ColorToLift(const Vector4& color)
{
    // Taking out the luma leaves only the tint, so any grey gives 0 before w shifts all three
    // channels alike.
    const float luma = Vector3::Dot({0.2126f, 0.7152f, 0.0722f}, color.XYZ());
    return color.XYZ() + Vector3::One * (color.w - luma);
}

Vector3 ColorToGain(const Vector4& color)
{
    return ColorToLift(color) + Vector3::One;
}

Vector3 ColorToInverseGamma(const Vector4& color)
{
    // The floor prevents a division by zero and limits the result to 1000.
    const Vector3 gamma = Vector3::Max(ColorToGain(color), Vector3::One * 0.001f);
    return {1 / gamma.x, 1 / gamma.y, 1 / gamma.z};
}

float LinearToLogC(float x)
{
    using namespace LogC;
    return x > cut ? c * std::log10(a * x + b) + d : e * x + f;
}

float LogCToLinear(float x)
{
    using namespace LogC;
    // The threshold is cut sent through the straight part, about 0.153, where the two branches
    // meet.
    return x > e * cut + f ? (std::pow(10.0f, (x - d) / c) - b) / a : (x - f) / e;
}

uint32_t ToHex(const Color& color)
{
    uint32_t hex = 0;
    // Alpha goes in first and so ends in the top byte: opaque red gives 0xFFFF0000. Clamping keeps
    // a part from spilling into its neighbour.
    for (const float part : {color.a, color.r, color.g, color.b})
        hex = hex << 8 | static_cast<uint32_t>(Mathx::ToInt(Mathx::Clamp01(part) * 255));
    return hex;
}

Color ToRGBA(uint32_t hex)
{
    const auto byte = [hex](int shift) { return static_cast<uint8_t>(hex >> shift); };
    return Color32(byte(16), byte(8), byte(0), byte(24));
}

}
