/*
 * Gathers the constants, name fragments and shader property keys used for character models. The
 * keys are `static inline`, so every source file that includes this shares one object for each.
 * Different members may name the same property: `BODY_DYE_0`, `HAIR_DYE_COLOR_0`,
 * `DECORATION_DYE_0` and `FOX_MAIN_COLOR` are all `_DyeColor0`, so on one material they would
 * overwrite each other. The numbers in member and property names need not agree either:
 * `BODY_DYE_2` is `_DyeColor3`, while `_DyeColor2` belongs to `BODY_HUD_DYE`. Check the string,
 * not the member's name, before changing or reusing a key.
 */
#pragma once

#include "app/const/assets.h"
#include "core/names.h"
#include "host/render/materials/property_values.h"

namespace Draxen::Game
{

/// The names and numbers that the code shares with character assets, shaders and scripts. Read them through `CharacterUtil`.
struct CharacterNames {
    // Model 123 with sub id 4 gives 1230004. Sub ids must stay below 10000, or they run into the
    // next model's keys: model 123 with sub id 10000 equals model 124 with sub id 0. In a 32-bit
    // `int`, model ids up to 214747 leave room for every such sub id.
    static constexpr int NPC_MODELID_MUL = 10000;       // the key of an NPC's record is model id * 10000 + sub id
    // Physique 20001 with model 5 gives 200010005, which is above the limit; dividing by 10000
    // returns 20001 and the remainder is 5. The limit works for physique ids from 10000 up, whose
    // smallest combined value is 100000000. Physique 9999 with model 9999 gives exactly 99999999
    // and would still be read as a plain model id, so the comparison has to be strictly greater.
    static constexpr int NPC_RES_THRESHOLD = 99999999;  // a model id above it is physique * 10000 + model id
    static constexpr int COLORFUL_DYE_AREA_COUNT = 7;
    // Both end in a slash, so the next part of a path is appended directly. Joined, the prefix and
    // the folder give `Assets/Res/Adapter/Prefabs/Character/`.
    static constexpr std::string_view CHARACTER_DATA_FOLDER = "Adapter/Prefabs/Character/", EDITOR_RES_PREFIX = "Assets/Res/";

    // ---- Sculpting and decals
    static constexpr int FACIAL_AVATAR_EYEGROUP_KEY = 10014, FACIAL_AVATAR_EYEBALL_KEY = 10035;
    // These start at 1, so a zero matches none of the three.
    static constexpr int FACIAL_POS_KEY = 1, FACIAL_ROTATE_KEY = 2, FACIAL_SCALE_KEY = 3;
    // Here 0 is a real value, unlike in the keys above, so a zero cannot stand for a side that was
    // never set.
    static constexpr int FACIAL_MIDDLE_TYPE = 0, FACIAL_LEFT_TYPE = 1, FACIAL_RIGHT_TYPE = 2;  // middle: both sides
    // The capitals count in an exact comparison: `Avatar` does not match `avatar`.
    static constexpr std::string_view BLEND_SHAPE_AVATAR_NAME = "Avatar", BLEND_SHAPE_BLINK_NAME = "Blink";
    // These flags are floats holding exactly 1 or 0, so they can be stored in a float shader
    // parameter without conversion. In this pair 1 stands for the constant colour and 0 for the
    // changeable one.
    static constexpr float FACIAL_DECAL_CONST_COLOR = 1, FACIAL_DECAL_CHANGE_COLOR = 0;
    static constexpr float FACIAL_DECAL_NORMAL_TEX = 1, FACIAL_DECAL_NONORMAL_TEX = 0;
    // A single texture is the zero case, so a parameter left at zero means no mirroring.
    static constexpr float FACIAL_DECAL_MIRROR_TEX = 1, FACIAL_DECAL_SINGLE_TEX = 0;

    // ---- Bones
    static constexpr std::string_view HAIR_HANG_BONE_NAME = "HP_Hair_Center", BN_HAIR_ROOT_NAME = "Bn_Hair_Center",
                                      BN_HEAD_ROOT_NAME = "Bn_Head_Center", BN_HEAD_BIP_NAME = "Bip001 Head",
                                      BN_NECK_BIP_NAME = "Bip001 Neck", BN_EYE_L = "Bn_Eye_Eyeball_L",
                                      BN_EYE_R = "Bn_Eye_Eyeball_R", BN_HAIR_PREFIX = "Hair";

