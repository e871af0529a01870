#pragma once

#include "host/maths/curve.h"
#include "ui/hud/extremes.h"
#include "ui/hud/plates/text/head_text_info.h"

#include <span>

namespace Draxen::TopLogos
{

/// The side from which a sprite is cut away as its fill amount falls.
enum class FillAmountType : int { None, Left, Right, Top, Bottom };

/// The vertices of a head text, or of one frame of a sprite that has a mesh of its own.
///
/// The whole part of `uv2s.x` tells the shader what it draws: 0 a glyph or an image mesh, 1 a glyph's outline, 2 a sprite of the
/// shared image texture. The fractions of x and y carry the hundreds and the rest of the alpha index.
struct HeadMeshInfo {
    enum Streams : unsigned { Shape = 1, Colors = 2, AlphaIndices = 4, Triangles = 8, All = 15 };

    std::vector<Vector3> verts;
    std::vector<Vector2> uvs, uv2s;
    std::vector<Color32> color32s;
    std::vector<int> tris;

    void UploadTo(Mesh& mesh, unsigned streams) const;
};

/// The frames of a sprite that has a mesh of its own.
struct HeadImageInfo {
    std::vector<HeadMeshInfo> infoList;
    size_t index = 0;  // of the one shown
};

/// The copies that are drawn beneath each glyph.
struct TextOverlay {
    bool shadow = false, outline = false;
    float shadowOffset = 1;
};

/// All that vertices depend on besides their items.
struct HeadTextLook {
    TextOverlay overlay;
    Color color, shadowColor, outlineColor;
    const Gradient* gradient = nullptr;  // across `range`, from left to right
    Hud::Extremes range;
    std::optional<Vector2> stretchedSize;  // of sprites that give up their aspect
    FillAmountType fillAmountType = FillAmountType::None;
    float fillAmount = 1;
    int alphaIndex = 0;
};

/// Writes the chosen `HeadMeshInfo::Streams` again and leaves the others. `images` has a record for each `meshIndex`.
void WriteVertices(std::span<const HeadTextInfo> items, const HeadTextLook& look, unsigned streams, HeadMeshInfo& own,
                   std::span<HeadImageInfo> images);

}
