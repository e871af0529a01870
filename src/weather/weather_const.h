/*
 * Gathers the weather's fixed names, paths and numbers, and turns shader property names into ids
 * that the rest of the weather code can pass around. The plain constants are known at compile
 * time, while each id comes from a `Shader::PropertyToId` call on its string. All are `inline`, so
 * every source file that includes them shares one object instead of holding a copy. Code inside
 * `Draxen::Weather` reaches the ids through the short alias `Ids`, as `WeatherLua::ShowUnderWater`
 * does. The strings are the contract with the shaders: a constant can be renamed in C++ alone, but
 * its string must change together with the shaders that declare it.
 */
#pragma once

#include "app/const/res_const.h"
#include "core/names.h"
#include "host/render/materials/shader.h"

/// The weather's fixed values. Most of its asset paths stand in `ResSceneConst`.
namespace Draxen::Weather::WeatherConst
{

// A reference, not a copy, so it stays in step with the entry in `ResAudioConst` when that is
// edited.
inline constexpr auto& THUNDER_AUDIO_EVENT = ResAudioConst::EVENT_WEATHER_THUNDER;
// These two are shader names, without folder of assets or file ending, unlike the paths further
// down.
inline constexpr char LIGHTNING_SHADER[] = "Velmara Shaders/Util/Lightning";
inline constexpr char STARRY_SHADER[] = "Velmara Shaders/Util/Starry";
// Keywords switch variants of a shader on and off, while the property ids below carry values. They
// must match the shader's spelling exactly: only the moon's ends in `_ON`, so the ending can't be
// assumed for the others.
inline constexpr char KEYWORD_DEPTH_DECAL[] = "_DEPTH_DECAL";
inline constexpr char KEYWORD_MOON_SCATTERING[] = "_MOON_SCATTERING_ON";
inline constexpr char KEYWORD_RAIN_MAP[] = "_RAINMAP";

inline constexpr float BACKGROUND_DISTANCE = 1990;  // from the camera to sun, moon and stars
// Lower queues draw first. With the two below, the order is sky dome 2480, stars 2485, clouds
// 2490, painted sky 2491, so clouds cover the stars and the painted sky comes after the clouds.
// Keep that order when a number changes; only one step separates the last two.
inline constexpr int SKYBOX_RENDERQUEUE = 2480, CLOUD_RENDERQUEUE = 2490;

// Nothing here reads these; the content lies there, and draws in these queues.
inline constexpr int STARRY_RENDERQUEUE = 2485, PAINTINGSKY_RENDERQUEUE = 2491;
inline constexpr char DISTANT_RAIN_PARTICLE_PATH[] = "Scene/common/weather/rain_particles/distant_rain_drop.prefab";
// `{0}` takes the name of the data: "coast" would give
// "Scene/common/weather/rain_splash/coast.asset". The ending is already there, so the name must
// come without it.
inline constexpr char RAIN_SPLASH_DATA_FORMAT[] = "Scene/common/weather/rain_splash/{0}.asset";
inline constexpr char WEATHER_SHADER_WARMUP_ASSET_PATH[] = "Scene/common/weather/shader_warm.asset";
// Lies in "Scene/weather", beside the profiles that scripts name, and not in
// "Scene/common/weather" like the three paths above.
inline constexpr char WEATHER_PRESET_LIBRARY_PATH[] = "Scene/weather/preset_library.asset";

namespace MaterialPropertyID
{

// General
inline const PropertyId COLOR = Shader::PropertyToId("_Color");
// A property separate from `_Color`. Which of the two tints a material depends on the one its
// shader declares, so they can't be swapped freely.
inline const PropertyId TINT_COLOR = Shader::PropertyToId("_TintColor");
// Transparency goes by several names: `_Alpha` here, `_VertexAlpha` and `_ChangeAlpha` below, and
// `_OutputAlpha` among the other effects. They are independent, and setting one leaves the others
// as they were.
inline const PropertyId ALPHA = Shader::PropertyToId("_Alpha");
inline const PropertyId BRIGHTNESS = Shader::PropertyToId("_Brightness");
inline const PropertyId MOON_DETAIL = Shader::PropertyToId("_MoonDetails");
inline const PropertyId AMOUNT = Shader::PropertyToId("_Amount");
inline const PropertyId PARTICLE_ALPHA = Shader::PropertyToId("_VertexAlpha");
inline const PropertyId PAINTING_SKY_ALPHA = Shader::PropertyToId("_ChangeAlpha");
// Not the same as `FAKE_GOD_RAY_MAINTEX`, whose string is `_Maintex` with a small t. Property
// names are case-sensitive, so these are two different ids.
inline const PropertyId MIAN_TEX = Shader::PropertyToId("_MainTex");

// Scene light and environment
inline const PropertyId SCENE_AMBIENT_COLOR = Shader::PropertyToId("_AmbientColor");
inline const PropertyId SCENE_ENVIRONMENT_TEXTURE = Shader::PropertyToId("_EnvTexPBR");
inline const PropertyId SCENE_ENVIRONMENT_CUBEMAP_TEXTURE = Shader::PropertyToId("_EnvCubemapTexPBR");
inline const PropertyId SCENE_ENVIRONMENT_MATCAP_TEXTURE = Shader::PropertyToId("_EnvMatcapTexPBR");
inline const PropertyId SCENE_ENVIRONMENT_SEATEXTURE = Shader::PropertyToId("_SeaEnvTex");
// What the constant calls 3D is a cube map by its shader name, and has its own slot beside
// `_SeaEnvTex`. Filling one doesn't fill the other.
inline const PropertyId SCENE_ENVIRONMENT_SEA3DTEXTURE = Shader::PropertyToId("_SeaEnvCubeMap");
inline const PropertyId SCENE_ENVIRONMENT_SEABACKCOLOR = Shader::PropertyToId("_SeaBackColor");
inline const PropertyId SCENE_ENVIRONMENT_CAMERASLOPE = Shader::PropertyToId("_CameraSlope");
inline const PropertyId SCENE_ENVIRONMENT_WEATHERCHANGEAMOUNT = Shader::PropertyToId("_WeatherChangeAmount");
// The shaders call this a strength and not a scale. Search them for the string, since the
// constant's name won't be found there.
inline const PropertyId SCENE_ENVIRONMENT_SCALE = Shader::PropertyToId("_EnvStrength");
inline const PropertyId SCENE_ENVIRONMENT_COLOR = Shader::PropertyToId("_EnvColor");
inline const PropertyId SCENE_LIGHT_GLOBAL_PARAMS = Shader::PropertyToId("_SceneLightGlobalParams");
inline const PropertyId WATER_LIGHT_DIR = Shader::PropertyToId("_WaterLightDir");
inline const PropertyId SCENE_ENVIRONMENT_AUTO_EXPOSURE = Shader::PropertyToId("_AutoExposure");
inline const PropertyId SCENE_NIGHT_SCALE = Shader::PropertyToId("_NightScale");
inline const PropertyId LOD_GI_COLOR = Shader::PropertyToId("_LOD_GI_Color");
inline const PropertyId FOLIAGE_COLOR_SCALE = Shader::PropertyToId("_FoliageColorScale");
inline const PropertyId GRASS_SEA_COLOR_SCALE = Shader::PropertyToId("_GrassSeaColor");
// The shader side speaks of a wave force, without the words wind or grass.
inline const PropertyId WIND_GRASS_FORCE = Shader::PropertyToId("_WaveForceWeather");
inline const PropertyId EMISSION_BREATH = Shader::PropertyToId("_EmissionBreath");

// Water
inline const PropertyId OCEAN_SHALLOW_COLOR = Shader::PropertyToId("_OceanShallowColor");
inline const PropertyId OCEAN_DEEP_COLOR = Shader::PropertyToId("_OceanDeepColor");
inline const PropertyId OCEAN_GLOBAL_PARAMS = Shader::PropertyToId("_OceanGlobalParams");
inline const PropertyId OCEAN_SSS_COLOR = Shader::PropertyToId("_OceanSSSColor");
// A second parameter set beside `_OceanGlobalParams`, not a replacement under the same name. A
// value written to one is not seen by a shader that reads the other.
inline const PropertyId OCEAN_NEW_GLOBAL_PARAMS = Shader::PropertyToId("_NewOceanGlobalParams");
inline const PropertyId OCEAN_NEW_GLOBAL_TILECUBEROTATEPARAMS = Shader::PropertyToId("_NewOceanTileCubeRotateGlobalParams");
inline const PropertyId OCEAN_WEATHER_REFLECT = Shader::PropertyToId("_OceanWeatherReflectionScale");
inline const PropertyId WATER_GLOBAL_PARAMS = Shader::PropertyToId("_WaterGlobalParams");
// Named after rivers here, but after water in general in the shaders.
inline const PropertyId RIVER_COLOR_SCALE = Shader::PropertyToId("_WeatherWaterColorScale");
// Despite the similar name this has nothing in common with `PARTICLE_ALPHA`, which is
// `_VertexAlpha`; the string here is about rain.
inline const PropertyId PARTICLE_ALPHA_SCALE = Shader::PropertyToId("_RainAlphaScale");

// Character
inline const PropertyId CHARACTER_GLOBAL_PARAMS = Shader::PropertyToId("_CharacterGlobalParams");
inline const PropertyId CHARACTER_SHADOW_INTENSITY = Shader::PropertyToId("_CharacterShadowIntensity");
inline const PropertyId CHARACTER_AMBIENT_COLOR = Shader::PropertyToId("_CharacterAmbient");
inline const PropertyId CHARACTER_ENVIRONMENT_SCALE = Shader::PropertyToId("_CharacterEnvironmentScale");
inline const PropertyId CHARACTER_SKIN_SCALE = Shader::PropertyToId("_CharacterSkinColorScale");
inline const PropertyId CHARACTER_GAME_SPEC_COLOR = Shader::PropertyToId("_CharacterGameSpecColor");
// The constant's name lacks an L, the shader's string doesn't. Correcting one must not touch the
// other.
inline const PropertyId CHARACTER_GLOBA_EMISSION_SCALE = Shader::PropertyToId("_CharacterGlobalEmissionScale");
inline const PropertyId CHARACTER_EYE_LIGHT_SCALE = Shader::PropertyToId("_CharacterEyeLightScale");
inline const PropertyId CHARACTER_LIGHTNING_STRENGTH = Shader::PropertyToId("_CharacterLightningStrength");
// The string carries no character prefix, unlike most of its neighbours, so a search for
// `_Character` misses it.
inline const PropertyId CHARACTER_SSS_LIGHT_DIR = Shader::PropertyToId("_SSSLightDir");
inline const PropertyId CHARACTER_LIGHT_COLOR = Shader::PropertyToId("_CharacterLightColor");
inline const PropertyId CHARACTER_SKIN_LIGHT_COLOR = Shader::PropertyToId("_CharacterSkinLightColor");
inline const PropertyId CHARACTER_SKIN_ADD_COLOR = Shader::PropertyToId("_CharacterSkinAddColor");
// The string shortens the main light to `ML`; writing it out would yield the id of another
// property.
inline const PropertyId CHARACTER_SKIN_MAINLIGHT_INTENSITY = Shader::PropertyToId("_CharacterSkinMLIntensity");
inline const PropertyId CHARACTER_SKIN_SPEC_INTENSITY = Shader::PropertyToId("_CharacterSkinSpecIntensity");
inline const PropertyId CHARACTER_EYE_LIGHT_COLOR = Shader::PropertyToId("_CharacterEyeLightColor");
inline const PropertyId CHARACTER_HAIR_LIGHT_COLOR = Shader::PropertyToId("_CharacterHairLightColor");
inline const PropertyId CHARACTER_HAIR_BASE_COLOR = Shader::PropertyToId("_CharacterHairBaseColor");
inline const PropertyId CHARACTER_CLOTHING_LIGHT_COLOR = Shader::PropertyToId("_CharacterClothingLightColor");
// From here to the end of the group the strings don't mention characters. If such a name is set
// globally, it can reach any shader that declares it, not just those of the characters.
inline const PropertyId VOLUMETRIC_LIGHTMAP_SCALE = Shader::PropertyToId("_VlmScale");
inline const PropertyId HDR_TEX_ENABLE = Shader::PropertyToId("_HDRTexEnable");
inline const PropertyId SILK_SPEC_INTENSITY = Shader::PropertyToId("_SilkSpecularIntensity");
inline const PropertyId METAL_SPEC_INTENSITY = Shader::PropertyToId("_MetalSpecularIntensity");

// Fog and underwater
inline const PropertyId FOG_INFO1 = Shader::PropertyToId("_FogInfo");
// The numbering starts here: the first of the four is plain `_FogInfo`, whereas the colours below
// begin with `_FogColor1`. A loop that builds these names from an index would miss the first.
inline const PropertyId FOG_INFO2 = Shader::PropertyToId("_FogInfo2");
inline const PropertyId FOG_INFO3 = Shader::PropertyToId("_FogInfo3");
inline const PropertyId FOG_INFO4 = Shader::PropertyToId("_FogInfo4");
inline const PropertyId FOG_COLOR1 = Shader::PropertyToId("_FogColor1");
inline const PropertyId FOG_COLOR2 = Shader::PropertyToId("_FogColor2");
inline const PropertyId FOG_COLOR3 = Shader::PropertyToId("_FogColor3");
inline const PropertyId UNDER_WATER_COLOR = Shader::PropertyToId("_UnderWaterColor");
inline const PropertyId UNDER_WATER_PARAM = Shader::PropertyToId("_UnderWaterParam");

// Sky
inline const PropertyId SKYBOX_COLOR_BASE = Shader::PropertyToId("_NightSkyColBase");
// Belongs with `_NightSkyColBase` above. Both strings speak of the night sky, though the constants
// only say skybox.
inline const PropertyId SKYBOX_COLOR_DELTA = Shader::PropertyToId("_NightSkyColDelta");
inline const PropertyId SKYBOX_RAYLEIGH_SCATTERING = Shader::PropertyToId("_RayleighScattering");
inline const PropertyId SKYBOX_MIE_SCATTERING = Shader::PropertyToId("_MieScattering");
inline const PropertyId SKYBOX_MIE_PHASE_FUNCTION = Shader::PropertyToId("_MiePhaseParams");
inline const PropertyId SKYBOX_SKYLINE_POS = Shader::PropertyToId("_SkyLinePos");
inline const PropertyId SKYBOX_SUN_DIR = Shader::PropertyToId("_SkyboxSunDir");
inline const PropertyId SKYBOX_MOON_DIR = Shader::PropertyToId("_SkyboxMoonDir");
// The moon has its own pair of scattering values beside the unprefixed pair above, so both sets
// can hold values at the same time.
inline const PropertyId SKYBOX_MOON_RAYLEIGH_SCATTERING = Shader::PropertyToId("_MoonRayleighScattering");
inline const PropertyId SKYBOX_MOON_MIE_SCATTERING = Shader::PropertyToId("_MoonMieScattering");

// Cloud
inline const PropertyId CLOUD_COLOR_BASE = Shader::PropertyToId("_CloudColor");
inline const PropertyId CLOUD_COLOR_SHADOW = Shader::PropertyToId("_ShadowColor");
inline const PropertyId CLOUD_PARAMS0 = Shader::PropertyToId("_CloudParams0");
inline const PropertyId CLOUD_PARAMS1 = Shader::PropertyToId("_CloudParams1");
inline const PropertyId CLOUD_MAP_TEXTURE = Shader::PropertyToId("_CloudMap");
// This and several others in the group, such as `_ShadowColor` and `_Coord`, have general names
// without a cloud prefix. Set on a material they stay with that material; set globally they can
// reach unrelated shaders.
inline const PropertyId CLOUD_SUN_COLOR = Shader::PropertyToId("_SunColor");
inline const PropertyId CLOUD_SUN_BRIGHTNESS = Shader::PropertyToId("_SunBrightness");
inline const PropertyId CLOUD_SUN_RANGE = Shader::PropertyToId("_SunRange");
inline const PropertyId CLOUD_COORD = Shader::PropertyToId("_Coord");

// Second-generation sky
inline const PropertyId SKYBOX_ZENITH_COLOR = Shader::PropertyToId("_ZenithColor");
// These stand beside the first sky's ids and don't replace them: `WeatherLayers` holds both a
// `sky` and a `skyv2` model, and each generation has its own property names.
inline const PropertyId SKYBOX_HORIZON_COLOR = Shader::PropertyToId("_HorizonColor");
inline const PropertyId SKYBOX_HORIZON_FALLOFF = Shader::PropertyToId("_HorizonFalloff");
inline const PropertyId SKYBOX_MIE_SCATTER_COLOR = Shader::PropertyToId("_MieScatterColor");
inline const PropertyId SKYBOX_MIE_SCATTER_FACTOR = Shader::PropertyToId("_MieScatterFactor");
inline const PropertyId SKYBOX_MOON_MIE_SCATTER_COLOR = Shader::PropertyToId("_MoonMieScatterColor");
inline const PropertyId SKYBOX_MOON_MIE_SCATTER_FACTOR = Shader::PropertyToId("_MoonMieScatterFactor");
inline const PropertyId SKYBOX_SCATTER_INTENSITY = Shader::PropertyToId("_ScatterIntensity");
inline const PropertyId SKYBOX_MAX_LUMINANCE = Shader::PropertyToId("_MaxLuminance");

// Second-generation cloud
inline const PropertyId CLOUD_AMBIENT_COLOR = Shader::PropertyToId("_CloudAmbient");
inline const PropertyId CLOUD_LIGHT_COLOR = Shader::PropertyToId("_CloudLight");
inline const PropertyId CLOUD_ATTENUATION = Shader::PropertyToId("_Attenuation");
inline const PropertyId CLOUD_STEP_SIZE = Shader::PropertyToId("_StepSize");
inline const PropertyId CLOUD_ALPHA_SATURATION = Shader::PropertyToId("_AlphaSaturation");
// The same string as `FAKE_GOD_RAY_MASK`, hence the same id. The two constants can't serve as
// distinct keys in one map, and on one material they would write the same slot.
inline const PropertyId CLOUD_MASK = Shader::PropertyToId("_Mask");
inline const PropertyId CLOUD_SCATTER = Shader::PropertyToId("_ScatterMultiplier");
inline const PropertyId CLOUD_AMOUNT = Shader::PropertyToId("_CloudAmount");
inline const PropertyId CLOUD_ROTATE = Shader::PropertyToId("_CloudRotate");

// Rain and snow
inline const PropertyId RAIN_SNOW_PARAMS = Shader::PropertyToId("_RainSnowParams");
inline const PropertyId RAIN_RIPPLE_STRENGTH = Shader::PropertyToId("_RainRippleStrength");
inline const PropertyId RAIN_RIPPLE_SPEED = Shader::PropertyToId("_RainRippleSpeed");
// The double l is part of the name. It has to stay as long as the shader spells it so.
inline const PropertyId RAIN_RIPPLE_TILING = Shader::PropertyToId("_RainRippleTilling");
inline const PropertyId RAIN_RIPPLE_NORMAL = Shader::PropertyToId("_RainRippleNormalTex");

// Other effects
inline const PropertyId CLOUD_SEA_FACING_LIGHT_COLOR = Shader::PropertyToId("_CloudSeaFacingLightColor");
inline const PropertyId CLOUD_SEA_BACKING_LIGHT_COLOR = Shader::PropertyToId("_CloudSeaBackingLightColor");
inline const PropertyId FISH_AMBIENT = Shader::PropertyToId("_FishAmbient");
inline const PropertyId SPLASH_HEIGHT_MAP = Shader::PropertyToId("_SplashHeightMap");
inline const PropertyId SPLASH_HEIGHT_OFFSET = Shader::PropertyToId("_SplashHeightOffset");
inline const PropertyId SPLASH_HEIGHT_SCALE = Shader::PropertyToId("_SplashHeightScale");
inline const PropertyId SWIM_WAVE_TEX = Shader::PropertyToId("_WaveTex");
inline const PropertyId FLARE_TEX = Shader::PropertyToId("_FlareTexture");
// A separate property from `PAINTING_SKY_ALPHA`, which is `_ChangeAlpha`; writing this one leaves
// that one alone.
inline const PropertyId PAINTING_SKY_ALPHA_ADD = Shader::PropertyToId("_PaintingSkyAlphaAdd");
inline const PropertyId ORIGINAL_BLOOM = Shader::PropertyToId("_OriginalBloom");
inline const PropertyId FAKE_GOD_RAY_SUN_COLOR_AMOUNT = Shader::PropertyToId("_SunColorAmount");
inline const PropertyId FAKE_GOD_RAY_MAINTEX = Shader::PropertyToId("_Maintex");
inline const PropertyId FAKE_GOD_RAY_MASK = Shader::PropertyToId("_Mask");
inline const PropertyId FAKE_GOD_RAY_MUSPEED = Shader::PropertyToId("_MUSpeed");
inline const PropertyId FAKE_GOD_RAY_MVSPEED = Shader::PropertyToId("_MVSpeed");
inline const PropertyId FAKE_GOD_RAY_DISTORTION = Shader::PropertyToId("_Distortion");
inline const PropertyId OUTPUT_ALPHA = Shader::PropertyToId("_OutputAlpha");
inline const PropertyId FLOWMAP_TEX = Shader::PropertyToId("_FlowMapTex");
inline const PropertyId FLOWMAP_TRAIL_BRIGHTNESS = Shader::PropertyToId("_FlowmapTrailBrightness");
// The sense is inverted and the string has no leading underscore. `WeatherLua::ShowUnderWater`
// writes 0 while under water and 1 otherwise.
inline const PropertyId IS_NOT_UNDER_WATER = Shader::PropertyToId("isNotUnderWater");
inline const PropertyId ID_NOISETEX = Shader::PropertyToId("_UVNoiseTex");
inline const PropertyId SNAP_DRAGON_MAGIC_ONE = Shader::PropertyToId("_SnapDragonMagicOne");

}

}

namespace Draxen::Weather
{

namespace Ids = WeatherConst::MaterialPropertyID;

}
