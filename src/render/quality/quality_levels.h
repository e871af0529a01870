/*
 * Names the steps of each quality setting as enums over int, so that a number from the scripts
 * converts directly. With that fixed base an enum can hold any int, and a switch over one needs an
 * answer for values without a name. Most enums number themselves by position, so a name inserted
 * in the middle changes the meaning of numbers already stored. The direction differs too:
 * ShadowQualityLevel starts at its best, GTAOQualityLevel at none.
 */
#pragma once

#include <limits>

// The levels that quality settings choose from. Scripts may store values between the named ones.

namespace Draxen::Quality
{

// The value is the pixel density itself, so it can go straight into arithmetic, in-between values
// included.
enum class ResolutionLevel : int {
    PPI_100 = 100,
    PPI_220 = 220,
    PPI_231 = 231,
    PPI_264 = 264,
    PPI_270 = 270,
    PPI_280 = 280,
    PPI_290 = 290,
    PPI_300 = 300,
    PPI_310 = 310,
    PPI_320 = 320,
    PPI_330 = 330,
    PPI_340 = 340,
    PPI_350 = 350,
    PPI_360 = 360,
    PPI_370 = 370,
    PPI_380 = 380,
    PPI_390 = 390,
    PPI_400 = 400
};
enum class LowShadowQuality : int { DEPTH_DECAL, PLANE, NO };
// The value is a position, not the factor: X2_5 is 3, X3 is 4 and X10 is 11.
enum class ShadowQualityMulLevel : int { NO, X1_5, X2, X2_5, X3, X4, X5, X6, X7, X8, X9, X10 };
// Each step halves the side of the map: 4096 >> 3 is 512 for LEVEL_3_512. LEVEL_6_NO needs its own
// case, since the shift would give 64 instead of no map.
enum class ShadowQualityLevel : int {
    LEVEL_0_4096,
    LEVEL_1_2048,
    LEVEL_2_1024,
    LEVEL_3_512,
    LEVEL_4_256,
    LEVEL_5_128,
    LEVEL_6_NO
};
enum class CharacterShadowQualityLevel : int { EXTRA_MAP, ALWAYS_ON, ALWAYS_OFF };
enum class CharacterSoftShadowLevel : int { SAMPLE_36, SAMPLE_12, SAMPLE_8, SAMPLE_4, SAMPLE_1 };
enum class QualityLevel : int { LEVEL_0, LEVEL_1, LEVEL_2, LEVEL_3 };
enum class DynamicBoneQualityLevel : int { LEVEL_0_NO, LEVEL_1_ONLY_LOD0, LEVEL_2_AllOPEN };
enum class PhysicRopeQualityLevel : int { LEVEL_0_Low, LEVEL_1_Median, LEVEL_2_High };
enum class FurShaderLevel : int { HIGH, NORMAL };
enum class EffectLevelLimit : int { LOD0_LOD1_LOD2, LOD0_LOD1, LOD0 };
enum class ClothQualityLevel : int { LEVEL_0_NO, LEVEL_1_MAIN_PLAYER, LEVEL_2_ALL };
enum class AAQualityLevel : int { CLOSE, FXAA_75, FXAA_85, FXAA_100, MSAA, TAA };
enum class SSSQualityLevel : int { Full, Half, Off };
enum class WaterMatLevel : int { LV_0_PC_FULL_GRAB_DETPH, LV_1_FULL_GRAB_DETPH, LV_2_HALF_GRAB_DETPH, LV_3_DETPH, LV_4_BLEND };
// These values are no indexes. They fall from the first name to the last, so they can still be
// compared by order.
enum class CloudscapeQualityLevel : int {
    LV_FULL_RESOLUTION_5000M = 33493896,
    LV_HALF_RESOLUTION_5000M = 25105288,
    LV_HALF_RESOLUTION_2000M = 25102288,
    LV_THIRD_RESOLUTION_2000M = 22349776,
    LV_QUARTER_RESOLUTION_2000M = 20907984,
    LV_QUARTER_RESOLUTION_1000M = 20906984,
    LV_QUARTER_RESOLUTION_1000M_NODETAIL = 4129768,
    // The smallest int sorts below all the others; negating it would overflow.
    LV_DISABLED = std::numeric_limits<int>::min()
};
enum class BloomQualityLevel : int { LV_0_HALF_FULL, LV_1_ONETHIRD_FULL, LV_2_QUARTER_FULL, LV_3_QUARTER_HALF, LV_4_NONE };
enum class SunShaftsQualityLevel : int { Mobile, PC, Extreme };
enum class UVNoiseQualityLevel : int { None, OneDeepClip, TwiceDeepClip };
enum class ClearColorQualityLevel : int { NoClear, DeepClip };
enum class GTAOQualityLevel : int { None, Low, Normal, High };
enum class ssgiQualityLevel : int { None, Mobile, PC, Extreme };
enum class MaterialQuality : int { Low = 1, Mobile = 2, Normal = 3 };
enum class EffectCountLevel : int { Super, High, Middle, Low };
enum class ColorDepthGrabLevel : int {
    LV0_GRAB_FULL_DEPTH_ON_FULL,
    LV1_GRAB_HALF_DEPTH_ON_FULL,
    LV2_GRAB_HALF_DEPTH_ON_HACK,
    LV3_GRAB_1X1_DEPTH_ON_HACK,
    LV4_GRAB_OFF_DEPTH_OFF
};
enum class UIAvatarSizeLevel : int { Super, High, Middle, Low };
// Up to 8 the value is the number of samples. FXAA is 9 only to stay clear of them and must be
// sorted out before the value is used as a count.
enum class UIAvatarMSAALevel : int { NO_MSAA = 1, MSAA_2x = 2, MSAA_4x = 4, MSAA_8x = 8, FXAA = 9 };
enum class QuadIKLevel : int { SIX_IK, TWO_IK, NO_IK };
enum class AnimatorLodLevel : int { NONE, SkipFrameNotLerp, SkipFrameAndLerp };
enum class LODCrossfadeLevel : int { NONE, BIG_ONLY, ALL };
enum class GuildTalentShowSceneAvatarRTLevel : int { High, Middle, Low };
enum class RenderSetLevel : int { Lowest, Low, Fast, Good, High, VeryHigh, Super, PC, PCHigh };
enum class CacheSetLevel : int { Mobile_1G, Mobile_2G, Mobile_3G, Mobile_4G, Mobile_6G, Mobile_8G, PC, PCHigh };
enum class RenderSetType : int { Resolution, Character, Scene, Effect, PostProcess, Other, Memory, Fps };
// dpi_4x is 3, so the value can't serve as the multiplier.
enum class DPISetType : int { dpi_1x = 1, dpi_2x = 2, dpi_4x = 3 };
enum class FPSType : int {
    fps_25 = 25,
    fps_30 = 30,
    fps_35 = 35,
    fps_40 = 40,
    fps_45 = 45,
    fps_50 = 50,
    fps_60 = 60,
    fps_75 = 75,
    fps_90 = 90,
    fps_144 = 144
};
enum class TextureQuality : int { FullRes, HalfRes, QuarterRes, EighthRes };
enum class AnisotropicTextures : int { Disabled, PerTexture, ForcedOn };
// Here the samples are 1 << value: MultiSampling4x is 2 and gives 4. In UIAvatarMSAALevel the same
// setting is 4.
enum class AntiAliasing : int { Disabled, MultiSampling2x, MultiSampling4x, MultiSampling8x };
enum class ShadowCascades : int { NoCascades, TwoCascades, FourCascades };
// The value counts the vertical blanks per frame: on a 60 Hz display, 2 gives 30 frames a second.
enum class VSyncCount : int { DontSync, EveryVBlank, EverySecondVBlank };

}
