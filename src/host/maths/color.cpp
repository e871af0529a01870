/*
 * Converts colours between RGB and HSV, between gamma and linear space and from floats to bytes,
 * and blends them. The byte colour is also registered here with its four saved parts.
 */
#include "host/maths/color.h"

#include "host/object/describe.h"

namespace host
{

namespace
{

float ToLinear(float c)
{
    // The sRGB curve: a straight piece near black, then a power. ToGamma switches at the matching
    // point, as 0.04045 / 12.92 is about 0.0031308.
    return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f);
}

float ToGamma(float c)
{
    return c <= 0.0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f;
}

}

Color Color::FromHsv(float hue, float saturation, float value)
{
    const float sector = Mathx::Repeat(hue, 1) * 6;
    const auto part = [&](float offset) {
        const float k = std::fmod(offset + sector, 6.0f);
        // Hue 1/3 is sector 2: k is 1 for red, 5 for green and 3 for blue, so at full saturation
        // only green keeps the value.
        return value - value * saturation * Mathx::Clamp01(std::min(k, 4 - k));
    };
    return {part(5), part(3), part(1)};
}

void Color::ToHsv(float& hue, float& saturation, float& value) const
{
    value = std::max(r, std::max(g, b));
    const float range = value - std::min(r, std::min(g, b));
    saturation = value == 0 ? 0 : range / value;
    // Greys have no hue, and the division below would be by zero.
    if (range == 0) {
        hue = 0;
        return;
    }
    // Magenta has sector -1 from red, which wraps to 5 and gives hue 5/6.
    const float sector = value == r ? (g - b) / range : value == g ? 2 + (b - r) / range : 4 + (r - g) / range;
    hue = (sector < 0 ? sector + 6 : sector) / 6;
}

Color Color::Linear() const
{
    return {ToLinear(r), ToLinear(g), ToLinear(b), a};
}

Color Color::Gamma() const
{
    return {ToGamma(r), ToGamma(g), ToGamma(b), a};
}

Color Color::Lerp(const Color& a, const Color& b, float t)
{
    return LerpUnclamped(a, b, Mathx::Clamp01(t));
}

Color Color::LerpUnclamped(const Color& a, const Color& b, float t)
{
    return a + (b - a) * t;
}

Color32::Color32(const Color& color)
{
    const auto byte = [](float part) { return static_cast<uint8_t>(Mathx::RoundToInt(Mathx::Clamp01(part) * 255)); };
    *this = {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

static void Describe(TypeBuilder<Color32>& t)
{
    t.Name("Host.Color32");
    t.Saved("r", &Color32::r);
    t.Saved("g", &Color32::g);
    t.Saved("b", &Color32::b);
    t.Saved("a", &Color32::a);
}

static const Registered<Color32> registered;

}
