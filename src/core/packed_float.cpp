/*
 * Converts between 32-bit floats and the packed formats by moving exponent and mantissa into place
 * and shifting the exponent between the two biases. Pack and Unpack do this for each format, and
 * the colour and normal methods join several packed numbers in one word.
 */
#include "core/packed_float.h"

namespace Draxen::Utility
{

namespace
{

constexpr uint32_t ExponentShift = 112;  // between the biases of a float, 127, and of the small formats, 15

float Unpack(uint32_t sign, uint32_t exponentAndMantissa)
{
    // The half float 0x3C00 arrives with exponent 15, and 15 + 112 = 127 makes it 1. The largest
    // exponent is 31 + 112 = 143, so the sum never carries into the sign.
    return __builtin_bit_cast(float, (sign << 31 | exponentAndMantissa) + (ExponentShift << 23));
}

/// Exponent and mantissa in a format with that many mantissa bits.
uint32_t Pack(FloatIEEE value, uint32_t mantissaBits)
{
    // Whatever is below 2^-14 becomes 0.
    if (value.exponent() <= ExponentShift) return 0;
    // From 65536 up, infinity and NaN included, the result is clamped: with 10 mantissa bits to
    // 0x7BFF, which is 65504.
    if (value.exponent() > ExponentShift + 30) return (31u << mantissaBits) - 1;  // the largest finite number
    return (value.exponent() - ExponentShift) << mantissaBits | value.mantissa() >> (23 - mantissaBits);
}

FloatIEEE Positive(float value)
{
    // NaN fails the comparison too and becomes 0.
    return FloatIEEE(value > 0 ? value : 0.0f);
}

}

float PackedFloat::UF11ToF32(uint32_t bits)
{
    return Unpack(0, (bits & 0x7ff) << 17);
}
float PackedFloat::UF10ToF32(uint32_t bits)
{
    return Unpack(0, (bits & 0x3ff) << 18);
}
float PackedFloat::F16ToF32(uint32_t bits)
{
    return Unpack(bits >> 15 & 1, (bits & 0x7fff) << 13);
}

uint32_t PackedFloat::F32ToUF11(float value)
{
    return Pack(Positive(value), 6);
}
uint32_t PackedFloat::F32ToUF10(float value)
{
    return Pack(Positive(value), 5);
}

uint16_t PackedFloat::F32ToF16(float value)
{
    const FloatIEEE parts(value);
    const uint32_t packed = Pack(parts, 10);
    // The sign is dropped with a zero, or a tiny negative number would read back as -2^-15.
    return static_cast<uint16_t>(packed ? parts.sign() << 15 | packed : 0);
}

Color PackedFloat::R11G11B10ToColor(uint32_t bits)
{
    // Red lies in the low 11 bits, green in the next 11 and blue in the top 10. Each reader masks
    // off the bits above its own.
    return {UF11ToF32(bits), UF11ToF32(bits >> 11), UF10ToF32(bits >> 22)};
}

uint32_t PackedFloat::ColorToR11G11B10(const Color& color)
{
    return F32ToUF11(color.r) | F32ToUF11(color.g) << 11 | F32ToUF10(color.b) << 22;
}

uint32_t PackedFloat::PackNormal(Vector3 dir)
{
    const Vector3 normal = dir.Normalized();
    return F32ToF16(normal.x) | static_cast<uint32_t>(F32ToF16(normal.z)) << 16;
}

Vector3 PackedFloat::UnpackNormal(uint32_t bits)
{
    const float x = F16ToF32(bits), z = F16ToF32(bits >> 16);
    return {x, std::sqrt(1 - x * x - z * z), z};
}

}
