/*
 * Defines a colour of four floats and one of four bytes, with the conversions and arithmetic
 * between them. Bytes turn into floats implicitly, but the way back must be spelled out because it
 * clamps and rounds. The operators treat alpha like the other parts, so scaling a colour also
 * scales its opacity.
 */
#pragma once

#include "host/maths/vectors.h"

namespace host
{

struct Color32;

/// Parts from 0 to 1, brighter ones allowed.
struct Color {
    // A default colour is transparent black, whereas the constructor with three parts makes an
    // opaque one.
    float r = 0, g = 0, b = 0, a = 0;

    static const Color White, Black, Gray, Clear, Red, Green, Blue, Yellow, Cyan, Magenta;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    // Only declared here, since Color32 is still incomplete; the body follows once its members are
    // known.
    constexpr Color(Color32 bytes);

    static Color FromHsv(float hue, float saturation, float value);  // each 0 to 1
    void ToHsv(float& hue, float& saturation, float& value) const;
    Color Linear() const, Gamma() const;  // from gamma to linear space, and back
    // The weights add up to 1, so white gives 1. Alpha has no part in it.
    constexpr float Grayscale() const { return 0.299f * r + 0.587f * g + 0.114f * b; }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    static Color Lerp(const Color& a, const Color& b, float t);
    static Color LerpUnclamped(const Color& a, const Color& b, float t);
};

struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 0;

    constexpr Color32() = default;
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    explicit Color32(const Color& color);  // clamped and rounded

    friend constexpr bool operator==(Color32 a, Color32 b) { return a.r == b.r && a.g == b.g && a.b == b.b && a.a == b.a; }
};

constexpr Color::Color(Color32 c) : r(c.r / 255.0f), g(c.g / 255.0f), b(c.b / 255.0f), a(c.a / 255.0f) {}
constexpr Color operator+(const Color& a, const Color& b)
{
    return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a};
}
constexpr Color operator-(const Color& a, const Color& b)
{
    return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a};
}
constexpr Color operator*(const Color& a, const Color& b)
{
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}
constexpr Color operator*(const Color& c, float f)
{
    return {c.r * f, c.g * f, c.b * f, c.a * f};
}
constexpr bool operator==(const Color& a, const Color& b)
{
    // Equality is whatever Vector4 means by it, so a change there reaches colours too.
    return Vector4{a.r, a.g, a.b, a.a} == Vector4{b.r, b.g, b.b, b.a};
}

// Defined outside the class because Color is incomplete within its own body.
inline constexpr Color Color::White{1, 1, 1}, Color::Black{0, 0, 0}, Color::Gray{0.5f, 0.5f, 0.5f}, Color::Clear{0, 0, 0, 0},
    Color::Red{1, 0, 0}, Color::Green{0, 1, 0}, Color::Blue{0, 0, 1}, Color::Yellow{1, 0.92156863f, 0.015686275f},
    Color::Cyan{0, 1, 1}, Color::Magenta{1, 0, 1};

}
