/*
 * Asset addresses as compile-time strings, grouped by the part of the program that loads them, so
 * that a moved asset is corrected in one place. Most are complete addresses, but some are only
 * pieces: a folder to which a name is added, a suffix for a chunk's folder, or a format with {0}
 * to fill in. The audio entries name buses and events instead of files. Nothing here checks that
 * an address exists, so a misspelt one shows only when it is used.
 */
#pragma once

#include <string_view>

// Addresses of assets that the code asks for by itself.
namespace Draxen::Const
{

namespace ResUIConst
{
inline constexpr char HUD_UI[] = "Adapter/FreeWalk/FreeWalkHUD.prefab";
inline constexpr char LOGIN_UI[] = "Adapter/FreeWalk/FreeWalkLogin.prefab";
inline constexpr char UI_GOD_RAY_MAT[] = "Shader/Materials/UI/UIGodRay.mat";
inline constexpr char UI_GOD_RAY_BEAMS_MAT[] = "Shader/Materials/UI/UIGodRayBeams.mat";
inline constexpr char UI_LENS_FLARE_MAT[] = "Shader/Materials/UI/UILensFlareAvatar.mat";
inline constexpr char UI_LENS_FLARE_PREFAB[] = "Effect/prefabs/ui/avatar/ef_ui_avatar_lensflare.prefab";
inline constexpr char UI_SCENE_UI_OBJECT_CANVAS_PREFAB[] = "Adapter/Prefabs/SceneUIObjectCanvas.prefab";
}

namespace ResCharConst
{
// A folder, not an asset: the closing slash lets a name be appended directly.
inline constexpr char CHAR_LOOK_AT_ROOT[] = "Adapter/Prefabs/Lookat/";
inline constexpr char DANCE_RIBBON_OFFSET[] = "Adapter/Prefabs/Character/DancerRibbonData.asset";
}

namespace ResAnimConst
{
// The file name is spelt "Intancing"; the address has to match the asset, not the constant.
inline constexpr char ANIM_INSTANCING_ASSET[] = "Adapter/Prefabs/AnimIntancingData.asset";
}

namespace ResShadowConst
{
inline constexpr char CUBE_MESH[] = "Shader/Assets/Cube.asset";
inline constexpr char SHADOW_MAP_MATERIAL[] = "Shader/Materials/ShadowMapDecalPlane.mat";
// Begins with a small s, unlike the material above, which matters wherever addresses are compared
// by case.
inline constexpr char LOW_SHADOW_MATERIAL[] = "Shader/Materials/shadowDecalPlane.mat";
}

namespace ResEffectConst
{
inline constexpr char EFFECT_NIGHT_TRAIL[] = "Scene/common/weather/ef_flower_trail.prefab";
}

namespace ResAudioConst
{
// An FMOD event path: it names an entry in the sound banks, not a file. The spelling "wheather"
// belongs to the path and has to match the event.
inline constexpr char EVENT_WEATHER_THUNDER[] = "event:/Ambient/Weather/3D/wheather_thunder_lightning_01";
// The root of the mixer in FMOD: the other buses feed into it, so its volume scales them all.
inline constexpr char AUDIO_MAIN_BUS[] = "bus:/";
inline constexpr char AUDIO_MUSIC_BUS[] = "bus:/Music";
inline constexpr char AUDIO_SOUND_BUS[] = "bus:/Sound";
// A sibling of "bus:/Music", not a child of it: a volume set on the music bus does not reach
// cutscene music, which has to be set through this path.
inline constexpr char AUDIO_CUTSCENE_MUSIC_BUS[] = "bus:/StoryCmtMusic";
inline constexpr char AUDIO_CUTSCENE_SOUND_BUS[] = "bus:/StoryCmtSound";
inline constexpr char AUDIO_MUSICIAN_BUS[] = "bus:/PlayMusic";
inline constexpr char AUDIO_CHAT_VOICE_BUS[] = "bus:/Dialog";
}

namespace ResShaderConst
{
inline constexpr char HAIR_HIGH_LIGHT_EFFECT[] = "Shader/Materials/HairHighLightShowEffect.mat";
inline constexpr char DISSOLVE_TEX_PATH[] = "Shader/Textures/Dissolve/dissolvePatternUniform.png";
inline constexpr char BURN_LOOKUP_TEX_PATH[] = "Shader/Textures/BurnLookup.png";
inline constexpr char BLINDNESS_MASK_TEX[] = "Shader/Textures/blindness.png";
inline constexpr char MINIMAP_IMAGE_MATERIAL[] = "Shader/Materials/UI/UIMiniMapImage.mat";
inline constexpr char MINIMAP_RAW_IMAGE_MATERIAL[] = "Shader/Materials/UI/UIMiniMapSoftEdge.mat";
inline constexpr char TRANSPARENT_DEPTH_MATERIAL[] = "Shader/Materials/TransparentDepth.mat";
inline constexpr char SSS_TEX_PATH[] = "Shader/Textures/sss.tga";
// One of the two lookup tables of SMAA antialiasing; it shortens the search for the ends of an
// edge. The texels are data, not colours, so colour conversion or lossy compression would spoil
// the result.
inline constexpr char SMAA_SEARCH_TEX[] = "Shader/Textures/SearchTex.tga";
// The other SMAA table: it turns the distances to the ends of an edge and the crossing pattern
// into blend weights. The shader needs both tables.
inline constexpr char SMAA_AREA_TEX[] = "Shader/Textures/AreaTex.tga";
}

namespace FishRodConst
{
inline constexpr char PHYSIC_ROD_DATA_PATH[] = "Adapter/Prefabs/PhysicRodData.asset";
inline constexpr char PHYSIC_ROPE_MAT_PATH[] = "Shader/Materials/FishRopeMat.mat";
}

namespace PlayerSceneConst
{
// Although named data, this and the next two addresses are prefabs.
inline constexpr char MAIN_LIGHT_DATA_PATH[] = "Scene/player/prefabs/MainLightRoot.prefab";
inline constexpr char SCENE_EFFECT_DATA_PATH[] = "Scene/player/prefabs/PlayerEnvir.prefab";
inline constexpr char CAMERA_SETTING_DATA_PATH[] = "Scene/player/prefabs/CameraSetting.prefab";
}

namespace ResSceneConst
{
inline constexpr char SCENE_ENV_PATH[] = "Scene/cube/textures/default_cube2d.png";
// EXR stores floating-point colours, so this cube map can hold light brighter than 1, which the
// PNG above cannot.
inline constexpr char SCENE_ENV_CUBEMAP_PATH[] = "Scene/cube/cubemap/cubemap_default.exr";
inline constexpr char SCENE_ENV_MATCAP_PATH[] = "Scene/cube/matcap/default_Matcap.jpg";
inline constexpr char SCENE_ENVSEA_PATH[] = "Scene/water/models/textures/ysd_noonSea_cube2d.png";
// The sea has the same pair of forms as the default surroundings: a flat PNG above and an EXR
// here.
inline constexpr char SCENE_ENV3DSEA_PATH[] = "Scene/cube/cubemap/ysdM10_day_sunny.exr";
inline constexpr char SCENE_UNDERWATER_TEXTURE[] = "Shader/textures/underWaterNoise.tga";
inline constexpr char SCENE_UNDERWATER_GODRAY_PATH[] = "Shader/Assets/UnderWaterGodRay.prefab";
inline constexpr char SCENE_UNDERWATER_PARTICLE_GODRAT_PATH[] = "Shader/Assets/UnderWaterGodRayNew.prefab";
inline constexpr char SCENE_UNDERWATER_GODRAY_TEXTURE[] = "Shader/Textures/underWaterGodRay01.png";
inline constexpr char SCENE_UNDERWATER_GODRAY_MASKTEXTURE[] = "Shader/Textures/underWaterGodRayMask.png";
inline constexpr char SCENE_UNDERWATER_PARTICLE_GODRAY_TEXTURE[] = "Shader/Textures/underWaterGodRay02.tga";
// An array, so that a caller can walk through the particle prefabs in a loop. The views point to
// string literals, which live as long as the program.
inline constexpr std::string_view SCENE_UNDERWATER_PARTICLE_PATHS[] = {"Effect/prefabs/common/ef_UnderSeaFoam_02.prefab",
                                                                       "Effect/prefabs/scene/water/ef_rushui_001.prefab"};
inline constexpr char SCENE_FFTOCEAN_PATH[] = "Scene/water/prefabs/NewFFTOcean.prefab";
inline constexpr char SCENE_MIRROR[] = "Scene/mirror/prefabs/ysd_playerBirth_mirrorHouse.prefab";
// Below a chunk's folder.
inline constexpr char SCENE_VLIGHTMAP_TEX[] = "/VLightmap.png";
// Starts with a slash, so the folder before it must not end in one: "a" gives
// "a/VLightmapConfig.asset".
inline constexpr char SCENE_VLIGHTMAP_CONFIG[] = "/VLightmapConfig.asset";

inline constexpr char SCENE_FLOWER_SEA_NIGHT_TRAIL_DATA[] = "Shader/Assets/NightTrailData.asset";
inline constexpr char SCENE_BLACK_BORDER_MASK_PATH[] = "Shader/Textures/Mask/black_border_mask.png";
inline constexpr char SCENE_SWIM_WAVE_DATA_PATH[] = "Shader/Assets/swim_wave_data.asset";

inline constexpr char WEATHER_RAIN_PARTICLE_PATH[] = "Scene/common/weather/rain_particles/rain_drop.prefab";
// Not loadable until {0} is filled in: 3 gives
// "Scene/common/weather/rain_ripples/rain_ripple_3.png".
inline constexpr char WEATHER_RAIN_RIPPLE_TEX_FORMAT[] = "Scene/common/weather/rain_ripples/rain_ripple_{0}.png";
inline constexpr char WEATHER_RAIN_SPLASH_PARTICLE_PATH[] = "Scene/common/weather/rain_splash.prefab";
inline constexpr char WEATHER_RAIN_SCREEN_PARTICLE_PATH[] = "Scene/common/weather/rain_screen.prefab";
inline constexpr char WEATHER_SNOW_SCREEN_PARTICLE_PATH[] = "Scene/common/weather/snow_screen.prefab";
inline constexpr char WEATHER_SNOW_PARAMS_TEX_PATH[] = "Scene/hdtex/textures/snow_params_tex.tga";
inline constexpr char WEATHER_STARRY_PREFAB_PATH[] = "Scene/common/weather/starry.prefab";
inline constexpr char WEATHER_MOON_PREFAB_PATH[] = "Scene/common/weather/moon.prefab";
inline constexpr char WEATHER_MOON_TEX_PATH[] = "Scene/common/weather/moon_tex.tga";
inline constexpr char WEATHER_LIGHTNING_CLOUD_PATH[] = "Scene/common/weather/lightning_cloud.prefab";
inline constexpr char WEATHER_TRANSITION_SETTINGS_PATH[] = "Scene/common/weather/transition_settings.asset";
inline constexpr char WEATHER_DEFAULT_LIGHTNING_MODEL[] = "Scene/common/weather/default_lightning.asset";
// Filled with a profile's name: "x" gives "Scene/weather/x.asset". A profile called
// "weather_template" would get the address of the default template below.
inline constexpr char WEATHER_PROFILE_PATH_FORMAT[] = "Scene/weather/{0}.asset";
inline constexpr char WEATHER_DEFAULT_TEMPLATE_PATH[] = "Scene/weather/weather_template.asset";
inline constexpr char WEATHER_DEFAULT_FLARE_ASSET[] = "Scene/common/weather/cheap_plastic_lens.asset";
// Lies in the general noise folder, not with the weather assets, so replacing the picture may
// change other effects too.
inline constexpr char WEATHER_TOP_VIEW_DISTORT_TEX_PATH[] = "Shader/Textures/Noise/perlin_01.png";
inline constexpr char WEATHER_CLOUD_PREFAB_PATH[] = "Scene/common/weather/cloud/cloud.prefab";
// The legacy prefab lies beside the current one under its own address; choosing between them is
// left to the caller.
inline constexpr char WEATHER_CLOUD_LEGACY_PREFAB_PATH[] = "Scene/common/weather/cloud/cloud_legacy.prefab";
inline constexpr char WEATHER_CLOUD_DEFAULT_TEX[] = "Scene/common/weather/cloud/cloud_map.png";
inline constexpr char WEATHER_SKYBOX_PREFAB_PATH[] = "Scene/common/weather/skybox/skybox.prefab";
inline constexpr char WEATHER_SKYBOX_LEGACY_PREFAB_PATH[] = "Scene/common/weather/skybox/skybox_legacy.prefab";
inline constexpr char WEATHER_DEFAULT_RAIN_ENVTEX_PATH[] = "Scene/cube/textures/default_rain_cube2d.png";
// A reference, not a second string: it names the same array, so a change to
// `SCENE_ENV_CUBEMAP_PATH` changes this too. `auto&` also keeps the array type with its length,
// where plain `auto` would leave only a pointer. Callers have to use the spelling `WEATEHR`.
inline constexpr auto& WEATEHR_DEFAULT_RAY_TRACING_BKG_CUBE_PATH = SCENE_ENV_CUBEMAP_PATH;
}

}
