#pragma once

#include "entities/records/hang_data.h"

#include <optional>

// Extra models that hang on a character: plain add-ons, decorations, and the ears and tail of a fox.

namespace Draxen::Entites
{

struct HairColor;

/// A plain add-on, and what decorations and fox parts have in common with it.
struct AddonItemInfo {
    int modelId = 0;  // 0: nothing is loaded
    int modelSubId = 0;
    int folder = 0;             // not 0: from the character folders
    int accessoryFolderId = 0;  // not 0: the animation lies with the accessories of this item
    int aniFolder = 0;          // else the item folder of the animation; 0: the model's id
    float modelScale = 1;
    std::string aniPath;  // empty: the model's id
    bool showInUI = false;
    bool hasAni = false;
    bool ignoreCull = false;
    std::optional<HangData> hangData;

    void Inflate();
};

struct DecorationColor {
    static constexpr int TypeSlot = 21;  // says which decorations take the colour

    Vector4 color1, color2, color3, color4, hueDye;
    float furFade = 1;

    void Inflate();
    void Deflate() const;
};

struct DecorationItemInfo : AddonItemInfo {
    int appearanceId = 0;
    bool hasDynamicBone = false;
    bool hideFoxEar = false;
    int type = 0;  // the place where it is worn
    std::string baseEffect;
    int affectHair = 0;  // how it cuts the hair
    float hairHeightCut = 0;
    Vector3 hairRotateDir;
    int hairBraidCutType = 0;
    bool hideHairDress = false;
    std::optional<DecorationColor> decorationColor;

    void Inflate();
    void SetDecorationColor();
    void ClearDecorationColor() { decorationColor.reset(); }
};

/// How a decoration cuts the hair, as the hair's loader remembers it.
struct HairInfo {
    Vector3 hairRotateDir;
    float hairHeightCut = 0;
    int hairBraidCutType = 0;
    bool hideHairDress = false;
};

struct FoxPartColor {
    Vector4 mainColor, specColor;

    void Inflate();
    bool Equals(const std::optional<FoxPartColor>& color) const;  // allows for rounding

    /// Leaves `color` as it is without a hair colour.
    static void InflateFromHairColor(std::optional<FoxPartColor>& color, const std::optional<HairColor>& hc);
};

struct FoxPartItemInfo : AddonItemInfo {
    int appearanceId = 0;
    int type = 0;
    std::string baseEffect;
    float blendShapeParam = 0;
    bool hasDynamicBone = false;
    std::optional<FoxPartColor> color;

    void Inflate();
};

}
