/*
 * Turns the script-filled arrays for body, skin, decal and NPC face into records, each from its
 * own array. Most values are copied, but the decal's size is inverted, and the skin colour may be
 * brightened on its way in. That step splits a colour above 1 into bytes and an exposure, changes
 * the bytes, and multiplies the exposure back.
 */
#include "entities/records/body_records.h"

#include "entities/records/slots.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Draxen::Entites
{

void BodyColor::Inflate()
{
    const Slots& slots = *Arrays().bodyColorAcc;
    dye0Vec4 = slots.GetVector4(1);
    dye1Vec4 = slots.GetVector4(5);
    dyeMaskColor = slots.GetVector4(9);
    dye2Vec4 = slots.GetVector4(13);
    dye3Vec4 = slots.GetVector4(17);
    hueDyeVec4 = slots.GetVector4(21);
    alphaIntensity = slots.GetFloat(25);
    lightDye = slots.GetVector4(26);
}

void BodyParams::Inflate()
{
    const Slots& slots = *Arrays().bodyParamAcc;
    silkHighLightIntensity = slots.GetFloat(1);
    silkSmoothness = slots.GetFloat(2);
    flColorStrength = slots.GetFloat(3);
    flLightStrength = slots.GetFloat(4);
    flVague = slots.GetFloat(5);
    flLightChangeSpeed = slots.GetFloat(6);
    flTexPath = slots.GetString(7);
}

void BodyDecal::Inflate()
{
    const Slots& slots = *Arrays().bodyDecalAcc;
    spacing = slots.GetFloat(1);
    smoothness = slots.GetFloat(2);
    metal = slots.GetFloat(3);
    paramStrength = slots.GetFloat(4);
    arrangePara = slots.GetVector4(5);
    // Reads on in the same array, from slot 9.
    bodyDecalInfo.Inflate();
}

void BodyDecal::DecalInfo::Inflate()
{
    constexpr float smallestSize = 0.001f;

    const Slots& slots = *Arrays().bodyDecalAcc;
    path = slots.GetString(9);
    normalPath = slots.GetString(10);
    offset = slots.GetVector2(11);
    rotate = slots.GetFloat(13);
    // An offset of (0.2, 0.3) is remembered, while (0, 0.3) leaves the earlier one in place.
    if (offset.x > 0 && offset.y > 0) preOffset = offset.WithZ(0);
    const Vector2 size = slots.GetVector2(14);
    // A size of 0.5 gives a scale of 2. Sizes of zero or less give 1000 instead of a division by
    // zero.
    scale = {1 / std::max(smallestSize, size.x), 1 / std::max(smallestSize, size.y)};
    alpha = slots.GetFloat(16);
}

void SkinInfo::Inflate()
{
    const Slots& slots = *Arrays().skinInfoAcc;
    skinColor = GetColor(slots, 1);
    skinSpecIntensity = slots.GetFloat(5);
    if (slots.GetBool(6)) skinColor = GetModifySKinColor(skinColor, slots.GetFloat(7));
}

Color SkinInfo::GetModifySKinColor(Color baseColor, float VModify)
{
    const auto [bytes, exposure] = DecoposeColor(baseColor);
    float hue, saturation, value;
    Color(bytes).ToHsv(hue, saturation, value);
    // The amount is added to the value, not multiplied: 20 adds 0.2. It is added before the
    // exposure, so an exposure of 1 doubles it to 0.4.
    return (Color::FromHsv(hue, saturation, value + VModify / 100) * std::exp2(exposure)).WithAlpha(1);
}

SkinInfo::ExposedColor SkinInfo::DecoposeColor(Color linearColorHdr)
{
    const auto bytesBy = [&](auto convert) {
        const auto byte = [&](float part) { return static_cast<uint8_t>(std::clamp(convert(part), 0, 255)); };
        return Color32(byte(linearColorHdr.r), byte(linearColorHdr.g), byte(linearColorHdr.b));
    };

    // A colour without a positive part is black: it has no exposure.
    const float brightest = std::max({linearColorHdr.r, linearColorHdr.g, linearColorHdr.b});
    if (brightest <= 0 || (brightest >= 1 / 255.0f && brightest <= 1))
        return {bytesBy([](float part) { return Mathx::RoundToInt(part * 255); })};

    // Scales the brightest part to 191 and puts the rest into the exposure. For (2, 1, 0.5) the
    // scale is 95.5, the bytes are 191, 96 and 48, and the exposure is log2(255 / 95.5), about
    // 1.42. Colours dimmer than 1/255 come here too and get a negative exposure.
    const float scale = k_MaxByteForOverexposedColor / brightest;
    return {bytesBy([&](float part) { return std::min<int>(k_MaxByteForOverexposedColor, Mathx::CeilToInt(part * scale)); }),
            std::log(255 / scale) / std::numbers::ln2_v<float>};
}

void NpcMakeUp::Inflate()
{
    const Slots& slots = *Arrays().npcMakeupAcc;
    albedoTexId = slots.GetInt(1);
    eyebrowId = slots.GetInt(2);
    eyebrowColor = slots.GetVector4(3);
}

}
