#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string>

// The records that dress the body and the face of a character assembled from parts.

namespace Draxen::Entites
{

/// The dyes of the body's materials.
struct BodyColor {
    Vector4 dyeMaskColor;
    Vector4 dye0Vec4, dye1Vec4, dye2Vec4, dye3Vec4;
    Vector4 hueDyeVec4;
    Vector4 lightDye;  // colour of the cubemap light; zero switches it off
    float alphaIntensity = 0;

    void Inflate();
};

/// Silk and cubemap light of the body's materials. A negative value keeps the material's own.
struct BodyParams {
    float silkHighLightIntensity = -1, silkSmoothness = -1;
    float flColorStrength = -1, flLightStrength = -1, flVague = -1, flLightChangeSpeed = -1;
    std::string flTexPath;

    void Inflate();
};

/// One decal on the body.
struct BodyDecal {
    struct DecalInfo {
        std::string path, normalPath;
        Vector2 offset;
        Vector3 preOffset;  // the last offset with both x and y above 0
        Vector2 scale;      // the reciprocal of the decal's size
        float rotate = 0, alpha = 0;

        void Inflate();
    };

    Vector4 arrangePara;
    float spacing = 0, smoothness = 0, metal = 0, paramStrength = 0;
    DecalInfo bodyDecalInfo;

    void Inflate();
};

/// The colour of the skin.
struct SkinInfo {
    static constexpr uint8_t k_MaxByteForOverexposedColor = 191;

    /// A colour that may exceed 1, as bytes times 2 to the power of `exposure`.
    struct ExposedColor {
        Color32 bytes;
        float exposure = 0;
    };

    Color skinColor{1, 1, 1, 1};   // linear, may exceed 1
    float skinSpecIntensity = -1;  // -1: not given

    void Inflate();

    static Color GetModifySKinColor(Color baseColor, float VModify);  // brighter by that many percent
    static ExposedColor DecoposeColor(Color linearColorHdr);
};

/// The face texture and eyebrows of an NPC.
struct NpcMakeUp {
    int albedoTexId = 0, eyebrowId = 0;
    Vector4 eyebrowColor;  // hue, saturation and value

    void Inflate();
};

}
