#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen::NPC
{

/// The look of one NPC: its parts, textures, colours and face shape. All models with that look share it.
class NPCRenderData : public DataAsset
{
public:
    struct DecalData {
        int decalResID = 0;  // physique * 100000 + face model of the textures' folder; 0: no decal
        int decalAlbedoIndex = 0, decalNormalIndex = 0;
        std::string decalAlbedoName, decalNormalName;  // unless empty, in place of the two indices
        Vector4 typePara, rotatePara;
        Vector4 offsetScale;  // the texture's offset in x and y, its scale in z and w
        Color color;

        static void Describe(TypeBuilder<DecalData>& t);
    };

    /// The weight of one blend shape, 0 to 100.
    struct MopherData {
        int index = -1;  // where the shape was when this was authored
        std::string name;
        float value = 0;

        static void Describe(TypeBuilder<MopherData>& t);
    };

    struct FacialAnimationConstraintData {
        int avatrID = 0;
        bool isLeft = false;
        Matrix4 localToHeadRootMatrix;

        static void Describe(TypeBuilder<FacialAnimationConstraintData>& t);
    };

    struct RotationCubeMapNode {
        std::string rotationCubeMapPath;  // as the editor has it
        bool rotationCubeMapOn = false;
        Vector4 rotationCubemapParams{1, 1, 0, 0}, rotationCubemapParams1{1, 1, 0, 0};
        Color cubemapColor = Color::White;

        std::string assetPath() const;

        static void Describe(TypeBuilder<RotationCubeMapNode>& t);
    };

    /// The three vector colours hold hue, saturation and value.
    struct NPCHairColor : Shared {
        bool isFashionOn = false;  // gradient, streaks and perm
        Vector4 hairMainColor;
        Vector4 dye1Color;     // the gradient, with its position in w
        Vector4 dyeMaskColor;  // the streaks
        Color hairSpecColor;
        Vector4 lengthAndPerm;
        Vector4 hairDyeMaskRange{0, 1, 0, 0};
        RotationCubeMapNode rotationCubeMapNode;

        static void Describe(TypeBuilder<NPCHairColor>& t);
    };

    struct NPCBodyColor {
        bool isBodyDyeOn = false, isAdvanceDyeOn = false, bodyDyeAffectsFur = false, bodyDyeAffectsTransparent = false;
        Vector4 dyeColor, dyeColor1, dyeMaskColor = Vector4::One;
        float dyeGradient = 1;
        // the advanced dye
        Vector4 hueDyeVec4{0, 0, 0, 1}, dyeMask2 = Vector4::One, dyeMask3 = Vector4::One;
        float alphaIntensity = 0;
        RotationCubeMapNode rotationCubeMapNode;

        static void Describe(TypeBuilder<NPCBodyColor>& t);
    };

    uint16_t physicId = 0, baseFaceId = 10000;  // they name the folders of the face's textures
    uint16_t modelId = 0, modelSubId = 0;
    int faceResID = 0, bodyResID = 0, hairResID = 0;  // for the parts that an appearance leaves open
    int eyeballResID = -1;                            // above 0 it replaces the appearance's

    std::string faceAlbedoPath, faceNormalPath;  // file names without their ending
    float lipSmoothness = 0.7f, lipCubeIntensity = 0.7f;
    int16_t eyebrowIndex = -1, eyeLashIndex = -1;
    uint16_t eyePupilIndex = 0;
    float eyeIrisSize = 0, eyeDilatSize = 0;
    float eyeballLightScale = -1;    // negative: the material's own
    bool isHeadCustomEnable = true;  // false: face and eyes keep their own textures
    bool isGhost = false;            // a combined model gets only its blend shapes

    DecalData decalData;
    Held<NPCHairColor> hairData;  // without it the hair keeps its own colours
    NPCBodyColor bodyData;
    Vector4 eyebrowHSV;  // zero stands for (0, 0, 0, 1)
    Color eyeLeftColor, eyeRightColor, beardColor;
    Color skinColor = Color::White;
    float skinSpecIntensity = -1;

    std::vector<MopherData> mopherDatas;
    Vector3 leftEyeRotateOffset, rightEyeRotateOffset;
    std::vector<FacialAnimationConstraintData> facialAnimationConstraints;

    static void Describe(TypeBuilder<NPCRenderData>& t);
};

}
