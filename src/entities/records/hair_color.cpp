/*
 * Moves hair dyes and balayage between the shared arrays and their records, in both directions. A
 * mask lets scripts update some hair slots and keep the other fields, whereas balayage is read as
 * a whole. The slot numbers of `Inflate` and `Deflate` have to agree.
 */
#include "entities/records/hair_color.h"

#include "entities/records/slots.h"

namespace Draxen::Entites
{

namespace
{

/// Reads consecutive slots into fields. A field whose slot has no bit in the mask keeps its value.
struct MaskedSlots {
    const Slots& slots;
    uint64_t mask;

    // The fold runs from left to right, and `first` advances for skipped fields too, so the order
    // of the arguments is the slot layout.
    template <class... Fields>
    void Read(int first, Fields&... fields) const
    {
        (Take(first++, fields), ...);
    }

    template <class Field>
    void Take(int slot, Field& field) const
    {
        // Bit n stands for slot n, and bit 0 for none. A mask of 18 has bits 1 and 4, which
        // updates `dye0Color.x` and `dye1Color.x` only.
        if (!(mask >> slot & 1)) return;
        if constexpr (std::is_same_v<Field, bool>)
            field = slots.GetBool(slot);
        else if constexpr (std::is_same_v<Field, int>)
            field = slots.GetInt(slot);
        else
            field = slots.GetFloat(slot);
    }
};

}

void HairColor::Inflate(uint64_t mask)
{
    // An empty mask also leaves the light's fields alone, which otherwise ignore the mask.
    if (!mask) return;
    const Slots& slots = *Arrays().hairColorAcc;
    const MaskedSlots masked{slots, mask};
    masked.Read(1, dye0Color.x, dye0Color.y, dye0Color.z);
    masked.Read(4, dye1Color.x, dye1Color.y, dye1Color.z, dye1Color.w);
    masked.Read(8, hairSpecColor.r, hairSpecColor.g, hairSpecColor.b, hairSpecColor.a);
    masked.Read(12, dyeMaskColor.r, dyeMaskColor.g, dyeMaskColor.b, dyeMaskColor.a);
    masked.Read(16, ornateDye0.x, ornateDye0.y, ornateDye0.z);
    masked.Read(19, ornateDye1.x, ornateDye1.y, ornateDye1.z);
    masked.Read(22, ornateMask.x, ornateMask.y, ornateMask.z);
    masked.Read(25, ornateHue.x, ornateHue.y, ornateHue.z);

    // Slots 36 to 43 are read whatever their bits say, so they must hold valid values at each call
    // with a mask that is not 0.
    lightDye = slots.GetVector4(36);
    flColorStrength = slots.GetFloat(39);  // the same slot as the light's w
    flLightStrength = slots.GetFloat(40);
    flVague = slots.GetFloat(41);
    flLightChangeSpeed = slots.GetFloat(42);
    flTexPath = slots.GetString(43);

    masked.Read(28, tanFaFrequen, tanFaBochang, tanFaLong);
    masked.Read(31, isOpenGradual, isOpenTiaoRan, isOpenTanfa);
    masked.Read(34, tiaoRanAreaIndex, forceHideHairDress);
}

void HairColor::Deflate() const
{
    // Writes back slots 1 to 15 only; ornate dyes, light and the switches stay as the array has
    // them.
    Slots& slots = *Arrays().hairColorAcc;
    SetFloats(slots, 1, {dye0Color.x, dye0Color.y, dye0Color.z});
    SetFloats(slots, 4, {dye1Color.x, dye1Color.y, dye1Color.z, dye1Color.w});
    SetFloats(slots, 8, {hairSpecColor.r, hairSpecColor.g, hairSpecColor.b, hairSpecColor.a});
    SetFloats(slots, 12, {dyeMaskColor.r, dyeMaskColor.g, dyeMaskColor.b, dyeMaskColor.a});
}

void HairColor::SetHairTanfa(float frequency, float wavelength, float length)
{
    tanFaFrequen = frequency;
    tanFaBochang = wavelength;
    tanFaLong = length;
}

void HairBalayageColor::Inflate()
{
    const Slots& slots = *Arrays().hairBalayageColorAcc;
    // The mask is here only to reuse the reading of consecutive slots.
    const MaskedSlots all{slots, HairColor::AllSlots};
    all.Read(1, hue, saturation, lightness, range);
    all.Read(5, balayageColor1.r, balayageColor1.g, balayageColor1.b);
    all.Read(8, balayageColor2.r, balayageColor2.g, balayageColor2.b);
    all.Read(11, speed1, speed2, colorWeight1, colorWeight2, tilepos1, tilepos2);
    balayageTexPath = slots.GetString(17);
}

void HairBalayageColor::Deflate() const
{
    // Mirrors `Inflate` slot for slot, texture path included.
    Slots& slots = *Arrays().hairBalayageColorAcc;
    SetFloats(slots, 1, {hue, saturation, lightness, range});
    SetFloats(slots, 5, {balayageColor1.r, balayageColor1.g, balayageColor1.b});
    SetFloats(slots, 8, {balayageColor2.r, balayageColor2.g, balayageColor2.b});
    SetFloats(slots, 11, {speed1, speed2, colorWeight1, colorWeight2, tilepos1, tilepos2});
    slots.SetString(17, balayageTexPath);
}

}
