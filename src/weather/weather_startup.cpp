/*
 * Writes fixed start values to global shader properties, switches on a keyword and turns off the
 * bones' global wind. WeatherDefault triggers this from Start, and a shared flag makes later calls
 * return at once, so they cannot overwrite what the weather has set since.
 */
#include "weather/weather_startup.h"

#include "host/object/describe.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "weather/weather_const.h"

namespace Draxen::Weather
{

void WeatherStartup::SetDefault()
{
    // exchange returns the old flag while setting it: the first call gets false and goes on, the
    // second gets true and leaves.
    if (std::exchange(initDefault, true)) return;
    using namespace Ids;

    // A factor of 1 leaves what it multiplies unchanged.
    for (const PropertyId id :
         {SCENE_ENVIRONMENT_SCALE, CHARACTER_EYE_LIGHT_SCALE, CHARACTER_SHADOW_INTENSITY, CHARACTER_SKIN_MAINLIGHT_INTENSITY,
          CHARACTER_SKIN_SPEC_INTENSITY, SILK_SPEC_INTENSITY, METAL_SPEC_INTENSITY, PARTICLE_ALPHA_SCALE,
          SCENE_ENVIRONMENT_AUTO_EXPOSURE, ORIGINAL_BLOOM, IS_NOT_UNDER_WATER, SNAP_DRAGON_MAGIC_ONE})
        ShaderGlobals::SetFloat(id, 1);
    for (const PropertyId id : {OUTPUT_ALPHA, FLOWMAP_TRAIL_BRIGHTNESS, PAINTING_SKY_ALPHA_ADD}) ShaderGlobals::SetFloat(id, 0);
    // White is 1 in each colour channel, which makes it neutral as a tint.
    for (const PropertyId id : {FOLIAGE_COLOR_SCALE, CHARACTER_SKIN_SCALE, CHARACTER_GAME_SPEC_COLOR, CHARACTER_ENVIRONMENT_SCALE,
                                CHARACTER_AMBIENT_COLOR, CHARACTER_SKIN_LIGHT_COLOR, CHARACTER_EYE_LIGHT_COLOR,
                                CHARACTER_HAIR_LIGHT_COLOR, CHARACTER_HAIR_BASE_COLOR, CHARACTER_CLOTHING_LIGHT_COLOR})
        ShaderGlobals::SetColor(id, Color::White);
    // Sampling a black texture gives zero colour, so these add nothing until real ones are set.
    for (const PropertyId id : {SWIM_WAVE_TEX, FLOWMAP_TEX, ID_NOISETEX}) ShaderGlobals::SetTexture(id, Texture2D::black().Get());

    ShaderGlobals::SetVector(SCENE_LIGHT_GLOBAL_PARAMS, {1, 1, 1, 0});
    ShaderGlobals::SetColor(SCENE_ENVIRONMENT_COLOR, {0.7f, 0.7f, 0.7f, 0.7f});
    ShaderGlobals::SetVector(CHARACTER_GLOBAL_PARAMS, {1, 0, 0, 0});
    // For a colour that is added the neutral value is black, not white.
    ShaderGlobals::SetColor(CHARACTER_SKIN_ADD_COLOR, Color::Black);
    ShaderGlobals::SetVector(WATER_GLOBAL_PARAMS, Vector4::One);
    ShaderGlobals::SetVector(FOG_INFO1, Vector4::Zero);
    ShaderGlobals::SetVector(FOG_INFO3, Vector4::Zero);
    ShaderGlobals::SetVector(FOG_INFO4, {0, 1, 0, 0});
    ShaderGlobals::EnableKeyword(WeatherConst::KEYWORD_DEPTH_DECAL);
    // A static setting, so it holds for the bones of every scene until something else sets it.
    DynamicBoneSetting::globalWindEnabled = false;
}

void WeatherDefault::Describe(TypeBuilder<WeatherDefault>& t)
{
    t.Name("Draxen.Weather.WeatherDefault").Base<Component>();
}

static const Registered<WeatherDefault> registered;

}