    // ---- Words in the names of models and renderers
    static constexpr std::string_view BEARD_MODEL_KEY = "beard", FACE_MODEL_KEY = "face", HAIR_MODEL_KEY = "hair",
                                      BODY_MODEL_KEY = "body", BODY_MODEL_EXTEND_KEY = "_body", EYEBALL_MODEL_KEY = "eyeball",
                                      LODHD_MODEL_KEY = "_lodhd", EFFECT_MODEL_KEY = "_effect",
                                      SKELETON_MODEL_KEY = GameConst::ASSET_NAME_SKELETON_SUFFIX, UNDER_SCORE_KEY = "_",
                                      EYEBALL_UPPER_KEY = "Eyeball";

    // ---- Words in the names of effect shaders
    static constexpr std::string_view EFFECT_BLENDDISTORTIONWITHSHADOW = "BlendDistortionWithShadow",
                                      EFFECT_UNIVERSAL = "Universal Effect", EFFECT_VFX_MODULATE = "Vfx_Modulate",
                                      EFFECT_PARTICLECOMBLENDCUTOFF = "ParticleComBlendCutoff",
                                      EFFECT_PARTICLEBLENDFRESNEL = "ParticleBlendFresnelWithOutline",
                                      EFFECT_PARTICLEADDHDR = "ParticleAddHDR",
                                      EFFECT_PARTICLEBLENDDISTORTION = "ParticleBlendDistortion";

    // ---- Shader properties: face
    static inline const PropertyKey SHADER_ZWRITE{"_ZWrite"}, FACE_EYEBROW_MASK{"_EyebrowMask"},
        FACE_EYEBROW_MASK2{"_EyebrowMask2"}, FACE_EYEBROW_HSV{"_EyebrowHSV"}, FACE_EYEBROW_HSV2{"_EyebrowHSV2"},
        FACIAL_PARAMS{"_FacialParams"}, FACE_LIP_CUBE_INTENSITY{"_LipCubeIntensity"}, FACIAL_MERGE_FACTOR{"_FacialMergeFactor"};

    // face decals
    static inline const PropertyKey DECAL_TEX{"_DecalTex"}, DECAL_TEX2{"_DecalTex2"}, DECAL_NORMAL_TEX{"_DecalNormalTex"},
        DECAL_TRANSFORM{"_DecalTransform"}, DECAL_TRANSFORM2{"_DecalTransform2"}, FACE_DECAL_COLOR{"_DecalColor"},
        FACE_DECAL_COLOR2{"_DecalColor2"}, FACE_DECAL_NORMAL_TEX{"_DecalNormalTex"}, FACE_DECAL_NORMAL_TEX2{"_DecalNormalTex2"},
        FACE_DECAL_TYPE_PARA{"_DecalTypePara"}, FACE_DECAL_TYPE_PARA2{"_DecalTypePara2"};

    // common
    static inline const PropertyKey SHADER_PARAM_TEX{"_ParamTex"}, SHADER_MAIN_COLOR{"_MainColor"}, SHADER_MAIN_TEX{"_MainTex"},
        SHADER_MAIN_TEX2{"_MainTex2"}, SHADER_CUBE_TEX{"_Cube"}, SHADER_RIGHT_MAIN_TEX{"_MainRightTex"},
        SHADER_BUMP_TEX{"_BumpMap"}, SHADER_SSSS_SPEC_PARAM{"_SSSSpecParam"};

    // body dye
    static inline const PropertyKey BODY_DYE_MASK{"_DyeDecalMask"}, BODY_DYE_MASK_COLOR{"_DyeMaskColor"},
        BODY_DYE_0{"_DyeColor0"}, BODY_DYE_1{"_DyeColor1"}, BODY_ADVANCE_DYE_SWITCH{"_DyeColorSwitch2"},
        BODY_HUD_DYE{"_DyeColor2"}, BODY_DYE_2{"_DyeColor3"}, BODY_DYE_3{"_DyeColor4"},
        BODY_DYE_ALPHA_INTENSITY{"_AlphaIntensity"};

    // rotating cube map
    static inline const PropertyKey ROTATION_CUBEMAP{"_RotationCubemap"}, ROTATION_CUBEMAP_SWITCH{"_RotationCubemapON"},
        ROTATION_CUBEMAP_PARAMS{"_RotationCubemapParams"}, ROTATION_CUBEMAP_RATIO{"_RotationCubemapParams1"},
        ROTATION_CUBEMAP_COLOR{"_CubemapColor"};

    // prosthesis
    static inline const PropertyKey PROSTHESIS_SWITCH{"_ProsthesisON"}, PROSTHESIS_CLIP_PARAM{"_SkinClip"};

