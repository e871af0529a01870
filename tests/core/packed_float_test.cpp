/*
 * Checks packing floats into 16, 11 and 10 bits, and colours and normals into one 32-bit number.
 * The small formats have no infinity or NaN here: what is too large becomes the largest value, and
 * what is too small becomes zero.
 */
#include "core/packed_float.h"

#include <gtest/gtest.h>

using namespace host;
using namespace Draxen::Utility;

namespace
{

TEST(PackedFloat, PacksHalvesByCuttingOff)
{
    struct Case {
        float value;
        uint16_t packed;
    };
    for (const auto& [value, packed] :
         {Case{1, 0x3c00}, Case{-2, 0xc000}, Case{0.5f, 0x3800}, Case{3.14159f, 0x4248}, Case{65504, 0x7bff}, Case{1e6f, 0x7bff},
          Case{Mathx::Infinity, 0x7bff}, Case{-1e6f, 0xfbff}, Case{1e-5f, 0}, Case{-1e-5f, 0}}) {
        EXPECT_EQ(PackedFloat::F32ToF16(value), packed) << value;
    }
    // Cutting off shows in the way back: 3.14159 returns as 3.140625.
    EXPECT_EQ(PackedFloat::F16ToF32(0x4248), 3.140625f);
    EXPECT_EQ(PackedFloat::F16ToF32(0xc000), -2);
    // Exponents 0 and 31 are read like the others: 0 gives 2^-15 instead of zero, and 0x7c00 gives
    // 2^16 instead of infinity.
    EXPECT_EQ(PackedFloat::F16ToF32(0), 1.0f / 32768);
    EXPECT_EQ(PackedFloat::F16ToF32(0x7c00), 65536);
}

TEST(PackedFloat, PacksColours)
{
    EXPECT_EQ(PackedFloat::F32ToUF11(1), 0x3c0u);
    EXPECT_EQ(PackedFloat::F32ToUF11(-1), 0u);
    EXPECT_EQ(PackedFloat::F32ToUF11(std::nanf("")), 0u);
    // The largest values are 2^15 * (1 + 63/64) = 65024 with six bits of fraction and 2^15 * (1 +
    // 31/32) = 64512 with five.
    EXPECT_EQ(PackedFloat::UF11ToF32(PackedFloat::F32ToUF11(1e9f)), 65024);
    EXPECT_EQ(PackedFloat::F32ToUF10(1), 0x1e0u);
    EXPECT_EQ(PackedFloat::UF10ToF32(PackedFloat::F32ToUF10(1e9f)), 64512);

    const Color color{0.5f, 3, 0.25f, 0.1f};
    // Alpha has no room in the 32 bits and comes back as 1.
    EXPECT_EQ(PackedFloat::R11G11B10ToColor(PackedFloat::ColorToR11G11B10(color)), color.WithAlpha(1));
}

TEST(PackedFloat, PacksNormalsByTwoOfTheirParts)
{
    const Vector3 normal = PackedFloat::UnpackNormal(PackedFloat::PackNormal({3, 10, -4}));
    EXPECT_LT(Vector3::Distance(normal, Vector3{3, 10, -4}.Normalized()), 2e-3f);
    EXPECT_EQ(PackedFloat::PackNormal({}), 0u);
    // Both stored parts are 1 here, so y would be the root of 1 - 1 - 1 = -1, which is NaN.
    EXPECT_TRUE(std::isnan(PackedFloat::UnpackNormal(0x3c003c00).y));
}

}
