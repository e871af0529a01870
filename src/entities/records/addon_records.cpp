/*
 * Copies the script-filled appearance arrays into the records of extra models, slot by slot from
 * slot 1. Decorations and fox parts first inflate the plain add-on part from its own array, then
 * their own slots from a second one. Their colours are optional records that are inflated
 * separately. Scripts therefore have to fill both arrays before the call.
 */
#include "entities/records/addon_records.h"

#include "entities/records/hair_color.h"
#include "entities/records/slots.h"

namespace Draxen::Entites
{

void AddonItemInfo::Inflate()
{
    const Slots& slots = *Arrays().addonAcc;
    modelId = slots.GetInt(1);
    modelSubId = slots.GetInt(2);
    folder = slots.GetInt(3);
    accessoryFolderId = slots.GetInt(4);
    aniFolder = slots.GetInt(5);
    modelScale = slots.GetFloat(6);
    aniPath = slots.GetString(7);
    const FlagWord flags{slots.GetInt(8)};
    showInUI = flags[0];
    hasAni = flags[1];
    ignoreCull = flags[2];
}

void DecorationColor::Inflate()
{
    const Slots& slots = *Arrays().decorationColorAcc;
    color1 = slots.GetVector4(1);
    color2 = slots.GetVector4(5);
    color3 = slots.GetVector4(9);
    color4 = slots.GetVector4(13);
    hueDye = slots.GetVector4(17);
    furFade = slots.GetFloat(22);
}

void DecorationColor::Deflate() const
{
    Slots& slots = *Arrays().decorationColorAcc;
    // Five colours of four floats fill slots 1 to 20. Slot 21 is `TypeSlot` and stays untouched.
    int first = 1;
    for (const Vector4& color : {color1, color2, color3, color4, hueDye}) {
        SetFloats(slots, first, {color.x, color.y, color.z, color.w});
        first += 4;
    }
    slots.SetDouble(22, furFade);
}

void DecorationItemInfo::Inflate()
{
    // Has to come first: `ignoreCull` is set by both, and the decoration's own flag must win.
    AddonItemInfo::Inflate();
    const Slots& slots = *Arrays().decorationAcc;
    appearanceId = slots.GetInt(1);
    type = slots.GetInt(2);
    baseEffect = slots.GetString(3);
    affectHair = slots.GetInt(4);
    hairHeightCut = slots.GetFloat(5);
    hairBraidCutType = slots.GetInt(6);
    hairRotateDir = slots.GetVector3(7);
    const FlagWord flags{slots.GetInt(10)};
    hasDynamicBone = flags[0];
    hideFoxEar = flags[1];
    hideHairDress = flags[2];
    ignoreCull = flags[3];
}

void DecorationItemInfo::SetDecorationColor()
{
    Ensure(decorationColor).Inflate();
}

void FoxPartColor::Inflate()
{
    const Slots& slots = *Arrays().foxPartAcc;
    mainColor = slots.GetVector4(7);
    specColor = slots.GetVector4(11);
}

bool FoxPartColor::Equals(const std::optional<FoxPartColor>& color) const
{
    // A missing colour equals nothing, not even a record of zeros.
    return color && mainColor == color->mainColor && specColor == color->specColor;
}

void FoxPartColor::InflateFromHairColor(std::optional<FoxPartColor>& color, const std::optional<HairColor>& hc)
{
    if (!hc) return;
    const Color& spec = hc->hairSpecColor;
    color = {.mainColor = hc->dye0Color, .specColor = {spec.r, spec.g, spec.b, spec.a}};
}

void FoxPartItemInfo::Inflate()
{
    AddonItemInfo::Inflate();
    const Slots& slots = *Arrays().foxPartAcc;
    appearanceId = slots.GetInt(1);
    type = slots.GetInt(2);
    baseEffect = slots.GetString(3);
    blendShapeParam = slots.GetFloat(4);
    hasDynamicBone = slots.GetBool(5);
    // The colour shares this array, from slot 7 on. With slot 6 off, a colour from an earlier
    // inflation is dropped.
    if (slots.GetBool(6))
        Ensure(color).Inflate();
    else
        color.reset();
}

}