    // effect colours
    static inline const PropertyKey EFFECT_BRIGHTNESS{"_Brightness"}, EFFECT_COLOR_INTENSITY{"_MainColorIntensity"},
        EFFECT_MAIN_COLOR{"_MainColor"}, EFFECT_MAIN_COLOR2{"_TintColor"}, EFFECT_MAIN_COLOR3{"_Color"},
        EFFECT_ADD_COLOR{"_AddTexColor"}, EFFECT_FNL_COLOR{"_fnl_color"}, EFFECT_LINE_COLOR{"_LineColor"},
        EFFECT_OUTLINE_COLOR{"_OutlineColor"};

    // body surface
    static inline const PropertyKey FUR_NORMAL_MAP_SWITCH{"_IsUsedNormalMapForNormal"}, BODY_SILK_PARAMS{"_SpecularParam"},
        BODY_DECAL_TILLING{"_DecalTiling"}, BODY_DECAL_PARA{"_DecalParam"};

    // hair
    static inline const PropertyKey HAIR_HAT_LINE{"_HatLine"}, HAIR_BRAID_CUT{"_HatBraidCut"},
        HAIR_SPECULAR_COLOR{"_SpecularColor"}, HAIR_DYE_COLOR_0{"_DyeColor0"}, HAIR_DYE_COLOR_1{"_DyeColor1"},
        HAIR_DYE_COLOR_MASK{"_DyeMaskColor"}, HAIR_DYE_MASK_RANGE{"_DyeMaskRange"}, HAIR_TANFA_PARA{"_LengthAndPermParams"},
        HAIR_EFFECT_TEX{"_HairEffectTex"}, HAIR_EFFECT_DYE{"_HairEffectDye"}, HAIR_EFFECT_PARAMS_0{"_HairEffectParams"},
        HAIR_EFFECT_PARAMS_1{"_HairEffectParams1"}, HAIR_EFFECT_COLOR_0{"_HairEffectColor"},
        HAIR_EFFECT_COLOR_1{"_HairEffectColor1"};

    // decorations
    static inline const PropertyKey DECORATION_DYE_0{"_DyeColor0"}, DECORATION_DYE_1{"_DyeColor1"},
        DECORATION_DYE_MASK_COLOR{"_DyeMaskColor"}, DECORATION_DYE_SPECULAR_COLOR{"_SpecularColor"},
        DECORATION_DYE_HUD{"_DyeColor2"};

    // eyes
    static inline const PropertyKey EYE_COMBINED_PROPS0{"_CombinedProps0"}, EYE_COMBINED_PROPS2{"_CombinedProps2"},
        EYE_COMBINED_PROPS3{"_CombinedProps3"}, EYE_COMBINED_PROPS4{"_CombinedProps4"}, EYE_LEFT_COLOR{"_ColorLeft"},
        EYE_RIGHT_COLOR{"_ColorRight"}, EYELASH_SKINCOLOR{"_SkinColor"}, EYELASH_EYELIGHT_INTENSITY{"_EyeLightInensity"};

    // beard
    static inline const PropertyKey BEARD_DYE_HSV{"_DyeHSV"};

    // sparkle
    static inline const PropertyKey SPARK_TEX{"_StarMask"}, SPARK_LIP_PARA{"_StarParamMouth"}, SPARK_EYE_PARA{"_StarParamEye"},
        SPARK_EYE_RIGHT_PARA{"_StarParamRightEye"}, SPARK_BLUSHER_PARA{"_StarParamFace"}, SPARK_LIP_COLOR{"_ColorMouth"},
        SPARK_BLUSHER_COLOR{"_ColorFace"}, SPARK_EYE_COLOR{"_ColorEye"}, SPARK_EYE_RIGHT_COLOR{"_ColorEyeRight"};

    // fox ear and tail
    static inline const PropertyKey FOX_MAIN_COLOR{"_DyeColor0"}, FOX_SPECULAR_COLOR{"_SpecularColor"},
        FOX_GLOW_VALUE{"_GlowValue"}, FOX_GLOW_PARAMS{"_GlowParams"};

    // lighting
    static inline const PropertyKey LIGHTING_GLOBAL_PARAMS{"_NewLightGlobalParams"}, LIGHTING_PARAMS{"_lightingParams"},
        LIGHTING_PARAMS1{"_lightingParams1"}, LIGHTING_PARAMS2{"_lightingParams2"}, LIGHTING_PARAMS3{"_lightingParams3"},
        SKIN_LIGHTING_PARAMS{"_SkinLightingParams"}, SKIN_LIGHTING_PARAMS1{"_SkinLightingParams1"},
        FUR_LIGHTING_PARAMS{"_FurLightingParams"}, FUR_LIGHTING_PARAMS1{"_FurLightingParams1"},
        HAIR_LIGHTING_PARAMS{"_RimScatterParams"}, SKIN_SSS_SPECULAR_BLEND{"_SpecularBlendVal"};
};

}
