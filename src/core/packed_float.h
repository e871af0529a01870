#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen::Utility
{

/// The parts of a float.
struct FloatIEEE {
    uint32_t bytes = 0;

    constexpr explicit FloatIEEE(float value) : bytes(__builtin_bit_cast(uint32_t, value)) {}
    constexpr FloatIEEE(uint32_t sign, uint32_t mantissa, uint32_t exponent)
        : bytes((sign & 1) << 31 | (exponent & 0xff) << 23 | (mantissa & 0x7fffff))
    {}

    constexpr float value() const { return __builtin_bit_cast(float, bytes); }
    constexpr uint32_t sign() const { return bytes >> 31; }
    constexpr uint32_t mantissa() const { return bytes & 0x7fffff; }
    constexpr uint32_t exponent() const { return bytes >> 23 & 0xff; }  // 127 for 1
};

/// The small float formats of graphics data. Files rely on their simple rules: mantissas are cut off, there are no
/// denormals, infinities or NaNs, and a stored 0 reads as 2^-15.
class PackedFloat
{
public:
    static float UF11ToF32(uint32_t bits);
    static float UF10ToF32(uint32_t bits);
    static float F16ToF32(uint32_t bits);  // of the low 16 bits

    static uint32_t F32ToUF11(float value);
    static uint32_t F32ToUF10(float value);
    static uint16_t F32ToF16(float value);

    static Color R11G11B10ToColor(uint32_t bits);
    static uint32_t ColorToR11G11B10(const Color& color);
    static uint32_t PackNormal(Vector3 dir);  // y is dropped, and comes back positive
    static Vector3 UnpackNormal(uint32_t bits);
};

}
