#pragma once

#include "core/containers/ordered_map.h"
#include "host/maths/values.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen::Game
{

/// The kinds of makeup. Scripts may pass any number.
enum class MAKE_UP_TYPE : int {
    DEFAULT = -1,  // the bare face's albedo and normal map
    EYEMAKEUP = 1,
    BLUSHER,
    EYEBROW,
    FACE_IMAGE,
    PUPIL,
    LIPSTICK,
    BEARD,
    HAIR,
    EYELASH,
    FACE_DECAL,
    EYELID,
    EYE_LINE,
    SKIN_COLOR,
    MOUTH_NORMAL,
    MOUTH_ADD,
    FACE_SHAPE
};
void Describe(TypeBuilder<MAKE_UP_TYPE>& t);

/// One move, turn or scale of a sculpting handle, in the units of the scripts.
struct FacialBone {
    int boneID = 0;
    uint16_t type = 0, leftRightType = 0;
    Vector3 value;

    static FacialBone Lerp(const FacialBone& a, const FacialBone& b, float f);
};

/// The textures of one kind of makeup. The second is for the right side, or is a normal map.
struct FacialTexture {
    std::string path, path2;
    MAKE_UP_TYPE maskType{};

    static FacialTexture Lerp(const FacialTexture& a, const FacialTexture& b, float f);  // switches half-way
};

/// The sparkle of one kind of makeup.
struct FacialSpark {
    Color sparkColor, sparkRightColor;
    Vector3 sparkPara, sparkRightPara;  // size, intensity, density
    bool haveRight = false;             // the right side has parameters of its own

    bool isDark() const { return sparkColor == Color::Clear && sparkRightColor == Color::Clear; }
    static FacialSpark Lerp(const FacialSpark& a, const FacialSpark& b, float f);
};

struct FacialDecal {
    std::string path, normalPath;
    Vector2 curPos;  // on the face's texture
    Color curColor;
    float curScale = 0;
    float curRotate = 0;  // in turns
    bool isStaticColor = false;
};

/// One whole customised face. The HSV vectors have their hue in turns and the layer's strength in w.
struct FacialInfo {
    Color pupilColor, pupilRightColor;
    Vector4 eyebrowHSV{0, 0, 0, 1}, eyemakeupHSV{0, 0, 0, 1}, eyemakeupRightHSV{0, 0, 0, 1};
    Vector4 lipHSV{0, 0, 0, 1}, beardHSV{0, 0, 0, 1};
    Color blusherColor, eyelineColor, eyelineRightColor;
    float eyeIrisSize = 1, eyeRightIrisSize = 1;  // the reciprocals of what scripts pass
    float eyeDialtSize = 0.2f, eyeRightDialtSize = 0.2f;
    float eyeballLightIntensity = -1;
    float lipNormalAddIntensity = 0, lipSmoothness = 0, lipCubeIntensity = 0;
    float faceShapeAlbedoIntensity = 0, faceShapeNormalIntensity = 0;
    std::optional<FacialDecal> facialDecalData;

    OrderedMap<std::string, float> blendShapeWeightDic;
    OrderedMap<MAKE_UP_TYPE, FacialSpark> sparkDic;
    OrderedMap<int, FacialBone> boneDic;  // by `FacialView::GetFacialViewBoneID`; applied in this order
    OrderedMap<MAKE_UP_TYPE, FacialTexture> textureDic;

    // ---- For a merge of faces, each list by the face's index
    OrderedMap<MAKE_UP_TYPE, std::vector<FacialTexture>> mergeTextureDic;
    std::vector<std::optional<FacialDecal>> mergeFacialDecals;
    std::vector<std::string> mergeEyebrowTexPaths, mergeEyelashTexPaths;
    std::vector<Vector4> mergeEyebrowHSVs;

    FacialInfo DeepClone() const;  // without what belongs to a merge
    /// Leaves out what belongs to a merge, and the entries that only one of the two has.
    static FacialInfo Lerp(const FacialInfo& a, const FacialInfo& b, float f);
    static Vector4 LerpHSVA(const Vector4& hsva1, const Vector4& hsva2, float f);  // the hue goes the short way round
};

}
